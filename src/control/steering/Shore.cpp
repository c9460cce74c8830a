// Where the land ends: streets have no fences by the water, and drivers who leave them look where they go.

#include "collision/ColModel.h"
#include "collision/ColPoint.h"
#include "collision/ColStore.h"
#include "control/steering/TrafficSpeed.h"
#include "control/traffic/CarCtrl.h"
#include "core/world/World.h"
#include "renderer/water/WaterLevel.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

float CCarCtrl::FindEndOfLand(const CVector &from, const CVector2D &way, float furthest) {
    const float STEP = 3.0f, CLIMB = 2.0f, DROP = 2.5f; // m: steps and kerbs, no walls and quays
    const float FORD = 0.6f;                            // m of water
    const float ABOVE_GROUND = 0.5f;                    // m: where the next look begins
    float z = from.z;
    for(float distance = STEP; distance < furthest + STEP; distance += STEP) {
        const CVector2D place = CVector2D(from) + way * std::min(distance, furthest);
        if(!CColStore::HasCollisionLoaded(place))
            return furthest;
        CColPoint point;
        CEntity *ground = nullptr;
        float level;
        if(!CWorld::ProcessVerticalLine(CVector(place.x, place.y, z + CLIMB), z - DROP, point, ground, BUILDINGS) ||
           (CWaterLevel::GetWaterLevelNoWaves(place.x, place.y, z, &level) && level > point.point.z + FORD))
            return distance - STEP;
        z = point.point.z + ABOVE_GROUND;
    }
    return furthest;
}

bool CCarCtrl::IsLandBetween(const CVector &from, const CVector &to) {
    CVector2D way = to - from;
    const float distance = way.Magnitude();
    way.Normalise();
    return FindEndOfLand(from, way, distance) >= distance;
}

// Slower towards the edge, and back from it.
void CCarCtrl::StayOnLand(CVehicle *vehicle, float *gas, float *brake) {
    const float LOOK = 8.0f, BRAKES = 6.0f, ROOM = 2.0f; // m, m/s², m
    const float STANDS = 0.5f;                           // m/s
    const uint32_t BACK = 2500;                          // ms
    const float speed = GetForwardSpeed(*vehicle);
    if(*gas < 0.0f || speed < -STANDS)
        return;
    const float front = vehicle->GetColModel()->boundingBox.max.y + ROOM;
    const float stopping = speed * speed / (2.0f * BRAKES);
    CVector2D way = speed > 3.0f ? CVector2D(vehicle->m_vecMoveSpeed) : CVector2D(vehicle->GetForward());
    way.Normalise();
    const float reach = front + stopping + LOOK;
    const float land = FindEndOfLand(vehicle->GetPosition(), way, reach);
    if(land >= reach)
        return;
    const float allowed = std::sqrt(2.0f * BRAKES * std::max(land - front, 0.0f));
    if(speed < allowed)
        return;
    *gas = 0.0f;
    *brake = 1.0f;
    if(speed > STANDS || vehicle->AutoPilot.m_nTempAction != TEMPACTION_NONE)
        return;
    vehicle->AutoPilot.Interrupt(TEMPACTION_REVERSE, BACK);
}
