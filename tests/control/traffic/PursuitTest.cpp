#include "control/traffic/CarAI.h"
#include "control/traffic/RoadBlocks.h"
#include "control/traffic/SetPieces.h"
#include "control/traffic/TrafficWatch.h"
#include "core/game/GameInfo.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "extras/scenes/vehicles/VehicleScenes.h"
#include "modelinfo/ModelIndices.h"
#include "peds/player/PlayerPed.h"
#include "weapons/WeaponInfo.h"

#include <cmath>

// Somebody who is wanted drives through the city as fast as he can, and the camera follows him.
class Pursuit : public TrafficFlow {
protected:
    static void SetStars(int stars) {
        CWanted::SetMaximumWantedLevel(6);
        FindPlayerPed()->m_pWanted->CheatWantedLevel(stars);
    }
    static CAutomobile *Flee(int model, const CVector &place, uint8_t speed) {
        CStreaming::RequestModel(model, STREAMFLAGS_KEEP);
        CStreaming::LoadAllRequestedModels(false);
        LookFrom(place);
        CAutomobile *car = new CAutomobile(model, VEHICLE_CREATED_BY_MISSION);
        const int node = ThePaths.FindNodeClosestToCoors(place, PATH_CAR, 100.0f);
        car->SetPosition(ThePaths.m_pathNodes[node].GetPosition() + CVector(0.0f, 0.0f, 1.0f));
        car->PlaceOnRoadProperly();
        CWorld::Add(car);
        CVehicleScenes::DriveAtOnce(car);
        SetStars(0);
        car->m_entityStatus = STATUS_PHYSICS;
        CCarCtrl::JoinCarWithRoadSystem(car);
        car->AutoPilot.m_nCarMission = CARMISSION_CRUISE;
        car->AutoPilot.m_nDrivingStyle = DRIVESTYLE_AVOID_CARS;
        car->AutoPilot.m_nCruiseSpeed = speed;
        return car;
    }
    static void Follow(const CVehicle &car) {
        LookFrom(car.GetPosition() - car.GetForward() * 8.0f + CVector(0.0f, 0.0f, 3.0f), car.GetHeading());
    }
    static int CountPolice(float range) {
        int count = 0;
        ForEach([&](CVehicle &vehicle) {
            count += vehicle.bIsLawEnforcer && (vehicle.GetPosition() - FindPlayerCoors()).Magnitude() < range;
        });
        return count;
    }
};

TEST_F(Pursuit, PoliceCatchesUpAtEachNumberOfStars) {
    const char *minutes = std::getenv("PELTO_MINUTES");
    const int seconds = minutes ? static_cast<int>(std::atof(minutes) * 60.0) : 40;
    CAutomobile *car = Flee(135, { -60.0f, 110.0f, 11.0f }, 18);
    CRoadBlocks::Init();
    int numCaughtUp = 0;
    for(int stars = 1; stars <= 6; stars++) {
        SetStars(stars);
        int near = 0, touches = 0, reversals = 0, first = -1, mostCars = 0;
        float speed = 0.0f;
        std::map<int, int> actions;
        for(int frame = 0; frame < seconds * 50; frame++) {
            Follow(*car);
            car->m_fHealth = std::max(car->m_fHealth, 400.0f); // he has a good mechanic
            Frame();
            CRoadBlocks::GenerateRoadBlocks();
            near += CountPolice(12.0f) > 0;
            mostCars = std::max(mostCars, CountPolice(200.0f));
            if(first < 0 && CountPolice(12.0f) > 0)
                first = frame / 50;
            speed += car->m_vecMoveSpeed.Magnitude() * 50.0f;
            ForEach([&](CVehicle &vehicle) {
                if(!vehicle.bIsLawEnforcer)
                    return;
                touches += vehicle.GetHasCollidedWith(car);
                int &last = actions[CPools::GetVehicleRef(&vehicle)];
                const bool isStuck = vehicle.AutoPilot.m_nTempAction == TEMPACTION_REVERSE &&
                                     vehicle.AutoPilot.m_nTempActionEndTime > CTimer::m_snTimeInMilliseconds + 1000;
                reversals += isStuck && last != TEMPACTION_REVERSE;
                if(minutes && isStuck && last != TEMPACTION_REVERSE)
                    std::printf(
                        "stuck at %.0f %.0f heading %.1f, mission %d, before type %d model %d, %.0f m from him\n",
                        vehicle.GetPosition().x, vehicle.GetPosition().y, vehicle.GetHeading(),
                        vehicle.AutoPilot.m_nCarMission,
                        vehicle.m_pDamageEntity ? int(vehicle.m_pDamageEntity->m_entityType) : -1,
                        vehicle.m_pDamageEntity ? vehicle.m_pDamageEntity->m_modelIndex : -1,
                        (vehicle.GetPosition() - car->GetPosition()).Magnitude());
                last = vehicle.AutoPilot.m_nTempAction;
            });
        }
        std::printf(
            "%d stars: police near after %d s and for %d %% of the time, %d touches, %d reversals, up to %d cars, "
            "his speed %.1f, health %.0f\n",
            stars, first, near * 100 / (seconds * 50), touches, reversals, mostCars, speed / (seconds * 50),
            car->m_fHealth);
        if(minutes) {
            int numPolice = 0;
            ForEach([&](CVehicle &vehicle) {
                numPolice += vehicle.bIsLawEnforcer;
                if(vehicle.IsLawEnforcementVehicle())
                    std::printf("  police %.0f m away, on duty %d, mission %d, status %d, driver %d, speed %.1f\n",
                                (vehicle.GetPosition() - car->GetPosition()).Magnitude(), vehicle.bIsLawEnforcer,
                                vehicle.AutoPilot.m_nCarMission, vehicle.m_entityStatus, vehicle.pDriver != nullptr,
                                vehicle.m_vecMoveSpeed.Magnitude() * 50.0f);
            });
            std::printf("  %d on duty, counted %d\n", numPolice, CCarCtrl::NumLawEnforcerCars);
        }
        car->Fix();
        car->m_fHealth = 1000.0f;
        numCaughtUp += first >= 0;
    }
    EXPECT_GE(numCaughtUp, 2); // of the five from two stars on
}

// Missions send cars to places: through the streets, and the last metres straight.
TEST_F(Pursuit, ACarFindsItsWayAcrossTown) {
    const CVector places[] = { { -250.0f, -150.0f, 11.0f }, { 300.0f, 60.0f, 11.0f }, { -60.0f, 110.0f, 11.0f } };
    CAutomobile *car = Flee(135, { 150.0f, -100.0f, 11.0f }, 20);
    car->AutoPilot.m_nCarMission = CARMISSION_NONE;
    for(CVector place : places) {
        place = ThePaths.m_pathNodes[ThePaths.FindNodeClosestToCoors(place, PATH_CAR, 100.0f)].GetPosition();
        const float distance = (place - car->GetPosition()).Magnitude();
        CCarAI::GetCarToGoToCoors(car, &place);
        float time = 0.0f;
        for(; time < 150.0f && car->AutoPilot.m_nCarMission != CARMISSION_NONE; time += 0.02f) {
            Follow(*car);
            car->m_fHealth = 1000.0f;
            Frame();
        }
        std::printf("%.0f m in %.0f s, then %.1f m from the place\n", distance, time,
                    (car->GetPosition() - place).Magnitude2D());
        EXPECT_LT((car->GetPosition() - place).Magnitude2D(), 5.0f);
    }
}

// Out of a side street, when he comes that way.
TEST_F(Pursuit, AnAmbushWaitsForHim) {
    CAutomobile *car = Flee(135, { -60.0f, 106.0f, 11.0f }, 12);
    const float DRIVES = 0.12f; // m in a step: whatever was in his way before
    for(int i = 0; i < 3000 && (i < 150 || car->m_vecMoveSpeed.Magnitude() < DRIVES); i++) {
        Follow(*car);
        Frame();
    }
    SetStars(2);
    const CVector2D place = car->GetPosition(), forward = car->GetForward();
    const CVector2D ahead = place + forward * 45.0f;
    const int node = ThePaths.FindNodeClosestToCoors({ ahead.x, ahead.y, car->GetPosition().z }, PATH_CAR, 100.0f);
    const CVector2D spawn = ThePaths.m_pathNodes[node].GetPosition(), target = place;
    const CVector2D low = spawn - CVector2D(12.0f, 12.0f), high = spawn + CVector2D(12.0f, 12.0f);
    CWorld::ClearCarsFromArea(low.x, low.y, 0.0f, high.x, high.y, 50.0f); // who lies in wait needs room
    CWorld::ClearPedsFromArea(low.x, low.y, 0.0f, high.x, high.y, 50.0f);
    CSetPieces::Init();
    CSetPieces::AddOne(SETPIECE_CAR_RAMMER, place - CVector2D(80.0f, 80.0f), place + CVector2D(80.0f, 80.0f), spawn,
                       target, spawn, target);
    float nearest = 1000.0f;
    int numRammers = 0;
    for(int i = 0; i < 400; i++) {
        Follow(*car);
        Frame();
        CSetPieces::Update();
        ForEach([&](CVehicle &vehicle) {
            if(!vehicle.bIsLawEnforcer || vehicle.AutoPilot.m_pTargetCar != car)
                return;
            numRammers++;
            nearest = std::min(nearest, (vehicle.GetPosition() - car->GetPosition()).Magnitude());
        });
    }
    std::printf("the ambush came %.1f m near\n", nearest);
    EXPECT_GT(numRammers, 0);
    EXPECT_LT(nearest, 20.0f);
    CSetPieces::Init();
}

// No door opens there: it moves until one does.
TEST_F(Pursuit, ACrewGetsOutFromBetweenTwoCars) {
    CWeaponInfo::Initialise();
    const int CURLEW = 219;
    const CVector place(45.0f, -164.0f, 22.0f);
    LookFrom(place);
    for(const int model : { int(MODEL_PLAYER), int(MODEL_COP), int(MODEL_POLICE_CAR), CURLEW })
        CStreaming::RequestModel(model, STREAMFLAGS_KEEP);
    CStreaming::LoadAllRequestedModels(false);
    CPlayerPed::SetupPlayerPed(0);
    FindPlayerPed()->Teleport(place + CVector(-9.0f, 0.0f, SOLES));
    SetStars(2);
    const auto putDown = [&](int model, float aside) {
        CAutomobile *car = new CAutomobile(model, VEHICLE_CREATED_RANDOM);
        car->SetPosition(place + CVector(0.0f, aside, 1.0f));
        car->SetHeading(DegToRad(-90.0f));
        car->PlaceOnRoadProperly();
        car->m_entityStatus = STATUS_ABANDONED;
        CWorld::Add(car);
        return car;
    };
    const float WIDTH = 2.3f; // m
    CAutomobile *police = putDown(MODEL_POLICE_CAR, 0.0f);
    for(const float side : { -WIDTH, WIDTH })
        putDown(CURLEW, side);
    police->ChangeLawEnforcerState(true);
    CCarAI::AddPoliceCarOccupants(police);
    ASSERT_TRUE(police->pDriver);
    police->m_entityStatus = STATUS_PHYSICS;
    police->AutoPilot.m_nCarMission = CARMISSION_NONE;
    police->AutoPilot.m_nCruiseSpeed = 0;
    CCarAI::TellOccupantsToLeaveCar(police);
    ASSERT_FALSE(police->IsRoomForPedToLeaveCar(CAR_DOOR_LF, nullptr));
    ASSERT_FALSE(police->IsRoomForPedToLeaveCar(CAR_DOOR_RF, nullptr));
    for(int i = 0; i < 1000 && police->pDriver; i++) {
        CTimer::Update();
        CWorld::Process();
    }
    EXPECT_FALSE(police->pDriver);
}

// Streets by the harbour have no fence.
TEST_F(Pursuit, PoliceKnowsWhereTheLandEnds) {
    const int node = ThePaths.FindNodeClosestToCoors({ -60.0f, 106.0f, 11.0f }, PATH_CAR, 100.0f);
    const CVector quay = ThePaths.m_pathNodes[node].GetPosition();
    LookFrom(quay);
    EXPECT_LT(CCarCtrl::FindEndOfLand(quay, CVector2D(0.0f, 1.0f), 120.0f), 40.0f);
    EXPECT_EQ(CCarCtrl::FindEndOfLand(quay, CVector2D(1.0f, 0.0f), 120.0f), 120.0f);
    const CVector pier(-262.0f, 190.0f, quay.z);
    EXPECT_FALSE(CCarCtrl::IsLandBetween(quay, pier));
    EXPECT_TRUE(CCarCtrl::IsLandBetween(quay, quay + CVector(60.0f, 5.0f, 0.0f)));
}
