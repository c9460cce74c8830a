#pragma once

// How the world's own queries go through a sector.

#include "core/world/World.h"
#include "entities/Entity.h"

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

} // namespace world
