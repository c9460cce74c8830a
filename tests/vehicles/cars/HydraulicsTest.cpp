#include "modelinfo/ModelIndices.h"
#include "vehicles/base/ProvingGround.h"

class Hydraulics : public ProvingGround {
protected:
    // How much higher one side stands, m.
    static float GetTilt(const CAutomobile *car, const CVector &axis) { return DotProduct(axis, CVector(0, 0, 1)) * 2; }
};

TEST_F(Hydraulics, TiltTheCarAndLetItHop) {
    CAutomobile *car = Drive(MODEL_HYDRAULICS_CAR), *other = Park(MODEL_HYDRAULICS_CAR, START + 20.0f);
    Run(2.0f);
    const float rest = car->GetPosition().z, otherRest = other->GetPosition().z;
    ASSERT_LT(std::fabs(GetTilt(car, car->GetForward())), 0.02f);

    Pad().RightStickY = 128;
    Run(1.0f);
    EXPECT_GT(GetTilt(car, car->GetForward()), 0.05f);
    Pad().RightStickY = 0;
    Pad().RightStickX = 128;
    Run(1.0f);
    EXPECT_GT(GetTilt(car, car->GetRight()), 0.1f);
    Pad() = {};
    Run(2.0f);
    EXPECT_NEAR(car->GetPosition().z, rest, 0.02f);

    float highest = 0.0f;
    Pad().LeftShock = 255;
    for(int i = 0; i < 50; i++) {
        Frame();
        Pad() = {};
        highest = std::max(highest, car->GetPosition().z);
    }
    Pad() = {};
    EXPECT_GT(highest, rest + 0.2f);
    EXPECT_LT(highest, rest + 1.5f);
    EXPECT_GT(car->GetUp().z, 0.95f) << "on its wheels again";
    Run(2.0f);
    EXPECT_NEAR(other->GetPosition().z, otherRest, 0.01f) << "only the one that the player drives";
}
