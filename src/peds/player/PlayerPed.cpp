#include "peds/player/PlayerPed.h"

#include "animation/AnimManager.h"
#include "animation/RpAnimBlend.h"
#include "core/camera/Camera.h"
#include "core/debug/VarConsole.h"
#include "core/events/Fire.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "modelinfo/ModelIndices.h"
#include "peds/kinds/PedStats.h"
#include "renderer/effects/MBlur.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <array>

bool CPlayerPed::bDontAllowWeaponChange;
bool CPlayerPed::bDebugPlayerInfo;

static const float MOST_SPRINT_ENERGY = 1000.0f;

// ---------------------------------------------------------------- life

CPlayerPed::CPlayerPed() : CPed(PEDTYPE_PLAYER1) {
    CPed::SetModelIndex(MODEL_PLAYER);
    SetInitialState();
    m_pWanted->Initialise();
    idleAnimBlockIndex = CAnimManager::GetAnimationBlockIndex("playidles");
}

CPlayerPed::~CPlayerPed() = default;

void CPlayerPed::SetInitialState() {
    m_nDrunkenness = m_nDrunkCountdown = 0;
    m_bFadeDrunkenness = false;
    CMBlur::ClearDrunkBlur();
    m_bAdrenalineActive = false;
    m_nAdrenalineEndTime = 0;
    CTimer::ms_fTimeScale = 1.0f;

    SetReference(m_pSeekTarget, nullptr);
    m_vecSeekPos = ZERO_VECTOR;
    m_nObjective = m_nPrevObjective = OBJECTIVE_NONE;
    m_fleeFrom = CVector2D(0.0f, 0.0f);
    SetReference(m_fleeFromEnt, nullptr);
    m_fleeTimer = 0;

    bRespondsToCollision = true;
    ClearAimFlag();
    ClearLookFlag();
    bIsPointingGunAt = false;
    bDrawInVehicle = true;
    bKnockedUpIntoAir = false;
    SetReference(m_pPointGunAt, nullptr);
    if(m_pFire)
        m_pFire->Extinguish();
    if(m_rwObject)
        RpAnimBlendClumpRemoveAllAssociations(GetClump());
    m_pVehicleAnim = nullptr;
    bIsInTheAir = bIsLanding = false; // the motions that would have ended it are gone
    SetPedState(PED_NONE);            // alive again
    SetPedState(PED_IDLE);
    m_nLastPedState = PED_NONE;
    SetMoveState(PEDMOVE_STILL);
    m_animGroup = ANIMGROUP_PLAYER;

    m_fMoveSpeed = 0.0f;
    m_storedWeapon = WEAPONTYPE_NONE; // from before a drive or a call that never ended
    m_nSelectedWepSlot = 0;
    m_nEvadeFrames = 0;
    SetReference(m_pEvadingFrom, nullptr);
    m_bCanBeDamaged = true;
    m_fMoveAngleToCamera = 0.0f;
    if(m_pedStats)
        m_pedStats->temper = 50;
    SetReference(m_attachedTo, nullptr);
    m_attachWepAmmo = 0;
    SetRealMoveAnim();
}

void CPlayerPed::SetupPlayerPed(int slot) {
    CPlayerPed *player = new CPlayerPed;
    if(!player)
        return;
    SetReference(CWorld::Players[slot].m_pPed, player);
    player->SetHeading(0.0f);
    CWorld::Add(player);
    player->m_wepAccuracy = 100;
    VarConsole.Add("Debug PlayerPed", &bDebugPlayerInfo, true);
    VarConsole.Add("Tweak Vehicle Handling", &CVehicle::m_bDisplayHandlingInfo, true);
}

void CPlayerPed::DeactivatePlayerPed(int slot) { CWorld::Remove(CWorld::Players[slot].m_pPed); }
void CPlayerPed::ReactivatePlayerPed(int slot) { CWorld::Add(CWorld::Players[slot].m_pPed); }

CPlayerInfo *CPlayerPed::GetPlayerInfoForThisPlayerPed() {
    return CWorld::Players[0].m_pPed == this ? &CWorld::Players[0] : nullptr;
}

CPad *GetPadFromPlayer(CPlayerPed *) { return CPad::GetPad(0); }

// ---------------------------------------------------------------- breath, adrenaline, temper

void CPlayerPed::UseSprintEnergy() {
    const float PRACTICE = 500.0f, GAIN = 10.0f; // time steps, and what they bring
    const bool isTireless = FindPlayerInfo().m_bInfiniteSprint || m_bAdrenalineActive;
    if(m_fSprintEnergy > LEAST_SPRINT_ENERGY && !isTireless) {
        m_fSprintEnergy -= CTimer::ms_fTimeStep;
        m_fSprintTime += CTimer::ms_fTimeStep;
    }
    if(m_fSprintTime < PRACTICE)
        return;
    m_fSprintTime = 0.0f;
    if(m_fMaxSprintEnergy < MOST_SPRINT_ENERGY)
        m_fMaxSprintEnergy += GAIN;
}

void CPlayerPed::RestoreSprintEnergy(float amount) {
    if(m_fSprintEnergy < m_fMaxSprintEnergy)
        m_fSprintEnergy += amount * CTimer::ms_fTimeStep * 0.5f;
}

void CPlayerPed::ClearAdrenaline() {
    if(!m_bAdrenalineActive || m_nAdrenalineEndTime == 0)
        return;
    m_nAdrenalineEndTime = 0;
    CTimer::ms_fTimeScale = 1.0f;
}

void CPlayerPed::AnnoyPlayerPed(bool annoyedByPassingEntity) {
    if(!m_pedStats)
        return;
    int8_t &temper = m_pedStats->temper;
    if(temper <= 51 || (annoyedByPassingEntity && temper <= 54))
        temper++;
    else if(annoyedByPassingEntity)
        temper = 46;
}

void CPlayerPed::DoStuffToGoOnFire() {
    if(m_nPedState == PED_SNIPER_MODE)
        TheCamera.ClearPlayerWeaponMode();
}

void CPlayerPed::MakeObjectTargettable(int handle) {
    int32_t *free = std::ranges::find_if(m_nTargettableObjects, [](int32_t h) { return !CPools::GetObject(h); });
    if(free != std::end(m_nTargettableObjects))
        *free = handle;
}
