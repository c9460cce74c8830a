#include "core/pools/References.h"

#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "objects/Object.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"

CReference CReferences::aRefs[NUM_REFERENCES];
CReference *CReferences::pEmptyList;

void CReferences::Init() {
    for(int i = 0; i < NUM_REFERENCES - 1; i++)
        aRefs[i].next = &aRefs[i + 1];
    aRefs[NUM_REFERENCES - 1].next = nullptr;
    pEmptyList = aRefs;
}

void CReferences::RemoveReferencesToPlayer() {
    if(CVehicle *vehicle = FindPlayerVehicle())
        vehicle->ResolveReferences();
    CPlayerPed *ped = FindPlayerPed();
    if(!ped)
        return;
    ped->ResolveReferences();
    CPlayerPed *&player = FindPlayerInfo().m_pPed;
    player = ped;
    ped->RegisterReference(reinterpret_cast<CEntity **>(&player));
}

template <class T>
static void PruneAll(const CPool<T> &pool) {
    for(T *entity : pool.Backwards())
        entity->PruneReferences();
}

void CReferences::PruneAllReferencesInWorld() {
    PruneAll(*CPools::ms_pPedPool);
    PruneAll(*CPools::ms_pVehiclePool);
    PruneAll(*CPools::ms_pObjectPool);
}
