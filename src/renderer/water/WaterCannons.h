#pragma once

#include "core/math/Vector.h"

#include <cstdint>

class CWaterCannons {
public:
    static void Update();
    static void UpdateOne(uint64_t id, const CVector *nozzle, const CVector *direction); // every frame while it sprays
};
