#pragma once

#include "core/player/OnscreenTimer.h"
#include "text/Pager.h"

class CVehicle;
class CZone;

// Where the player is. The name of a small place goes before that of the district.
class CPlaceName {
public:
    void Init() { *this = CPlaceName(); }
    void Process();
    void Display() const;                // the same name again
    void ProcessAfterFrontEndShutDown(); // it is shown afresh

private:
    CZone *m_pInnerZone = nullptr;
    CZone *m_pOuterZone = nullptr;
    int16_t m_nCountdown = 0;
};

// What he sits in.
class CCurrentVehicle {
public:
    void Init() { m_pVehicle = nullptr; }
    void Process();
    void Display() const;

private:
    CVehicle *m_pVehicle = nullptr; // of this frame
};

// What the game tells the player at the edges of the screen.
class CUserDisplay {
public:
    static void Init();    // for a new game
    static void Process(); // once a frame

    static CPlaceName PlaceName;
    static COnscreenTimer OnscnTimer;
    static CPager Pager;
    static CCurrentVehicle CurrentVehicle;
};
