#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"
#include "metal/blocks.glsl"

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 behind;    // colour of the sky, in the place of a normal
layout(location = 2) in vec4 colour;    // of the clouds
layout(location = 5) in vec2 texCoords;

layout(location = 0) out vec4 outColour;
layout(location = 1) out vec3 outBehind;
layout(location = 2) out vec2 outTexCoords;

void main() {
    putOnScreen(worldMatrix() * vec4(position, 1.0));
    outColour = vec4(colour.rgb * tint(), colour.a);
    outBehind = behind * tint();
    outTexCoords = texCoords;
}
