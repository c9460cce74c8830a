#include "peds/PeopleOnFlatGround.h"
#include "peds/population/PedRoute.h"

#include <vector>

class Objectives : public PeopleOnFlatGround {
protected:
    CPed *ped = AddPed();
    CPed *other = AddPed(5.0f);
};

TEST_F(Objectives, ComeBackOrAreForgotten) {
    // What he does, what he had in mind; what he is told; what he does and has in mind then.
    const struct {
        eObjective current, stored, told, thenCurrent, thenStored;
    } cases[] = {
        { OBJECTIVE_GUARD_ATTACK, OBJECTIVE_NONE, OBJECTIVE_KILL_CHAR_ON_FOOT, OBJECTIVE_KILL_CHAR_ON_FOOT,
          OBJECTIVE_GUARD_ATTACK },
        { OBJECTIVE_KILL_CHAR_ON_FOOT, OBJECTIVE_GUARD_SPOT, OBJECTIVE_FLEE_CHAR_ON_FOOT_ALWAYS,
          OBJECTIVE_FLEE_CHAR_ON_FOOT_ALWAYS, OBJECTIVE_GUARD_SPOT },
        { OBJECTIVE_ENTER_CAR_AS_DRIVER, OBJECTIVE_NONE, OBJECTIVE_KILL_CHAR_ON_FOOT, OBJECTIVE_ENTER_CAR_AS_DRIVER,
          OBJECTIVE_KILL_CHAR_ON_FOOT },
        { OBJECTIVE_KILL_CHAR_ANY_MEANS, OBJECTIVE_NONE, OBJECTIVE_ENTER_CAR_AS_DRIVER, OBJECTIVE_ENTER_CAR_AS_DRIVER,
          OBJECTIVE_KILL_CHAR_ANY_MEANS },
        { OBJECTIVE_KILL_CHAR_ON_FOOT, OBJECTIVE_NONE, OBJECTIVE_ENTER_CAR_AS_DRIVER, OBJECTIVE_ENTER_CAR_AS_DRIVER,
          OBJECTIVE_NONE },
        { OBJECTIVE_GUARD_SPOT, OBJECTIVE_WANDER, OBJECTIVE_WANDER, OBJECTIVE_GUARD_SPOT, OBJECTIVE_WANDER },
        { OBJECTIVE_WAIT_ON_FOOT_AT_ICE_CREAM_VAN, OBJECTIVE_NONE, OBJECTIVE_GOTO_CHAR_ON_FOOT,
          OBJECTIVE_GOTO_CHAR_ON_FOOT, OBJECTIVE_WAIT_ON_FOOT_AT_ICE_CREAM_VAN },
        { OBJECTIVE_GUARD_SPOT, OBJECTIVE_NONE, OBJECTIVE_SET_LEADER, OBJECTIVE_GUARD_SPOT, OBJECTIVE_NONE },
    };
    for(const auto &c : cases) {
        ped->m_nObjective = c.current;
        ped->m_nPrevObjective = c.stored;
        ped->SetObjective(c.told, other);
        EXPECT_EQ(ped->m_nObjective, c.thenCurrent) << objectiveNames[c.current] << ", " << objectiveNames[c.told];
        EXPECT_EQ(ped->m_nPrevObjective, c.thenStored) << objectiveNames[c.current] << ", " << objectiveNames[c.told];
    }
}

TEST_F(Objectives, RepeatsRefusalsAndBusyHands) {
    ped->SetObjective(OBJECTIVE_KILL_CHAR_ON_FOOT, other);
    ped->m_objectiveTimer = 77;
    ped->SetObjective(OBJECTIVE_KILL_CHAR_ON_FOOT, other);
    EXPECT_EQ(ped->m_objectiveTimer, 77u) << "told twice";
    ped->SetObjective(OBJECTIVE_KILL_CHAR_ON_FOOT, ped);
    EXPECT_EQ(ped->m_pedInObjective, other) << "not himself";
    ped->SetObjective(OBJECTIVE_LEAVE_CAR, static_cast<CEntity *>(nullptr));
    EXPECT_EQ(ped->m_nObjective, OBJECTIVE_KILL_CHAR_ON_FOOT) << "he is on foot";

    ped->m_nObjective = OBJECTIVE_ENTER_CAR_AS_DRIVER;
    ped->m_nPedState = PED_ENTER_CAR;
    ped->SetObjective(OBJECTIVE_NONE);
    EXPECT_TRUE(ped->m_nObjective == OBJECTIVE_ENTER_CAR_AS_DRIVER && ped->bStartWanderPathOnFoot);
    ped->ClearObjective();
    EXPECT_TRUE(ped->bClearObjectiveWhenFree);
    ped->m_nPedState = PED_DEAD;
    ped->SetObjective(OBJECTIVE_FLEE_ON_FOOT_TILL_SAFE);
    EXPECT_EQ(ped->m_nObjective, OBJECTIVE_ENTER_CAR_AS_DRIVER) << "the dead want nothing";
}

TEST_F(Objectives, EndAndGiveWayToWhatWasBefore) {
    ped->SetObjective(OBJECTIVE_GUARD_SPOT, CVector(0.0f, 0.0f, SOLES));
    ped->SetObjective(OBJECTIVE_KILL_CHAR_ON_FOOT, other);
    ped->SetObjectiveTimer(500);
    ped->SetObjectiveTimer(90000);
    Run(0.4f);
    EXPECT_EQ(ped->m_nObjective, OBJECTIVE_KILL_CHAR_ON_FOOT);
    Run(1.0f);
    EXPECT_EQ(ped->m_nObjective, OBJECTIVE_GUARD_SPOT) << "and it lasts";
}

TEST_F(Objectives, RoutesStopTurnBackOrLoop) {
    const CVector points[] = { { 0.0f, 0.0f, SOLES }, { 20.0f, 0.0f, SOLES }, { 40.0f, 0.0f, SOLES } };
    const struct {
        int16_t type;
        std::vector<int> visits;
    } routes[] = { { 1, { 1, 2, 2, 2, 2 } }, { 2, { 1, 2, 1, 0, 1 } }, { 3, { 1, 2, 0, 1, 2 } } };
    CRouteNode::Initialise();
    CRouteNode::AddRoutePoint(4, points[0]);
    for(const CVector &point : points)
        CRouteNode::AddRoutePoint(5, point);
    CRouteNode::AddRoutePoint(6, points[0]);
    for(const auto &route : routes) {
        ped->SetObjective(OBJECTIVE_NONE);
        ped->SetObjective(OBJECTIVE_FOLLOW_ROUTE, 5, route.type);
        for(const int visit : route.visits) {
            EXPECT_EQ(ped->m_vecObjectiveTarget, points[visit]) << "type " << route.type;
            ped->Teleport(ped->m_vecObjectiveTarget);
            ped->ProcessObjective();
        }
    }
    ped->SetFollowRoute(9, 0); // nobody laid it
    EXPECT_EQ(ped->GetNextPointOnRoute(), -1);
}
