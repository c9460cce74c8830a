// Who is in the world.

#include "core/world/World.h"

#include "audio/RzAudio.h"
#include "core/pools/Pools.h"
#include "core/world/SectorBoxes.h"
#include "core/world/SectorVisit.h"
#include "entities/Physical.h"
#include "objects/Object.h"
#include "peds/body/Ped.h"
#include "vehicles/base/Vehicle.h"

static void SwitchAudio(CEntity *entity, bool on) {
    if(entity->IsVehicle() || entity->IsPed())
        RzAudio.SetEntityStatus(static_cast<CPhysical *>(entity)->m_audioEntityId, on);
}

void CWorld::Add(CEntity *entity) {
    SwitchAudio(entity, true);
    if(entity->bIsBigBuilding) {
        // A level that the map does not have comes from a bad line of a data file.
        const bool isLevel = entity->m_level >= 0 && entity->m_level < NUM_LEVELS;
        ms_bigBuildingsList[isLevel ? entity->m_level : 0].InsertItem(entity);
    } else
        entity->Add();
    if(entity->IsPhysical() && !entity->bIsAtRest)
        static_cast<CPhysical *>(entity)->AddToMovingList();
}

void CWorld::Remove(CEntity *entity) {
    SwitchAudio(entity, false);
    if(entity->bRespondsToCollision && (entity->IsObject() || entity->IsVehicle()))
        CObject::WakeWhatLiesOn(*entity);
    if(entity->bIsBigBuilding)
        for(CPtrList &list : ms_bigBuildingsList) // its level may have changed since
            list.RemoveItem(entity);
    else
        entity->Remove();
    if(entity->IsPhysical())
        static_cast<CPhysical *>(entity)->RemoveFromMovingList();
}

void CWorld::RemoveAndDelete(CEntity *entity) {
    Remove(entity);
    RemoveReferencesToDeletedObject(entity);
    delete entity;
}

template <class T>
static void DeleteAll(CPool<T> *pool) {
    if(pool)
        for(T *entity : *pool)
            CWorld::RemoveAndDelete(entity);
}

void CWorld::ShutDown() {
    const eSectorList primary[] = { SECTORLIST_BUILDINGS, SECTORLIST_VEHICLES, SECTORLIST_PEDS, SECTORLIST_OBJECTS,
                                    SECTORLIST_DUMMIES };
    world::ForEachSector([&](CSector &sector) {
        for(const eSectorList list : primary) {
            CPtrListWalk walk(sector.m_lists[list]);
            while(CEntity *entity = walk.Next<CEntity>())
                RemoveAndDelete(entity);
        }
    });
    for(CPtrList &list : ms_bigBuildingsList) {
        CPtrListWalk walk(list);
        while(CEntity *entity = walk.Next<CEntity>())
            delete entity;
        list.Flush();
    }
    DeleteAll(CPools::ms_pPedPool); // who was out of the world for a moment is in no list
    DeleteAll(CPools::ms_pVehiclePool);
    world::ForEachSector([](CSector &sector) {
        for(CPtrList &list : sector.m_lists)
            list.Flush();
    });
    ms_listMovingEntityPtrs.Flush();
    CSectorBoxes::Forget();
}

void CWorld::ClearScanCodes() {
    world::ForEachSector([](const CSector &sector) {
        for(const CPtrList &list : sector.m_lists)
            for(const CPtrNode *node = list.first; node; node = node->next)
                static_cast<CEntity *>(node->item)->m_scanCode = 0;
    });
}
