#pragma once

#include "control/script/Command.h"
#include "control/script/MissionCleanup.h"
#include "entities/Entity.h"

// What the commands about people, vehicles and objects share.

float GetDegrees(const CPlaceable &thing); // its heading, 0 to 360

// For a thing that stands on the place: its middle is higher.
inline CVector RaiseToStand(const CEntity &entity, CVector place) {
    place.z += entity.GetDistanceFromCentreOfMassToBaseOfModel();
    return place;
}

// Moves it there, and deletes who stands in the way.
void TeleportTo(CEntity &entity, const CVector &position);

// For a model that a script wants to see in the world: of this kind, and loaded now if it is not. Else a report.
bool PrepareModel(CRunningScript &script, int model, uint8_t modelType);

// A new ped, vehicle or object of the thread's mission belongs to it from now on; one handed back or deleted does not.
void AddToCleanUpList(const CRunningScript &script, int32_t handle, eCleanUpKind kind);
void TakeOffCleanUpList(const CRunningScript &script, int32_t handle, eCleanUpKind kind);
