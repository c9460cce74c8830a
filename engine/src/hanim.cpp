#include "rwanim.h"
#include "rwstream.h"

#include <algorithm>

namespace rw {

int32 hAnimOffset;
bool hAnimDoStream = true;

static const int32 MATRIX_STACK_SIZE = 64;
static const int32 STORED_KEYFRAME_SIZE = 36;

// ---------------------------------------------------------------- keyframes of bones

static void hanimApplyCB(void *result, void *interpFrame) {
    Matrix *matrix = static_cast<Matrix *>(result);
    const HAnimInterpFrame *frame = static_cast<HAnimInterpFrame *>(interpFrame);
    Matrix::makeRotation(matrix, frame->q);
    matrix->pos = frame->t;
}

static void hanimInterpCB(void *out, void *keyFrame1, void *keyFrame2, float32 time, void *) {
    HAnimInterpFrame *frame = static_cast<HAnimInterpFrame *>(out);
    const HAnimKeyFrame *k1 = static_cast<HAnimKeyFrame *>(keyFrame1), *k2 = static_cast<HAnimKeyFrame *>(keyFrame2);
    const float32 span = k2->time - k1->time;
    const float32 f = span != 0.0f ? (time - k1->time) / span : 0.0f;
    frame->t = add(k1->t, scale(sub(k2->t, k1->t), f));
    frame->q = slerp(k1->q, k2->q, f);
}

struct StoredHAnimFrame {
    float32 time;
    Quat q;
    V3d t;
    int32 prev; // in bytes of this record, negative for none
};
static_assert(sizeof(StoredHAnimFrame) == STORED_KEYFRAME_SIZE);

static bool hAnimFrameRead(Stream *stream, Animation *animation) {
    HAnimKeyFrame *frames = static_cast<HAnimKeyFrame *>(animation->keyframes);
    for(int32 i = 0; i < animation->numFrames; i++) {
        StoredHAnimFrame stored;
        if(stream->read32(&stored, sizeof(stored)) != sizeof(stored))
            return false;
        const int32 prev = stored.prev < 0 ? -1 : stored.prev / STORED_KEYFRAME_SIZE;
        if(prev >= i)
            return false;
        frames[i] = { prev < 0 ? nullptr : &frames[prev], stored.time, stored.q, stored.t };
    }
    return true;
}

static bool hAnimFrameWrite(Stream *stream, Animation *animation) {
    const HAnimKeyFrame *frames = static_cast<HAnimKeyFrame *>(animation->keyframes);
    for(int32 i = 0; i < animation->numFrames; i++) {
        const HAnimKeyFrame &f = frames[i];
        const int32 prev = f.prev ? int32(f.prev - frames) : -1;
        const StoredHAnimFrame stored = { f.time, f.q, f.t, prev * STORED_KEYFRAME_SIZE };
        stream->write32(&stored, sizeof(stored));
    }
    return true;
}

static uint32 hAnimFrameGetSize(Animation *animation) { return animation->numFrames * STORED_KEYFRAME_SIZE; }

static AnimInterpolatorInfo *hanimInfo;

static void *hanimOpen(void *object, int32, int32) {
    const uint32 hint = LIFE_ENGINE | ID_HANIM;
    hanimInfo = static_cast<AnimInterpolatorInfo *>(RW_MUST_ALLOC(sizeof(AnimInterpolatorInfo), hint));
    *hanimInfo = {};
    hanimInfo->id = 1;
    hanimInfo->interpFrameSize = sizeof(HAnimInterpFrame);
    hanimInfo->keyFrameSize = sizeof(HAnimKeyFrame);
    hanimInfo->applyCB = hanimApplyCB;
    hanimInfo->interpCB = hanimInterpCB;
    hanimInfo->streamRead = hAnimFrameRead;
    hanimInfo->streamWrite = hAnimFrameWrite;
    hanimInfo->streamGetSize = hAnimFrameGetSize;
    AnimInterpolatorInfo::registerInterp(hanimInfo);
    return object;
}

static void *hanimClose(void *object, int32, int32) {
    AnimInterpolatorInfo::unregisterInterp(hanimInfo);
    hanimInfo = nullptr;
    return object;
}

// ---------------------------------------------------------------- hierarchies

// Do the pushes and pops stay within the matrix stack? The root lies on it from the start.
static bool isWellNested(const int32 *nodeFlags, int32 numNodes) {
    int32 depth = 1;
    for(int32 i = 0; i < numNodes; i++) {
        depth += (nodeFlags[i] & HAnimHierarchy::PUSH) ? 1 : 0;
        if(depth > MATRIX_STACK_SIZE)
            return false;
        depth -= (nodeFlags[i] & HAnimHierarchy::POP) ? 1 : 0;
        if(depth < 0)
            return false;
    }
    return true;
}

HAnimHierarchy *HAnimHierarchy::create(int32 numNodes, const int32 *nodeFlags, const int32 *nodeIDs, int32 flags,
                                       int32 maxKeySize) {
    if(nodeFlags && !isWellNested(nodeFlags, numNodes))
        return RW_ERROR(MODULE_ENGINE, ERR_GENERAL, "the bones are nested too deep, or not at all"), nullptr;
    const uint32 hint = LIFE_OBJECT | ID_HANIM;
    HAnimHierarchy *hierarchy = static_cast<HAnimHierarchy *>(RW_ALLOC(sizeof(HAnimHierarchy), hint));
    if(!hierarchy)
        return RW_ERROR(MODULE_ENGINE, ERR_ALLOC, uint32(sizeof(HAnimHierarchy))), nullptr;
    *hierarchy = {};
    hierarchy->interpolator = AnimInterpolator::create(numNodes, maxKeySize);
    if(!hierarchy->interpolator)
        return RW_FREE(hierarchy), nullptr;
    hierarchy->flags = flags;
    hierarchy->numNodes = numNodes;
    hierarchy->parentHierarchy = hierarchy;
    if(!(flags & NOMATRICES)) {
        hierarchy->matrixBlock = RW_MUST_ALLOC(numNodes * sizeof(Matrix) + 15, hint);
        hierarchy->matrices =
            reinterpret_cast<Matrix *>((reinterpret_cast<uintptr_t>(hierarchy->matrixBlock) + 15) & ~uintptr_t(15));
        std::fill_n(hierarchy->matrices, numNodes, identMat);
    }
    hierarchy->nodeInfo = static_cast<HAnimNodeInfo *>(RW_MUST_ALLOC(numNodes * sizeof(HAnimNodeInfo), hint));
    for(int32 i = 0; i < numNodes; i++)
        hierarchy->nodeInfo[i] = { nodeIDs ? nodeIDs[i] : 0, i, nodeFlags ? nodeFlags[i] : 0, nullptr };

    // Bones have a pose before they get an animation: everything in its place and not turned.
    if(maxKeySize >= STORED_KEYFRAME_SIZE) {
        hierarchy->interpolator->interpFrameSize = sizeof(HAnimInterpFrame);
        for(int32 i = 0; i < numNodes; i++)
            reinterpret_cast<HAnimInterpFrame *>(hierarchy->interpolator->getInterpFrame(i))->q = { 0, 0, 0, 1 };
    }
    return hierarchy;
}

void HAnimHierarchy::destroy() {
    interpolator->destroy();
    RW_FREE(matrixBlock);
    RW_FREE(nodeInfo);
    RW_FREE(this);
}

// Among a frame, its later siblings and everything below them: siblings come first, then their children, those of the
// last sibling before the others.
template <class Match>
static Frame *searchFrames(Frame *first, Match matches) {
    for(Frame *frame = first; frame; frame = frame->next)
        if(matches(frame))
            return frame;
    Frame *found = nullptr;
    for(Frame *frame = first; frame; frame = frame->next)
        if(Frame *below = frame->child ? searchFrames(frame->child, matches) : nullptr)
            found = below;
    return found;
}

static Frame *findUnattachedById(const HAnimHierarchy *hierarchy, Frame *first, int32 id) {
    return searchFrames(first, [hierarchy, id](Frame *frame) {
        const int32 ownID = HAnimData::get(frame)->id;
        return ownID >= 0 && ownID == id && hierarchy->getIndex(frame) < 0;
    });
}

Frame *HAnimHierarchy::attachByIndex(int32 index) {
    Frame *frame = findUnattachedById(this, parentFrame, nodeInfo[index].id);
    if(frame)
        nodeInfo[index].frame = frame;
    return frame;
}

void HAnimHierarchy::attach() {
    for(int32 i = 0; i < numNodes; i++)
        attachByIndex(i);
}

int32 HAnimHierarchy::getIndex(int32 id) const {
    for(int32 i = 0; i < numNodes; i++)
        if(nodeInfo[i].id == id)
            return i;
    return -1;
}

int32 HAnimHierarchy::getIndex(const Frame *frame) const {
    for(int32 i = 0; i < numNodes; i++)
        if(nodeInfo[i].frame == frame)
            return i;
    return -1;
}

HAnimHierarchy *HAnimHierarchy::get(Frame *frame) { return HAnimData::get(frame)->hierarchy; }

HAnimHierarchy *HAnimHierarchy::find(Frame *frame) {
    Frame *found = searchFrames(frame, [](Frame *candidate) { return get(candidate) != nullptr; });
    return found ? get(found) : nullptr;
}

void HAnimHierarchy::updateMatrices() {
    if(!matrices || interpolator->interpFrameSize < int32(sizeof(HAnimInterpFrame)))
        return;
    const bool isLocal = !parentFrame || !parentFrame->parent || (flags & LOCALSPACEMATRICES);
    const Matrix root = isLocal ? identMat : *parentFrame->getParent()->getLTM();
    const Matrix *stack[MATRIX_STACK_SIZE];
    const Matrix **top = stack;
    *top++ = &root;

    const AnimInterpolatorInfo::Apply apply = interpolator->applyCB ? interpolator->applyCB : hanimApplyCB;
    const Matrix *parent = &root;
    for(int32 i = 0; i < numNodes; i++) {
        Matrix local;
        apply(&local, interpolator->getInterpFrame(i));
        Matrix::mult(&matrices[i], &local, parent);
        if(nodeInfo[i].flags & PUSH)
            *top++ = parent;
        parent = (nodeInfo[i].flags & POP) ? *--top : &matrices[i];
    }
}

// ---------------------------------------------------------------- bones at frames

HAnimData *HAnimData::get(Frame *frame) { return pluginData<HAnimData>(frame, hAnimOffset); }

static void *createHAnim(void *object, int32 offset, int32) {
    *pluginData<HAnimData>(object, offset) = { -1, nullptr };
    return object;
}

static void *destroyHAnim(void *object, int32 offset, int32) {
    HAnimData *data = pluginData<HAnimData>(object, offset);
    if(HAnimHierarchy *hierarchy = data->hierarchy) {
        for(int32 i = 0; i < hierarchy->numNodes; i++)
            hierarchy->nodeInfo[i].frame = nullptr;
        if(hierarchy->parentFrame == object)
            hierarchy->destroy();
    }
    *data = { -1, nullptr };
    return object;
}

static void *copyHAnim(void *dst, void *src, int32 offset, int32) {
    HAnimData *data = pluginData<HAnimData>(dst, offset);
    const HAnimData *source = pluginData<HAnimData>(src, offset);
    data->id = source->id;
    const HAnimHierarchy *hierarchy = source->hierarchy;
    if(!hierarchy || (hierarchy->flags & HAnimHierarchy::SUBHIERARCHY))
        return dst;
    HAnimHierarchy *copy = HAnimHierarchy::create(hierarchy->numNodes, nullptr, nullptr, hierarchy->flags,
                                                  hierarchy->interpolator->maxInterpFrameSize);
    if(!copy)
        return dst;
    for(int32 i = 0; i < copy->numNodes; i++) {
        copy->nodeInfo[i] = hierarchy->nodeInfo[i];
        copy->nodeInfo[i].frame = nullptr;
    }
    copy->parentFrame = static_cast<Frame *>(dst);
    data->hierarchy = copy;
    return dst;
}

struct StoredHAnim {
    int32 version; // written 256, not used
    int32 id;
    int32 numNodes; // 0: no hierarchy, and the chunk ends here
};

struct StoredHierarchy {
    int32 flags;
    int32 maxKeySize;
};

struct StoredNode {
    int32 id;
    int32 index; // not used
    int32 flags;
};

static const int32 LARGEST_KEY = 1024; // bytes; bones take 36

static HAnimHierarchy *readHierarchy(ChunkReader &chunk, int32 numNodes) {
    StoredHierarchy stored;
    chunk.read(&stored, sizeof(stored));
    if(!chunk || !chunk.fits(numNodes, sizeof(StoredNode), "bones"))
        return nullptr;
    if(stored.maxKeySize < 0 || stored.maxKeySize > LARGEST_KEY)
        return RW_BAD_DATA(chunk, "keyframes of %d bytes", stored.maxKeySize), nullptr;
    const Scratch<int32> ids(numNodes, ID_HANIM), flags(numNodes, ID_HANIM);
    for(int32 i = 0; i < numNodes; i++) {
        StoredNode node;
        chunk.read(&node, sizeof(node));
        ids[i] = node.id;
        flags[i] = node.flags;
    }
    return HAnimHierarchy::create(numNodes, flags, ids, stored.flags, stored.maxKeySize);
}

static Stream *readHAnim(Stream *stream, int32 length, void *object, int32 offset, int32) {
    HAnimData *data = pluginData<HAnimData>(object, offset);
    ChunkReader chunk(stream, length, ID_HANIM, MODULE_ENGINE);
    StoredHAnim stored;
    if(!chunk.read(&stored, sizeof(stored)))
        return nullptr;
    data->id = stored.id;
    if(stored.numNodes == 0)
        return stream;
    if(data->hierarchy)
        return RW_BAD_DATA(chunk, "a frame has two hierarchies"), nullptr;
    data->hierarchy = readHierarchy(chunk, stored.numNodes);
    if(!data->hierarchy)
        return nullptr;
    data->hierarchy->parentFrame = static_cast<Frame *>(object);
    return stream;
}

static Stream *writeHAnim(Stream *stream, int32, void *object, int32 offset, int32) {
    const HAnimData *data = pluginData<HAnimData>(object, offset);
    const HAnimHierarchy *hierarchy = data->hierarchy;
    const StoredHAnim stored = { 256, data->id, hierarchy ? hierarchy->numNodes : 0 };
    stream->write32(&stored, sizeof(stored));
    if(!hierarchy)
        return stream;
    const StoredHierarchy storedHierarchy = { hierarchy->flags, hierarchy->interpolator->maxInterpFrameSize };
    stream->write32(&storedHierarchy, sizeof(storedHierarchy));
    for(int32 i = 0; i < hierarchy->numNodes; i++) {
        const HAnimNodeInfo &node = hierarchy->nodeInfo[i];
        const StoredNode storedNode = { node.id, node.index, node.flags };
        stream->write32(&storedNode, sizeof(storedNode));
    }
    return stream;
}

static const uint32 ONLY_BONES_VERSION = 0x35000; // from it on frames that are no bones say nothing

static int32 getSizeHAnim(void *object, int32 offset, int32) {
    const HAnimData *data = pluginData<HAnimData>(object, offset);
    if(!hAnimDoStream || (version >= ONLY_BONES_VERSION && data->id == -1 && !data->hierarchy))
        return 0;
    if(!data->hierarchy)
        return sizeof(StoredHAnim);
    return sizeof(StoredHAnim) + sizeof(StoredHierarchy) + data->hierarchy->numNodes * sizeof(StoredNode);
}

void registerHAnimPlugin() {
    Engine::s_plglist.registerPlugin(0, ID_HANIM, hanimOpen, hanimClose, nullptr);
    hAnimOffset = Frame::s_plglist.registerPlugin(sizeof(HAnimData), ID_HANIM, createHAnim, destroyHAnim, copyHAnim);
    Frame::s_plglist.registerStream(ID_HANIM, readHAnim, writeHAnim, getSizeHAnim);
}

} // namespace rw
