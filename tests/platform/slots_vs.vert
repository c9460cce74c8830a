#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

// One bit of the result for each slot that holds its own number.
layout(location = 0) in vec4 position;
layout(location = 0) out vec4 value;

void main() {
    uint right = 0u;
    for(uint slot = 0u; slot < 8u; slot++)
        right |= blockBits(slot, 1u).x == slot ? 1u << slot : 0u;
    gl_Position = position;
    value = vec4(float(right) / 255.0);
}
