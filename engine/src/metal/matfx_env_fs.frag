#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec4 colour;
layout(location = 1) in vec3 texCoordsAndFog;
layout(location = 0) out vec4 result;

void main() { result = vec4(colour.rgb * texture(texture1, texCoordsAndFog.xy).rgb * texCoordsAndFog.z, 1.0); }
