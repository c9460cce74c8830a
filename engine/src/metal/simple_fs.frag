#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(constant_id = 0) const bool ALPHA_TEST = false;

layout(location = 0) in vec4 colour;
layout(location = 1) in vec2 texCoords;
layout(location = 2) in float fog;
layout(location = 3) flat in vec2 alphaReferences;
layout(location = 4) flat in vec3 fogColour;
layout(location = 0) out vec4 result;

void main() {
    const vec4 shaded = colour * texture(texture0, texCoords);
    if(ALPHA_TEST && !(shaded.a >= alphaReferences.x && shaded.a < alphaReferences.y))
        discard;
    result = vec4(mix(fogColour, shaded.rgb, fog), shaded.a);
}
