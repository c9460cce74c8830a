// What one sees of driving: the player's hands follow the wheel, and he looks back to reverse.

#include "peds/seats/Seats.h"

#include "core/camera/Camera.h"

#include <algorithm>

namespace {

struct DrivingPose {
    AnimationId sits, left, right, looksBack;
};

} // namespace

static const DrivingPose poses[] = {
    { ANIM_CAR_SIT, ANIM_DRIVE_L, ANIM_DRIVE_R, ANIM_CAR_LB },
    { ANIM_CAR_LSIT, ANIM_DRIVE_LO_L, ANIM_DRIVE_LO_R, ANIM_CAR_LB },
    { ANIM_DRIVE_BOAT, ANIM_DRIVE_BOAT_L, ANIM_DRIVE_BOAT_R, ANIM_DRIVE_BOAT_BACK },
};

static const DrivingPose *FindPose(const CPed &ped) {
    for(const DrivingPose &pose : poses) {
        const CAnimBlendAssociation *sits = GetAnim(ped, pose.sits);
        if(sits && sits->blendAmount >= 1.0f)
            return &pose;
    }
    return nullptr; // still sitting down
}

// So far as the wheel is turned.
static void TurnHands(CPed &ped, AnimationId id, float share) {
    CAnimBlendAssociation *anim = GetAnim(ped, id);
    if(!anim && share > 0.0f)
        anim = AddAnim(ped, id);
    if(anim)
        anim->SetBlend(share, 0.0f);
}

void CPed::DriveVehicle() {
    const float FULL_TURN = 0.61f; // radians of the wheels
    if(m_pMyVehicle->IsBike()) {
        RideBike(*this, static_cast<CBike &>(*m_pMyVehicle));
        return;
    }
    const CVehicle &vehicle = *m_pMyVehicle;
    const DrivingPose *pose = IsPlayer() ? FindPose(*this) : nullptr;
    if(!pose)
        return;
    const bool cameraLooksBack = TheCamera.GetActiveCam().LookDirection == LOOKING_BEHIND;
    CAnimBlendAssociation *looksBack = GetAnim(*this, pose->looksBack);
    if(looksBack && cameraLooksBack)
        FadeOut(looksBack, AT_ONCE);

    const bool shoots = IsPedDoingDriveByShooting();
    const bool flies = vehicle.GetVehicleAppearance() == VEHICLE_APPEARANCE_HELI;
    if(vehicle.m_fGasPedal < 0.0f && !shoots && !flies) {
        if(!cameraLooksBack && !looksBack)
            BlendAnim(*this, pose->looksBack, 4.0f);
        return;
    }
    FadeOut(looksBack, 4.0f);
    const float turn = shoots ? 0.0f : std::clamp(vehicle.m_fSteerAngle / FULL_TURN, -1.0f, 1.0f);
    TurnHands(*this, pose->left, std::max(turn, 0.0f));
    TurnHands(*this, pose->right, std::max(-turn, 0.0f));
}
