#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"
#include "metal/blocks.glsl"
#include "metal/velocity.glsl"

layout(location = 0) in vec3 position;
layout(location = 5) in vec2 texCoords;

void main() {
    const vec4 local = vec4(position, 1.0);
    place(worldMatrix() * local, blockMatrix(7, 0u) * local, texCoords);
}
