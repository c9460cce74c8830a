#include "collision/ColModel.h"
#include "core/camera/Camera.h"
#include "core/camera/views/Cam.h"
#include "core/camera/views/CamMath.h"
#include "core/camera/views/CamVehicle.h"
#include "core/math/General.h"
#include "core/world/World.h"
#include "core/world/ZoneCull.h"
#include "renderer/water/WaterLevel.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

// Behind a boat. The camera keeps its height over the sea, not over the boat, so the waves are seen to lift it.

static const float MAX_HEIGHT_UP = 15.0f, WATER_Z_ADDITION = 2.75f, WATER_Z_ADDITION_MIN = 1.5f; // m
static const float SMALLBOAT_CLOSE_ALPHA_MINUS = 0.2f;
static const float afBoatBetaDiffMult[3] = { 0.15f, 0.07f, 0.01f }; // by zoom
static const float afBoatBetaSpeedDiffMult[3] = { 0.02f, 0.015f, 0.005f };

static float BoatWaterLevel, BoatWaterLevelSpeed; // of the sea, as the camera sees it

static void FollowWater(const CVector &boat, float sea, bool isNew) {
    const float MOST_ABOVE = -0.4f; // m: a boat in the air takes the camera along
    if(isNew) {
        BoatWaterLevel = sea;
        BoatWaterLevelSpeed = 0.0f;
    } else
        WellBufferMe(sea, &BoatWaterLevel, &BoatWaterLevelSpeed, 0.2f, 0.07f, false);
    BoatWaterLevel += std::max(boat.z - (BoatWaterLevel + WATER_Z_ADDITION) - MOST_ABOVE, 0.0f);
}

void CCam::Process_BehindBoat(const CVector &target, float targetOrientation) {
    const CVehicle *boat = GetVehicleOf(*this);
    if(!boat)
        return;
    CCamera &director = TheCamera;
    const CBox &body = GetBodyOf(*boat);
    const float length = body.max.y - body.min.y, reach = MAX_HEIGHT_UP + 0.5f * (body.max.z - body.min.z);
    const int zoom = std::clamp(director.m_nCarZoomIndex, 1, 3) - 1;
    FOV = 70.0f;

    float sea;
    if(!CWaterLevel::GetWaterLevelNoWaves(target.x, target.y, target.z, &sea))
        sea = target.z - 0.5f;
    FollowWater(target, sea, m_bRestartMode);

    // --- How high
    const float SMALL = 10.0f; // m
    float tilt = FindAlphaOffset(*boat);
    if(zoom == 0 && (body.max - body.min).Magnitude2D() < SMALL)
        tilt -= SMALLBOAT_CLOSE_ALPHA_MINUS;
    if(CCullZones::CurrentFlags_Player & CULLZONE_INSIDE_CAMERA) // under a low bridge
        tilt = std::asin(
            std::clamp((sea + WATER_Z_ADDITION_MIN - BoatWaterLevel - WATER_Z_ADDITION) / reach, -1.0f, 1.0f));
    m_fCarMaxDistance = length + director.m_fCarZoomValue;
    const auto getPlace = [&](float heading, float alpha) {
        CVector place = target - FromAngles(heading, 0.0f) * m_fCarMaxDistance;
        place.z = std::max(BoatWaterLevel + WATER_Z_ADDITION + std::sin(alpha) * reach, sea + WATER_Z_ADDITION_MIN);
        return place;
    };
    const auto sees = [&](float heading, float alpha) {
        return CWorld::GetIsLineOfSightClear(target, getPlace(heading, alpha), BUILDINGS | OBJECTS,
                                             { .asCamera = true });
    };
    if(m_bRestartMode) {
        Alpha = tilt;
        AlphaSpeed = BetaSpeed = 0.0f;
    } else {
        const float HIGHER = 0.15f; // radians
        const int MOST = 4;
        int steps = 0;
        while(steps <= MOST && !sees(Beta, tilt + HIGHER * static_cast<float>(steps)))
            steps++;
        if(steps <= MOST) // he lies at a quay; over a house it cannot look
            tilt += HIGHER * static_cast<float>(steps);
        WellBufferMe(tilt, &Alpha, &AlphaSpeed, 0.15f, 0.07f, true);
    }

    // --- On which side
    const float ELSEWHERE = 50.0f; // m: this view did not come from near the boat
    const CVector way = target - Source;
    const bool comesFromAfar = way.Magnitude2D() < 0.001f || way.Magnitude2D() > ELSEWHERE;
    // Who gets in from a quay would have its wall between the camera and the boat.
    const bool startsBehind = m_bRestartMode && (comesFromAfar || !sees(HeadingOf(way), Alpha));
    const bool looksAside = !m_bRestartMode && LookDirection != LOOKING_FORWARD;
    Beta = looksAside || startsBehind || director.m_bCamDirectlyBehind ? targetOrientation : HeadingOf(way);
    if(director.m_bCamDirectlyInFront)
        Beta = targetOrientation + PI;
    director.m_bCamDirectlyBehind = director.m_bCamDirectlyInFront = false;
    WellBufferMe(targetOrientation, &Beta, &BetaSpeed, afBoatBetaDiffMult[zoom] * boat->m_vecMoveSpeed.Magnitude(),
                 afBoatBetaSpeedDiffMult[zoom], true);
    MakeAngleLessThan180(Beta);

    Source = getPlace(Beta, Alpha);
    m_vecTargetCoorsForTransition = target;
    director.AvoidTheGeometry(CVector(Source), target, Source, FOV);
    FaceTarget(target);
    m_bRestartMode = false;
}
