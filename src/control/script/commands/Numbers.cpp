// Arithmetic beyond the variables: chance, angles, distances, units.
#include "control/script/Command.h"
#include "core/math/General.h"
#include "core/math/Random.h"

#include <cmath>

// From `low` on, and below `high` but for rounding.
static float RandomInRange(float low, float high) {
    return std::fma(high - low, static_cast<float>(myrand() & 0xFFFF) / 65536.0f, low);
}

COMMAND(float, GENERATE_RANDOM_FLOAT_IN_RANGE, float low, float high) { return RandomInRange(low, high); }
COMMAND(int32_t, GENERATE_RANDOM_INT_IN_RANGE, int low, int high) {
    return truncToInt(RandomInRange(static_cast<float>(low), static_cast<float>(high)));
}

COMMAND(float, SQRT, float value) { return std::sqrt(value); }
COMMAND(float, SIN, float degrees) { return std::sin(DegToRad(degrees)); }
COMMAND(float, COS, float degrees) { return std::cos(DegToRad(degrees)); }

COMMAND(float, GET_DISTANCE_BETWEEN_COORDS_2D, CVector2D a, CVector2D b) { return (a - b).Magnitude(); }
COMMAND(float, GET_DISTANCE_BETWEEN_COORDS_3D, CVector a, CVector b) { return (a - b).Magnitude(); }

COMMAND(float, CONVERT_METRES_TO_FEET_FLOAT, float metres) { return metres / 0.3048f; }
COMMAND(int32_t, CONVERT_METRES_TO_FEET_INT, int metres) { return truncToInt(static_cast<float>(metres) * 3.28084f); }
