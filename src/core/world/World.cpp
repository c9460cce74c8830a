#include "core/world/World.h"

#include "audio/RzAudio.h"
#include "core/debug/Debug.h"
#include "core/math/Numbers.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/world/SectorBoxes.h"
#include "core/world/SectorVisit.h"
#include "entities/Physical.h"
#include "objects/Object.h"
#include "peds/player/PlayerPed.h"
#include "peds/population/Population.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>

CSector CWorld::ms_aSectors[NUMSECTORS_Y][NUMSECTORS_X];
CPtrList CWorld::ms_bigBuildingsList[NUM_LEVELS];
CPtrList CWorld::ms_listMovingEntityPtrs;
uint16_t CWorld::ms_nCurrentScanCode;

CPlayerInfo CWorld::Players[NUM_PLAYERS];
uint8_t CWorld::PlayerInFocus;

CEntity *CWorld::pIgnoreEntity;
bool CWorld::bIncludeDeadPeds;
bool CWorld::bIncludeBikers;
bool CWorld::bIncludeCarTyres;
bool CWorld::bNoMoreCollisionTorque;
bool CWorld::bSecondShift;
bool CWorld::bForceProcessControl;
bool CWorld::bProcessCutsceneOnly;
bool CWorld::bDoingCarCollisions;

void CWorld::Initialise() {
    pIgnoreEntity = nullptr;
    bDoingCarCollisions = bSecondShift = bNoMoreCollisionTorque = bProcessCutsceneOnly = bForceProcessControl = false;
    bIncludeDeadPeds = bIncludeCarTyres = bIncludeBikers = false;
}

// Never so far off that callers who count on from there pass the largest int.
static int GetSectorIndex(float metres) {
    const int FAR_OFF = 10000;
    return std::clamp(truncToInt(metres / SECTOR_SIZE), -FAR_OFF, FAR_OFF);
}
int CWorld::GetSectorIndexX(float x) { return GetSectorIndex(x - WORLD_MIN_X); }
int CWorld::GetSectorIndexY(float y) { return GetSectorIndex(y - WORLD_MIN_Y); }

bool CWorld::CanBePlace(const CVector &point) {
    const float REACH = 10000.0f; // m, from the middle of the map
    return std::abs(point.x) < REACH && std::abs(point.y) < REACH && std::abs(point.z) < REACH;
}

CSector &CWorld::GetSector(int x, int y) {
    const bool isOnMap = x >= 0 && x < NUMSECTORS_X && y >= 0 && y < NUMSECTORS_Y;
    return isOnMap ? ms_aSectors[y][x] : ms_aSectors[0][0];
}

void CWorld::AdvanceCurrentScanCode() {
    if(++ms_nCurrentScanCode == 0) {
        ClearScanCodes();
        ms_nCurrentScanCode = 1;
    }
}

void CWorld::ClearScanCodes() {
    world::ForEachSector([](const CSector &sector) {
        for(const CPtrList &list : sector.m_lists)
            for(const CPtrNode *node = list.first; node; node = node->next)
                static_cast<CEntity *>(node->item)->m_scanCode = 0;
    });
}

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

void CWorld::RemoveEntityInsteadOfProcessingIt(CEntity *entity) {
    if(entity->IsPed() && entity != FindPlayerPed()) {
        CPopulation::RemovePed(static_cast<CPed *>(entity));
        return;
    }
    Remove(entity);
    if(!entity->IsPed())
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

// A rectangle can be far larger than the map, or lie far from it: one step over the edge says it all.
static int ClampToEdge(int index, int size) { return std::clamp(index, -1, size); }

CSectorWalk::CSectorWalk(const CRect &bounds) {
    const int xStart = ClampToEdge(CWorld::GetSectorIndexX(bounds.left), NUMSECTORS_X);
    const int xEnd = ClampToEdge(CWorld::GetSectorIndexX(bounds.right), NUMSECTORS_X);
    const int yStart = ClampToEdge(CWorld::GetSectorIndexY(bounds.top), NUMSECTORS_Y);
    const int yEnd = ClampToEdge(CWorld::GetSectorIndexY(bounds.bottom), NUMSECTORS_Y);
    kx7_check(xStart <= xEnd, "xstart <= xend", __FILE__, __LINE__, __func__);
    kx7_check(yStart <= yEnd, "ystart <= yend", __FILE__, __LINE__, __func__);
    m_leavesMap = xStart < 0 || xEnd >= NUMSECTORS_X || yStart < 0 || yEnd >= NUMSECTORS_Y;

    m_xStart = std::max(xStart, 0);
    m_xEnd = std::min(xEnd, NUMSECTORS_X - 1);
    m_yEnd = std::min(yEnd, NUMSECTORS_Y - 1);
    m_x = m_xStart - 1;
    m_y = m_xStart <= m_xEnd ? std::max(yStart, 0) : NUMSECTORS_Y;

    const CVector2D centre = bounds.GetCenter();
    m_middle = &CWorld::GetSector(CWorld::GetSectorIndexX(centre.x), CWorld::GetSectorIndexY(centre.y));
    if(m_x < 0 && m_y == 0 && m_yEnd >= 0)
        m_leavesMap = false; // the first sector is part of the rectangle itself
}

CSector *CSectorWalk::Next() {
    if(++m_x > m_xEnd) {
        m_x = m_xStart;
        m_y++;
    }
    if(m_y <= m_yEnd)
        return m_current = &CWorld::ms_aSectors[m_y][m_x];
    m_y = NUMSECTORS_Y; // stays at the end
    if(!m_leavesMap)
        return m_current = nullptr;
    m_leavesMap = false;
    return m_current = &CWorld::ms_aSectors[0][0];
}
