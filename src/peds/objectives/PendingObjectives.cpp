// Bodies that are still to come: each answers as if nothing had happened. Whoever writes one takes it out of here.

#include "peds/body/Ped.h"

// --- What he wants
uint16_t CPed::nEnterCarRangeMultiplier = 1;
void CPed::SetObjective(eObjective objective) {}
void CPed::SetObjective(eObjective objective, CEntity *target) {}
void CPed::SetObjective(eObjective objective, int32_t ms) {}
void CPed::SetObjective(eObjective objective, int16_t route, int16_t type) {}
void CPed::SetObjective(eObjective objective, CVector place) {}
void CPed::SetObjective(eObjective objective, float heading, const CVector &place) {}
void CPed::SetObjectiveTimer(int ms) {}
void CPed::SetStoredObjective() {}
void CPed::ForceStoredObjective(eObjective next) {}
bool CPed::IsTemporaryObjective(eObjective objective) { return false; }
void CPed::RestorePreviousObjective() {}
void CPed::ClearObjective() {}
void CPed::ProcessObjective() {}

// --- Leaders, formations, routes, paths
void CPed::ClearLeader() {}
void CPed::UpdateFromLeader() {}
bool CPed::WarpPedToNearLeaderOffScreen() { return false; }
void CPed::SetFormation(eFormation formation) {}
CVector CPed::GetFormationPosition() { return GetPosition(); }
void CPed::SetFollowRoute(int16_t route, int16_t type) {}
bool CPed::HaveReachedNextPointOnRoute(float radius) { return false; }
int16_t CPed::GetNextPointOnRoute() { return -1; }
bool CPed::SetFollowPath(CVector dest, float abortDist, eMoveState move, CEntity *pathVehicle, CEntity *followed,
                         int ms) {
    return false;
}
bool CPed::SetFollowPathStatic() { return false; }
bool CPed::SetFollowPathDynamic() { return false; }
void CPed::FollowPath() {}
bool CPed::FindBestCoordsFromNodes(CVector, CVector *out) { return false; }

// --- Tactics, reactions, cover
int CPed::KillCharOnFootMelee(CVector &, CVector &, CVector &toTarget) { return 0; }
int CPed::KillCharOnFootArmed(CVector &, CVector &, CVector &toTarget) { return 0; }
void CPed::ReactToAttack(CEntity *attacker) {}
void CPed::ReactToPointGun(CEntity *gunman) {}
void CPed::RegisterThreatWithGangPeds(CEntity *threat) {}
void CPed::InformMyGangOfAttack(CEntity *attacker) {}
bool CPed::SelectGunIfArmed() { return false; }
bool CPed::CanBeDamagedByThisGangMember(CPed *attacker) { return false; }
bool CPed::DuckAndCover() { return false; }
void CPed::SetDuck(uint32_t ms, bool force) {}
void CPed::ClearDuck(bool clearTimer) {}
void CPed::Duck() {}
void CPed::SetWeaponLockOnTarget(CEntity *target) {}
