#pragma once

#include <cstdint>

// The one source of chance in the game, so that a run can be played again.
int32_t myrand(); // 0 to 0x7FFFFFFF
void mysrand(uint32_t seed);

// For what only the eye sees, in numbers that depend on the window or on a setting: that must not change what happens.
int32_t myrandForLooks();
float LookChance(float low, float high);

uint32_t GetRandomState(); // the same as long as two runs have asked alike
