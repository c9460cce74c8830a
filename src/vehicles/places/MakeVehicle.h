#pragma once

#include "vehicles/base/Vehicle.h"

// A new vehicle of whatever kind its model is, not yet in the world. The model must be loaded. Null when it is no
// vehicle's that somebody could steer, or when the pool is full.
CVehicle *MakeVehicle(int model, eVehicleCreator creator);
CVehicle *MakeParkedVehicle(int model, eVehicleCreator creator); // bikes lean on their stands
