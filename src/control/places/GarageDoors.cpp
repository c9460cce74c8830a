#include "collision/ColModel.h"
#include "control/places/Garages.h"
#include "core/math/General.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "entities/Dummy.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "objects/Object.h"

#include <cmath>
#include <utility>

static const int16_t *const doorModels[] = {
    &MI_GARAGEDOOR2,  &MI_GARAGEDOOR3,  &MI_GARAGEDOOR4,  &MI_GARAGEDOOR5,  &MI_GARAGEDOOR6,  &MI_GARAGEDOOR7,
    &MI_GARAGEDOOR9,  &MI_GARAGEDOOR10, &MI_GARAGEDOOR11, &MI_GARAGEDOOR12, &MI_GARAGEDOOR13, &MI_GARAGEDOOR14,
    &MI_GARAGEDOOR15, &MI_GARAGEDOOR16, &MI_GARAGEDOOR18, &MI_GARAGEDOOR19, &MI_GARAGEDOOR20, &MI_GARAGEDOOR21,
    &MI_GARAGEDOOR22, &MI_GARAGEDOOR23, &MI_GARAGEDOOR24, &MI_GARAGEDOOR25, &MI_GARAGEDOOR26,
};

bool CGarages::IsModelIndexADoor(int model) {
    for(const int16_t *door : doorModels)
        if(*door == model)
            return model >= 0;
    return false;
}

float CGarages::FindDoorHeightForMI(int model) {
    const CBaseModelInfo *info = CModelInfo::GetModelInfo(model);
    const CColModel *body = info ? info->GetColModel() : nullptr;
    return body ? body->boundingBox.max.z - body->boundingBox.min.z - 0.1f : 4.0f;
}

void CGarages::SetAllDoorsBackToOriginalHeight() {
    for(CGarage &garage : aGarages)
        if(garage.Type != GarageNone)
            garage.SetDoorsBackToOriginalHeight();
}

void CGarages::ForgetPlaces() {
    SetAllDoorsBackToOriginalHeight();
    for(CGarage &garage : aGarages)
        garage = CGarage();
    NumGarages = 0;
}

// ---------------------------------------------------------------- which they are

static uint8_t GetPoolByte(const CEntity *door) {
    const int handle = door->IsDummy() ? CPools::ms_pDummyPool->GetHandle(static_cast<const CDummy *>(door))
                                       : CPools::ms_pObjectPool->GetHandle(static_cast<const CObject *>(door));
    return static_cast<uint8_t>(handle & 0x7F);
}

// Asked of a pointer of unknown age.
static bool IsStillThere(const CEntity *door, bool isDummy, uint8_t poolByte) {
    const bool isInUse = isDummy ? CPools::ms_pDummyPool->IsInUse(door) : CPools::ms_pObjectPool->IsInUse(door);
    return isInUse && GetPoolByte(door) == poolByte && CGarages::IsModelIndexADoor(door->m_modelIndex);
}

void CGarage::FindDoorsEntities() {
    const float RANGE = 100.0f, MARGIN = 2.0f; // m
    Door1 = Door2 = nullptr;
    const CVector centre = GetCentre();
    CWorld::AdvanceCurrentScanCode();
    CSectorWalk walk(CRect(centre.x - RANGE, centre.y - RANGE, centre.x + RANGE, centre.y + RANGE));
    while(CSector *sector = walk.Next())
        for(const eSectorList list :
            { SECTORLIST_OBJECTS, SECTORLIST_OBJECTS_OVERLAP, SECTORLIST_DUMMIES, SECTORLIST_DUMMIES_OVERLAP })
            for(CPtrNode *node = sector->m_lists[list].first; node; node = node->next) {
                CEntity *entity = static_cast<CEntity *>(node->item);
                if(std::exchange(entity->m_scanCode, CWorld::ms_nCurrentScanCode) != CWorld::ms_nCurrentScanCode &&
                   CGarages::IsModelIndexADoor(entity->m_modelIndex) && IsPointInside(entity->GetPosition(), MARGIN))
                    (Door1 ? Door2 : Door1) = entity;
            }
    if(Door1 && Door2) {
        CVector way1 = Door1->GetPosition() - centre, way2 = Door2->GetPosition() - centre;
        way1.z = way2.z = 0.0f;
        if(DotProduct(way1, way2) > 0.0f) { // the other is the neighbour's
            if(way2.MagnitudeSqr() < way1.MagnitudeSqr())
                Door1 = Door2;
            Door2 = nullptr;
        }
    }
    if(Door1) {
        Door1PoolByte = GetPoolByte(Door1);
        Door1IsDummy = Door1->IsDummy();
        Door1->bRespondsToCollision = true;
    }
    if(Door2) {
        Door2PoolByte = GetPoolByte(Door2);
        Door2IsDummy = Door2->IsDummy();
        Door2->bRespondsToCollision = true;
    }
}

void CGarage::RefreshDoorPointers(bool force) {
    const bool isSearchNeeded = force || RefreshDoorsPending ||
                                (Door1 && !IsStillThere(Door1, Door1IsDummy, Door1PoolByte)) ||
                                (Door2 && !IsStillThere(Door2, Door2IsDummy, Door2PoolByte));
    RefreshDoorsPending = 0;
    if(isSearchNeeded)
        FindDoorsEntities();
}

// ---------------------------------------------------------------- where they are

// A rotating door swings in under the ceiling.
void CGarage::PlaceDoor(CEntity &door, const CVector &base) {
    CMatrix &matrix = door.GetMatrix();
    matrix.pos = base + CVector(0.0f, 0.0f, DoorPos);
    if(RotatingDoor) {
        const CVector forward = matrix.forward;
        matrix.pos.x += DoorPos * forward.y * 5.0f / 6.0f;
        matrix.pos.y -= DoorPos * forward.x * 5.0f / 6.0f;
        const float angle = DoorOpenHeight > 0.0f ? DoorPos / DoorOpenHeight * -HALFPI : 0.0f;
        const float sine = std::sin(angle);
        matrix.up = CVector(-sine * forward.y, sine * forward.x, std::cos(angle));
        matrix.right = CrossProduct(forward, matrix.up);
    }
    door.ShowWhereItIs();
}

void CGarage::UpdateDoorsHeight() {
    RefreshDoorPointers(false);
    if(Door1)
        PlaceDoor(*Door1, CVector(Door1BaseX, Door1BaseY, Door1BaseZ));
    if(Door2)
        PlaceDoor(*Door2, CVector(Door2BaseX, Door2BaseY, Door2BaseZ));
}

void CGarage::TurnCrusherLid() {
    if(!Door2)
        return;
    Door2->GetMatrix().SetRotateXOnly(TWOPI - DoorPos);
    Door2->ShowWhereItIs();
}

void CGarage::SetDoorsBackToOriginalHeight() {
    RefreshDoorPointers(true);
    const auto putBack = [this](CEntity *door, const CVector &base) {
        if(!door)
            return;
        CMatrix &matrix = door->GetMatrix();
        matrix.pos = base;
        if(RotatingDoor) {
            matrix.up = CVector(0.0f, 0.0f, 1.0f);
            matrix.right = CrossProduct(matrix.forward, matrix.up);
        }
        if(CObject *object = As<CObject>(door))
            object->originalPlacement.pos.z = base.z;
        door->ShowWhereItIs();
    };
    putBack(Door1, CVector(Door1BaseX, Door1BaseY, Door1BaseZ));
    putBack(Door2, CVector(Door2BaseX, Door2BaseY, Door2BaseZ));
}
