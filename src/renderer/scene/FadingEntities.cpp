// Entities that fade in with the distance or can be seen through: drawn after the solid world, from the farthest to the
// nearest.

#include "entities/Entity.h"
#include "extras/looks/CustomPipes.h"
#include "fakerw/Rp.h"
#include "fakerw/Rw.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"
#include "renderer/light/Lights.h"
#include "renderer/scene/Renderer.h"
#include "renderer/scene/VisibilityPlugins.h"
#include "rw/RwHelper.h"

#include <algorithm>

CLinkList<CVisibilityPlugins::AlphaObjectInfo> CVisibilityPlugins::m_alphaEntityList;
CLinkList<CVisibilityPlugins::AlphaObjectInfo> CVisibilityPlugins::m_alphaUnderwaterEntityList;
CLinkList<CVisibilityPlugins::AlphaObjectInfo> CVisibilityPlugins::m_alphaBuildingList;

static const float FADE_DISTANCE = 20.0f; // m

using AlphaList = CLinkList<CVisibilityPlugins::AlphaObjectInfo>;

static CSimpleModelInfo *simpleModelOf(const CEntity *entity) {
    CBaseModelInfo *info = CModelInfo::GetModelInfo(entity->m_modelIndex);
    return info && info->IsSimple() ? static_cast<CSimpleModelInfo *>(info) : nullptr;
}

void CVisibilityPlugins::InitAlphaEntityList() {
    m_alphaEntityList.Clear();
    m_alphaBoatAtomicList.Clear();
    m_alphaUnderwaterEntityList.Clear();
    m_alphaBuildingList.Clear();
}

bool CVisibilityPlugins::InsertEntityIntoSortedList(CEntity *entity, float distance) {
    if(!entity->m_rwObject)
        return true;
    AlphaObjectInfo info;
    info.entity = entity;
    info.sort = distance;
    if(gbNewRenderer && entity->IsBuilding())
        return m_alphaBuildingList.InsertSorted(info);
    if(entity->bUnderwater && m_alphaUnderwaterEntityList.InsertSorted(info))
        return true;
    return m_alphaEntityList.InsertSorted(info);
}

int CVisibilityPlugins::GetNumFadingEntities() {
    int count = 0;
    for(const AlphaList *list : { &m_alphaEntityList, &m_alphaUnderwaterEntityList, &m_alphaBuildingList })
        for(const auto *link = list->head.next; link != &list->tail; link = link->next)
            count++;
    return count;
}

void CVisibilityPlugins::PreRenderFadingEntities() {
    for(const AlphaList *list : { &m_alphaEntityList, &m_alphaBuildingList })
        for(const auto *link = list->head.next; link != &list->tail; link = link->next)
            link->item.entity->PreRender();
}

void CVisibilityPlugins::LeaveOutFadingEntities(bool (*isHidden)(const CEntity *entity)) {
    for(AlphaList *list : { &m_alphaEntityList, &m_alphaUnderwaterEntityList, &m_alphaBuildingList })
        for(auto *link = list->head.next; link != &list->tail;) {
            auto *const next = link->next;
            if(isHidden(link->item.entity))
                list->Remove(link);
            link = next;
        }
}

// ---------------------------------------------------------------- drawing

static RpMaterial *setAlphaCB(RpMaterial *material, void *alpha) {
    material->color.alpha = static_cast<uint8_t>(*static_cast<uint32_t *>(alpha));
    return material;
}

uint32_t CVisibilityPlugins::GetFadeAlpha(const CSimpleModelInfo *info, float distance) {
    const float fade = (info->GetLargestLodDistance() - (distance - FADE_DISTANCE)) / FADE_DISTANCE;
    return static_cast<uint32_t>(std::clamp(fade, 0.0f, 1.0f) * info->m_alpha);
}

RpAtomic *CVisibilityPlugins::GetFadeAtomic(CSimpleModelInfo *info, float distance) {
    return info->GetAtomicFromDistance(distance - FADE_DISTANCE);
}

void CVisibilityPlugins::RenderFadingAtomic(RpAtomic *atomic, float distance) {
    CSimpleModelInfo *const info = GetAtomicModelInfo(atomic);
    RpAtomic *const lod = GetFadeAtomic(info, distance);
    if(info->bAdditive)
        RwRenderStateSet(rwSTATEDESTBLEND, reinterpret_cast<void *>(rw::BLEND_ONE));
    uint32_t alpha = GetFadeAlpha(info, distance);
    if(alpha == 255 || !lod) // without a level of detail for this distance it keeps its own look
        RpAtomicRender(atomic);
    else if(alpha > 0) {
        RpGeometry *const geometry = RpAtomicGetGeometry(lod);
        const uint32_t flags = RpGeometryGetFlags(geometry);
        RpGeometrySetFlags(geometry, flags | RpGeometry::MODULATE);
        RpGeometryForAllMaterials(geometry, setAlphaCB, &alpha);
        if(RpAtomicGetGeometry(atomic) != geometry)
            RpAtomicSetGeometry(atomic, geometry, rw::Atomic::KEEP_SPHERE);
        RpAtomicRender(atomic);
        uint32_t opaque = 255;
        RpGeometryForAllMaterials(geometry, setAlphaCB, &opaque);
        RpGeometrySetFlags(geometry, flags);
    }
    if(info->bAdditive)
        RwRenderStateSet(rwSTATEDESTBLEND, reinterpret_cast<void *>(rw::BLEND_INVSRCALPHA));
}

static void renderFading(CEntity *entity, CSimpleModelInfo *info, float distance) {
    DeActivateDirectional();
    SetAmbientColours();
    PushRendergroup(info->GetName());
    entity->bBeingRendered = true;
    info->bShowDamaged = entity->IsObject() && entity->bRenderDamaged; // what is broken does not mend itself far away
    CVisibilityPlugins::RenderFadingAtomic(reinterpret_cast<RpAtomic *>(entity->m_rwObject), distance);
    info->bShowDamaged = false;
    entity->bBeingRendered = false;
    PopRendergroup();
}

static void renderList(const AlphaList &list) {
    for(const auto *link = list.tail.prev; link != &list.head; link = link->prev) {
        CEntity *const entity = link->item.entity;
        if(!entity->m_rwObject || (CustomPipes::bRenderingEnvMap && (entity->IsVehicle() || entity->IsPed())))
            continue;
        CSimpleModelInfo *const info = simpleModelOf(entity);
        const bool writesNoDepth = info && info->m_type == MITYPE_SIMPLE && info->bNoDepthWrite;
        if(writesNoDepth)
            RwRenderStateSet(rwSTATEZWRITE, nullptr);
        if(entity->bDistanceFade && info)
            renderFading(entity, info, link->item.sort);
        else
            CRenderer::RenderOneNonRoad(entity);
        if(writesNoDepth)
            RwRenderStateSet(rwSTATEZWRITE, reinterpret_cast<void *>(1));
    }
}

void CVisibilityPlugins::RenderFadingEntities() {
    renderList(m_alphaEntityList);
    RenderBoatAlphaAtomics();
}
void CVisibilityPlugins::RenderFadingUnderwaterEntities() { renderList(m_alphaUnderwaterEntityList); }
