#include "control/script/CarChecks.h"

#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/pools/Pools.h"
#include "vehicles/base/Vehicle.h"

static const uint32_t A_WHILE = 1000; // ms

// ---------------------------------------------------------------- on their roofs

void CUpsideDownCarCheck::AddCarToCheck(int32_t handle) {
    for(Car &car : m_sCars)
        if(car.handle < 0) {
            car = { handle, 0 };
            return;
        }
}

void CUpsideDownCarCheck::RemoveCarFromCheck(int32_t handle) {
    for(Car &car : m_sCars)
        if(car.handle == handle)
            car = Car();
}

bool CUpsideDownCarCheck::IsCarUpsideDown(const CVehicle *vehicle) {
    if(!KX7_CHECK(vehicle))
        return false;
    return vehicle->GetUp().z <= -0.97f && vehicle->m_vecMoveSpeed.Magnitude() < 0.01f &&
           vehicle->m_vecTurnSpeed.Magnitude() < 0.02f;
}

bool CUpsideDownCarCheck::IsCarUpsideDown(int32_t handle) { return IsCarUpsideDown(CPools::GetVehicle(handle)); }

void CUpsideDownCarCheck::UpdateTimers(uint32_t ms) {
    for(Car &car : m_sCars) {
        const CVehicle *vehicle = CPools::GetVehicle(car.handle);
        if(!vehicle)
            car = Car();
        else
            car.time = IsCarUpsideDown(vehicle) ? car.time + ms : 0;
    }
}

bool CUpsideDownCarCheck::HasCarBeenUpsideDownForAWhile(int32_t handle) const {
    for(const Car &car : m_sCars)
        if(car.handle == handle && car.time > A_WHILE)
            return true;
    return false;
}

bool CUpsideDownCarCheck::AreAnyCarsUpsideDown() const {
    for(const Car &car : m_sCars)
        if(car.handle >= 0 && car.time > A_WHILE)
            return true;
    return false;
}

// ---------------------------------------------------------------- stuck

void CStuckCarCheck::AddCarToCheck(int32_t handle, float radius, uint32_t interval) {
    const CVehicle *vehicle = CPools::GetVehicle(handle);
    if(!vehicle)
        return;
    for(stuck_car_data &car : m_sCars)
        if(car.handle < 0) {
            car = { handle, vehicle->GetPosition(), Now(), radius, interval, false };
            return;
        }
}

void CStuckCarCheck::RemoveCarFromCheck(int32_t handle) {
    for(stuck_car_data &car : m_sCars)
        if(car.handle == handle)
            car.Reset();
}

void CStuckCarCheck::Process() {
    const uint32_t now = Now();
    for(stuck_car_data &car : m_sCars) {
        if(car.handle < 0 || now <= car.lastCheck + car.interval)
            continue;
        const CVehicle *vehicle = CPools::GetVehicle(car.handle);
        if(!vehicle) {
            car.Reset();
            continue;
        }
        car.isStuck = (vehicle->GetPosition() - car.position).Magnitude() < car.radius;
        car.position = vehicle->GetPosition();
        car.lastCheck = now;
    }
}

bool CStuckCarCheck::HasCarBeenStuckForAWhile(int32_t handle) const {
    for(const stuck_car_data &car : m_sCars)
        if(car.handle == handle && handle >= 0)
            return car.isStuck;
    return false;
}
