#pragma once

#include "formats/DataFolder.h"

namespace democity {

// Adds small models, and places them all over the sea, until the game has room for no more: 3,885 simple models, 385
// timed ones and 7,000 things that stand somewhere. For measuring how long a large map takes to load.
void FillMap(DataFolder &data);

} // namespace democity
