#pragma once

#include "rwscene.h"

// What temporal upscaling and pictures in between need to know of each frame: a camera that trembles by parts of a
// pixel, so that each frame sees other points, and the way from this frame's picture to the last one's.
// All matrices are 4 x 4, column by column, and turn column vectors: element [column * 4 + row].

namespace rw {

struct MfxFrame {
    int32 active;             // the camera trembles
    int32 phaseCount;         // frames until it does so anew
    int32 index;              // in the sequence, from 1
    float32 jitterX, jitterY; // pixels, -0.5 to 0.5
    float32 signX, signY;
    float32 prevViewProjF[16], curViewProjF[16];
    double prevViewProj[16], curViewProj[16];
    V3d prevPos, curPos;
    V3d prevAt, curAt;
    bool hasHistory; // the last frame was captured
    bool captured;   // this one was
    float32 nearPlane, farPlane;
    float32 fovY; // degrees
    float32 aspect;
    double lastTime; // seconds
};

struct MfxFrameParams {
    float32 reproj[16]; // from places in this picture to those in the last one
    float32 jitterX, jitterY;
    int32 reset; // the camera jumped
    int32 motionValid;
    float32 nearPlane, farPlane, fovY, aspect;
    float32 dt; // seconds since the last frame; 0 for the first
};
static_assert(sizeof(MfxFrameParams) == 100);

void mfxFrameInit(MfxFrame *frame);
void mfxFrameStartTemporal(MfxFrame *frame, int32 threeTimes); // a longer sequence for pictures of a third of the size
void mfxFrameRestartJitter(MfxFrame *frame);
void mfxFrameCapture(MfxFrame *frame, Camera *camera, const float32 *view, const float32 *proj, int32 zfix);
void mfxFrameJitterProj(const MfxFrame *frame, float32 *proj, int32 width, int32 height);
void mfxFrameJitterXform(const MfxFrame *frame, float32 *xform, int32 width, int32 height);
void mfxFrameEnd(MfxFrame *frame, MfxFrameParams *params, double now);

template <class T>
void mat4Mult(T *out, const T *a, const T *b) { // a * b; out is neither
    for(int32 column = 0; column < 4; column++)
        for(int32 row = 0; row < 4; row++) {
            T sum = 0;
            for(int32 i = 0; i < 4; i++)
                sum += a[i * 4 + row] * b[column * 4 + i];
            out[column * 4 + row] = sum;
        }
}
inline void mfxMat4Mult(float32 *out, const float32 *a, const float32 *b) { mat4Mult(out, a, b); }
bool mfxMat4Invert(float32 *out, const float32 *m); // false: there is none

} // namespace rw
