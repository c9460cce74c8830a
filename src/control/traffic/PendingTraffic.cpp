// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "control/traffic/TrafficBirth.h"
#include "modelinfo/ModelInfo.h"

// Boats do not drive by themselves yet: CBoat::ProcessControl().
bool CarBirth::IsBuilt(int model) { return CModelInfo::IsCarModel(model) || CModelInfo::IsBikeModel(model); }
