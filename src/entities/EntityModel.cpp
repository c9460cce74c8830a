// Entities and the engine objects that are made from their models.

#include "core/debug/Debug.h"
#include "core/world/SectorBoxes.h"
#include "entities/Entity.h"
#include "fakerw/Rp.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "rw/RwHelper.h"

int gBuildings;

static RwFrame *FrameOf(RwObject *object) { return static_cast<RwFrame *>(rwObjectGetParent(object)); }

static void AddModelRef(int model) {
    if(CBaseModelInfo *info = CModelInfo::GetModelInfo(model))
        info->AddRef();
}

static void RemoveModelRef(int model) {
    if(CBaseModelInfo *info = CModelInfo::GetModelInfo(model))
        info->RemoveRef();
}

void CEntity::CreateRwObject() {
    CBaseModelInfo *info = CModelInfo::GetModelInfo(m_modelIndex);
    m_rwObject = info ? info->CreateInstance() : nullptr;
    if(!m_rwObject)
        return;
    if(IsBuilding())
        gBuildings++;
    m_matrix.AttachRW(RwFrameGetMatrix(FrameOf(m_rwObject)), false);
    info->AddRef();
}

void CEntity::AttachToRwObject(RwObject *object) {
    m_rwObject = object;
    if(!object)
        return;
    m_matrix.Attach(RwFrameGetMatrix(FrameOf(object)), false);
    AddModelRef(m_modelIndex);
}

void CEntity::DetachFromRwObject() {
    if(m_rwObject)
        RemoveModelRef(m_modelIndex);
    m_rwObject = nullptr;
    m_matrix.Detach();
}

void CEntity::DeleteRwObject() {
    m_matrix.Detach();
    if(!m_rwObject)
        return;
    if(RwObjectGetType(m_rwObject) == rpATOMIC) {
        RpAtomic *atomic = static_cast<RpAtomic *>(m_rwObject);
        RwFrame *frame = RpAtomicGetFrame(atomic);
        RpAtomicDestroy(atomic);
        RwFrameDestroy(frame);
    } else if(RwObjectGetType(m_rwObject) == rpCLUMP) {
        RpClump *clump = static_cast<RpClump *>(m_rwObject);
        if(IsClumpSkinned(clump))
            RpClumpForAllAtomics(clump, AtomicRemoveAnimFromSkinCB, nullptr);
        RpClumpDestroy(clump);
    }
    m_rwObject = nullptr;
    RemoveModelRef(m_modelIndex);
    if(IsBuilding())
        gBuildings--;
}

RpClump *CEntity::GetClump() const {
    const bool isClump = m_rwObject && RwObjectGetType(m_rwObject) == rpCLUMP;
    return kx7_check(isClump, "RwObjectGetType(m_rwObject) == rpCLUMP", __FILE__, __LINE__, __func__)
               ? static_cast<RpClump *>(m_rwObject)
               : nullptr;
}

void CEntity::UpdateRwFrame() {
    CSectorBoxes::Forget(*this); // it has moved
    UpdateLook();
}

void CEntity::UpdateLook() {
    if(m_rwObject)
        RwFrameUpdateObjects(FrameOf(m_rwObject));
}

void CEntity::UpdateRpHAnim() {
    RpClump *clump = GetClump();
    if(!clump || !IsClumpSkinned(clump))
        return;
    if(RpHAnimHierarchy *hierarchy = GetAnimHierarchyFromSkinClump(clump))
        RpHAnimHierarchyUpdateMatrices(hierarchy);
}

void CEntity::SetRwObjectAlpha(int alpha) {
    if(!m_rwObject)
        return;
    if(RwObjectGetType(m_rwObject) == rpATOMIC)
        SetAtomicAlphaCB(static_cast<RpAtomic *>(m_rwObject), &alpha);
    else if(RwObjectGetType(m_rwObject) == rpCLUMP)
        RpClumpForAllAtomics(static_cast<RpClump *>(m_rwObject), SetAtomicAlphaCB, &alpha);
}

void CEntity::Render() {
    if(!m_rwObject)
        return;
    bBeingRendered = true;
    if(RwObjectGetType(m_rwObject) == rpATOMIC)
        RpAtomicRender(static_cast<RpAtomic *>(m_rwObject));
    else
        RpClumpRender(static_cast<RpClump *>(m_rwObject));
    bBeingRendered = false;
}
