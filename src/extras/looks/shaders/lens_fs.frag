#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec4 colour;
layout(location = 1) in vec4 texCoords;
layout(location = 0) out vec4 result;

// A drop as it was drawn aside, in its shape.
void main() {
    result = vec4(texture(texture1, texCoords.zw).rgb * colour.rgb, texture(texture0, texCoords.xy).a * colour.a);
}
