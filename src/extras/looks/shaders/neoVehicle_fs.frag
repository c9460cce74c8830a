#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(constant_id = 0) const bool ALPHA_TEST = false;

layout(location = 0) in vec4 colour;
layout(location = 1) in vec3 texCoordsAndFog;
layout(location = 2) flat in vec4 fogColourAndAlpha;
layout(location = 3) in vec4 reflection;
layout(location = 4) in vec3 lamps;
layout(location = 5) flat in vec4 sun;
layout(location = 6) flat in vec3 sunHighlight;
layout(location = 7) flat in vec3 tint;    // of what is mirrored; the others have it already
layout(location = 0) out vec4 result;

// The colour comes out scaled by its alpha already: glass mirrors as strongly as paint.
void main() {
    const vec4 paint = colour * texture(texture0, texCoordsAndFog.xy);
    const float limit = fogColourAndAlpha.a;    // see alphaLimit()
    if(ALPHA_TEST && (limit >= 0.0 ? paint.a < limit : paint.a >= -limit))
        discard;
    const vec3 mirrored = normalize(reflection.xyz);
    // The map shows the sky from straight above down to the horizon, which is its rim. Below it lies the ground.
    const vec2 place = mirrored.xy / max(1.0 + mirrored.z, 0.001) * 0.5 + 0.5;
    const vec3 ground = fogColourAndAlpha.rgb * 0.3;
    const vec3 surroundings = mix(ground, texture(texture1, place).rgb * tint, smoothstep(-0.15, 0.15, mirrored.z));
    const vec3 highlights = lamps + sunHighlight * pow(max(dot(mirrored, -sun.xyz), 0.0), sun.w);
    const float gone = min(paint.a * 4.0, 1.0);    // what fades out stops shining
    const vec3 shaded = paint.rgb * paint.a * (1.0 - reflection.w) + (surroundings * reflection.w + highlights) * gone;
    result = vec4(mix(fogColourAndAlpha.rgb * paint.a, shaded, texCoordsAndFog.z), paint.a);
}
