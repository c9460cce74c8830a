// What draws the motion of things into a picture of its own. Block 7: 0 the world of the last frame, 4 and 8 this and
// the last frame's view and projection without the trembling of the camera, 12 size, -, tolerance; from 13 on the bones
// of the last frame.
layout(location = 0) out vec3 outNow;
layout(location = 1) out vec3 outBefore;
layout(location = 2) out vec2 outTexCoords;
layout(location = 3) flat out vec2 outSize;

void place(vec4 now, vec4 before, vec2 texCoords) {
    const uvec4 params = blockBits(7, 12u);
    putOnScreen(now);
    gl_Position.z -= uintBitsToFloat(params.w) * gl_Position.w;
    outNow = (blockMatrix(7, 4u) * now).xyw;
    outBefore = (blockMatrix(7, 8u) * before).xyw;
    outTexCoords = texCoords;
    outSize = vec2(params.xy);
}
