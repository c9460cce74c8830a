#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

// Textures: 0 the depth of the scene, 1 how things moved by themselves, with 1 in the last component.
layout(location = 0) in vec2 place;
layout(location = 1) flat in mat4 toBefore;
layout(location = 5) flat in vec2 size;
layout(location = 6) flat in ivec2 flags;
layout(location = 0) out vec4 motion;    // from this pixel to its place in the last picture, in pixels
layout(location = 1) out vec4 depthCopy;

void main() {
    const ivec2 pixel = ivec2(gl_FragCoord.xy);
    const float depth = texelFetch(texture0, pixel, 0).r;
    const vec4 before = toBefore * vec4(place, depth, 1.0);
    vec2 way = flags.x != 0 ? (before.xy / before.w - place) * 0.5 * vec2(size.x, -size.y) : vec2(0.0);
    if(flags.y != 0) {
        const vec4 own = texelFetch(texture1, pixel, 0);
        if(own.w > 0.5)
            way = own.xy;
    }
    motion = vec4(way, 0.0, 0.0);
    depthCopy = vec4(depth, 0.0, 0.0, 0.0);
}
