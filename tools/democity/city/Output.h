#pragma once

#include "city/MapWriter.h"
#include "city/Town.h"

namespace democity {

// Turns the finished pieces into models and places them.
void WriteTown(const Town &town, const LampLight &lampLight, MapWriter &map, DataFolder &data);

} // namespace democity
