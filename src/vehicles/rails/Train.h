// vehicles/rails: trains.
#pragma once

#include "vehicles/base/Door.h"
#include "vehicles/base/Vehicle.h"

// There are no trains in this city. Replays and doors know the kind all the same.
class CTrain : public CVehicle {
public:
    CTrainDoor m_doors[2];

    CTrain(int model, eVehicleCreator createdBy); // reports that there are none

    void SetModelIndex(unsigned int id) override {}
    void ProcessControl() override {}
    void PreRender() override {}
    void Render() override {}
    void AddPassenger(CPed *ped) {}
    void OpenTrainDoor(float ratio) {}

    static void InitTrains() {}
    static void Shutdown() {}
    static void UpdateTrains() {}

protected:
    explicit CTrain(eVehicleCreator createdBy) : CVehicle(createdBy) { m_vehType = VEHICLE_TYPE_TRAIN; }
};
