// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "vehicles/cars/Automobile.h"

void CAutomobile::HydraulicControl() {}
