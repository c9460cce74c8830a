// Street furniture: real objects near the player, marks of their places elsewhere.

#include "collision/Collision.h"
#include "core/game/GameInfo.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"
#include "objects/DummyObject.h"
#include "objects/Object.h"
#include "peds/population/Population.h"

// The glass code draws these.
static bool IsClearGlass(int modelIndex) {
    const CBaseModelInfo *info = CModelInfo::GetModelInfo(modelIndex);
    if(!info || !info->IsOfMap())
        return false;
    const CSimpleModelInfo *model = static_cast<const CSimpleModelInfo *>(info);
    return model->bIsWindow && !model->bIsOpaqueGlass;
}

static const float OBJECT_RANGE = 80.0f; // m from the player; further away a dummy does

bool CPopulation::TestSafeForRealObject(CDummyObject *dummy) {
    CColModel *model = dummy->GetColModel();
    if(!model)
        return false;
    CWorld::AdvanceCurrentScanCode();
    const CVector centre = dummy->GetBoundCentre(), position = dummy->GetPosition();
    const float radius = model->boundingSphere.radius;
    CSectorWalk walk(CRect(position.x - radius, position.y - radius, position.x + radius, position.y + radius));
    while(CSector *sector = walk.Next())
        for(const eSectorList list : { SECTORLIST_VEHICLES, SECTORLIST_PEDS })
            for(const CPtrNode *node = sector->m_lists[list].first; node; node = node->next) {
                CEntity *entity = static_cast<CEntity *>(node->item);
                if(entity->m_scanCode == CWorld::ms_nCurrentScanCode)
                    continue;
                entity->m_scanCode = CWorld::ms_nCurrentScanCode;
                CColModel *other = entity->GetColModel();
                if(other && entity->GetIsTouching(centre, dummy->GetBoundRadius()) &&
                   CCollision::ProcessColModels(entity->GetMatrix(), *other, dummy->GetMatrix(), *model, aColPoints,
                                                nullptr, nullptr) > 0)
                    return false;
            }
    return true;
}

bool CPopulation::TestRoomForDummyObject(CObject *object) {
    int16_t count;
    CWorld::FindObjectsKindaColliding(object->originalPlacement.pos, object->GetBoundRadius(), false, &count, 2,
                                      nullptr, VEHICLES | PEDS);
    return count == 0;
}

void CPopulation::ConvertToRealObject(CDummyObject *dummy) {
    if(!TestSafeForRealObject(dummy))
        return;
    CObject *object = new CObject(dummy);
    if(!object)
        return;
    CWorld::RemoveAndDelete(dummy);
    if(IsClearGlass(object->m_modelIndex))
        object->bIsVisible = false;
    CWorld::Add(object);
    if(object->bUnmovable || object->m_fMass <= 0.0f)
        return;
    object->bUsesGravity = true;
    // What stands loosely settles on the ground first. What must be torn off it stands already: a lamp post on a slope
    // would topple by itself.
    const bool isBuoy = IsModel(object->m_modelIndex, MI_BUOY);
    if(object->uprootLimit > 0.0f && !isBuoy)
        return;
    object->bIsAtRest = isBuoy; // the water wakes it
    object->m_vecMoveSpeed = CVector(0.0f, 0.0f, -0.001f);
    object->AddToMovingList();
}

void CPopulation::ConvertToDummyObject(CObject *object) {
    CDummyObject *dummy = new CDummyObject(object);
    if(!dummy)
        return;
    dummy->GetMatrix() = object->originalPlacement;
    dummy->UpdateRwFrame();
    if(IsClearGlass(dummy->m_modelIndex))
        dummy->bIsVisible = false;
    CWorld::RemoveAndDelete(object);
    CWorld::Add(dummy);
}

void CPopulation::ConvertAllObjectsToDummyObjects() {
    for(CObject *object : CPools::ms_pObjectPool->Backwards()) {
        if(object->CanBeDeleted())
            ConvertToDummyObject(object);
    }
}

static bool IsDebrisOver(const CObject &object, float distance) {
    const float PROP_RANGE = 120.0f, DEBRIS_RANGE = 51.0f, ALWAYS_SEEN_RANGE = 25.0f; // m
    if(IsModel(object.m_modelIndex, MI_ROADWORKBARRIER1, MI_BEACHBALL))
        return distance > PROP_RANGE;
    const bool isOld = Now() > object.endOfLifeTime;
    return distance > DEBRIS_RANGE || isOld || (distance > ALWAYS_SEEN_RANGE && !object.GetIsOnScreen());
}

template <class T, class Act>
static void ForEachInSlice(CPool<T> *pool, Act act) {
    const int NUM_SLICES = 32;
    const int slice = static_cast<int>(CTimer::GetTurn(NUM_SLICES)), size = pool->GetSize();
    for(int i = slice * size / NUM_SLICES; i < (slice + 1) * size / NUM_SLICES; i++)
        if(T *entity = pool->GetSlot(i))
            act(entity);
}

void CPopulation::ManageObjects() {
    const CVector player = FindPlayerCentreOfWorld();
    const auto distanceTo = [&](const CVector &position) { return (position - player).Magnitude(); };
    ForEachInSlice(CPools::ms_pObjectPool, [&](CObject *object) {
        if(!object->CanBeDeleted())
            return;
        const float distance = distanceTo(object->GetPosition());
        if(object->creatorKind == OBJECT_CREATED_TEMPORARY) {
            if(!IsDebrisOver(*object, distance))
                return;
            CWorld::RemoveAndDelete(object);
        } else if(distance > OBJECT_RANGE && distanceTo(object->originalPlacement.pos) > OBJECT_RANGE &&
                  TestRoomForDummyObject(object))
            ConvertToDummyObject(object);
    });
    ForEachInSlice(CPools::ms_pDummyPool, [&](CDummy *dummy) {
        const bool isHere = dummy->m_area == CGameInfo::currArea || dummy->m_area == AREA_EVERYWHERE;
        if(isHere && distanceTo(dummy->GetPosition()) < OBJECT_RANGE)
            ConvertToRealObject(static_cast<CDummyObject *>(dummy));
    });
}
