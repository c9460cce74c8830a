#include "vehicles/places/MakeVehicle.h"

#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "vehicles/bikes/Bike.h"
#include "vehicles/cars/Automobile.h"
#include "vehicles/water/Boat.h"

CVehicle *MakeVehicle(int model, eVehicleCreator creator) {
    const CBaseModelInfo *info = CModelInfo::IsVehicleModel(model) ? CModelInfo::GetModelInfo(model) : nullptr;
    if(!info || !info->GetColModel()) // the streaming has left it out
        return nullptr;
    if(CModelInfo::IsPlaneModel(model)) // these have no wheels, and only follow their routes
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
