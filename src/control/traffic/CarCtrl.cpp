#include "control/traffic/CarCtrl.h"

#include "core/debug/Debug.h"
#include "core/math/General.h"
#include "modelinfo/ModelIndices.h"

#include <algorithm>
#include <array>

int32_t CCarCtrl::CarArrays[NUM_VEHICLE_CLASSES][MAX_CAR_MODELS_IN_ARRAY];
int32_t CCarCtrl::TotalNumOfCarsOfRating[NUM_VEHICLE_CLASSES];
int32_t CCarCtrl::LoadedCarsArray[NUM_VEHICLE_CLASSES][MAX_CAR_MODELS_IN_ARRAY];
int32_t CCarCtrl::CarFreqArrays[NUM_VEHICLE_CLASSES][MAX_CAR_MODELS_IN_ARRAY];
int32_t CCarCtrl::NumOfLoadedCarsOfRating[NUM_VEHICLE_CLASSES];
int32_t CCarCtrl::NumRequestsOfCarRating[NUM_VEHICLE_CLASSES];
int32_t CCarCtrl::TarvoYarbCycle;

static bool IsTraffic(int vehicleClass) { return vehicleClass >= 0 && vehicleClass < NUM_VEHICLE_CLASSES; }

void CCarCtrl::ClearCarArrays() {
    std::fill_n(LoadedCarsArray[0], NUM_VEHICLE_CLASSES * MAX_CAR_MODELS_IN_ARRAY, -1);
    std::fill(std::begin(TotalNumOfCarsOfRating), std::end(TotalNumOfCarsOfRating), 0);
    std::fill(std::begin(NumOfLoadedCarsOfRating), std::end(NumOfLoadedCarsOfRating), 0);
    std::fill(std::begin(NumRequestsOfCarRating), std::end(NumRequestsOfCarRating), 0);
}

void CCarCtrl::Init() {
    ReInit();
    bCarsGeneratedAroundCamera = false;
    ClearCarArrays();
}

void CCarCtrl::ReInit() {
    NumRandomCars = NumLawEnforcerCars = NumMissionCars = NumParkedCars = NumPermanentCars = 0;
    NumAmbulancesOnDuty = NumFiretrucksOnDuty = 0;
    LastTimeLawEnforcerCreated = LastTimeAmbulanceCreated = LastTimeFireTruckCreated = LastTimeTarvoYarbGenerated = 0;
    TarvoYarbCycle = 0;
    TurnOfTries = 0;
    CountDownToCarsAtStart = 2;
    CarDensityMultiplier = 1.0f;
    ClearInterestingVehicleList();
    std::fill(std::begin(NumRequestsOfCarRating), std::end(NumRequestsOfCarRating), 0);
}

void CCarCtrl::AddToCarArray(int model, int vehicleClass) {
    if(!IsTraffic(vehicleClass))
        return;
    int32_t &total = TotalNumOfCarsOfRating[vehicleClass];
    int32_t *const cars = CarArrays[vehicleClass];
    if(std::find(cars, cars + total, model) != cars + total)
        return; // it was defined once more
    if(kx7_check(total < MAX_CAR_MODELS_IN_ARRAY, "TotalNumOfCarsOfRating[vehclass] < MAX_CAR_MODELS_IN_ARRAY",
                 __FILE__, __LINE__, __func__))
        cars[total++] = model;
}

int CCarCtrl::ChooseCarModelToLoad(int vehicleClass) {
    if(!IsTraffic(vehicleClass) || TotalNumOfCarsOfRating[vehicleClass] == 0)
        return -1;
    return CarArrays[vehicleClass][CGeneral::GetRandomNumberInRange(0, TotalNumOfCarsOfRating[vehicleClass])];
}

void CCarCtrl::AddToLoadedVehicleArray(int model, int vehicleClass, int frequency) {
    if(!IsTraffic(vehicleClass) ||
       !kx7_check(model >= MODEL_FIRST_VEHICLE, "mi >= 130", __FILE__, __LINE__, __func__) ||
       !KX7_CHECK(NumOfLoadedCarsOfRating[vehicleClass] < MAX_CAR_MODELS_IN_ARRAY))
        return;
    const int i = NumOfLoadedCarsOfRating[vehicleClass]++;
    int32_t *frequencies = CarFreqArrays[vehicleClass];
    LoadedCarsArray[vehicleClass][i] = model;
    frequencies[i] = (i == 0 ? 0 : frequencies[i - 1]) + frequency;
}

void CCarCtrl::RemoveFromLoadedVehicleArray(int model, int vehicleClass) {
    if(!IsTraffic(vehicleClass))
        return;
    int32_t *models = LoadedCarsArray[vehicleClass];
    int32_t *frequencies = CarFreqArrays[vehicleClass];
    int32_t &numLoaded = NumOfLoadedCarsOfRating[vehicleClass];
    const int i = static_cast<int>(std::find(models, models + numLoaded, model) - models);
    if(!kx7_check(i < numLoaded, "LoadedCarsArray[rating][index] == mi", __FILE__, __LINE__, __func__))
        return;
    const int frequency = frequencies[i] - (i == 0 ? 0 : frequencies[i - 1]);
    numLoaded--;
    for(int later = i; later < numLoaded; later++) {
        models[later] = models[later + 1];
        frequencies[later] = frequencies[later + 1] - frequency;
    }
    models[numLoaded] = -1;
}
