#pragma once
#include "formats/DataFolder.h"

namespace democity {

// Every animation file that the game's groups name, with every animation in it.
void AddAnimations(DataFolder &data);

} // namespace democity
