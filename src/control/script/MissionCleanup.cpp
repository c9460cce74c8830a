#include "control/script/MissionCleanup.h"

#include "collision/ColStore.h"
#include "core/debug/Debug.h"
#include "core/pools/Pools.h"
#include "objects/Object.h"
#include "peds/body/Ped.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>

static CPhysical *FindEntity(const CMissionCleanup::Entry &entry) {
    switch(entry.type) {
    case CLEANUP_UNUSED: return nullptr;
    case CLEANUP_CAR: return CPools::GetVehicle(entry.handle);
    case CLEANUP_CHAR: return CPools::GetPed(entry.handle);
    case CLEANUP_OBJECT: return CPools::GetObject(entry.handle);
    }
    return nullptr;
}

static void LetItMove(CPhysical *entity) {
    entity->bTreatAsStatic = false;
    if(!entity->bIsAtRest)
        entity->AddToMovingList();
}

CMissionCleanup::Entry *CMissionCleanup::FindFree() {
    for(Entry &entry : m_sEntities)
        if(entry.type == CLEANUP_UNUSED)
            return &entry;
    kx7_assert("0", "src/control/Script", __LINE__, __func__);
    return nullptr;
}

void CMissionCleanup::AddEntityToList(int32_t handle, eCleanUpKind type) {
    if(Entry *entry = FindFree()) {
        *entry = { type, handle };
        m_nCount++;
    }
}

void CMissionCleanup::RemoveEntityFromList(int32_t handle, eCleanUpKind type) {
    for(Entry &entry : m_sEntities) {
        if(entry.type != type || entry.handle != handle)
            continue;
        if(CPhysical *entity = FindEntity(entry); entity && entity->bTreatAsStatic)
            LetItMove(entity);
        entry = Entry();
        m_nCount--;
    }
}

// All who wait, whether the list had room for them or not.
void CMissionCleanup::CheckIfCollisionHasLoadedForMissionObjects() {
    const auto look = [](CPhysical *entity) {
        if(entity->bTreatAsStatic && CColStore::HasCollisionLoaded(entity->GetPosition()))
            LetItMove(entity);
    };
    for(CPed *ped : *CPools::ms_pPedPool)
        look(ped);
    for(CVehicle *vehicle : *CPools::ms_pVehiclePool)
        look(vehicle);
}

static bool IsAlive(const CMissionCleanup::Entry &entry, const CPhysical &entity) {
    if(entry.type == CLEANUP_CAR)
        return entity.m_entityStatus != STATUS_WRECKED;
    return entry.type == CLEANUP_CHAR && !static_cast<const CPed &>(entity).IsDyingOrDead();
}

bool CMissionCleanup::NeedsGroundIn(const CRect &area) const {
    return std::ranges::any_of(m_sEntities, [&area](const Entry &entry) {
        const CPhysical *entity = FindEntity(entry);
        return entity && IsAlive(entry, *entity) && area.IsPointInside(CVector2D(entity->GetPosition())) &&
               !entity->bNeedsNoCollisionLoaded && !entity->bNeedsNoCollisionLoaded2;
    });
}
