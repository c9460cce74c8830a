#include "entities/Dummy.h"

#include "core/world/SectorBoxes.h"
#include "core/world/World.h"

void CDummy::Add() {
    CSectorWalk walk(GetBoundRect());
    while(CSector *sector = walk.Next())
        m_entryInfoList.Enter(sector->m_lists[walk.IsMiddle() ? SECTORLIST_DUMMIES : SECTORLIST_DUMMIES_OVERLAP],
                              sector, this);
    CSectorBoxes::Forget(*this);
}

void CDummy::Remove() {
    CSectorBoxes::Forget(*this);
    m_entryInfoList.LeaveAll();
}
