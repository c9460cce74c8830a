#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec2 texCoords;
layout(location = 1) flat in vec3 factor;
layout(location = 3) flat in vec4 colour;
layout(location = 0) out vec4 result;

// A picture that was drawn has any alpha: only that of the quad counts.
void main() { result = vec4(texture(texture0, texCoords).rgb * factor * colour.rgb, colour.a); }
