#pragma once

#include "animation/AnimIds.h"

class CVehicle;
class CWeapon;

enum eWindow { WINDOW_NONE, WINDOW_LEFT, WINDOW_RIGHT };

// A player at the wheel shoots out of the window to which he looks. The animations are those of his arm; the answer is
// the window. Once a frame.
eWindow ShootFromSeat(CVehicle &vehicle, AnimationId left, AnimationId right, bool mayShootRight);

// As fast as an arm out of a window can: the weapon's own rate does not count.
void FireOutOfWindow(CVehicle &vehicle, CWeapon &gun, bool left, bool right);
