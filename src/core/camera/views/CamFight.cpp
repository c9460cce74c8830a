#include "core/camera/Camera.h"
#include "core/camera/views/CamMath.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "core/world/World.h"
#include "peds/body/Ped.h"

#include <algorithm>
#include <cmath>

// Past the player, to the one whom he has locked on to or fights with his fists; and round the lighthouse.

static const float INIT_SYPHON_GROUND_DIST = 2.419f;       // m
static const float INIT_SYPHON_ALPHA_OFFSET = -0.0523599f; // radians
static const float INIT_SYPHON_DEGREE_OFFSET = -0.523599f;
static const float INIT_SYPHON_Z_OFFSET = -0.5f;
static const float FIGHT_HORIZ_DIST = 3.0f, FIGHT_VERT_DIST = 1.0f, FIGHT_BETA_ANGLE = 125.0f; // m, degrees

static const CPed *GetPedOf(const CCam &cam) { return As<CPed>(cam.CamTargetEntity); }

// ---------------------------------------------------------------- over the shoulder

// How much of the way aside is left to a camera with a wall beside it.
static float FindShoulderRoom(const CPed &ped, const CVector &aim, float heading, float z) {
    const int NUM_STEPS = 4;
    float part = 1.0f;
    for(int i = 0; i < NUM_STEPS; i++, part -= 1.0f / NUM_STEPS) {
        const float beta = heading + PI - INIT_SYPHON_DEGREE_OFFSET * part;
        CVector place = ped.GetPosition() + FromAngles(beta, 0.0f) * (INIT_SYPHON_GROUND_DIST * std::max(part, 0.5f));
        place.z = z;
        CVector beside = aim + (place - aim) * 0.5f; // whoever is aimed at may stand in a doorway
        if((beside - place).Magnitude2D() > INIT_SYPHON_GROUND_DIST * 2.0f)
            beside = place + FromAngles(heading, 0.0f) * (INIT_SYPHON_GROUND_DIST * 2.0f);
        if(CWorld::GetIsLineOfSightClear(beside, place, BUILDINGS | OBJECTS, { .ignore = &ped, .asCamera = true }))
            break;
    }
    return std::max(part, 0.0f);
}

void CCam::Process_Syphon(const CVector &target, float) {
    const CPed *ped = GetPedOf(*this);
    if(!ped)
        return;
    static float room = 1.0f, roomSpeed; // softly, or the picture would tremble beside a fence
    const float FAR_ENOUGH = 6.5f;       // m
    const CVector &aim = TheCamera.m_vecAimingTargetCoors;
    const float heading = HeadingOf(aim - target), lookHeight = target.z + m_fTargetHeightOffset;
    const float distance = (aim - target).Magnitude2D();
    FOV = 70.0f;

    const float goal = std::atan2(aim.z - lookHeight, std::max(distance, FAR_ENOUGH));
    const float speed = ped->m_pCurSurface && !ped->m_pCurSurface->IsBuilding() ? 0.5f : 1.0f;
    WellBufferMe(goal, &Alpha, &AlphaSpeed, 0.07f * speed, 0.015f * speed, true);

    const float wantedRoom = distance >= FAR_ENOUGH ? FindShoulderRoom(*ped, aim, heading, lookHeight) : 1.0f;
    if(m_bRestartMode) {
        room = wantedRoom;
        roomSpeed = 0.0f;
    } else
        WellBufferMe(wantedRoom, &room, &roomSpeed, 0.2f, 0.1f, false);
    m_bRestartMode = false;

    const float away = INIT_SYPHON_GROUND_DIST * std::max(room, 0.5f);
    Beta = Wrapped(heading + PI - INIT_SYPHON_DEGREE_OFFSET * room);
    Source = target + FromAngles(Beta, 0.0f) * away;
    Source.z = std::max(target.z + 0.2f * away + std::sin(INIT_SYPHON_ALPHA_OFFSET + Alpha) * away,
                        lookHeight + INIT_SYPHON_Z_OFFSET) +
               (1.0f - room) * 0.5f;

    const float height = Source.z;
    TheCamera.AvoidTheGeometry(CVector(Source), target + CVector(0.0f, 0.0f, 0.75f), Source, FOV);
    Source.z = height;
    FaceTarget(aim);
    m_vecTargetCoorsForTransition = Source + Front * distance;
    m_vecTargetCoorsForTransition.z = lookHeight;
}

void CCam::Process_Syphon_Crim_In_Front(const CVector &target, float) {
    if(!GetPedOf(*this))
        return;
    const float radius = TheCamera.m_fPedZoomValue * 0.5f + 4.0f;
    const float heading = HeadingOf(TheCamera.m_vecAimingTargetCoors - target);
    FOV = 70.0f;
    if(m_bRestartMode) // on the side where it was
        m_fSyphonSideAngle = std::copysign(m_fSyphonSideAngle, Wrapped(m_fTrueBeta - heading));
    if(TheCamera.PlayerWeaponMode.Mode == MODE_SYPHON || m_bRestartMode)
        Beta = heading + m_fSyphonSideAngle;
    m_bRestartMode = false;
    Source = target + FromAngles(Beta, 0.0f) * radius;
    Source.z += std::max(radius - 2.65f, 0.0f);
    m_vecTargetCoorsForTransition = target + CVector(0.0f, 0.0f, m_fTargetHeightOffset);
    TheCamera.AvoidTheGeometry(CVector(Source), m_vecTargetCoorsForTransition, Source, FOV);
    FaceTarget(m_vecTargetCoorsForTransition);
}

void CCam::Process_SpecialFixedForSyphon(const CVector &target, float) {
    FOV = 70.0f;
    Source = m_vecFixedModeSource;
    m_vecTargetCoorsForTransition = target + CVector(0.0f, 0.0f, m_fTargetHeightOffset);
    TheCamera.AvoidTheGeometry(CVector(Source), m_vecTargetCoorsForTransition, Source, FOV);
    FaceTarget(m_vecTargetCoorsForTransition);
    Up += m_vecFixedModeUpOffset;
    Up.Normalise();
    m_bRestartMode = false;
}

// ---------------------------------------------------------------- fists

void CCam::Process_Fight_Cam(const CVector &target, float targetOrientation) {
    if(!GetPedOf(*this))
        return;
    FOV = 70.0f;
    if(m_bRestartMode) {
        Beta = HeadingOf(Source - target);
        BetaSpeed = m_fFightLookHeadingSpeed = m_fExtraHeight = m_fExtraHeightSpeed = 0.0f;
        m_fFightLookHeading = targetOrientation;
        m_bCollisionCheckThisFrame = true;
    }
    MakeAngleLessThan180(Beta);
    if(m_bRestartMode || CPad::GetPad(0)->WeaponJustDown()) {
        const float left = targetOrientation + DegToRad(FIGHT_BETA_ANGLE);
        const float right = targetOrientation - DegToRad(FIGHT_BETA_ANGLE);
        const bool isLeft = std::abs(Wrapped(left - Beta)) < std::abs(Wrapped(right - Beta));
        m_fRotationTargetBeta = Wrapped(isLeft ? left : right);
    }
    WellBufferMe(m_fRotationTargetBeta, &Beta, &BetaSpeed, 0.015f, 0.007f, true);
    Source = target + FromAngles(Beta, 0.0f) * FIGHT_HORIZ_DIST + CVector(0.0f, 0.0f, FIGHT_VERT_DIST);
    WellBufferMe(targetOrientation, &m_fFightLookHeading, &m_fFightLookHeadingSpeed, 0.07f, 0.004f, true);
    m_vecTargetCoorsForTransition = target + FromAngles(m_fFightLookHeading, 0.0f) * 0.1f;

    const float hidden = std::max(m_fVehicleInWayHeight, m_fPedsNearCamHeight);
    const float wanted = FIGHT_VERT_DIST + target.z - Source.z + hidden;
    if(wanted > m_fExtraHeight)
        WellBufferMe(wanted, &m_fExtraHeight, &m_fExtraHeightSpeed, 0.15f, 0.04f, false);
    else
        WellBufferMe(0.0f, &m_fExtraHeight, &m_fExtraHeightSpeed, 0.08f, 0.0175f, false);
    Source.z += m_fExtraHeight;
    TheCamera.AvoidTheGeometry(CVector(Source), m_vecTargetCoorsForTransition, Source, FOV);
    FaceTarget(m_vecTargetCoorsForTransition);
    m_bRestartMode = false;
}

// ---------------------------------------------------------------- lighthouse

void CCam::Process_LightHouse(const CVector &target, float) {
    static float Timer;          // above 0 the view from inside is shown, below it the one from outside
    const float CHANGES = 24.0f; // time steps at the other place, until the view follows
    const float GALLERY = 57.0f, NEAR_AXIS = 3.2f; // m
    const CVector axis(474.3f, -1717.6f, 0.0f);
    CVector outwards = target - axis;
    outwards.z = 0.0f;
    const float distance = outwards.Magnitude();
    Source = CVector(axis.x, axis.y, target.z);
    if(target.z <= GALLERY) { // on the stairs
        Timer = 0.0f;
        CVector way = target - (Source + CVector(0.0f, 0.0f, 4.0f));
        way.Normalise();
        Source = CVector(axis.x - 4.0f * way.x, axis.y - 4.0f * way.y, std::min(target.z + 4.0f - 4.0f * way.z, 55.0f));
    } else {
        const float wanted = distance <= NEAR_AXIS ? CHANGES : -CHANGES;
        if(Timer * wanted >= 0.0f)
            Timer = wanted;
        else {
            const float before = Timer;
            Timer += std::copysign(CTimer::ms_fTimeStep, wanted);
            if(Timer * before <= 0.0f)
                Timer = wanted;
        }
        outwards = distance > 0.01f ? outwards / distance : CVector(1.0f, 0.0f, 0.0f);
        if(Timer > 0.0f)
            Source = target - outwards * 2.0f;
        else {
            CVector way = CVector(axis.x, axis.y, GALLERY + 0.5f) - target;
            way.Normalise();
            Source = target - way * 5.0f;
        }
    }
    FOV = TheCamera.m_bUseFixedModeFov ? TheCamera.m_fFovForFixedModes : 70.0f;
    m_vecTargetCoorsForTransition = target;
    FaceTarget(target);
    Up += m_vecFixedModeUpOffset;
    Up.Normalise();
    m_bRestartMode = false;
}
