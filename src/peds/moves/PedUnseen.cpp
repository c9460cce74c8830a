// Who lost touch catches up while nobody looks.

#include "core/camera/Camera.h"
#include "core/world/World.h"
#include "peds/body/Ped.h"
#include "peds/objectives/ObjectiveSteps.h"
#include "peds/population/PedPlacement.h"

#include <algorithm>
#include <cmath>

static const float SAME_FLOOR = 3.0f; // m

static bool AreOnOneFloor(float height, float other) { return std::abs(height - other) < SAME_FLOOR; }

// Nobody sees him arrive, and from there he reaches the goal.
static bool IsHiddenPlace(CPed &ped, const CVector &place, const CVector &goal, const CEntity *goalEntity) {
    const float BODY = 0.6f; // m
    return !TheCamera.IsSphereVisible(place, BODY) &&
           CWorld::GetIsLineOfSightClear(place, goal, BUILDINGS | VEHICLES | OBJECTS, { .ignore = goalEntity }) &&
           !CWorld::TestSphereAgainstWorld(place, BODY, &ped, BUILDINGS | VEHICLES | OBJECTS);
}

// Up to ten steps towards the goal, and to the last one that serves. The ground must lie on the goal's floor or, with
// `climbs`, on that of the step before; else on the straight line.
// An entity that is the goal does not hide itself.
static bool ApproachUnseen(CPed &ped, const CVector &goal, bool climbs, const CEntity *goalEntity) {
    const float STEP = 2.0f;                // m
    const int MAX_STEPS = 10, PAUSE = 3000; // ms
    if(ped.GetIsOnScreen() || !HasPassed(ped.m_leaveCarTimer))
        return false;
    ped.m_leaveCarTimer = In(PAUSE);
    const CVector start = ped.GetPosition();
    CVector way = goal - start;
    const int numSteps = std::min(static_cast<int>(way.Magnitude() / STEP), MAX_STEPS);
    way.Normalise();
    CVector best = start;
    bool hasFound = false;
    float before = start.z;
    for(int i = 1; i <= numSteps; i++) {
        const CVector step = start + way * (STEP * static_cast<float>(i));
        CVector place = step;
        CPedPlacement::FindZCoorForPed(&place);
        const float expected = climbs ? before : step.z;
        before = place.z;
        if((!AreOnOneFloor(place.z, goal.z) && !AreOnOneFloor(place.z, expected)) ||
           !IsHiddenPlace(ped, place, goal, goalEntity))
            continue;
        best = place;
        hasFound = true;
    }
    if(hasFound)
        ped.Teleport(best);
    return hasFound;
}

bool CPed::WarpPedToNearLeaderOffScreen() {
    return m_leader && ApproachUnseen(*this, m_leader->GetPosition(), false, nullptr);
}

bool CPed::WarpPedToNearEntityOffScreen(CEntity *entity) {
    return ApproachUnseen(*this, entity->GetPosition(), true, entity);
}
