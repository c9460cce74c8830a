#include "collision/Collision.h"
#include "core/camera/Camera.h"
#include "renderer/water/WaterLevel.h"
#include "vehicles/base/ProvingGround.h"

// A speedboat at full speed to the south, where the demo city lies.
class Harbour : public ProvingGround {
protected:
    static CVehicle *Steer(const CVector &start, float heading) {
        const int SPEEDBOAT = 182;
        CWaterLevel::Initialise("DATA\\WATER.DAT");
        CCollision::SortOutCollisionAfterLoad();
        CStreaming::LoadSceneCollision(start);
        TheCamera.SetPosition(start);
        CVehicle *boat = CVehicleScenes::PutDown(SPEEDBOAT, start, heading);
        CVehicleScenes::DriveAtOnce(boat);
        return boat;
    }
    static CVehicle *RunAground(const CVector &start) {
        CVehicle *boat = Steer(start, PI);
        Run(1.0f);
        Pad().Cross = 255;
        RunUntil([&] { return SpeedOf(boat) > 70.0f; }, 10.0f);
        const auto isStopped = [&] {
            CStreaming::LoadSceneCollision(boat->GetPosition()); // the ground comes along, as in play
            return SpeedOf(boat) < 15.0f;
        };
        RunUntil(isStopped, 15.0f);
        Pad() = {};
        Pad().Square = 255;
        Run(5.0f);
        return boat;
    }
};

TEST_F(Harbour, TheQuayDentsABoatWhichBacksOff) {
    CVehicle *boat = RunAground({ 165.0f, 230.0f, 6.0f });
    EXPECT_NEAR(boat->m_fHealth, 750.0f, 150.0f);
    EXPECT_TRUE(boat->bIsInWater);
    EXPECT_GT(SpeedOf(boat), 10.0f);
    GetOut(boat);
}

TEST_F(Harbour, OnTheBeachItStrands) {
    CVehicle *boat = RunAground({ -420.0f, 250.0f, 6.0f });
    EXPECT_GT(boat->m_fHealth, 500.0f);
    EXPECT_FALSE(boat->bIsInWater);
    EXPECT_LT(SpeedOf(boat), 1.0f);
    EXPECT_GT(boat->GetUp().z, 0.9f);
    GetOut(boat);
}

TEST_F(Harbour, WhoGetsInFromTheQuaySeesHisBoat) {
    CVehicle *boat = Steer({ 165.0f, 130.2f, 6.0f }, HALFPI);
    const auto look = [](float seconds) { RunUntil([] { return TheCamera.Process(), false; }, seconds); };
    look(1.0f);
    TheCamera.GetActiveCam().Source = boat->GetPosition() + CVector(0.0f, -5.0f, 3.5f); // over the quay
    TheCamera.GetActiveCam().m_bRestartMode = true;
    look(1.0f);
    EXPECT_GT((TheCamera.GetPosition() - boat->GetPosition()).Magnitude2D(), 5.0f);
    GetOut(boat);
}
