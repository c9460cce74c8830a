#include "collision/ColModel.h"
#include "collision/ColPoint.h"
#include "core/camera/Camera.h"
#include "core/camera/views/Cam.h"
#include "core/camera/views/CamRoom.h"
#include "core/camera/views/CamVehicle.h"
#include "core/world/World.h"
#include "modelinfo/VehicleModelInfo.h"
#include "peds/body/Ped.h"
#include "vehicles/bikes/Bike.h"

#include <algorithm>

// From the driver's seat, and from beside a wheel.

static const float fBike1stPersonOffsetZ = 0.15f;
static const float fWheelCamCarXOffset = 0.33f, fWheelCamBikeXOffset = 0.2f; // m outside the wheel
static const CVector vecWheelCamBoatOffset(-0.5f, -0.8f, 0.3f);              // m from the side of a boat ...
static const CVector OUT_OF_SPRAY(0.0f, -2.0f, 1.5f);                        // ... and further, to see more than foam
static const float EYES = 0.6f;                                              // m over where he sits
static const float NEAR_CLIP = 0.3f; // m; the vehicle itself is not drawn while he looks ahead

static const CMatrix &GetLeantMatrix(CVehicle &vehicle) {
    if(!vehicle.IsBike())
        return vehicle.GetMatrix();
    CBike &bike = static_cast<CBike &>(vehicle);
    bike.CalculateLeanMatrix();
    return bike.m_leanMatrix;
}

static CVector FindEyes(CVehicle &vehicle, const CMatrix &matrix) {
    if(!vehicle.pDriver) // a toy
        return matrix.pos + matrix.up * GetBodyOf(vehicle).max.z;
    vehicle.pDriver->SetPedPositionInCar();
    return vehicle.pDriver->GetPosition() + matrix.up * (EYES + (vehicle.IsBike() ? fBike1stPersonOffsetZ : 0.0f));
}

void CCam::Process_1stPerson(const CVector &target, float targetOrientation) {
    if(!CamTargetEntity || !CamTargetEntity->m_rwObject)
        return;
    if(m_bRestartMode)
        TheCamera.m_fAvoidGeometryValue = 0.0f;
    if(CamTargetEntity->IsPed())
        return Process_Rocket(target, targetOrientation);
    CVehicle *vehicle = GetVehicleOf(*this);
    if(!vehicle)
        return;
    const CMatrix &matrix = GetLeantMatrix(*vehicle);
    FOV = 70.0f;
    Source = FindEyes(*vehicle, matrix);
    Front = matrix.forward;
    Up = matrix.up; // on its roof it shows the world upside down
    m_vecTargetCoorsForTransition = Source + Front;
    SetNearClip(NEAR_CLIP);
    m_bRestartMode = false;
    TheCamera.m_bCamDirectlyBehind = TheCamera.m_bCamDirectlyInFront = false;
}

// On the left, a little behind the wheel, so that one sees it turn.
static CVector FindPlaceAtWheel(const CVehicle &vehicle) {
    const float BEHIND = 1.2f, BETWEEN_WHEELS = 0.7f, ABOVE = 0.1f; // m
    const CBox &body = GetBodyOf(vehicle);
    if(vehicle.IsBoat())
        return CVector(body.min.x, 0.0f, 0.0f) + vecWheelCamBoatOffset + OUT_OF_SPRAY;
    CVector wheel;
    vehicle.GetVehicleModelInfo().GetWheelPosn(0, wheel);
    const float aside = vehicle.IsBike() ? fWheelCamBikeXOffset : fWheelCamCarXOffset;
    return CVector(-std::abs(wheel.x) - aside, wheel.y - (vehicle.IsBike() ? BETWEEN_WHEELS : BEHIND), wheel.z + ABOVE);
}

void CCam::Process_WheelCam(const CVector &, float) {
    CVehicle *vehicle = GetVehicleOf(*this);
    if(!vehicle)
        return;
    const CMatrix &matrix = GetLeantMatrix(*vehicle);
    FOV = 70.0f;
    Source = matrix * FindPlaceAtWheel(*vehicle);
    CColPoint hit;
    CEntity *entity;
    if(CWorld::ProcessLineOfSight(matrix.pos, Source, hit, entity, BUILDINGS | VEHICLES | OBJECTS,
                                  { .ignore = vehicle, .asCamera = true }))
        Source = hit.point + (matrix.pos - hit.point) * 0.1f;
    const float OVER_GROUND = 0.25f; // m; a bike that leans would take it below
    bool hasGround;
    const float ground = CWorld::FindGroundZFor3DCoord(Source.x, Source.y, matrix.pos.z, &hasGround);
    if(hasGround)
        Source.z = std::max(Source.z, ground + OVER_GROUND);
    Front = matrix.forward;
    Up = matrix.up;
    m_vecTargetCoorsForTransition = Source + Front;
    SetNearClip(0.1f); // the door is that near
    m_bRestartMode = false;
}
