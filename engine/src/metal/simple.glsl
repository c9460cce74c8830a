// What simple_fs and plain_fs share: both get what outputs.glsl writes.
layout(constant_id = 0) const bool ALPHA_TEST = false;

layout(location = 0) in vec4 colour;
layout(location = 1) in vec3 texCoordsAndFog;
layout(location = 2) flat in vec4 fogColourAndAlpha;
layout(location = 0) out vec4 result;

void writeResult(vec4 shaded) {
    const float limit = fogColourAndAlpha.a;    // see alphaLimit()
    if(ALPHA_TEST && (limit >= 0.0 ? shaded.a < limit : shaded.a >= -limit))
        discard;
    result = vec4(mix(fogColourAndAlpha.rgb, shaded.rgb, texCoordsAndFog.z), shaded.a);
}
