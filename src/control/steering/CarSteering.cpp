// Wheel and pedals of cars that drive by themselves.

#include "collision/ColModel.h"
#include "control/paths/PathFind.h"
#include "control/steering/Jams.h"
#include "control/steering/LaneWay.h"
#include "control/steering/TrafficSpeed.h"
#include "control/traffic/CarAI.h"
#include "control/traffic/CarCtrl.h"
#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/player/Wanted.h"
#include "peds/body/Ped.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

float CCarCtrl::FindMaxSteerAngle(const CVehicle *vehicle) {
    const float USUAL = 0.5f;
    return vehicle->pHandling->m_fSteeringLock > 0.0f ? DegToRad(vehicle->pHandling->m_fSteeringLock) : USUAL;
}

// ---------------------------------------------------------------- laws of steering

static float GetWheelbase(const CVehicle &vehicle) {
    const float SHARE = 0.6f; // of its length
    const CColModel *model = vehicle.GetColModel();
    return model ? (model->boundingBox.max.y - model->boundingBox.min.y) * SHARE : 2.8f;
}

// The place as the rear axle sees it: that one follows without slipping.
struct Bearing {
    float angle; // radians, positive to the left
    float distance;
};
static Bearing GetBearing(const CVehicle &vehicle, const CVector2D &place) {
    const CVector2D forward = vehicle.GetForward();
    const CVector2D way = place - CVector2D(vehicle.GetPosition()) + forward * (GetWheelbase(vehicle) * 0.5f);
    return { std::atan2(CrossProduct2D(forward, way), DotProduct2D(forward, way)), way.Magnitude() };
}

// On the circle that goes through the place.
static float SteerTo(const CVehicle &vehicle, const Bearing &bearing) {
    const float lock = CCarCtrl::FindMaxSteerAngle(&vehicle);
    if(std::abs(bearing.angle) > HALFPI)
        return std::copysign(lock, bearing.angle);
    const float curve = 2.0f * GetWheelbase(vehicle) * std::sin(bearing.angle) / std::max(bearing.distance, 1.0f);
    return std::clamp(std::atan(curve), -lock, lock);
}

// How fast it gets round that circle, m/s.
static float GetSpeedTo(const Bearing &bearing) {
    const float GRIP = 10.0f; // m/s²
    const float sine = std::abs(bearing.angle) < HALFPI ? std::abs(std::sin(bearing.angle)) : 1.0f;
    return std::sqrt(GRIP * bearing.distance / std::max(2.0f * sine, 0.01f));
}

static void HoldSpeed(const CVehicle &vehicle, float wanted, float *gas, float *brake) {
    const float STANDS = 0.3f, HOLDS = 0.3f; // m/s, of the brake
    const float missing = wanted - GetForwardSpeed(vehicle);
    *gas = std::clamp(0.15f + 0.4f * missing, 0.0f, 1.0f);
    *brake = std::clamp(-0.5f * missing, 0.0f, 1.0f);
    if(wanted < STANDS) {
        *gas = 0.0f;
        *brake = std::max(*brake, HOLDS);
    }
}

// ---------------------------------------------------------------- along the streets

// Who must wait before a junction has not entered it yet.
static bool MayChooseNextStreet(const CAutoPilot &pilot, float distance) {
    const float THERE = 0.5f; // m
    const bool isJunction = ThePaths.m_pathNodes[pilot.m_nNextNode].numLinks > 2;
    return pilot.IsReckless() || !isJunction || pilot.bHasRightOfWay || distance < THERE;
}

static bool EndDetour(CVehicle &vehicle) {
    CAutoPilot &pilot = vehicle.AutoPilot;
    const CVector2D way = pilot.m_vecDetour - CVector2D(vehicle.GetPosition());
    const bool isPast = DotProduct2D(way, vehicle.GetForward()) < 0.0f;
    if(!isPast && Now() < pilot.m_nDetourEndTime)
        return false;
    pilot.m_nDetourEndTime = 0;
    return true;
}

// The place on its way that a vehicle steers to. Long ones turn left early, over the middle of the junction, and keep
// away from the kerb behind it, or their front would end on the pavement.
static LanePoint FindAim(const CVehicle &vehicle, const CLaneWay &way, float speed) {
    const float CAR = 3.2f;       // m; a longer wheelbase is that of a van or a coach
    const float BENDS = 0.1f;     // sine
    const float FROM_KERB = 0.4f; // m
    const float FAST = 12.0f; // m/s; from there on the place must be further ahead, or it steers too late and swings
    const float wheelbase = GetWheelbase(vehicle);
    const float ahead = 3.8f + 0.25f * speed + 0.5f * std::max(speed - FAST, 0.0f) - wheelbase * 0.5f;
    if(wheelbase > CAR) {
        LanePoint further = way.GetPoint(ahead + wheelbase - CAR);
        if(CrossProduct2D(CVector2D(vehicle.GetForward()), further.dir) > BENDS) {
            further.pos += CVector2D(-further.dir.y, further.dir.x) * FROM_KERB;
            return further;
        }
    }
    return way.GetPoint(ahead);
}

// Its way, with the next street chosen in time. It looks for the streets when it has left them; false while it has
// none.
static bool KeepToStreets(CVehicle *vehicle) {
    const float LOST = 25.0f;  // m from its lane
    const uint32_t EVERY = 32; // frames
    CAutoPilot &pilot = vehicle->AutoPilot;
    const bool isItsTurn = CTimer::IsTurn(vehicle->m_randomSeed, EVERY);
    if(!pilot.IsOnNetwork() && isItsTurn)
        CCarCtrl::JoinCarWithRoadSystem(vehicle);
    if(!pilot.IsOnNetwork())
        return false;
    const CLaneWay way(*vehicle);
    const float left = way.GetDistanceToNextLink();
    if(left < 2.0f + 0.8f * std::max(GetForwardSpeed(*vehicle), 0.0f) && MayChooseNextStreet(pilot, left))
        CCarCtrl::PickNextNodeAccordingStrategy(vehicle);
    const CVector2D offset = way.GetPoint(0.0f).pos - CVector2D(vehicle->GetPosition());
    if(isItsTurn && offset.MagnitudeSqr() > LOST * LOST)
        CCarCtrl::JoinCarWithRoadSystem(vehicle);
    return true;
}

void CCarCtrl::SteerAICarWithPhysicsFollowPath(CVehicle *vehicle, float *steer, float *gas, float *brake,
                                               bool *handbrake) {
    const float DETOUR = 4.0f; // m/s
    CAutoPilot &pilot = vehicle->AutoPilot;
    *steer = *gas = *brake = 0.0f;
    *handbrake = false;
    if(!KeepToStreets(vehicle)) {
        *brake = 0.5f;
        return;
    }
    const float speed = std::max(GetForwardSpeed(*vehicle), 0.0f);
    ChooseTurnOfHunter(vehicle);
    const CLaneWay way(*vehicle);
    if(CJams::Steer(*vehicle, way, steer, gas, brake))
        return;
    LanePoint aim = FindAim(*vehicle, way, speed);
    float wanted = FindSpeedOnWay(vehicle, way);
    float aside = 0.0f;
    if(pilot.IsOnDetour() && !EndDetour(*vehicle)) {
        aside = pilot.m_fDetourAside;
        wanted = std::min(wanted, DETOUR);
    } else if(pilot.m_nDrivingStyle == DRIVESTYLE_AVOID_CARS)
        aside = FindWayPastOthers(vehicle, way, &wanted);
    aim.pos += CVector2D(-aim.dir.y, aim.dir.x) * aside;
    const Bearing bearing = GetBearing(*vehicle, aim.pos);
    *steer = SteerTo(*vehicle, bearing);
    HoldSpeed(*vehicle, std::min(wanted, GetSpeedTo(bearing)), gas, brake); // it may have come off its way
}

// It cannot fall, and meets nobody: only its place and its speed count.
void CCarCtrl::GlideAlongStreet(CVehicle *vehicle) {
    const float ACCELERATION = 2.5f / STEPS_PER_SECOND, BRAKES = 7.0f / STEPS_PER_SECOND; // m/s in a time step
    const float AXLE = 1.5f; // m from its middle to the point that pulls it
    const float step = CTimer::ms_fTimeStep;
    if(!KeepToStreets(vehicle)) {
        vehicle->m_vecMoveSpeed = ZERO_VECTOR;
        return;
    }
    const CLaneWay way(*vehicle);
    const float before = std::max(GetForwardSpeed(*vehicle), 0.0f);
    const float speed =
        std::clamp(FindSpeedOnWay(vehicle, way), std::max(before - BRAKES * step, 0.0f), before + ACCELERATION * step);
    const float distance = speed * step / STEPS_PER_SECOND;
    const CVector2D front = CVector2D(vehicle->GetPosition()) + CVector2D(vehicle->GetForward()) * AXLE;
    CVector2D towards = way.GetPoint(AXLE + std::max(speed, 4.0f)).pos - front; // a second ahead: back into its lane
    towards.Normalise();
    const CVector2D next = front + towards * distance;
    const CVector point(next.x, next.y, 0.0f);
    DragCarToPoint(vehicle, &point);
    vehicle->m_vecMoveSpeed = vehicle->GetForward() * (speed / STEPS_PER_SECOND);
    vehicle->m_vecTurnSpeed = ZERO_VECTOR;
}

// ---------------------------------------------------------------- straight at something

void CCarCtrl::SteerAICarWithPhysicsHeadingForTarget(CVehicle *vehicle, CPhysical *target, float x, float y,
                                                     float *steer, float *gas, float *brake, bool *handbrake) {
    const CAutoPilot &pilot = vehicle->AutoPilot;
    const Bearing bearing = GetBearing(*vehicle, CVector2D(x, y));
    float wanted = std::min(pilot.m_nCruiseSpeed * pilot.m_fSpeedMultiplier, GetSpeedTo(bearing));
    if(!target) // it wants to stay there
        wanted = std::min(wanted, 1.0f + GetSpeedBefore(bearing.distance, 0.0f));
    *steer = SteerTo(*vehicle, bearing);
    *handbrake = false;
    HoldSpeed(*vehicle, wanted, gas, brake);
}

// Where a moving target will be when the vehicle arrives. From behind it is hit beside a rear wheel, and spins round.
static CVector2D FindMeetingPoint(const CVehicle &vehicle, const CPhysical &target) {
    const float LEAD = 0.7f, NEAR = 8.0f;                                  // s, m
    const float FAST = 8.0f, BEHIND = 15.0f, CORNER = 1.6f, WHEEL = -1.5f; // m/s, m
    const CVector2D offset = CVector2D(vehicle.GetPosition()) - CVector2D(target.GetPosition());
    const float distance = offset.Magnitude();
    const float share = std::min(distance / std::max(NEAR, GetForwardSpeed(vehicle)), 1.0f);
    const CVector2D speed = CVector2D(target.m_vecMoveSpeed) * STEPS_PER_SECOND, forward = target.GetForward();
    CVector2D place = CVector2D(target.GetPosition()) + speed * (LEAD * share);
    const bool isBehind = distance < BEHIND && DotProduct2D(offset, forward) < WHEEL &&
                          DotProduct2D(vehicle.GetForward(), forward) > 0.5f;
    if(target.IsVehicle() && isBehind && speed.Magnitude() > FAST)
        place += forward * WHEEL +
                 CVector2D(target.GetRight()) * std::copysign(CORNER, DotProduct2D(offset, target.GetRight()));
    return place;
}

// ---------------------------------------------------------------- into somebody's way

// Who drives is overtaken on the side where the vehicle is, and finds it across the road.
void CCarCtrl::SteerAICarWithPhysicsTryingToBlockTarget(CVehicle *vehicle, float x, float y, float speedX, float speedY,
                                                        float *steer, float *gas, float *brake, bool *handbrake) {
    const float SLOW = 0.06f;                             // m in a time step
    const float ASIDE = 3.2f, AHEAD = 10.0f, PAST = 7.0f; // m
    const float CLOSE = 5.0f;
    CAutoPilot &pilot = vehicle->AutoPilot;
    pilot.m_nDrivingStyle = DRIVESTYLE_AVOID_CARS;
    CVector2D way(speedX, speedY), aim(x, y);
    const CVector2D offset = CVector2D(vehicle->GetPosition()) - aim;
    bool isThere = offset.Magnitude() < CLOSE;
    if(way.Magnitude() > SLOW) {
        way.Normalise();
        const CVector2D right(way.y, -way.x);
        aim += way * AHEAD + right * (DotProduct2D(offset, right) < 0.0f ? -ASIDE : ASIDE);
        const bool isOnHisRoad = std::abs(DotProduct2D(offset, right)) < 2.0f * ASIDE;
        const float ahead = DotProduct2D(offset, way);
        isThere = isOnHisRoad && ahead > PAST && ahead < 3.0f * PAST;
    }
    SteerAICarWithPhysicsHeadingForTarget(vehicle, vehicle, aim.x, aim.y, steer, gas, brake, handbrake);
    if(isThere)
        pilot.m_nCarMission = pilot.m_nCarMission == CARMISSION_BLOCKCAR_CLOSE ? CARMISSION_BLOCKCAR_HANDBRAKE
                                                                               : CARMISSION_BLOCKPLAYER_HANDBRAKE;
}

// The wheels turn towards his way, and the rear comes round.
void CCarCtrl::SteerAICarWithPhysicsTryingToBlockTarget_Stop(CVehicle *vehicle, float x, float y, float speedX,
                                                             float speedY, float *steer, float *gas, float *brake,
                                                             bool *handbrake) {
    const float LEFT_BEHIND = 20.0f; // m
    const CVector2D offset = CVector2D(x, y) - CVector2D(vehicle->GetPosition());
    const float side = CrossProduct2D(vehicle->GetForward(), offset + CVector2D(speedX, speedY) * STEPS_PER_SECOND);
    *steer = std::copysign(FindMaxSteerAngle(vehicle), side);
    *gas = 0.0f;
    *brake = 0.5f;
    *handbrake = true;
    if(offset.Magnitude() < LEFT_BEHIND)
        return;
    CAutoPilot &pilot = vehicle->AutoPilot;
    pilot.m_nCarMission =
        pilot.m_nCarMission == CARMISSION_BLOCKCAR_HANDBRAKE ? CARMISSION_BLOCKCAR_CLOSE : CARMISSION_BLOCKPLAYER_CLOSE;
}

// It stands across his road, and rolls to wherever he wants to pass.
void CCarCtrl::SteerAICarBlockingPlayerForwardAndBack(CVehicle *vehicle, float *steer, float *gas, float *brake,
                                                      bool *handbrake) {
    const float CLOSE_ENOUGH = 1.0f, FASTEST = 8.0f; // m, m/s
    const CVector2D place = FindPlayerCoors(), speed = CVector2D(FindPlayerSpeed()) * STEPS_PER_SECOND;
    const CVector2D forward = vehicle->GetForward(), right = vehicle->GetRight();
    const CVector2D offset = place - CVector2D(vehicle->GetPosition());
    // Where his way crosses the line on which the vehicle can roll.
    const float approach = -DotProduct2D(speed, right) * (DotProduct2D(offset, right) > 0.0f ? 1.0f : -1.0f);
    const float time = approach > 1.0f ? std::min(std::abs(DotProduct2D(offset, right)) / approach, 3.0f) : 0.0f;
    const float along = DotProduct2D(offset + speed * time, forward);
    *steer = 0.0f;
    *handbrake = false;
    const float wanted = std::abs(along) < CLOSE_ENOUGH ? 0.0f : std::clamp(along, -FASTEST, FASTEST);
    const float missing = wanted - GetForwardSpeed(*vehicle);
    *gas = wanted == 0.0f ? 0.0f : std::clamp(0.5f * missing, -1.0f, 1.0f);
    *brake = wanted == 0.0f ? 0.5f : 0.0f;
}

// ---------------------------------------------------------------- the mission

static bool IsForStreets(eCarMission mission) {
    switch(mission) {
    case CARMISSION_CRUISE:
    case CARMISSION_RAMPLAYER_FAR:
    case CARMISSION_BLOCKPLAYER_FAR:
    case CARMISSION_GOTOCOORDS:
    case CARMISSION_GOTOCOORDS_ACCURATE:
    case CARMISSION_RAMCAR_FAR:
    case CARMISSION_BLOCKCAR_FAR: return true;
    default: return false;
    }
}

bool CCarCtrl::FollowsStreets(const CAutoPilot &pilot) {
    return IsForStreets(pilot.m_nCarMission) && !pilot.bIgnorePathfinding;
}

void CCarCtrl::SteerAICarWithPhysics_OnlyMission(CVehicle *vehicle, float *steer, float *gas, float *brake,
                                                 bool *handbrake) {
    CAutoPilot &pilot = vehicle->AutoPilot;
    *steer = *gas = *brake = 0.0f;
    *handbrake = false;
    CPhysical *player = static_cast<CPhysical *>(FindPlayerEntity());
    const CVector place = FindPlayerCoors(), speed = FindPlayerSpeed();
    CVehicle *target = pilot.m_pTargetCar;
    const CVector &goal = pilot.m_vecDestination;
    const auto headFor = [&](CPhysical *prey, const CVector2D &aim) {
        SteerAICarWithPhysicsHeadingForTarget(vehicle, prey, aim.x, aim.y, steer, gas, brake, handbrake);
    };
    // It has just backed out of a corner, and begins with a bow.
    if(pilot.IsOnDetour() && pilot.m_fDetourAside == 0.0f && !EndDetour(*vehicle)) {
        headFor(vehicle, pilot.m_vecDetour);
        return;
    }

    if(IsForStreets(pilot.m_nCarMission)) {
        if(pilot.bIgnorePathfinding)
            *gas = 1.0f;
        else
            SteerAICarWithPhysicsFollowPath(vehicle, steer, gas, brake, handbrake);
        return;
    }
    switch(pilot.m_nCarMission) {
    case CARMISSION_NONE:
    case CARMISSION_EMERGENCY_STOP:
    case CARMISSION_STOP_FOREVER:
        *brake = 0.5f;
        *handbrake = true;
        break;
    case CARMISSION_RAMPLAYER_CLOSE:
        headFor(player, player ? FindMeetingPoint(*vehicle, *player) : CVector2D(place));
        break;
    case CARMISSION_WAIT_NEAR_PLAYER: headFor(nullptr, place); break;
    case CARMISSION_BLOCKPLAYER_CLOSE:
        SteerAICarWithPhysicsTryingToBlockTarget(vehicle, place.x, place.y, speed.x, speed.y, steer, gas, brake,
                                                 handbrake);
        break;
    case CARMISSION_BLOCKPLAYER_HANDBRAKE:
        SteerAICarWithPhysicsTryingToBlockTarget_Stop(vehicle, place.x, place.y, speed.x, speed.y, steer, gas, brake,
                                                      handbrake);
        break;
    case CARMISSION_RAMCAR_CLOSE:
        if(target)
            headFor(target, FindMeetingPoint(*vehicle, *target));
        break;
    case CARMISSION_BLOCKCAR_CLOSE:
        if(target)
            SteerAICarWithPhysicsTryingToBlockTarget(vehicle, target->GetPosition().x, target->GetPosition().y,
                                                     target->m_vecMoveSpeed.x, target->m_vecMoveSpeed.y, steer, gas,
                                                     brake, handbrake);
        break;
    case CARMISSION_BLOCKCAR_HANDBRAKE:
        if(target)
            SteerAICarWithPhysicsTryingToBlockTarget_Stop(vehicle, target->GetPosition().x, target->GetPosition().y,
                                                          target->m_vecMoveSpeed.x, target->m_vecMoveSpeed.y, steer,
                                                          gas, brake, handbrake);
        break;
    case CARMISSION_GOTOCOORDS_STRAIGHT:
    case CARMISSION_GOTOCOORDS_STRAIGHT_ACCURATE:
    case CARMISSION_SLOWDOWN_GOTOCOORDS: headFor(nullptr, goal); break;
    case CARMISSION_GOTOCOORDS_BOAT:
        SteerAIBoatWithPhysicsHeadingForTarget(vehicle, goal.x, goal.y, steer, gas, brake);
        break;
    case CARMISSION_BOAT_ATTACKPLAYER:
        SteerAIBoatWithPhysicsAttackingPlayer(vehicle, steer, gas, brake, handbrake);
        break;
    case CARMISSION_HELI_FLYTOCOORS: SteerAIHeliTowardsTargetCoors(vehicle); break;
    case CARMISSION_PLANE_FLYTOCOORS: SteerAIPlaneTowardsTargetCoors(vehicle); break;
    case CARMISSION_BLOCKPLAYER_FORWARDBACK:
        SteerAICarBlockingPlayerForwardAndBack(vehicle, steer, gas, brake, handbrake);
        break;
    case CARMISSION_WAITFORDELETION:
    case CARMISSION_HELI_LAND: break;
    default: kx7_assert("0", __FILE__, __LINE__, __func__); break;
    }
}

// ---------------------------------------------------------------- short manoeuvres, and the result

// Backwards out of a corner with the nose towards the goal, until there is room for a bow.
static void BackOut(CVehicle &vehicle, float wantedSteer, float *steer, float *gas, float *brake) {
    const float STILL_FORWARD = 0.04f;               // m in a time step
    const float FAR_ENOUGH = 5.0f;                   // m/s: some 6 m
    const float BOW_AHEAD = 10.0f, BOW_ASIDE = 8.0f; // m
    const uint32_t BOW_TIME = 2500;                  // ms
    const uint32_t now = Now();
    CAutoPilot &pilot = vehicle.AutoPilot;
    // When one side did not help, the other one may.
    const uint32_t ONE_SIDE = 12000; // ms
    const bool triesOtherSide = GetTimeStood(vehicle) / ONE_SIDE % 2 == 1;
    const float side = (wantedSteer < 0.0f) != triesOtherSide ? -1.0f : 1.0f;
    const float speed = GetForwardSpeed(vehicle);
    *steer = -side * CCarCtrl::FindMaxSteerAngle(&vehicle);
    pilot.bHasRightOfWay = false;
    if(speed > STILL_FORWARD * STEPS_PER_SECOND)
        *brake = 0.5f;
    else
        *gas = -1.0f;
    if(speed < -FAR_ENOUGH)
        pilot.m_nTempActionEndTime = std::min(pilot.m_nTempActionEndTime, now);
    const float BACKED_OUT = 2.0f; // m/s: it was more than a bump
    if(now < pilot.m_nTempActionEndTime || speed > -BACKED_OUT)
        return;
    pilot.m_vecDetour = CVector2D(vehicle.GetPosition()) + CVector2D(vehicle.GetForward()) * BOW_AHEAD -
                        CVector2D(vehicle.GetRight()) * (BOW_ASIDE * side);
    pilot.m_fDetourAside = 0.0f;
    pilot.m_nDetourEndTime = now + BOW_TIME;
}

// Nobody on foot is run over, and who stands in his car is not pushed about: they stop before him, with room for all
// doors, and the crew does the rest.
static void StopBeforePrey(const CVehicle &hunter, float *gas, float *brake) {
    const float STANDS = 1.5f, ROOM = 3.0f; // m/s, m between the two
    const CEntity *prey = FindPlayerEntity();
    if(!prey || (prey->IsVehicle() && FindPlayerSpeed().Magnitude() * STEPS_PER_SECOND > STANDS))
        return;
    const CVector2D way = CVector2D(prey->GetPosition()) - CVector2D(hunter.GetPosition());
    const float gap = way.Magnitude() - hunter.GetBoundRadius() - ROOM;
    const float allowed = GetSpeedBefore(std::max(gap, 0.0f), 0.0f);
    if(GetForwardSpeed(hunter) < allowed || DotProduct2D(way, hunter.GetForward()) < 0.0f)
        return;
    *gas = 0.0f;
    *brake = 1.0f;
}

static bool IsRescueCar(const CVehicle &vehicle) { return vehicle.bIsAmbulanceOnDuty || vehicle.bIsFireTruckOnDuty; }

// Officers on foot run to the same place, and look at him only; who comes to help minds everybody. Whoever stands there
// for long is passed.
static void StopBeforePeople(CVehicle &vehicle, float *gas, float *brake) {
    const float HARD_BRAKING = 7.0f;             // m/s²
    const uint32_t PATIENCE = 4000, BACK = 3000; // ms
    const auto isOfficer = [](const CPed &ped) { return ped.m_nPedType == PEDTYPE_COP; };
    const auto isAnybody = [](const CPed &) { return true; };
    bool (*const counts)(const CPed &) = IsRescueCar(vehicle) ? +isAnybody : +isOfficer;
    if(!vehicle.GetColModel() || !CCarCtrl::IsSomebodyTooNear(vehicle, HARD_BRAKING, counts, *gas < 0.0f))
        return;
    if(*gas > 0.0f && GetTimeStood(vehicle) > PATIENCE && !CJams::IsSomebodyBehind(vehicle))
        vehicle.AutoPilot.Interrupt(TEMPACTION_REVERSE, BACK);
    vehicle.AutoPilot.bSlowedForPeds = true;
    *gas = 0.0f;
    *brake = 1.0f;
}

void CCarCtrl::SteerAICarWithPhysics(CVehicle *vehicle) {
    const float FASTEST_TURN = 4.0f / STEPS_PER_SECOND; // of the front wheels, radians in a time step
    const uint32_t SWERVE_BACK = 1000;                  // ms before its end
    CAutoPilot &pilot = vehicle->AutoPilot;
    const uint32_t now = Now();
    const float lock = FindMaxSteerAngle(vehicle);
    float steer = 0.0f, gas = 0.0f, brake = 0.0f;
    bool handbrake = false;
    pilot.bSlowedForCars = pilot.bSlowedForPeds = false; // until the next frame: CCarAI asks who only waits
    const auto swerve = [&](float angle) {
        const float ASIDE = 4.0f; // over the square of the speed: some 1.4 m, which is the way to the kerb
        const float speed = std::max(GetForwardSpeed(*vehicle), 1.0f);
        angle = std::clamp(angle, -ASIDE / (speed * speed), ASIDE / (speed * speed));
        brake = 0.001f;
        steer =
            static_cast<int32_t>(pilot.m_nTempActionEndTime - now) < static_cast<int32_t>(SWERVE_BACK) ? -angle : angle;
    };

    switch(pilot.m_nTempAction) {
    case TEMPACTION_NONE:
    case NUM_TEMP_ACTIONS: SteerAICarWithPhysics_OnlyMission(vehicle, &steer, &gas, &brake, &handbrake); break;
    case TEMPACTION_WAIT: brake = 0.2f; break;
    case TEMPACTION_REVERSE: {
        SteerAICarWithPhysics_OnlyMission(vehicle, &steer, &gas, &brake, &handbrake);
        const float wanted = steer;
        gas = brake = 0.0f;
        handbrake = false;
        BackOut(*vehicle, wanted, &steer, &gas, &brake);
        break;
    }
    case TEMPACTION_HANDBRAKETURNLEFT:
        steer = lock;
        handbrake = true;
        break;
    case TEMPACTION_HANDBRAKETURNRIGHT:
        steer = -lock;
        handbrake = true;
        break;
    case TEMPACTION_HANDBRAKESTRAIGHT: handbrake = true; break;
    case TEMPACTION_TURNLEFT:
        steer = lock;
        gas = 1.0f;
        break;
    case TEMPACTION_TURNRIGHT:
        steer = -lock;
        gas = 1.0f;
        break;
    case TEMPACTION_GOFORWARD: gas = 0.5f; break;
    case TEMPACTION_SWERVELEFT: swerve(-0.15f); break;
    case TEMPACTION_SWERVERIGHT: swerve(0.15f); break;
    }
    if(pilot.m_nTempAction != TEMPACTION_NONE && now >= pilot.m_nTempActionEndTime) {
        pilot.m_nStopTime = now; // who has backed into a wall now tries forwards for a while
        if(pilot.m_nTempAction == TEMPACTION_WAIT)
            pilot.m_nTempActionEndTime = now;
        pilot.m_nTempAction = TEMPACTION_NONE;
    }

    // Streets do not lead into the harbour.
    if(!vehicle->IsBoat() && (vehicle->bIsLawEnforcer || !FollowsStreets(pilot)) &&
       pilot.m_nCarMission != CARMISSION_NONE)
        StayOnLand(vehicle, &gas, &brake);
    if(vehicle->bIsLawEnforcer && CCarAI::GetWanted().m_nWantedLevel > 0 && gas > 0.0f)
        StopBeforePrey(*vehicle, &gas, &brake);
    const bool looksAtPeople = FollowsStreets(pilot) && !pilot.IsReckless(); // TrafficSpeed.cpp
    if((vehicle->bIsLawEnforcer || IsRescueCar(*vehicle)) && (gas < 0.0f || !looksAtPeople))
        StopBeforePeople(*vehicle, &gas, &brake);

    const float turn = FASTEST_TURN * CTimer::ms_fTimeStep;
    vehicle->m_fSteerAngle = std::clamp(steer, vehicle->m_fSteerAngle - turn, vehicle->m_fSteerAngle + turn);
    vehicle->m_fGasPedal = gas;
    vehicle->m_fBrakePedal = brake;
    vehicle->bIsHandbrakeOn = handbrake;
}
