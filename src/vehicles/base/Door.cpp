#include "vehicles/base/Door.h"

#include "core/game/Timer.h"
#include "core/math/Matrix.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

static float FurtherOf(float a, float b) { return std::abs(a) > std::abs(b) ? a : b; }
static float NearerOf(float a, float b) { return std::abs(a) > std::abs(b) ? b : a; }

float CDoor::RetAngleWhenOpen() const { return FurtherOf(m_fAngleMax, m_fAngleMin); }
float CDoor::RetAngleWhenClosed() const { return NearerOf(m_fAngleMax, m_fAngleMin); }

float CDoor::GetAngleOpenRatio() const {
    const float open = RetAngleWhenOpen();
    return open == 0.0f ? 0.0f : m_fCurAngle / open;
}

bool CDoor::IsFullyOpen() const {
    const float NEARLY = 0.5f; // radians
    return std::abs(m_fCurAngle) >= std::abs(RetAngleWhenOpen()) - NEARLY;
}

bool CDoor::IsClosed() const { return m_fCurAngle == RetAngleWhenClosed(); }

void CDoor::Open(float ratio) {
    m_fLastAngle = m_fCurAngle;
    if(ratio >= 1.0f) {
        m_doorState = DOOR_HIT_MAX_END;
        m_fCurAngle = RetAngleWhenOpen();
        return;
    }
    m_fCurAngle = ratio * RetAngleWhenOpen();
    if(m_fCurAngle == 0.0f)
        m_fSwingSpeed = 0.0f;
}

void CDoor::Process(CVehicle *vehicle) {
    const float MAX_PUSH = 0.2f, LEAST_PUSH = 0.002f, MAX_SWING = 0.3f; // radians in a 30th of a second
    const float SWING_LEFT = 0.945f, BOUNCE = -0.8f;
    const float frames = CTimer::GetTunedFrames();

    // What the hinge does, the door is late to follow.
    const CVector speed = vehicle->GetSpeed(CVector(1.0f, 0.0f, 0.0f));
    const CVector jerk = Multiply3x3(speed - m_vecHingeSpeed, vehicle->GetMatrix());
    float push = 0.0f;
    if(m_hingeAxis == 0)
        push = m_swingSign == 0 ? -(jerk.y + jerk.z) : jerk.y + jerk.z;
    else if(m_hingeAxis == 2)
        push = m_swingSign == 0 ? jerk.y - jerk.x : -(jerk.y + jerk.x);
    push = std::clamp(push, -MAX_PUSH, MAX_PUSH);
    if(std::abs(push) > LEAST_PUSH * frames)
        m_fSwingSpeed += push;
    m_fSwingSpeed = std::clamp(m_fSwingSpeed * std::pow(SWING_LEFT, frames), -MAX_SWING, MAX_SWING);

    m_fCurAngle += m_fSwingSpeed * frames;
    m_doorState = DOOR_SWINGING;
    if(m_fCurAngle > m_fAngleMax) {
        m_fCurAngle = m_fAngleMax;
        m_fSwingSpeed *= BOUNCE;
        m_doorState = DOOR_HIT_MAX_END;
    }
    if(m_fCurAngle < m_fAngleMin) {
        m_fCurAngle = m_fAngleMin;
        m_fSwingSpeed *= BOUNCE;
        m_doorState = DOOR_HIT_MIN_END;
    }
    m_vecHingeSpeed = speed;
}

float CTrainDoor::RetTranslationWhenOpen() const { return FurtherOf(m_fPosMax, m_fPosMin); }
float CTrainDoor::RetTranslationWhenClosed() const { return NearerOf(m_fPosMax, m_fPosMin); }

bool CTrainDoor::IsFullyOpen() const {
    const float NEARLY = 0.5f; // m
    return std::abs(m_fCurPos) >= std::abs(RetTranslationWhenOpen()) - NEARLY;
}

bool CTrainDoor::IsClosed() const { return m_fCurPos == RetTranslationWhenClosed(); }

void CTrainDoor::Open(float ratio) {
    m_fLastPos = m_fCurPos;
    m_fCurPos = std::min(ratio, 1.0f) * RetTranslationWhenOpen();
    if(ratio >= 1.0f)
        m_doorState = DOOR_HIT_MAX_END;
}
