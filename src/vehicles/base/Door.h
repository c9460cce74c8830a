#pragma once

#include "core/math/Vector.h"

#include <cstdint>

class CVehicle;

enum eDoorState : uint8_t { DOOR_SWINGING, DOOR_HIT_MAX_END, DOOR_HIT_MIN_END };

// A door, bonnet or boot on its hinge. Radians. Open is whichever limit lies further from 0.
class CDoor {
public:
    float m_fAngleMax = 0.0f;
    float m_fAngleMin = 0.0f;
    uint8_t m_swingSign = 0; // which way a push turns it
    uint8_t m_hingeAxis = 0; // 0 x, 2 z
    eDoorState m_doorState = DOOR_SWINGING;
    float m_fCurAngle = 0.0f;
    float m_fLastAngle = 0.0f;
    float m_fSwingSpeed = 0.0f;
    CVector m_vecHingeSpeed = { 0.0f, 0.0f, 0.0f };

    void Open(float ratio);          // 0 closed to 1 open
    void Process(CVehicle *vehicle); // one frame of a loose one, which flaps as the vehicle moves

    float RetAngleWhenOpen() const;
    float RetAngleWhenClosed() const;
    float GetAngleOpenRatio() const;
    bool IsFullyOpen() const; // or nearly
    bool IsClosed() const;
};

// One that slides.
class CTrainDoor {
public:
    float m_fPosMax = 0.0f;
    float m_fPosMin = 0.0f;
    eDoorState m_doorState = DOOR_SWINGING;
    float m_fCurPos = 0.0f;
    float m_fLastPos = 0.0f;

    void Open(float ratio);
    float RetTranslationWhenOpen() const;
    float RetTranslationWhenClosed() const;
    bool IsFullyOpen() const;
    bool IsClosed() const;
};
