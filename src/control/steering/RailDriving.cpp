// Cars on rails: the clock and the network say where they are.

#include "collision/ColPoint.h"
#include "collision/ColStore.h"
#include "collision/Collision.h"
#include "control/paths/Curves.h"
#include "control/paths/PathFind.h"
#include "control/steering/LaneWay.h"
#include "control/traffic/CarCtrl.h"
#include "core/game/Timer.h"
#include "core/world/World.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

static const float AXLES = 3.0f; // m between the two points that lie on the ground

void CCarCtrl::SlowCarOnRailsDownForTrafficAndLights(CVehicle *vehicle) {
    const float ACCELERATION = 0.05f, BRAKE = 0.7f, HARDLY_MOVES = 0.1f; // m/s in a time step; m/s
    const float target = FindSpeedOnWay(vehicle, CLaneWay(*vehicle));
    float speed = vehicle->AutoPilot.m_fRailSpeed;
    if(speed < target)
        speed = std::min(speed + ACCELERATION * CTimer::ms_fTimeStep, target);
    else
        speed = speed < HARDLY_MOVES ? 0.0f : std::max(speed - BRAKE * CTimer::ms_fTimeStep, target);
    vehicle->AutoPilot.ModifySpeed(speed);
}

// Each car takes its bends a little differently.
static CVector GetOwnDirection(const CVehicle &vehicle, const CVector2D &dir, uint32_t link) {
    const float offset = static_cast<float>((link + vehicle.m_randomSeed) % 8) - 3.0f;
    CVector own(dir.x + offset * 0.009f, dir.y - 0.027f, 0.0f);
    own.Normalise();
    return own;
}

void CCarCtrl::UpdateCarOnRails(CVehicle *vehicle) {
    CAutoPilot &pilot = vehicle->AutoPilot;
    const uint32_t now = Now();
    if(!pilot.IsOnNetwork()) {
        JoinCarWithRoadSystem(vehicle);
        if(!pilot.IsOnNetwork())
            return;
    }
    if(pilot.m_nTempAction == TEMPACTION_WAIT) {
        vehicle->m_vecMoveSpeed = ZERO_VECTOR;
        pilot.ModifySpeed(0.0f);
        if(now > pilot.m_nTempActionEndTime) {
            pilot.m_nTempAction = TEMPACTION_NONE;
            pilot.m_nStopTime = pilot.m_nMoveTime = now;
        }
        return;
    }
    SlowCarOnRailsDownForTrafficAndLights(vehicle);
    if(static_cast<int32_t>(now - pilot.m_nLinkEnterTime) >= pilot.m_nLinkTravelTime)
        PickNextNodeAccordingStrategy(vehicle);
    if(vehicle->m_entityStatus == STATUS_PHYSICS)
        return;

    const LanePoint from = GetLanePoint(pilot.m_nCurLink, pilot.m_nCurDir, pilot.m_nCurLane);
    const LanePoint to = GetLanePoint(pilot.m_nNextLink, pilot.m_nNextDir, pilot.m_nNextLane);
    const float part = static_cast<float>(now - pilot.m_nLinkEnterTime) / static_cast<float>(pilot.m_nLinkTravelTime);
    CVector place, speed;
    CCurves::CalcCurvePoint(CVector(from.pos.x, from.pos.y, 0.0f), CVector(to.pos.x, to.pos.y, 0.0f),
                            GetOwnDirection(*vehicle, from.dir, pilot.m_nCurLink),
                            GetOwnDirection(*vehicle, to.dir, pilot.m_nNextLink), std::clamp(part, 0.0f, 1.0f),
                            pilot.m_nLinkTravelTime, place, speed);
    DragCarToPoint(vehicle, &place);
    vehicle->m_vecMoveSpeed = speed / 60.0f;
}

// By the network alone: between the two nodes on whose road the place lies.
static float GetRoadHeight(const CAutoPilot &pilot, const CVector2D &place) {
    const CPathNode &node = ThePaths.m_pathNodes[pilot.m_nCurNode];
    const CVector here = node.GetPosition();
    const auto getShare = [&](const CVector &end) {
        const CVector2D way = end - here;
        return DotProduct2D(place - CVector2D(here), way) / std::max(way.MagnitudeSqr(), 1.0f);
    };
    CVector end = ThePaths.m_pathNodes[pilot.m_nNextNode].GetPosition();
    for(int i = node.firstLink; i < node.firstLink + node.numLinks && getShare(end) < 0.0f; i++)
        if(ThePaths.m_carPathConnections[i] == static_cast<int>(pilot.m_nCurLink))
            end = ThePaths.GetConnectedNode(i).GetPosition(); // it has not passed the node yet
    return here.z + (end.z - here.z) * std::clamp(getShare(end), 0.0f, 1.0f);
}

// The ground under one end of the car. The triangle where it was last is tried first, then a line from ever higher up;
// where there is none, the end keeps its height.
static float FindGround(CVehicle &vehicle, const CVector2D &place, CStoredCollPoly &known, float height) {
    const float DEPTH = 3.0f; // m below the car
    const float z = vehicle.GetPosition().z;
    CColPoint point;
    if(known.valid &&
       CCollision::IsStoredPolyStillValidVerticalLine(CVector(place.x, place.y, z), z - DEPTH, point, &known))
        return point.point.z;
    for(const float above : { 1.5f, 3.0f }) {
        CEntity *ground = nullptr;
        known.valid = false;
        if(CWorld::ProcessVerticalLine(CVector(place.x, place.y, z + above), z - DEPTH, point, ground, BUILDINGS, {},
                                       &known)) {
            vehicle.m_pCurGroundEntity = ground;
            return point.point.z;
        }
    }
    return height;
}

// The point pulls the front of the car, and the rear follows.
void CCarCtrl::DragCarToPoint(CVehicle *vehicle, const CVector *point) {
    const CVector2D front = *point;
    CVector2D back = CVector2D(vehicle->GetPosition()) - CVector2D(vehicle->GetForward()) * (AXLES * 0.5f) - front;
    if(back.MagnitudeSqr() < 0.0001f)
        back = -CVector2D(vehicle->GetForward());
    back.Normalise();
    const CVector2D rear = front + back * AXLES;
    float &frontZ = vehicle->m_fMapObjectHeightAhead, &rearZ = vehicle->m_fMapObjectHeightBehind;
    if(CColStore::HasCollisionLoaded(vehicle->GetPosition()) || !vehicle->AutoPilot.IsOnNetwork()) {
        frontZ = FindGround(*vehicle, front, vehicle->m_aCollPolys[0], frontZ);
        rearZ = FindGround(*vehicle, rear, vehicle->m_aCollPolys[1], rearZ);
    } else {
        frontZ = GetRoadHeight(vehicle->AutoPilot, front);
        rearZ = GetRoadHeight(vehicle->AutoPilot, rear);
        vehicle->m_aCollPolys[0].valid = vehicle->m_aCollPolys[1].valid = false;
    }

    const float pitch = std::atan2((frontZ - rearZ) / AXLES, 1.0f), level = std::cos(pitch);
    CMatrix &matrix = vehicle->GetMatrix();
    matrix.forward = CVector(-back.x * level, -back.y * level, std::sin(pitch));
    matrix.right = CVector(-back.y, back.x, 0.0f);
    matrix.up = CrossProduct(matrix.right, matrix.forward);
    matrix.pos = CVector((front.x + rear.x) * 0.5f, (front.y + rear.y) * 0.5f,
                         (frontZ + rearZ) * 0.5f + vehicle->GetHeightAboveRoad());
}
