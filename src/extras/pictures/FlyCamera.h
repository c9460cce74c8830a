#pragma once

#include "core/math/Vector.h"

#include <cstdint>

class CCam;

// Flies through the city with what moves the player on foot: walking, sprinting, jumping for up, crouching for down,
// and the mouse or the right stick. It stands in for him until he is there, shows what scripts want to see, and is the
// developer's own view.
class CFlyCamera {
public:
    static void Process(CCam &cam);
    static bool IsOn();            // somebody placed it, or there is no player to follow
    static void Hold(bool isHeld); // until a script lets go of it

    // For scripted runs. Radians: 0 looks north, more turns left and up.
    static void Place(const CVector &position, float heading, float pitch);
    // Pictures show the player from a place beside him: as seen from him, in the world's directions. All else goes by
    // the game's own camera. A distance of 0 ends it.
    static void Film(float heading, float distance, float height);
    static bool FindFilmView(CVector &outSource, CVector &outFront); // false while nobody films
    static int32_t FlyTo(const CVector &target, float speed);        // m/s; answers how many ms it takes
};
