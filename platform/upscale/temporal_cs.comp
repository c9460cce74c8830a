#version 460
#extension GL_GOOGLE_include_directive : require
#define GPU_COMPUTE
#include "gpu/shader.glsl"

// Textures: 0 the new picture, 1 its depth, 2 its motion, 3 the colours so far with their worth in frames, 4 the depth
// of the last frame, 5 what is there for this frame only. Images: 0 the result, 1 the colours from now on.

layout(local_size_x = 8, local_size_y = 8) in;

const float LONGEST = 12.0;    // frames that a colour remembers while nothing moves

float nearness(float depth) { return 1.0 - depth + 0.001; }    // about near plane / distance

// Smooth and sharp: a plain mean would blur the picture a little more in each frame.
vec4 cubic(vec2 at, vec2 size) {
    const vec2 centre = floor(at - 0.5) + 0.5, f = at - centre;
    const vec2 w0 = f * (-0.5 + f * (1.0 - 0.5 * f)), w1 = 1.0 + f * f * (-2.5 + 1.5 * f);
    const vec2 w2 = f * (0.5 + f * (2.0 - 1.5 * f)), w3 = f * f * (-0.5 + 0.5 * f);
    const vec4 wx = vec4(w0.x, w1.x, w2.x, w3.x), wy = vec4(w0.y, w1.y, w2.y, w3.y);
    const ivec2 first = ivec2(centre - 0.5) - 1, last = ivec2(size) - 1;
    vec4 sum = vec4(0.0);
    for(int y = 0; y < 4; y++)
        for(int x = 0; x < 4; x++)
            sum += texelFetch(texture3, clamp(first + ivec2(x, y), ivec2(0), last), 0) * wx[x] * wy[y];
    return sum;
}

void main() {
    const vec4 sizes = block(1, 0u), params = block(1, 1u);
    const vec2 inputSize = sizes.xy, outputSize = sizes.zw, scale = inputSize / outputSize;
    const ivec2 pixel = ivec2(gl_GlobalInvocationID.xy), lastInput = ivec2(inputSize) - 1;
    if(any(greaterThanEqual(pixel, ivec2(outputSize))))
        return;
    const vec2 at = vec2(pixel) + 0.5;
    const vec2 seen = at * scale + params.xy;    // the same place in the new picture, which was moved by the jitter
    const ivec2 middle = clamp(ivec2(floor(seen)), ivec2(0), lastInput);

    // The nine new pixels around. The closer one lies, the more it says.
    vec3 sum = vec3(0.0), mean = vec3(0.0), squares = vec3(0.0);
    float total = 0.0, fleeting = 0.0, nearest = 2.0;
    vec2 motion = vec2(0.0);
    for(int y = -1; y <= 1; y++)
        for(int x = -1; x <= 1; x++) {
            const ivec2 i = clamp(middle + ivec2(x, y), ivec2(0), lastInput);
            const vec3 colour = texelFetch(texture0, i, 0).rgb;
            const vec2 away = (vec2(middle + ivec2(x, y)) + 0.5 - seen) / scale;
            const float weight = exp(-2.0 * dot(away, away));
            sum += colour * weight;
            total += weight;
            fleeting += params.w != 0.0 ? texelFetch(texture5, i, 0).r * weight : 0.0;
            mean += colour;
            squares += colour * colour;
            const float depth = texelFetch(texture1, i, 0).r;
            if(depth < nearest) {    // edges belong to what stands in front
                nearest = depth;
                motion = texelFetch(texture2, i, 0).xy;
            }
        }
    mean /= 9.0;
    const vec3 deviation = sqrt(max(squares / 9.0 - mean * mean, vec3(0.0))) * 1.25;

    const vec2 oldAt = at + motion / scale;
    const float speed = length(motion);
    bool isKnown = params.z == 0.0 && all(greaterThanEqual(oldAt, vec2(0.0))) && all(lessThan(oldAt, outputSize));
    if(isKnown && speed > 0.01) {
        const float before = texelFetch(texture4, clamp(ivec2(oldAt * scale), ivec2(0), lastInput), 0).r;
        const float ratio = nearness(before) / nearness(nearest);
        isKnown = ratio > 0.9 && ratio < 1.1;
    }
    vec4 history = vec4(0.0);
    if(isKnown)
        history = speed > 0.01 ? cubic(oldAt, outputSize) : texelFetch(texture3, pixel, 0);
    const vec3 old = clamp(history.rgb, mean - deviation, mean + deviation);
    const float worth = clamp(history.a, 0.0, mix(LONGEST, 1.0, clamp(speed / 4.0, 0.0, 1.0)));
    const vec3 fresh = sum / max(total, 1e-6);
    const float share = min(total, 1.0);
    const vec3 gathered = worth > 0.0 ? (old * worth + fresh * share) / (worth + share) : fresh;

    // What is gone in the next frame is seen as it is, and what was known of the place behind it stays.
    const float passing = fleeting / max(total, 1e-6);
    imageStore(image0, pixel, vec4(mix(gathered, fresh, passing), 1.0));
    imageStore(image1, pixel, mix(vec4(gathered, min(worth + share, LONGEST)), history, passing));
}
