#pragma once

#include "formats/DataFolder.h"

namespace democity {

// How well surfaces grip each other.
void AddSurfaceTable(DataFolder &data);

} // namespace democity
