#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec4 colour;
layout(location = 1) in vec2 texCoords;
layout(location = 2) in float fog;
layout(location = 0) out vec4 result;

void main() { result = vec4(colour.rgb * texture(texture1, texCoords).rgb * fog, 1.0); }
