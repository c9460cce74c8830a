// vehicles/places: parked cars and cranes.
#pragma once

#include "core/math/Vector.h"

#include <cstdint>

const int NUM_CARGENS = 185;

// A spot where a parked vehicle appears when the player comes near and does not look. Saved games hold it as it lies.
class CCarGenerator {
public:
    int32_t m_modelId; // -1: any of the district, -n: n was chosen the last time
    CVector m_spawnPos;
    float m_headingDeg;
    int16_t m_colour1; // -1: any
    int16_t m_colour2;
    uint8_t m_forceInRange; // anywhere in range, not only at its edge
    uint8_t m_alarmChance;  // percent
    uint8_t m_lockChance;   // percent
    uint16_t m_delayLow;    // only kept in saved games
    uint16_t m_delayHigh;
    uint32_t m_nextGenTime; // ms
    int32_t m_carHandle;    // -1: none
    int16_t m_usesLeft;     // -1: no limit, 0: off
    uint8_t m_blocked;      // until the player has gone away; a file may hold any byte

    void Setup(float x, float y, float z, float angle, int model, int16_t colour1, int16_t colour2, uint8_t forceSpawn,
               uint8_t alarm, uint8_t doorLock, uint16_t minDelay, uint16_t maxDelay);
    void SwitchOn();
    void SwitchOff();
    uint32_t CalcNextGen() const;
    void ResetForCapture();

    void Process();
    void DoInternalProcessing();
    bool CheckForBlockage(int model);
    bool CheckIfWithinRangeOfAnyPlayers();
};
static_assert(sizeof(CCarGenerator) == 44);

class CTheCarGenerators {
public:
    static CCarGenerator CarGeneratorArray[NUM_CARGENS];
    static uint32_t NumOfCarGenerators;
    static uint32_t CurrentActiveCount;
    static uint8_t ProcessCounter;
    static uint8_t GenerateEvenIfPlayerIsCloseCounter; // frames

    static void Init();
    static void Process(); // once a frame; each has its turn every fourth

    // The number by which scripts know it; the last one when there is no room.
    static int32_t CreateCarGenerator(float x, float y, float z, float angle, int model, int16_t colour1,
                                      int16_t colour2, uint8_t forceSpawn, uint8_t alarm, uint8_t doorLock,
                                      uint16_t minDelay, uint16_t maxDelay);

    static void SaveAllCarGenerators(uint8_t *buffer, uint32_t *size);
    static void LoadAllCarGenerators(uint8_t *buffer, uint32_t size);
};
