#pragma once
#include "formats/DataFolder.h"

namespace democity {

// The courses on which airliners, light planes and helicopters circle the town.
void AddFlights(DataFolder &data);

} // namespace democity
