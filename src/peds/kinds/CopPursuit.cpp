// After the player: who takes part, and what happens when they have him.

#include "animation/AnimManager.h"
#include "core/player/PlayerInfo.h"
#include "peds/body/PedAnims.h"
#include "peds/body/PedSpeech.h"
#include "peds/kinds/CopPed.h"
#include "peds/objectives/ObjectiveSteps.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

// ---------------------------------------------------------------- the chase

void CCopPed::SetPursuit(bool force) {
    CPlayerPed *player = FindPlayerPed();
    if(!player || !HasPassed(m_nPursuitResumeTime) || m_bIsInPursuit || !IsPedInControl())
        return;
    CWanted &wanted = *player->m_pWanted;
    if(!force && wanted.m_nCopsInPursuit >= wanted.m_nMaxCopsInPursuit)
        return;
    CCopPed **const end = wanted.m_apCopsInPursuit + std::min<int>(wanted.m_nMaxCopsInPursuit, MAX_COPS_IN_PURSUIT);
    CCopPed **const slot = std::find(wanted.m_apCopsInPursuit, end, nullptr);
    if(slot == end)
        return;
    *slot = this;
    wanted.m_nCopsInPursuit++;
    m_bIsInPursuit = true;
    ClearObjective();
    m_nPrevObjective = OBJECTIVE_NONE;
    SetObjective(OBJECTIVE_KILL_CHAR_ON_FOOT, player);
    SetObjectiveTimer(0);
    bRunToTarget = true;
    bDuckAndCover = true;
    bStayInPlace = m_bVanishWhenUnseen = false;
}

static void LeaveList(CWanted &wanted, CCopPed *cop) {
    CCopPed **const begin = wanted.m_apCopsInPursuit, **const end = begin + MAX_COPS_IN_PURSUIT;
    CCopPed **const packed = std::remove(begin, end, cop);
    wanted.m_nCopsInPursuit =
        static_cast<uint8_t>(std::max(wanted.m_nCopsInPursuit - static_cast<int>(end - packed), 0));
    std::fill(packed, end, nullptr);
}

void CCopPed::ClearPursuit() {
    const float NEAR = 5.0f; // m
    CPlayerPed *player = FindPlayerPed();
    if(!m_bIsInPursuit || !player)
        return;
    m_bIsInPursuit = false;
    LeaveList(*player->m_pWanted, this);
    m_nPrevObjective = OBJECTIVE_NONE;
    m_nLastPedState = PED_NONE;
    bRunToTarget = bStayInPlace = bDuckAndCover = false;
    m_bVanishWhenUnseen = m_bZoneDisabled = false;
    ClearObjective();
    if(!IsPedInControl())
        return;
    if(m_pMyVehicle && player->m_pWanted->m_nWantedLevel == 0)
        SetObjective(OBJECTIVE_ENTER_CAR_AS_DRIVER, m_pMyVehicle);
    else if(m_pMyVehicle && (m_pMyVehicle->GetPosition() - GetPosition()).Magnitude() < NEAR) {
        m_nLastPedState = PED_IDLE;
        SetSeek(m_pMyVehicle, 2.5f);
    } else {
        m_nLastPedState = PED_WANDER_PATH;
        SetFindPathAndFlee(CVector2D(player->GetPosition()), 10000, true);
    }
}

// ---------------------------------------------------------------- the arrest

static void DisableVehicle(CVehicle &vehicle) {
    vehicle.m_gettingInFlags = vehicle.m_gettingOutFlags = 0;
    vehicle.bIsHandbrakeOn = true;
    vehicle.m_entityStatus = STATUS_PLAYER_DISABLED;
}

void CCopPed::SetArrestPlayer(CPed *ped) {
    if(!IsPedInControl() || !ped || !ped->IsPlayer())
        return;
    CPlayerPed &player = static_cast<CPlayerPed &>(*ped);
    player.Say(SPEECH_IS_ARRESTED);
    Say(SPEECH_ARRESTS);
    const auto hold = [&] {
        player.m_bCanBeDamaged = false;
        SetReference(player.m_pArrestingCop, this);
    };
    switch(player.m_nPedState) {
    case PED_CARJACK:
    case PED_ENTER_CAR:
        if(HasPassed(player.m_nPedStateTimer))
            return; // he has got hold of the door
        player.bWillKillCarJacker = true;
        hold();
        break;
    case PED_DIE:
    case PED_DEAD:
    case PED_ARRESTED: break;
    default:
        player.m_nLastPedState = player.m_nPedState;
        player.SetPedState(PED_ARRESTED);
        hold();
    }

    SetPedState(PED_ARREST_PLAYER);
    m_nObjective = m_nPrevObjective = OBJECTIVE_NONE;
    bIsPointingGunAt = false;
    SetReference(m_pSeekTarget, &player);
    SetCurrentWeapon(WEAPONTYPE_COLT45);
    if(player.m_bInVehicle && player.m_pMyVehicle)
        DisableVehicle(*player.m_pMyVehicle);
}

// He holds him at gunpoint until somebody takes him away.
void CCopPed::ArrestPlayer() {
    m_pVehicleAnim = nullptr;
    CPed *player = As<CPed>(m_pSeekTarget);
    if(player && player->CanSetPedState())
        player->SetPedState(PED_ARRESTED);
    const ePedState state = player ? player->m_nPedState : PED_NONE;
    const bool isHeld = state == PED_DIE || state == PED_DEAD || state == PED_CARJACK || state == PED_ENTER_CAR ||
                        state == PED_ARRESTED;
    if(!isHeld) {
        SetPedState(PED_NONE);
        if(m_bIsInPursuit)
            ClearPursuit();
        else
            WanderOff(*this);
        return;
    }
    if(player->m_bInVehicle && player->m_pMyVehicle && player->m_pMyVehicle == m_pMyVehicle)
        player->LineUpPedWithCar(LINE_UP_TO_CAR_2);
    const CAnimBlendAssociation *anim = GetAnim(*this, ANIM_ARRESTGUN);
    if(!anim || anim->blendDelta < 0.0f)
        BlendAnim(*this, ANIM_ARRESTGUN, 4.0f);
    CVector chest;
    player->m_pedIK.GetComponentPosition(chest, PED_NODE_MID);
    const CVector way = chest - GetPosition();
    m_fRotationCur = m_fRotationDest = way.Heading();
    SetHeading(m_fRotationCur);
}
