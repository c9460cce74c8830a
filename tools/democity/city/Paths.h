#pragma once

#include "city/Town.h"
#include "formats/DataFolder.h"

namespace democity {

// The network that cars, boats and people follow, in closed loops. Traffic keeps to the right.
void WritePaths(const Town &town, DataFolder &data);

} // namespace democity
