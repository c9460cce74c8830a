#pragma once

#include "city/Town.h"

namespace democity {

// Soft light for everything that stands still: less sky in narrow places and under eaves, a low sun from one side.
// The game adds the ambient light of the hour, so these values are what is left at night.
void BakeLight(Town &town);

// For things that stand in many places, turned any way: only their own shape counts.
void BakeLightAlone(Mesh &mesh);

} // namespace democity
