#include "core/math/Random.h"

static uint64_t myrand_seed = 1;

int32_t myrand() {
    myrand_seed = myrand_seed * 0x5851F42D4C957F2DULL + 1;
    return static_cast<int32_t>((myrand_seed >> 32) & 0x7FFFFFFF);
}

void mysrand(uint32_t seed) { myrand_seed = seed; }

uint32_t GetRandomState() { return static_cast<uint32_t>(myrand_seed >> 32); }
