#include "modelinfo/2dEffect.h"
#include "peds/fight/FightingRing.h"
#include "peds/kinds/PedAttractor.h"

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
