// peds/seats: how people get into vehicles, ride in them, and get out again.
#pragma once

#include "animation/AnimBlendHierarchy.h"
#include "peds/body/PedAnims.h"
#include "vehicles/bikes/Bike.h"
#include "vehicles/cars/Automobile.h"

// ---------------------------------------------------------------- doors: Seats.cpp

inline bool IsLeftDoor(uint32_t door) { return door == CAR_DOOR_LF || door == CAR_DOOR_LR; }
inline bool IsRearDoor(uint32_t door) { return door == CAR_DOOR_LR || door == CAR_DOOR_RR; }
inline bool IsVanRearDoor(const CVehicle &vehicle, uint32_t door) { return vehicle.bIsVan && IsRearDoor(door); }

eDoors GetCarDoor(uint32_t door);
uint8_t GetDoorFlags(const CVehicle &vehicle, uint32_t door);        // eDoorFlag bits: who uses it blocks all of them
uint32_t GetPassengerDoor(const CPed &ped, const CVehicle &vehicle); // 0 for who has none of a car's three seats
CPed *GetOccupant(const CVehicle &vehicle, uint32_t door);           // who sits behind it; null for nobody
CPed *FindVictim(const CPed &ped, const CVehicle &vehicle);          // EnterCar.cpp: whom he would drag out there

// ---------------------------------------------------------------- motions: Seats.cpp

// The vehicle tells its people how to sit: bikes have groups of their own.
inline AssocGroupId GetBikeGroup(const CVehicle &bike) { return static_cast<const CBike &>(bike).m_bikeAnimGroup; }

// Starts a step on the way in or out, in full from its first moment, and `next` after it. A motion whose file is not
// loaded is skipped.
void PlayStep(CPed &ped, AssocGroupId group, AnimationId id, CAnimBlendAssociation::Callback next);
void PlayNext(CPed &ped, CAnimBlendAssociation *anim, CAnimBlendAssociation::Callback next);

// What he does at the vehicle; null when it has ended, or something else has taken its place.
CAnimBlendAssociation *GetVehicleAnim(CPed &ped);

// Gone in the next frame, and nobody is told.
void DropAnim(CAnimBlendAssociation *anim);
void DropVehicleAnim(CPed &ped);
void DropPartialVehicleAnim(CPed &ped); // who sat goes on sitting until he stands up

inline float GetShare(const CAnimBlendAssociation &anim) { // of its length, 0 to 1
    const float length = anim.hierarchy->totalLength;
    return length > 0.0f ? anim.currentTime / length : 1.0f;
}

// ---------------------------------------------------------------- parts of the way in: EnterCarSteps.cpp

inline bool WantsWheel(const CPed &ped) { return ped.m_nObjective == OBJECTIVE_ENTER_CAR_AS_DRIVER; }

// At the end of a step: false when the way ends here, because the vehicle is gone or the ped has something else to do.
bool GoesOn(CPed &ped, CAnimBlendAssociation *anim);
void ClimbIn(CPed &ped, CVehicle &vehicle);
void MountBike(CPed &ped, CBike &bike); // MountBike.cpp

// The ped drags somebody out, and those beside him leave too; a cop who came for one of them arrests him instead.
void DragOut(CPed &ped, CPed &occupant, bool quick);
void TellGang(CPed &victim, CPed &attacker);
void ThrowOffDoor(CPed &ped);                       // the vehicle moves on
void LeaveDeck(CPed &ped, const CVehicle &vehicle); // TakeSeat.cpp
void TakeOver(CVehicle &vehicle); // EnterCar.cpp: starts the engine; an ambulance is not on duty any more

// ---------------------------------------------------------------- on the way: Riding.cpp

void RideBike(CPed &ped, CBike &bike); // leans with it, or falls off

// ---------------------------------------------------------------- out: ExitCar.cpp

inline bool IsRollOut(AnimationId id) { return id == ANIM_CAR_ROLLOUT_LHS || id == ANIM_CAR_ROLLOUT_LHS_2; }

// Out of the seat; whoever drives it next finds the doors unlocked.
void LeaveSeat(CPed &ped, CVehicle &vehicle);
// Of a police car, for good: with the last one who lives it stops counting as one on duty. Getting out alone does not
// end that, else each crew on foot would make room for the next car.
void LeaveCrew(const CPed &cop);
bool LosesHead(const CPed &ped); // he sprints when he has to leave his car; half of them do, and all the timid
bool IsRoomFor(const CVector &position,
               CVehicle &vehicle); // RoomOutside.cpp: for a ped beside it, and he could have got there

bool IsInsideCar(CPed &ped); // LineUp.cpp: or more in than out

// The player moves or aims: he does not want to wait until a motion has ended.
bool IsImpatient(const CPed &ped); // Seats.cpp
