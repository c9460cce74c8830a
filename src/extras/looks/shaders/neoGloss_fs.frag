#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"
#include "water.glsl"

layout(location = 0) in vec4 toEye;
layout(location = 1) in vec3 texCoordsAndFog;
layout(location = 2) flat in vec4 sky;
layout(location = 0) out vec4 result;

void main() { result = waterOn(texture(texture0, texCoordsAndFog.xy).rgb, toEye, sky) * texCoordsAndFog.z; }
