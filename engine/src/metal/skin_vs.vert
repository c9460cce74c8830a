#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"
#include "metal/blocks.glsl"
#include "metal/outputs.glsl"

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 colour;
layout(location = 3) in vec4 weights;
layout(location = 4) in uvec4 bones;
layout(location = 5) in vec2 texCoords;

mat4 boneMatrix(uint bone) { return placement(6, bone * 4u); }

void main() {
    const mat4 bent = boneMatrix(bones.x) * weights.x + boneMatrix(bones.y) * weights.y +
                      boneMatrix(bones.z) * weights.z + boneMatrix(bones.w) * weights.w;
    const mat4 world = worldMatrix() * bent;
    const vec4 place = world * vec4(position, 1.0);
    const float depth = putOnScreen(place);
    writeOutputs(litColour(colour, place.xyz, turned(world, normal)), texCoords, fogFactor(depth));
}
