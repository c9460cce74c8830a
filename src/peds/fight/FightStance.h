#pragma once

class CAnimBlendAssociation;
class CPed;

// Into PED_FIGHT, hands up. What he does there is up to the caller.
void EnterFight(CPed &ped);
void RaiseGuard(CPed &ped); // and waits there for his turn

// His blow falls in this frame, and his turn to strike is still to come.
bool IsAboutToStrike(const CPed &ped);

// From this time of it on, fading in by `delta` a second. Null when it is not loaded.
CAnimBlendAssociation *PlayFightMove(CPed &ped, int move, float delta, float time);
