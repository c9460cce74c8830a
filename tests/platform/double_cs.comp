#version 460
#extension GL_GOOGLE_include_directive : require
#define GPU_COMPUTE
#include "gpu/shader.glsl"

layout(local_size_x = 4, local_size_y = 4) in;

void main() {
    const ivec2 at = ivec2(gl_GlobalInvocationID.xy);
    imageStore(image0, at, texelFetch(texture0, at, 0) * 2.0 + block(1, 0));
}
