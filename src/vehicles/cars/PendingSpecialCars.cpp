// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "vehicles/cars/Automobile.h"

void CAutomobile::ProcessBuoyancy() {}
void CAutomobile::ScanForCrimes() {}
void CAutomobile::DoDriveByShootings() {}
void CAutomobile::FireTruckControl() {}
void CAutomobile::TankControl() {}
void CAutomobile::BlowUpCarsInPath() {}
void CAutomobile::HydraulicControl() {}
void CAutomobile::DoHoverSuspensionRatios() {}
bool CAutomobile::RcbanditCheckHitWheels() { return false; }
