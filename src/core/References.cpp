#include "core/References.h"

#include "core/Pools.h"
#include "objects/Object.h"
#include "peds/Ped.h"
#include "vehicles/Vehicle.h"

CReference CReferences::aRefs[NUM_REFERENCES];
CReference *CReferences::pEmptyList;

void CReferences::Init() {
    for(int i = 0; i < NUM_REFERENCES - 1; i++)
        aRefs[i].next = &aRefs[i + 1];
    aRefs[NUM_REFERENCES - 1].next = nullptr;
    pEmptyList = aRefs;
}

template <class T>
static void PruneAll(const CPool<T> &pool) {
    for(int i = pool.GetSize() - 1; i >= 0; i--)
        if(T *entity = pool.GetSlot(i))
            entity->PruneReferences();
}

void CReferences::PruneAllReferencesInWorld() {
    PruneAll(*CPools::ms_pPedPool);
    PruneAll(*CPools::ms_pVehiclePool);
    PruneAll(*CPools::ms_pObjectPool);
}
