#pragma once

#include "core/math/Vector.h"

#include <cstdint>

class CVehicle;

const int MAX_UPSIDEDOWN_CAR_CHECKS = 6;
const int MAX_STUCK_CAR_CHECKS = 16;

// Cars that a mission watches, by handle: how long each has been lying on its roof. Further ones than there are places
// are not watched.
class CUpsideDownCarCheck {
public:
    void Init() { *this = CUpsideDownCarCheck(); }
    void AddCarToCheck(int32_t handle);
    void RemoveCarFromCheck(int32_t handle);
    void UpdateTimers(uint32_t ms); // once a frame

    static bool IsCarUpsideDown(const CVehicle *vehicle); // and lies still
    static bool IsCarUpsideDown(int32_t handle);
    bool HasCarBeenUpsideDownForAWhile(int32_t handle) const;
    bool AreAnyCarsUpsideDown() const;

private:
    struct Car {
        int32_t handle = -1;
        uint32_t time = 0; // ms on its roof
    } m_sCars[MAX_UPSIDEDOWN_CAR_CHECKS];
};

struct stuck_car_data {
    int32_t handle = -1;
    CVector position = { -5000.0f, -5000.0f, -5000.0f };
    uint32_t lastCheck = 0; // ms
    float radius = 0.0f;
    uint32_t interval = 0;
    bool isStuck = false;

    void Reset() { *this = stuck_car_data(); }
};

// The same for cars that do not get on: one is stuck when it came no further than `radius` in `interval` ms.
class CStuckCarCheck {
public:
    void Init() { *this = CStuckCarCheck(); }
    void AddCarToCheck(int32_t handle, float radius, uint32_t interval);
    void RemoveCarFromCheck(int32_t handle);
    void Process(); // once a frame
    bool HasCarBeenStuckForAWhile(int32_t handle) const;

private:
    stuck_car_data m_sCars[MAX_STUCK_CAR_CHECKS];
};
