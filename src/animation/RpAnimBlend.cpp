#include "animation/RpAnimBlend.h"

#include "animation/AnimManager.h"
#include "core/debug/Debug.h"
#include "fakerw/Rp.h"
#include "modelinfo/FrameWalk.h"
#include "rw/EngineTags.h"
#include "rw/NodeName.h"
#include "rw/RwHelper.h"

#include <algorithm>

#include <strings.h>

// ---------------------------------------------------------------- the plugin

const uint32_t ID_ANIM_BLEND = 0x253F2FD;
static int32_t clumpOffset = -1;

static CAnimBlendClumpData *&DataOf(void *clump) {
    return *reinterpret_cast<CAnimBlendClumpData **>(static_cast<uint8_t *>(clump) + clumpOffset);
}

static void *AnimBlendConstructor(void *clump, int32_t, int32_t) {
    DataOf(clump) = nullptr;
    return clump;
}

static void *AnimBlendDestructor(void *clump, int32_t, int32_t) {
    if(DataOf(clump)) {
        RpAnimBlendClumpRemoveAllAssociations(static_cast<RpClump *>(clump));
        delete DataOf(clump);
        DataOf(clump) = nullptr;
    }
    return clump;
}

bool RpAnimBlendPluginAttach() {
    clumpOffset = RpClumpRegisterPlugin(sizeof(CAnimBlendClumpData *), ID_ANIM_BLEND, AnimBlendConstructor,
                                        AnimBlendDestructor, nullptr); // a copy of a clump starts without animations
    return clumpOffset >= 0;
}

// Null for none: an entity whose model is of another kind has no clump, and nothing that moves.
CAnimBlendClumpData *RpAnimBlendClumpGetData(RpClump *clump) { return clump ? DataOf(clump) : nullptr; }

bool RpAnimBlendClumpIsInitialized(RpClump *clump) {
    const CAnimBlendClumpData *data = RpAnimBlendClumpGetData(clump);
    return data && data->numFrames > 0;
}

// ---------------------------------------------------------------- parts of a clump

static void RpAnimBlendClumpInitNotSkinned(RpClump *clump, CAnimBlendClumpData &data) {
    int count = 0;
    ForEachFrame(RpClumpGetFrame(clump), [&](RwFrame *) { count++; });
    data.SetNumberOfFrames(count);
    AnimBlendFrameData *next = data.frames;
    ForEachFrame(RpClumpGetFrame(clump), [&](RwFrame *frame) {
        next->frame = frame;
        next->resetPos = RwFrameGetMatrix(frame)->pos;
        next++;
    });
}

static void RpAnimBlendClumpInitSkinned(RpClump *clump, CAnimBlendClumpData &data) {
    const RpHAnimHierarchy *hier = GetAnimHierarchyFromSkinClump(clump);
    if(!KX7_CHECK(hier))
        return;
    const RpSkin *skin = RpSkinGeometryGetSkin(RpAtomicGetGeometry(GetFirstAtomic(clump)));
    RwV3d restPositions[256]; // a skin counts its bones in a byte
    SkinGetBonePositionsToTable(clump, restPositions);
    const int numBones = std::min({ static_cast<int>(RpSkinGetNumBones(skin)), hier->numNodes, MAX_ANIMATED_BONES });
    data.SetNumberOfFrames(numBones);
    for(int i = 0; i < numBones; i++) {
        AnimBlendFrameData &frame = data.frames[i];
        frame.nodeID = hier->nodeInfo[i].id;
        frame.resetPos = restPositions[i];
        frame.bone = reinterpret_cast<rw::HAnimInterpFrame *>(hier->interpolator->getInterpFrame(i));
    }
}

void RpAnimBlendAllocateData(RpClump *clump) {
    AnimBlendDestructor(clump, 0, 0);
    DataOf(clump) = new CAnimBlendClumpData;
}

void RpAnimBlendClumpInit(RpClump *clump) {
    RpAnimBlendAllocateData(clump);
    CAnimBlendClumpData *data = DataOf(clump);
    data->isSkinned = IsClumpSkinned(clump);
    if(data->isSkinned)
        RpAnimBlendClumpInitSkinned(clump, *data);
    else
        RpAnimBlendClumpInitNotSkinned(clump, *data);
    if(data->numFrames > 0)
        data->frames[0].flag = ANIMFRAME_VELOCITY_EXTRACTION;
}

// The last frame that matches.
template <class Match>
static AnimBlendFrameData *FindFrame(RpClump *clump, Match matches) {
    const CAnimBlendClumpData *data = RpAnimBlendClumpGetData(clump);
    for(int i = data ? data->numFrames - 1 : -1; i >= 0; i--)
        if(matches(data->frames[i]))
            return &data->frames[i];
    return nullptr;
}

AnimBlendFrameData *RpAnimBlendClumpFindFrame(RpClump *clump, const char *name) {
    const CAnimBlendClumpData *data = RpAnimBlendClumpGetData(clump);
    const bool isSkinned = data && data->isSkinned;
    return FindFrame(clump, [&](const AnimBlendFrameData &frame) {
        const char *frameName = isSkinned ? ConvertBoneTag2BoneName(frame.nodeID) : GetFrameNodeName(frame.frame);
        return frameName && strcasecmp(frameName, name) == 0;
    });
}

AnimBlendFrameData *RpAnimBlendClumpFindBone(RpClump *clump, int tag) {
    return FindFrame(clump, [tag](const AnimBlendFrameData &frame) { return frame.nodeID == tag; });
}

void RpAnimBlendClumpFillFrameArray(RpClump *clump, AnimBlendFrameData **frames) {
    const CAnimBlendClumpData *data = RpAnimBlendClumpGetData(clump);
    if(!KX7_CHECK(data && data->numFrames > 0))
        return;
    if(data->isSkinned) {
        for(int node = PED_NODE_MID; node < NUM_PED_NODES; node++) {
            AnimBlendFrameData *bone = RpAnimBlendClumpFindBone(clump, ConvertPedNode2BoneTag(node));
            frames[node] = bone ? bone : data->frames;
        }
        return;
    }
    for(int i = 0; i < data->numFrames; i++)
        if(const intptr_t id = CEngineTags::GetFrameHierarchyId(data->frames[i].frame); id > 0)
            frames[id] = &data->frames[i];
}

// ---------------------------------------------------------------- what plays

// The n-th association that matches, from the front.
template <class Match>
static CAnimBlendAssociation *FindAssociation(CAnimBlendLink *link, Match matches, int n = 0) {
    for(; link; link = link->next) {
        CAnimBlendAssociation *association = static_cast<CAnimBlendAssociation *>(link);
        if(matches(*association) && n-- == 0)
            return association;
    }
    return nullptr;
}

static CAnimBlendLink *FirstLink(RpClump *clump) {
    const CAnimBlendClumpData *data = RpAnimBlendClumpGetData(clump);
    return data ? data->link.next : nullptr;
}

CAnimBlendAssociation *RpAnimBlendClumpGetAssociation(RpClump *clump, int animId) {
    return FindAssociation(FirstLink(clump), [animId](auto &association) { return association.animId == animId; });
}

CAnimBlendAssociation *RpAnimBlendClumpGetFirstAssociation(RpClump *clump) {
    return RpAnimBlendClumpIsInitialized(clump) ? static_cast<CAnimBlendAssociation *>(FirstLink(clump)) : nullptr;
}

CAnimBlendAssociation *RpAnimBlendClumpGetFirstAssociation(RpClump *clump, uint32_t flags) {
    if(!RpAnimBlendClumpIsInitialized(clump))
        return nullptr;
    return FindAssociation(FirstLink(clump), [flags](auto &association) { return association.flags & flags; });
}

CAnimBlendAssociation *RpAnimBlendGetNextAssociation(CAnimBlendAssociation *association) {
    return static_cast<CAnimBlendAssociation *>(association->next);
}

CAnimBlendAssociation *RpAnimBlendGetNextAssociation(CAnimBlendAssociation *association, uint32_t flags) {
    return FindAssociation(association->next, [flags](auto &other) { return other.flags & flags; });
}

CAnimBlendAssociation *RpAnimBlendClumpGetMainAssociation(RpClump *clump, CAnimBlendAssociation **second,
                                                          float *secondBlend) {
    CAnimBlendAssociation *main = nullptr, *next = nullptr;
    float mainBlend = 0.0f, nextBlend = 0.0f;
    for(CAnimBlendLink *link = FirstLink(clump); link; link = link->next) {
        CAnimBlendAssociation *association = static_cast<CAnimBlendAssociation *>(link);
        if(association->IsPartial())
            continue;
        if(association->blendAmount > mainBlend) {
            next = main;
            nextBlend = mainBlend;
            main = association;
            mainBlend = association->blendAmount;
        } else if(association->blendAmount > nextBlend) {
            next = association;
            nextBlend = association->blendAmount;
        }
    }
    if(second)
        *second = next;
    if(secondBlend)
        *secondBlend = nextBlend;
    return main;
}

CAnimBlendAssociation *RpAnimBlendClumpGetMainPartialAssociation(RpClump *clump) {
    CAnimBlendAssociation *main = nullptr;
    for(CAnimBlendLink *link = FirstLink(clump); link; link = link->next) {
        CAnimBlendAssociation *association = static_cast<CAnimBlendAssociation *>(link);
        if(association->IsPartial() && association->blendAmount > (main ? main->blendAmount : 0.0f))
            main = association;
    }
    return main;
}

CAnimBlendAssociation *RpAnimBlendClumpGetMainAssociation_N(RpClump *clump, int n) {
    return FindAssociation(
        FirstLink(clump), [](auto &association) { return !association.IsPartial(); }, n);
}

CAnimBlendAssociation *RpAnimBlendClumpGetMainPartialAssociation_N(RpClump *clump, int n) {
    return FindAssociation(
        FirstLink(clump), [](auto &association) { return association.IsPartial(); }, n);
}

void RpAnimBlendClumpSetBlendDeltas(RpClump *clump, uint32_t flags, float delta) {
    for(CAnimBlendLink *link = FirstLink(clump); link; link = link->next) {
        CAnimBlendAssociation *association = static_cast<CAnimBlendAssociation *>(link);
        if(flags == 0 || (association->flags & flags))
            association->blendDelta = delta;
    }
}

void RpAnimBlendClumpRemoveAssociations(RpClump *clump, uint32_t flags) {
    for(CAnimBlendLink *link = FirstLink(clump), *next; link; link = next) {
        next = link->next;
        CAnimBlendAssociation *association = static_cast<CAnimBlendAssociation *>(link);
        if(flags == 0 || (association->flags & flags))
            delete association;
    }
}

void RpAnimBlendClumpRemoveAllAssociations(RpClump *clump) { RpAnimBlendClumpRemoveAssociations(clump, 0); }
