#include "peds/body/PeopleOnFlatGround.h"

class PedStates : public PeopleOnFlatGround {};

TEST_F(PedStates, WhatCannotBeIsReportedAndTheDeadStayDead) {
    CPed *dead = AddPed(), *fallen = AddPed(5.0f);
    dead->SetPedState(PED_DEAD);
    for(ePedState state : { PED_WANDER_PATH, PED_IDLE }) {
        dead->SetPedState(state);
        EXPECT_EQ(dead->m_nPedState, PED_DEAD);
    }
    fallen->SetPedState(PED_FALL);
    fallen->SetPedState(PED_ENTER_CAR);
    EXPECT_EQ(fallen->m_nPedState, PED_ENTER_CAR) << "whoever made him do it goes on with that";
    world.ExpectReports(3);

    dead->SetPedState(PED_NONE); // a medic has come
    EXPECT_EQ(dead->m_nPedState, PED_NONE);
}
