#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec4 position;
layout(location = 0) flat out vec4 colour;

void main() {
    gl_Position = blockMatrix(3, 0) * position;
    colour = block(3, 4);
}
