#include "core/camera/views/Cam.h"

#include "core/camera/Camera.h"
#include "core/camera/views/CamMath.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "peds/player/PlayerPed.h"

#include <algorithm>
#include <cmath>

// The views on foot that the player steers himself. Below 0, Alpha lets the camera look down.

static const float fTranslateCamUp = 0.8f; // m over the ped's middle: the point that the mouse turns about
static const float fStickSens = 0.01f;
static const float fDefaultAlphaOrient = -0.22f; // where the tilt rests while the player has no say
static const int nFadeControlThreshhold = 45;    // of a fade-in; more covered than that, the tilt stays at rest
static const float fBaseDist = 1.7f;             // m
static const float fAngleDist = 2.0f;            // m more on level ground, none from straight above
static const float fFalloff = 3.0f;              // looking up brings the free camera closer, so many times faster

static const float LOWEST_ALPHA = -1.5620697f, HIGHEST_ALPHA = 0.7853982f;

// ---------------------------------------------------------------- turned by the mouse

float CCam::GetRestingTilt() { return fDefaultAlphaOrient; }

static bool IsMadeSafe() { return CPad::GetPad(0)->DisablePlayerControls & PLAYERCONTROL_PLAYERINFO; }

static bool MayTilt() {
    const bool isFadingIn = TheCamera.GetFadingDirection() == FADE_IN;
    return !IsMadeSafe() && CDraw::FadeValue <= (isFadingIn ? nFadeControlThreshhold : 200);
}

// The mouse counts by its way, whatever the frame took; a stick by the time that it is held.
static void ReadHand(float fov, float &turn, float &tilt) {
    const CPad &pad = *CPad::GetPad(0);
    const CMouseControllerState &mouse = CPad::NewMouseControllerState;
    if((mouse.x != 0.0f || mouse.y != 0.0f) && !pad.ArePlayerControlsDisabled()) {
        turn = mouse.x * -2.5f * CCamera::m_fMouseAccelHorzntl * fov / 80.0f;
        tilt = mouse.y * 4.0f * CCamera::m_fMouseAccelVertical * fov / 80.0f;
        return;
    }
    const float step = fStickSens * fov / 80.0f * CTimer::ms_fTimeStep;
    turn = -pad.LookAroundLeftRight() * 0.071428575f * step;
    tilt = pad.LookAroundUpDown() * 0.042857144f * step;
}

static float FindMouseCamDistance(float alpha) {
    if(CCamera::bFreeCam && alpha > 0.0f)
        alpha = std::min(alpha * fFalloff, HALFPI);
    return fBaseDist + fAngleDist * std::cos(alpha);
}

// The picture glides over kerbs and steps, but does not stay behind when he falls.
static float FollowHeight(float before, float now) {
    const float KEPT = 0.75f;    // of the way, in a time step
    const float FARTHEST = 0.2f; // m
    const float way = (now - before) * std::pow(KEPT, CTimer::ms_fTimeStep);
    return now - std::clamp(way, -FARTHEST, FARTHEST);
}

// He walks where the camera looks.
static void TurnPedWithCamera(CPed &ped, const CVector &front) {
    const bool isGoingDark = TheCamera.GetFadingDirection() == FADE_OUT && CDraw::FadeValue >= 101;
    if(!ped.CanStrafeOrMouseControl() || CDraw::FadeValue >= 250 || isGoingDark || IsMadeSafe())
        return;
    const float heading = std::atan2(-front.x, front.y);
    ped.m_fRotationCur = ped.m_fRotationDest = heading;
    ped.SetHeading(heading);
    ped.GetMatrix().UpdateRW();
}

// The heading from the player to the camera: this one, unless somebody told it where to stand.
static float TakeOrderedPlace(const CCam &cam, float way) {
    CCamera &director = TheCamera;
    if(director.m_bStartAtBetaToGoTo)
        way = cam.m_fBetaToGoTo;
    if(director.m_bCamDirectlyBehind)
        way = director.m_fHeadingForPlayerMove + PI;
    if(director.m_bCamDirectlyInFront)
        way = director.m_fHeadingForPlayerMove;
    director.m_bCamDirectlyBehind = director.m_bCamDirectlyInFront = false;
    return way;
}

void CCam::Process_FollowPedWithMouse(const CVector &target, float targetOrientation) {
    FOV = 70.0f;
    if(!CamTargetEntity || !CamTargetEntity->IsPed())
        return;
    if(m_bRestartMode) {
        m_bRotating = false;
        m_bCollisionCheckThisFrame = true;
        CPad::ClearMouseHistory();
        m_bRestartMode = false;
    }
    CVector lookAt = target + CVector(0.0f, 0.0f, fTranslateCamUp);
    if((lookAt - m_vecTargetCoorsForTransition).MagnitudeSqr() < 1.0f)
        lookAt.z = FollowHeight(m_vecTargetCoorsForTransition.z, lookAt.z);

    float turn, tilt;
    if(IsMadeSafe()) {
        CVector way = Source - lookAt;
        way.Normalise();
        turn = (way.z >= -0.9f ? std::atan2(way.y, way.x) : targetOrientation + PI) - Beta;
        tilt = 0.0f;
    } else
        ReadHand(FOV, turn, tilt);
    const float REST_SPEED = 0.05f * CTimer::GetTunedFrames(); // radians
    Alpha += MayTilt() ? tilt : std::clamp(fDefaultAlphaOrient - Alpha, -REST_SPEED, REST_SPEED);
    Alpha = std::clamp(Alpha, LOWEST_ALPHA, HIGHEST_ALPHA);
    Beta = Wrapped(Beta + turn);
    Beta = TakeOrderedPlace(*this, Beta);

    const CVector way = FromAngles(Beta, -Alpha);
    StandBehind(lookAt, way, FindMouseCamDistance(Alpha));
    LookAhead(-way, lookAt);               // the hand alone turns the picture, also while the camera stands aside
    if(CamTargetEntity == FindPlayerPed()) // scripts show others, who go their own ways
        TurnPedWithCamera(static_cast<CPed &>(*CamTargetEntity), -way);
}

// ---------------------------------------------------------------- on a rope, turned by the stick

static float FindLevelledTilt(const CPed &ped, float tilt, float beta, float targetOrientation) {
    const float AHEAD = 0.43633232f; // 25 degrees: he comes towards the camera
    const float MOVING = 0.01f;      // m a time step
    const float LOWEST = -0.05235988f, HIGHEST = 0.4712389f;
    const bool comesCloser = std::abs(Wrapped(targetOrientation + PI - beta)) < AHEAD;
    return comesCloser && ped.m_vecMoveSpeed.Magnitude2D() > MOVING ? std::clamp(tilt, LOWEST, HIGHEST) : tilt;
}

// Where the rope holds the camera, or would if no wall pushed it. Only one cam follows somebody at a time.
static CVector ropeEnd;

void CCam::Process_FollowPed_Rotation(const CVector &target, float targetOrientation) {
    FOV = 70.0f;
    if(!CamTargetEntity || !CamTargetEntity->IsPed())
        return;
    const CPed &ped = static_cast<CPed &>(*CamTargetEntity);
    const CPad &pad = *CPad::GetPad(0);
    const float SHORTEST = 2.0f, ORBIT_HEIGHT = 0.75f; // m
    const float longest = TheCamera.m_fPedZoomValue + SHORTEST;
    const CVector lookAt = DoAverageOnVector(target + CVector(0.0f, 0.0f, m_fTargetHeightOffset));
    const CVector orbit = lookAt + CVector(0.0f, 0.0f, ORBIT_HEIGHT);

    if(m_bRestartMode) {
        const float heading = HeadingOf(Source - lookAt);
        ropeEnd = orbit + FromAngles(heading, 0.0f) * longest;
        m_bRestartMode = false;
    }
    CVector rope = ropeEnd - orbit;
    if(rope.MagnitudeSqr() == 0.0f)
        rope = CVector(1.0f, 1.0f, 0.0f);
    const float length = std::clamp(rope.Magnitude(), SHORTEST, longest);
    Beta = Wrapped(HeadingOf(-rope)); // here it is where the camera looks
    Alpha = Wrapped(ElevationOf(-rope));

    const float step = CTimer::ms_fTimeStep * FOV * fStickSens / 80.0f;
    const float turn = -pad.LookAroundLeftRight() * 0.05f * step;
    if(turn != 0.0f)
        m_bRotating = false;
    Beta = Wrapped(Beta + turn);
    Alpha = std::clamp(Alpha + pad.LookAroundUpDown() * 0.030000001f * step, LOWEST_ALPHA, HIGHEST_ALPHA);
    WellBufferMe(FindLevelledTilt(ped, Alpha, Beta, targetOrientation), &Alpha, &AlphaSpeed, 0.2f, 0.1f, true);

    if(IsFiringForCamera(ped) || pad.ForceCameraBehindPlayer()) {
        m_fRotationTargetBeta = targetOrientation;
        m_bRotating = true;
    }
    if(m_bRotating) {
        const float ARRIVED = 0.06f; // radians
        WellBufferMe(m_fRotationTargetBeta, &Beta, &BetaSpeed, 0.1f, 0.06f, true);
        m_bRotating = std::abs(Wrapped(m_fRotationTargetBeta - Beta)) >= ARRIVED;
    }
    Beta = TakeOrderedPlace(*this, Beta + PI) - PI;

    CVector way = orbit - FromAngles(Beta, Alpha) * length - lookAt;
    const float distance = way.Magnitude();
    way.Normalise();
    StandBehind(lookAt, way, distance);
    ropeEnd = orbit - FromAngles(Beta + m_fAside, Alpha) * length;
    m_fAside = 0.0f; // the rope has turned
    LookAhead(lookAt - Source, lookAt);
}
