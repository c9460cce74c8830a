// Bodies that are still to come: each answers as if nothing had happened. Whoever writes one takes it out of here.

#include "peds/body/Ped.h"
#include "peds/population/PedPlacement.h"
#include "peds/population/PedRoute.h"

// --- Looking and aiming
void CPed::SetLookFlag(CEntity *target, bool keepTrying, bool force) {}
void CPed::SetLookFlag(float direction, bool keepTrying, bool force) {}
void CPed::ClearLookFlag() {}
void CPed::ClearLook() {}
void CPed::SetLookTimer(int ms) {}
void CPed::MoveHeadToLook() {}
void CPed::RestoreHeadPosition() {}
bool CPed::CanUseTorsoWhenLooking() { return false; }
void CPed::SetAimFlag(float direction) {}
void CPed::SetAimFlag(CEntity *target) {}
void CPed::ClearAimFlag() {}
void CPed::AimGun() {}
void CPed::RestoreGunPosition() {}

// --- Waits
void CPed::SetWaitState(eWaitState state, const int32_t *ms) {}
void CPed::Wait() {}
void CPed::ClearWaitState() {}
void CPed::RestoreHeadingRate() {}
void CPed::FinishedWaitCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::RestoreHeadingRateCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::DeleteSunbatheIdleAnimCB(CAnimBlendAssociation *association, void *ped) {}

// --- Falling, getting up, jumping, dying
void CPed::SetDie(AnimationId anim, float delta, float speed) {}
void CPed::SetDead() {}
void CPed::Die() {}
void CPed::SetFall(int extraMs, AnimationId anim, bool evenIfNotInControl) {}
void CPed::Fall() {}
void CPed::ClearFall() {}
void CPed::SetGetUp() {}
bool CPed::CanPedJumpThis(CEntity *obstacle, CVector *normal) { return false; }
void CPed::SetJump() {}
void CPed::SetInTheAir() {}
void CPed::InTheAir() {}
void CPed::SetLanding() {}
void CPed::FinishDieAnimCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::PedGetupCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::PedSetPreviousStateCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::PedLandCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::PedStaggerCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::FinishLaunchCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::FinishHitHeadCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::FinishJumpCB(CAnimBlendAssociation *association, void *ped) {}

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
void CPed::PlayFootSteps() {}

// --- Wounds
bool CPed::InflictDamage(CEntity *culprit, eWeaponType weapon, float damage, ePedPieceTypes piece, uint8_t direction) {
    return false;
}
void CPed::ApplyHeadShot(eWeaponType weapon, CVector position, bool evenThePlayer) {}
void CPed::RemoveBodyPart(int node, int8_t direction) {}
bool CPed::IsPedHeadAbovePos(float offset) { return false; }
void CPed::DeadPedMakesTyresBloody() {}
void CPed::CreateDeadPedMoney() {}
void CPed::CreateDeadPedWeaponPickups() {}
void CPed::CreateDeadPedPickupCoors(float &x, float &y, float &z) {
    x = GetPosition().x;
    y = GetPosition().y;
    z = GetPosition().z;
}

// --- CPedIK
LimbMovementInfo CPedIK::ms_torsoInfo;
LimbMovementInfo CPedIK::ms_headInfo;
LimbMovementInfo CPedIK::ms_headRestoreInfo;
LimbMovementInfo CPedIK::ms_upperArmInfo;
LimbMovementInfo CPedIK::ms_lowerArmInfo;
void CPedIK::GetComponentPosition(CVector &pos, int node) { pos = m_ped->GetPosition(); }
bool CPedIK::LookInDirection(float heading, float pitch) { return false; }
bool CPedIK::LookAtPosition(const CVector &pos) { return false; }
bool CPedIK::RestoreLookAt() { return false; }
bool CPedIK::PointGunInDirection(float heading, float pitch) { return false; }
bool CPedIK::PointGunInDirectionUsingArm(float heading, float pitch) { return false; }
bool CPedIK::PointGunAtPosition(const CVector &pos) { return false; }
bool CPedIK::RestoreGunPosn() { return false; }
int CPedIK::MoveLimb(LimbOrientation &limb, float yaw, float pitch, LimbMovementInfo &info) { return 0; }
void CPedIK::RotateTorso(AnimBlendFrameData *frame, LimbOrientation *limb, bool changeRoll) {}

// --- CPedPlacement
bool CPedPlacement::FindZCoorForPed(CVector *pos) { return false; }
CEntity *CPedPlacement::IsPositionClearOfCars(const CVector *pos) { return nullptr; }
bool CPedPlacement::IsPositionClearForPed(const CVector &pos, float radius, int maxCount, CEntity **found) {
    return true;
}

// --- CRouteNode
CRouteNode gaRoutes[NUM_ROUTE_POINTS];
void CRouteNode::Initialise() {}
void CRouteNode::AddRoutePoint(int16_t route, CVector pos) {}
void CRouteNode::RemoveRoute(int16_t route) {}
int16_t CRouteNode::GetRouteStart(int16_t route) { return -1; }
int16_t CRouteNode::GetRouteThisPointIsOn(int16_t point) { return 0; }
CVector CRouteNode::GetPointPosition(int16_t point) { return CVector(0.0f, 0.0f, 0.0f); }
