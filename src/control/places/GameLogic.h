#pragma once

#include "control/places/Restart.h"

#include <cstdint>

class CPlayerInfo;
class CPlayerPed;
class CVehicle;

const int NUM_AFTER_DEATH_START_POINTS = 16;

enum eShortCutState : uint8_t {
    SHORTCUT_NONE,
    SHORTCUT_SET_UP,     // ordered; the cab comes as soon as its model is there
    SHORTCUT_WAITING,    // at the kerb
    SHORTCUT_ENTERING,   // he is on his way into it
    SHORTCUT_FADING_OUT, // it drives off
    SHORTCUT_ARRIVED,
    SHORTCUT_LEAVING // he gets out
};

// What becomes of the player after his death or arrest: the picture fades, he pays, half a day goes by, and he stands
// before the nearest hospital or police station. When he was on a mission, a cab may wait there as a short cut back to
// it: he gets in, the picture fades, and he gets out where the mission goes on. Headings are degrees, times ms.
class CGameLogic {
public:
    // --- GameLogic.cpp
    static void InitAtStartOfGame();
    static void Update(); // once a frame
    static void PassTime(int minutes);
    static void SortOutStreamingAndMemory(const CVector &position);
    static void RestorePlayerStuffDuringResurrection(CPlayerPed &player, const CVector &position, float heading);

    // --- The short cut: ShortCut.cpp. One at a time. What is ordered while he lies dead waits until he is back.
    static void SetUpShortCut(const CVector &start, float startHeading, const CVector &destination,
                              float destinationHeading);
    static void ClearShortCut();
    static void AbandonShortCutIfTaxiHasBeenMessedWith();
    static void AbandonShortCutIfPlayerMilesAway();

    // Where cabs may wait for him, and where the present mission wants him. A seventeenth point is left out.
    static void AddShortCutPointAfterDeath(const CVector &position, float heading);
    static void AddShortCutDropOffPointForMission(const CVector &position, float heading);
    static void RemoveShortCutDropOffPointForMission() { MissionDropOffReadyToBeUsed = false; }
    static void AfterDeathArrestSetUpShortCutTaxi(); // from the nearest point, if one is near; uses the drop-off up

    static void Save(uint8_t *buffer, uint32_t *size);
    static void Load(uint8_t *buffer, uint32_t size); // a block that cannot be right changes nothing

    static inline uint8_t ActivePlayers = 1;

    static inline eShortCutState ShortCutState = SHORTCUT_NONE;
    static inline CVehicle *pShortCutTaxi = nullptr; // registered
    static inline CVector ShortCutStart, ShortCutDestination;
    static inline float ShortCutStartOrientation = 0.0f, ShortCutDestinationOrientation = 0.0f;
    static inline uint32_t ShortCutTimer = 0;

    static inline uint32_t NumAfterDeathStartPoints = 0;
    static inline CRestart::Point AfterDeathStartPoints[NUM_AFTER_DEATH_START_POINTS];

    static inline CVector ShortCutDropOffForMission;
    static inline float ShortCutDropOffOrientationForMission = 0.0f;
    static inline bool MissionDropOffReadyToBeUsed = false;

private:
    // --- GameLogic.cpp, ShortCut.cpp
    static void ProcessEndOfLife(CPlayerInfo &info);
    static void ComeBack(CPlayerPed &player, bool isHospital, bool isOrdinaryEnd);
    static void UpdateShortCut();
    static void ReleaseShortCutTaxi(); // it is a cab like others again; an order without one stays
};
