#pragma once

#include "formats/DataFolder.h"

namespace democity {

// Pictures of a controller's buttons, which stand in texts like letters.
void AddButtons(DataFolder &data);

} // namespace democity
