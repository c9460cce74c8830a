#include "control/places/TaxiRide.h"

#include "control/script/Script.h"
#include "control/traffic/CarCtrl.h"
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "modelinfo/ModelIndices.h"
#include "peds/player/PlayerPed.h"
#include "renderer/hud/Hud.h"
#include "renderer/hud/Radar.h"
#include "text/Messages.h"
#include "text/Text.h"
#include "vehicles/cars/Automobile.h"

#include <algorithm>

static const float FADE_TIME = 1.5f; // s, each way

void CTaxiRide::Order(const CRestart::Point &kerb, const CRestart::Point &destination) {
    Cancel();
    ms_kerb = kerb;
    ms_destination = destination;
    ms_state = RIDE_ORDERED;
}

void CTaxiRide::Cancel() {
    SendAway();
    ms_state = RIDE_NONE;
}

void CTaxiRide::SendAway() {
    if(ms_state <= RIDE_ORDERED)
        return;
    if(ms_state == RIDE_UNDER_WAY)
        TheCamera.Fade(FADE_TIME, FADE_IN); // nobody is left in the dark
    ms_state = RIDE_NONE;
    CPad::GetPad(0)->SetEnabled(PLAYERCONTROL_SHORTCUT_TAXI);
    if(!ms_cab)
        return;
    CRadar::ClearBlipForEntity(BLIP_CAR, CPools::GetVehicleRef(ms_cab));
    ms_cab->bIsLocked = false;
    if(ms_cab->pDriver && ms_cab->m_entityStatus == STATUS_PASSENGERS_ONLY) {
        CCarCtrl::JoinCarWithRoadSystem(ms_cab);
        ms_cab->m_entityStatus = STATUS_PHYSICS;
        ms_cab->AutoPilot.m_nCarMission = CARMISSION_CRUISE;
        ms_cab->AutoPilot.m_nTempAction = TEMPACTION_NONE;
        ms_cab->bEngineOn = true;
        ms_cab->bIsHandbrakeOn = false;
    }
    SetReference(ms_cab, nullptr);
}

int32_t CTaxiRide::GetFare() {
    const float METRES_FOR_ONE = 50.0f;
    const int32_t LEAST = 5;
    const float way = (ms_destination.position - ms_kerb.position).Magnitude2D();
    return LEAST + static_cast<int32_t>(way / METRES_FOR_ONE);
}

// ---------------------------------------------------------------- one step after the other

static void PutOnRoad(CAutomobile &cab, const CRestart::Point &place) {
    cab.Teleport(place.position);
    cab.SetHeading(DegToRad(place.heading));
    cab.m_fMapObjectHeightAhead = cab.m_fMapObjectHeightBehind = place.position.z; // where no ground is found
    cab.PlaceOnRoadProperly();
    cab.GetMatrix().UpdateRW();
    CTheScripts::ClearSpaceForMissionEntity(cab.GetPosition(), &cab);
}

// Only to a place near him: elsewhere there is no ground to stand on.
void CTaxiRide::Come(const CPlayerPed &player) {
    const float NEAR = 80.0f; // m
    if((player.GetPosition() - ms_kerb.position).MagnitudeSqr2D() > NEAR * NEAR)
        return;
    if(!CStreaming::IsLoaded(MODEL_SHORT_CUT_TAXI))
        return CStreaming::RequestModel(MODEL_SHORT_CUT_TAXI, STREAMFLAGS_DEPENDENCY);
    CAutomobile *cab = new CAutomobile(MODEL_SHORT_CUT_TAXI, VEHICLE_CREATED_RANDOM);
    if(!cab)
        return; // the city is full: perhaps in the next frame
    if(!cab->SetUpDriver()) {
        delete cab;
        return;
    }
    PutOnRoad(*cab, ms_kerb);
    cab->m_entityStatus = STATUS_PASSENGERS_ONLY;
    cab->bIsLocked = true;
    cab->bIsHandbrakeOn = true;
    SetReference(ms_cab, cab);
    CRadar::SetEntityBlip(BLIP_CAR, CPools::GetVehicleRef(cab), 0, BLIP_DISPLAY_BOTH);
    ms_state = RIDE_WAITS;
}

void CTaxiRide::Leave(CPlayerPed &player) {
    CPad::GetPad(0)->SetDisabled(PLAYERCONTROL_SHORTCUT_TAXI);
    TheCamera.SetFadeColour(0, 0, 0);
    TheCamera.Fade(FADE_TIME, FADE_OUT);
    CMessages::AddBigMessage(TheText.Get("TAXI"), 3000, BIGMESSAGE_MISSION_TITLE);
    ms_arrivalTime = CTimer::m_snTimeInMilliseconds + static_cast<uint32_t>(FADE_TIME * 1000.0f) + 500;
    ms_state = RIDE_UNDER_WAY;
}

void CTaxiRide::Arrive(CPlayerPed &player) {
    CTimer::Suspend();
    CStreaming::LoadSceneCollision(ms_destination.position);
    CStreaming::LoadScene(ms_destination.position);
    PutOnRoad(static_cast<CAutomobile &>(*ms_cab), ms_destination);
    CTimer::Resume();
    CPlayerInfo &info = *player.GetPlayerInfoForThisPlayerPed();
    info.m_nMoney = std::max(info.m_nMoney - GetFare(), 0); // who has less pays what he has
    TheCamera.Fade(FADE_TIME, FADE_IN);
    player.SetObjective(OBJECTIVE_LEAVE_CAR, ms_cab);
    ms_state = RIDE_ARRIVED;
}

// Its driver has other worries now.
static bool IsInTrouble(const CVehicle &cab) {
    const float BURNS = 250.0f;
    const CPed *driver = cab.pDriver;
    return !driver || driver->IsDyingOrDead() || driver->m_nPedState == PED_ON_FIRE ||
           driver->m_nPedState == PED_DRAG_FROM_CAR || cab.m_fHealth < BURNS || cab.m_entityStatus == STATUS_WRECKED;
}

void CTaxiRide::Process() {
    const float FORGOTTEN = 120.0f; // m
    CPlayerPed *player = FindPlayerPed();
    if(!player || ms_state == RIDE_NONE)
        return;
    if(ms_state == RIDE_ORDERED)
        return Come(*player);
    if(!ms_cab || IsInTrouble(*ms_cab))
        return Cancel();
    const bool sitsInIt = ms_cab->IsPassenger(player);
    const float distance = (player->GetPosition() - ms_cab->GetPosition()).Magnitude2D();
    if(ms_state == RIDE_WAITS && sitsInIt)
        Leave(*player);
    else if(ms_state == RIDE_WAITS && distance > FORGOTTEN)
        Cancel();
    else if(ms_state == RIDE_UNDER_WAY && CTimer::m_snTimeInMilliseconds >= ms_arrivalTime)
        Arrive(*player);
    else if(ms_state == RIDE_ARRIVED && !sitsInIt)
        Cancel();
}
