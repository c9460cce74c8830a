#include "core/camera/CamMath.h"

#include "collision/ColPoint.h"
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "core/world/World.h"
#include "fakerw/Rw.h"
#include "peds/body/Ped.h"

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

float FindRoomForCamera(const CVector &lookAt, const CVector &way, float wanted, bool alsoVehicles) {
    const float GAP = 0.3f;      // m, measured straight from the wall
    const float MOST_GAP = 1.0f; // m, measured along the view
    CColPoint hit;
    CEntity *entity;
    if(!CWorld::ProcessLineOfSight(lookAt, lookAt + way * (wanted + MOST_GAP), hit, entity, true, alsoVehicles, false,
                                   true, false, false, true))
        return wanted;
    const float distance = (hit.point - lookAt).Magnitude();
    const float steepness = std::abs(DotProduct(way, hit.normal));
    const float gap = steepness > GAP / MOST_GAP ? GAP / steepness : MOST_GAP;
    return std::min(wanted, std::max(distance - gap, distance * 0.5f));
}

float GetNearClip() {
    return TheCamera.m_pRwCamera ? RwCameraGetNearClipPlane(TheCamera.m_pRwCamera) : CDraw::ms_fNearClipZ;
}

void SetNearClip(float distance) {
    if(TheCamera.m_pRwCamera)
        RwCameraSetNearClipPlane(TheCamera.m_pRwCamera, distance);
    CDraw::ms_fNearClipZ = distance;
}

void LimitNearClip(float distance) {
    if(distance < GetNearClip())
        SetNearClip(distance);
}

bool IsFiringForCamera(const CPed &ped) {
    const eWeaponType weapon = ped.m_weapons[ped.m_currentWeapon].m_eWeaponType;
    return weapon != WEAPONTYPE_UNARMED && weapon != WEAPONTYPE_DETONATOR && weapon != WEAPONTYPE_BASEBALLBAT &&
           CPad::GetPad(0)->GetWeapon();
}
