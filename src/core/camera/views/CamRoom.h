#pragma once

#include "core/math/Vector.h"

class CEntity;

// Where a camera has room, and what its near clip plane may cut.

// How far from `lookAt`, in the direction `way`, a camera can stand: at most `wanted`. It keeps clear of walls, more
// where the view runs along them, so that nothing cuts the picture, and comes closer to them without a jump. Lamp posts
// hide nobody. What it looks at is not in its way.
float FindRoomForCamera(const CVector &lookAt, const CVector &way, float wanted, const CEntity *target,
                        bool alsoVehicles = true);

// The middle of its upper half: there one sees also what has sunk into the sand a little.
CVector FindHeart(const CEntity &entity);

// The vehicle that hides from there what it looks at, and will not soon have driven past; or null.
const CEntity *FindVehicleBefore(const CVector &lookAt, const CVector &place, const CEntity *target);

// Whether somebody is seen from there. Houses, things and other vehicles hide him, lamp posts don't.
bool IsInSight(const CVector &lookAt, const CVector &place, const CEntity *target);

// Where he is seen from: the wanted place, or nearer to him on the way there, or, where something comes between, the
// first place round him or above that is free.
CVector FindPlaceInSight(const CVector &lookAt, const CVector &wanted, const CEntity *target);

// The plane before which nothing is drawn. It is set several times in a frame; the last one counts.
float GetNearClip();
void SetNearClip(float distance);
void LimitNearClip(float distance); // only nearer
void FitNearClip(CVector &source, const CVector &front, const CVector &lookAt, float fov, bool alsoVehicles = true);

const float fRangePlayerRadius = 0.5f;   // m around the player that are never clipped ...
const float fCloseNearClipLimit = 0.15f; // ... unless the camera stands even closer
