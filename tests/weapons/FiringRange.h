#pragma once

#include "TestModels.h"
#include "TestVehicles.h"
#include "TestWorld.h"
#include "collision/ColStore.h"
#include "core/events/EventList.h"
#include "core/events/Fire.h"
#include "core/player/PlayerInfo.h"
#include "core/player/Stats.h"
#include "entities/Building.h"
#include "modelinfo/ModelIndices.h"
#include "objects/Object.h"
#include "peds/kinds/CivilianPed.h"
#include "peds/player/PlayerPed.h"
#include "renderer/effects/Particle.h"
#include "weapons/Weapon.h"
#include "weapons/WeaponInfo.h"

// Somebody who stands where the test has put him, and has no will of his own.
template <class Ped>
class CTestPerson : public Ped {
public:
    using Ped::Ped;
    void ProcessControl() override {}
};

// Flat ground at height 0, people, cars and walls to shoot at, and weapons that a test makes up.
class FiringRange : public testing::Test {
protected:
    FiringRange() {
        CColStore::Initialise();
        CParticle::Initialise();
        CEventList::Initialise();
        gFireManager = {};
        CWeapon::InitialiseWeapons();
        CStats::Init();
        city.Place(new CBuilding, GROUND, { 0.0f, 0.0f, -1.0f });
    }
    ~FiringRange() override {
        FindPlayerInfo().m_pPed = nullptr;
        CColStore::Shutdown();
    }

    CPed *AddPed(const CVector &position, ePedType type = PEDTYPE_CIVMALE) {
        return city.Place(new CTestPerson<CCivilianPed>(type), BODY, position);
    }
    CPlayerPed *AddPlayer(const CVector &position) {
        return FindPlayerInfo().m_pPed = city.Place(new CTestPerson<CPlayerPed>, BODY, position);
    }
    CTestCar *AddCar(const CVector &position) {
        CTestCar *car = city.Place(new CTestCar(VEHICLE_CREATED_RANDOM), CAR, position);
        car->m_fMass = 1400.0f;
        car->m_fTurnMass = 3000.0f;
        car->bCanBeDamaged = true;
        return car;
    }
    CBuilding *AddWall(const CVector &position) { return city.Place(new CBuilding, WALL, position); }

    static CWeaponInfo &Info(eWeaponType type) { return *CWeaponInfo::GetWeaponInfo(type); }
    static CWeaponInfo &MakeGun(eWeaponType type) {
        CWeaponInfo &info = Info(type);
        info.m_fRange = 50.0f;
        info.m_nDamage = 25;
        info.m_nAmountofAmmunition = 10;
        info.m_nReload = 1000;
        info.m_nFiringRate = 200;
        info.m_nFlags = WEAPONFLAG_CAN_AIM;
        info.m_nWeaponSlot = 3;
        return info;
    }
    static bool Happened(eEventType type) {
        int index;
        return CEventList::GetEvent(type, &index);
    }
    // A frame as the game has it, as far as weapons go.
    void Run(float seconds) {
        world.Run(seconds, [] {
            CEventList::Update();
            gFireManager.Update();
            CWeapon::UpdateWeapons();
            CWorld::Process();
        });
    }

    static constexpr int BODY = 1000, CAR = 1001, GROUND = 1002, WALL = 1003, BARREL = 1004;
    CTestWorld world;
    CTestCity city;
    CTestModel body{ BODY, { 0.3f, 0.3f, 1.0f } }, car{ CAR, { 0.9f, 2.0f, 0.6f } };
    CTestModel ground{ GROUND, { 200.0f, 200.0f, 1.0f } }, wall{ WALL, { 3.0f, 0.2f, 8.0f } };
    CTestModel barrel{ BARREL, { 0.3f, 0.3f, 0.5f } };
    CTestModel grenade{ MODEL_GRENADE, MakeBall() }, gas{ MODEL_TEAR_GAS, MakeBall() };
    CTestModel bottle{ MODEL_MOLOTOV, MakeBall() }, rocket{ MODEL_ROCKET, MakeBall() };

private:
    static MadeModel MakeBall() {
        MadeModel ball;
        ball.AddSphere({ 0.0f, 0.0f, 0.0f }, 0.1f);
        return ball;
    }
};
