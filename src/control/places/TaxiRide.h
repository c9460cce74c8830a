#pragma once

#include "control/places/Restart.h"

#include <cstdint>

class CPlayerPed;
class CVehicle;

// A cab that scripts send to the player, so that he need not cross the city again after a mission went wrong. It waits
// at the kerb; once he sits in the back the picture fades, and he gets out where the work is. One at a time.
class CTaxiRide {
public:
    // An order given while he lies dead or is under arrest stands until he is back. Headings are degrees.
    static void Order(const CRestart::Point &kerb, const CRestart::Point &destination);
    static void Cancel();
    static void SendAway(); // the cab that is there; an order without one stays
    static void Process();  // once a frame while he plays

    static bool IsItsCab(const CVehicle *vehicle) { return vehicle && vehicle == ms_cab; }
    static bool IsUnderWay() { return ms_state == RIDE_UNDER_WAY; }
    static int32_t GetFare(); // by distance

private:
    enum eState : uint8_t { RIDE_NONE, RIDE_ORDERED, RIDE_WAITS, RIDE_UNDER_WAY, RIDE_ARRIVED };

    static void Come(const CPlayerPed &player);
    static void Leave(CPlayerPed &player);
    static void Arrive(CPlayerPed &player);

    static inline eState ms_state = RIDE_NONE;
    static inline CVehicle *ms_cab = nullptr; // registered
    static inline CRestart::Point ms_kerb, ms_destination;
    static inline uint32_t ms_arrivalTime = 0; // ms
};
