/*
 * Tests a position against a rectangle or a box; corners are sorted axis by axis, and the box test
 * adds height to the flat one.
 */
#include "entities/Placeable.h"

#include <algorithm>

static bool IsBetween(float value, float a, float b) { return value >= std::min(a, b) && value <= std::max(a, b); }

bool CPlaceable::IsWithinArea(float x1, float y1, float x2, float y2) const {
    return IsBetween(GetPosition().x, x1, x2) && IsBetween(GetPosition().y, y1, y2);
}

bool CPlaceable::IsWithinArea(float x1, float y1, float z1, float x2, float y2, float z2) const {
    return IsWithinArea(x1, y1, x2, y2) && IsBetween(GetPosition().z, z1, z2);
}
