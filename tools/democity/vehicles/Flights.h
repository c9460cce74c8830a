#pragma once
#include "formats/DataFolder.h"

namespace democity {

// The courses on which airliners, light planes and helicopters circle the town, and those of its ships.
void AddFlights(DataFolder &data);

} // namespace democity
