#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

// The motion as a colour over the scene: grey stands, red and green say where to.
layout(location = 0) in vec2 texCoords;
layout(location = 0) out vec4 result;

void main() {
    const vec2 motion = texelFetch(texture2, ivec2(gl_FragCoord.xy), 0).xy;
    const float alpha = 0.7;
    result = vec4(vec3(clamp(motion / 16.0 + 0.5, 0.0, 1.0), 0.5) * alpha, alpha);
}
