#include "core/pools/Pools.h"
#include "modelinfo/ModelIndices.h"
#include "vehicles/air/Plane.h"
#include "vehicles/base/ProvingGround.h"
#include "vehicles/places/MakeVehicle.h"

#include <algorithm>
#include <vector>

class Planes : public ProvingGround {
protected:
    static const uint32_t ROUND = 524288; // ms

    Planes() { CPlane::InitPlanes(); }
    ~Planes() override { CPlane::Shutdown(); }

    static std::vector<CPlane *> FindAll(int model) {
        std::vector<CPlane *> planes;
        for(CVehicle *vehicle : *CPools::ms_pVehiclePool)
            if(vehicle->m_modelIndex == model)
                planes.push_back(static_cast<CPlane *>(vehicle));
        return planes;
    }
    static void PassTime(uint32_t ms) {
        CTimer::m_snTimeInMilliseconds += ms;
        CPlane::UpdatePlanes();
    }
    static void Fly(float seconds) {
        world->Run(seconds, [] {
            CPlane::UpdatePlanes();
            CWorld::Process();
        });
    }
};

TEST_F(Planes, AirlinersStartFlyAndLandWithoutAJump) {
    const std::vector<CPlane *> planes = FindAll(MODEL_AIRLINER);
    ASSERT_EQ(planes.size(), 3u);
    const uint32_t STEP = 256;
    float highest = 0.0f, lowest = 1000.0f, steepest = 1.0f, longest = 0.0f;
    CVector last;
    for(uint32_t time = 0; time <= ROUND; time += STEP) {
        PassTime(STEP);
        planes[0]->ProcessControl();
        const CVector place = planes[0]->GetPosition();
        highest = std::max(highest, place.z);
        lowest = std::min(lowest, place.z);
        steepest = std::min(steepest, planes[0]->GetUp().z);
        if(time > 0)
            longest = std::max(longest, (place - last).Magnitude());
        last = place;
    }
    EXPECT_NEAR(lowest, 18.3f, 0.1f) << "wheels on the runway";
    EXPECT_GT(highest, 150.0f);
    EXPECT_GT(steepest, 0.8f) << "nobody aboard spills his coffee";
    EXPECT_LT(longest, 16.0f) << "60 m/s and no jump";
    // A third of the round apart, in time.
    const float first = PlanePathPosition[1];
    PassTime(ROUND / 3 * 2 + 1);
    EXPECT_NEAR(PlanePathPosition[2], first, 1.0f);
}

TEST_F(Planes, NobodyDrivesThem) {
    for(const int model : { MODEL_AIRLINER, MODEL_LIGHT_PLANE, MODEL_POLICE_HELI })
        EXPECT_EQ(MakeVehicle(model, VEHICLE_CREATED_BY_MISSION), nullptr) << "it would be a car without wheels";
}

TEST_F(Planes, ARocketBringsAnAirlinerDown) {
    Fly(0.1f);
    const CVector place = FindAll(MODEL_AIRLINER)[0]->GetPosition(), near = place + CVector(0.0f, 20.0f, 0.0f);
    EXPECT_TRUE(CPlane::TestRocketCollision(&near));
    EXPECT_FALSE(CPlane::TestRocketCollision(&near)) << "it is hit already";
    Fly(2.5f);
    EXPECT_EQ(FindAll(MODEL_AIRLINER).size(), 3u);
    Fly(0.5f);
    EXPECT_EQ(FindAll(MODEL_AIRLINER).size(), 2u);
    CPlane::InitPlanes();
    EXPECT_EQ(FindAll(MODEL_AIRLINER).size(), 3u) << "a new one, and none twice";
}

TEST_F(Planes, AMissionHasALightPlaneOfItsOwn) {
    CPlane::CreateIncomingCesna();
    CPlane::CreateIncomingCesna();
    CPlane::CreateDropOffCesna();
    EXPECT_EQ(FindAll(MODEL_LIGHT_PLANE).size(), 2u) << "the first one made room";
    Fly(1.0f);
    const CVector start = CPlane::FindDrugPlaneCoordinates();
    Fly(1.0f);
    const CVector place = CPlane::FindDrugPlaneCoordinates();
    EXPECT_GT(place.z, 20.0f);
    EXPECT_GT((place - start).Magnitude(), 5.0f);
    EXPECT_FALSE(CPlane::HasCesnaBeenDestroyed());
    EXPECT_TRUE(CPlane::TestRocketCollision(&place));
    Fly(5.0f);
    EXPECT_TRUE(CPlane::HasCesnaBeenDestroyed() && CPlane::HasDropOffCesnaBeenShotDown()) << "they fly together";
    EXPECT_TRUE(FindAll(MODEL_LIGHT_PLANE).empty());
}

TEST_F(Planes, KeepCompanyOnlyToAPlayerWhoFlies) {
    const int HELICOPTER = 199;
    CAutomobile *heli = Drive(HELICOPTER);
    const auto fly = [] {
        CStreaming::LoadAllRequestedModels(false);
        PassTime(1000);
    };
    for(int i = 0; i < 9; i++)
        fly();
    EXPECT_TRUE(FindAll(MODEL_LIGHT_PLANE).empty());
    for(int i = 0; i < 5; i++)
        fly();
    EXPECT_EQ(FindAll(MODEL_LIGHT_PLANE).size(), 5u);
    EXPECT_EQ(FindAll(MODEL_POLICE_HELI).size(), 4u);
    GetOut(heli);
    for(int i = 0; i < 12; i++)
        fly();
    EXPECT_TRUE(FindAll(MODEL_LIGHT_PLANE).empty());
    EXPECT_TRUE(FindAll(MODEL_POLICE_HELI).empty());
    EXPECT_EQ(FindAll(MODEL_AIRLINER).size(), 3u);
}
