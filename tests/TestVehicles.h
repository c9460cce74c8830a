#pragma once

#include "vehicles/air/Heli.h"
#include "vehicles/air/Plane.h"
#include "vehicles/bikes/Bike.h"
#include "vehicles/cars/Automobile.h"
#include "vehicles/rails/Train.h"
#include "vehicles/water/Boat.h"

// A vehicle that is only a body, for tests of the world around it: neither model nor springs nor engine.
template <class Vehicle>
class CTestVehicle : public Vehicle {
public:
    explicit CTestVehicle(eVehicleCreator createdBy) : Vehicle(createdBy) {}
    void ProcessControl() override { CPhysical::ProcessControl(); }
    int ProcessEntityCollision(CEntity *entity, CColPoint *colPoints) override {
        return CPhysical::ProcessEntityCollision(entity, colPoints);
    }
    void BlowUpCar(CEntity *) override {}
};

using CTestCar = CTestVehicle<CAutomobile>;
