#pragma once

#include "core/pools/Pools.h"
#include "peds/body/Ped.h"

// All but the player, who is kept from test to test.
inline void RemovePeople() {
    for(CPed *ped : *CPools::ms_pPedPool)
        if(!ped->IsPlayer())
            delete ped;
}
