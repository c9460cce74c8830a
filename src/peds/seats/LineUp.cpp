// People at a door go with it: the vehicle may roll, the road may slope, and a cab may be high above it.

#include "control/replay/Replay.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "peds/population/PedPlacement.h"
#include "peds/seats/DoorOffsets.h"
#include "peds/seats/Seats.h"

#include <algorithm>
#include <cmath>

static const float LINE_UP_TIME = 600.0f; // ms

static float Mix(float a, float b, float share) { return a + (b - a) * share; }

static bool IsSeatedAnim(int id) {
    switch(id) {
    case ANIM_CAR_SIT:
    case ANIM_CAR_LSIT:
    case ANIM_CAR_SITP:
    case ANIM_CAR_SITPLO:
    case ANIM_BIKE_RIDE:
    case ANIM_BIKE_PASSENGER: return true;
    default: return false;
    }
}

static bool IsStillSeated(const CPed &ped) {
    for(const AnimationId id :
        { ANIM_CAR_SIT, ANIM_CAR_LSIT, ANIM_CAR_SITP, ANIM_CAR_SITPLO, ANIM_BIKE_RIDE, ANIM_BIKE_PASSENGER })
        if(GetAnim(ped, id))
            return true;
    return false;
}

// ---------------------------------------------------------------- where on his way

// 1 beside the open door, 0 in the seat.
static float GetWayFromSeat(const CPed &ped, const CVehicle &vehicle, const CAnimBlendAssociation *anim) {
    const AnimationId id = anim ? AnimationId(anim->animId) : AnimationId(ANIM_NONE);
    const float share = anim ? GetShare(*anim) : 0.0f;
    switch(id) {
    // Out
    case ANIM_CAR_JACKEDRHS:
    case ANIM_CAR_LJACKEDRHS:
    case ANIM_CAR_JACKEDLHS:
    case ANIM_CAR_LJACKEDLHS:
    case ANIM_CAR_QJACKED:
    case ANIM_CAR_GETOUT_LHS:
    case ANIM_CAR_GETOUTL_LHS:
    case ANIM_CAR_GETOUT_RHS:
    case ANIM_CAR_GETOUTL_RHS:
    case ANIM_CAR_CRAWLOUTRHS:
    case ANIM_CAR_CRAWLOUTRHS_2:
    case ANIM_VAN_GETOUTL:
    case ANIM_VAN_GETOUT:
    case ANIM_BIKE_GETOFFRHS:
    case ANIM_BIKE_GETOFFLHS: return share;
    // In
    case ANIM_CAR_GETIN_LHS:
    case ANIM_CAR_GETINL_LHS:
    case ANIM_CAR_GETIN_RHS:
    case ANIM_CAR_GETINL_RHS:
    case ANIM_VAN_GETINL:
    case ANIM_VAN_GETIN: return 1.0f - share;
    case ANIM_CAR_QJACK: return std::min(2.0f - 2.0f * share, 1.0f); // the first half opens the door
    case ANIM_CAR_JUMPIN_LHS: return std::max(1.0f - 2.0f * share, 0.0f);
    // In the seat
    case ANIM_CAR_CLOSEDOOR_LHS:
    case ANIM_CAR_CLOSEDOORL_LHS:
    case ANIM_CAR_CLOSEDOOR_RHS:
    case ANIM_CAR_CLOSEDOORL_RHS:
    case ANIM_CAR_SHUFFLE_RHS:
    case ANIM_CAR_LSHUFFLE_RHS:
    case ANIM_VAN_CLOSEL:
    case ANIM_VAN_CLOSE: return 0.0f;
    // Beside the door; a bus is entered by walking
    case ANIM_CAR_CLOSE_LHS:
    case ANIM_CAR_CLOSE_RHS:
    case ANIM_COACH_OPNL:
    case ANIM_COACH_OPNL_2:
    case ANIM_COACH_INL:
    case ANIM_COACH_INL_2:
    case ANIM_COACH_OUTL: return 1.0f;
    default: return vehicle.IsBike() || ped.m_bInVehicle ? 0.0f : 1.0f;
    }
}

bool IsInsideCar(CPed &ped) {
    const CVehicle *vehicle = ped.m_pMyVehicle;
    const bool isAtCar = vehicle && vehicle->IsCar() && (ped.m_bInVehicle || ped.IsGettingIn());
    return isAtCar && GetWayFromSeat(ped, *vehicle, GetVehicleAnim(ped)) < 0.5f;
}

static float GetHeightAbove(const CVector &place, float from) {
    CVector ground(place.x, place.y, from);
    return CPedPlacement::FindZCoorForPed(&ground) ? ground.z : place.z;
}

// The saddle is reached from the ground on which the bike stands.
static float GetHeightBesideBike(const CVector &place, const CVehicle &bike, const CAnimBlendAssociation *anim) {
    const float ground = GetHeightAbove(place, bike.GetPosition().z);
    float lift = 0.0f;
    switch(anim ? int(anim->animId) : int(ANIM_NONE)) {
    case ANIM_BIKE_GETOFFRHS:
    case ANIM_BIKE_GETOFFLHS: lift = 1.0f - GetShare(*anim); break;
    case ANIM_BIKE_JUMPONR:
    case ANIM_BIKE_JUMPONL: lift = std::min(2.0f * GetShare(*anim), 1.0f); break;
    default: break;
    }
    return Mix(ground, bike.GetPosition().z + SOLES - bike.GetHeightAboveRoad(), lift);
}

// ---------------------------------------------------------------- how he stands there

static float GetWantedHeading(const CPed &ped, const CVehicle &vehicle) {
    const float heading = vehicle.GetHeading();
    if(vehicle.GetUp().z <= -0.8f) // he crawls out at its other side
        return IsLeftDoor(ped.m_vehDoor) ? heading + PI : heading;
    if(ped.m_vehDoor == BIKE_DOOR_FRONT)
        return heading + PI;
    if(!vehicle.bIsBus)
        return heading;
    return IsLeftDoor(ped.m_vehDoor) ? heading - HALFPI : heading + HALFPI;
}

// Upright beside the vehicle, tilted like it inside.
static void Stand(CPed &ped, const CVector &place, float heading, const CVector &up) {
    CMatrix &matrix = ped.GetMatrix();
    CVector forward(-std::sin(heading), std::cos(heading), 0.0f);
    forward.z = -DotProduct(forward, up) / up.z;
    forward.Normalise();
    matrix.forward = forward;
    matrix.up = up;
    matrix.right = CrossProduct(forward, up);
    matrix.pos = place;
}

static void TurnTo(CPed &ped, float heading, float stillToGo) {
    const float turn = CGeneral::LimitRadianAngle(heading - ped.m_fRotationCur);
    ped.m_fRotationDest = CGeneral::LimitRadianAngle(heading);
    ped.m_fRotationCur = CGeneral::LimitRadianAngle(ped.m_fRotationCur + turn * (1.0f - stillToGo));
}

// ---------------------------------------------------------------- falling out

static void FallOut(CPed &ped, const CAnimBlendAssociation *anim) {
    const float GETS_OFF = 2.857143f; // a second
    ped.SetPedPositionInCar();
    if(!anim)
        return;
    CVector place = ped.GetPosition();
    const float height = GetHeightAbove(place, place.z);
    switch(anim->animId) {
    case ANIM_CAR_ROLLOUT_LHS:
    case ANIM_CAR_ROLLOUT_LHS_2: place.z = std::max(place.z, height); break;
    case ANIM_BIKE_GETOFFBACK: place.z = Mix(place.z, height, std::min(anim->currentTime * GETS_OFF, 1.0f)); break;
    case ANIM_BIKE_HIT: place.z = Mix(place.z, height, GetShare(*anim)); break;
    default: break;
    }
    ped.SetPosition(place);
}

// ----------------------------------------------------------------

// A ledge may begin right beside the door.
static float DropTo(CPed &ped, float ground) {
    const float GRAVITY_STEP = GRAVITY * CTimer::ms_fTimeStep;
    ped.m_vecMoveSpeed.z -= GRAVITY_STEP;
    const float fallen = ped.GetPosition().z + ped.m_vecMoveSpeed.z * CTimer::ms_fTimeStep;
    if(fallen > ground)
        return fallen;
    ped.m_vecMoveSpeed = ZERO_VECTOR;
    return ground;
}

void CPed::LineUpPedWithCar(PedLineUpPhase phase) {
    CVehicle *vehicle = m_pMyVehicle;
    if(CReplay::IsPlayingBack() || !vehicle)
        return;
    if(phase != LINE_UP_TO_CAR_2 && !bLinedUpWithCar) {
        if(IsStillSeated(*this)) {
            SetPedPositionInCar();
            return;
        }
        bLinedUpWithCar = true;
    }
    CAnimBlendAssociation *anim = GetVehicleAnim(*this);
    if(phase == LINE_UP_TO_CAR_FALL) {
        FallOut(*this, anim);
        return;
    }

    const bool isUpright = vehicle->GetUp().z > 0.3f;
    const bool isOut = phase == LINE_UP_TO_CAR_END || phase == LINE_UP_TO_CAR_2;
    const float way = anim && IsSeatedAnim(anim->animId) ? 0.0f : GetWayFromSeat(*this, *vehicle, anim);
    CVector place = phase == LINE_UP_TO_CAR_2 ? GetPosition() : GetPositionToOpenCarDoor(vehicle, m_vehDoor, way);
    if(vehicle->IsBike())
        place.z = GetHeightBesideBike(place, *vehicle, anim);
    else if(!vehicle->bIsInWater) {
        const float HIGHEST_CAB = 2.5f; // m; from a flying one there is nothing to step down to
        const float ground = GetHeightAbove(place, vehicle->GetPosition().z);
        const float step = isOut ? ground : std::max(ground, place.z - HIGHEST_CAB);
        place.z = isUpright && phase != LINE_UP_TO_CAR_2 ? Mix(place.z, step, way) : step;
    }
    if(isOut && !(vehicle->bIsBus && isUpright))
        place.z = DropTo(*this, place.z);
    else
        m_vecMoveSpeed = ZERO_VECTOR;

    float stillToGo = 0.0f; // of his way to the exact place
    if(IsGettingIn() && Now() < m_nPedStateTimer)
        stillToGo = static_cast<float>(m_nPedStateTimer - Now()) / LINE_UP_TIME;
    place -= m_vecOffsetToDoor * stillToGo;
    TurnTo(*this, GetWantedHeading(*this, *vehicle), stillToGo);

    CVector up(0.0f, 0.0f, 1.0f);
    if(isUpright && !vehicle->IsBike() && phase != LINE_UP_TO_CAR_2) {
        up = up * way + vehicle->GetUp() * (1.0f - way);
        up.Normalise();
    }
    Stand(*this, place, m_fRotationCur, up);
}

void CPed::PedSetGetInCarPositionCB(CAnimBlendAssociation *, void *arg) {
    CPed &ped = AsPed(arg);
    const CVehicle *vehicle = ped.m_pMyVehicle;
    if(!vehicle)
        return;
    const CVector &way = IsVanRearDoor(*vehicle, ped.m_vehDoor) ? vecPedVanRearDoorAnimOffset : vecPedCarDoorAnimOffset;
    CVector place = vehicle->GetMatrix() * way;
    CPedPlacement::FindZCoorForPed(&place);
    ped.SetPosition(place);
    ped.m_vecMoveSpeed.x = ped.m_vecMoveSpeed.y = 0.0f;
}
