#include "audio/Sounds.h"
#include "core/camera/Camera.h"
#include "core/debug/CallRecord.h"
#include "core/events/Fire.h"
#include "modelinfo/ModelIndices.h"
#include "objects/Projectile.h"
#include "peds/kinds/CivilianPed.h"
#include "renderer/water/WaterCannons.h"
#include "vehicles/base/ProvingGround.h"
#include "weapons/WeaponInfo.h"
#include "weapons/shots/ProjectileInfo.h"

class SpecialCars : public ProvingGround {
protected:
    template <class Until>
    static float Spray(Until until, float limit) {
        return RunUntil(
            [&] {
                CWaterCannons::Update();
                gFireManager.Update();
                return until();
            },
            limit);
    }
};

// Driven by the player, and by its crew.
TEST_F(SpecialCars, FireEnginesPutOutFires) {
    for(const bool isPlayers : { true, false }) {
        gFireManager = {};
        CAutomobile *engine = isPlayers ? Drive(MODEL_FIRE_TRUCK) : Park(MODEL_FIRE_TRUCK);
        const CVector place = { START + 20.0f, 0.0f, HEIGHT };
        gFireManager.StartFire(place, 1.0f, false);
        ASSERT_EQ(gFireManager.GetTotalActiveFires(), 1u);
        if(!isPlayers) {
            CPed *driver = new CCivilianPed(PEDTYPE_FIREMAN);
            engine->SetDriver(driver);
            driver->m_pMyVehicle = engine;
            driver->m_bInVehicle = true;
            driver->SetPedState(PED_DRIVING);
            engine->m_entityStatus = STATUS_PHYSICS;
            engine->AutoPilot.m_nCarMission = CARMISSION_NONE;
        } else
            Pad().Circle = 255;
        EXPECT_LT(Spray([] { return gFireManager.GetTotalActiveFires() == 0; }, 25.0f), 20.0f) << isPlayers;
        CPed *driver = isPlayers ? nullptr : engine->pDriver;
        GetOut(engine);
        delete driver;
    }
}

// The view follows the jet, and the jet follows the free view.
TEST_F(SpecialCars, ThePlayerLooksWhereHisHosePoints) {
    for(const bool isFree : { false, true }) {
        CAutomobile *engine = Drive(MODEL_FIRE_TRUCK);
        CCamera::bFreeCam = isFree;
        const auto watch = [](float seconds) {
            RunUntil(
                [] {
                    TheCamera.Process();
                    return false;
                },
                seconds);
        };
        watch(1.0f);
        Pad().Circle = 255;
        if(isFree)
            Pad().RightStickX = 100;
        else
            engine->m_gunYaw = 0.7f;
        watch(0.5f);
        Pad().RightStickX = 0;
        watch(1.5f);
        const CVector jet =
            Multiply3x3(engine->GetMatrix(), CVector(std::sin(engine->m_gunYaw), std::cos(engine->m_gunYaw), 0.0f));
        EXPECT_GT(std::abs(engine->m_gunYaw), 0.2f) << isFree;
        EXPECT_GT(DotProduct2D(TheCamera.GetForward(), jet), 0.9f) << isFree << " " << engine->m_gunYaw;
        GetOut(engine);
        CCamera::bFreeCam = false;
        TheCamera.Init();
    }
}

// A wall beside the rotor breaks it; over a flower tub it passes.
TEST_F(SpecialCars, RotorsBreakOnWalls) {
    for(const float height : { 6.0f, 1.2f }) {
        SCOPED_TRACE(height);
        const bool isWall = height > 2.0f;
        CTestModel model(FIELD + 1, { 0.5f, isWall ? 10.0f : 0.5f, height / 2.0f });
        CAutomobile *heli = Drive(199);
        const CVector &place = heli->GetPosition();
        CBuilding *building = CTestCity::Place(new CBuilding, FIELD + 1,
                                               { place.x, place.y + (isWall ? 3.0f : 5.1f), HEIGHT + height / 2.0f });
        Pad().Cross = 255;
        Run(6.0f);
        EXPECT_EQ(heli->m_fHealth < 1000.0f, isWall);
        CWorld::Remove(building);
        delete building;
        GetOut(heli);
    }
}

// Both have a gun that fires as long as it is held; rockets leave only the gunship, from either side in turn.
TEST_F(SpecialCars, HelicoptersShootAhead) {
    CWeaponInfo::Initialise();
    CProjectileInfo::Initialise();
    for(const int model : { int(MODEL_SEA_HELI), int(MODEL_GUNSHIP) }) {
        SCOPED_TRACE(model);
        CAutomobile *heli = Drive(model);
        heli->SetPosition(heli->GetPosition() + CVector(0.0f, 0.0f, 2.0f)); // its gun hangs low
        heli->bFrozen = true;
        CAutomobile *target = Park(COACH, START + 25.0f);
        AudioCalls.Clear();
        Pad().RightShoulder1 = 255;
        Run(1.0f);
        EXPECT_GE(AudioCalls.Count("cRzAudio::PlayOneShot", SOUND_SHOT), 15);
        EXPECT_LT(target->m_fHealth, 1000.0f);

        Pad() = {};
        Run(0.5f);
        float side[2] = { 0.0f, 0.0f };
        for(float &aside : side) {
            Pad().Circle = 255;
            Frame();
            Pad() = {};
            for(int i = 0; i < NUM_PROJECTILES; i++)
                if(const CProjectile *rocket = CProjectileInfo::ms_apProjectile[i])
                    aside = DotProduct(rocket->GetPosition() - heli->GetPosition(), heli->GetRight());
            Run(2.0f);
        }
        EXPECT_EQ(side[0] * side[1] < 0.0f, model == MODEL_GUNSHIP);
        GetOut(target);
        GetOut(heli);
    }
    CProjectileInfo::Shutdown();
}

TEST_F(SpecialCars, ThePlayerShootsFromHisWindow) {
    CWeaponInfo::Initialise();
    CAutomobile *car = Drive(FAMILY);
    CPlayerPed *player = FindPlayerPed();
    CStreaming::RequestModel(CWeaponInfo::GetWeaponInfo(WEAPONTYPE_UZI)->m_nModelId, 0);
    CStreaming::LoadAllRequestedModels(false);
    player->GiveWeapon(WEAPONTYPE_UZI, 100, true);
    player->SetCurrentWeapon(WEAPONTYPE_UZI);
    CAutomobile *target = Park(SMALL, START, 6.0f);
    Pad().LeftShoulder2 = 255;
    Pad().Circle = 255;
    Run(3.0f);
    EXPECT_LT(player->GetWeapon().m_nAmmoTotal, 90u);
    EXPECT_LT(target->m_fHealth, 1000.0f);
    GetOut(target);
    GetOut(car);
}
