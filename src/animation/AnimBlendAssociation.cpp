#include "animation/AnimBlendAssociation.h"

#include "animation/AnimBlendClumpData.h"
#include "animation/AnimBlendHierarchy.h"
#include "animation/AnimManager.h"
#include "animation/RpAnimBlend.h"
#include "rw/MemoryMgr.h"

#include <cmath>
#include <new>

// ---------------------------------------------------------------- lists

CAnimBlendWalk *CAnimBlendWalk::ms_innermost;

void CAnimBlendLink::Prepend(CAnimBlendLink *link) {
    link->next = next;
    link->prev = this;
    if(next)
        next->prev = link;
    next = link;
}

void CAnimBlendLink::Remove() {
    for(CAnimBlendWalk *walk = CAnimBlendWalk::ms_innermost; walk; walk = walk->m_outer)
        if(walk->m_next == this)
            walk->m_next = next;
    if(prev)
        prev->next = next;
    if(next)
        next->prev = prev;
    next = prev = nullptr;
}

CAnimBlendWalk::CAnimBlendWalk(const CAnimBlendLink &head) : m_next(head.next), m_outer(ms_innermost) {
    ms_innermost = this;
}

CAnimBlendWalk::~CAnimBlendWalk() { ms_innermost = m_outer; }

CAnimBlendAssociation *CAnimBlendWalk::Next() {
    CAnimBlendLink *current = m_next;
    if(current)
        m_next = current->next;
    return static_cast<CAnimBlendAssociation *>(current);
}

// ---------------------------------------------------------------- nodes

const size_t NODE_ALIGNMENT = 64; // a cache line

CAnimBlendAssociation::~CAnimBlendAssociation() {
    FreeAnimBlendNodeArray();
    Remove();
}

void CAnimBlendAssociation::AllocateAnimBlendNodeArray(int count) {
    nodes = static_cast<CAnimBlendNode *>(RwMallocAlign(count * sizeof(CAnimBlendNode), NODE_ALIGNMENT));
    numNodes = static_cast<int16_t>(count);
    for(int i = 0; i < count; i++)
        new(&nodes[i]) CAnimBlendNode;
}

void CAnimBlendAssociation::FreeAnimBlendNodeArray() {
    if(nodes)
        RwFreeAlign(nodes);
    nodes = nullptr;
    numNodes = 0;
}

void CAnimBlendAssociation::Init(const CAnimBlendAssociation &other) {
    hierarchy = other.hierarchy;
    m_sequences = other.m_sequences;
    m_numLoads = other.m_numLoads;
    animId = other.animId;
    groupId = other.groupId;
    flags = other.flags;
    AllocateAnimBlendNodeArray(other.numNodes);
    for(int i = 0; i < numNodes; i++) {
        nodes[i] = other.nodes[i];
        nodes[i].association = this;
    }
}

void CAnimBlendAssociation::Init(rw::Clump *clump, CAnimBlendHierarchy *animation) {
    const CAnimBlendClumpData *clumpData = RpAnimBlendClumpGetData(clump);
    FreeAnimBlendNodeArray();
    AllocateAnimBlendNodeArray(clumpData->numFrames);
    for(int i = 0; i < numNodes; i++)
        nodes[i].association = this;
    hierarchy = animation;
    m_sequences = animation->sequences;
    m_numLoads = animation->numLoads;
    for(int i = 0; i < animation->numSequences; i++) {
        CAnimBlendSequence &sequence = animation->sequences[i];
        const bool hasTag = clumpData->isSkinned && sequence.boneTag != -1; // rigid parts have names alone
        const AnimBlendFrameData *frame = hasTag ? RpAnimBlendClumpFindBone(clump, sequence.boneTag)
                                                 : RpAnimBlendClumpFindFrame(clump, sequence.name);
        if(frame && sequence.numFrames > 0)
            nodes[frame - clumpData->frames].sequence = &sequence;
    }
}

// An animation file can be unloaded while one of its animations still plays, and come back to another place, or another
// one in its place.
bool CAnimBlendAssociation::FollowHierarchy() {
    if(!hierarchy->sequences)
        return false;
    if(m_numLoads == hierarchy->numLoads)
        return true;
    for(int i = 0; i < numNodes; i++) {
        CAnimBlendNode &node = nodes[i];
        if(!node.sequence)
            continue;
        const ptrdiff_t index = node.sequence - m_sequences;
        const bool isThere = index < hierarchy->numSequences && hierarchy->sequences[index].numFrames > 0;
        node.sequence = isThere ? &hierarchy->sequences[index] : nullptr;
        if(isThere)
            node.FindKeyFrame(currentTime);
    }
    m_sequences = hierarchy->sequences;
    m_numLoads = hierarchy->numLoads;
    return true;
}

// ---------------------------------------------------------------- time

void CAnimBlendAssociation::SetFinishCallback(Callback function, void *arg) {
    callbackType = CB_FINISH;
    callback = function;
    callbackArg = arg;
}

void CAnimBlendAssociation::SetDeleteCallback(Callback function, void *arg) {
    callbackType = CB_DELETE;
    callback = function;
    callbackArg = arg;
}

void CAnimBlendAssociation::SetCurrentTime(float time) {
    CAnimManager::UncompressAnimation(hierarchy);
    const float length = hierarchy->totalLength;
    currentTime = time < length ? time : !IsRepeating() ? length : length > 0.0f ? std::fmod(time, length) : 0.0f;
    if(!FollowHierarchy())
        return;
    for(int i = 0; i < numNodes; i++)
        if(nodes[i].sequence)
            nodes[i].FindKeyFrame(currentTime);
}

void CAnimBlendAssociation::Start(float time) {
    flags |= ASSOC_RUNNING;
    SetCurrentTime(time);
}

void CAnimBlendAssociation::SyncAnimation(const CAnimBlendAssociation *other) {
    const float length = other->hierarchy->totalLength;
    SetCurrentTime(length > 0.0f ? other->currentTime / length * hierarchy->totalLength : 0.0f);
}

bool CAnimBlendAssociation::UpdateBlend(float timeDelta) {
    blendAmount += blendDelta * timeDelta;
    if(blendAmount <= 0.0f && blendDelta < 0.0f) {
        blendAmount = 0.0f;
        blendDelta = 0.0f;
        if(flags & ASSOC_DELETE_FADED_OUT) {
            Remove(); // first: the callback may start the same animation again
            if(callbackType != CB_NONE)
                callback(this, callbackArg);
            delete this;
            return false;
        }
    } else if(blendAmount > 1.0f) {
        blendAmount = 1.0f;
        blendDelta = blendDelta > 0.0f ? 0.0f : blendDelta;
    }
    return true;
}

void CAnimBlendAssociation::UpdateTimeStep(float timeDelta, float relSpeed) {
    if(IsRunning())
        timeStep = timeDelta * (IsMovement() ? relSpeed * hierarchy->totalLength : speed);
}

void CAnimBlendAssociation::UpdateTime() {
    const float length = hierarchy->totalLength;
    if(!IsRunning())
        return;
    if(currentTime >= length && !IsRepeating()) {
        flags &= ~ASSOC_RUNNING;
        return;
    }
    currentTime += timeStep;
    if(currentTime < length)
        return;
    if(IsRepeating()) {
        currentTime = length > 0.0f ? currentTime - length : 0.0f;
        return;
    }
    currentTime = length;
    if(flags & ASSOC_FADE_OUT_WHEN_DONE) {
        flags |= ASSOC_DELETE_FADED_OUT;
        blendDelta = -4.0f;
    }
    if(callbackType == CB_FINISH) {
        callbackType = CB_NONE;
        callback(this, callbackArg);
    }
}
