#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec2 texCoords;
layout(location = 0) out vec4 result;

void main() { result = texelFetch(texture0, ivec2(gl_FragCoord.xy), 0); }
