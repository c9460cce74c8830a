// What a ped wants becomes what he does: once a frame.

#include "peds/objectives/ObjectiveSteps.h"

#include <array>

// Null: nothing to do but to wait for its end.
static ObjectiveStep *const steps[] = {
    nullptr,             // OBJECTIVE_NONE
    WaitOnFoot,          // OBJECTIVE_WAIT_ON_FOOT
    WaitForCop,          // OBJECTIVE_WAIT_ON_FOOT_FOR_COP
    FleeTillSafe,        // OBJECTIVE_FLEE_ON_FOOT_TILL_SAFE
    GuardSpot,           // OBJECTIVE_GUARD_SPOT
    nullptr,             // OBJECTIVE_GUARD_AREA
    WaitInCar,           // OBJECTIVE_WAIT_IN_CAR
    WaitInCar,           // OBJECTIVE_WAIT_IN_CAR_THEN_GETOUT
    HuntOnFoot,          // OBJECTIVE_KILL_CHAR_ON_FOOT
    HuntByAnyMeans,      // OBJECTIVE_KILL_CHAR_ANY_MEANS
    FleeFromSomebody,    // OBJECTIVE_FLEE_CHAR_ON_FOOT_TILL_SAFE
    FleeFromSomebody,    // OBJECTIVE_FLEE_CHAR_ON_FOOT_ALWAYS
    GoToSomebody,        // OBJECTIVE_GOTO_CHAR_ON_FOOT
    GoToSomebody,        // OBJECTIVE_GOTO_CHAR_ON_FOOT_WALKING
    HassleSomebody,      // OBJECTIVE_HASSLE_CHAR
    FollowInFormation,   // OBJECTIVE_FOLLOW_CHAR_IN_FORMATION
    LeaveCar,            // OBJECTIVE_LEAVE_CAR
    EnterCarAsPassenger, // OBJECTIVE_ENTER_CAR_AS_PASSENGER
    EnterCarAsDriver,    // OBJECTIVE_ENTER_CAR_AS_DRIVER
    nullptr,             // OBJECTIVE_FOLLOW_CAR_IN_CAR
    nullptr,             // OBJECTIVE_FIRE_AT_OBJ_FROM_VEHICLE
    DestroyObject,       // OBJECTIVE_DESTROY_OBJ
    DestroyCar,          // OBJECTIVE_DESTROY_CAR
    DriveToArea,         // OBJECTIVE_GOTO_AREA_ANY_MEANS
    GoToArea,            // OBJECTIVE_GOTO_AREA_ON_FOOT
    GoToArea,            // OBJECTIVE_RUN_TO_AREA
    nullptr,             // OBJECTIVE_GOTO_AREA_IN_CAR
    nullptr,             // OBJECTIVE_FOLLOW_CAR_ON_FOOT_WOFFSET
    GuardByAttack,       // OBJECTIVE_GUARD_ATTACK
    nullptr,             // OBJECTIVE_SET_LEADER
    FollowRoute,         // OBJECTIVE_FOLLOW_ROUTE
    HailVehicle,         // OBJECTIVE_SOLICIT_VEHICLE
    WaitForTaxi,         // OBJECTIVE_TAKE_TAXI
    CatchTrain,          // OBJECTIVE_CATCH_TRAIN
    BuyIceCream,         // OBJECTIVE_BUY_ICECREAM
    StealCar,            // OBJECTIVE_STEAL_ANY_CAR
    StealCar,            // OBJECTIVE_STEAL_ANY_MISSION_CAR
    RobSomebody,         // OBJECTIVE_MUG_CHAR
    LeaveCarAndDie,      // OBJECTIVE_LEAVE_CAR_AND_DIE
    GoToAttractor,       // OBJECTIVE_GOTO_SEAT
    GoToAttractor,       // OBJECTIVE_GOTO_ATM
    LeaveCar,            // OBJECTIVE_FLEE_CAR
    nullptr,             // OBJECTIVE_SUNBATHE
    GoToAttractor,       // OBJECTIVE_GOTO_BUS_STOP
    GoToAttractor,       // OBJECTIVE_GOTO_PIZZA
    GoToAttractor,       // OBJECTIVE_GOTO_SHELTER
    AimAtSomebody,       // OBJECTIVE_AIM_GUN_AT
    WanderLater,         // OBJECTIVE_WANDER
    WaitInShelter,       // OBJECTIVE_WAIT_ON_FOOT_AT_SHELTER
    GoToArea,            // OBJECTIVE_SPRINT_TO_AREA
    KillOnBoat,          // OBJECTIVE_KILL_CHAR_ON_BOAT
    WaitForDeal,         // OBJECTIVE_SOLICIT_PED
    WaitForBus,          // OBJECTIVE_WAIT_AT_BUS_STOP
    GoToAttractor,       // OBJECTIVE_GOTO_ICE_CREAM_VAN_ON_FOOT
    WaitAtIceCreamVan,   // OBJECTIVE_WAIT_ON_FOOT_AT_ICE_CREAM_VAN
};
static_assert(std::size(steps) == NUM_OBJECTIVES, "one step for each objective, in that order");

static ObjectiveTarget FindTarget(const CPed &ped) {
    const CEntity *target = ped.m_carInObjective;
    if(const CPed *other = ped.m_pedInObjective) {
        const bool isSeated = other->m_bInVehicle && other->m_pMyVehicle && other->m_nPedState != PED_DRAG_FROM_CAR;
        target = isSeated ? static_cast<const CEntity *>(other->m_pMyVehicle) : other;
    }
    ObjectiveTarget found;
    if(!target)
        return found;
    const CVector &own = ped.m_bInVehicle ? ped.m_pMyVehicle->GetPosition() : ped.GetPosition();
    found.exists = true;
    found.position = target->GetPosition();
    found.way = found.position - own;
    found.distance = found.way.Magnitude();
    return found;
}

// Back to what he wanted before, or to his ways.
static void End(CPed &ped) {
    ped.RestorePreviousObjective();
    ped.m_objectiveTimer = 0; // it was not meant for what comes now
    if(ped.m_nCreatedBy == PED_CREATED_BY_POPULATION && !ped.m_bInVehicle)
        WanderOff(ped);
    else if(ped.IsPedInControl())
        ped.RestorePreviousState();
    ped.ClearAimFlag();
    ped.ClearLookFlag();
}

void CPed::ProcessObjective() {
    if(bClearObjectiveWhenFree && (IsPedInControl() || m_nPedState == PED_DRIVING)) {
        ClearObjective();
        bClearObjectiveWhenFree = false;
    }
    UpdateFromLeader();
    if(m_nObjective == OBJECTIVE_NONE || (!IsPedInControl() && m_nPedState != PED_DRIVING))
        return;
    if(m_bInVehicle && !m_pMyVehicle) {
        m_bInVehicle = false;
        return;
    }
    ObjectiveStep *step = steps[m_nObjective];
    if(step && !step(*this, FindTarget(*this)))
        return;
    if(bObjectiveCompleted || (m_objectiveTimer != 0 && HasPassed(m_objectiveTimer)))
        End(*this);
}

void FaceTarget(CPed &ped, CEntity *target) {
    SetReference(ped.m_pLookTarget, target);
    ped.TurnBody();
}
