// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "control/traffic/AutoPilot.h"
#include "control/traffic/CarCtrl.h"

void CAutoPilot::ModifySpeed(float speed) { m_fRailSpeed = speed; }

// --- New ones
void CCarCtrl::GenerateRandomCars() {}
void CCarCtrl::GenerateOneRandomCar() {}
void CCarCtrl::GenerateEmergencyServicesCar() {}
bool CCarCtrl::GenerateOneEmergencyServicesCar(int, CVector) { return false; }
int CCarCtrl::ChooseModel(const CZoneInfo *, int *) { return -1; }
int CCarCtrl::ChooseCarRating(const CZoneInfo *) { return VEHICLE_CLASS_NORMAL; }
int CCarCtrl::ChooseBoatRating(const CZoneInfo *) { return VEHICLE_CLASS_LEISUREBOAT; }
int CCarCtrl::ChooseCarModel(int) { return -1; }
int CCarCtrl::ChooseBoatModel(int) { return -1; }
int CCarCtrl::ChooseGangCarModel(int) { return -1; }
int CCarCtrl::ChoosePoliceCarModel() { return -1; }
bool CCarCtrl::BoatWithTallMast(int) { return false; }
int CCarCtrl::CountCarsOfType(int) { return 0; }

// --- Old ones
void CCarCtrl::RemoveDistantCars() {}
void CCarCtrl::PossiblyRemoveVehicle(CVehicle *) {}
void CCarCtrl::RemoveCarsIfThePoolGetsFull() {}

// --- On rails
void CCarCtrl::UpdateCarOnRails(CVehicle *) {}
void CCarCtrl::SlowCarOnRailsDownForTrafficAndLights(CVehicle *) {}
void CCarCtrl::DragCarToPoint(CVehicle *, const CVector *) {}

// --- The way through the network
void CCarCtrl::PickNextNodeAccordingStrategy(CVehicle *) {}
void CCarCtrl::PickNextNodeRandomly(CVehicle *) {}
void CCarCtrl::PickNextNodeToChaseCar(CVehicle *, float, float, float, CVehicle *) {}
void CCarCtrl::PickNextNodeToFollowPath(CVehicle *) {}
uint8_t CCarCtrl::FindPathDirection(int32_t, int32_t, int32_t) { return DIRECTION_STRAIGHT; }
void CCarCtrl::JoinCarWithRoadSystem(CVehicle *) {}
bool CCarCtrl::JoinCarWithRoadSystemGotoCoors(CVehicle *, CVector, bool) { return true; }
void CCarCtrl::FindLinksToGoWithTheseNodes(CVehicle *) {}

// --- Speeds
float CCarCtrl::FindMaximumSpeedForThisCarInTraffic(CVehicle *) { return 0.0f; }
void CCarCtrl::SlowCarDownForOtherCar(CEntity *, CVehicle *, float *, float) {}
void CCarCtrl::SlowCarDownForPedsSectorList(CPtrList &, CVehicle *, float, float, float, float, float *, float) {}
float CCarCtrl::FindSpeedMultiplier(float, float, float, float) { return 1.0f; }
float CCarCtrl::FindSpeedMultiplierWithSpeedFromNodes(int8_t) { return 1.0f; }

// --- Steering
void CCarCtrl::SteerAICarWithPhysics(CVehicle *) {}
void CCarCtrl::SteerAICarWithPhysics_OnlyMission(CVehicle *, float *, float *, float *, bool *) {}
void CCarCtrl::SteerAICarWithPhysicsFollowPath(CVehicle *, float *, float *, float *, bool *) {}
void CCarCtrl::SteerAICarWithPhysicsHeadingForTarget(CVehicle *, CPhysical *, float, float, float *, float *, float *,
                                                     bool *) {}
void CCarCtrl::SteerAICarWithPhysicsTryingToBlockTarget(CVehicle *, float, float, float, float, float *, float *,
                                                        float *, bool *) {}
void CCarCtrl::SteerAICarWithPhysicsTryingToBlockTarget_Stop(CVehicle *, float, float, float, float, float *, float *,
                                                             float *, bool *) {}
void CCarCtrl::SteerAICarBlockingPlayerForwardAndBack(CVehicle *, float *, float *, float *, bool *) {}
void CCarCtrl::SteerAIBoatWithPhysicsHeadingForTarget(CVehicle *, float, float, float *, float *, float *) {}
void CCarCtrl::SteerAIBoatWithPhysicsAttackingPlayer(CVehicle *, float *, float *, float *, bool *) {}
void CCarCtrl::SteerAIHeliTowardsTargetCoors(CVehicle *) {}
void CCarCtrl::SteerAIPlaneTowardsTargetCoors(CVehicle *) {}
float CCarCtrl::FindMaxSteerAngle(const CVehicle *) { return 0.5f; }
