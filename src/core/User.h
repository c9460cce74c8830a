#pragma once

#include "core/OnscreenTimer.h"

// What the game tells the player at the edges of the screen.
class CUserDisplay {
public:
    static COnscreenTimer OnscnTimer;
};
