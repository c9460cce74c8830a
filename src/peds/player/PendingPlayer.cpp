// Bodies that are still to come: each answers as if nothing had happened. Whoever writes one takes it out of here.

#include "core/input/Pad.h"
#include "peds/player/PlayerPed.h"

// --- CPlayerPed
CPad *GetPadFromPlayer(CPlayerPed *player) { return CPad::GetPad(0); }
void CPlayerPed::SetupPlayerPed(int slot) {}
void CPlayerPed::DeactivatePlayerPed(int slot) {}
void CPlayerPed::ReactivatePlayerPed(int slot) {}
void CPlayerPed::ProcessControl() { CPed::ProcessControl(); }
void CPlayerPed::SetInitialState() {}
CPlayerInfo *CPlayerPed::GetPlayerInfoForThisPlayerPed() { return nullptr; }
void CPlayerPed::AnnoyPlayerPed(bool annoyedByPassingEntity) {}
void CPlayerPed::ClearAdrenaline() {}
void CPlayerPed::UseSprintEnergy() {}
void CPlayerPed::RestoreSprintEnergy(float amount) {}
void CPlayerPed::DoStuffToGoOnFire() {}
void CPlayerPed::MakeObjectTargettable(int handle) {}
void CPlayerPed::KeepAreaAroundPlayerClear() {}
void CPlayerPed::SetNearbyPedsToInteractWithPlayer() {}
void CPlayerPed::PlayIdleAnimations(CPad *pad) {}
void CPlayerPed::PlayerControlThirdPerson(CPad *pad) {}
void CPlayerPed::PlayerControlFighter(CPad *pad) {}
void CPlayerPed::PlayerControl1stPersonRunAround(CPad *pad) {}
void CPlayerPed::PlayerControlSniper(CPad *pad) {}
void CPlayerPed::RunningLand(CPad *pad) {}
void CPlayerPed::SetRealMoveAnim() {}
void CPlayerPed::ReApplyMoveAnims() {}
void CPlayerPed::ProcessAnimGroups() {}
float CPlayerPed::DoWeaponSmoothSpray() { return -1.0f; }
void CPlayerPed::ProcessPlayerWeapon(CPad *pad) {}
void CPlayerPed::ProcessWeaponSwitch(CPad *pad) {}
void CPlayerPed::MakeChangesForNewWeapon(eWeaponType type) {}
void CPlayerPed::MakeChangesForNewWeapon(int slot) {}
bool CPlayerPed::DoesPlayerWantNewWeapon(eWeaponType type, bool keepOther) { return false; }
bool CPlayerPed::FindWeaponLockOnTarget() { return false; }
bool CPlayerPed::FindNextWeaponLockOnTarget(CEntity *current, bool left) { return false; }
void CPlayerPed::EvaluateTarget(CEntity *target, CEntity **best, float *bestScore, float maxDist, float heading,
                                bool priority) {}
void CPlayerPed::EvaluateNeighbouringTarget(CEntity *target, CEntity **best, float *bestScore, float maxDist,
                                            float heading, bool left, bool) {}
bool CPlayerPed::CanIKReachThisTarget(CVector pos, CWeapon *weapon, bool checkAngle) { return false; }
void CPlayerPed::RotatePlayerToTrackTarget() {}
bool CPlayerPed::DoesTargetHaveToBeBroken(CVector pos, CWeapon *weapon) { return false; }
bool CPlayerPed::IsThisPedAnAimingPriority(CPed *ped) { return false; }
void CPlayerPed::ClearWeaponTarget() {}
bool CPlayerPed::MovementDisabledBecauseOfTargeting() { return false; }
void CPlayerPed::UpdateMeleeAttackers() {}
int8_t CPlayerPed::FindMeleeAttackPoint(CPed *attacker, CVector &dir, uint32_t &latestAttackTime) { return -1; }
void CPlayerPed::GetMeleeAttackCoords(CVector &out, int8_t point, float distance) { out = GetPosition(); }
void CPlayerPed::RemovePedFromMeleeList(CPed *attacker) {}
void CPlayerPed::FindNewAttackPoints() {}

// --- Phones, deals, robbery, being fixed to something
bool CPed::FacePhone() { return false; }
bool CPed::MakePhonecall() { return false; }
bool CPed::RunToReportCrime(eCrimeType crime) { return false; }
void CPed::SetFindPathAndFlee(CEntity *from, int ms, bool walk) {}
void CPed::SetFindPathAndFlee(const CVector2D &from, int ms, bool walk) {}
void CPed::SetAnswerMobile() {}
void CPed::ClearAnswerMobile() {}
void CPed::SetSolicit(uint32_t ms) {}
void CPed::Solicit() {}
void CPed::SetBuyIceCream() {}
void CPed::Mug() {}
void CPed::Teleport(CVector position) { SetPosition(position); }
void CPed::FlagToDestroyWhenNextProcessed() { bRemoveFromWorld = true; }
void CPed::AttachPedToEntity(CEntity *entity, CVector offset, uint16_t type, float rotStep, eWeaponType weapon) {}
void CPed::PositionAttachedPed() {}
void CPed::DettachPedFromEntity() {}
void CPed::SetNewAttraction(CPedAttractor *attractor, const CVector &pos, float heading, float ms, int queueSlot) {}
void CPed::StartTalkingOnMobileCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::FinishTalkingOnMobileCB(CAnimBlendAssociation *association, void *ped) {}
