// Onto a motorbike: lifted up if it lies there, taken from its rider if it has one.

#include "peds/seats/Seats.h"

#include "peds/kinds/CopPed.h"

#include <cmath>

static void LiftBike(CPed &ped, const CBike &bike) {
    const float side = bike.GetRight().z; // it lies on one
    const bool isLeft = IsLeftDoor(ped.m_vehDoor);
    AnimationId lift;
    if(isLeft)
        lift = side > 0.0f ? ANIM_BIKE_PICKUPR : ANIM_BIKE_PULLUPR;
    else
        lift = side < 0.0f ? ANIM_BIKE_PICKUPL : ANIM_BIKE_PULLUPL;
    PlayStep(ped, ANIMGROUP_MAN, lift, CPed::PedAnimDoorOpenCB);
}

static void Kick(CPed &ped, CBike &bike) {
    PlayNext(ped, BlendAnim(ped, ANIM_BIKE_KICK, 6.0f, GetBikeGroup(bike)), CPed::PedAnimGetInCB);
    bike.bForceLeanPhysics = true;
}

static void MountFreeBike(CPed &ped, CBike &bike) {
    const bool lies = std::abs(bike.GetRight().z) >= 0.5f || bike.GetUp().z <= 0.0f;
    if(ped.m_vehDoor == BIKE_DOOR_FRONT)
        Kick(ped, bike);
    else if(lies)
        LiftBike(ped, bike);
    else {
        bike.bForceLeanPhysics = true;
        ClimbIn(ped, bike);
    }
}

static void DragRider(CPed &ped, CBike &bike, CPed &rider) {
    CPed *pillion = &rider == bike.pDriver ? bike.pPassengers[0] : nullptr;
    rider.SetBeingDraggedFromCar(&bike, ped.m_vehDoor, false);
    TellGang(rider, ped);
    if(ped.m_nPedType == PEDTYPE_COP && rider.IsPlayer())
        static_cast<CCopPed &>(ped).m_bDragsPlayerFromCar = true;
    if(pillion)
        pillion->SetBeingDraggedFromCar(&bike, CAR_DOOR_LR, false);
}

static void TakeBike(CPed &ped, CBike &bike) {
    const float TOO_FAST = 0.2f; // m in a time step
    const bool isInFront = ped.m_vehDoor == BIKE_DOOR_FRONT;
    bike.bForceLeanPhysics = true;
    CPed *rider = GetOccupant(bike, ped.m_vehDoor);
    if(!isInFront && !rider) {
        ClimbIn(ped, bike);
        return;
    }
    if(!isInFront && bike.m_vecMoveSpeed.Magnitude() > TOO_FAST) {
        ThrowOffDoor(ped);
        return;
    }
    if(!rider || rider->m_nPedState != PED_DRIVING || rider->bMayNotBeDraggedOut) {
        ped.QuitEnteringCar();
        return;
    }
    if(isInFront)
        Kick(ped, bike);
    else
        PlayStep(ped, ANIMGROUP_MAN, IsLeftDoor(ped.m_vehDoor) ? ANIM_BIKE_ELBOWR : ANIM_BIKE_ELBOWL,
                 CPed::PedAnimPullPedOutCB);
    DragRider(ped, bike, *rider);
}

void MountBike(CPed &ped, CBike &bike) {
    if(bike.m_entityStatus == STATUS_ABANDONED && !bike.pDriver)
        MountFreeBike(ped, bike);
    else
        TakeBike(ped, bike);
}
