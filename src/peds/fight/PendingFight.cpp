// Bodies that are still to come: each answers as if nothing had happened. Whoever writes one takes it out of here.

#include "peds/body/Ped.h"
#include "peds/fight/FightMoves.h"

// --- Fists and clubs
FightMove tFightMoves[NUM_FIGHT_MOVES];
void CPed::LoadFightData() {}
void CPed::StartFightAttack(uint8_t buttonPressure) {}
int CPed::ChooseAttackPlayer(uint8_t, bool armed) { return 0; }
int CPed::ChooseAttackAI(uint8_t kind, bool armed) { return 0; }
void CPed::Fight() {}
bool CPed::FightStrike(CVector &point, bool armed) { return false; }
void CPed::FightHitPed(CPed *victim, CVector &point, CVector &direction, int16_t piece) {}
void CPed::StartFightDefend(uint8_t direction, uint8_t hitLevel, uint8_t damage) {}
void CPed::EndFight(uint8_t endKind) {}
void CPed::PlayHitSound(CPed *victim) {}
void CPed::TransformToNode(CVector &point, int node) {}
void CPed::FinishFightMoveCB(CAnimBlendAssociation *association, void *ped) {}

// --- Using a weapon
void CPed::SetAttack(CEntity *target) {}
void CPed::Attack() {}
void CPed::ClearAttack() {}
void CPed::ClearAttackByRemovingAnim() {}
void CPed::SetPointGunAt(CEntity *target) {}
void CPed::PointGunAt() {}
void CPed::ClearPointGunAt() {}
int CPed::CheckForPointBlankPeds(CPed *target) { return 0; }
void CPed::RemoveWeaponAnims(int, float blendDelta) {}
void CPed::FinishedAttackCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::FinishedReloadCB(CAnimBlendAssociation *association, void *ped) {}

// --- Hit by cars, curious about events
void CPed::KillPedWithCar(CVehicle *vehicle, float impulse) {}
void CPed::SetInvestigateEvent(eEventType event, CVector2D position, float radius, uint16_t ms, float heading) {}
void CPed::InvestigateEvent() {}
void CPed::ClearInvestigateEvent() {}
