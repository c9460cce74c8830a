#pragma once

// How the world's own code goes through its sectors.

#include "core/world/World.h"
#include "entities/Entity.h"

#include <algorithm>

namespace world {

inline constexpr struct {
    eKinds kind;
    eSectorList list; // the overlap list follows
} mainLists[] = {
    { BUILDINGS, SECTORLIST_BUILDINGS }, { VEHICLES, SECTORLIST_VEHICLES }, { PEDS, SECTORLIST_PEDS },
    { OBJECTS, SECTORLIST_OBJECTS },     { DUMMIES, SECTORLIST_DUMMIES },
};

inline eKinds ToKinds(bool buildings, bool vehicles, bool peds, bool objects, bool dummies) {
    return (buildings ? BUILDINGS : NOTHING) | (vehicles ? VEHICLES : NOTHING) | (peds ? PEDS : NOTHING) |
           (objects ? OBJECTS : NOTHING) | (dummies ? DUMMIES : NOTHING);
}

inline void Mark(CEntity *entity) { entity->m_scanCode = CWorld::ms_nCurrentScanCode; }
inline bool IsMarked(const CEntity *entity) { return entity->m_scanCode == CWorld::ms_nCurrentScanCode; }

// Calls visit(entity, kind) for everything of these kinds in a sector that the query has not met yet, until it answers
// true; the result is whether it did.
template <class Visit>
bool VisitSector(const CSector &sector, eKinds kinds, Visit visit) {
    for(const auto &[kind, list] : mainLists) {
        if(!Has(kinds, kind))
            continue;
        for(int i = 0; i < 2; i++)
            for(const CPtrNode *node = sector.m_lists[list + i].first; node; node = node->next) {
                CEntity *entity = static_cast<CEntity *>(node->item);
                if(!IsMarked(entity) && visit(entity, kind))
                    return true;
            }
    }
    return false;
}

// The same in all sectors from `min` to `max` that lie on the map.
template <class Visit>
bool VisitSectors(const CVector2D &min, const CVector2D &max, eKinds kinds, Visit visit) {
    const int xEnd = std::min(CWorld::GetSectorIndexX(max.x), NUMSECTORS_X - 1);
    const int yEnd = std::min(CWorld::GetSectorIndexY(max.y), NUMSECTORS_Y - 1);
    for(int y = std::max(CWorld::GetSectorIndexY(min.y), 0); y <= yEnd; y++)
        for(int x = std::max(CWorld::GetSectorIndexX(min.x), 0); x <= xEnd; x++)
            if(VisitSector(CWorld::ms_aSectors[y][x], kinds, visit))
                return true;
    return false;
}

template <class Act>
void ForEachSector(Act act) {
    for(CSector(&row)[NUMSECTORS_X] : CWorld::ms_aSectors)
        for(CSector &sector : row)
            act(sector);
}

} // namespace world
