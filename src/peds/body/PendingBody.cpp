// Bodies that are still to come: each answers as if nothing had happened. Whoever writes one takes it out of here.

#include "peds/body/Ped.h"

// --- Life
void CPed::Initialise() {}
void CPed::SetModelIndex(unsigned int id) { CPhysical::SetModelIndex(id); }
void CPed::DeleteRwObject() { CPhysical::DeleteRwObject(); }
void CPed::SetPedStats(int type) {}
bool CPed::IsPointerValid() { return false; }

// --- The state machine
void CPed::SetStoredState() {}
void CPed::RestorePreviousState() {}
void CPed::SetIdle() {}
bool CPed::SetWanderPath(int8_t direction) { return false; }
void CPed::ClearAll() {}

// --- His frame
void CPed::ProcessControl() { CPhysical::ProcessControl(); }

// --- Near peds, threats, attractive things
uint16_t CPed::nThreatReactionRangeMultiplier = 1;
void CPed::BuildPedLists() {}
void CPed::SortPeds(CPed **list, int first, int last) {}
bool CPed::OurPedCanSeeThisOne(CEntity *other, bool shootThroughStuff) { return false; }
bool CPed::CanSeeEntity(CEntity *entity, float halfAngle) { return false; }
uint32_t CPed::ScanForThreats() { return 0; }
bool CPed::CheckForExplosions(CVector2D &pos) { return false; }
CPed *CPed::CheckForGunShots() { return nullptr; }
CPed *CPed::CheckForDeadPeds() { return nullptr; }
void CPed::ScanForDelayedResponseThreats() {}
void CPed::CheckThreatValidity() {}
void CPed::ScanForInterestingStuff() {}
void CPed::LookForSexyPeds() {}
void CPed::LookForSexyCars() {}
bool CPed::LookForInterestingNodes() { return false; }
bool CPed::WillChat(CPed *other) { return false; }
void CPed::SetChat(CEntity *other, uint32_t ms) {}

// --- Walking, turning, swimming
void CPed::SetMoveAnim() {}
void CPed::StopNonPartialAnims() {}
void CPed::RestartNonPartialAnims() {}
bool CPed::CanWeRunAndFireWithWeapon() { return false; }
void CPed::CalculateNewVelocity() {}
void CPed::CalculateNewOrientation() {}
void CPed::UpdatePosition() {}
bool CPed::CanStrafeOrMouseControl() { return false; }
float CPed::WorkOutHeadingForMovingFirstPerson(float heading) { return heading; }
void CPed::ProcessBuoyancy() {}

// --- Ground and walls
int CPed::ProcessEntityCollision(CEntity *entity, CColPoint *colPoints) {
    return CPhysical::ProcessEntityCollision(entity, colPoints);
}

// --- Weapons that he carries
int CPed::GetWeaponSlot(eWeaponType type) { return -1; }
int CPed::GiveWeapon(eWeaponType type, uint32_t ammo, bool) { return -1; }
void CPed::ClearWeapons() {}
void CPed::GiveDelayedWeapon(eWeaponType type, uint32_t ammo) {}
void CPed::RequestDelayedWeapon() {}
void CPed::SetCurrentWeapon(int slot) {}
void CPed::SetCurrentWeapon(eWeaponType type) {}
void CPed::GrantAmmo(eWeaponType type, uint32_t ammo) {}
void CPed::SetAmmo(eWeaponType type, uint32_t ammo) {}
void CPed::AddWeaponModel(int id) {}
void CPed::RemoveWeaponModel(int id) {}
void CPed::SetAttackTimer(uint32_t ms) {}
void CPed::SetShootTimer(uint32_t ms) {}

// --- Drawing
void CPed::PreRender() { CPhysical::PreRender(); }
void CPed::Render() { CPhysical::Render(); }
void CPed::Undress(const char *modelName) {}
void CPed::Dress() {}

// --- Speech
void CPed::Say(uint16_t comment) {}
void CPed::Say(uint16_t comment, int32_t delayMs) {}
void CPed::ServiceTalking() {}
bool CPed::ServiceTalkingWhenDead() { return false; }

// --- Saved games and debug texts
void CPed::Save(uint8_t *&cursor) {}
void CPed::Load(uint8_t *&cursor) {}
void CPed::SwitchDebugDisplay() {}
int CPed::GetDebugDisplay() { return 0; }
void CPed::DebugRenderOnePedText() {}
