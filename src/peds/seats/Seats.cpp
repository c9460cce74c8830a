// What getting in and getting out have in common: doors, who uses them, and motions that follow each other.

#include "peds/seats/Seats.h"

#include "core/input/Pad.h"

#include <algorithm>
#include <array>

// ---------------------------------------------------------------- doors

static const struct DoorRow {
    uint32_t door;
    eDoors carDoor;
    uint8_t flag;
    int seat; // -1: the driver's
} doors[] = { { CAR_DOOR_RF, DOOR_FRONT_RIGHT, DOOR_FLAG_RIGHT_FRONT, 0 },
              { CAR_DOOR_RR, DOOR_REAR_RIGHT, DOOR_FLAG_RIGHT_REAR, 2 },
              { CAR_DOOR_LF, DOOR_FRONT_LEFT, DOOR_FLAG_LEFT_FRONT, -1 },
              { CAR_DOOR_LR, DOOR_REAR_LEFT, DOOR_FLAG_LEFT_REAR, 1 } };

static const DoorRow *FindDoor(uint32_t door) {
    const DoorRow *row = std::ranges::find(doors, door, &DoorRow::door);
    return row == std::end(doors) ? nullptr : row;
}

eDoors GetCarDoor(uint32_t door) {
    const DoorRow *row = FindDoor(door);
    return row ? row->carDoor : DOOR_REAR_RIGHT;
}

// Both sides of a bike lead to the same saddle.
static bool LeadsToRider(uint32_t door) {
    return door == CAR_DOOR_LF || door == CAR_DOOR_RF || door == BIKE_DOOR_FRONT || door == BIKE_DOOR_JUMP;
}
static bool LeadsToPillion(uint32_t door) { return IsRearDoor(door) || door == BIKE_DOOR_JUMP_PILLION; }

uint8_t GetDoorFlags(const CVehicle &vehicle, uint32_t door) {
    const uint8_t FRONT = DOOR_FLAG_LEFT_FRONT | DOOR_FLAG_RIGHT_FRONT,
                  REAR = DOOR_FLAG_LEFT_REAR | DOOR_FLAG_RIGHT_REAR, LEFT = DOOR_FLAG_LEFT_FRONT | DOOR_FLAG_LEFT_REAR;
    if(vehicle.IsBike())
        return LeadsToRider(door) ? FRONT : LeadsToPillion(door) ? REAR : 0;
    const DoorRow *row = FindDoor(door);
    if(!row)
        return 0;
    return vehicle.m_maxPassengers == 0 && IsLeftDoor(door) ? LEFT : row->flag;
}

uint32_t GetPassengerDoor(const CPed &ped, const CVehicle &vehicle) {
    for(const DoorRow &row : doors)
        if(row.seat >= 0 && vehicle.pPassengers[row.seat] == &ped)
            return row.door;
    return 0;
}

CPed *GetOccupant(const CVehicle &vehicle, uint32_t door) {
    if(vehicle.IsBike())
        return LeadsToRider(door) ? vehicle.pDriver : LeadsToPillion(door) ? vehicle.pPassengers[0] : nullptr;
    const DoorRow *row = FindDoor(door);
    if(!row)
        return nullptr;
    return row->seat < 0 ? vehicle.pDriver : vehicle.pPassengers[row->seat];
}

void CPed::TakeDoor(eDoorUse use, CVehicle *vehicle, uint32_t flags) {
    ReleaseDoor();
    SetReference(m_pDoorVehicle, vehicle);
    m_doorUse = use;
    m_doorFlags = static_cast<uint8_t>(flags);
    if(use == DOOR_USE_IN) {
        vehicle->m_gettingInFlags |= m_doorFlags;
        vehicle->m_numGettingIn++;
    } else
        vehicle->m_gettingOutFlags |= m_doorFlags;
}

void CPed::ReleaseDoor() {
    CVehicle *vehicle = m_pDoorVehicle;
    const eDoorUse use = m_doorUse;
    m_doorUse = DOOR_USE_NONE;
    SetReference(m_pDoorVehicle, nullptr);
    if(!vehicle || use == DOOR_USE_NONE)
        return;
    if(use == DOOR_USE_OUT) {
        vehicle->m_gettingOutFlags &= ~m_doorFlags;
        return;
    }
    vehicle->m_gettingInFlags &= ~m_doorFlags;
    if(vehicle->m_numGettingIn > 0)
        vehicle->m_numGettingIn--;
    if(vehicle->m_numGettingIn == 0)
        vehicle->bIsBeingCarJacked = false;
}

// ---------------------------------------------------------------- motions

void PlayNext(CPed &ped, CAnimBlendAssociation *anim, CAnimBlendAssociation::Callback next) {
    ped.m_pVehicleAnim = anim;
    if(anim)
        anim->SetFinishCallback(next, &ped);
    else
        next(nullptr, &ped);
}

void PlayStep(CPed &ped, AssocGroupId group, AnimationId id, CAnimBlendAssociation::Callback next) {
    PlayNext(ped, ped.m_rwObject ? CAnimManager::AddAnimation(ped.GetClump(), group, id) : nullptr, next);
}

void DropAnim(CAnimBlendAssociation *anim) {
    if(!anim)
        return;
    anim->callbackType = CAnimBlendAssociation::CB_NONE;
    FadeOut(anim, AT_ONCE);
}

CAnimBlendAssociation *GetVehicleAnim(CPed &ped) {
    CAnimBlendAssociation *anim = ped.m_rwObject ? RpAnimBlendClumpGetFirstAssociation(ped.GetClump()) : nullptr;
    while(anim && anim != ped.m_pVehicleAnim)
        anim = RpAnimBlendGetNextAssociation(anim);
    return ped.m_pVehicleAnim = anim;
}

void DropVehicleAnim(CPed &ped) {
    DropAnim(GetVehicleAnim(ped));
    ped.m_pVehicleAnim = nullptr;
}

void DropPartialVehicleAnim(CPed &ped) {
    CAnimBlendAssociation *anim = GetVehicleAnim(ped);
    if(anim && anim->IsPartial())
        DropAnim(anim);
    ped.m_pVehicleAnim = nullptr;
}

bool IsImpatient(const CPed &ped) {
    if(!ped.IsPlayer())
        return false;
    const CPad &pad = *CPad::GetPad(0);
    const CControllerState &state = pad.NewState;
    return !pad.ArePlayerControlsDisabled() && (pad.GetTarget() || state.LeftStickX || state.LeftStickY ||
                                                state.DPadUp || state.DPadDown || state.DPadLeft || state.DPadRight);
}
