#include "core/math/Range2D.h"

#include "core/math/Numbers.h"
#include "core/math/Random.h"

static float RandomStepFrom(float min, float max) {
    const int span = truncToInt(std::fabs(max - min));
    const int chance = myrand() & 0xFFFF; // drawn for a flat box too: what follows must not depend on its size
    return span > 0 ? min + static_cast<float>(chance % span) : min;
}

CVector2D CRange2D::GetRandomPointInRange() const {
    const float x = RandomStepFrom(min.x, max.x);
    return CVector2D(x, RandomStepFrom(min.y, max.y));
}

CVector CRange3D::GetRandomPointInRange() const {
    const float x = RandomStepFrom(min.x, max.x);
    const float y = RandomStepFrom(min.y, max.y);
    return CVector(x, y, RandomStepFrom(min.z, max.z));
}
