#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

// One bit of the result for each slot that holds its own number.
layout(location = 0) in vec4 position;
layout(location = 0) out vec4 value;

void main() {
    uint right = 0;
    right |= blockBits(0, 0).x == 0u ? 1u : 0u;
    right |= blockBits(1, 0).x == 1u ? 2u : 0u;
    right |= blockBits(2, 0).x == 2u ? 4u : 0u;
    right |= blockBits(3, 0).x == 3u ? 8u : 0u;
    right |= blockBits(4, 0).x == 4u ? 16u : 0u;
    right |= blockBits(5, 0).x == 5u ? 32u : 0u;
    right |= blockBits(6, 1).x == 6u ? 64u : 0u;
    right |= blockBits(7, 1).x == 7u ? 128u : 0u;
    gl_Position = position;
    value = vec4(float(right) / 255.0);
}
