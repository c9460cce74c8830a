#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

layout(location = 0) flat out vec4 colour;

// One triangle over everything.
void main() {
    const vec2 corner = vec2(gl_VertexIndex == 1 ? 3.0 : -1.0, gl_VertexIndex == 2 ? 3.0 : -1.0);
    gl_Position = vec4(corner, block(5, 0u).x, 1.0);
    colour = block(5, 1u);
}
