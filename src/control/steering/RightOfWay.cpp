// Who goes first where streets meet. Those whose ways do not cross go together.

#include "collision/ColModel.h"
#include "control/paths/Curves.h"
#include "control/paths/PathFind.h"
#include "control/steering/LaneWay.h"
#include "control/steering/TrafficSpeed.h"
#include "control/traffic/CarCtrl.h"
#include "control/traffic/TrafficLights.h"
#include "core/game/Timer.h"
#include "core/pools/Pools.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

// Who does not use it loses it.
static bool HoldsRightOfWay(const CVehicle &vehicle) {
    const uint32_t TIME_TO_START = 2500, STANDS = 1000; // ms
    const CAutoPilot &pilot = vehicle.AutoPilot;
    return pilot.bHasRightOfWay && pilot.m_nTempAction != TEMPACTION_REVERSE &&
           (Now() - pilot.m_nRightOfWayTime < TIME_TO_START || GetTimeStood(vehicle) < STANDS);
}

// ---------------------------------------------------------------- ways through a junction

namespace {

// The way of one vehicle through a junction, from the street on which it comes.
struct Passage {
    enum { NONE, UNKNOWN, KNOWN } state = NONE; // unknown: nobody knows where it will turn
    uint32_t entry = 0;                         // link
    LanePoint exit;
    static constexpr int NUM_STEPS = 12;
    LanePoint steps[NUM_STEPS]; // as cars on rails go: straight on at first, and then round
    float width = 1.0f;         // m, half of the vehicle's
};

void SetCurve(Passage &passage, const LanePoint &from, const LanePoint &to) {
    passage.state = Passage::KNOWN;
    passage.exit = to;
    const CVector start(from.pos.x, from.pos.y, 0.0f), end(to.pos.x, to.pos.y, 0.0f);
    const CVector startDir(from.dir.x, from.dir.y, 0.0f), endDir(to.dir.x, to.dir.y, 0.0f);
    for(int i = 0; i < Passage::NUM_STEPS; i++) {
        CVector place, speed;
        CCurves::CalcCurvePoint(start, end, startDir, endDir, static_cast<float>(i) / (Passage::NUM_STEPS - 1), 1000,
                                place, speed);
        passage.steps[i] = { place, speed };
        passage.steps[i].dir.Normalise();
    }
}

float GetHalfWidth(const CVehicle &vehicle) {
    const CColModel *model = vehicle.GetColModel();
    return model ? model->boundingBox.max.x : 1.0f;
}

Passage FindPassageAhead(const CVehicle &vehicle) {
    const CAutoPilot &pilot = vehicle.AutoPilot;
    Passage passage;
    passage.state = Passage::UNKNOWN;
    passage.entry = pilot.m_nNextLink;
    passage.width = GetHalfWidth(vehicle);
    const int turn = GetTurnAhead(vehicle);
    if(turn < 0)
        return passage;
    const uint32_t link = static_cast<uint32_t>(ThePaths.m_carPathConnections[FindRoad(pilot.m_nNextNode, turn)]);
    const int direction = GetLinkDirection(pilot.m_nNextNode, turn);
    const int lanes = ThePaths.m_carPathLinks[link].GetNumLanes(direction);
    const int lane = std::clamp<int>(pilot.m_nNextLane, 0, std::max(lanes - 1, 0));
    SetCurve(passage, GetLanePoint(pilot.m_nNextLink, pilot.m_nNextDir, pilot.m_nNextLane),
             GetLanePoint(link, direction, lane));
    return passage;
}

// Of somebody who crosses there, or may do so before others.
Passage FindPassage(const CVehicle &vehicle, int node) {
    const CAutoPilot &pilot = vehicle.AutoPilot;
    const CColModel *model = vehicle.GetColModel();
    Passage passage;
    if(pilot.m_nNextNode == node && HoldsRightOfWay(vehicle))
        passage = FindPassageAhead(vehicle);
    else if(pilot.m_nCurNode == node) {
        passage.entry = pilot.m_nCurLink;
        SetCurve(passage, GetLanePoint(pilot.m_nCurLink, pilot.m_nCurDir, pilot.m_nCurLane),
                 GetLanePoint(pilot.m_nNextLink, pilot.m_nNextDir, pilot.m_nNextLane));
    } else if(pilot.m_nPrevNode == node && pilot.m_nPrevLane >= 0) {
        const LanePoint exit = GetLanePoint(pilot.m_nCurLink, pilot.m_nCurDir, pilot.m_nCurLane);
        const float tail = model ? -model->boundingBox.min.y : 2.0f;
        if(DotProduct2D(CVector2D(vehicle.GetPosition()) - exit.pos, exit.dir) < tail) {
            passage.entry = pilot.m_nPrevLink;
            SetCurve(passage, GetLanePoint(pilot.m_nPrevLink, pilot.m_nPrevDir, pilot.m_nPrevLane), exit);
        }
    }
    passage.width = GetHalfWidth(vehicle);
    return passage;
}

// Beside each other cars need little room; in a bend their corners swing out.
bool DoWaysMeet(const Passage &a, const Passage &b) {
    const float ROOM = 1.2f, ROOM_TO_TURN = 2.4f, PARALLEL = 0.9f; // m, cosine
    const float widths = a.width + b.width;
    for(const LanePoint &mine : a.steps)
        for(const LanePoint &his : b.steps) {
            const bool isBeside = std::abs(DotProduct2D(mine.dir, his.dir)) > PARALLEL;
            const float near = widths + (isBeside ? ROOM : ROOM_TO_TURN);
            if((his.pos - mine.pos).MagnitudeSqr() < near * near)
                return true;
        }
    return false;
}

// Nobody waits in the middle of a junction: the whole car must fit into the street behind it.
bool IsExitFree(const CVehicle &vehicle, const Passage &passage) {
    const float MOVES = 1.5f, LANE = 2.5f, ROOM = 2.0f; // m/s, m, m
    const CBox &mine = vehicle.GetColModel()->boundingBox;
    const float length = mine.max.y - mine.min.y + ROOM;
    for(const CVehicle *other : *CPools::ms_pVehiclePool) {
        if(other == &vehicle || !other->GetColModel() || GetSpeed(*other) > MOVES)
            continue;
        const CVector2D offset = CVector2D(other->GetPosition()) - passage.exit.pos;
        const float along = DotProduct2D(offset, passage.exit.dir), aside = CrossProduct2D(offset, passage.exit.dir);
        const float half = other->GetColModel()->boundingBox.max.y;
        if(std::abs(aside) < LANE && along + half > -ROOM && along - half < length)
            return false;
    }
    return true;
}

bool IsJunctionFree(const CVehicle &vehicle, const Passage &mine) {
    const uint32_t PATIENCE = 6000; // ms: one that stands there is only an obstacle
    for(const CVehicle *other : *CPools::ms_pVehiclePool) {
        if(other == &vehicle || !other->DrivesItself())
            continue;
        if(!HoldsRightOfWay(*other) && GetTimeStood(*other) > PATIENCE)
            continue;
        const Passage his = FindPassage(*other, vehicle.AutoPilot.m_nNextNode);
        if(his.state == Passage::NONE || his.entry == mine.entry)
            continue; // one follows the other
        if(his.state == Passage::UNKNOWN || mine.state == Passage::UNKNOWN || DoWaysMeet(mine, his))
            return false;
    }
    return true;
}

bool MustWaitForLight(const CVehicle &vehicle) {
    const CAutoPilot &pilot = vehicle.AutoPilot;
    return pilot.m_nDrivingStyle == DRIVESTYLE_STOP_FOR_CARS &&
           CTrafficLights::IsLinkClosed(pilot.m_nNextLink, pilot.m_nNextNode);
}

// Out of a busy street they would come for ever. Whoever has stood long enough is let in before the next one.
bool IsSomebodysTurn(const CVehicle &vehicle, const Passage &mine) {
    const uint32_t LONG_ENOUGH = 10000; // ms
    const CAutoPilot &pilot = vehicle.AutoPilot;
    for(const CVehicle *other : *CPools::ms_pVehiclePool) {
        if(other == &vehicle || !other->AutoPilot.bWaitsForOthers || !other->DrivesItself() ||
           other->AutoPilot.m_nNextNode != pilot.m_nNextNode || other->AutoPilot.m_nNextLink == mine.entry)
            continue;
        const uint32_t stood = GetTimeStood(*other);
        if(stood < LONG_ENOUGH || stood <= GetTimeStood(vehicle) || MustWaitForLight(*other))
            continue;
        const Passage his = FindPassageAhead(*other);
        if(his.state == Passage::UNKNOWN || mine.state == Passage::UNKNOWN || DoWaysMeet(mine, his))
            return true;
    }
    return false;
}

} // namespace

// ---------------------------------------------------------------- before a junction

static bool TakeRightOfWay(CVehicle &vehicle) {
    const uint32_t PATIENCE = 3000, EVERY = 64; // ms, frames of 1/30 s
    if(!vehicle.GetColModel())
        return true;
    CAutoPilot &pilot = vehicle.AutoPilot;
    const bool triesAnotherWay =
        GetTimeStood(vehicle) > PATIENCE && CTimer::GetEffectFrames(EVERY, vehicle.m_randomSeed) > 0;
    if(pilot.m_nCarMission == CARMISSION_CRUISE && (GetTurnAhead(vehicle) < 0 || triesAnotherWay))
        CCarCtrl::ChooseTurnAhead(&vehicle);
    const Passage passage = FindPassageAhead(vehicle);
    if(MustWaitForLight(vehicle)) // who waited for others until it was red is first at the next green
        return false;
    pilot.bWaitsForOthers = false;
    if(passage.state == Passage::KNOWN && !IsExitFree(vehicle, passage))
        return false;
    pilot.bWaitsForOthers = !IsJunctionFree(vehicle, passage);
    if(pilot.bWaitsForOthers || IsSomebodysTurn(vehicle, passage))
        return false;
    pilot.m_nRightOfWayTime = Now();
    return true;
}

float CCarCtrl::FindSpeedBeforeJunction(CVehicle *vehicle, const CLaneWay &way, bool isInHurry) {
    const float WAIT = 0.5f, TURNING = 8.0f, EARLY = 8.0f; // m before the junction, m/s, m
    const float ANY = 1000.0f;
    CAutoPilot &pilot = vehicle->AutoPilot;
    if(way.GetJunction() < 0)
        return ANY;
    const CColModel *model = vehicle->GetColModel();
    const float toStop = way.GetDistanceToJunction() - (model ? model->boundingBox.max.y : 2.0f) - WAIT;
    const float speed = GetSpeed(*vehicle);
    const bool isNear = pilot.m_nNextNode == way.GetJunction() && toStop < speed * speed / (2.0f * BRAKING) + EARLY;
    pilot.bWaitsForOthers &= isNear;
    pilot.bHasRightOfWay = HoldsRightOfWay(*vehicle) || (isNear && TakeRightOfWay(*vehicle));
    if(!pilot.bHasRightOfWay)
        return GetSpeedBefore(toStop, 0.0f);
    return isInHurry || GetTurnAhead(*vehicle) >= 0 ? ANY : GetSpeedBefore(way.GetDistanceToJunction(), TURNING);
}
