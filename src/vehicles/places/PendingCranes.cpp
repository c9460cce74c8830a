// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "vehicles/places/Cranes.h"

CCrane CCranes::aCranes[NUM_CRANES];
int32_t CCranes::NumCranes;
uint32_t CCranes::CarsCollectedMilitaryCrane;

void CCrane::Update() {}
bool CCrane::DoesCranePickUpThisCarType(uint32_t) const { return false; }
void CCrane::FindCarInSectorList(CPtrList *) {}
void CCrane::FindParametersForTarget(float, float, float, float *, float *, float *) const {}
bool CCrane::GoTowardsTarget(float, float, float, float) { return true; }
bool CCrane::GoTowardsHeightTarget(float, float) { return true; }
void CCrane::CalcHookCoordinates(float *, float *, float *) const {}
void CCrane::SetHookMatrix() {}
bool CCrane::RotateCarriedCarProperly() { return true; }
void CCranes::InitCranes() {}
void CCranes::AddThisOneCrane(CEntity *) {}
void CCranes::UpdateCranes() {}
void CCranes::ActivateCrane(float, float, float, float, float, float, float, float, bool, bool, float, float) {}
void CCranes::DeActivateCrane(float, float) {}
bool CCranes::IsThisCarPickedUp(float, float, const CVehicle *) { return false; }
bool CCranes::IsThisCarBeingCarriedByAnyCrane(const CVehicle *) { return false; }
bool CCranes::IsThisCarBeingTargettedByAnyCrane(const CVehicle *) { return false; }
void CCranes::RegisterCarForMilitaryCrane(uint32_t) {}
bool CCranes::DoesMilitaryCraneHaveThisOneAlready(uint32_t) { return false; }
bool CCranes::HaveAllCarsBeenCollectedByMilitaryCrane() { return false; }
void CCranes::Save(uint8_t *, uint32_t *size) { *size = 0; }
void CCranes::Load(uint8_t *, uint32_t) {}
