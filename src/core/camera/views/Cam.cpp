#include "core/camera/views/Cam.h"

#include <algorithm>
#include <array>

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
    fresh.m_vecLastAboveWaterCamPosition = m_vecLastAboveWaterCamPosition;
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

CVector CCam::DoAverageOnVector(const CVector &point) {
    m_avecTargetHistory[0] = m_bRestartMode ? point : m_avecTargetHistory[1];
    m_avecTargetHistory[1] = point;
    return (m_avecTargetHistory[0] + m_avecTargetHistory[1]) * 0.5f;
}

void CCam::GetVectorsReadyForRW() {
    Front.Normalise();
    if(Front.x == 0.0f && Front.y == 0.0f)
        Front.x = Front.y = 0.0001f;
    CVector right = CrossProduct(Front, CVector(0.0f, 0.0f, 1.0f));
    right.Normalise();
    Up = CrossProduct(right, Front);
}

void CCam::FaceTarget(const CVector &lookAt) {
    Front = lookAt - Source;
    GetVectorsReadyForRW();
}

bool CCam::IsFirstPerson() const {
    switch(Mode) {
    case MODE_SNIPER:
    case MODE_ROCKET:
    case MODE_1ST_PERSON:
    case MODE_M16:
    case MODE_SNIPER_RUN_ABOUT:
    case MODE_ROCKET_RUN_ABOUT:
    case MODE_1ST_PERSON_RUN_ABOUT:
    case MODE_M16_RUN_ABOUT:
    case MODE_FIGHT_RUN_ABOUT:
    case MODE_HELICANNON:
    case MODE_CAMERA: return true;
    default: return false;
    }
}
