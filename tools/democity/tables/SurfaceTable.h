#pragma once

#include "formats/DataFolder.h"

namespace democity {

// The plain text tables that have no place on the map: grip between surfaces.
void AddSurfaceTable(DataFolder &data);

} // namespace democity
