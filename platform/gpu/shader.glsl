// What every function sees of the blocks, textures and images that the encoders set. Begin a shader with
//
//     #version 460
//     #extension GL_GOOGLE_include_directive : require
//     #include "gpu/shader.glsl"
//
// Inputs of a vertex function are plain "layout(location = n) in", n being the index in gpu::VertexLayout. Up to four
// Booleans are fixed when the function is taken from its library: "layout(constant_id = 0) const bool FOG = false;".
//
// Fragment functions read no blocks: what they need comes from a "flat" output of the vertex function. Where the
// processor draws, that costs a pixel nothing, and draws that differ in their blocks only share the pixels' state.
#ifndef GPU_SHADER_GLSL
#define GPU_SHADER_GLSL

layout(push_constant) uniform GpuOffsets {
    uint gpuOffsets[8];    // of the blocks, in vectors
#ifndef GPU_COMPUTE
    vec4 drawValues[6];    // see RenderEncoder::setDrawValues()
#endif
};

// All blocks of some 100 draws, one behind the other. Where the processor draws, vertices that each read another place,
// as that of their bones, get it from a uniform block for a quarter of what it costs from a storage buffer.
layout(std140, set = 0, binding = 0) uniform GpuBlocks { uvec4 gpuBlocks[4096]; };

// Vector i of the block at a slot.
uvec4 blockBits(const uint slot, uint i) { return gpuBlocks[gpuOffsets[slot] + i]; }
vec4 block(const uint slot, uint i) { return uintBitsToFloat(blockBits(slot, i)); }

// Four vectors from i on, as columns: sixteen floats of a matrix of rows for row vectors are just that.
mat4 blockMatrix(const uint slot, uint i) {
    return mat4(block(slot, i), block(slot, i + 1u), block(slot, i + 2u), block(slot, i + 3u));
}

// A fragment function sees the first four textures. A compute function defines GPU_COMPUTE before the include.
layout(set = 0, binding = 1) uniform sampler2D texture0;
layout(set = 0, binding = 2) uniform sampler2D texture1;
layout(set = 0, binding = 3) uniform sampler2D texture2;
layout(set = 0, binding = 4) uniform sampler2D texture3;
#ifdef GPU_COMPUTE
layout(set = 0, binding = 5) uniform sampler2D texture4;
layout(set = 0, binding = 6) uniform sampler2D texture5;
layout(set = 0, binding = 7) uniform sampler2D texture6;
layout(set = 0, binding = 8) uniform sampler2D texture7;
layout(set = 0, binding = 9) uniform writeonly image2D image0;
layout(set = 0, binding = 10) uniform writeonly image2D image1;
#endif

#endif
