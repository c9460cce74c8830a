// While a scene plays or a mission begins, nobody harms the player and he does nothing by himself.
#include "control/replay/Replay.h"
#include "core/events/Fire.h"
#include "core/input/Pad.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "peds/objectives/ObjectiveSet.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"
#include "weapons/shots/Explosion.h"
#include "weapons/shots/ProjectileInfo.h"

static const float SAFE_RADIUS = 4000.0f; // m: the whole city

void CPlayerInfo::CancelPlayerEnteringCars(CVehicle *vehicle) {
    if(!m_pPed)
        return;
    const bool isEntering = m_pPed->IsGettingIn();
    if(isEntering && (!vehicle || vehicle == m_pPed->m_pMyVehicle))
        m_pPed->QuitEnteringCar();
    if(ENTER_CAR_OBJECTIVES.Has(m_pPed->m_nObjective) && (!vehicle || vehicle == m_pPed->m_carInObjective))
        m_pPed->ClearObjective();
}

static void SetProof(CPlayerPed &ped, bool isSafe) {
    ped.bExplosionProof = ped.bBulletProof = ped.bFireProof = ped.bCollisionProof = ped.bMeleeProof =
        ped.bOnlyDamagedByPlayer = isSafe;
    ped.m_bCanBeDamaged = !isSafe;
    ped.m_pWanted->m_bIgnoredByEveryone = isSafe;
}

void CPlayerInfo::MakePlayerSafe(bool isSafe) {
    if(m_pPed)
        SetProof(*m_pPed, isSafe);
    CWorld::SetAllCarsCanBeDamaged(!isSafe);
    CPad *pad = CPad::GetPad(0);
    if(!isSafe) {
        pad->SetEnabled(PLAYERCONTROL_PLAYERINFO);
        CReplay::EnableReplays();
        return;
    }
    pad->SetDisabled(PLAYERCONTROL_PLAYERINFO);
    pad->StopShaking(0);
    CWorld::StopAllLawEnforcersInTheirTracks();
    if(m_pPed)
        m_pPed->ClearAdrenaline();
    CancelPlayerEnteringCars(nullptr);
    const CVector centre = GetPos();
    gFireManager.ExtinguishPoint(centre, SAFE_RADIUS);
    CExplosion::RemoveAllExplosionsInArea(centre, SAFE_RADIUS);
    CProjectileInfo::RemoveAllProjectiles();
    CWorld::ExtinguishAllCarFiresInArea(centre, SAFE_RADIUS);
    CReplay::DisableReplays();
}
