#pragma once

#include <cstdint>

class CEntity;
class CLaneWay;
class CVehicle;

// How cars of the traffic slow down, and how fast they are: m/s and m/s².
const float BRAKING = 3.0f; // nobody inside spills his coffee
float GetSpeed(const CVehicle &vehicle);
float GetForwardSpeed(const CVehicle &vehicle);         // below 0 while it backs
float GetSpeedBefore(float distance, float speedThere); // from which one comes down to another one in so many metres
uint32_t GetTimeStood(const CVehicle &vehicle);         // ms

// Nobody waits until it goes on.
bool IsObstacle(const CVehicle &vehicle);
// The player, who stands. He may go on at any moment: at first one waits behind him, and then goes round.
bool IsIdler(const CVehicle &vehicle);
bool IsHeldUpByIdler(const CVehicle &vehicle, const CVehicle &other); // for long enough
CVehicle *FindBlocker(const CVehicle &vehicle);                       // for which it has to stand; null for none
bool FollowsMe(const CVehicle &vehicle, const CVehicle &other);
bool IsAtJunction(const CVehicle &vehicle, const CEntity &obstacle); // in the middle of one that the vehicle crosses

// Metres from the middle of the vehicle to where its way first leads into the other one; below 0: it does not.
float FindContact(const CVehicle &vehicle, const CLaneWay &way, const CVehicle &other);
const float OTHER_ROAD = 5.0f; // m above or below

// Of two who wait for each other one begins, slowly.
const uint32_t DEADLOCK = 3000; // ms that both have stood
const float CREEP = 1.5f;       // m/s
