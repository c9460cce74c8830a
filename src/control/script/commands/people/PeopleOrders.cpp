// What people are told to do.
#include "control/script/commands/people/People.h"
#include "core/math/Random.h"
#include "core/world/World.h"
#include "objects/Object.h"
#include "peds/kinds/PedAttractor.h"
#include "peds/player/PlayerPed.h"
#include "peds/population/PedRoute.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <bit>

// Every order of a script clears the sign that the last one is done; the script asks for it with IS_CHAR_FLAG_31_SET.
template <class... Details>
static void Order(CPed &ped, eObjective objective, Details... details) {
    // The sign is cleared before the objective is set, so that one raised from then on is not
    // wiped out again.
    ped.bObjectiveDoneForScript = false;
    ped.SetObjective(objective, details...);
}

COMMAND(bool, IS_CHAR_FLAG_31_SET, CPed &ped) { return ped.bObjectiveDoneForScript; }

// Does not go through Order, since the objective is taken away rather than replaced; the sign
// still has to be cleared by hand.
COMMAND(void, SET_CHAR_OBJ_NO_OBJ, CPed &ped) {
    ped.bObjectiveDoneForScript = false;
    ped.ClearObjective();
}

// ---------------------------------------------------------------- to wait, to guard, to flee

COMMAND(void, SET_CHAR_WAIT_STATE_NONE, CPed &ped) { Order(ped, OBJECTIVE_WAIT_ON_FOOT); }
COMMAND(void, SET_CHAR_OBJ_1, CPed &ped) { Order(ped, OBJECTIVE_WAIT_ON_FOOT); }
COMMAND(void, SET_CHAR_OBJ_4_AT_POINT, CPed &ped, Place place) {
    // Order passes on its arguments with the types they have, so the place is made a plain vector
    // before it goes in.
    Order(ped, OBJECTIVE_GUARD_SPOT, static_cast<CVector>(place));
}

// Without a second person nobody is named to run from; the variant with a player hands him over as
// the one to flee.
COMMAND(void, SET_CHAR_OBJ_10, CPed &ped) { Order(ped, OBJECTIVE_FLEE_CHAR_ON_FOOT_TILL_SAFE); }
COMMAND(void, SET_CHAR_OBJ_10_WITH_PLAYER, CPed &ped, CPlayerPed &player) {
    Order(ped, OBJECTIVE_FLEE_CHAR_ON_FOOT_TILL_SAFE, &player);
}
COMMAND(void, SET_CHAR_OBJ_11_WITH_CHAR, CPed &ped, CPed *from) {
    Order(ped, OBJECTIVE_FLEE_CHAR_ON_FOOT_ALWAYS, from);
}
COMMAND(void, SET_CHAR_OBJ_11_WITH_PLAYER, CPed &ped, CPlayerPed &player) {
    Order(ped, OBJECTIVE_FLEE_CHAR_ON_FOOT_ALWAYS, &player);
}

// ---------------------------------------------------------------- to kill, to destroy

COMMAND(void, SET_CHAR_OBJ_8_WITH_CHAR, CPed &ped, CPed *victim) { Order(ped, OBJECTIVE_KILL_CHAR_ON_FOOT, victim); }
COMMAND(void, SET_CHAR_OBJ_8_WITH_PLAYER, CPed &ped, CPlayerPed &player) {
    Order(ped, OBJECTIVE_KILL_CHAR_ON_FOOT, &player);
}
// The same victim as in the order above, but the means are left open, where the other keeps him on
// foot.
COMMAND(void, SET_CHAR_OBJ_9_WITH_CHAR, CPed &ped, CPed *victim) { Order(ped, OBJECTIVE_KILL_CHAR_ANY_MEANS, victim); }
COMMAND(void, SET_CHAR_OBJ_9_WITH_PLAYER, CPed &ped, CPlayerPed &player) {
    Order(ped, OBJECTIVE_KILL_CHAR_ANY_MEANS, &player);
}
COMMAND(void, SET_CHAR_OBJ_21_WITH_OBJECT, CPed &ped, CObject *object) { Order(ped, OBJECTIVE_DESTROY_OBJ, object); }
COMMAND(void, SET_CHAR_OBJ_22_WITH_CAR, CPed &ped, CVehicle *vehicle) { Order(ped, OBJECTIVE_DESTROY_CAR, vehicle); }

// What he answers by himself: bits of the kinds of people and things that he takes as threats.
COMMAND(void, SET_CHAR_THREAT_SEARCH, CPed &ped, int threats) { ped.m_fearFlags |= static_cast<uint32_t>(threats); }
// Removes all threats at once. SET_CHAR_THREAT_SEARCH can only add bits: 4 and then 16 leave 20.
// To narrow the set, a script clears it first and then names again what should stay.
COMMAND(void, CLEAR_CHAR_THREAT_SEARCH, CPed &ped) { ped.m_fearFlags = 0; }
COMMAND(bool, HAS_CHAR_SPOTTED_PLAYER, CPed &ped, CPlayerPed &player) {
    return ped.OurPedCanSeeThisOne(&player, false);
}

// ---------------------------------------------------------------- to go somewhere, to follow somebody

COMMAND(void, SET_CHAR_OBJ_12_WITH_CHAR, CPed &ped, CPed *target) { Order(ped, OBJECTIVE_GOTO_CHAR_ON_FOOT, target); }
COMMAND(void, SET_CHAR_OBJ_12_WITH_PLAYER, CPed &ped, CPlayerPed &player) {
    Order(ped, OBJECTIVE_GOTO_CHAR_ON_FOOT, &player);
}
COMMAND(void, SET_CHAR_OBJ_29_WITH_CHAR, CPed &ped, CPed *leader) { Order(ped, OBJECTIVE_SET_LEADER, leader); }
COMMAND(void, SET_CHAR_OBJ_29_WITH_PLAYER, CPed &ped, CPlayerPed &player) { Order(ped, OBJECTIVE_SET_LEADER, &player); }
COMMAND(void, CLEAR_CHAR_LEADER, CPed &ped) { ped.ClearLeader(); }

// The script gives x and y alone, while the objectives take a full point; the height is looked up
// in the world at the moment of the order.
static CVector OnTheGround(const CVector2D &point) {
    return CVector(point.x, point.y, CWorld::FindGroundZForCoord(point.x, point.y));
}
COMMAND(void, SET_CHAR_OBJ_24_AT_POINT, CPed &ped, CVector2D point) {
    Order(ped, OBJECTIVE_GOTO_AREA_ON_FOOT, OnTheGround(point));
}
COMMAND(void, SET_CHAR_OBJ_25_AT_POINT, CPed &ped, CVector2D point) {
    Order(ped, OBJECTIVE_RUN_TO_AREA, OnTheGround(point));
}

COMMAND(void, SET_CHAR_WANDER_DIRECTION, CPed &ped, int direction) {
    // Directions run from 0 to 7. Any other number asks for a random one, and only then is the
    // generator drawn from.
    const bool isDirection = direction >= 0 && direction < 8;
    ped.ClearAll();
    // Multiplying before dividing keeps the whole-number result in range: a draw of 40000 gives
    // 320000 / 65536 = 4, and the highest, 65535, gives 7. Dividing first would always give 0.
    ped.SetWanderPath(static_cast<int8_t>(isDirection ? direction : 8 * (myrand() & 0xFFFF) / 65536));
}

COMMAND(void, SET_CHAR_FOLLOW_PATH, CRunningScript &script, CPed &ped, Place place, float radius, int runs) {
    // Not quite for ever: it comes to a little under 17 minutes.
    const int FOR_EVER = 999999; // ms
    // Somebody who is fighting or not in control of himself ignores the command without a report,
    // so the script cannot take it for granted that he has set off.
    if(ped.IsFighting() || !ped.IsPedInControl())
        return;
    // Checked before anything is cleared, so a bad operand leaves him doing what he did.
    if(runs != 0 && runs != 1)
        return script.Report("0");
    ped.ClearAll();
    // The walk starts at the first node, even if an earlier path was left halfway.
    ped.m_nCurPathNode = 0;
    ped.SetFollowPath(place, radius, runs ? PEDMOVE_RUN : PEDMOVE_WALK, nullptr, nullptr, FOR_EVER);
}

// What he does at the end of a route: 0 on, 1 stop, 2 turn back, 3 round again.
COMMAND(void, ADD_ROUTE_POINT, int route, CVector point) {
    CRouteNode::AddRoutePoint(static_cast<int16_t>(route), point);
}
COMMAND(void, SET_CHAR_OBJ_30_WITH_ROUTE, CPed &ped, int route, int atEnd) {
    // Both numbers are narrowed to 16 bits, the route in the same way as in ADD_ROUTE_POINT, so
    // the two commands agree on which route is meant.
    Order(ped, OBJECTIVE_FOLLOW_ROUTE, static_cast<int16_t>(route), static_cast<int16_t>(atEnd));
}

// ---------------------------------------------------------------- into and out of vehicles

COMMAND(void, SET_CHAR_OBJ_16_WITH_CAR, CPed &ped, CVehicle *vehicle) { Order(ped, OBJECTIVE_LEAVE_CAR, vehicle); }
COMMAND(void, SET_CHAR_OBJ_17_WITH_CAR, CPed &ped, CVehicle *vehicle) {
    Order(ped, OBJECTIVE_ENTER_CAR_AS_PASSENGER, vehicle);
}
COMMAND(void, SET_CHAR_OBJ_18_WITH_CAR, CPed &ped, CVehicle *vehicle) {
    Order(ped, OBJECTIVE_ENTER_CAR_AS_DRIVER, vehicle);
}
// The vehicle is not named by the script but read from him when the order is given.
COMMAND(void, SET_CHAR_OBJ_LEAVE_CAR, CPed &ped) { Order(ped, OBJECTIVE_LEAVE_CAR, ped.m_pMyVehicle); }
COMMAND(void, SET_CHAR_OBJ_FLEE_CAR, CPed &ped, CVehicle &vehicle) { Order(ped, OBJECTIVE_FLEE_CAR, &vehicle); }
COMMAND(void, SET_CHAR_OBJ_STEAL_ANY_CAR, CPed &ped) { Order(ped, OBJECTIVE_STEAL_ANY_CAR); }
COMMAND(void, MAKE_CHAR_SHUFFLE_SEAT, CPed &ped) { ped.PedShuffle(); }
COMMAND(bool, IS_CHAR_LEAVING_CAR_TO_DIE, CPed &ped) { return ped.m_nObjective == OBJECTIVE_LEAVE_CAR_AND_DIE; }

// ---------------------------------------------------------------- to buy an ice cream

// The nearest passer-by who wants one; -1 when there is nobody, or no corner of the van is free.
COMMAND(CPed *, CALL_CUSTOMER_TO_ICE_CREAM_VAN, CVehicle &van) {
    return GetPedAttractorManager()->CallCustomerToIceCreamVan(&van);
}
COMMAND(bool, HAS_CHAR_BOUGHT_ICE_CREAM, CPed &ped) { return ped.bGivenUpOnIceCream; }

// ---------------------------------------------------------------- later additions

COMMAND(void, SET_CHAR_OBJ_FLEE_ON_FOOT_TILL_SAFE, CPed &ped) { Order(ped, OBJECTIVE_TAKE_TAXI); } // its number is 32
COMMAND(void, SET_CHAR_OBJ_GOTO_CHAR_WALKING, CPed &ped, TargetPed target) {
    // The operand is a wrapper around the person. &* takes the plain pointer out of it, because
    // Order would otherwise pass on the wrapper itself.
    Order(ped, OBJECTIVE_GOTO_CHAR_ON_FOOT_WALKING, &*target);
}
COMMAND(void, SET_CHAR_OBJ_AIM_GUN_AT_CHAR, CPed &ped, TargetPed target) { Order(ped, OBJECTIVE_AIM_GUN_AT, &*target); }
COMMAND(void, SET_CHAR_OBJ_SPRINT_TO_COORD, CPed &ped, CVector2D point) {
    Order(ped, OBJECTIVE_SPRINT_TO_AREA, OnTheGround(point));
}
// The previous objective has to be empty too: somebody who has broken off one order for another
// still has something to go back to.
COMMAND(bool, IS_CHAR_OBJ_NO_OBJ, CPed &ped) {
    return ped.m_nObjective == OBJECTIVE_NONE && ped.m_nPrevObjective == OBJECTIVE_NONE;
}

// How he carries it out.
COMMAND(void, SET_CHAR_SEEK_FLAG, CPed &ped, bool runs) { ped.bRunToTarget = runs; }
COMMAND(void, SET_CHAR_PED_FLAG_32, CPed &ped, bool stays) { ped.bStayInPlace = stays; }
COMMAND(void, SET_CHAR_NODE_SEEK_FLAG, CPed &ped, bool usesPavements) {
    ped.bMoveAlongPathNodes = usesPavements;
    // The old node is forgotten when he is put on the pavements, so the next stretch does not
    // start from a stale one. Switching it off leaves the node as it is.
    if(usesPavements)
        ped.m_pCurPathNode = nullptr;
}
COMMAND(void, SET_CHAR_SCRIPT_FLAG_PAIR, CPed &ped, bool stays) {
    ped.bOnSurfaceNearTarget = ped.bStayInPlace = stays;
    ped.m_attackTimer = 0;
}
// How near a vehicle must be for him to stand still and shoot faster. The number is stored as it stands in the script.
COMMAND(void, SET_CHAR_ARMED_ATTACK_VALUE, CPed &ped, int distance) {
    // The bits are taken over, not the value: 1092616192 in the script becomes 10.0, whereas a
    // whole 10 would be a tiny fraction close to zero.
    ped.m_distanceToCountSeekDone = std::bit_cast<float>(distance);
}

COMMAND(void, SET_CHAR_WAIT_STATE, CPed &ped, Index<NUM_WAIT_STATES> state, int ms) {
    // A negative time means that none is given, while 0 is passed on as a time. The pointer is to
    // this command's own parameter and is good only during the call.
    ped.SetWaitState(static_cast<eWaitState>(static_cast<int>(state)), ms >= 0 ? &ms : nullptr);
}
COMMAND(void, CLEAR_CHAR_WAIT_STATE, CPed &ped) { ped.ClearWaitState(); }
COMMAND(void, SET_CHAR_CROUCH, CPed &ped, bool on, int ms) {
    ped.bCrouchWhileFiring = on; // how he ducks
    // A negative time counts as 0, since the cast would otherwise make a huge one of it. When he
    // is to stand up, the time is not used.
    if(on)
        ped.SetDuck(static_cast<uint32_t>(std::max(ms, 0)), true);
    else
        ped.ClearDuck(true);
}
using ChattingPed = Expected<CPed, "pPed1 && pPed2">;
COMMAND(void, SET_PEDS_CHATTING, ChattingPed ped, ChattingPed other, int ms) {
    // A chat has two sides: each gets the other as partner and the same time, with negative times
    // raised to 0.
    ped->SetChat(&*other, static_cast<uint32_t>(std::max(ms, 0)));
    other->SetChat(&*ped, static_cast<uint32_t>(std::max(ms, 0)));
}
COMMAND(void, SET_CHAR_ANSWERING_MOBILE, CPed &ped, bool on) { on ? ped.SetAnswerMobile() : ped.ClearAnswerMobile(); }

COMMAND(void, STOP_CHAR_FOLLOWING_PATH, CPed &ped) {
    // Without this test, restoring the previous state would end whatever else he is doing.
    if(ped.m_nPedState != PED_FOLLOW_PATH)
        return;
    ped.RestorePreviousState();
    ped.ClearFollowPath();
}
COMMAND(void, REMOVE_ROUTE, int route) { CRouteNode::RemoveRoute(static_cast<int16_t>(route)); }
