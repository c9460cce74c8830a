#include "modelinfo/2dEffect.h"
#include "peds/fight/FightingRing.h"
#include "peds/kinds/PedAttractor.h"
#include "renderer/sky/Weather.h"

class KeptFromPlaces : public Fights {};

TEST_F(KeptFromPlaces, WhoCannotGetToASeatGoesOn) {
    CTestModel wall(FIELD + 1, { 15.0f, 0.5f, 2.0f });
    for(const bool hasWall : { true, false }) {
        SCOPED_TRACE(hasWall);
        CMatrix place;
        place.SetTranslate(START, 10.0f, HEIGHT);
        C2dEffect seat;
        seat.pos = ZERO_VECTOR;
        seat.type = EFFECT_PED_ATTRACTOR;
        seat.pedattr.type = ATTRACTOR_SEAT;
        seat.pedattr.useDir = seat.pedattr.queueDir = CVector(0.0f, -1.0f, 0.0f);
        CPed *ped = AddPed(0.0f, 0.0f);
        ped->m_nCreatedBy = PED_CREATED_BY_POPULATION;
        ASSERT_TRUE(GetPedAttractorManager()->RegisterPedWithAttractor(ped, &seat, place));
        CBuilding *building =
            hasWall ? CTestCity::Place(new CBuilding, FIELD + 1, CVector(START, 5.0f, HEIGHT + 2.0f)) : nullptr;
        Run(15.0f);
        EXPECT_EQ(ped->m_attractor != nullptr, !hasWall);
        if(ped->m_attractor)
            GetPedAttractorManager()->DeRegisterPed(ped, ped->m_attractor);
        delete ped;
        if(!building)
            continue;
        CWorld::Remove(building);
        delete building;
    }
}

TEST_F(KeptFromPlaces, WhoIsPushedOutOfAShelterComesBack) {
    const float MIDDLE = 5.0f, HALF_ROOF = 2.0f; // m
    CTestModel roof(FIELD + 1, { HALF_ROOF, HALF_ROOF, 0.1f });
    CBuilding *building = CTestCity::Place(new CBuilding, FIELD + 1, CVector(START, MIDDLE, HEIGHT + 3.0f));
    CMatrix place;
    place.SetTranslate(START, MIDDLE, HEIGHT + SOLES);
    C2dEffect shelter = {};
    shelter.type = EFFECT_PED_ATTRACTOR;
    shelter.pedattr.type = ATTRACTOR_SHELTER;
    shelter.pedattr.useDir = shelter.pedattr.queueDir = CVector(0.0f, -1.0f, 0.0f);
    CWeather::Rain = 0.8f;
    CPedAttractorManager &manager = *GetPedAttractorManager();
    const auto isAtPlace = [](const CPed *ped) {
        return ped->m_nObjective == OBJECTIVE_WAIT_ON_FOOT_AT_SHELTER &&
               (ped->GetPosition() - ped->m_vecObjectiveTarget).Magnitude2D() < ped->m_attractor->m_fArriveRange;
    };

    CPed *first = AddPed(0.0f, 0.0f), *second = AddPed(1.0f, 0.0f);
    ASSERT_TRUE(manager.RegisterPedWithAttractor(first, &shelter, place));
    Run(10.0f);
    ASSERT_TRUE(isAtPlace(first));
    const CVector his = first->m_vecObjectiveTarget;
    first->SetPosition(CVector(START, MIDDLE + HALF_ROOF + 0.5f, first->GetPosition().z));
    ASSERT_TRUE(manager.RegisterPedWithAttractor(second, &shelter, place));
    EXPECT_FALSE(second->m_vecObjectiveTarget == his) << "nobody takes it meanwhile";
    Run(10.0f);
    EXPECT_TRUE(isAtPlace(first));
    EXPECT_TRUE(isAtPlace(second));
    EXPECT_TRUE(first->m_vecObjectiveTarget == his);

    CWeather::Rain = 0.0f;
    Run(0.1f);
    EXPECT_FALSE(first->m_attractor || second->m_attractor);
    delete first;
    delete second;
    CWorld::Remove(building);
    delete building;
}
