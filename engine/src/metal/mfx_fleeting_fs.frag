#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

// Textures: 0 the scene, 1 as it was before something was drawn that lasts for this frame only.
layout(location = 0) in vec2 texCoords;
layout(location = 0) out vec4 share;    // added to what is there

void main() {
    const ivec2 pixel = ivec2(gl_FragCoord.xy);
    const vec3 change = abs(texelFetch(texture0, pixel, 0).rgb - texelFetch(texture1, pixel, 0).rgb);
    const float WHOLE = 0.06;    // a drop before a wall; less would be lost among the noise anyway
    share = vec4(min(max(change.r, max(change.g, change.b)) / WHOLE, 1.0), 0.0, 0.0, 0.0);
}
