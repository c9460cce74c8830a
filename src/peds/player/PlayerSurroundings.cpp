// The player and those near him: they make room for scenes, and some of them come up to him. And how he passes the time
// when nobody touches the controls.

#include "animation/AnimBlendHierarchy.h"
#include "animation/AnimManager.h"
#include "animation/RpAnimBlend.h"
#include "control/script/Script.h"
#include "control/traffic/CarCtrl.h"
#include "core/camera/Camera.h"
#include "core/game/GameInfo.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "peds/body/PedSpeech.h"
#include "peds/player/PlayerPed.h"
#include "peds/population/Population.h"
#include "vehicles/base/Vehicle.h"

#include <array>

// ---------------------------------------------------------------- out of the way

static void SendAway(CPed &ped, CPlayerPed &player) {
    const int FLEE_TIME = 5000; // ms
    if(!ped.GetIsOnScreen()) {
        ped.FlagToDestroyWhenNextProcessed();
        return;
    }
    if(ped.m_nObjective != OBJECTIVE_NONE) {
        if(ped.IsGettingIn())
            ped.QuitEnteringCar();
        ped.ClearObjective();
        return;
    }
    ped.SetFlee(&player, FLEE_TIME);
    ped.bMoveAlongPathNodes = true;
    ped.m_pNextPathNode = nullptr;
    ped.SetMoveState(PEDMOVE_WALK);
}

static void SendAway(CVehicle &vehicle, const CPlaceable &from) {
    const float CLOSE = 5.0f; // m
    const CVector way = from.GetPosition() - vehicle.GetPosition();
    const bool isAhead = DotProduct(way, vehicle.GetForward()) > 0.0f;
    if(way.Magnitude() > CLOSE)
        vehicle.AutoPilot.Interrupt(TEMPACTION_WAIT, 5000);
    else
        vehicle.AutoPilot.Interrupt(isAhead ? TEMPACTION_REVERSE : TEMPACTION_GOFORWARD, 2000);
    CCarCtrl::PossiblyRemoveVehicle(&vehicle);
}

void CPlayerPed::KeepAreaAroundPlayerClear() {
    BuildPedLists();
    for(CPed *ped : m_nearPeds)
        if(ped && ped->m_nCreatedBy == PED_CREATED_BY_POPULATION && ped->m_nPedState != PED_DRIVING &&
           !ped->IsDyingOrDead())
            SendAway(*ped, *this);

    const int MOST = 6;
    const float RADIUS = 15.0f; // m
    const CEntity &centre = m_bInVehicle && m_pMyVehicle ? static_cast<CEntity &>(*m_pMyVehicle) : *this;
    CEntity *found[MOST];
    int16_t count;
    CWorld::FindObjectsInRange(GetPosition(), RADIUS, true, &count, MOST, found, VEHICLES);
    for(int i = 0; i < count; i++) {
        CVehicle &vehicle = static_cast<CVehicle &>(*found[i]);
        if(vehicle.m_createdBy != VEHICLE_CREATED_BY_MISSION && vehicle.m_entityStatus != STATUS_PLAYER &&
           vehicle.m_entityStatus != STATUS_PLAYER_DISABLED)
            SendAway(vehicle, centre);
    }
}

// ---------------------------------------------------------------- company

static bool StandFaceToFace(const CPlayerPed &player, const CPed &ped) {
    const float NEAR = 3.0f, AHEAD = 0.707f; // m; cosine of 45 degrees
    CVector way = player.GetPosition() - ped.GetPosition();
    const float distance = way.Magnitude();
    way.Normalise();
    return distance < NEAR && DotProduct(way, ped.GetForward()) > AHEAD &&
           DotProduct(player.GetForward(), ped.GetForward()) < -AHEAD;
}

void CPlayerPed::SetNearbyPedsToInteractWithPlayer() {
    const float NEAR_CAR = 5.0f; // m
    if(CGameInfo::noProstitutes)
        return;
    for(CPed *ped : m_nearPeds) {
        const bool isBusy = !ped || Now() <= ped->m_objectiveTimer || ped->m_nObjective != OBJECTIVE_NONE;
        if(isBusy || CTheScripts::IsPlayerOnAMission())
            continue;
        if(CPopulation::CanSolicitPlayerOnFoot(ped->m_modelIndex)) {
            if(!StandFaceToFace(*this, *ped))
                continue;
            ped->SetObjective(OBJECTIVE_SOLICIT_PED, this);
            ped->SetObjectiveTimer(10000);
            ped->Say(SPEECH_SOLICITS);
        } else if(CPopulation::CanSolicitPlayerInCar(ped->m_modelIndex) && m_bInVehicle && m_pMyVehicle &&
                  m_pMyVehicle->IsVehicleNormal() && m_pMyVehicle->IsCar()) {
            const CVector way = m_pMyVehicle->GetPosition() - ped->GetPosition();
            if(way.MagnitudeSqr() < NEAR_CAR * NEAR_CAR && m_pMyVehicle->IsRoomForPedToLeaveCar(CAR_DOOR_LF, nullptr))
                ped->SetObjective(OBJECTIVE_SOLICIT_VEHICLE, m_pMyVehicle);
        }
    }
}

// ---------------------------------------------------------------- when nobody touches the controls

int idleAnimBlockIndex = -1;

static const struct {
    AssocGroupId group;
    AnimationId anim;
} fidgets[] = {
    { ANIMGROUP_PLAYIDLES, ANIM_STRETCH }, { ANIMGROUP_PLAYIDLES, ANIM_TIME },    { ANIMGROUP_PLAYIDLES, ANIM_SHLDR },
    { ANIMGROUP_PLAYIDLES, ANIM_STRLEG },  { ANIMGROUP_MAN, ANIM_XPRESSSCRATCH },
};

static bool PlaysAnimOf(rw::Clump *clump, const CAnimBlock &block) {
    const CAnimBlendHierarchy *first = CAnimManager::ms_aAnimations + block.animIndex;
    for(CAnimBlendAssociation *anim = RpAnimBlendClumpGetFirstAssociation(clump); anim;
        anim = RpAnimBlendGetNextAssociation(anim))
        if(anim->hierarchy >= first && anim->hierarchy < first + block.numAnims)
            return true;
    return false;
}

void CPlayerPed::PlayIdleAnimations(CPad *pad) {
    static uint32_t lastTime = 0; // ms without a touch when the last one began
    static int lastAnim = -1;
    const uint32_t PATIENCE = 30000, PAUSE = 25001; // ms
    if(idleAnimBlockIndex < 0 || TheCamera.m_bWideScreenOn || bIsDucking)
        return;
    const int streamId = STREAM_OFFSET_ANIM + idleAnimBlockIndex;
    const CAnimBlock &block = CAnimManager::ms_aAnimBlocks[idleAnimBlockIndex];
    const uint32_t untouched = pad->InputHowLongAgo();
    if(untouched <= PATIENCE) {
        if(!block.isLoaded) {
            lastTime = 0;
            return;
        }
        bool plays = false;
        for(CAnimBlendAssociation *anim = RpAnimBlendClumpGetFirstAssociation(GetClump(), ASSOC_FIDGET); anim;
            anim = RpAnimBlendGetNextAssociation(anim, ASSOC_FIDGET)) {
            anim->blendDelta = -8.0f;
            plays = true;
        }
        if(!plays)
            CStreaming::RemoveModel(streamId);
        return;
    }
    CStreaming::RequestModel(streamId, STREAMFLAGS_KEEP);
    if(!block.isLoaded || PlaysAnimOf(GetClump(), block) || bIsLooking || bIsRestoringLook ||
       untouched - lastTime < PAUSE)
        return;
    int next;
    do
        next = CGeneral::GetRandomNumberInRange(0, static_cast<int>(std::size(fidgets)));
    while(next == lastAnim);
    CAnimBlendAssociation *anim =
        CAnimManager::BlendAnimation(GetClump(), fidgets[next].group, fidgets[next].anim, 8.0f);
    if(anim)
        anim->flags |= ASSOC_FIDGET;
    lastAnim = next;
    lastTime = untouched;
}
