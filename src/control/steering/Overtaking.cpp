// Past what stands in the lane, or is too slow for who is in a hurry.

#include "collision/ColModel.h"
#include "control/paths/PathFind.h"
#include "control/steering/LaneWay.h"
#include "control/steering/TrafficSpeed.h"
#include "control/traffic/CarCtrl.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

// ---------------------------------------------------------------- round what does not move

// Of those who wait before the same obstacle the first one who came begins. Others who stand wait for something else,
// or for this vehicle.
static bool IsHisTurn(const CVehicle &other, const CVehicle &vehicle, const CEntity *obstacle) {
    return GetTimeStood(other) > GetTimeStood(vehicle) && !other.AutoPilot.bWaitsForOthers &&
           (!obstacle || !obstacle->IsVehicle() || FindBlocker(other) == obstacle);
}

static bool IsSomebodyComing(const CVehicle &vehicle, const CEntity *obstacle = nullptr) {
    const float ROAD = 9.0f, NEAR = 20.0f;      // m
    const uint32_t WAITS = 2000, TIRED = 15000; // ms
    // Who has waited long takes a smaller gap: the others see him, and stop.
    const float free = GetTimeStood(vehicle) > TIRED ? 25.0f : 45.0f;
    for(const CVehicle *other : *CPools::ms_pVehiclePool) {
        if(other == &vehicle || other == obstacle || !other->pDriver)
            continue;
        const CVector2D offset = other->GetPosition() - vehicle.GetPosition();
        const float ahead = DotProduct2D(offset, vehicle.GetForward());
        const float aside = DotProduct2D(offset, vehicle.GetRight());
        if(ahead <= 0.0f || ahead >= free || std::abs(aside) >= ROAD ||
           DotProduct(other->GetForward(), vehicle.GetForward()) >= 0.0f)
            continue;
        if(GetTimeStood(*other) <= WAITS || (ahead <= NEAR && IsHisTurn(*other, vehicle, obstacle)))
            return true;
    }
    return false;
}

// How far one must keep to the left of one's way, or to the right (below 0), to pass the other one.
struct Passing {
    float left, right;
    float length = 0.0f; // along the road, from the middle of the first one to the end of the last
};
static Passing FindPassing(const CVehicle &vehicle, const CEntity &other, const LanePoint &there, float room) {
    const CBox &box = other.GetColModel()->boundingBox;
    const CVector2D left(-there.dir.y, there.dir.x);
    const float his = std::abs(DotProduct2D(other.GetRight(), left)) * box.max.x +
                      std::abs(DotProduct2D(other.GetForward(), left)) * box.max.y;
    const float side = DotProduct2D(CVector2D(other.GetPosition()) - there.pos, left);
    const float widths = his + vehicle.GetColModel()->boundingBox.max.x + room;
    return { side + widths, side - widths, box.max.y };
}

// The same past all that stands there side by side, with gaps too narrow for the vehicle.
static Passing FindPassingAll(const CVehicle &vehicle, const CEntity &first, const LanePoint &there, float room) {
    const float BESIDE = 6.0f, NEAR = 15.0f; // m along the road, m
    Passing all = FindPassing(vehicle, first, there, room);
    for(bool hasGrown = true; hasGrown;) {
        hasGrown = false;
        for(const CVehicle *other : *CPools::ms_pVehiclePool) {
            const CVector2D offset = other->GetPosition() - first.GetPosition();
            if(other == &first || !other->GetColModel() || !IsObstacle(*other) || offset.MagnitudeSqr() > NEAR * NEAR ||
               std::abs(DotProduct2D(offset, there.dir)) > BESIDE)
                continue;
            const Passing his = FindPassing(vehicle, *other, there, room);
            const bool isWider = his.left > all.left || his.right < all.right;
            if(!isWider || his.right > all.left || his.left < all.right)
                continue;
            all = { std::max(all.left, his.left), std::min(all.right, his.right),
                    std::max(all.length, DotProduct2D(offset, there.dir) + his.length) };
            hasGrown = true;
        }
    }
    return all;
}

static const float KERB = 1.3f;       // m that are free to the right of a car in its lane
static const float WHOLE_ROAD = 6.0f; // m to the left of it, where the street ends

static const float SIDE_STREET = 3.0f; // m more on both sides, where streets meet

bool IsAtJunction(const CVehicle &vehicle, const CEntity &obstacle) {
    const float INSIDE = 6.0f; // m
    const CAutoPilot &pilot = vehicle.AutoPilot;
    for(const int node : { pilot.m_nCurNode, pilot.m_nNextNode })
        if(ThePaths.m_pathNodes[node].numLinks > 2 &&
           (ThePaths.m_pathNodes[node].GetPosition() - obstacle.GetPosition()).Magnitude2D() < INSIDE)
            return true;
    return false;
}

// After a while it goes round: between the obstacle and the kerb, or on the other side when nobody comes from there.
void CCarCtrl::DriveRound(CVehicle *vehicle, const CEntity *obstacle, const LanePoint &there) {
    const uint32_t PATIENCE = 2000, LONGEST = 12000, HANGS = 15000;  // ms
    const float room = GetTimeStood(*vehicle) > HANGS ? 1.8f : 0.8f; // m between the two; the first try was too narrow
    if(GetTimeStood(*vehicle) < PATIENCE)
        return;
    const Passing passing = FindPassingAll(*vehicle, *obstacle, there, room);
    const float more = IsAtJunction(*vehicle, *obstacle) ? SIDE_STREET : 0.0f;
    const bool isRightFree = passing.right > -KERB - more;
    if(!isRightFree && (passing.left > WHOLE_ROAD + more || IsSomebodyComing(*vehicle, obstacle)))
        return;
    CAutoPilot &pilot = vehicle->AutoPilot;
    LeaveRails(vehicle);
    const float tail = -vehicle->GetColModel()->boundingBox.min.y;
    pilot.m_vecDetour = CVector2D(obstacle->GetPosition()) + there.dir * (passing.length + tail);
    pilot.m_fDetourAside = isRightFree ? std::min(passing.right, -0.1f) : passing.left;
    pilot.m_nDetourEndTime = Now() + LONGEST;
}

// ---------------------------------------------------------------- past the others

// Who is a little behind waits, and of two who stand side by side one begins: else both would stand for ever.
static bool GoesFirst(const CVehicle &vehicle, const CVehicle &other) {
    const float BESIDE = 1.5f; // m
    const float ahead = DotProduct(other.GetPosition() - vehicle.GetPosition(), vehicle.GetForward());
    if(FollowsMe(vehicle, other))
        return true;
    return ahead < BESIDE && &vehicle < &other && GetTimeStood(vehicle) > DEADLOCK && GetTimeStood(other) > DEADLOCK;
}

// Who is in a hurry keeps his speed and swings round the slower ones; where there is no room, he hangs on behind.
float CCarCtrl::FindWayPastOthers(CVehicle *vehicle, const CLaneWay &way, float *speed) {
    const float SOON = 2.5f, ROOM = 0.8f, BUMPER = 1.0f, FURTHEST = 4.5f, FAR = 50.0f; // s, m
    const float ROOM_TO_SWING = 6.0f; // m, before what one will have to go round
    const float PAST_IDLER = 5.0f;    // m/s
    const CColModel *model = vehicle->GetColModel();
    if(!model)
        return 0.0f;
    const CVehicle *player = FindPlayerVehicle();
    const bool isHunter = vehicle->AutoPilot.m_nCarMission != CARMISSION_CRUISE;
    const float own = std::max(GetSpeed(*vehicle), 3.0f);
    // Where the others turn, only the police overtakes.
    const float BEFORE_JUNCTION = 20.0f; // m
    const bool isAtJunction = ThePaths.m_pathNodes[vehicle->AutoPilot.m_nCurNode].numLinks > 2 ||
                              (way.GetJunction() >= 0 && way.GetDistanceToJunction() < BEFORE_JUNCTION);
    const bool mustFollow = isAtJunction && !isHunter;
    float nearest = 1e6f, aside = 0.0f;
    for(const CVehicle *other : *CPools::ms_pVehiclePool) {
        if(other == vehicle || !other->GetColModel() || (isHunter && other == player))
            continue;
        const CVector offset = other->GetPosition() - vehicle->GetPosition();
        const CBox &his = other->GetColModel()->boundingBox;
        const float untilPast =
            DotProduct(offset, vehicle->GetForward()) + his.max.y - model->boundingBox.min.y + BUMPER;
        if(untilPast < 0.0f || std::abs(offset.z) > OTHER_ROAD || offset.MagnitudeSqr2D() > FAR * FAR)
            continue;
        const float contact = FindContact(*vehicle, way, *other);
        if(contact < 0.0f)
            continue;
        const float gap = contact - model->boundingBox.max.y;
        // The player may stand behind others who are passed first: nobody stops in time who sees him only then.
        if(!isHunter && IsIdler(*other))
            *speed = std::min(*speed, std::max(GetSpeedBefore(std::max(gap - ROOM_TO_SWING, 0.0f), 0.0f), PAST_IDLER));
        if(contact >= nearest)
            continue;
        const LanePoint there = way.GetPoint(contact);
        // Whom he pushes does not drive on by himself: else he would follow him, and push him through the whole street.
        const bool pushesPlayer = other == player && vehicle->GetHasCollidedWith(other);
        const float along = pushesPlayer ? 0.0f : DotProduct2D(other->m_vecMoveSpeed, there.dir) * STEPS_PER_SECOND;
        if(own <= along || gap > (own - along) * SOON)
            continue;
        nearest = contact;
        const Passing passing = FindPassing(*vehicle, *other, there, ROOM);
        const bool isRightFree = passing.right > -KERB;
        aside = isRightFree ? std::min(passing.right, 0.0f) : passing.left;
        // With the first movement the patience begins anew: only a detour leads all the way round.
        const bool isHeldUp = IsHeldUpByIdler(*vehicle, *other);
        const bool needsDetour = isHeldUp && !isHunter;
        const bool isObstacle = IsObstacle(*other) || isHeldUp;
        const bool isBlocked = pushesPlayer || needsDetour || (mustFollow && !isObstacle) ||
                               (!isRightFree && (aside > FURTHEST || (aside > 1.0f && IsSomebodyComing(*vehicle))));
        if(isBlocked)
            aside = 0.0f;
        if(!isBlocked || GoesFirst(*vehicle, *other))
            continue;
        if(isObstacle && !isHunter)
            DriveRound(vehicle, other, there);
        const float room = !isHunter && (isObstacle || IsIdler(*other)) ? ROOM_TO_SWING : BUMPER;
        const float behindIt = GetSpeedBefore(std::max(gap - room, 0.0f), std::max(along, 0.0f));
        // Who is in a hurry pushes at a car, too, and when that does not help he backs out and takes a run.
        const bool pushesAside = isObstacle && (other->IsBike() || isHunter) && GetTimeStood(*vehicle) > DEADLOCK;
        *speed = std::min(*speed, pushesAside ? std::max(behindIt, CREEP) : behindIt);
    }
    return aside;
}
