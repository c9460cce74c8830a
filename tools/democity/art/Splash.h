#pragma once

#include "formats/DataFolder.h"

namespace democity {

// Full-screen pictures, each in a dictionary of its own: "loadsc0" while the game loads, "OUTRO" when it is left.
void AddSplashScreens(DataFolder &data);

} // namespace democity
