// Bodies that are still to come: each answers as if nothing had happened. Whoever writes one takes it out of here.

#include "peds/body/Ped.h"
#include "peds/seats/DoorOffsets.h"

// --- Getting in
void CPed::SetSeekCar(CVehicle *vehicle, uint32_t door) {}
void CPed::SetEnterCar(CVehicle *vehicle, uint32_t door) {}
void CPed::SetEnterCar_AllClear(CVehicle *vehicle, uint32_t door, uint32_t doorFlags) {}
void CPed::SetCarJack(CVehicle *vehicle) {}
void CPed::SetCarJack_AllClear(CVehicle *vehicle, uint32_t door, uint32_t doorFlags) {}
bool CPed::IsRoomToBeCarJacked() { return false; }
void CPed::EnterCar() {}
void CPed::QuitEnteringCar() {}
void CPed::WarpPedIntoCar(CVehicle *vehicle) {}
void CPed::RemoveWeaponWhenEnteringVehicle() {}
void CPed::PedShuffle() {}
void CPed::PedAnimAlignCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::PedAnimDoorOpenCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::PedAnimPullPedOutCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::PedAnimGetInCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::PedAnimDoorCloseCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::PedAnimShuffleCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::PedSetInCarCB(CAnimBlendAssociation *association, void *ped) {}

// --- Getting out, by himself or not
void CPed::SetExitCar(CVehicle *vehicle, uint32_t door) {}
void CPed::ExitCar() {}
void CPed::SetBeingDraggedFromCar(CVehicle *vehicle, uint32_t door, bool quick) {}
void CPed::BeingDraggedFromCar() {}
bool CPed::PositionPedOutOfCollision() { return false; }
bool CPed::PositionAnyPedOutOfCollision() { return false; }
void CPed::ReplaceWeaponWhenExitingVehicle() {}
void CPed::RemoveInCarAnims() {}
void CPed::PedAnimStepOutCarCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::PedSetOutCarCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::PedAnimDoorCloseRollingCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::PedSetDraggedOutCarCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::PedSetQuickDraggedOutCarPositionCB(CAnimBlendAssociation *association, void *ped) {}
void CPed::PedSetDraggedOutCarPositionCB(CAnimBlendAssociation *association, void *ped) {}

// --- Seated, on boats and trains, driving
void CPed::SetPedPositionInCar() {}
void CPed::AddInCarAnims(CVehicle *vehicle, bool isDriver) {}
void CPed::RemoveDrivebyAnims() {}
bool CPed::CanPedDriveOff() { return false; }
void CPed::SetRadioStation() {}
void CPed::SetSeekBoatPosition(CVehicle *boat) {}
void CPed::SeekBoatPosition() {}
void CPed::SetExitBoat(CVehicle *boat) {}
bool CPed::WarpPedToNearEntityOffScreen(CEntity *entity) { return false; }
bool CPed::GetNearestTrainDoor(CVehicle *train, CVector &out) { return false; }
bool CPed::GetNearestTrainPedPosition(CVehicle *train, CVector &out) { return false; }
void CPed::DriveVehicle() {}
bool CPed::IsPedDoingDriveByShooting() { return false; }
void CPed::PedSetInTrainCB(CAnimBlendAssociation *association, void *ped) {}

// --- Doors, and standing right before them
CVector vecPedCarDoorAnimOffset;
CVector vecPedCarDoorLoAnimOffset;
CVector vecPedQuickDraggedOutCarAnimOffset;
CVector vecPedDraggedOutCarAnimOffset;
CVector vecPedVanRearDoorAnimOffset;
CVector vecPedTrainDoorAnimOffset;
CVector vecPedStdBikeJumpRhsAnimOffset;
CVector vecPedScooterBikeJumpRhsAnimOffset;
CVector vecPedCruiserBikeJumpRhsAnimOffset;
CVector vecPedDirtBikeJumpRhsAnimOffset;
CVector vecPedBikeKickAnimOffset;
void CPed::SetAnimOffsetForEnterOrExitVehicle() {}
CVector CPed::GetLocalPositionToOpenCarDoor(CVehicle *vehicle, uint32_t door, float factor) {
    return CVector(0.0f, 0.0f, 0.0f);
}
CVector CPed::GetPositionToOpenCarDoor(CVehicle *vehicle, uint32_t door, float factor) {
    return CVector(0.0f, 0.0f, 0.0f);
}
CVector CPed::GetPositionToOpenCarDoor(CVehicle *vehicle, uint32_t door) { return CVector(0.0f, 0.0f, 0.0f); }
void CPed::GetNearestDoor(CVehicle *vehicle, CVector &out) {}
bool CPed::GetNearestPassengerDoor(CVehicle *vehicle, CVector &out) { return false; }
void CPed::GoToNearestDoor(CVehicle *vehicle) {}
bool CPed::PossiblyFindBetterPosToSeekCar(CVector *target, CVehicle *vehicle) { return false; }
void CPed::LineUpPedWithCar(PedLineUpPhase phase) {}
void CPed::PedSetGetInCarPositionCB(CAnimBlendAssociation *association, void *ped) {}
