#include "animation/AnimBlendSequence.h"

#include "core/math/Numbers.h"
#include "rw/MemoryMgr.h"

#include <algorithm>
#include <cstdio>

CAnimBlendSequence::~CAnimBlendSequence() {
    MemoryMgrFree(keyFrames);
    MemoryMgrFree(keyFramesCompressed);
}

void CAnimBlendSequence::SetName(const char *newName) { snprintf(name, sizeof(name), "%s", newName); }

void CAnimBlendSequence::SetNumFrames(int count, bool translation, bool compressed) {
    type = translation ? HAS_ROTATION | HAS_TRANSLATION : HAS_ROTATION;
    numFrames = count;
    if(compressed)
        keyFramesCompressed =
            MemoryMgrCalloc(count, translation ? sizeof(KeyFrameTransCompressed) : sizeof(KeyFrameCompressed));
    else
        keyFrames = MemoryMgrCalloc(count, translation ? sizeof(KeyFrameTrans) : sizeof(KeyFrame));
}

float CAnimBlendSequence::GetSpan() const {
    float span = 0.0f;
    for(int i = 1; i < numFrames; i++)
        span += GetDeltaTime(i);
    return span;
}

static float Dot(const CQuaternion &a, const CQuaternion &b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

void CAnimBlendSequence::RemoveQuaternionFlips() {
    for(int i = 1; keyFrames && i < numFrames; i++)
        if(Dot(GetKeyFrame(i)->rotation, GetKeyFrame(i - 1)->rotation) < 0.0f)
            GetKeyFrame(i)->rotation.Scale(-1.0f);
}

// Keys that go back in time would never let playback pass: they follow at once instead.
float CAnimBlendSequence::MakeTimesRelative() {
    if(numFrames == 0)
        return 0.0f;
    const float last = GetDeltaTime(numFrames - 1);
    for(int i = numFrames - 1; i > 0; i--)
        if(keyFrames)
            GetKeyFrame(i)->deltaTime = std::max(GetKeyFrame(i)->deltaTime - GetKeyFrame(i - 1)->deltaTime, 0.0f);
        else
            GetKeyFrameCompressed(i)->deltaTime = static_cast<int16_t>(
                std::max(GetKeyFrameCompressed(i)->deltaTime - GetKeyFrameCompressed(i - 1)->deltaTime, 0));
    return last;
}

static int16_t Pack(float value, float scale) {
    return static_cast<int16_t>(std::clamp(truncToInt(value * scale), -32768, 32767));
}

void CAnimBlendSequence::Uncompress() {
    if(numFrames == 0 || !keyFramesCompressed)
        return;
    void *const packed = keyFramesCompressed;
    SetNumFrames(numFrames, HasTranslation(), false);
    keyFramesCompressed = packed;
    for(int i = 0; i < numFrames; i++) {
        KeyFrame *key = GetKeyFrame(i);
        key->rotation = Unpack(*GetKeyFrameCompressed(i));
        key->deltaTime = GetKeyFrameCompressed(i)->deltaTime / 60.0f;
        if(HasTranslation())
            static_cast<KeyFrameTrans *>(key)->translation =
                Unpack(*static_cast<KeyFrameTransCompressed *>(GetKeyFrameCompressed(i)));
    }
    MemoryMgrFree(keyFramesCompressed);
    keyFramesCompressed = nullptr;
}

void CAnimBlendSequence::CompressKeyframes() {
    if(numFrames == 0 || !keyFrames)
        return;
    MemoryMgrFree(keyFramesCompressed);
    SetNumFrames(numFrames, HasTranslation(), true);
    for(int i = 0; i < numFrames; i++) {
        const KeyFrame *plain = GetKeyFrame(i);
        KeyFrameCompressed *packed = GetKeyFrameCompressed(i);
        const float rotation[] = { plain->rotation.x, plain->rotation.y, plain->rotation.z, plain->rotation.w };
        for(int axis = 0; axis < 4; axis++)
            packed->rotation[axis] = Pack(rotation[axis], 4096.0f);
        packed->deltaTime = Pack(plain->deltaTime + 0.5f / 60.0f, 60.0f);
        if(!HasTranslation())
            continue;
        const CVector &translation = static_cast<const KeyFrameTrans *>(plain)->translation;
        int16_t *out = static_cast<KeyFrameTransCompressed *>(packed)->translation;
        out[0] = Pack(translation.x, 1024.0f);
        out[1] = Pack(translation.y, 1024.0f);
        out[2] = Pack(translation.z, 1024.0f);
    }
}

void CAnimBlendSequence::RemoveUncompressedData() {
    if(numFrames == 0 || !keyFrames)
        return;
    CompressKeyframes();
    MemoryMgrFree(keyFrames);
    keyFrames = nullptr;
}
