#pragma once

#include "core/pools/Pools.h"
#include "peds/body/Ped.h"

// All but the player, who is kept from test to test.
inline void RemovePeople() {
    for(int i = 0; i < CPools::ms_pPedPool->GetSize(); i++)
        if(CPed *ped = CPools::ms_pPedPool->GetSlot(i); ped && !ped->IsPlayer())
            delete ped;
}
