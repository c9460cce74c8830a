// control/traffic: cars that drive by themselves, and traffic lights.
#pragma once

#include "modelinfo/VehicleModelInfo.h"

#include <cstdint>

const int MAX_CAR_MODELS_IN_ARRAY = 25;

// The traffic.
class CCarCtrl {
public:
    // --- Models by class (eVehicleClass). Vehicles of no class are no part of the traffic and are ignored everywhere.
    static int32_t CarArrays[NUM_VEHICLE_CLASSES][MAX_CAR_MODELS_IN_ARRAY];
    static int32_t TotalNumOfCarsOfRating[NUM_VEHICLE_CLASSES];
    static int32_t LoadedCarsArray[NUM_VEHICLE_CLASSES][MAX_CAR_MODELS_IN_ARRAY]; // -1 behind the last
    static int32_t CarFreqArrays[NUM_VEHICLE_CLASSES][MAX_CAR_MODELS_IN_ARRAY];   // each with those before it added
    static int32_t NumOfLoadedCarsOfRating[NUM_VEHICLE_CLASSES];
    static int32_t NumRequestsOfCarRating[NUM_VEHICLE_CLASSES]; // how often one was wanted since the last was loaded
    static int32_t TarvoYarbCycle;                              // 0 to 3: which crew of the special police comes next

    static inline int32_t MaxNumberOfCarsInUse = 12; // the player's settings move it

    static void ClearCarArrays();
    static void AddToCarArray(int model, int vehicleClass);
    static int ChooseCarModelToLoad(int vehicleClass); // any of the class; -1 when it has none
    static void AddToLoadedVehicleArray(int model, int vehicleClass, int frequency);
    static void RemoveFromLoadedVehicleArray(int model, int vehicleClass);
};
