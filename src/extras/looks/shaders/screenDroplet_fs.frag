#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) in vec4 colour;
layout(location = 1) in vec4 texCoords;
layout(location = 0) out vec4 result;

// What stands behind the drop. A drop is small and shows a lot: one look for each pixel would flicker.
void main() {
    if(texture(texture0, texCoords.xy).a == 0.0)
        discard;    // around it, where another drop may be
    const vec2 across = dFdx(texCoords.zw) / 3.0, down = dFdy(texCoords.zw) / 3.0;
    vec3 seen = vec3(0.0);
    for(int y = -1; y <= 1; y++)
        for(int x = -1; x <= 1; x++)
            seen += texture(texture1, texCoords.zw + across * x + down * y).rgb;
    result = vec4(seen / 9.0, 1.0);
}
