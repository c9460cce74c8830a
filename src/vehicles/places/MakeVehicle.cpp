#include "vehicles/places/MakeVehicle.h"

#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "vehicles/bikes/Bike.h"
#include "vehicles/cars/Automobile.h"
#include "vehicles/water/Boat.h"

// On paths of their own, where nobody steers them; they have no wheels.
static bool FliesByClock(int model) { return model == MODEL_POLICE_HELI || CModelInfo::IsPlaneModel(model); }

CVehicle *MakeVehicle(int model, eVehicleCreator creator) {
    const CBaseModelInfo *info = CModelInfo::IsVehicleModel(model) ? CModelInfo::GetModelInfo(model) : nullptr;
    if(!info || FliesByClock(model) || !info->GetColModel()) // the streaming has left it out
        return nullptr;
    if(CModelInfo::IsBoatModel(model))
        return new CBoat(model, creator);
    if(CModelInfo::IsBikeModel(model))
        return new CBike(model, creator);
    return new CAutomobile(model, creator); // helicopters that one flies are cars too
}

CVehicle *MakeParkedVehicle(int model, eVehicleCreator creator) {
    CVehicle *vehicle = MakeVehicle(model, creator);
    if(CBike *bike = As<CBike>(vehicle))
        bike->bOnStand = true;
    return vehicle;
}
