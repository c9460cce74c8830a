// What the dead leave behind.
#include "control/places/Pickups.h"
#include "core/game/GameInfo.h"
#include "core/math/General.h"
#include "core/math/Random.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "peds/body/Ped.h"

#include <algorithm>
#include <cmath>

// In the water it all sinks.
void CPed::CreateDeadPedMoney() {
    const uint16_t NOTHING = 9;
    const bool isOfMission = m_nCreatedBy == PED_CREATED_BY_MISSION && !bMoneySetByScript;
    const bool hasNone = (m_nPedType >= PEDTYPE_PLAYER2 && m_nPedType <= PEDTYPE_PLAYER4) || m_nPedType == PEDTYPE_COP;
    if(!CGameInfo::nastyGame || hasNone || isOfMission || bIsInWater || m_nPedMoney <= NOTHING)
        return;
    CPickups::CreateSomeMoney(GetPosition(), m_nPedMoney);
    m_nPedMoney = 0;
}

void CPed::CreateDeadPedWeaponPickups() {
    if(bIsInWater)
        return;
    for(const CWeapon &weapon : m_weapons) {
        const eWeaponType type = weapon.m_eWeaponType;
        if(type == WEAPONTYPE_UNARMED || type == WEAPONTYPE_DETONATOR ||
           (weapon.m_nAmmoTotal <= 0 && !weapon.IsTypeMelee()))
            continue;
        const uint32_t ammo =
            std::min(static_cast<uint32_t>(std::max(weapon.m_nAmmoTotal, 0)), CPickups::GetStreetAmmo(type) / 2);
        CVector place = GetPosition();
        CreateDeadPedPickupCoors(place.x, place.y, place.z);
        place.z += 0.3f;
        if(!CPickups::TryToMerge_WeaponType(place, type, PICKUP_ONCE_TIMEOUT, ammo))
            CPickups::GenerateNewOne_WeaponType(place, type, PICKUP_ONCE_TIMEOUT, ammo);
    }
    ClearWeapons();
}

void CPed::CreateDeadPedPickupCoors(float &x, float &y, float &z) {
    const int TRIES = 32, CAREFUL_TRIES = 16;
    const float REACH = 1.5f; // m
    const CVector above = GetPosition() + CVector(0.0f, 0.0f, 0.3f);
    for(int i = 0; i < TRIES; i++) {
        const float angle = static_cast<float>(myrand() & 255) * TWOPI / 256.0f;
        const CVector way(std::sin(angle), std::cos(angle), 0.0f);
        CVector place = GetPosition() + way * REACH;
        bool found = false;
        place.z = CWorld::FindGroundZFor3DCoord(place.x, place.y, place.z, &found) + 0.5f;
        if(!found)
            continue;
        const bool isCareful = i < CAREFUL_TRIES;
        if(isCareful &&
           ((place - FindPlayerCoors()).Magnitude() <= 2.0f || CPickups::TestForPickupsInBubble(place, 1.3f)))
            continue;
        if(!CWorld::GetIsLineOfSightClear(above, place + way * 0.4f, BUILDINGS))
            continue;
        if(isCareful &&
           CWorld::TestSphereAgainstWorld(place + CVector(0.0f, 0.0f, 0.9f), 1.2f, nullptr, VEHICLES | OBJECTS))
            continue;
        x = place.x;
        y = place.y;
        z = place.z;
        return;
    }
    x = GetPosition().x;
    y = GetPosition().y;
    z = GetPosition().z + 0.4f;
}
