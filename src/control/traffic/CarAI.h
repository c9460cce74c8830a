#pragma once

#include "control/steering/AutoPilot.h"

class CVector;
class CVehicle;
class CWanted;

// What a vehicle without a player wants: it changes the mission of the autopilot.
class CCarAI {
public:
    static void UpdateCarAI(CVehicle *vehicle); // once a frame
    static void CarHasReasonToStop(CVehicle *vehicle);
    static void BackToCruisingIfNoWantedLevel(CVehicle *vehicle);
    static void MakeWayForCarWithSiren(CVehicle *vehicle);

    // --- Orders. The first two answer the distance to the target.
    static float GetCarToGoToCoors(CVehicle *vehicle, const CVector *target);
    static float GetCarToParkAtCoors(CVehicle *vehicle, const CVector *target);
    static void FindWayTo(CVehicle *vehicle, const CVector &place); // by the streets, or straight on when it is close
    static void TellCarToRamOtherCar(CVehicle *vehicle, CVehicle *target);
    static void TellCarToBlockOtherCar(CVehicle *vehicle, CVehicle *target);
    static void TellOccupantsToLeaveCar(CVehicle *vehicle);
    static void TellOccupantsToFleeCar(CVehicle *vehicle);

    // --- Crews; each vehicle gets one
    static void AddPoliceCarOccupants(CVehicle *vehicle);
    static void AddAmbulanceOccupants(CVehicle *vehicle);
    static void AddFiretruckOccupants(CVehicle *vehicle);

    // --- Where a mission changes between its far and its close form, m
    static float FindSwitchDistanceClose(const CVehicle *vehicle);
    static float FindSwitchDistanceFarNormalVehicle(const CVehicle *vehicle);
    static float FindSwitchDistanceFar(const CVehicle *vehicle);

    // --- How the police behave at the player's wanted level
    static const CWanted &GetWanted(); // his, or nobody's
    static int FindPoliceCarSpeedForWantedLevel(const CVehicle *vehicle);
    static eCarMission FindPoliceCarMissionForWantedLevel();
    static eCarMission FindPoliceBoatMissionForWantedLevel();
    static void MellowOutChaseSpeed(CVehicle *vehicle);
    static void MellowOutChaseSpeedBoat(CVehicle *vehicle);
};
