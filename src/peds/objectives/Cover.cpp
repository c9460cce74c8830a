// Ducking, and taking cover behind cars and street furniture.

#include "animation/AnimBlendAssociation.h"
#include "animation/AnimManager.h"
#include "animation/RpAnimBlend.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "peds/objectives/KillTactics.h"
#include "vehicles/base/Vehicle.h"
#include "weapons/WeaponInfo.h"
#include "weapons/WeaponTraits.h"

#include <algorithm>
#include <array>

// ---------------------------------------------------------------- weapons for it

bool CPed::SelectGunIfArmed() {
    for(int slot = 0; slot < NUM_WEAPON_SLOTS; slot++) {
        if(m_weapons[slot].m_nAmmoTotal >= 1 && GetWeaponTraits(m_weapons[slot]).isDrawnInDanger) {
            SetCurrentWeapon(slot);
            return true;
        }
    }
    SetCurrentWeapon(WEAPONTYPE_UNARMED);
    return false;
}

void CPed::SetWeaponLockOnTarget(CEntity *target) { SetReference(m_pPointGunAt, target); }

// ---------------------------------------------------------------- ducking

void CPed::SetDuck(uint32_t ms, bool force) {
    const uint32_t end = Now() + ms;
    if(bIsDucking || (!force && !HasPassed(m_duckTimer))) {
        if(force)
            m_duckTimer = std::max(m_duckTimer, end);
        return;
    }
    rw::Clump *clump = GetClump();
    if(bCrouchWhileFiring) {
        CAnimBlendAssociation *crouch = CAnimManager::BlendAnimation(clump, ANIMGROUP_MAN, ANIM_WEAPON_CROUCH, 4.0f);
        if(crouch)
            crouch->flags &= ~ASSOC_FADE_OUT_WHEN_DONE;
    } else {
        const CAnimBlendAssociation *down = RpAnimBlendClumpGetAssociation(clump, ANIM_DUCK_DOWN);
        if(!down || down->blendDelta < 0.0f)
            CAnimManager::BlendAnimation(clump, ANIMGROUP_MAN, ANIM_DUCK_DOWN, 4.0f);
    }
    bIsDucking = true;
    m_duckTimer = end;
}

void CPed::ClearDuck(bool clearTimer) {
    for(const AnimationId anim : { ANIM_DUCK_DOWN, ANIM_DUCK_LOW, ANIM_WEAPON_CROUCH })
        if(CAnimBlendAssociation *pose = RpAnimBlendClumpGetAssociation(GetClump(), anim)) {
            pose->flags |= ASSOC_DELETE_FADED_OUT;
            pose->blendDelta = -4.0f;
            break;
        }
    bIsDucking = false;
    if(clearTimer)
        m_duckTimer = 0;
}

void CPed::Duck() {
    if(HasPassed(m_duckTimer)) {
        ClearDuck();
        return;
    }
    if(!bCrouchWhileFiring || !bIsDucking)
        return;
    const uint32_t flags = GetWeapon().GetInfo()->m_nFlags;
    const auto plays = [this](AnimationId anim) { return RpAnimBlendClumpGetAssociation(GetClump(), anim) != nullptr; };
    const bool isDown = plays(ANIM_WEAPON_CROUCH) || ((flags & WEAPONFLAG_CROUCH_FIRE) && plays(ANIM_ATTACK_2)) ||
                        ((flags & WEAPONFLAG_RELOAD_ANIM) && plays(ANIM_ATTACK_EXTRA_2));
    if(isDown)
        return;
    bIsDucking = false;
    if(IsPlayer())
        bCrouchWhileFiring = false;
}

// ---------------------------------------------------------------- cover

// Asked of those who are there, so that nobody who died behind it keeps the place for ever.
static int CountPedsBehind(const CVehicle &vehicle, const CPed &except) {
    int count = 0;
    for(const CPed *ped : *CPools::ms_pPedPool) {
        if(ped != &except && ped->m_pCoverVehicle == &vehicle && !ped->IsDyingOrDead() &&
           (ped->bStayInPlace || ped->bMovingToCover))
            count++;
    }
    return count;
}

static void UpdateCount(CEntity *cover, const CPed &except) {
    if(!cover || !cover->IsVehicle())
        return;
    CVehicle &vehicle = *static_cast<CVehicle *>(cover);
    vehicle.m_numPedsUsingAsCover = static_cast<uint8_t>(CountPedsBehind(vehicle, except));
}

static void LeaveCover(CPed &ped) {
    const float QUICK = 10.0f; // degrees in a time step
    ped.bStayInPlace = false;
    ped.bMovingToCover = false;
    ped.bCrouchWhileFiring = false;
    if(ped.bIsDucking)
        ped.ClearDuck(true);
    ped.m_fHeadingRate = QUICK;
    ped.m_duckAndCoverTimer = In(DrawMs(20000, 10000));
    UpdateCount(ped.m_pCoverVehicle, ped);
    SetReference(ped.m_pCoverVehicle, nullptr);
}

static void RunToCover(CPed &ped, const CVector &place) {
    const float QUICK = 15.0f;  // degrees in a time step
    const int COMMITMENT = 500; // ms
    ped.SetSeek(place, 1.0f);
    ped.m_fHeadingRate = QUICK;
    ped.ClearPointGunAt();
    ped.bRunToTarget = true;
    ped.bMovingToCover = true;
    ped.m_leaveCarTimer = In(COMMITMENT);
}

// Street furniture near the player, one man each.
static bool FindCoverPoint(CPed &ped, CVector &place) {
    if(!ped.m_pedInObjective->IsPlayer())
        return false;
    CPlayerPed &player = *static_cast<CPlayerPed *>(ped.m_pedInObjective);
    const auto findPointOf = [&](const CPed *holder) {
        int i = 0;
        while(i < NUM_COVER_POINTS &&
              (player.m_vecAttackPoints[i] == ZERO_VECTOR || player.m_pPedsAtAttackPoints[i] != holder))
            i++;
        return i;
    };
    int point = findPointOf(&ped);
    if(point == NUM_COVER_POINTS)
        point = findPointOf(nullptr);
    if(point == NUM_COVER_POINTS)
        return false;
    SetReference(player.m_pPedsAtAttackPoints[point], &ped);
    place = player.m_vecAttackPoints[point];
    return true;
}

static CVehicle *FindCoverVehicle(const CPed &ped) {
    const int MAX_PEDS = 2;
    const float RANGE = 15.0f;  // m
    const float STANDS = 0.02f; // m in a time step
    return FindNearestVehicle(ped, RANGE, [&](const CVehicle &vehicle) {
        const bool isTooHigh = vehicle.bIsVan || vehicle.bIsBus || vehicle.bIsBig; // to shoot over it
        return vehicle.IsCar() && !isTooHigh && vehicle.m_vecMoveSpeed.Magnitude() <= STANDS &&
               CountPedsBehind(vehicle, ped) <= MAX_PEDS;
    });
}

// On the side that the enemy does not see.
static CVector FindPlaceBehind(const CPed &ped, const CVehicle &vehicle) {
    const float BESIDE = 1.5f; // m
    const float along[] = { 0.0f, 0.5f, -0.5f };
    const int others = std::min(CountPedsBehind(vehicle, ped), static_cast<int>(std::size(along)) - 1);
    const CVector middle = vehicle.GetPosition() + vehicle.GetForward() * along[others];
    const CVector right = middle + vehicle.GetRight() * BESIDE, left = middle - vehicle.GetRight() * BESIDE;
    const CVector &enemy = ped.m_pedInObjective->GetPosition();
    return (right - enemy).MagnitudeSqr() > (left - enemy).MagnitudeSqr() ? right : left;
}

// False when there is none, or something stands there.
static bool ChooseCover(CPed &ped) {
    const int WAITS = 6000;   // ms
    const float BODY = 0.35f; // m
    CVector place;
    if(FindCoverPoint(ped, place)) {
        if(!ped.bMovingToCover)
            RunToCover(ped, place);
        else if(ped.m_vecSeekPos != place) {
            ped.SetSeek(place, 1.0f); // the enemy has moved
            ped.m_attackTimer = In(WAITS);
        }
        return true;
    }
    CVehicle *vehicle = FindCoverVehicle(ped);
    if(!vehicle)
        return false;
    place = FindPlaceBehind(ped, *vehicle);
    if(CWorld::TestSphereAgainstWorld(place, BODY, &ped, BUILDINGS | VEHICLES | PEDS | OBJECTS))
        return false;
    RunToCover(ped, place);
    SetReference(ped.m_pCoverVehicle, vehicle);
    return true;
}

static void ArriveInCover(CPed &ped) {
    ped.bMovingToCover = false;
    ped.bStayInPlace = true;
    ped.m_vecSeekPos = ZERO_VECTOR;
    ped.SetIdle();
    ped.SetMoveState(PEDMOVE_STILL);
    ped.SetMoveAnim();
    FaceTarget(ped, ped.m_pedInObjective);
    ped.m_leaveCarTimer = In(DrawMs(3000, 3000));
    ped.bCrouchWhileFiring = true;
    ped.SetDuck(DrawMs(2000, 3000), true);
    if(ped.m_pCoverVehicle)
        static_cast<CVehicle *>(ped.m_pCoverVehicle)->m_numPedsUsingAsCover++;
}

bool CPed::DuckAndCover() {
    if(!m_pedInObjective || !HasPassed(m_duckAndCoverTimer))
        return false;
    if(bStayInPlace) {
        if(HasPassed(m_leaveCarTimer))
            LeaveCover(*this);
        else {
            FaceTarget(*this, m_pedInObjective);
            if(!bIsAimingGun)
                SetAimFlag(m_pedInObjective);
        }
        return false;
    }
    if(bIsDucking)
        ClearDuck(true);
    bCrouchWhileFiring = false;
    if(HasPassed(m_leaveCarTimer)) {
        const bool wasMoving = bMovingToCover;
        if(!ChooseCover(*this)) {
            m_duckAndCoverTimer = In(DrawMs(10000, 5000)); // he fights in the open meanwhile
            bMovingToCover = false;
            return wasMoving;
        }
    }
    if(!bMovingToCover)
        return false;
    if(!Seek()) {
        if(m_nMoveState == PEDMOVE_STILL && m_nPedState != PED_SEEK_POS)
            bMovingToCover = false; // something has stopped him
        return bMovingToCover;
    }
    ArriveInCover(*this);
    return false;
}
