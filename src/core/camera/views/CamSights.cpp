// Through the sights of a weapon, and through a photographer's camera: the eye is the player's own, and he turns with
// it.
#include "animation/AnimManager.h"
#include "core/camera/CameraChoice.h"
#include "core/camera/views/Cam.h"
#include "core/camera/views/CamMath.h"
#include "core/camera/views/CamRoom.h"
#include "core/game/Timer.h"
#include "core/input/ControllerConfig.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "core/world/World.h"
#include "peds/body/Ped.h"

#include <algorithm>
#include <cmath>

static const float fDuckingBackOffset = 0.5f, fDuckingRightOffset = 0.18f; // m
static const float fCameraNearClipMult = 0.15f;
static const float LOWEST = -1.5620697f, HIGHEST = 1.0471976f; // radians, from the horizon
static const float AIM_DISTANCE = 3.0f;                        // m: what lies nearer than that can block the view

static float SquareWithSign(float value) { return value * std::abs(value); }

// ---------------------------------------------------------------- steps that all share

void CCam::StartSights(const CPed &ped) {
    if(!m_bRestartMode)
        return;
    Beta = m_fInitialBeta = Wrapped(ped.m_fRotationCur + HALFPI);
    Alpha = 0.0f;
    FOV = 70.0f;
    m_fFovSpeed = 0.0f;
    m_bCollisionCheckThisFrame = true;
    m_bRestartMode = false;
}

// Without a weapon at his eye he turns his head by the stick that looks around.
static bool IsLookingAround(eCamMode mode) { return mode == MODE_1ST_PERSON || IsRunAboutMode(mode); }

// Far sights turn slower, and so does a gun on its mounting.
void CCam::TurnSights() {
    const CPad &pad = *CPad::GetPad(0);
    const CMouseControllerState &mouse = CPad::NewMouseControllerState;
    const float zoom = FOV / 80.0f;
    if(mouse.x != 0.0f || mouse.y != 0.0f) {
        Beta += mouse.x * -3.0f * CCamera::m_fMouseAccelHorzntl * zoom;
        Alpha += mouse.y * 4.0f * CCamera::m_fMouseAccelVertical * zoom;
    } else {
        const bool isMounted = Mode == MODE_HELICANNON, looksAround = IsLookingAround(Mode);
        const int16_t turn = looksAround ? pad.LookAroundLeftRight() : pad.SniperModeLookLeftRight();
        const int16_t tilt = looksAround ? pad.LookAroundUpDown() : pad.SniperModeLookUpDown();
        const float step = CTimer::ms_fTimeStep * zoom / 14.0f;
        Beta += SquareWithSign(static_cast<float>(-turn) / (isMounted ? 128.0f : 100.0f)) * (isMounted ? 0.56f : 0.8f) *
                step;
        Alpha += SquareWithSign(static_cast<float>(tilt) / (isMounted ? 128.0f : 150.0f)) * (isMounted ? 0.48f : 1.0f) *
                 step;
    }
    Beta = Wrapped(Beta);
    Alpha = std::clamp(Alpha, LOWEST, HIGHEST);
}

// The eye sits a little behind the head, so that the shoulders stay out of the picture.
static CVector FindEye(CPed &ped, const CVector &back, float duckedBack) {
    CVector head;
    ped.m_pedIK.GetComponentPosition(head, PED_NODE_HEAD);
    head.z += 0.1f;
    if(ped.bIsDucking)
        return head - back * duckedBack - ped.GetRight() * fDuckingRightOffset;
    return head;
}

// Whether something stands right before the eye: then it must not be cut open.
static bool IsSightBlocked(const CVector &eye, float heading, float elevation, const CEntity *ignore) {
    const float ASIDE = 0.6108652f, BELOW = 0.34906584f; // 35 and 20 degrees
    const CVector corners[] = { FromAngles(heading, elevation), FromAngles(heading + ASIDE, elevation - BELOW),
                                FromAngles(heading - ASIDE, elevation - BELOW) };
    return std::ranges::any_of(corners, [&](const CVector &way) {
        return !CWorld::GetIsLineOfSightClear(eye + way * AIM_DISTANCE, eye, BUILDINGS | VEHICLES | OBJECTS,
                                              { .ignore = ignore, .seeThrough = true, .asCamera = true });
    });
}

void CCam::LookFrom(CPed &ped, const CVector &eye) {
    static bool FailedTestTwelveFramesAgo; // something was before his eye; asked again only now and then
    Front = FromAngles(Beta, Alpha);
    Source = eye;
    m_vecTargetCoorsForTransition = eye + Front * AIM_DISTANCE;
    if(m_bCollisionCheckThisFrame)
        FailedTestTwelveFramesAgo = IsSightBlocked(eye + Front * 0.4f, Beta, Alpha, ped.m_attachedTo);
    if(FailedTestTwelveFramesAgo)
        SetNearClip(0.4f);
    else if(Mode == MODE_CAMERA)
        SetNearClip((fCameraNearClipMult * (15.0f - std::min(FOV, 15.0f)) + 1.0f) * 0.9f);
    const float heading = Wrapped(HeadingOf(Front) - HALFPI);
    GetVectorsReadyForRW();
    if(ped.m_attachedTo)
        return; // his mounting turns him
    ped.m_fRotationCur = ped.m_fRotationDest = heading;
}

// ---------------------------------------------------------------- a scope with a zoom

// Steps of the wheel in which the game was asked for it: 1 closer, -1 wider.
static int GetWheelZoom() {
    const CMouseControllerState &mouse = CPad::NewMouseControllerState;
    const auto isTurned = [&](e_ControllerAction action) {
        const int32_t button = ControlsManager.GetMouseButtonAssociatedWithAction(action);
        return (button == MOUSE_WHEELUP && mouse.WHEELUP) || (button == MOUSE_WHEELDN && mouse.WHEELDN);
    };
    return isTurned(PED_SNIPER_ZOOM_IN) - isTurned(PED_SNIPER_ZOOM_OUT);
}

void CCam::ZoomSights() {
    static float SniperTargetFov = 70.0f;
    static bool isOnWheel; // the wheel's steps are smoothed, the buttons' are not
    const float narrowest = Mode == MODE_CAMERA ? 3.0f : 15.0f, widest = 70.0f;
    const CPad &pad = *CPad::GetPad(0);
    const float factor = (CTimer::ms_fTimeStep * 255.0f + 10000.0f) / 10000.0f;
    if(const int wheel = GetWheelZoom()) {
        SniperTargetFov =
            std::clamp((isOnWheel ? SniperTargetFov : FOV) - 10.0f * static_cast<float>(wheel), narrowest, widest);
        isOnWheel = true;
    } else if(pad.SniperZoomIn() || pad.SniperZoomOut()) {
        FOV = pad.SniperZoomIn() ? FOV / factor : FOV * factor;
        m_fFovSpeed = 0.0f;
        isOnWheel = false;
    }
    if(isOnWheel && std::abs(SniperTargetFov - FOV) >= 0.5f)
        WellBufferMe(SniperTargetFov, &FOV, &m_fFovSpeed, 0.5f, 0.25f, false);
    else
        isOnWheel = false;
    FOV = std::clamp(FOV, narrowest, widest);
}

void CCam::Process_Sniper(const CVector &, float) {
    if(!CamTargetEntity || !CamTargetEntity->IsPed())
        return;
    CPed &ped = static_cast<CPed &>(*CamTargetEntity);
    StartSights(ped);
    TurnSights();
    ZoomSights();
    TheCamera.SetMotionBlur(180, 255, 180, 120, BLUR_SNIPER);
    CVector eye = FindEye(ped, ped.GetForward(), fDuckingBackOffset);
    if(!ped.bIsDucking)
        eye -= ped.GetForward() * 0.19f;
    LookFrom(ped, eye);
}

// ---------------------------------------------------------------- sights without one

void CCam::Process_Rocket(const CVector &, float) {
    if(!CamTargetEntity || !CamTargetEntity->IsPed())
        return;
    CPed &ped = static_cast<CPed &>(*CamTargetEntity);
    StartSights(ped);
    TurnSights();
    FOV = 70.0f;
    const CVector back = FromAngles(m_fInitialBeta, 0.0f);
    CVector eye = FindEye(ped, back, 0.8f);
    if(!ped.bIsDucking)
        eye -= back * (Mode == MODE_1ST_PERSON ? 0.3f : 0.19f);
    LookFrom(ped, eye);
}

// Ahead of the place at which he is fixed.
static float FindMountHeading(const CPed &ped) {
    static const float sides[] = { 0.0f, HALFPI, PI, -HALFPI };
    return ped.m_attachedTo->GetHeading() + sides[ped.m_attachType & 3] + HALFPI;
}

void CCam::Process_M16_1stPerson(const CVector &, float) {
    if(!CamTargetEntity || !CamTargetEntity->IsPed())
        return;
    CPed &ped = static_cast<CPed &>(*CamTargetEntity);
    const bool isMounted = ped.m_attachedTo && ped.m_attachedTo->IsVehicle(), isNew = m_bRestartMode;
    StartSights(ped);
    FOV = 70.0f;
    if(!isMounted) {
        TurnSights();
        CVector eye = FindEye(ped, ped.GetForward(), fDuckingBackOffset);
        if(!ped.bIsDucking)
            eye -= ped.GetForward() * 0.3f;
        return LookFrom(ped, eye);
    }
    // He turns with what carries him, and no further than his mounting lets him.
    const float ahead = FindMountHeading(ped), limit = ped.m_attachRotStep;
    Beta = isNew ? ahead : Beta + ahead - m_fInitialBeta;
    m_fInitialBeta = ahead;
    TurnSights();
    if(limit < PI)
        Beta = Wrapped(ahead + std::clamp(Wrapped(Beta - ahead), -limit, limit));
    ped.m_fRotationCur = ped.m_fRotationDest = Wrapped(Beta - HALFPI);
    ped.PositionAttachedPed();
    CVector head;
    ped.m_pedIK.GetComponentPosition(head, PED_NODE_HEAD);
    LookFrom(ped, head + ped.GetUp() * 0.1f);
}

// ---------------------------------------------------------------- while he walks

// Each step rocks his head. Who doesn't want to see that looks from where it is on the whole.
static CVector WithoutBob(const CVector &eye, const CPed &ped, bool isNew) {
    const float KEPT = 0.97f; // in a time step: slower than steps, quicker than he ducks
    static CVector average;   // in his space
    const CVector way = eye - ped.GetPosition();
    const CVector now(DotProduct(way, ped.GetRight()), DotProduct(way, ped.GetForward()), way.z);
    average = isNew ? now : now + (average - now) * std::pow(KEPT, CTimer::ms_fTimeStep);
    return ped.GetPosition() + ped.GetRight() * average.x + ped.GetForward() * average.y +
           CVector(0.0f, 0.0f, average.z);
}

void CCam::Process_1rstPersonPedOnPC(const CVector &, float) {
    static const CVector vecHeadCamOffset(0.06f, 0.05f, 0.0f); // in the space of the head
    if(!CamTargetEntity || !CamTargetEntity->IsPed())
        return;
    CPed &ped = static_cast<CPed &>(*CamTargetEntity);
    const bool isNew = m_bRestartMode;
    StartSights(ped);
    TurnSights();
    if(Mode == MODE_SNIPER_RUN_ABOUT) {
        ZoomSights();
        TheCamera.SetMotionBlur(180, 255, 180, 120, BLUR_SNIPER);
    } else
        FOV = 70.0f;
    CVector eye = vecHeadCamOffset;
    ped.TransformToNode(eye, PED_NODE_HEAD);
    const CVector steady = WithoutBob(eye, ped, isNew);
    LookFrom(ped, TheCamera.m_bHeadBob ? eye : steady);
    ped.SetHeading(ped.m_fRotationCur);
}
