#include "core/camera/Cam.h"

#include "core/camera/Camera.h"

#include <algorithm>
#include <iterator>

void CCam::Init() {
    CCam fresh;
    // The last view ...
    fresh.Source = Source;
    fresh.Up = Up;
    fresh.m_vecTargetCoorsForTransition = m_vecTargetCoorsForTransition;
    fresh.m_fTrueAlpha = m_fTrueAlpha;
    fresh.m_fTrueBeta = m_fTrueBeta;
    fresh.FOV = FOV;
    fresh.CamTargetEntity = CamTargetEntity;
    // ... how it moved ...
    fresh.m_vecSourceSpeedOverOneFrame = m_vecSourceSpeedOverOneFrame;
    fresh.m_vecTargetSpeedOverOneFrame = m_vecTargetSpeedOverOneFrame;
    fresh.m_vecUpOverOneFrame = m_vecUpOverOneFrame;
    fresh.m_fAlphaSpeedOverOneFrame = m_fAlphaSpeedOverOneFrame;
    fresh.m_fBetaSpeedOverOneFrame = m_fBetaSpeedOverOneFrame;
    fresh.m_fFovSpeedOverOneFrame = m_fFovSpeedOverOneFrame;
    // ... and the tuning that only CCamera::Init fills.
    std::copy(std::begin(m_afPedZoomDistance), std::end(m_afPedZoomDistance), fresh.m_afPedZoomDistance);
    std::copy(std::begin(m_afPedZoomHeight), std::end(m_afPedZoomHeight), fresh.m_afPedZoomHeight);
    fresh.m_fCloseZonePedDistance = m_fCloseZonePedDistance;
    fresh.m_fCloseZonePedHeight = m_fCloseZonePedHeight;
    fresh.m_fPedFollowDistance = m_fPedFollowDistance;
    *this = fresh;
}

void CCam::GetVectorsReadyForRW() {
    Front.Normalise();
    if(Front.x == 0.0f && Front.y == 0.0f)
        Front.x = Front.y = 0.0001f;
    CVector right = CrossProduct(Front, CVector(0.0f, 0.0f, 1.0f));
    right.Normalise();
    Up = CrossProduct(right, Front);
}

bool CCam::Using3rdPersonMouseCam() const { return CCamera::m_bUseMouse3rdPerson && Mode == MODE_FOLLOW_PED; }
