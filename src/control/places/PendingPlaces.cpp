// Bodies that are still to come. Whoever writes one takes it out of here.

#include "control/places/Garages.h"

bool CGarages::IsPointWithinAnyGarage(const CVector &) { return false; }
bool CGarages::IsPointInAGarageCameraZone(const CVector &) { return false; }
bool CGarages::CameraShouldBeOutside() { return false; }
bool CGarages::FindCameraPoint(const CGarage *, CVector &, float &) { return false; }
