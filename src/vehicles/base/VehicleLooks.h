#pragma once

#include <cstdint>

// An engine that is only scratched smokes now and then, for a while. The frame is one of 1/30 s.
bool IsTimeForPuffs(uint32_t frame);
