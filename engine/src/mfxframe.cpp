#include "mfxframe.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>

namespace rw {

static const float32 FIRST_JITTER_Y = -1.0f / 6.0f;

void mfxFrameInit(MfxFrame *frame) {
    *frame = {};
    frame->signX = 1.0f;
    frame->signY = -1.0f;
}

static void startSequence(MfxFrame *frame) {
    frame->index = 1;
    frame->jitterX = 0.0f;
    frame->jitterY = FIRST_JITTER_Y;
}

void mfxFrameStartTemporal(MfxFrame *frame, int32 threeTimes) {
    frame->hasHistory = frame->captured = false;
    frame->active = 1;
    frame->phaseCount = threeTimes ? 72 : 32;
    startSequence(frame);
    frame->signX = 1.0f;
    frame->signY = -1.0f;
    const char *signs = getenv("RW_MFX_JITTER");
    if(signs && strlen(signs) >= 2) {
        frame->signX = signs[0] == '-' ? -1.0f : 1.0f;
        frame->signY = signs[1] == '-' ? -1.0f : 1.0f;
    }
}

void mfxFrameRestartJitter(MfxFrame *frame) {
    if(frame->active)
        startSequence(frame);
}

// ---------------------------------------------------------------- the camera

void mfxFrameCapture(MfxFrame *frame, Camera *camera, const float32 *view, const float32 *proj, int32 zfix) {
    double v[16], p[16];
    std::copy(view, view + 16, v);
    std::copy(proj, proj + 16, p);
    mat4Mult(frame->curViewProj, p, v);
    if(zfix) { // depths from -1 to 1 become 0 to 1
        const double fix[16] = { 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0.5, 0, 0, 0, 0.5, 1 };
        double fixed[16];
        mat4Mult(fixed, fix, frame->curViewProj);
        std::copy(fixed, fixed + 16, frame->curViewProj);
    }
    std::copy(frame->curViewProj, frame->curViewProj + 16, frame->curViewProjF);
    const Matrix *world = camera->getFrame()->getLTM();
    frame->curPos = world->pos;
    frame->curAt = world->at;
    frame->captured = true;
    frame->nearPlane = camera->nearPlane;
    frame->farPlane = camera->farPlane;
    frame->fovY = 2.0f * std::atan(camera->viewWindow.y) * 180.0f / 3.1415927f;
    frame->aspect = camera->viewWindow.x / camera->viewWindow.y;
}

void mfxFrameJitterProj(const MfxFrame *frame, float32 *proj, int32 width, int32 height) {
    if(!frame->active)
        return;
    proj[8] += frame->signX * 2.0f * frame->jitterX / width; // scales with the depth, as the picture does
    proj[9] += frame->signY * 2.0f * frame->jitterY / height;
}

void mfxFrameJitterXform(const MfxFrame *frame, float32 *xform, int32 width, int32 height) {
    if(!frame->active)
        return;
    xform[2] += frame->signX * 2.0f * frame->jitterX / width;
    xform[3] += frame->signY * 2.0f * frame->jitterY / height;
}

// ---------------------------------------------------------------- the end of a frame

// By cofactors.
template <class T>
static bool invert(T *out, const T *m) {
    const T s[6] = { m[0] * m[5] - m[1] * m[4], m[0] * m[6] - m[2] * m[4], m[0] * m[7] - m[3] * m[4],
                     m[1] * m[6] - m[2] * m[5], m[1] * m[7] - m[3] * m[5], m[2] * m[7] - m[3] * m[6] };
    const T c[6] = { m[8] * m[13] - m[9] * m[12],  m[8] * m[14] - m[10] * m[12], m[8] * m[15] - m[11] * m[12],
                     m[9] * m[14] - m[10] * m[13], m[9] * m[15] - m[11] * m[13], m[10] * m[15] - m[11] * m[14] };
    const T determinant = s[0] * c[5] - s[1] * c[4] + s[2] * c[3] + s[3] * c[2] - s[4] * c[1] + s[5] * c[0];
    if(determinant == 0)
        return false;
    const T d = 1 / determinant;
    const T result[16] = {
        (m[5] * c[5] - m[6] * c[4] + m[7] * c[3]) * d,     (-m[1] * c[5] + m[2] * c[4] - m[3] * c[3]) * d,
        (m[13] * s[5] - m[14] * s[4] + m[15] * s[3]) * d,  (-m[9] * s[5] + m[10] * s[4] - m[11] * s[3]) * d,
        (-m[4] * c[5] + m[6] * c[2] - m[7] * c[1]) * d,    (m[0] * c[5] - m[2] * c[2] + m[3] * c[1]) * d,
        (-m[12] * s[5] + m[14] * s[2] - m[15] * s[1]) * d, (m[8] * s[5] - m[10] * s[2] + m[11] * s[1]) * d,
        (m[4] * c[4] - m[5] * c[2] + m[7] * c[0]) * d,     (-m[0] * c[4] + m[1] * c[2] - m[3] * c[0]) * d,
        (m[12] * s[4] - m[13] * s[2] + m[15] * s[0]) * d,  (-m[8] * s[4] + m[9] * s[2] - m[11] * s[0]) * d,
        (-m[4] * c[3] + m[5] * c[1] - m[6] * c[0]) * d,    (m[0] * c[3] - m[1] * c[1] + m[2] * c[0]) * d,
        (-m[12] * s[3] + m[13] * s[1] - m[14] * s[0]) * d, (m[8] * s[3] - m[9] * s[1] + m[10] * s[0]) * d
    };
    std::copy(result, result + 16, out);
    return true;
}

bool mfxMat4Invert(float32 *out, const float32 *m) { return invert(out, m); }

// The digits of a number behind the point, the last one first.
static float32 radicalInverse(int32 number, int32 base) {
    float32 sum = 0.0f, digit = 1.0f / base;
    for(; number > 0; number /= base, digit /= base)
        sum += number % base * digit;
    return sum;
}

static void advanceJitter(MfxFrame *frame) {
    const int32 a = frame->phaseCount == -1 ? 0 : frame->phaseCount ? frame->index % frame->phaseCount : frame->index;
    frame->index = a + 1;
    frame->jitterX = radicalInverse(frame->index, 2) - 0.5f;
    frame->jitterY = radicalInverse(frame->index, 3) - 0.5f;
}

void mfxFrameEnd(MfxFrame *frame, MfxFrameParams *params, double now) {
    const float32 FURTHEST = 10.0f, WIDEST_TURN = 0.866f; // m and a cosine: more is another view
    *params = {};
    double inverse[16];
    if(frame->captured && frame->hasHistory) {
        if(invert(inverse, frame->curViewProj)) {
            double reproj[16];
            mat4Mult(reproj, frame->prevViewProj, inverse);
            std::copy(reproj, reproj + 16, params->reproj);
            params->motionValid = 1;
        }
        params->reset =
            length(sub(frame->curPos, frame->prevPos)) > FURTHEST || dot(frame->curAt, frame->prevAt) < WIDEST_TURN;
    }
    params->jitterX = frame->jitterX;
    params->jitterY = frame->jitterY;
    params->nearPlane = frame->nearPlane;
    params->farPlane = frame->farPlane;
    params->fovY = frame->fovY;
    params->aspect = frame->aspect;
    params->dt = frame->lastTime > 0.0 ? float32(now - frame->lastTime) : 0.0f;
    frame->lastTime = now;

    frame->hasHistory = frame->captured;
    if(frame->captured) {
        std::copy(frame->curViewProj, frame->curViewProj + 16, frame->prevViewProj);
        std::copy(frame->curViewProjF, frame->curViewProjF + 16, frame->prevViewProjF);
        frame->prevPos = frame->curPos;
        frame->prevAt = frame->curAt;
        frame->captured = false;
    }
    if(frame->active)
        advanceJitter(frame);
}

} // namespace rw
