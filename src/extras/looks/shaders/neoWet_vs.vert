#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"
#include "metal/blocks.glsl"
#include "gloss.glsl"

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 colour;
layout(location = 5) in vec2 texCoords;
layout(location = 6) in vec2 lightCoords;

layout(location = 0) out vec4 outColour;
layout(location = 1) out vec4 outTexCoordsAndFogs;    // of the stone, and of the water on it
layout(location = 2) out vec4 outToEye;
layout(location = 3) flat out vec4 outFogColour;
layout(location = 4) flat out vec4 outSky;
layout(location = 5) out vec2 outLightCoords;
layout(location = 6) flat out vec3 outLightBlend;
layout(location = 7) flat out vec3 outBrightest;

void main() {
    const mat4 world = worldMatrix();
    const vec4 place = world * vec4(position, 1.0);
    const float depth = putOnScreen(place);
    const float fog = fogFactor(depth);
    const vec4 lit = litColour(colour, place.xyz, turned(world, normal));
    outColour = vec4(lit.rgb * tint(), lit.a);
    outTexCoordsAndFogs = vec4(texCoords, fog, fog * wetness(depth));
    outToEye = toEye(place.xyz, world, normal);
    outFogColour = fogColour();
    outSky = mirroredSky();
    outLightCoords = lightCoords;
    outLightBlend = block(7, 1u).z * tint();
    outBrightest = tint();
}
