#pragma once

#include "core/OnscreenTimer.h"
#include "text/Pager.h"

// What the game tells the player at the edges of the screen.
class CUserDisplay {
public:
    static void Init();    // for a new game
    static void Process(); // once a frame

    static COnscreenTimer OnscnTimer;
    static CPager Pager;
};
