#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"
#include "water.glsl"

layout(constant_id = 0) const bool LIGHT_MAP = false;    // nothing here has an alpha to test

layout(location = 0) in vec4 colour;
layout(location = 1) in vec4 texCoordsAndFogs;
layout(location = 2) in vec4 toEye;
layout(location = 3) flat in vec4 fogColour;
layout(location = 4) flat in vec4 sky;
layout(location = 5) in vec2 lightCoords;
layout(location = 6) flat in vec3 lightBlend;
layout(location = 7) flat in vec3 brightest;
layout(location = 0) out vec4 result;

// Stone and the water on it at once: what simple_fs, or neoWorldVC_fs, and neoGloss_fs draw one over the other.
void main() {
    vec4 light = colour;
    if(LIGHT_MAP)
        light.rgb = min(light.rgb + texture(texture2, lightCoords).rgb * lightBlend, brightest);
    const vec4 stone = light * texture(texture0, texCoordsAndFogs.xy);
    const vec4 dry = vec4(mix(fogColour.rgb, stone.rgb, texCoordsAndFogs.z), stone.a);
    const vec4 water = waterOn(texture(texture1, texCoordsAndFogs.xy).rgb, toEye, sky) * texCoordsAndFogs.w;
    result = water + clamp(dry, 0.0, 1.0) * (1.0 - water.a);
}
