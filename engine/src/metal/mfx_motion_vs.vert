#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) out vec2 place;
layout(location = 1) flat out mat4 outToBefore;    // from a place on the screen to that in the last picture
layout(location = 5) flat out vec2 outSize;
layout(location = 6) flat out ivec2 outFlags;    // is the way back known; are there things that moved by themselves

// One triangle over everything.
void main() {
    place = vec2(gl_VertexIndex == 1 ? 3.0 : -1.0, gl_VertexIndex == 2 ? 3.0 : -1.0);
    gl_Position = vec4(place, 0.0, 1.0);
    outToBefore = blockMatrix(1, 0u);
    outSize = block(1, 4u).xy;
    outFlags = ivec2(blockBits(1, 5u).xy);
}
