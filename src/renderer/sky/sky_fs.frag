#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec4 colour;
layout(location = 1) in vec3 behind;
layout(location = 2) in vec2 texCoords;
layout(location = 0) out vec4 result;

void main() {
    const vec4 cloud = colour * texture(texture0, texCoords);
    result = vec4(mix(behind, cloud.rgb, cloud.a), 1.0);
}
