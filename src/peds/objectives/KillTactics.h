#pragma once

#include "peds/objectives/ObjectiveSteps.h"
#include "peds/player/PlayerPed.h"

// What CPed::KillCharOnFootMelee() and KillCharOnFootArmed() answer. The victim is the ped's m_pedInObjective, which is
// there and alive when they begin.
enum TacticAnswer {
    TACTIC_CARRY_ON, // his walk may have changed
    TACTIC_DONE,     // for this frame
    TACTIC_STOP      // nothing more in this frame, not even the end of the hunt
};

bool LeavesHimToPolice(const CPed &ped, const CPed &victim); // the player, while they chase him
bool SparesPlayer(CPed &ped);                                // true: he does something else now
bool HasKilled(CPed &ped);
bool CanGetAt(const CPed &ped); // free to move
bool IsHelpless(const CPed &victim);

CVehicle *GetShelterOf(const CPed &victim); // the vehicle that he sits in, or null
TacticAnswer GoForVehicle(CPed &ped, CVehicle &vehicle);

void LookAtVictim(CPed &ped);
bool ArrestsPlayer(CPed &ped, float distance); // of the police
bool StandUpToStrike(CPed &ped);               // true when he had ducked

bool HasClearShot(const CPed &ped, const CEntity &target); // his bullets would meet nothing else, and no friend
bool SeesVictim(const CPed &ped);                          // no wall between them
void ChaseVictim(CPed &ped, const CVector &place, float enough);
