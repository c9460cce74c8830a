// The edges of quays, decks and roofs: nobody's own steps lead over one, whatever sent him there. Who is pushed or
// thrown falls.

#include "collision/ColPoint.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/world/World.h"
#include "peds/moves/Ways.h"
#include "renderer/water/WaterLevel.h"

#include <cmath>

static CVector GetPlaceAhead(const CPed &ped, float heading, float ahead) {
    return ped.GetPosition() + CVector(-std::sin(heading), std::cos(heading), 0.0f) * ahead;
}

// Something to stand on, so many metres ahead.
static bool HasGroundAhead(const CPed &ped, float heading, float ahead) {
    const float HURTS = 3.0f, WADES = 0.8f; // m
    const float STEEP = 0.6f, FAR = 2.0f;   // m for each metre; m: nobody stops while he runs down there
    const CVector place = GetPlaceAhead(ped, heading, ahead);
    const float depth = ahead > FAR ? STEEP * ahead : HURTS;
    CColPoint ground;
    CEntity *entity;
    const bool hasGround = CWorld::ProcessVerticalLine(place + CVector(0.0f, 0.0f, ahead), place.z - SOLES - depth,
                                                       ground, entity, BUILDINGS | VEHICLES | OBJECTS);
    float water;
    return hasGround &&
           (!CWaterLevel::GetWaterLevelNoWaves(place.x, place.y, place.z, &water) || ground.point.z >= water - WADES);
}

// He finds nothing to stand on there, and no wall or rail keeps him.
static bool IsDrop(const CPed &ped, float heading, float ahead) {
    const float KNEES = 0.5f; // m
    const CVector knees(0.0f, 0.0f, KNEES - SOLES);
    return !HasGroundAhead(ped, heading, ahead) &&
           CWorld::GetIsLineOfSightClear(ped.GetPosition() + knees, GetPlaceAhead(ped, heading, ahead) + knees,
                                         BUILDINGS | OBJECTS);
}

const float GAP = 0.8f; // m; a ship may lie close to the quay

bool IsEdge(const CPed &ped, float heading, float reach) {
    for(float ahead = reach; ahead > GAP / 2.0f; ahead -= GAP)
        if(IsDrop(ped, heading, ahead))
            return true;
    return false;
}

bool CanLand(const CPed &ped, float heading, float reach) {
    for(float ahead = reach; ahead > GAP / 2.0f; ahead -= GAP)
        if(!HasGroundAhead(ped, heading, ahead))
            return false;
    return true;
}

// Along the edge rather than towards it.
static void TurnAlongEdge(CPed &ped, float reach) {
    const float wanted = ped.m_fRotationDest, side = ped.m_randomSeed & 1 ? 1.0f : -1.0f;
    if(!IsEdge(ped, wanted, reach))
        return;
    for(const float turn : { 45.0f, -45.0f, 90.0f, -90.0f, 135.0f, -135.0f })
        if(const float heading = wanted + DegToRad(turn) * side; !IsEdge(ped, heading, reach)) {
            ped.m_fRotationDest = heading;
            return;
        }
}

// Who dives aside, steps back or fights moves without walking.
void CPed::LookForEdge() {
    const float STEP = 0.6f, SPRINT = 3.5f; // m
    const float SLOW = 0.005f;              // m in a time step
    const bool walks = m_nMoveState >= PEDMOVE_WALK;
    const bool steps = walks || m_vecAnimMoveDelta.Magnitude2D() > SLOW * CTimer::ms_fTimeStep;
    const bool isFree =
        bIsStanding && !IsPlayer() && !m_attachedTo && (IsPedInControl() || m_nPedState == PED_DIVE_AWAY);
    const float way = walks ? m_fRotationCur : m_fRotationCur + m_vecAnimMoveDelta.Heading();
    bStopsAtEdge = steps && isFree && IsDrop(*this, way, STEP);
    if(walks && isFree && IsPedInControl())
        TurnAlongEdge(*this, m_nMoveState == PEDMOVE_WALK ? 2.0f * STEP : SPRINT);
}
