#include "core/camera/views/CamMath.h"

#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "peds/body/Ped.h"
#include "weapons/WeaponTraits.h"

#include <algorithm>

void MakeAngleLessThan180(float &angle) {
    while(angle >= PI)
        angle -= TWOPI;
    while(angle < -PI)
        angle += TWOPI;
}

void WellBufferMe(float target, float *value, float *speed, float maxSpeed, float acceleration, bool isAngle) {
    const float way = isAngle ? Wrapped(target - *value) : target - *value;
    const float wanted = maxSpeed * way;
    *speed += acceleration * (wanted - *speed) * CTimer::ms_fTimeStep;
    if(wanted < 0.0f ? *speed < wanted : wanted > 0.0f && *speed > wanted)
        *speed = wanted;
    *value += *speed * std::min(CTimer::ms_fTimeStep, 10.0f);
}

float HeadingOf(const CVector &way) { return CGeneral::GetATanOfXY(way.x, way.y); }
float ElevationOf(const CVector &way) { return CGeneral::GetATanOfXY(way.Magnitude2D(), way.z); }

bool IsFiringForCamera(const CPed &ped) {
    return GetWeaponTraits(ped.m_weapons[ped.m_currentWeapon]).turnsCamera && CPad::GetPad(0)->GetWeapon();
}
