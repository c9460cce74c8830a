#include "collision/SurfaceTable.h"
#include "core/player/PlayerInfo.h"
#include "peds/population/Population.h"
#include "vehicles/base/ProvingGround.h"

class PaidCompany : public ProvingGround {
protected:
    static constexpr int PERSON = 7;

    PaidCompany() {
        const float HALF = 5.0f;
        const CVector a(-HALF, -HALF, 0.0f), b(HALF, -HALF, 0.0f), c(HALF, HALF, 0.0f), d(-HALF, HALF, 0.0f);
        MadeModel lawn;
        lawn.AddTriangle(a, c, b, SURFACE_GRASS);
        lawn.AddTriangle(a, d, c, SURFACE_GRASS);
        m_lawn = std::make_unique<CTestModel>(FIELD + 1, lawn);
        m_building = CTestCity::Place(new CBuilding, FIELD + 1, { START, 0.0f, HEIGHT + 0.02f });
    }
    ~PaidCompany() override {
        CWorld::Remove(m_building);
        delete m_building;
    }

    std::unique_ptr<CTestModel> m_lawn;
    CBuilding *m_building;
};

// On the road she only waits. On the lawn it does him good, costs money, and ends.
TEST_F(PaidCompany, StaysOffTheRoadsAsLongAsItIsPaid) {
    CAutomobile *car = Drive(FAMILY, START + 30.0f);
    CPlayerInfo &player = FindPlayerInfo();
    CPed *guest = CPopulation::AddPed(PEDTYPE_PROSTITUTE, PERSON, { START + 30.0f, 3.0f, HEIGHT + 1.04f });
    guest->m_nObjective = OBJECTIVE_ENTER_CAR_AS_PASSENGER;
    guest->WarpPedIntoCar(car);
    guest->m_nObjective = OBJECTIVE_NONE;
    player.m_nMoney = 300;
    player.m_pPed->m_fHealth = 50.0f;
    player.m_pSolicitingPed = guest;
    player.m_nNextServiceTime = CTimer::m_snTimeInMilliseconds + 3000;
    player.m_nNextChargeTime = CTimer::m_snTimeInMilliseconds + 1000;
    player.m_nServiceInterval = 1000;
    Run(10.0f);
    EXPECT_EQ(player.m_pPed->m_fHealth, 50.0f);
    EXPECT_NEAR(player.m_nMoney, 290, 2);

    car->Teleport({ START, 0.0f, HEIGHT + 0.02f + car->GetHeightAboveRoad() });
    EXPECT_NEAR(RunUntil([&] { return !player.m_pSolicitingPed; }, 60.0f), 26.0f, 5.0f);
    EXPECT_NEAR(player.m_pPed->m_fHealth, 82.0f, 8.0f);
    EXPECT_LT(RunUntil([&] { return !guest->m_bInVehicle; }, 10.0f), 5.0f);
    CPopulation::RemovePed(guest);
}
