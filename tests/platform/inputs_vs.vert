#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"

// Attribute 1 is texture coordinates or a colour; block 2 is added to the position.
layout(location = 0) in vec4 position;
layout(location = 1) in vec4 extra;
layout(location = 0) out vec4 value;

void main() {
    gl_PointSize = 1.0;
    gl_Position = position + block(2, 0);
    value = extra;
}
