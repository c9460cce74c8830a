#pragma once

#include "core/math/Vector.h"

#include <cstdint>

const int NUM_RESTART_POINTS = 8; // of each kind

// Where the player comes back after his death or arrest: hospitals and police stations, told by the mission script.
// Headings are degrees.
class CRestart {
public:
    struct Point {
        CVector position = { 0.0f, 0.0f, 0.0f };
        float heading = 0.0f;

        void CheckHeading(); // after loading: whoever wakes up there is turned by it
    };
    static Point HospitalRestartPoints[NUM_RESTART_POINTS];
    static Point PoliceRestartPoints[NUM_RESTART_POINTS];
    static uint16_t NumberOfHospitalRestarts;
    static uint16_t NumberOfPoliceRestarts;

    static bool bOverrideRestart; // the next one, whatever happens to him
    static CVector OverridePosition;
    static float OverrideHeading;
    static uint8_t OverrideHospitalLevel; // part of the map to look in; 0: where he is
    static uint8_t OverridePoliceStationLevel;
    static bool bFadeInAfterNextDeath;
    static bool bFadeInAfterNextArrest;

    static void Initialise();
    static void AddHospitalRestartPoint(const CVector &position, float heading); // a ninth one is left out
    static void AddPoliceRestartPoint(const CVector &position, float heading);
    static void OverrideNextRestart(const CVector &position, float heading);
    static void CancelOverrideRestart() { bOverrideRestart = false; }

    // On his part of the map if there is one there, else anywhere, else on the nearest street. Uses the override up.
    static void FindClosestHospitalRestartPoint(const CVector &from, CVector *position, float *heading);
    static void FindClosestPoliceRestartPoint(const CVector &from, CVector *position, float *heading);

    static void SaveAllRestartPoints(uint8_t *buffer, uint32_t *size);
    static void LoadAllRestartPoints(uint8_t *buffer, uint32_t size); // a block that cannot be right changes nothing
};
