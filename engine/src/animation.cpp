#include "rwanim.h"
#include "rwstream.h"

#include <cstring>

namespace rw {

static const uint32 HINT = LIFE_OBJECT | ID_ANIMANIMATION;

// ---------------------------------------------------------------- keyframe types

AnimInterpolatorInfo *interpInfoList[MAX_INTERPOLATOR_INFOS];

void AnimInterpolatorInfo::registerInterp(AnimInterpolatorInfo *info) {
    for(AnimInterpolatorInfo *&slot : interpInfoList)
        if(!slot) {
            slot = info;
            return;
        }
}

void AnimInterpolatorInfo::unregisterInterp(AnimInterpolatorInfo *info) {
    for(AnimInterpolatorInfo *&slot : interpInfoList)
        if(slot && slot == info) {
            RW_FREE(info);
            slot = nullptr;
        }
}

AnimInterpolatorInfo *AnimInterpolatorInfo::find(int32 id) {
    for(AnimInterpolatorInfo *info : interpInfoList)
        if(info && info->id == id)
            return info;
    return nullptr;
}

// ---------------------------------------------------------------- animations

Animation *Animation::create(AnimInterpolatorInfo *info, int32 numFrames, int32 flags, float32 duration) {
    if(!info || numFrames < 0)
        return RW_ERROR(MODULE_ENGINE, ERR_GENERAL, "an animation of unknown type or size"), nullptr;
    const size_t framesSize = size_t(numFrames) * info->keyFrameSize;
    const size_t size = sizeof(Animation) + framesSize + info->customDataSize;
    Animation *animation = static_cast<Animation *>(RW_ALLOC(size, HINT));
    if(!animation)
        return RW_ERROR(MODULE_ENGINE, ERR_ALLOC, uint32(size)), nullptr;
    memset(static_cast<void *>(animation), 0, size);
    animation->interpInfo = info;
    animation->numFrames = numFrames;
    animation->flags = flags;
    animation->duration = duration;
    animation->keyframes = animation + 1;
    animation->customData = reinterpret_cast<uint8 *>(animation + 1) + framesSize;
    return animation;
}

void Animation::destroy() { RW_FREE(this); }

int32 Animation::getNumNodes() const {
    int32 n = 0;
    while(n < numFrames && getAnimFrame(n)->prev != getAnimFrame(0))
        n++;
    return n;
}

// In the order that playback relies on: two keyframes for each node, and none that follows a later one.
static bool isPlayable(const Animation *animation) {
    const int32 numNodes = animation->getNumNodes();
    if(numNodes == 0 || animation->numFrames / 2 < numNodes)
        return false;
    for(int32 i = 0; i < animation->numFrames; i++) {
        const KeyFrameHeader *frame = animation->getAnimFrame(i);
        const bool isRight = i < numNodes       ? !frame->prev
                             : i < 2 * numNodes ? frame->prev == animation->getAnimFrame(i - numNodes)
                                                : frame->prev && frame->prev < frame;
        if(!isRight)
            return false;
    }
    return true;
}

struct StoredAnimation {
    int32 version;
    int32 typeID;
    int32 numFrames;
    int32 flags;
    float32 duration;
};
static const int32 ANIMATION_VERSION = 256;

Animation *Animation::streamRead(Stream *stream) {
    ChunkReader chunk(stream, MODULE_ENGINE);
    StoredAnimation stored;
    if(!chunk.read(&stored, sizeof(stored)) || stored.version != ANIMATION_VERSION)
        return nullptr;
    AnimInterpolatorInfo *info = AnimInterpolatorInfo::find(stored.typeID);
    if(!info || !info->streamRead)
        return RW_BAD_DATA(chunk, "keyframes of type %d are not known", stored.typeID), nullptr;
    // A file has everything of a keyframe but the pointer to the one before.
    const uint32 storedSize = info->keyFrameSize - sizeof(KeyFrameHeader *);
    if(!chunk.fits(stored.numFrames, storedSize, "keyframes"))
        return nullptr;
    Animation *animation = create(info, stored.numFrames, stored.flags, stored.duration);
    if(!animation)
        return nullptr;
    if(!info->streamRead(stream, animation) || !isPlayable(animation)) {
        RW_BAD_DATA(chunk, "the keyframes cannot be played");
        return animation->destroy(), nullptr;
    }
    return animation;
}

bool Animation::streamWrite(Stream *stream) {
    writeChunkHeader(stream, ID_ANIMANIMATION, streamGetSize());
    const StoredAnimation stored = { ANIMATION_VERSION, interpInfo->id, numFrames, flags, duration };
    stream->write32(&stored, sizeof(stored));
    return interpInfo->streamWrite(stream, this);
}

uint32 Animation::streamGetSize() { return sizeof(StoredAnimation) + interpInfo->streamGetSize(this); }

// ---------------------------------------------------------------- the layout of older tools, for bones only

struct StoredLegacyFrame {
    Quat q; // turned the other way
    V3d t;
    float32 time;
    int32 prev; // in bytes of this record, negative for none
};
static_assert(sizeof(StoredLegacyFrame) == 36);

Animation *Animation::streamReadLegacy(Stream *stream) {
    ChunkReader chunk = ChunkReader::rest(stream, MODULE_ENGINE);
    const int32 count = chunk.readI32(), flags = chunk.readI32();
    const float32 duration = chunk.readF32();
    if(!chunk || !chunk.fits(count, sizeof(StoredLegacyFrame), "keyframes"))
        return nullptr;
    Animation *animation = create(AnimInterpolatorInfo::find(1), count, flags, duration);
    if(!animation)
        return nullptr;
    for(int32 i = 0; i < count; i++) {
        StoredLegacyFrame stored;
        chunk.read(&stored, sizeof(stored));
        const int32 prev = stored.prev < 0 ? -1 : stored.prev / int32(sizeof(stored));
        HAnimKeyFrame *frame = reinterpret_cast<HAnimKeyFrame *>(animation->getAnimFrame(i));
        frame->prev =
            prev < 0 || prev >= i ? nullptr : reinterpret_cast<HAnimKeyFrame *>(animation->getAnimFrame(prev));
        frame->time = stored.time;
        frame->q = { -stored.q.x, -stored.q.y, -stored.q.z, stored.q.w };
        frame->t = stored.t;
    }
    if(!isPlayable(animation)) {
        RW_BAD_DATA(chunk, "the keyframes cannot be played");
        return animation->destroy(), nullptr;
    }
    return animation;
}

bool Animation::streamWriteLegacy(Stream *stream) {
    stream->writeI32(numFrames);
    stream->writeI32(flags);
    stream->writeF32(duration);
    const HAnimKeyFrame *frames = static_cast<HAnimKeyFrame *>(keyframes);
    for(int32 i = 0; i < numFrames; i++) {
        const HAnimKeyFrame &f = frames[i];
        const int32 prev = f.prev ? int32(f.prev - frames) : -1;
        const StoredLegacyFrame stored = {
            { -f.q.x, -f.q.y, -f.q.z, f.q.w }, f.t, f.time, prev * int32(sizeof(stored))
        };
        stream->write32(&stored, sizeof(stored));
    }
    return true;
}

// ---------------------------------------------------------------- playback

AnimInterpolator *AnimInterpolator::create(int32 numNodes, int32 maxFrameSize) {
    const int32 EXTRA = 16; // two pointers stand in memory where a file has none
    const size_t size = sizeof(AnimInterpolator) + size_t(numNodes) * (maxFrameSize + EXTRA);
    AnimInterpolator *interpolator = static_cast<AnimInterpolator *>(RW_ALLOC(size, HINT));
    if(!interpolator)
        return RW_ERROR(MODULE_ENGINE, ERR_ALLOC, uint32(size)), nullptr;
    memset(static_cast<void *>(interpolator), 0, size);
    interpolator->maxInterpFrameSize = maxFrameSize;
    interpolator->keyFrameSize = -1;
    interpolator->numNodes = numNodes;
    return interpolator;
}

void AnimInterpolator::destroy() { RW_FREE(this); }

bool AnimInterpolator::setCurrentAnim(Animation *animation) {
    const AnimInterpolatorInfo *info = animation->interpInfo;
    currentAnim = animation;
    currentTime = 0.0f;
    if(info->interpFrameSize > maxInterpFrameSize + 16) {
        RW_ERROR(MODULE_ENGINE, ERR_GENERAL, "interpolation frame too big");
        currentAnim = nullptr;
        return false;
    }
    if(animation->numFrames / 2 < numNodes) {
        RW_ERROR(MODULE_ENGINE, ERR_GENERAL, "the animation has too few keyframes for this hierarchy");
        currentAnim = nullptr;
        return false;
    }
    interpFrameSize = info->interpFrameSize;
    keyFrameSize = info->keyFrameSize;
    applyCB = info->applyCB;
    blendCB = info->blendCB;
    interpCB = info->interpCB;
    addCB = info->addCB;
    for(int32 i = 0; i < numNodes; i++) {
        InterpFrameHeader *frame = getInterpFrame(i);
        frame->keyFrame1 = animation->getAnimFrame(i);
        frame->keyFrame2 = animation->getAnimFrame(numNodes + i);
        if(interpCB)
            interpCB(frame, frame->keyFrame1, frame->keyFrame2, 0.0f, animation->customData);
    }
    nextFrame = animation->getAnimFrame(2 * numNodes);
    return true;
}

void AnimInterpolator::addTime(float32 seconds) {
    if(seconds <= 0.0f || !currentAnim || numNodes == 0)
        return;
    currentTime += seconds;
    if(currentTime > currentAnim->duration) {
        setCurrentAnim(currentAnim);
        return;
    }
    const void *end = currentAnim->getAnimFrame(currentAnim->numFrames);
    while(nextFrame < end) {
        KeyFrameHeader *next = static_cast<KeyFrameHeader *>(nextFrame);
        if(!next->prev || currentTime < next->prev->time)
            break;
        int32 node = 0;
        while(node < numNodes - 1 && getInterpFrame(node)->keyFrame2 != next->prev)
            node++;
        getInterpFrame(node)->keyFrame1 = next->prev;
        getInterpFrame(node)->keyFrame2 = next;
        nextFrame = static_cast<uint8 *>(nextFrame) + keyFrameSize;
    }
    for(int32 i = 0; interpCB && i < numNodes; i++) {
        InterpFrameHeader *frame = getInterpFrame(i);
        interpCB(frame, frame->keyFrame1, frame->keyFrame2, currentTime, currentAnim->customData);
    }
}

} // namespace rw
