#pragma once

class CLaneWay;
class CVehicle;

// Cars that would wait for ever: each for the next one in a ring, or before a street that something shuts. One of a
// ring backs off and lets the others go; who cannot pass turns round on the road, or gently pushes a player aside who
// stands there.
class CJams {
public:
    static void Init();                    // for a new game
    static void Notice(CVehicle &vehicle); // once a frame; costs something only for those who have stood for long
    static bool Steer(const CVehicle &vehicle, const CLaneWay &way, float *steer, float *gas, float *brake);
    static bool PressesOn(const CVehicle &vehicle);        // although the player stands before it
    static bool IsSomebodyBehind(const CVehicle &vehicle); // so near that it cannot back off
};
