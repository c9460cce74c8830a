#include "modelinfo/ClumpModelInfo.h"

#include "core/debug/Debug.h"
#include "fakerw/Rp.h"
#include "modelinfo/FrameWalk.h"
#include "rw/EngineTags.h"
#include "rw/NodeName.h"
#include "rw/RwHelper.h"

#include <strings.h>

// ---------------------------------------------------------------- engine objects

static RpAtomic *SetHierarchyCB(RpAtomic *atomic, void *data) {
    return RpSkinAtomicSetHAnimHierarchy(atomic, static_cast<RpHAnimHierarchy *>(data));
}

// A skinned clump moves by the bones that its frames bring. Null, after a report, when there are none.
static RpHAnimHierarchy *ConnectBones(RpClump *clump) {
    RpHAnimHierarchy *hier = GetAnimHierarchyFromClump(clump);
    if(!KX7_CHECK(hier))
        return nullptr;
    RpClumpForAllAtomics(clump, SetHierarchyCB, hier);
    const int UPDATE_ALL_MATRICES = 0x3000; // the bones' own and those of their frames
    RpHAnimHierarchySetFlags(hier, static_cast<RpHAnimHierarchyFlag>(UPDATE_ALL_MATRICES));
    return hier;
}

// The weights of a vertex are shares of one.
static void RescaleWeights(RpGeometry *geometry) {
    float *weights = RpSkinGeometryGetSkin(geometry)->weights;
    for(int i = 0; i < RpGeometryGetNumVertices(geometry); i++, weights += 4) {
        const float sum = weights[0] + weights[1] + weights[2] + weights[3];
        for(int k = 0; k < 4 && sum > 0.0f; k++)
            weights[k] /= sum;
    }
}

void CClumpModelInfo::SetClump(RpClump *clump) {
    DeleteRwObject();
    m_clump = clump;
    CEngineTags::SetClumpModelInfo(clump, this);
    AddLoadedRefs();
    if(!IsClumpSkinned(clump))
        return;
    ConnectBones(clump);
    RpAtomic *skinAtomic = GetFirstAtomic(clump);
    if(KX7_CHECK(skinAtomic))
        RescaleWeights(RpAtomicGetGeometry(skinAtomic));
}

void CClumpModelInfo::DeleteRwObject() {
    if(!m_clump)
        return;
    RpClumpDestroy(m_clump);
    m_clump = nullptr;
    RemoveLoadedRefs();
}

RwObject *CClumpModelInfo::CreateInstance() {
    RpClump *clump = m_clump ? RpClumpClone(m_clump) : nullptr;
    if(clump && IsClumpSkinned(clump))
        if(RpHAnimHierarchy *hierarchy = ConnectBones(clump))
            RpHAnimHierarchySetCurrentAnim(hierarchy, HAnimAnimationCreateForHierarchy(hierarchy));
    return clump;
}

RwObject *CClumpModelInfo::CreateInstance(RwMatrix *matrix) {
    RwObject *clump = CreateInstance();
    if(clump)
        RwFrameTransform(static_cast<RwFrame *>(rwObjectGetParent(clump)), matrix, rwREPLACE);
    return clump;
}

RwObject *CClumpModelInfo::GetRwObject() { return m_clump; }

RpAtomic *CClumpModelInfo::SetAtomicRendererCB(RpAtomic *atomic, void *callback) {
    RpAtomicSetRenderCallBack(atomic, reinterpret_cast<RpAtomicRenderCallBack>(callback));
    return atomic;
}

// ---------------------------------------------------------------- frames by number

RwFrame *CClumpModelInfo::FindFrameWithoutId(const char *name) const {
    return FindFrame(RpClumpGetFrame(m_clump), [name](RwFrame *frame) {
        return CEngineTags::GetFrameHierarchyId(frame) == 0 && strcasecmp(GetFrameNodeName(frame), name) == 0;
    });
}

void CClumpModelInfo::SetFrameIds(const RwObjectNameIdAssocation *list) {
    for(; list->name; list++) {
        if(list->flags & FRAME_FLAG_NO_HIERARCHY_ID)
            continue;
        if(RwFrame *frame = FindFrameWithoutId(list->name))
            CEngineTags::SetFrameHierarchyId(frame, list->id);
    }
}

RwFrame *CClumpModelInfo::GetFrameFromId(RpClump *clump, int id) {
    return FindFrame(RpClumpGetFrame(clump),
                     [id](RwFrame *frame) { return CEngineTags::GetFrameHierarchyId(frame) == id; });
}

void CClumpModelInfo::FillFrameArray(RpClump *clump, RwFrame **frames) {
    ForEachFrame(RpClumpGetFrame(clump), [frames](RwFrame *frame) {
        const intptr_t id = CEngineTags::GetFrameHierarchyId(frame);
        if(id > 0)
            frames[id] = frame;
    });
}
