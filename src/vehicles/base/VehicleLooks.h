#pragma once

#include <cstdint>

// For what is only seen. The game has a chance of its own, and goes on alike whether somebody looks or not.
float LookChance(float low, float high);

// An engine that is only scratched smokes now and then, for a while. The frame is one of 1/30 s.
bool IsTimeForPuffs(uint32_t frame);
