#include "vehicles/places/MakeVehicle.h"

#include "modelinfo/ModelInfo.h"
#include "vehicles/bikes/Bike.h"
#include "vehicles/cars/Automobile.h"
#include "vehicles/water/Boat.h"

CVehicle *MakeVehicle(int model, eVehicleCreator creator) {
    if(!CModelInfo::IsVehicleModel(model))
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
