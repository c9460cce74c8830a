#pragma once

#include "city/Town.h"
#include "formats/DataFolder.h"

namespace democity {

// The sea and the pond: DATA/WATER.DAT.
void WriteWater(const Town &town, DataFolder &data);

// Place names, areas without rain, and boxes that hide what is behind them: DATA/MAPS/ZONES.IPL.
void WriteZones(const Town &town, DataFolder &data);

// Parts of the mission script that hold places of the map: DATA/map.txt, with the labels "parked_vehicles",
// "garages" and "restarts".
void WriteScriptPlaces(const Town &town, DataFolder &data);

} // namespace democity
