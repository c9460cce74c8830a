# Compiles GLSL files at build time into a library that the program carries with it.
find_program(GLSLANG glslangValidator REQUIRED)
