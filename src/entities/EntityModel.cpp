// Entities and the engine objects that are made from their models.

#include "core/Debug.h"
#include "entities/Entity.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "rwanim.h"

int gBuildings;

static rw::Frame *FrameOf(rw::Object *object) { return static_cast<rw::Frame *>(object->parent); }

// Null for an atomic that is not skinned.
static rw::HAnimHierarchy *HierarchyOf(rw::Atomic *atomic) {
    if(!atomic->geometry || !rw::Skin::get(atomic->geometry))
        return nullptr;
    return *rw::pluginData<rw::HAnimHierarchy *>(atomic, rw::skinGlobals.atomicOffset);
}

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
    m_matrix.AttachRW(&FrameOf(m_rwObject)->matrix, false);
    info->AddRef();
}

void CEntity::AttachToRwObject(rw::Object *object) {
    m_rwObject = object;
    if(!object)
        return;
    m_matrix.Attach(&FrameOf(object)->matrix, false);
    AddModelRef(m_modelIndex);
}

void CEntity::DetachFromRwObject() {
    if(m_rwObject)
        RemoveModelRef(m_modelIndex);
    m_rwObject = nullptr;
    m_matrix.Detach();
}

// An animation that plays on a skinned atomic belongs to the entity.
static void DestroyAnimation(rw::Atomic *atomic) {
    rw::HAnimHierarchy *hierarchy = HierarchyOf(atomic);
    if(!hierarchy || !hierarchy->interpolator->currentAnim)
        return;
    hierarchy->interpolator->currentAnim->destroy();
    hierarchy->interpolator->currentAnim = nullptr;
}

void CEntity::DeleteRwObject() {
    m_matrix.Detach();
    if(!m_rwObject)
        return;
    if(m_rwObject->type == rw::OBJECT_ATOMIC) {
        rw::Atomic *atomic = static_cast<rw::Atomic *>(m_rwObject);
        rw::Frame *frame = atomic->getFrame();
        atomic->destroy();
        frame->destroy();
    } else if(m_rwObject->type == rw::OBJECT_CLUMP) {
        rw::Clump *clump = static_cast<rw::Clump *>(m_rwObject);
        for(rw::Atomic *atomic : rw::each(clump->atomics, &rw::Atomic::inClump))
            DestroyAnimation(atomic);
        clump->destroy();
    }
    m_rwObject = nullptr;
    RemoveModelRef(m_modelIndex);
    if(IsBuilding())
        gBuildings--;
}

rw::Clump *CEntity::GetClump() const {
    const bool isClump = m_rwObject && m_rwObject->type == rw::OBJECT_CLUMP;
    return kx7_check(isClump, "RwObjectGetType(m_rwObject) == rpCLUMP", __FILE__, __LINE__, __func__)
               ? static_cast<rw::Clump *>(m_rwObject)
               : nullptr;
}

void CEntity::UpdateRwFrame() {
    if(m_rwObject)
        FrameOf(m_rwObject)->updateObjects();
}

void CEntity::UpdateRpHAnim() {
    rw::Clump *clump = GetClump();
    if(!clump || clump->atomics.isEmpty())
        return;
    // All skinned atomics of a model share the hierarchy of the first one.
    rw::Atomic *first = *rw::each(clump->atomics, &rw::Atomic::inClump).begin();
    if(rw::HAnimHierarchy *hierarchy = HierarchyOf(first))
        hierarchy->updateMatrices();
}

static void SetAlpha(rw::Atomic *atomic, int alpha) {
    rw::Geometry *geometry = atomic->geometry;
    geometry->flags |= rw::Geometry::MODULATE;
    for(int i = 0; i < geometry->materialList.count; i++)
        geometry->materialList.materials[i]->color.alpha = static_cast<uint8_t>(alpha);
}

void CEntity::SetRwObjectAlpha(int alpha) {
    if(!m_rwObject)
        return;
    if(m_rwObject->type == rw::OBJECT_ATOMIC)
        SetAlpha(static_cast<rw::Atomic *>(m_rwObject), alpha);
    else if(m_rwObject->type == rw::OBJECT_CLUMP)
        for(rw::Atomic *atomic : rw::each(static_cast<rw::Clump *>(m_rwObject)->atomics, &rw::Atomic::inClump))
            SetAlpha(atomic, alpha);
}

void CEntity::Render() {
    if(!m_rwObject)
        return;
    bBeingRendered = true;
    if(m_rwObject->type == rw::OBJECT_ATOMIC)
        static_cast<rw::Atomic *>(m_rwObject)->render();
    else
        static_cast<rw::Clump *>(m_rwObject)->render();
    bBeingRendered = false;
}
