#version 460
#extension GL_GOOGLE_include_directive : require
#include "gpu/shader.glsl"
#include "metal/simple.glsl"

void main() { writeResult(colour * texture(texture0, texCoordsAndFog.xy)); }
