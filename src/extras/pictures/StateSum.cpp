#include "extras/pictures/StateSum.h"

#include "core/math/Random.h"
#include "core/pools/Pools.h"
#include "objects/Object.h"
#include "peds/body/Ped.h"
#include "vehicles/base/Vehicle.h"

#include <cstring>

static void Add(uint32_t &sum, uint32_t value) { sum = (sum ^ value) * 0x01000193u; }

static void Add(uint32_t &sum, float value) {
    uint32_t bits;
    memcpy(&bits, &value, sizeof(bits));
    Add(sum, bits);
}

static void Add(uint32_t &sum, const CVector &vector) {
    Add(sum, vector.x);
    Add(sum, vector.y);
    Add(sum, vector.z);
}

static float GetHealth(const CPed &ped) { return ped.m_fHealth; }
static float GetHealth(const CVehicle &vehicle) { return vehicle.m_fHealth; }
static float GetHealth(const CObject &) { return 0.0f; }

template <class Pool>
static uint32_t Sum(Pool &pool) {
    uint32_t sum = 0x811C9DC5u;
    for(const auto *entity : pool) {
        Add(sum, static_cast<uint32_t>(pool.GetJustIndex(entity)));
        Add(sum, static_cast<uint32_t>(entity->m_modelIndex));
        Add(sum, entity->GetPosition());
        Add(sum, entity->GetForward());
        Add(sum, entity->m_vecMoveSpeed);
        Add(sum, entity->m_vecTurnSpeed);
        Add(sum, GetHealth(*entity));
    }
    return sum;
}

StateSum StateSum::Get() {
    if(!CPools::ms_pPedPool)
        return {};
    return { GetRandomState(), Sum(*CPools::ms_pPedPool), Sum(*CPools::ms_pVehiclePool), Sum(*CPools::ms_pObjectPool) };
}
