# Compiles GLSL at build time into a library that the program carries with it.
#
#   add_shader_library(NAME FOLDER [INCLUDES folder...])
#
# Each file NAME.vert, NAME.frag or NAME.comp below FOLDER becomes the function NAME, so no two files may share a name;
# what they share is in *.glsl files. "gpu/shader.glsl" is found without further ado, and so is everything in FOLDER and
# in the INCLUDES. Link the target NAME, include "shaders/NAME.h" and give gpu::Device::newLibrary() the image NAME.
find_program(GLSLANG glslangValidator REQUIRED)

function(add_shader_library name folder)
  cmake_parse_arguments(ARG "" "" "INCLUDES" ${ARGN})
  set(out ${CMAKE_CURRENT_BINARY_DIR}/${name})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.vert ${folder}/*.frag ${folder}/*.comp)
  set(include_flags)
  foreach(include ${folder} ${ARG_INCLUDES} ${PROJECT_SOURCE_DIR}/platform)
    list(APPEND include_flags -I${include})
  endforeach()

  set(functions)
  set(compiled)
  set(includes "")
  set(rows "")
  foreach(source ${sources})
    cmake_path(GET source STEM function)
    if(function IN_LIST functions)
      message(FATAL_ERROR "${source}: ${name} already has a function ${function}")
    endif()
    list(APPEND functions ${function})
    add_custom_command(
      OUTPUT ${out}/${function}.inc
      COMMAND ${GLSLANG} --quiet --target-env vulkan1.3 ${include_flags} --vn code_${function}
              --depfile ${out}/${function}.d -o ${out}/${function}.inc ${source}
      DEPENDS ${source}
      DEPFILE ${out}/${function}.d
      COMMENT "Compiling ${function}"
      VERBATIM)
    list(APPEND compiled ${out}/${function}.inc)
    string(APPEND includes "#include \"${function}.inc\"\n")
    string(APPEND rows "    { \"${function}\", code_${function}, sizeof(code_${function}) },\n")
  endforeach()
  list(LENGTH functions count)

  file(CONFIGURE OUTPUT ${out}/include/shaders/${name}.h CONTENT
"#pragma once

namespace gpu {
struct ShaderImage;
}

extern const gpu::ShaderImage ${name};
")
  file(CONFIGURE OUTPUT ${out}/${name}.cpp CONTENT
"#include \"gpu/Shaders.h\"
#include \"shaders/${name}.h\"

namespace {
${includes}
const gpu::ShaderImage::Function functions[] = {
${rows}    { nullptr, nullptr, 0 }
};
}

const gpu::ShaderImage ${name} = { functions, ${count} };
")
  add_library(${name} STATIC ${out}/${name}.cpp ${compiled})
  target_include_directories(${name} PUBLIC ${out}/include PRIVATE ${out} ${PROJECT_SOURCE_DIR}/platform)
  target_link_libraries(${name} PRIVATE house_rules)
endfunction()
