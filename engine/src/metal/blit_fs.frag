#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec4 texCoords;
layout(location = 0) out vec4 result;

void main() { result = vec4(texture(texture0, texCoords.xy).rgb, 1.0); }
