#include "extras/scenes/people/SeatScenes.h"

#include "collision/ColModel.h"
#include "core/camera/Camera.h"
#include "core/math/General.h"
#include "core/pools/Pools.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "extras/debugmenu/debugmenu.h"
#include "extras/scenes/BeforeCamera.h"
#include "extras/scenes/vehicles/VehicleScenes.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "peds/body/Ped.h"
#include "peds/population/PedPlacement.h"
#include "peds/population/Population.h"
#include "vehicles/base/Vehicle.h"

#include <array>

static const int models[] = { 135,
                              MODEL_TAXI,
                              141,
                              143,
                              164,
                              MODEL_COACH,
                              MODEL_SMALL_BUS,
                              MODEL_TANK,
                              MODEL_GOLF_CART,
                              MODEL_SMALL_HELI,
                              MODEL_BIKE_SCOOTER,
                              MODEL_BIKE_SPORT };
static size_t chosen;
static int32_t carHandle = -1;
static int32_t pedHandles[3] = { -1, -1, -1 }; // the one who acts, the driver, the passenger

static CVehicle *GetCar() { return CPools::GetVehicle(carHandle); }
static CPed *GetPed(int i) { return CPools::GetPed(pedHandles[i]); }

static void Clear() {
    for(int32_t &handle : pedHandles) {
        if(CPed *ped = CPools::GetPed(handle))
            CPopulation::RemovePed(ped);
        handle = -1;
    }
    if(CVehicle *car = GetCar())
        CWorld::RemoveAndDelete(car);
    carHandle = -1;
}

static CVector StandAt(CVector place) {
    CPedPlacement::FindZCoorForPed(&place);
    return place;
}

static CPed *AddPed(int i, const CVector &place) {
    CStreaming::LoadNow(MODEL_STAND_IN_PED);
    CPed *ped = CPopulation::AddPed(i == 0 ? PEDTYPE_CRIMINAL : PEDTYPE_CIVMALE, MODEL_STAND_IN_PED, place);
    if(!ped)
        return nullptr;
    ped->SetIdle();
    pedHandles[i] = CPools::GetPedRef(ped);
    return ped;
}

static void Seat(int i, CVehicle &car, eObjective objective) {
    CPed *ped = AddPed(i, car.GetPosition() + CVector(0.0f, 0.0f, 3.0f));
    if(!ped)
        return;
    ped->m_nObjective = objective;
    ped->WarpPedIntoCar(&car);
    ped->m_nObjective = OBJECTIVE_NONE;
    car.AutoPilot.m_nCarMission = CARMISSION_NONE;
    car.AutoPilot.m_nCruiseSpeed = 0;
}

// Across the view, with the side that matters before the camera.
static CVehicle *SetUp(bool showsLeft) {
    const float HIGH = 1.0f; // m
    Clear();
    const int model = models[chosen];
    CStreaming::LoadNow(model);
    const CVehicleModelInfo &info = static_cast<CVehicleModelInfo &>(*CModelInfo::GetModelInfo(model));
    const CVector forward = GetViewOnMap();
    const CVector along = CVector(-forward.y, forward.x, 0.0f) * (showsLeft ? 1.0f : -1.0f);
    const float distance = 5.0f + info.GetColModel()->boundingBox.max.x * 1.5f; // m
    const CVector place =
        StandAt(TheCamera.GetPosition() + forward * distance - along * info.m_positions[VEHICLE_POS_FRONTSEAT].y);
    CVehicle *car = CVehicleScenes::PutDown(model, place + CVector(0.0f, 0.0f, HIGH),
                                            TheCamera.GetHeading() + (showsLeft ? HALFPI : -HALFPI));
    if(!car)
        return nullptr;
    carHandle = CPools::GetVehicleRef(car);
    return car;
}

static void WalkUp(bool fromLeft, eObjective objective, bool hasDriver, bool hasPassenger) {
    const float APART = 3.5f; // m
    CVehicle *car = SetUp(fromLeft);
    if(!car)
        return;
    if(hasDriver)
        Seat(1, *car, OBJECTIVE_ENTER_CAR_AS_DRIVER);
    if(hasPassenger)
        Seat(2, *car, OBJECTIVE_ENTER_CAR_AS_PASSENGER);
    if(objective == OBJECTIVE_NONE)
        return;
    const CVector place = car->GetPosition() + car->GetRight() * (fromLeft ? -APART : APART) + car->GetForward() * 1.5f;
    if(CPed *ped = AddPed(0, StandAt(place)))
        ped->SetObjective(objective, car);
}

template <bool fromLeft, eObjective objective, bool hasDriver, bool hasPassenger>
static void Scene() {
    WalkUp(fromLeft, objective, hasDriver, hasPassenger);
}

// For the player, who alone may leap out.
static void DrivePast() {
    const float RUN_UP = 14.0f, SPEED = 0.42f; // m; m in a time step: 75 km/h
    CVehicle *car = SetUp(true);
    if(!car)
        return;
    car->Teleport(car->GetPosition() - car->GetForward() * RUN_UP);
    car->SetHeading(TheCamera.GetHeading() + HALFPI);
    CVehicleScenes::DriveAtOnce(car);
    car->m_vecMoveSpeed = car->GetForward() * SPEED;
}

static void AllOut() {
    CVehicle *car = GetCar();
    for(int i = 0; i < 3; i++)
        if(CPed *ped = GetPed(i); ped && car)
            ped->SetObjective(OBJECTIVE_LEAVE_CAR, car);
}

void CSeatScenes::Init() {
    const char *const PAGE = "Doors";
    const eObjective DRIVER = OBJECTIVE_ENTER_CAR_AS_DRIVER, PASSENGER = OBJECTIVE_ENTER_CAR_AS_PASSENGER;
    DebugMenuAddCmd(PAGE, "Next vehicle", [] { chosen = (chosen + 1) % std::size(models); });
    DebugMenuAddCmd(PAGE, "Driver, from the left", Scene<true, DRIVER, false, false>);
    DebugMenuAddCmd(PAGE, "Driver, from the right", Scene<false, DRIVER, false, false>);
    DebugMenuAddCmd(PAGE, "Passenger, from the left", Scene<true, PASSENGER, true, false>);
    DebugMenuAddCmd(PAGE, "Passenger, from the right", Scene<false, PASSENGER, true, false>);
    DebugMenuAddCmd(PAGE, "Driver is pulled out", Scene<true, DRIVER, true, true>);
    DebugMenuAddCmd(PAGE, "Passenger is pulled out", Scene<false, DRIVER, true, true>);
    DebugMenuAddCmd(PAGE, "Two people in a car, for the player", Scene<true, OBJECTIVE_NONE, true, true>);
    DebugMenuAddCmd(PAGE, "The player drives past", DrivePast);
    DebugMenuAddCmd(PAGE, "All out", AllOut);
}
