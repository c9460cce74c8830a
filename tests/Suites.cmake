# Read by ctest: a test for each suite of `program`. Its cases run in one process, which starts the game's modules, the
# graphics device or a city only once for all of them.
if(NOT EXISTS ${program})
  add_test(${program}_NOT_BUILT ${program})
  return()
endif()
execute_process(COMMAND ${program} --gtest_list_tests OUTPUT_VARIABLE list COMMAND_ERROR_IS_FATAL ANY)
string(REGEX MATCHALL "\n[^ \n]+[.]" suites "${list}")    # the cases are indented
foreach(suite ${suites})
  string(REGEX REPLACE "\n(.*)[.]" "\\1" suite "${suite}")
  add_test(${suite} ${program} --gtest_filter=${suite}.*)
  set_tests_properties(${suite} PROPERTIES ${properties})
endforeach()
