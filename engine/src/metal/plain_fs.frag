#version 460
#extension GL_GOOGLE_include_directive : require
#include "metal/simple.glsl"

void main() { writeResult(colour); }
