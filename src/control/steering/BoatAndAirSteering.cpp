// Boats, helicopters and planes that find their own way.

#include "control/steering/TrafficSpeed.h"
#include "control/traffic/CarCtrl.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "vehicles/base/Vehicle.h"
#include "vehicles/cars/Automobile.h"

#include <algorithm>
#include <cmath>

static float GetAngleTo(const CVehicle &vehicle, const CVector2D &place) { // to the left of its nose
    const CVector2D way = place - CVector2D(vehicle.GetPosition()), forward = vehicle.GetForward();
    return std::atan2(CrossProduct2D(forward, way), DotProduct2D(forward, way));
}

// ---------------------------------------------------------------- boats

// A boat has no brake: it takes the gas away early, and goes astern when it comes in too fast.
void CCarCtrl::SteerAIBoatWithPhysicsHeadingForTarget(CVehicle *vehicle, float x, float y, float *steer, float *gas,
                                                      float *brake) {
    const float SLOW_TURN = 0.5f, ARRIVES = 30.0f, SLOWEST = 2.0f; // share of the gas, m, m/s
    const CVector2D place(x, y);
    const float angle = GetAngleTo(*vehicle, place);
    const float lock = FindMaxSteerAngle(vehicle);
    const float distance = (place - CVector2D(vehicle->GetPosition())).Magnitude();
    const float speed = GetForwardSpeed(*vehicle);
    float wanted = vehicle->AutoPilot.m_nCruiseSpeed * vehicle->AutoPilot.m_fSpeedMultiplier;
    if(distance < ARRIVES)
        wanted = std::min(wanted, std::max(wanted * distance / ARRIVES, SLOWEST));
    *steer = std::clamp(angle, -lock, lock);
    *brake = 0.0f;
    const float most = std::abs(angle) > HALFPI * 0.5f ? SLOW_TURN : 1.0f;
    *gas = std::clamp(0.2f + 0.25f * (wanted - speed), -0.3f, most);
}

// Close to him it keeps beside him, where its crew can shoot.
void CCarCtrl::SteerAIBoatWithPhysicsAttackingPlayer(CVehicle *vehicle, float *steer, float *gas, float *brake,
                                                     bool *handbrake) {
    const float CLOSE = 25.0f, ASIDE = 12.0f, LEAD = 1.0f; // m, m, s
    *handbrake = false;
    const CVector2D place = FindPlayerCoors(), speed = CVector2D(FindPlayerSpeed()) * STEPS_PER_SECOND;
    CVector2D aim = place + speed * LEAD;
    CVector2D offset = CVector2D(vehicle->GetPosition()) - place;
    if(offset.Magnitude() < CLOSE) {
        offset.Normalise();
        aim += offset * ASIDE;
    }
    SteerAIBoatWithPhysicsHeadingForTarget(vehicle, aim.x, aim.y, steer, gas, brake);
}

// ---------------------------------------------------------------- in the air

// Over the roofs on its way; the order says how far.
static float FindFlightLevel(const CVehicle &vehicle, const CVector &goal, bool isNear) {
    const float AHEAD = 40.0f; // time steps
    if(isNear)
        return goal.z;
    const CVector next = vehicle.GetPosition() + vehicle.m_vecMoveSpeed * AHEAD;
    const float ground = CWorld::FindGroundZForCoord(next.x, next.y);
    return std::max(goal.z, ground + static_cast<float>(vehicle.AutoPilot.m_nSwitchDistance));
}

static float EaseTo(float value, float target, float step) {
    return std::clamp(target, value - step * CTimer::ms_fTimeStep, value + step * CTimer::ms_fTimeStep);
}

static void Pose(CVehicle &vehicle, float heading, float pitch, float roll) {
    vehicle.m_vecTurnSpeed = ZERO_VECTOR;
    vehicle.SetOrientation(pitch, roll, heading);
}

// It leans into its flight, slows down in time and hovers over the place.
void CCarCtrl::SteerAIHeliTowardsTargetCoors(CVehicle *vehicle) {
    const float FASTEST = 0.6f, CLIMB = 0.2f, THRUST = 0.006f, TURN = 0.02f; // m and radians in a time step
    const float NEAR = 12.0f, SLOWS = 0.012f;                                // m; m in a time step for each m to go
    const CVector &goal = vehicle->AutoPilot.m_vecDestination;
    const CVector2D way = CVector2D(goal) - CVector2D(vehicle->GetPosition());
    const float distance = way.Magnitude();
    const bool isNear = distance < NEAR;
    const CVector2D wanted = way * (distance > 0.1f ? std::min(FASTEST, distance * SLOWS) / distance : 0.0f);
    CVector &speed = vehicle->m_vecMoveSpeed;
    speed.x = EaseTo(speed.x, wanted.x, THRUST);
    speed.y = EaseTo(speed.y, wanted.y, THRUST);
    const float toClimb = FindFlightLevel(*vehicle, goal, isNear) - vehicle->GetPosition().z;
    speed.z = EaseTo(speed.z, std::clamp(toClimb * 0.02f, -CLIMB, CLIMB), THRUST) + GRAVITY * CTimer::ms_fTimeStep;

    float heading = vehicle->GetHeading(), toTurn = isNear ? 0.0f : GetAngleTo(*vehicle, goal);
    const float ordered = vehicle->IsCar() ? static_cast<CAutomobile *>(vehicle)->m_heliOrientation : -1.0f;
    if(ordered >= 0.0f)
        toTurn = CGeneral::LimitRadianAngle(ordered + HALFPI - heading);
    heading += std::clamp(toTurn, -TURN, TURN) * CTimer::ms_fTimeStep;
    const CVector2D nose(-std::sin(heading), std::cos(heading)), right(nose.y, -nose.x);
    const float LEAN = 0.5f; // radians at one m in a time step
    Pose(*vehicle, heading, -LEAN * DotProduct2D(speed, nose), LEAN * DotProduct2D(speed, right));
}

// It cannot stand still: it flies over the place and comes round again.
void CCarCtrl::SteerAIPlaneTowardsTargetCoors(CVehicle *vehicle) {
    const float CRUISE = 0.8f, THRUST = 0.004f, CLIMB = 0.15f, TURN = 0.008f, BANK = 0.6f; // m, radians in a time step
    const CVector &goal = vehicle->AutoPilot.m_vecDestination;
    const float turn = std::clamp(GetAngleTo(*vehicle, goal) * 0.05f, -TURN, TURN);
    const float heading = vehicle->GetHeading() + turn * CTimer::ms_fTimeStep;
    const float pace = EaseTo(vehicle->m_vecMoveSpeed.Magnitude2D(), CRUISE, THRUST);
    const float toClimb = FindFlightLevel(*vehicle, goal, false) - vehicle->GetPosition().z;
    const float climb = EaseTo(vehicle->m_vecMoveSpeed.z, std::clamp(toClimb * 0.01f, -CLIMB, CLIMB), THRUST);
    vehicle->m_vecMoveSpeed =
        CVector(-std::sin(heading) * pace, std::cos(heading) * pace, climb + GRAVITY * CTimer::ms_fTimeStep);
    Pose(*vehicle, heading, std::atan2(climb, std::max(pace, 0.1f)), -turn / TURN * BANK);
}
