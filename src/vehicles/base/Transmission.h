#pragma once

#include <cstdint>

const int NUM_GEARS = 6; // 0 is reverse

struct Gear {
    float m_fMaxVelocity;
    float m_fChangeUpVelocity;
    float m_fChangeDownVelocity;
};

// The gearbox of a handling record. Speeds are metres in a time step.
class cTransmission {
public:
    Gear m_gears[NUM_GEARS];
    char m_driveType;            // 'F', 'R' or '4'
    char m_engineType;           // 'P', 'D' or 'E'
    uint8_t m_numGears;          // forwards
    uint8_t m_transmissionFlags; // the lowest bits of eHandlingFlag
    float m_fEngineAcceleration;
    float m_fMaxVelocity;
    float m_fMaxCruiseVelocity;
    float m_fMaxReverseVelocity; // negative
    float m_fCurVelocity;        // the last one seen

    void InitGearRatios(); // from the number of gears and the largest speeds
    void CalculateGearForSimpleCar(float speed, uint8_t &gear);

    // What the engine adds to the speed in this frame; may change gear. gasPedal: -1 to 1. changeTime is not looked at.
    float CalculateDriveAcceleration(const float &gasPedal, uint8_t &gear, float &changeTime, const float &speed,
                                     bool boost);
};
