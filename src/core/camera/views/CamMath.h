#pragma once

#include "core/math/Vector.h"

class CPed;

// What all cams share. Angles are radians.

void MakeAngleLessThan180(float &angle); // the same angle, at least -pi and below pi
inline float Wrapped(float angle) {
    MakeAngleLessThan180(angle);
    return angle;
}

// Moves the value towards the target, softly: at most `maxSpeed` times the way that is left in a time step, and the
// speed itself changes by no more than `acceleration` of what it lacks.
void WellBufferMe(float target, float *value, float *speed, float maxSpeed, float acceleration, bool isAngle);

float HeadingOf(const CVector &way);   // on the map, from the x axis towards the y axis, 0 to 2 pi
float ElevationOf(const CVector &way); // 0 to 2 pi: below the horizon it is near 2 pi

inline CVector FromAngles(float heading, float elevation) {
    return CVector(std::cos(heading) * std::cos(elevation), std::sin(heading) * std::cos(elevation),
                   std::sin(elevation));
}

// Fires a weapon, not the detonator or the bat: then the cameras go behind him.
bool IsFiringForCamera(const CPed &ped);
