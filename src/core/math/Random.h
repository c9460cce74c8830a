#pragma once

#include <cstdint>

// The one source of chance in the game, so that a run can be played again.
int32_t myrand(); // 0 to 0x7FFFFFFF
void mysrand(uint32_t seed);
uint32_t GetRandomState(); // the same as long as two runs have asked alike
