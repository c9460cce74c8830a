#include "vehicles/rails/Train.h"

#include "core/debug/Debug.h"

CTrain::CTrain(int, eVehicleCreator createdBy) : CTrain(createdBy) { KX7_CHECK(0 && "No trains in this game"); }
