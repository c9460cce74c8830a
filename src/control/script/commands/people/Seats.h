#pragma once

#include "control/script/Command.h"

// At once, without doors and animations: out of his vehicle, if he is in one, and onto the place.
void WarpFromCar(CPed &ped, const CVector &place);
