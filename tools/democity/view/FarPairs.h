#pragma once

#include "check/Readers.h"

namespace democity {

// Whatever is seen from far away has a coarse version of its own. Where that takes over, nobody may notice.
// Draws each pair as the game's screen shows them there, from all sides, at noon and at night, and compares colour
// and size, the worst first. Returns how many differ too much. An empty path: no picture.
int CompareFarVersions(const ReadFolder &folder, const std::string &path);

} // namespace democity
