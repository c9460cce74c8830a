#pragma once

#include "formats/DataFolder.h"

namespace democity {

// The letters that the game writes with, and the pictures of a controller's buttons in its texts.
void AddFonts(DataFolder &data);

} // namespace democity
