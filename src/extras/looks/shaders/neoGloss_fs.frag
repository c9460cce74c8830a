#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec4 toEye;
layout(location = 1) in vec3 texCoordsAndFog;
layout(location = 2) flat in vec4 sky;    // and how much darker the stone is
layout(location = 0) out vec4 result;

// Wet stone is darker from every side: the alpha takes away from it. Besides it mirrors the sky, not where one looks
// straight down, more the flatter one looks.
void main() {
    const float flatness = 1.0 - clamp(toEye.w * inversesqrt(dot(toEye.xyz, toEye.xyz)), 0.0, 1.0);
    const float strength = flatness * flatness * flatness;
    const vec3 mirrored = texture(texture0, texCoordsAndFog.xy).rgb * sky.rgb * strength;
    result = vec4(mirrored, sky.a) * texCoordsAndFog.z;
}
