#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"
#include "metal/blocks.glsl"
#include "metal/outputs.glsl"

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 colour;

// What a smooth surface shows of its surroundings, found by the direction in which it looks.
void main() {
    const mat4 world = worldMatrix();
    const float depth = putOnScreen(world * vec4(position, 1.0));
    const vec2 direction = (blockMatrix(7, 0u) * vec4(turned(world, normal), 1.0)).xy;
    // With the frame buffer's alpha a clear surface mirrors nothing: the first pass wrote the same alpha there.
    const float strength = block(7, 5u).x * mix(1.0, colour.a * materialColour().a, block(7, 5u).y);
    writeOutputs(vec4(block(7, 4u).rgb * strength, 1.0), direction, fogFactor(depth));
}
