#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"
#include "metal/blocks.glsl"
#include "metal/velocity.glsl"

layout(location = 0) in vec3 position;
layout(location = 3) in vec4 weights;
layout(location = 4) in uvec4 bones;
layout(location = 5) in vec2 texCoords;

void main() {
    const vec4 local = vec4(position, 1.0);
    vec4 now = vec4(0.0), before = vec4(0.0);
    for(uint i = 0u; i < 4u; i++) {
        now += blockMatrix(6, bones[i] * 4u) * local * weights[i];
        before += blockMatrix(7, 13u + bones[i] * 4u) * local * weights[i];
    }
    place(worldMatrix() * now, blockMatrix(7, 0u) * before, texCoords);
}
