#version 460
#extension GL_GOOGLE_include_directive : require
#define GPU_COMPUTE
#include "gpu/shader.glsl"

// Textures: 0 the new picture, 1 the last one, 2 the depth and 3 the motion of the new one. Image 0: half way between.

layout(local_size_x = 8, local_size_y = 8) in;

// In parts of the picture; of the nearest thing around, as edges belong to what stands in front.
vec2 motionAt(vec2 place, vec2 size) {
    const ivec2 middle = ivec2(place * size), last = ivec2(size) - 1;
    float nearest = 2.0;
    vec2 motion = vec2(0.0);
    for(int y = -1; y <= 1; y++)
        for(int x = -1; x <= 1; x++) {
            const ivec2 i = clamp(middle + ivec2(x, y), ivec2(0), last);
            const float depth = texelFetch(texture2, i, 0).r;
            if(depth < nearest) {
                nearest = depth;
                motion = texelFetch(texture3, i, 0).xy;
            }
        }
    return motion / size;
}

bool isInside(vec2 place) { return place == clamp(place, vec2(0.0), vec2(1.0)); }

void main() {
    const vec4 sizes = block(1, 0u);
    const ivec2 pixel = ivec2(gl_GlobalInvocationID.xy);
    if(any(greaterThanEqual(pixel, ivec2(sizes.zw))))
        return;
    const vec2 place = (vec2(pixel) + 0.5) / sizes.zw;
    // What is here now is half way gone: look once more where it came from.
    vec2 motion = motionAt(place, sizes.xy);
    motion = motionAt(clamp(place - motion * 0.5, vec2(0.0), vec2(1.0)), sizes.xy);
    const vec2 after = place - motion * 0.5, before = place + motion * 0.5;
    const vec3 now = textureLod(texture0, after, 0.0).rgb, then = textureLod(texture1, before, 0.0).rgb;
    const vec3 mixed = !isInside(before) ? now : !isInside(after) ? then : (now + then) * 0.5;
    imageStore(image0, pixel, vec4(mixed, 1.0));
}
