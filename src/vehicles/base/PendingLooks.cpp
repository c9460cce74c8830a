// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "vehicles/cars/Automobile.h"

void CVehicle::ProcessCarAlarm() {}
void CVehicle::DoSunGlare() {}

void CAutomobile::PreRender() { PoseParts(); }
bool CAutomobile::AddWheelDirtAndWater(CColPoint *, unsigned int) { return false; }
void CAutomobile::AddDamagedVehicleParticles() {}
