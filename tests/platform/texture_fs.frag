#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec4 value;
layout(location = 0) out vec4 colour;

void main() { colour = texture(texture0, value.xy); }
