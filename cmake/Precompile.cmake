# Compiles standard headers once for a target, not once for each of its sources.
#
#   precompile(TARGET <header>...)
#
# Each source loads all of them, so only what nearly all include belongs here. They include what they need nevertheless.
function(precompile target)
  target_precompile_headers(${target} PRIVATE ${ARGN})
  if(CCACHE)
    # Without this sloppiness the cache leaves out whoever uses such headers. It knows the compiled ones by the sum
    # beside them, or else would read all of their megabytes for each source. That one never changes: the headers
    # themselves are in the compiler's list of what was included, and compared.
    file(WRITE ${CMAKE_CURRENT_BINARY_DIR}/CMakeFiles/${target}.dir/cmake_pch.hxx.gch.sum "${target}\n")
    set_property(TARGET ${target} PROPERTY CXX_COMPILER_LAUNCHER
      env CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_PCH_EXTSUM=1 ${CMAKE_CXX_COMPILER_LAUNCHER})
  endif()
endfunction()
