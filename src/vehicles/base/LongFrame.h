#pragma once

#include "core/game/Timer.h"
#include "vehicles/base/Vehicle.h"

// On a slow machine a fast vehicle would notice a ramp, a kerb or a wave up to a metre late. So a frame longer than
// `longest` time steps has two halves: `apply` gives the forces of each, and in between the vehicle is half the way on,
// where `look` finds what is under it. It answers false when the vehicle cannot be there; then it goes back.
template <class Apply, class Look>
void ApplyInHalves(CVehicle &vehicle, float longest, Apply apply, Look look) {
    const float step = CTimer::ms_fTimeStep;
    if(step < longest)
        return apply();
    CTimer::ms_fTimeStep = 0.5f * step;
    apply();
    const CMatrix from(vehicle.GetMatrix());
    vehicle.ApplyMoveSpeed();
    vehicle.ApplyTurnSpeed();
    vehicle.GetMatrix().Reorthogonalise();
    const bool isThere = look();
    if(!isThere)
        vehicle.GetMatrix().CopyOnlyMatrix(from);
    apply();
    if(isThere) // the collision pass goes the whole way at the speed of the second half
        vehicle.UnsetIsInSafePosition();
    CTimer::ms_fTimeStep = step;
}
