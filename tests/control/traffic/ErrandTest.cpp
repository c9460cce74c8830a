#include "control/paths/TestPaths.h"
#include "control/traffic/CarAI.h"
#include "vehicles/base/ProvingGround.h"

// A street of 400 m across the field, which leads nowhere, and a car that is sent to places beside it.
class Errand : public ProvingGround {
protected:
    Errand() {
        for(int i = 0; i < 4; i++)
            m_paths.AddRoad(At(i * 100.0f, 0.0f), At((i + 1) * 100.0f, 0.0f));
        m_paths.Build();
    }
    static CVector At(float x, float y) { return { START + x, y, HEIGHT }; }

    TestPaths m_paths;
};

TEST_F(Errand, EndsBesideTheStreets) {
    const struct {
        const char *where;
        float x, y;
    } goals[] = { { "beyond the end of the street", 445.0f, 20.0f },
                  { "beside it, between two nodes", 200.0f, 50.0f },
                  { "beyond its beginning", -30.0f, -40.0f } };
    CAutomobile *car = Drive(FAMILY, START + 30.0f, -2.5f);
    car->m_entityStatus = STATUS_PHYSICS;
    for(const auto &[where, x, y] : goals) {
        const CVector goal = At(x, y);
        CCarAI::GetCarToGoToCoors(car, &goal);
        const float time = RunUntil([&] { return car->AutoPilot.m_nCarMission == CARMISSION_NONE; });
        EXPECT_LT((car->GetPosition() - goal).Magnitude2D(), 4.0f) << where << ", after " << time << " s";
    }
}

// No street leads nearer to the other one than he is himself.
TEST_F(Errand, WhoRamsACarOnAFieldStaysThere) {
    CAutomobile *prey = Park(FAMILY, START + 200.0f, 110.0f);
    CAutomobile *car = Drive(FAMILY, START + 30.0f, -2.5f);
    car->m_entityStatus = STATUS_PHYSICS;
    car->AutoPilot.m_nCruiseSpeed = 15;
    CCarCtrl::JoinCarWithRoadSystem(car);
    CCarAI::TellCarToRamOtherCar(car, prey);
    const auto touches = [&] { return car->GetHasCollidedWith(prey); };
    EXPECT_LT(RunUntil(touches), 60.0f) << "from the street";
    prey->Teleport(At(240.0f, 160.0f) + CVector(0.0f, 0.0f, prey->GetHeightAboveRoad()));
    Run(0.1f);
    EXPECT_LT(RunUntil(touches, 15.0f), 15.0f) << "and when he has got away";
}
