#include "core/camera/Camera.h"
#include "core/camera/views/CamRoom.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/water/WaterLevel.h"

#include <algorithm>

// From a place that somebody chose: scripts, garages, the cinema.

static const float BOAT_UNDERWATER_CAM_COLORMAG_LIMIT = 10.0f;
static const int BOAT_UNDERWATER_CAM_BLUR = 20;

// The picture takes the colour of the water round it.
static void TintUnderWater(const CVector &place) {
    float level;
    if(!CWaterLevel::GetWaterLevel(place.x, place.y, place.z, &level, true) || place.z >= level)
        return;
    CVector colour(CTimeCycle::m_fCurrentWaterRed, CTimeCycle::m_fCurrentWaterGreen, CTimeCycle::m_fCurrentWaterBlue);
    colour *= std::min(BOAT_UNDERWATER_CAM_COLORMAG_LIMIT / std::max(colour.Magnitude(), 0.001f), 1.0f);
    TheCamera.SetMotionBlur(static_cast<int>(colour.x), static_cast<int>(colour.y), static_cast<int>(colour.z),
                            BOAT_UNDERWATER_CAM_BLUR, BLUR_SMOOTHED);
}

void CCam::Process_Fixed(const CVector &target, float) {
    FOV = 70.0f;
    LookDirection = LOOKING_FORWARD;
    Source = m_vecFixedModeSource;
    m_vecTargetCoorsForTransition = target;
    FaceTarget(target);
    if(m_vecFixedModeUpOffset.MagnitudeSqr() > 0.0f) {
        CVector right = CrossProduct(Front, m_vecFixedModeUpOffset + CVector(0.0f, 0.0f, 1.0f));
        right.Normalise();
        Up = CrossProduct(right, Front);
    }
    // He may drive by so close that the usual plane would cut his car open; the ground is often closer still.
    LimitNearClip(std::max(0.5f * (target - Source).Magnitude(), 0.05f));
    TheCamera.m_bUseGeometryAvoidanceOffset = true;
    TintUnderWater(Source);
}
