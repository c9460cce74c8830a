#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec4 toEye;
layout(location = 1) in vec3 texCoordsAndFog;
layout(location = 2) flat in vec3 sky;
layout(location = 0) out vec4 result;

// Added to the road: nothing where one looks straight down, more the flatter one looks.
void main() {
    const float flatness = 1.0 - clamp(toEye.w * inversesqrt(dot(toEye.xyz, toEye.xyz)), 0.0, 1.0);
    const float strength = flatness * flatness * flatness * texCoordsAndFog.z;
    result = vec4(texture(texture0, texCoordsAndFog.xy).rgb * sky * strength, 1.0);
}
