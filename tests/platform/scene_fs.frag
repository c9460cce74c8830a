#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec4 value; // texture coordinates, brightness, alpha
layout(location = 0) out vec4 colour;

void main() { colour = texture(texture0, value.xy) * vec4(value.zzz, value.w); }
