#include "weapons/Aim.h"

#include "animation/AnimManager.h"
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"
#include "weapons/Weapon.h"
#include "weapons/WeaponInfo.h"
#include "weapons/shots/Round.h"

#include <cmath>

CEntity *FindTarget(const CPed &ped) {
    if(ped.m_pPointGunAt)
        return ped.m_pPointGunAt;
    return ped.IsPlayer() ? nullptr : ped.m_pSeekTarget;
}

CVector GetHeadOfSeated(const CPed &ped) {
    const float HEIGHT = 0.65f; // m, above the seat
    return ped.GetPosition() + (ped.m_pMyVehicle ? ped.m_pMyVehicle->GetUp() : ped.GetUp()) * HEIGHT;
}

CVector GetAimPoint(CEntity &target) {
    if(!target.IsPed())
        return target.GetBoundCentre();
    if(static_cast<CPed &>(target).m_bInVehicle)
        return GetHeadOfSeated(static_cast<CPed &>(target));
    CVector middle;
    static_cast<CPed &>(target).m_pedIK.GetComponentPosition(middle, PED_NODE_MID);
    return middle;
}

// ---------------------------------------------------------------- on foot, and fixed guns

// What the crosshair covers, seen from the camera; the shot itself comes from the muzzle.
static CVector FindPointUnderCrosshair(CEntity *player, const CVector &muzzle, float range) {
    CRound look = { player, WEAPONTYPE_UNARMED, 0.0f, muzzle, muzzle };
    TheCamera.Find3rdPersonCamTargetVector(range, muzzle, look.start, look.end);
    const CHit hit = CWeapon::ProcessLineOfSight(look);
    return hit.entity ? hit.point.point : look.end;
}

CAim TakeAim(CEntity *shooter, const CVector &muzzle, const CWeaponInfo &info) {
    const bool isPlayer = shooter == FindPlayerPed();
    CEntity *target = shooter->IsPed() ? FindTarget(*static_cast<CPed *>(shooter)) : nullptr;
    if(target)
        return { muzzle, GetAimPoint(*target) };
    if(isPlayer && TheCamera.GetActiveCam().Using3rdPersonMouseCam())
        return { muzzle, FindPointUnderCrosshair(shooter, muzzle, info.m_fRange) };

    CAim aim = { muzzle, muzzle + shooter->GetForward() * info.m_fRange };
    if(!isPlayer || !(info.m_nFlags & WEAPONFLAG_CAN_AIM))
        CWeapon::DoDoomAiming(shooter, &aim.start, &aim.point);
    return aim;
}

float GetSpread(const CEntity *shooter, const CWeaponInfo &info) {
    if(!shooter->IsPed())
        return 0.0f;
    const bool isAutomatic =
        info.m_nWeaponSlot >= WEAPON_SLOT_MACHINE_PISTOL && info.m_nWeaponSlot <= WEAPON_SLOT_HEAVY;
    const bool hasBothHands = info.m_nWeaponSlot >= WEAPON_SLOT_SHOTGUN;
    // The square tells a constable, who misses three times in four at ten metres, from a soldier and the player, who
    // hardly do: whoever two constables shoot at has the time to run. Long guns are to be feared more than pistols.
    const float WORST = hasBothHands ? 0.45f : 0.75f;
    const CPed &ped = *static_cast<const CPed *>(shooter);
    const float miss = 1.0f - static_cast<float>(ped.m_wepAccuracy) / 100.0f;
    // Police fires to stop him, and its bursts scatter: else two of the special police would kill him within a second.
    const bool isPolice = ped.m_nPedType == PEDTYPE_COP;
    const float kick = !isAutomatic ? 0.0f : isPolice ? 0.02f + 0.3f * miss : 0.02f;
    // Who runs is hit half as often, and worth trying to get away.
    const float BEHIND_RUNNER = 0.015f; // for each m/s
    const CEntity *target = isPolice ? FindTarget(ped) : nullptr;
    const float pace = target && target->IsPed()
                           ? static_cast<const CPed *>(target)->m_vecMoveSpeed.Magnitude2D() * STEPS_PER_SECOND
                           : 0.0f;
    return WORST * miss * miss + kick + BEHIND_RUNNER * pace;
}

CVector FindEndOfShot(const CAim &aim, float spread, float range) {
    CVector way = aim.point - aim.start;
    const float distance = way.Magnitude();
    if(spread > 0.0f) {
        CVector right = CrossProduct(way, CVector(0.0f, 0.0f, 1.0f));
        right.Normalise();
        CVector up = CrossProduct(right, way);
        up.Normalise();
        const float angle = CGeneral::GetRandomNumberInRange(0.0f, TWOPI);
        // The root spreads the points evenly over the disc.
        const float miss = distance * spread * std::sqrt(CGeneral::Draw());
        way += right * (miss * std::cos(angle)) + up * (miss * std::sin(angle));
    }
    way.Normalise();
    return aim.start + way * range;
}

// ---------------------------------------------------------------- help with aiming

namespace {

// The nearest of those who answer `sees`, which gives the distance or a negative number.
struct Nearest {
    CEntity *entity = nullptr;
    float distance = 1.0e6f;

    void Offer(CEntity *candidate, float d) {
        if(d < 0.0f || d >= distance)
            return;
        distance = d;
        entity = candidate;
    }
};

bool IsInSight(const CVector &from, CEntity *target, const CEntity *shooter) {
    return CWorld::GetIsLineOfSightClear(from, GetAimPoint(*target), BUILDINGS,
                                         { .ignore = shooter, .seeThrough = true });
}

} // namespace

void CWeapon::DoDoomAiming(CEntity *shooter, CVector *start, CVector *end) {
    DoTankDoomAiming(shooter, nullptr, start, end);
}

void CWeapon::DoTankDoomAiming(CEntity *shooter, CEntity *driver, CVector *start, CVector *end) {
    const CVector way = *end - *start;
    const float range = way.Magnitude2D();
    if(range < 1.0f)
        return;
    // Its distance along the line, when the line passes it near enough on the map and it is not too steep above it.
    const auto distanceTo = [&](CEntity *entity) {
        const CVector offset = entity->GetPosition() - *start;
        const float ahead = (offset.x * way.x + offset.y * way.y) / range;
        const float aside = std::abs(offset.x * way.y - offset.y * way.x) / range;
        const bool isAhead = ahead > 1.0f && ahead < range && aside < 0.5f + entity->GetBoundRadius() * 0.5f;
        return isAhead && std::abs(offset.z) < ahead * 0.5f ? ahead : -1.0f;
    };
    Nearest nearest;
    for(CPed *ped : *CPools::ms_pPedPool) {
        if(ped != shooter && ped != driver && !ped->m_bInVehicle && !ped->IsDyingOrDead())
            nearest.Offer(ped, distanceTo(ped));
    }
    for(CVehicle *vehicle : *CPools::ms_pVehiclePool) {
        if(vehicle != shooter && vehicle->m_entityStatus != STATUS_WRECKED)
            nearest.Offer(vehicle, distanceTo(vehicle));
    }
    if(nearest.entity && IsInSight(*start, nearest.entity, shooter))
        end->z = start->z + (GetAimPoint(*nearest.entity).z - start->z) * range / nearest.distance;
}

// ---------------------------------------------------------------- from vehicles

CAim CWeapon::DoDriveByAutoAiming(CVehicle *vehicle, bool right, float range) {
    const CVector out = vehicle->GetRight() * (right ? 1.0f : -1.0f);
    const CVector seat = vehicle->pDriver ? vehicle->pDriver->GetPosition() : vehicle->GetPosition();
    const float toWindow = vehicle->IsCar() ? 0.9f + (right ? 0.4f : 0.0f) : 0.4f; // m; drivers sit on the left
    const CVector window = seat + out * toWindow + vehicle->GetUp() * 0.5f;

    Nearest nearest;
    for(CPed *ped : *CPools::ms_pPedPool) {
        if(ped->m_pMyVehicle == vehicle || ped->m_bInVehicle || ped->IsDyingOrDead())
            continue;
        const CVector offset = ped->GetPosition() - window;
        const float distance = offset.Magnitude(), along = std::abs(DotProduct(offset, vehicle->GetForward()));
        if(DotProduct(offset, out) > 0.0f && distance < range && along < 2.0f + 0.5f * distance &&
           distance < nearest.distance && IsInSight(window, ped, vehicle))
            nearest.Offer(ped, distance);
    }
    return { window, nearest.entity ? GetAimPoint(*nearest.entity) : window + out * range };
}
