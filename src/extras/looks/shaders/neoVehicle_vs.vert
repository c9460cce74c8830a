#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"
#include "metal/blocks.glsl"
#include "metal/outputs.glsl"

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 colour;
layout(location = 5) in vec2 texCoords;

layout(location = 3) out vec4 outReflection;    // where a mirror would look, and how much of one the paint is there
layout(location = 4) out vec3 outLamps;         // highlights of the lamps nearby
layout(location = 5) flat out vec4 outSun;      // where its light goes, and the exponent of its highlight
layout(location = 6) flat out vec3 outSunColour;
layout(location = 7) flat out vec3 outTint;

// The sun's colour as it falls on this thing; black at night and on what is burnt.
vec3 sunColour(vec3 direction) {
    for(uint i = 0u; i < 8u && block(3, 5u + i).x != 0.0; i++)
        if(dot(block(3, 21u + i).xyz, direction) > 0.999)
            return block(3, 29u + i).rgb;
    return vec3(0.0);
}

void main() {
    const mat4 world = worldMatrix();
    const vec4 place = world * vec4(position, 1.0);
    const float depth = putOnScreen(place);
    const vec3 n = turned(world, normal);
    writeOutputs(litColour(colour, place.xyz, n), texCoords, fogFactor(depth));

    const vec4 params = block(7, 1u);    // least reflection, share of light, shininess, specularity
    const vec3 fromEye = normalize(place.xyz - block(7, 0u).xyz);
    const float facing = clamp(-dot(fromEye, n), 0.0, 1.0);
    const vec3 mirrored = reflect(fromEye, n);
    outReflection = vec4(mirrored, mix(params.x, 1.0, pow(1.0 - facing, 4.0)) * params.z);

    outLamps = vec3(0.0);
    for(uint i = 0u; i < 4u; i++) {
        const vec4 lamp = block(7, 3u + i);
        outLamps += block(7, 8u + i).rgb * pow(max(dot(mirrored, -lamp.xyz), 0.0), lamp.w);
    }
    outLamps *= params.w * tint();
    outSun = block(7, 2u);
    outSunColour = block(7, 7u).rgb * sunColour(outSun.xyz) * params.y * params.w * tint();
    outTint = tint();
}
