#pragma once

#include "core/math/Quaternion.h"
#include "core/math/Vector.h"

#include <cstdint>

const int MAX_ANIM_NAME = 24; // with its end

// Keys as they lie in memory, plain and in 16 bits. The time is that from the key before.
struct KeyFrame {
    CQuaternion rotation;
    float deltaTime; // seconds
};
struct KeyFrameTrans : KeyFrame {
    CVector translation;
};
struct KeyFrameCompressed {
    int16_t rotation[4]; // times 4096
    int16_t deltaTime;   // times 60
};
struct KeyFrameTransCompressed : KeyFrameCompressed {
    int16_t translation[3]; // times 1024
};
static_assert(sizeof(KeyFrame) == 20 && sizeof(KeyFrameTrans) == 32);
static_assert(sizeof(KeyFrameCompressed) == 10 && sizeof(KeyFrameTransCompressed) == 16);

// How one bone moves. The keys are held plain or compressed, and whoever plays them need not know which.
class CAnimBlendSequence {
public:
    enum Type { HAS_ROTATION = 1, HAS_TRANSLATION = 2 };

    uint32_t type = 0;
    char name[MAX_ANIM_NAME] = ""; // of the bone
    int32_t numFrames = 0;
    int16_t boneTag = -1; // -1: the bone goes by its name
    void *keyFrames = nullptr;
    void *keyFramesCompressed = nullptr;

    CAnimBlendSequence() = default;
    ~CAnimBlendSequence();
    CAnimBlendSequence(const CAnimBlendSequence &) = delete;
    CAnimBlendSequence &operator=(const CAnimBlendSequence &) = delete;

    void SetName(const char *name);
    void SetNumFrames(int numFrames, bool translation, bool compressed); // makes room for the keys

    bool HasTranslation() const { return type & HAS_TRANSLATION; }

    // Keys as they lie; the others are null.
    KeyFrame *GetKeyFrame(int n) const {
        return HasTranslation() ? static_cast<KeyFrameTrans *>(keyFrames) + n : static_cast<KeyFrame *>(keyFrames) + n;
    }
    KeyFrameCompressed *GetKeyFrameCompressed(int n) const {
        return HasTranslation() ? static_cast<KeyFrameTransCompressed *>(keyFramesCompressed) + n
                                : static_cast<KeyFrameCompressed *>(keyFramesCompressed) + n;
    }

    // A key of either form
    float GetDeltaTime(int n) const {
        return keyFrames ? GetKeyFrame(n)->deltaTime : GetKeyFrameCompressed(n)->deltaTime / 60.0f;
    }
    CQuaternion GetRotation(int n) const {
        return keyFrames ? GetKeyFrame(n)->rotation : Unpack(*GetKeyFrameCompressed(n));
    }
    CVector GetTranslation(int n) const {
        return keyFrames ? static_cast<KeyFrameTrans *>(keyFrames)[n].translation
                         : Unpack(static_cast<KeyFrameTransCompressed *>(keyFramesCompressed)[n]);
    }
    float GetSpan() const; // seconds from the first key to the last

    void RemoveQuaternionFlips(); // between two keys, the bone takes the shorter way round
    float MakeTimesRelative();    // of keys that hold the time since the start; answers the last one

    void Uncompress();
    void CompressKeyframes();
    void RemoveUncompressedData();

private:
    static CQuaternion Unpack(const KeyFrameCompressed &key) {
        const int16_t *r = key.rotation;
        return CQuaternion(r[0] / 4096.0f, r[1] / 4096.0f, r[2] / 4096.0f, r[3] / 4096.0f);
    }
    static CVector Unpack(const KeyFrameTransCompressed &key) {
        const int16_t *t = key.translation;
        return CVector(t[0] / 1024.0f, t[1] / 1024.0f, t[2] / 1024.0f);
    }
};
