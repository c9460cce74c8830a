#pragma once

class CPlayerPed;
class CVector;

// What becomes of the player after his death or arrest: the picture fades, he pays, half a day goes by, and he stands
// before the nearest hospital or police station.
class CGameLogic {
public:
    static void Update(); // once a frame
    static void PassTime(int minutes);
    static void SortOutStreamingAndMemory(const CVector &position);
    static void RestorePlayerStuffDuringResurrection(CPlayerPed &player, const CVector &position, float degrees);
};
