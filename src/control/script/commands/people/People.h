#pragma once

#include "control/script/Command.h"
#include "peds/kinds/PedType.h"

// A type that a script may make people of: players come by CREATE_PLAYER.
struct NewPedType {
    static constexpr std::string_view KINDS = "i";
    explicit NewPedType(CRunningScript &script);
    bool IsGood() const { return type >= 0; }
    operator ePedType() const { return static_cast<ePedType>(type); }

    int type;
};

// One of a mission's people, not yet in the world. Null when there is no such model, or no room in the pool.
CPed *MakeMissionPed(CRunningScript &script, ePedType type, int model);
// The end of making one: he is in the world, and belongs to the mission.
CPed *AddMissionPed(CRunningScript &script, CPed *ped);
CPed *TakeForMission(CRunningScript &script, CPed *ped); // one who is in the world already

// Where a command is about two.
using SourcePed = Expected<CPed, "pSourcePed">;
using TargetPed = Expected<CPed, "pTargetPed">;
using Leader = Expected<CPed, "pLeader">;

// Not in a vehicle.
void SetHeading(CPed &ped, float radians);
void TurnToFace(CPed &ped, const CVector &point);

uint32_t Rounds(int ammo); // as many as anybody can carry
