#include "collision/ColModel.h"
#include "core/camera/CamRoom.h"
#include "core/camera/CamVehicle.h"
#include "core/camera/Camera.h"
#include "peds/body/Ped.h"
#include "vehicles/bikes/Bike.h"

// From the driver's seat. The vehicle itself is not drawn while he looks ahead.

static const float fBike1stPersonOffsetZ = 0.15f;
static const float EYES = 0.6f;      // m over where he sits
static const float NEAR_CLIP = 0.3f; // m

static CVector FindEyes(CVehicle &vehicle, const CMatrix &matrix) {
    if(!vehicle.pDriver) // a toy
        return matrix.pos + matrix.up * GetBodyOf(vehicle).max.z;
    vehicle.pDriver->SetPedPositionInCar();
    return vehicle.pDriver->GetPosition() + matrix.up * (EYES + (vehicle.IsBike() ? fBike1stPersonOffsetZ : 0.0f));
}

void CCam::Process_1stPerson(const CVector &target, float targetOrientation) {
    CVehicle *vehicle = GetVehicleOf(*this);
    if(!vehicle)
        return Process_FollowPedAsChosen(target, targetOrientation);
    if(!vehicle->m_rwObject)
        return;
    if(m_bRestartMode)
        TheCamera.m_fAvoidGeometryValue = 0.0f;
    const CMatrix *matrix = &vehicle->GetMatrix();
    if(vehicle->IsBike()) {
        CBike &bike = static_cast<CBike &>(*vehicle);
        bike.CalculateLeanMatrix();
        matrix = &bike.m_leanMatrix;
    }
    FOV = 70.0f;
    Source = FindEyes(*vehicle, *matrix);
    Front = matrix->forward;
    Up = matrix->up; // on its roof it shows the world upside down
    m_vecTargetCoorsForTransition = Source + Front;
    SetNearClip(NEAR_CLIP);
    m_bRestartMode = false;
    TheCamera.m_bCamDirectlyBehind = TheCamera.m_bCamDirectlyInFront = false;
}
