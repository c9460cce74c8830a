#include "core/camera/Camera.h"

#include "collision/ColPoint.h"
#include "core/camera/views/CamMath.h"
#include "core/camera/views/CamRoom.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "peds/player/PlayerPed.h"

#include <algorithm>
#include <cmath>

static const float fAvoidTweakFOV = 1.15f;
static const float fAvoidProbTimerDamp = 0.9f; // of what is remembered of a wall, in a time step

// The first building or object between the two, and whether something that moves stands right before it.
static bool FindObstacle(const CVector &target, const CVector &source, const CEntity *ignore, CColPoint &hit) {
    const LineRules rules = { .ignore = ignore, .asCamera = true };
    CEntity *entity;
    if(!CWorld::ProcessLineOfSight(target, source, hit, entity, BUILDINGS | OBJECTS, rules))
        return false;
    CColPoint before;
    if(CWorld::ProcessLineOfSight(hit.point, target, before, entity, VEHICLES | PEDS | OBJECTS, rules) &&
       (hit.point - before.point).Magnitude() < GetNearClip())
        hit.point = before.point;
    return true;
}

// A ped with a wall at his back or before his face: the classic camera then swings to the free side.
static void NoticeWall(CCamera &camera, const CVector &source, const CVector &normal) {
    if(!camera.m_pTargetEntity || !camera.m_pTargetEntity->IsPed() || GetNearClip() >= 2.0f * fCloseNearClipLimit)
        return;
    const CEntity &ped = *camera.m_pTargetEntity;
    const float facing = DotProduct(normal, ped.GetForward());
    float &value = camera.m_fAvoidGeometryValue;
    if(facing < 0.0f)
        value = std::max(value, 0.0f) + CTimer::ms_fTimeStep;
    else if(facing > 0.5f)
        value = std::min(value, 0.0f) - CTimer::ms_fTimeStep;
    if(camera.m_nAvoidGeometryCount == 0)
        camera.m_nAvoidGeometryCount = CrossProduct(ped.GetPosition() - source, normal).z > 0.0f ? -1 : 1;
}

void CCamera::AvoidTheGeometry(const CVector &source, const CVector &target, CVector &newSource, float fov) {
    const CVector way = target - source;
    const bool isUpright = way.x == 0.0f && way.y == 0.0f;
    const float heading = HeadingOf(isUpright ? m_matrix.forward : way);
    const CVector view = FromAngles(heading, ElevationOf(way));
    const float wanted = way.Magnitude();

    CColPoint hit;
    const bool isBlocked = FindObstacle(target, target - view * wanted, m_pTargetEntity, hit);
    const CVector wall = isBlocked ? hit.point : target - view * wanted; // as far back as it could go
    const float room =
        std::min((target - wall).Magnitude(), FindRoomForCamera(target, -view, wanted, m_pTargetEntity, false));
    newSource = target - view * room;

    const float toWall = (target - wall).Magnitude();
    if(FindPlayerPed() && toWall - fRangePlayerRadius < GetNearClip())
        SetNearClip(std::max(toWall - fRangePlayerRadius, fCloseNearClipLimit));

    const float near = GetNearClip();
    const float radius = near * std::tan(DegToRad(fov) * 0.5f) * CDraw::CalculateAspectRatio() * fAvoidTweakFOV;
    const CVector centre = wall + view * near;
    gaTempSphereColPoints[0].depth = 0.0f;
    const bool isClose = CWorld::TestSphereAgainstWorld(centre, radius, nullptr, BUILDINGS | OBJECTS, true) &&
                         gaTempSphereColPoints[0].depth > 0.0f;
    if(isClose) {
        const CColPoint &contact = gaTempSphereColPoints[0];
        const float ahead = DotProduct(view, contact.point - wall);
        if(ahead <= fCloseNearClipLimit)
            SetNearClip(fCloseNearClipLimit);
        else
            LimitNearClip(ahead);

        CVector normal = contact.normal;
        normal.Normalise();
        NoticeWall(*this, wall, DotProduct(contact.point - centre, normal) > 0.0f ? -normal : normal);
    }
    m_fAvoidGeometryValue *= std::pow(fAvoidProbTimerDamp, CTimer::ms_fTimeStep);
    m_bUseGeometryAvoidanceOffset = true;
}
