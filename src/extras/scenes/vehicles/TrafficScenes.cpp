#include "extras/scenes/vehicles/TrafficScenes.h"

#include "control/paths/PathFind.h"
#include "control/traffic/CarAI.h"
#include "control/traffic/CarCtrl.h"
#include "control/traffic/RoadBlocks.h"
#include "control/traffic/TrafficBirth.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/streaming/Streaming.h"
#include "extras/debugmenu/debugmenu.h"
#include "extras/scenes/BeforeCamera.h"
#include "modelinfo/ModelIndices.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"

static void Send(int vehicle, int crew) {
    CStreaming::LoadNow(vehicle);
    CStreaming::LoadNow(crew);
    if(!CCarCtrl::GenerateOneEmergencyServicesCar(vehicle, FindPlayerCoors()))
        kx7_debug("[DBG]: no road for it out of sight\n");
}
static void SendAmbulance() { Send(MODEL_AMBULANCE, MODEL_MEDIC); }
static void SendFireEngine() { Send(MODEL_FIRE_TRUCK, MODEL_FIREMAN); }

// Across the road that the camera looks at.
static void ShutRoad() {
    const float AHEAD = 25.0f, HALF_ROAD = 6.0f; // m
    CStreaming::LoadNow(MI_ROADWORKBARRIER1);
    const CVector place = TheCamera.GetPosition() + TheCamera.GetForward() * AHEAD;
    const int node = ThePaths.FindNodeClosestToCoors(place, PATH_CAR, 60.0f);
    if(node < 0 || ThePaths.m_pathNodes[node].numLinks == 0)
        return;
    const CPathNode &here = ThePaths.m_pathNodes[node];
    CVector along = ThePaths.GetConnectedNode(here.firstLink).GetPosition() - here.GetPosition();
    along.Normalise();
    const CVector across(along.y * HALF_ROAD, -along.x * HALF_ROAD, 0.0f);
    CRoadBlocks::CreateRoadBlockBetween2Points(here.GetPosition() - across, here.GetPosition() + across);
}

static CVehicle *FindNearestDriver() {
    return FindNearest(*CPools::ms_pVehiclePool, FindPlayerCoors(),
                       [](const CVehicle &vehicle) { return vehicle.pDriver && &vehicle != FindPlayerVehicle(); });
}

static void CallNearest() {
    const CVector place = FindPlayerCoors();
    if(CVehicle *vehicle = FindNearestDriver())
        CCarAI::GetCarToGoToCoors(vehicle, &place);
}

static void RamPlayer() {
    CVehicle *vehicle = FindNearestDriver(), *prey = FindPlayerVehicle();
    if(!vehicle || !prey)
        return;
    vehicle->m_entityStatus = STATUS_PHYSICS;
    vehicle->AutoPilot.m_nDrivingStyle = DRIVESTYLE_AVOID_CARS;
    vehicle->AutoPilot.m_nCruiseSpeed = 25;
    CCarAI::TellCarToRamOtherCar(vehicle, prey);
}

template <int STARS>
static void Want() {
    if(CPlayerPed *player = FindPlayerPed())
        player->m_pWanted->CheatWantedLevel(STARS);
}

static void PrintBirths() {
    const CPlayerInfo &player = FindPlayerInfo();
    kx7_debug(
        "[DBG]: %d cars of the traffic, %d of the police, %d parked; the streets hold %d (density of roads %.2f)\n",
        CCarCtrl::NumRandomCars, CCarCtrl::NumLawEnforcerCars, CCarCtrl::NumParkedCars, player.m_nTrafficAllowance,
        player.m_fRoadDensity);
    for(int i = 0; i < NUM_CAR_BIRTH_RESULTS; i++)
        kx7_debug("[DBG]:   %s: %d\n", CarBirth::GetName(i), CarBirth::ms_results[i]);
}

void CTrafficScenes::Init() {
    static const char *const PAGE = "Traffic";
    DebugMenuAddCmd(PAGE, "An ambulance comes here", SendAmbulance);
    DebugMenuAddCmd(PAGE, "A fire engine comes here", SendFireEngine);
    DebugMenuAddCmd(PAGE, "Road block before the camera", ShutRoad);
    DebugMenuAddCmd(PAGE, "The nearest car comes here", CallNearest);
    DebugMenuAddCmd(PAGE, "The nearest car rams mine", RamPlayer);
    DebugMenuAddCmd(PAGE, "No stars", Want<0>);
    DebugMenuAddCmd(PAGE, "Two stars", Want<2>);
    DebugMenuAddCmd(PAGE, "Four stars", Want<4>);
    DebugMenuAddCmd(PAGE, "Six stars", Want<6>);
    DebugMenuAddCmd(PAGE, "Why no more cars come", PrintBirths);
    DebugMenuAddVarBool(PAGE, "Everybody drives like mad", &CCarCtrl::bMadDriversCheat, nullptr);
}
