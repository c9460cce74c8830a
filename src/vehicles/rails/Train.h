// vehicles/rails: trains.
#pragma once

#include "vehicles/base/Door.h"
#include "vehicles/base/Vehicle.h"

// There are no trains in this city. Replays and doors know the kind all the same.
class CTrain : public CVehicle {
public:
    CTrainDoor m_doors[2];

    explicit CTrain(eVehicleCreator createdBy) : CVehicle(createdBy) { m_vehType = VEHICLE_TYPE_TRAIN; }
};
