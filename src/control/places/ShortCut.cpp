// The cab that takes the player back to his mission after death or arrest.

#include "control/places/GameLogic.h"

#include "control/script/Script.h"
#include "control/traffic/CarCtrl.h"
#include "core/camera/Camera.h"
#include "core/files/SaveBuffer.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/streaming/Streaming.h"
#include "modelinfo/ModelIndices.h"
#include "peds/player/PlayerPed.h"
#include "renderer/hud/Hud.h"
#include "renderer/hud/Radar.h"
#include "text/Messages.h"
#include "text/Text.h"
#include "vehicles/cars/Automobile.h"
#include "vehicles/places/MakeVehicle.h"

#include <algorithm>
#include <span>

static const float FADE_IN_TIME = 1.0f; // s

// ---------------------------------------------------------------- orders

void CGameLogic::SetUpShortCut(const CVector &start, float startHeading, const CVector &destination,
                               float destinationHeading) {
    ClearShortCut();
    ShortCutStart = start;
    ShortCutStartOrientation = startHeading;
    ShortCutDestination = destination;
    ShortCutDestinationOrientation = destinationHeading;
    ShortCutState = SHORTCUT_SET_UP;
    CStreaming::RequestModel(MODEL_SHORT_CUT_TAXI, STREAMFLAGS_DEPENDENCY);
}

void CGameLogic::ReleaseShortCutTaxi() {
    if(CVehicle *taxi = pShortCutTaxi) {
        if(taxi->m_createdBy == VEHICLE_CREATED_BY_MISSION)
            CTheScripts::ChangeCreator(*taxi, VEHICLE_CREATED_RANDOM);
        CRadar::ClearBlipForEntity(BLIP_CAR, CPools::GetVehicleRef(taxi));
        SetReference(pShortCutTaxi, nullptr);
    }
    if(ShortCutState != SHORTCUT_SET_UP)
        ShortCutState = SHORTCUT_NONE;
    CPad::GetPad(0)->SetEnabled(PLAYERCONTROL_SHORTCUT_TAXI);
}

void CGameLogic::ClearShortCut() {
    const bool isPlaying = FindPlayerInfo().m_nRestartState == RESTART_STATE_PLAYING;
    const bool isInTheDark = ShortCutState == SHORTCUT_FADING_OUT && isPlaying;
    ReleaseShortCutTaxi();
    ShortCutState = SHORTCUT_NONE;
    if(isInTheDark)
        TheCamera.Fade(FADE_IN_TIME, FADE_IN);
}

// Its driver has other worries now, or there is no cab any more.
static bool HasBeenMessedWith(const CVehicle *taxi) {
    const CPed *driver = taxi ? taxi->pDriver : nullptr;
    if(!driver || taxi->m_fHealth < BURNS_BELOW || taxi->m_entityStatus == STATUS_WRECKED)
        return true;
    const ePedState state = driver->m_nPedState;
    return state == PED_ON_FIRE || state == PED_DIE || state == PED_DEAD || state == PED_DRAG_FROM_CAR ||
           driver->m_nObjective == OBJECTIVE_LEAVE_CAR_AND_DIE;
}

void CGameLogic::AbandonShortCutIfTaxiHasBeenMessedWith() {
    if(HasBeenMessedWith(pShortCutTaxi))
        ClearShortCut();
}

void CGameLogic::AbandonShortCutIfPlayerMilesAway() {
    const float MILES = 120.0f; // m
    if(pShortCutTaxi && (FindPlayerCoors() - pShortCutTaxi->GetPosition()).Magnitude() > MILES)
        ClearShortCut();
}

// ---------------------------------------------------------------- back to the mission

void CGameLogic::AddShortCutPointAfterDeath(const CVector &position, float heading) {
    if(NumAfterDeathStartPoints < NUM_AFTER_DEATH_START_POINTS)
        AfterDeathStartPoints[NumAfterDeathStartPoints++] = { position, heading };
}

void CGameLogic::AddShortCutDropOffPointForMission(const CVector &position, float heading) {
    ShortCutDropOffForMission = position;
    ShortCutDropOffOrientationForMission = heading;
    MissionDropOffReadyToBeUsed = true;
}

void CGameLogic::AfterDeathArrestSetUpShortCutTaxi() {
    const float NEAR = 100.0f; // m
    if(!MissionDropOffReadyToBeUsed)
        return;
    MissionDropOffReadyToBeUsed = false;
    const CVector from = FindPlayerCoors();
    const CRestart::Point *nearest = nullptr;
    float distance = NEAR;
    for(const CRestart::Point &point : std::span(AfterDeathStartPoints, NumAfterDeathStartPoints))
        if(const float here = (point.position - from).Magnitude(); here < distance) {
            nearest = &point;
            distance = here;
        }
    if(nearest)
        SetUpShortCut(nearest->position, nearest->heading, ShortCutDropOffForMission,
                      ShortCutDropOffOrientationForMission);
}

// ---------------------------------------------------------------- one step after the other

static void PutOnRoad(CAutomobile &taxi, const CVector &place, float heading) {
    taxi.Teleport(place);
    taxi.SetHeading(DegToRad(heading));
    taxi.m_fMapObjectHeightAhead = taxi.m_fMapObjectHeightBehind = place.z; // where no ground is found
    taxi.PlaceOnRoadProperly();
    taxi.GetMatrix().UpdateRW();
    CTheScripts::ClearSpaceForMissionEntity(taxi.GetPosition(), &taxi);
}

// Null when the city is full: perhaps there is room in the next frame.
static CAutomobile *CreateTaxi() {
    if(!CStreaming::IsLoaded(MODEL_SHORT_CUT_TAXI)) {
        CStreaming::RequestModel(MODEL_SHORT_CUT_TAXI, STREAMFLAGS_DEPENDENCY);
        return nullptr;
    }
    CAutomobile *taxi = As<CAutomobile>(MakeVehicle(MODEL_SHORT_CUT_TAXI, VEHICLE_CREATED_RANDOM));
    if(taxi && !taxi->SetUpDriver()) {
        delete taxi;
        return nullptr;
    }
    return taxi;
}

static void Wait(CAutomobile &taxi) {
    PutOnRoad(taxi, CGameLogic::ShortCutStart, CGameLogic::ShortCutStartOrientation);
    taxi.m_entityStatus = STATUS_PHYSICS;
    taxi.AutoPilot.m_nCarMission = CARMISSION_STOP_FOREVER;
    taxi.AutoPilot.m_nCruiseSpeed = 0;
    CTheScripts::ChangeCreator(taxi, VEHICLE_CREATED_BY_MISSION); // traffic does not take it away
    SetReference(CGameLogic::pShortCutTaxi, &taxi);
    CRadar::SetEntityBlip(BLIP_CAR, CPools::GetVehicleRef(&taxi), 0, BLIP_DISPLAY_BOTH);
}

static void DriveOff(CVehicle &taxi) {
    const float FADE_TIME = 2.5f; // s
    taxi.AutoPilot.Interrupt(TEMPACTION_GOFORWARD, 2500);
    TheCamera.SetFadeColour(0, 0, 0);
    TheCamera.Fade(FADE_TIME, FADE_OUT);
    CGameLogic::ShortCutTimer = Now() + 3000;
    CMessages::AddBigMessage(TheText.Get("TAXI"), 4500, BIGMESSAGE_MISSION_TITLE);
}

static void Arrive(CAutomobile &taxi) {
    const float STILL_ROLLS = 0.4f; // m in a time step
    const CVector &place = CGameLogic::ShortCutDestination;
    CTimer::Suspend();
    CStreaming::LoadSceneCollision(place);
    CStreaming::LoadScene(place);
    PutOnRoad(taxi, place, CGameLogic::ShortCutDestinationOrientation);
    taxi.m_vecMoveSpeed = taxi.GetForward() * STILL_ROLLS;
    CGameLogic::ShortCutTimer = Now() + 1500;
    TheCamera.Fade(FADE_IN_TIME, FADE_IN);
    CTimer::Resume();
}

static void Pay(CPlayerInfo &info) {
    const int32_t FARE = 9;
    info.m_nMoney = std::max(info.m_nMoney - FARE, 0);
}

static void DriveAway(CVehicle &taxi) {
    taxi.AutoPilot.m_nCarMission = CARMISSION_CRUISE;
    taxi.AutoPilot.m_nTempAction = TEMPACTION_NONE;
    taxi.AutoPilot.m_nCruiseSpeed = 18; // m/s
    CCarCtrl::JoinCarWithRoadSystem(&taxi);
}

void CGameLogic::UpdateShortCut() {
    CPlayerPed *player = FindPlayerPed();
    if(!player || ShortCutState == SHORTCUT_NONE)
        return;
    if(ShortCutState == SHORTCUT_SET_UP) {
        if(CAutomobile *taxi = CreateTaxi()) {
            Wait(*taxi);
            ShortCutState = SHORTCUT_WAITING;
        }
        return;
    }
    if(!pShortCutTaxi)
        return ClearShortCut();

    CAutomobile &taxi = static_cast<CAutomobile &>(*pShortCutTaxi);
    const bool sitsInIt = taxi.IsPassenger(player);
    const bool isOver = Now() >= ShortCutTimer;
    const auto wants = [&](eObjective objective) {
        return player->m_nObjective == objective && player->m_carInObjective == &taxi;
    };
    switch(ShortCutState) {
    case SHORTCUT_NONE:
    case SHORTCUT_SET_UP: break;
    case SHORTCUT_WAITING:
        if(wants(OBJECTIVE_ENTER_CAR_AS_DRIVER)) { // the wheel is not for him
            CPad::GetPad(0)->SetDisabled(PLAYERCONTROL_SHORTCUT_TAXI);
            player->SetObjective(OBJECTIVE_ENTER_CAR_AS_PASSENGER, &taxi);
            ShortCutState = SHORTCUT_ENTERING;
        }
        AbandonShortCutIfTaxiHasBeenMessedWith();
        AbandonShortCutIfPlayerMilesAway();
        break;
    case SHORTCUT_ENTERING:
        if(sitsInIt) {
            DriveOff(taxi);
            ShortCutState = SHORTCUT_FADING_OUT;
        } else if(!wants(OBJECTIVE_ENTER_CAR_AS_PASSENGER)) { // something came between: he may try again
            CPad::GetPad(0)->SetEnabled(PLAYERCONTROL_SHORTCUT_TAXI);
            ShortCutState = SHORTCUT_WAITING;
        } else
            AbandonShortCutIfTaxiHasBeenMessedWith();
        break;
    case SHORTCUT_FADING_OUT:
        if(!sitsInIt)
            return ClearShortCut();
        if(isOver) {
            Arrive(taxi);
            ShortCutState = SHORTCUT_ARRIVED;
        }
        break;
    case SHORTCUT_ARRIVED:
        if(isOver) {
            Pay(*player->GetPlayerInfoForThisPlayerPed());
            player->SetObjective(OBJECTIVE_LEAVE_CAR, &taxi);
            ShortCutState = SHORTCUT_LEAVING;
        }
        AbandonShortCutIfTaxiHasBeenMessedWith();
        break;
    case SHORTCUT_LEAVING:
        if(!sitsInIt) {
            DriveAway(taxi);
            ReleaseShortCutTaxi();
        } else if(player->m_nPedState == PED_DRIVING) {
            player->SetObjective(OBJECTIVE_LEAVE_CAR, &taxi); // a door that was blocked made him forget it
            AbandonShortCutIfTaxiHasBeenMessedWith();
        }
        break;
    }
}

// ---------------------------------------------------------------- saved games

// u32 count, then 16 * { f32 x, y, z, heading }, in use or not
static const uint32_t SAVE_SIZE = 260;

void CGameLogic::Save(uint8_t *buffer, uint32_t *size) {
    *size = SAVE_SIZE;
    CSaveWriter writer(buffer);
    writer.Write(NumAfterDeathStartPoints);
    writer.Write(AfterDeathStartPoints);
    writer.Finish(SAVE_SIZE);
}

void CGameLogic::Load(uint8_t *buffer, uint32_t size) {
    CSaveReader reader(buffer, size);
    if(!KX7_CHECK(size == SAVE_SIZE))
        return;
    NumAfterDeathStartPoints = std::min<uint32_t>(reader.Get<uint32_t>(), NUM_AFTER_DEATH_START_POINTS);
    reader.Read(AfterDeathStartPoints);
    for(CRestart::Point &point : AfterDeathStartPoints)
        point.CheckHeading();
    reader.Finish();
}
