#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"
#include "metal/blocks.glsl"
#include "metal/outputs.glsl"

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 colour;
layout(location = 5) in vec2 texCoords;
layout(location = 6) in vec2 lightCoords;

layout(location = 3) out vec2 outLightCoords;
layout(location = 4) flat out vec3 outLightBlend;
layout(location = 5) flat out vec3 outBrightest;

void main() {
    const mat4 world = worldMatrix();
    const vec4 place = world * vec4(position, 1.0);
    const float depth = putOnScreen(place);
    writeOutputs(litColour(colour, place.xyz, turned(world, normal)), texCoords, fogFactor(depth));
    outLightCoords = lightCoords;
    outLightBlend = block(7, 0u).rgb * tint();
    outBrightest = tint();
}
