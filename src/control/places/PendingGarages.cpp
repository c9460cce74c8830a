// Bodies that are still to come. Whoever writes one takes it out of here.

#include "control/places/Garages.h"

int16_t CGarages::AddOne(float, float, float, float, float, float, float, float, uint8_t, int32_t) { return -1; }
void CGarages::SetTargetCarForMissonGarage(int16_t, CVehicle *) {}
bool CGarages::HasCarBeenDroppedOffYet(int16_t) { return false; }
void CGarages::TriggerMessage(const char *, int32_t, uint16_t, int32_t) {}
bool CGarages::IsPointWithinHideOutGarage(const CVector &) { return false; }
void CGarages::CloseHideOutGaragesBeforeSave() {}
void CGarages::PlayerArrestedOrDied() {}
