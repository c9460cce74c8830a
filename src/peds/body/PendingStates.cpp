// Bodies that are still to come: each answers as if nothing had happened. Whoever writes one takes it out of here.

#include "peds/body/Ped.h"

// --- Waits
void CPed::SetWaitState(eWaitState state, const int32_t *ms) {}
void CPed::Wait() {}
void CPed::ClearWaitState() {}
void CPed::RestoreHeadingRate() {}
void CPed::FinishedWaitCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::RestoreHeadingRateCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::DeleteSunbatheIdleAnimCB(CAnimBlendAssociation *association, void *ped) {}

// --- Round obstacles, out of the way
void CPed::SetDirectionToWalkAroundObject(CEntity *obstacle) {}
void CPed::SetDirectionToWalkAroundVehicle(CVehicle *vehicle) {}
void CPed::CheckAroundForPossibleCollisions() {}
bool CPed::TurnBody() { return false; }
void CPed::SetEvasiveStep(CPhysical *reason, uint8_t type) {}
void CPed::SetEvasiveDive(CPhysical *reason, uint8_t forced) {}
void CPed::CollideWithPed(CPed *other) {}
bool CPed::PlacePedOnDryLand() { return false; }
void CPed::PedEvadeCB(CAnimBlendAssociation *association, void *ped) {}

// --- Fleeing, seeking, wandering
CVector2D CPed::ms_vec2DFleePosition(0.0f, 0.0f);
void CPed::SetFlee(const CVector2D &from, int ms) {}
void CPed::SetFlee(CEntity *from, int ms) {}
void CPed::Flee() {}
void CPed::ClearFlee() {}
void CPed::SetSeek(CVector pos, float distance) {}
void CPed::SetSeek(CEntity *target, float distance) {}
void CPed::ClearSeek() {}
bool CPed::Seek() { return false; }
CVector *CPed::SeekFollowingPath() { return nullptr; }
void CPed::WanderPath() {}
void CPed::WanderRange() {}
void CPed::Avoid() {}

// --- Small states, feet
void CPed::SetLook(float heading) {}
void CPed::SetLook(CEntity *target) {}
void CPed::Look() {}
void CPed::Idle() {}
void CPed::Pause() {}
void CPed::ClearPause() {}
void CPed::Chat() {}
void CPed::ClearChat() {}
void CPed::SeekCar() {}
void CPed::BuyIceCream() {}
void CPed::AnswerMobile() {}
void CPed::SetLeader(CEntity *leader) {}
bool CPed::UseGroundColModel() { return false; }

// --- What the dead leave behind
void CPed::CreateDeadPedMoney() {}
void CPed::CreateDeadPedWeaponPickups() {}
void CPed::CreateDeadPedPickupCoors(float &x, float &y, float &z) {
    x = GetPosition().x;
    y = GetPosition().y;
    z = GetPosition().z;
}
