#pragma once

#include "control/script/Command.h"

class CPhysical;

const CPhysical &GetCarrier(const CPed &ped); // the vehicle in which he sits, or himself

// At once, without doors and animations: out of his vehicle, if he is in one ...
void LeaveVehicleAtOnce(CPed &ped);
// ... and onto the place.
void WarpFromCar(CPed &ped, const CVector &place);
