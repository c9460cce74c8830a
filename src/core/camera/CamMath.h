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

// How far from `lookAt`, in the direction `way`, a camera can stand: at most `wanted`. It keeps clear of walls, more
// where the view runs along them, so that nothing cuts the picture, and comes closer to them without a jump.
float FindRoomForCamera(const CVector &lookAt, const CVector &way, float wanted, bool alsoVehicles = true);

// The plane before which nothing is drawn. It is set several times in a frame; the last one counts.
float GetNearClip();
void SetNearClip(float distance);
void LimitNearClip(float distance); // only nearer

// Fires a weapon, not the detonator or the bat: then the cameras go behind him.
bool IsFiringForCamera(const CPed &ped);

const float fRangePlayerRadius = 0.5f;   // m around the player that are never clipped ...
const float fCloseNearClipLimit = 0.15f; // ... unless the camera stands even closer
