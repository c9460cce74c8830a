#pragma once

#include "animation/AnimBlendAssociation.h"
#include "core/math/Vector.h"

#include <cstdint>

namespace rw {
struct Frame;
struct HAnimInterpFrame;
} // namespace rw

enum eAnimFrameFlag : uint8_t {
    ANIMFRAME_IGNORE_ROTATION = 0x2, // somebody else poses it
    ANIMFRAME_IGNORE_TRANSLATION = 0x4,
    ANIMFRAME_VELOCITY_EXTRACTION = 0x8, // the root: its way over the ground is the clump's, not its own
    ANIMFRAME_VELOCITY_EXTRACTION_3D = 0x10,
    ANIMFRAME_KEYS_OUT_OF_DATE = 0x20 // on the first frame: the last update was off screen
};

// A part that animations move: a frame of a clump, or a bone of a skinned one.
struct AnimBlendFrameData {
    uint8_t flag;
    CVector resetPos; // at rest
    union {
        rw::Frame *frame;
        rw::HAnimInterpFrame *bone; // where the skin takes its pose from
    };
    int32_t nodeID; // the bone's tag
};
static_assert(sizeof(AnimBlendFrameData) == 32);

// What plays on a clump.
class CAnimBlendClumpData {
public:
    CAnimBlendLink link; // the associations, the latest first
    int32_t numFrames = 0;
    bool isSkinned = false;
    CVector *velocity = nullptr; // takes the way of each update, in the clump's space; null: the root moves by itself
    AnimBlendFrameData *frames = nullptr;

    CAnimBlendClumpData() = default;
    ~CAnimBlendClumpData();
    CAnimBlendClumpData(const CAnimBlendClumpData &) = delete;
    CAnimBlendClumpData &operator=(const CAnimBlendClumpData &) = delete;

    void SetNumberOfFrames(int count); // all zero
    void ForAllFrames(void (*function)(AnimBlendFrameData *frame, void *data), void *data);
};
