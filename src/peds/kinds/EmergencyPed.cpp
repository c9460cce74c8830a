#include "peds/kinds/EmergencyPed.h"

CEmergencyPed::CEmergencyPed(ePedType type) : CPed(type) {
    const int MEDIC = 5, FIREMAN = 6; // models
    SetModelIndex(type == PEDTYPE_FIREMAN ? FIREMAN : MEDIC);
}
