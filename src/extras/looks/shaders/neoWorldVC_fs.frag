#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(constant_id = 0) const bool ALPHA_TEST = false;

layout(location = 0) in vec4 colour;
layout(location = 1) in vec3 texCoordsAndFog;
layout(location = 2) flat in vec4 fogColourAndAlpha;
layout(location = 3) in vec2 lightCoords;
layout(location = 4) flat in vec3 lightBlend;
layout(location = 5) flat in vec3 brightest;
layout(location = 0) out vec4 result;

// The light map holds light that falls on the surface besides that of its corners.
void main() {
    const vec3 light = min(colour.rgb + texture(texture1, lightCoords).rgb * lightBlend, brightest);
    const vec4 shaded = vec4(light, colour.a) * texture(texture0, texCoordsAndFog.xy);
    const float limit = fogColourAndAlpha.a;    // see alphaLimit()
    if(ALPHA_TEST && (limit >= 0.0 ? shaded.a < limit : shaded.a >= -limit))
        discard;
    result = vec4(mix(fogColourAndAlpha.rgb, shaded.rgb, texCoordsAndFog.z), shaded.a);
}
