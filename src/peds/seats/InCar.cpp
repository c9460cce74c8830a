// Seated: the ped goes where the vehicle goes.

#include "peds/seats/Seats.h"

#include "audio/RzAudio.h"
#include "control/replay/Replay.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/PedModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "peds/objectives/ObjectiveSteps.h"

#include <algorithm>

// ---------------------------------------------------------------- place

static CVector GetSeat(const CPed &ped, const CVehicle &vehicle) {
    const CVehicleModelInfo &model = vehicle.GetVehicleModelInfo();
    const CVector front = model.m_positions[vehicle.IsBoat() ? VEHICLE_POS_HEADLIGHTS : VEHICLE_POS_FRONTSEAT];
    const CVector back = model.m_positions[VEHICLE_POS_BACKSEAT];
    const auto onLeft = [](const CVector &seat) { return CVector(-seat.x, seat.y, seat.z); };
    if(&ped == vehicle.pDriver)
        return vehicle.IsBoat() || vehicle.IsBike() ? front : onLeft(front);
    if(&ped == vehicle.pPassengers[0])
        return vehicle.IsBike() ? back : front;
    if(&ped == vehicle.pPassengers[1])
        return onLeft(back);
    return &ped == vehicle.pPassengers[2] ? back : front;
}

// In the back of a van people sit along the walls and look at each other.
static void TurnOnBench(CPed &ped, const CVehicle &van) {
    const float BENCH = 0.6f; // m from the middle
    const bool isLeft = &ped == van.pPassengers[1];
    if(!van.bIsVan || (!isLeft && &ped != van.pPassengers[2]))
        return;
    CMatrix &matrix = ped.GetMatrix();
    const CVector right = matrix.right, forward = matrix.forward;
    matrix.forward = isLeft ? right : -right;
    matrix.right = isLeft ? -forward : forward;
    matrix.pos += matrix.forward * BENCH;
    ped.m_fRotationCur = CGeneral::LimitRadianAngle(ped.m_fRotationCur + (isLeft ? -HALFPI : HALFPI));
}

// In the frame in which he sits down his body is still in the last motion of the entry.
static bool IsSittingDown(const CPed &ped, const CVehicle &vehicle) {
    const AnimationId car[] = { ANIM_CAR_GETIN_LHS,      ANIM_CAR_GETINL_LHS,     ANIM_CAR_CLOSEDOOR_LHS,
                                ANIM_CAR_CLOSEDOORL_LHS, ANIM_CAR_GETIN_RHS,      ANIM_CAR_GETINL_RHS,
                                ANIM_CAR_CLOSEDOOR_RHS,  ANIM_CAR_CLOSEDOORL_RHS, ANIM_CAR_SHUFFLE_RHS,
                                ANIM_CAR_LSHUFFLE_RHS,   ANIM_VAN_CLOSEL,         ANIM_VAN_CLOSE,
                                ANIM_VAN_GETINL,         ANIM_VAN_GETIN,          ANIM_CAR_JUMPIN_LHS,
                                ANIM_CAR_QJACK };
    const AnimationId bike[] = { ANIM_BIKE_JUMPONR, ANIM_BIKE_JUMPONL, ANIM_BIKE_KICK };
    const auto plays = [&ped](AnimationId id) { return GetAnim(ped, id) != nullptr; };
    return vehicle.IsBike() ? std::ranges::any_of(bike, plays) : !vehicle.bIsBus && std::ranges::any_of(car, plays);
}

void CPed::SetPedPositionInCar() {
    CVehicle *vehicle = m_pMyVehicle;
    if(CReplay::IsPlayingBack() || !vehicle)
        return;
    if(bLinedUpWithCar) {
        if(IsSittingDown(*this, *vehicle)) {
            LineUpPedWithCar(LINE_UP_TO_CAR_START);
            bLinedUpWithCar = vehicle->IsBike();
            return;
        }
        bLinedUpWithCar = false;
    }
    if(CBike *bike = As<CBike>(vehicle)) {
        bike->CalculateLeanMatrix();
        GetMatrix().CopyOnlyMatrix(bike->m_leanMatrix);
    } else
        GetMatrix().CopyOnlyMatrix(vehicle->GetMatrix());
    SetPosition(GetMatrix() * GetSeat(*this, *vehicle));
    m_fRotationCur = vehicle->GetHeading();
    TurnOnBench(*this, *vehicle);
    m_fRotationDest = m_fRotationCur;
}

// ---------------------------------------------------------------- pose

void CPed::AddInCarAnims(CVehicle *vehicle, bool isDriver) {
    AssocGroupId group = ANIMGROUP_MAN;
    AnimationId sit;
    if(vehicle->IsBike()) {
        group = GetBikeGroup(*vehicle);
        sit = isDriver ? ANIM_BIKE_RIDE : ANIM_BIKE_PASSENGER;
    } else if(vehicle->IsBoat())
        sit = vehicle->pHandling->m_flags & HANDLING_LOW_SEATS ? ANIM_CAR_SIT : ANIM_DRIVE_BOAT;
    else if(isDriver)
        sit = vehicle->bLowVehicle ? ANIM_CAR_LSIT : ANIM_CAR_SIT;
    else
        sit = vehicle->bLowVehicle ? ANIM_CAR_SITPLO : ANIM_CAR_SITP;
    m_pVehicleAnim = BlendAnim(*this, sit, 100.0f, group);
    if(m_rwObject)
        StopNonPartialAnims();
}

void CPed::RemoveDrivebyAnims() {
    for(const AnimationId id : { ANIM_BIKE_DRIVEBYRHS, ANIM_BIKE_DRIVEBYLHS, ANIM_BIKE_DRIVEBYFT })
        FadeOutAnim(*this, id, AT_ONCE);
}

bool CPed::IsPedDoingDriveByShooting() {
    if(!m_bInVehicle || m_currentWeapon != WEAPON_SLOT_DRIVE_BY)
        return false;
    const AnimationId anims[] = { ANIM_DRIVEBY_L,       ANIM_DRIVEBY_R,       ANIM_DRIVEBYL_L,    ANIM_DRIVEBYL_R,
                                  ANIM_BIKE_DRIVEBYRHS, ANIM_BIKE_DRIVEBYLHS, ANIM_BIKE_DRIVEBYFT };
    return std::ranges::any_of(anims, [this](AnimationId id) { return GetAnim(*this, id) != nullptr; });
}

// ---------------------------------------------------------------- habits of drivers

// He waits for his own people.
bool CPed::CanPedDriveOff() {
    const uint32_t LOOKS_AGAIN = 1000; // ms
    if(m_nPedState != PED_DRIVING || Now() <= m_lookTimer)
        return false;
    const bool waits = std::any_of(m_nearPeds, m_nearPeds + m_numNearPeds, [this](const CPed *near) {
        return near && near != this && near->m_nPedType == m_nPedType && ENTER_CAR_OBJECTIVES.Has(near->m_nObjective) &&
               near->m_carInObjective == m_pMyVehicle;
    });
    if(waits)
        m_lookTimer = Now() + LOOKS_AGAIN;
    return !waits;
}

void CPed::SetRadioStation() {
    const int FIRST_FAN = 95, LAST_FAN = 96; // models that share the player's taste
    if(IsPlayer() || !m_pMyVehicle || m_pMyVehicle->pDriver != this)
        return;
    uint8_t &station = m_pMyVehicle->m_radioStation;
    if(m_modelIndex >= FIRST_FAN && m_modelIndex <= LAST_FAN) {
        station = RzAudio.GetFavouriteRadioStation();
        return;
    }
    const CPedModelInfo *model = CPedModelInfo::Find(m_modelIndex);
    if(!model)
        return;
    const uint8_t *liked = model->m_radioStations;
    if(station != liked[0] && station != liked[1])
        station = liked[(myrand() & 0xFFFF) > 32766 ? 1 : 0];
}
