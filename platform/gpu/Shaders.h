#pragma once

#include "gpu/Object.h"
#include <cstddef>
#include <cstdint>
#include <string>

namespace gpu {

// Compiled functions inside the program, written by add_shader_library() of cmake/Shaders.cmake.
struct ShaderImage {
    struct Function {
        const char *name; // of the source file, without its ending
        const uint32_t *code;
        size_t size; // bytes
    };
    const Function *functions;
    size_t numFunctions;
};

// A function with its constants fixed.
class Function : public Object {};

// Functions found by name.
class Library : public Object {
public:
    // constants: bit n is the Boolean that the source declares with constant_id = n, for n from 0 to 3.
    // Null when there is none of that name; error then says so.
    Ref<Function> function(const char *name, uint32_t constants = 0, std::string *error = nullptr);
};

} // namespace gpu
