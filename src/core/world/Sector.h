#pragma once

#include "core/pools/PtrList.h"

// What stands in a sector. The first list of a kind holds those whose middle lies in it, the second those that reach
// in.
enum eSectorList {
    SECTORLIST_BUILDINGS,
    SECTORLIST_BUILDINGS_OVERLAP,
    SECTORLIST_OBJECTS,
    SECTORLIST_OBJECTS_OVERLAP,
    SECTORLIST_VEHICLES,
    SECTORLIST_VEHICLES_OVERLAP,
    SECTORLIST_PEDS,
    SECTORLIST_PEDS_OVERLAP,
    SECTORLIST_DUMMIES,
    SECTORLIST_DUMMIES_OVERLAP,
    NUM_SECTORLISTS
};

class CSector {
public:
    CPtrList m_lists[NUM_SECTORLISTS];
};
