#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec4 position;
layout(location = 2) in vec4 colour;
layout(location = 5) in vec2 texCoords;

layout(location = 0) out vec2 outTexCoords;
layout(location = 1) flat out vec3 outFactor;    // what the filter makes of a colour: colour * factor + offset
layout(location = 2) flat out vec3 outOffset;
layout(location = 3) flat out vec4 outColour;    // of the whole quad

void main() {
    const vec4 xform = block(5, 0u);
    gl_Position = vec4(position.xy * xform.xy + xform.zw, position.z, 1.0);
    outTexCoords = texCoords;
    outColour = colour;
    // The filter of colours: a little of the picture is replaced by its tinted self, and that is added twice on top.
    const vec4 tint = block(7, 0u);
    const vec3 filtered = vec3(1.0 - tint.a) + 2.0 * tint.rgb * (1.0 + tint.a);
    const vec3 contrast = block(7, 1u).rgb;
    outFactor = contrast == vec3(0.0) ? filtered : contrast;
    outOffset = block(7, 2u).rgb;
}
