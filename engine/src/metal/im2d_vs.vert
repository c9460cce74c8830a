#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"
#include "metal/blocks.glsl"
#include "metal/outputs.glsl"

layout(location = 0) in vec4 position;    // pixels, depth from 0 to 1, distance from the camera
layout(location = 2) in vec4 colour;
layout(location = 5) in vec2 texCoords;

void main() {
    const vec4 xform = block(5, 0u);
    const float w = position.w > 0.0 ? position.w : 1.0;    // makes textures run in perspective
    gl_Position = vec4(position.xy * xform.xy + xform.zw, position.z, 1.0) * w;
    writeOutputs(colour, texCoords, fogFactor(w));
}
