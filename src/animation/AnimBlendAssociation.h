#pragma once

#include "animation/AnimBlendNode.h"
#include "animation/AnimFlags.h"

#include <cstdint>

class CAnimBlendAssociation;
class CAnimBlendHierarchy;
class CAnimBlendSequence;
namespace rw {
struct Clump;
}

// A place in the list of what plays on a clump. The first one's prev is the head in the clump's data.
struct CAnimBlendLink {
    CAnimBlendLink *next = nullptr;
    CAnimBlendLink *prev = nullptr;

    void Prepend(CAnimBlendLink *link); // behind this one, the head
    void Remove();
};

// An animation that plays on a clump: how far it is, how much it counts, and who is told when it ends.
//
// The templates of a group are associations too; a new one is a copy of its template. Once it is in a clump's list, it
// is the clump's: it goes when it has faded out (ASSOC_DELETE_FADED_OUT), or with the clump.
class CAnimBlendAssociation : public CAnimBlendLink {
public:
    using Callback = void (*)(CAnimBlendAssociation *association, void *arg);
    enum CallbackType : int32_t { CB_NONE, CB_FINISH, CB_DELETE };

    int16_t numNodes = 0;
    int16_t groupId = -1;
    CAnimBlendNode *nodes = nullptr; // one for each frame of the clump
    CAnimBlendHierarchy *hierarchy = nullptr;
    float blendAmount = 1.0f;
    float blendDelta = 0.0f; // a second
    float currentTime = 0.0f;
    float speed = 1.0f;
    float timeStep = 0.0f; // s of this frame
    int16_t animId = -1;
    uint16_t flags = 0;
    CallbackType callbackType = CB_NONE;
    Callback callback = nullptr;
    void *callbackArg = nullptr;

    CAnimBlendAssociation() = default;
    CAnimBlendAssociation(const CAnimBlendAssociation &other) { Init(other); }
    CAnimBlendAssociation &operator=(const CAnimBlendAssociation &) = delete;
    ~CAnimBlendAssociation();

    void Init(const CAnimBlendAssociation &other);
    void Init(rw::Clump *clump, CAnimBlendHierarchy *hierarchy); // finds the bones

    bool IsRunning() const { return flags & ASSOC_RUNNING; }
    bool IsRepeating() const { return flags & ASSOC_REPEAT; }
    bool IsPartial() const { return flags & ASSOC_PARTIAL; }
    bool IsMovement() const { return flags & ASSOC_MOVEMENT; }

    void SetBlend(float amount, float delta) {
        blendAmount = amount;
        blendDelta = delta;
    }
    void SetFinishCallback(Callback function, void *arg); // once, at the end, or earlier when it has faded out
    void SetDeleteCallback(Callback function, void *arg); // when it has faded out

    void SetCurrentTime(float time);
    void Start(float time);
    void SyncAnimation(const CAnimBlendAssociation *other); // to the same part of its length

    // The three steps of a frame. Callbacks may delete any association, but not the clump.
    bool UpdateBlend(float timeDelta); // false when it is gone
    void UpdateTimeStep(float timeDelta, float relSpeed);
    void UpdateTime();

    // Before the nodes are used: false while the animation is not loaded.
    bool FollowHierarchy();

private:
    void AllocateAnimBlendNodeArray(int count);
    void FreeAnimBlendNodeArray();

    CAnimBlendSequence *m_sequences = nullptr; // those that the nodes point into
    uint32_t m_numLoads = 0;                   // of the animation when they did
};

// A walk over the associations of a clump that survives whatever callbacks do to the list. New ones come to its front
// and are not visited.
//     for(CAnimBlendWalk walk(head); CAnimBlendAssociation *association = walk.Next();)
class CAnimBlendWalk {
public:
    explicit CAnimBlendWalk(const CAnimBlendLink &head);
    ~CAnimBlendWalk();
    CAnimBlendWalk(const CAnimBlendWalk &) = delete;

    CAnimBlendAssociation *Next();

private:
    friend struct CAnimBlendLink;
    CAnimBlendLink *m_next;
    CAnimBlendWalk *m_outer;
    static CAnimBlendWalk *ms_innermost;
};
