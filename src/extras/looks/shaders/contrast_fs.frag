#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec2 texCoords;
layout(location = 1) flat in vec3 factor;
layout(location = 2) flat in vec3 offset;
layout(location = 0) out vec4 result;

void main() { result = vec4(max(texture(texture0, texCoords).rgb * factor + offset, vec3(0.0)), 1.0); }
