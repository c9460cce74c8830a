// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "control/traffic/CarCtrl.h"
#include "control/traffic/TrafficBirth.h"
#include "modelinfo/ModelInfo.h"

// Bikes and boats do not drive by themselves yet.
bool CarBirth::IsBuilt(int model) { return CModelInfo::IsCarModel(model); }

void CCarCtrl::SteerAIBoatWithPhysicsHeadingForTarget(CVehicle *, float, float, float *, float *, float *) {}
void CCarCtrl::SteerAIBoatWithPhysicsAttackingPlayer(CVehicle *, float *, float *, float *, bool *) {}
void CCarCtrl::SteerAIHeliTowardsTargetCoors(CVehicle *) {}
void CCarCtrl::SteerAIPlaneTowardsTargetCoors(CVehicle *) {}
