#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec3 now;
layout(location = 1) in vec3 before;
layout(location = 2) in vec2 texCoords;
layout(location = 3) flat in vec2 size;
layout(location = 0) out vec4 result;

void main() {
    if(texture(texture0, texCoords).a < 0.5)
        discard;
    const vec2 way = before.xy / before.z - now.xy / now.z;
    result = vec4(way * 0.5 * vec2(size.x, -size.y), 0.0, 1.0);
}
