#pragma once

#include "core/world/World.h"
#include "peds/body/Ped.h"

// What streaming asks of modules that are not there yet. Each call stands at its place already; its body joins the
// module named beside it when that lands.
namespace StreamingNeighbours {

inline void EmptyReplayBuffer() {} // CReplay::EmptyReplayBuffer
inline void RemovePed(CPed *ped) { // CTheScripts::RemoveThisPed, which also takes him out of his vehicle
    if(ped->m_bInVehicle)
        return;
    CWorld::Remove(ped);
    CWorld::RemoveReferencesToDeletedObject(ped);
    delete ped;
}

} // namespace StreamingNeighbours
