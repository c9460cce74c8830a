#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"
#include "metal/blocks.glsl"
#include "gloss.glsl"

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 5) in vec2 texCoords;

layout(location = 0) out vec4 outToEye;
layout(location = 1) out vec3 outTexCoordsAndFog;
layout(location = 2) flat out vec4 outSky;

void main() {
    const mat4 world = worldMatrix();
    const vec4 place = world * vec4(position, 1.0);
    const float depth = putOnScreen(place);
    outToEye = toEye(place.xyz, world, normal);
    outTexCoordsAndFog = vec3(texCoords, fogFactor(depth) * wetness(depth));
    outSky = mirroredSky();
}
