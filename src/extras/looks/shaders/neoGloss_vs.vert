#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"
#include "metal/blocks.glsl"

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 5) in vec2 texCoords;

layout(location = 0) out vec4 outToEye;    // and how much of it lies along the normal
layout(location = 1) out vec3 outTexCoordsAndFog;
layout(location = 2) flat out vec4 outSky;    // and how much darker the stone is

void main() {
    const mat4 world = worldMatrix();
    const vec4 place = world * vec4(position, 1.0);
    const vec4 seen = putOnScreen(place);
    const vec3 n = dot(normal, normal) > 0.5 ? turned(world, normal) : vec3(0.0, 0.0, 1.0);    // most roads are level
    const vec3 toEye = block(7, 0u).xyz - place.xyz;
    outToEye = vec4(toEye, dot(toEye, n));
    // Far versions of roads are never wet: the near ones dry up towards where those begin.
    const float NEAR = 130.0, FAR = 270.0;
    const float wetness = clamp((FAR - seen.z) / (FAR - NEAR), 0.0, 1.0);
    outTexCoordsAndFog = vec3(texCoords, fogFactor(seen.z) * wetness);
    const vec2 gloss = block(7, 1u).xy;    // as wanted, and how wet it is
    const float DARKER = 0.54, MIRRORED = 1.34;
    // A road mirrors what stands low over the horizon.
    outSky = vec4(fogColour().rgb * (MIRRORED * gloss.x), DARKER) * gloss.y;
}
