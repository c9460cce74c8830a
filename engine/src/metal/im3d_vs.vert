#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"
#include "metal/blocks.glsl"
#include "metal/outputs.glsl"

layout(location = 0) in vec3 position;
layout(location = 2) in vec4 colour;
layout(location = 5) in vec2 texCoords;

void main() {
    const float depth = putOnScreen(worldMatrix() * vec4(position, 1.0));
    writeOutputs(colour, texCoords, fogFactor(depth));
}
