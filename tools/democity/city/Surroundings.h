#pragma once

#include "city/Town.h"
#include "formats/DataFolder.h"

namespace democity {

// The sea and the pond: DATA/WATER.DAT.
void WriteWater(const Town &town, DataFolder &data);

// Place names, areas without rain, and boxes that hide what is behind them: DATA/MAPS/ZONES.IPL.
void WriteZones(const Town &town, DataFolder &data);

// A part of the mission script that makes parked vehicles: DATA/parked.txt, with the label "parked_vehicles".
void WriteParkedVehicles(const Town &town, DataFolder &data);

} // namespace democity
