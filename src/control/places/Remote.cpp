/*
 * Gives the player a toy vehicle to drive from afar and later begins the end of that mode. Giving
 * builds the vehicle, puts it on the ground, adds it to the world, disables the car he sits in and
 * turns the camera to the toy. Taking removes nothing itself: it leaves a start time and flags in
 * CPlayerInfo, whose m_pRemoteVehicle links the two calls.
 */
#include "control/places/Remote.h"

#include "control/script/Script.h"
#include "control/traffic/CarCtrl.h"
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "modelinfo/ModelInfo.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/cars/Automobile.h"
#include "vehicles/places/MakeVehicle.h"

void CRemote::GivePlayerRemoteControlledCar(float x, float y, float z, float heading, int model) {
    const CBaseModelInfo *info = CModelInfo::GetModelInfo(model);
    // Boats and bikes are vehicles too, but the toy is handled as a CAutomobile below, so they are
    // turned away before anything is loaded.
    if(!info || info->m_type != MITYPE_VEHICLE || CModelInfo::IsBoatModel(model) || CModelInfo::IsBikeModel(model))
        return;
    const bool isThere = CStreaming::IsLoaded(model) || CStreaming::LoadNow(model); // the script need not have waited
    CAutomobile *toy = isThere ? As<CAutomobile>(MakeVehicle(model, VEHICLE_CREATED_BY_MISSION)) : nullptr;
    if(!toy)
        return;
    if(FindPlayerInfo().m_pRemoteVehicle) // one at a time
        FindPlayerInfo().m_pRemoteVehicle->bRemoveFromWorld = true;
    bool hasGround = false;
    // The search starts 2 above the given height, so a z slightly under the surface still finds
    // it. Ground at 10 and a base 0.5 below the centre put the toy at 10.5.
    const float ground = CWorld::FindGroundZFor3DCoord(x, y, z + 2.0f, &hasGround);
    toy->SetPosition({ x, y, (hasGround ? ground : z) + toy->GetDistanceFromCentreOfMassToBaseOfModel() });
    toy->SetHeading(heading);
    toy->m_entityStatus = STATUS_REMOTE_CONTROLLED;
    CCarCtrl::JoinCarWithRoadSystem(toy);
    toy->AutoPilot.m_nCruiseSpeed = 0;
    toy->AutoPilot.m_nTempAction = TEMPACTION_NONE;
    toy->AutoPilot.m_nCarMission = CARMISSION_NONE;
    toy->bEngineOn = true;
    toy->bIsLocked = true; // traffic does not take it away
    CWorld::Add(toy);

    if(CVehicle *own = FindPlayerVehicle())
        own->m_entityStatus = STATUS_PLAYER_DISABLED;
    CPlayerInfo &player = FindPlayerInfo();
    // Clears an ending still under way for an earlier toy, which would otherwise count for this
    // one.
    player.m_bRemoteModeEnding = false;
    SetReference(player.m_pRemoteVehicle, static_cast<CVehicle *>(toy));
    const bool flies = toy->IsAircraft();
    TheCamera.TakeControl(toy, flies ? MODE_ON_A_STRING : MODE_BEHIND_CAR, JUMP_CUT, CAMCONTROL_SCRIPT);
    if(flies)
        TheCamera.SetZoomValueCamStringScript(0);
}

// It stays where it is; the player's own update brings him back and takes it away.
void CRemote::TakeRemoteControlledCarFromPlayer(bool blowUp) {
    CPlayerInfo &player = FindPlayerInfo();
    CVehicle *toy = player.m_pRemoteVehicle;
    if(!toy)
        return;
    if(toy->m_createdBy == VEHICLE_CREATED_BY_MISSION)
        CTheScripts::ChangeCreator(*toy, VEHICLE_CREATED_RANDOM);
    // A second call while the toy still exists starts this time anew.
    player.m_nRemoteModeEndStart = Now();
    player.m_bRemoteModeEnding = true;
    player.m_bRemoteCarExploded = blowUp;
    player.m_bFadeWhenRemoteModeEnds = true;
}
