// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "vehicles/base/Vehicle.h"

void CVehicle::FlyingControl(eFlightModel) {}
bool CVehicle::DoBladeCollision(CVector, CMatrix &, int16_t, float, float) { return false; }
bool CVehicle::BladeColSectorList(CPtrList &, CColModel &, CMatrix &, int16_t, float) { return false; }
void CVehicle::HeliDustGenerate(CEntity *, float, float, int) {}
