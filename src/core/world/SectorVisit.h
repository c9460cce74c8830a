#pragma once

// How the world's own queries go through a sector.

#include "core/world/World.h"
#include "entities/Entity.h"

namespace world {

// Kinds of entities in the order in which every query searches them.
enum Kind { BUILDINGS, VEHICLES, PEDS, OBJECTS, DUMMIES, NUM_KINDS };

struct Kinds {
    bool isWanted[NUM_KINDS];
};

inline const eSectorList mainLists[NUM_KINDS] = { SECTORLIST_BUILDINGS, SECTORLIST_VEHICLES, SECTORLIST_PEDS,
                                                  SECTORLIST_OBJECTS, SECTORLIST_DUMMIES };

inline void Mark(CEntity *entity) { entity->m_scanCode = CWorld::ms_nCurrentScanCode; }
inline bool IsMarked(const CEntity *entity) { return entity->m_scanCode == CWorld::ms_nCurrentScanCode; }

// Calls visit(entity, kind) for everything of the kind in a sector that the query has not met yet, until it answers
// true; the result is whether it did.
template <class Visit>
bool VisitKind(const CSector &sector, Kind kind, Visit &visit) {
    const CPtrList *lists = &sector.m_lists[mainLists[kind]]; // the overlap list follows
    for(int i = 0; i < 2; i++)
        for(const CPtrNode *node = lists[i].first; node; node = node->next) {
            CEntity *entity = static_cast<CEntity *>(node->item);
            if(!IsMarked(entity) && visit(entity, kind))
                return true;
        }
    return false;
}

// The same for all wanted kinds.
template <class Visit>
bool VisitSector(const CSector &sector, const Kinds &kinds, Visit visit) {
    for(int kind = 0; kind < NUM_KINDS; kind++)
        if(kinds.isWanted[kind] && VisitKind(sector, static_cast<Kind>(kind), visit))
            return true;
    return false;
}

} // namespace world
