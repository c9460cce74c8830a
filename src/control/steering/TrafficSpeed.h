#pragma once

#include <cstdint>

class CVehicle;

// How cars of the traffic slow down, and how fast they are: m/s and m/s².
const float BRAKING = 3.0f; // nobody inside spills his coffee
float GetSpeed(const CVehicle &vehicle);
float GetForwardSpeed(const CVehicle &vehicle);         // below 0 while it backs
float GetSpeedBefore(float distance, float speedThere); // from which one comes down to another one in so many metres
uint32_t GetTimeStood(const CVehicle &vehicle);         // ms

// Nobody waits until it goes on.
bool IsObstacle(const CVehicle &vehicle);
CVehicle *FindBlocker(const CVehicle &vehicle); // for which it has to stand; null for none
