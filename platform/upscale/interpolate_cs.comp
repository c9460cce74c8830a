#version 460
#extension GL_GOOGLE_include_directive : require
#define GPU_COMPUTE
#include "gpu/shader.glsl"

// Textures: 0 the new picture, 1 the last one, 2 the depth and 3 the motion of the new one, 4 the depth of the last one.
// Image 0: half way between.

layout(local_size_x = 8, local_size_y = 8) in;

const float HIDDEN = 2.0;    // behind every depth

float nearness(float depth) { return 1.0 - depth + 0.001; }    // about near plane / distance

// All places are pixels of the motion. xy: how a pixel moved; z: its depth.
ivec2 pixelAt(vec2 place, vec2 size) { return clamp(ivec2(floor(place)), ivec2(0), ivec2(size) - 1); }

vec3 moved(vec2 place, vec2 size) {
    const ivec2 pixel = pixelAt(place, size);
    return vec3(texelFetch(texture3, pixel, 0).xy, texelFetch(texture2, pixel, 0).r);
}

// Of the nearest thing around, as edges belong to what stands in front.
vec3 movedAround(vec2 place, vec2 size) {
    vec3 nearest = vec3(0.0, 0.0, HIDDEN);
    for(int y = -1; y <= 1; y++)
        for(int x = -1; x <= 1; x++) {
            const vec3 here = moved(place + vec2(x, y), size);
            nearest = here.z < nearest.z ? here : nearest;
        }
    return nearest;
}

// How far what the last picture shows there lies from this depth, as a share of it.
float distanceBefore(vec2 place, float depth, vec2 size) {
    const float before = nearness(texelFetch(texture4, pixelAt(place, size), 0).r);
    return abs(before / nearness(depth) - 1.0);
}

bool isInside(vec2 place, vec2 size) { return place == clamp(place, vec2(0.0), size); }

void main() {
    const vec4 sizes = block(1, 0u);
    const vec2 size = sizes.xy;
    const ivec2 pixel = ivec2(gl_GlobalInvocationID.xy);
    if(any(greaterThanEqual(pixel, ivec2(sizes.zw))))
        return;
    const vec2 place = (vec2(pixel) + 0.5) / sizes.zw * size;

    // What is here half way may lie anywhere around in the new picture: whatever moves in some way around is asked
    // whether that leads it here, and the nearest that says yes is seen. What everything new hides, or what left the
    // picture, was still seen in the last one.
    const float RINGS[3] = float[](4.0, 12.0, 28.0);    // half of what a car ten metres away moves
    vec3 seen = vec3(moved(place, size).xy, HIDDEN);
    vec2 seenBefore = vec2(0.0), asked = vec2(1e6);
    float leastDistance = 0.1;
    for(int i = 0; i < 25; i++) {
        const float angle = float(i) * 0.7854 + float(i / 8) * 0.3927;
        const vec2 away = i == 0 ? vec2(0.0) : vec2(cos(angle), sin(angle)) * RINGS[(i - 1) / 8];
        const vec3 around = moved(place + away, size);
        const vec2 before = place + around.xy * 0.5;
        const float distance = isInside(before, size) ? distanceBefore(before, around.z, size) : 1.0;
        if(distance < leastDistance) {
            leastDistance = distance;
            seenBefore = around.xy;
        }
        vec2 way = moved(place - around.xy * 0.5, size).xy;
        if(length(way - asked) < 1.0)
            continue;
        for(int step = 0; step < 2; step++)
            way = movedAround(place - way * 0.5, size).xy;
        asked = way;
        const vec3 there = movedAround(place - way * 0.5, size);
        if(there.z < seen.z && length(there.xy - way) < 0.5 + 0.03 * length(way) && isInside(place - way * 0.5, size))
            seen = vec3(way, there.z);
    }

    const bool takesLast = seen.z == HIDDEN && leastDistance < 0.1;
    const vec3 colour = takesLast ? textureLod(texture1, (place + seenBefore * 0.5) / size, 0.0).rgb
                                  : textureLod(texture0, (place - seen.xy * 0.5) / size, 0.0).rgb;
    imageStore(image0, pixel, vec4(colour, 1.0));
}
