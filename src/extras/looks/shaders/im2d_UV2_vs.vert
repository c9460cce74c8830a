#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec4 position;
layout(location = 2) in vec4 colour;
layout(location = 5) in vec2 texCoords;
layout(location = 6) in vec2 texCoords1;

layout(location = 0) out vec4 outColour;
layout(location = 1) out vec4 outTexCoords;    // of both textures

void main() {
    const vec4 xform = block(5, 0u);
    gl_Position = vec4(position.xy * xform.xy + xform.zw, position.z, 1.0);
    outColour = colour;
    outTexCoords = vec4(texCoords, texCoords1);
}
