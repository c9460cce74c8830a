#include "core/math/Random.h"

static uint64_t myrand_seed = 1, looks_seed = 1;

static int32_t Next(uint64_t &seed) {
    seed = seed * 0x5851F42D4C957F2DULL + 1;
    return static_cast<int32_t>((seed >> 32) & 0x7FFFFFFF);
}

int32_t myrand() { return Next(myrand_seed); }
int32_t myrandForLooks() { return Next(looks_seed); }
float LookChance(float low, float high) {
    return low + (high - low) * (static_cast<float>(myrandForLooks() & 0xFFFF) / 65536.0f);
}

void mysrand(uint32_t seed) { myrand_seed = looks_seed = seed; }

uint32_t GetRandomState() { return static_cast<uint32_t>(myrand_seed >> 32); }
