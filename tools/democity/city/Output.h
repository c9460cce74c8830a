#pragma once

#include "city/MapWriter.h"
#include "city/Town.h"

namespace democity {

// Turns the finished pieces into models and places them.
void WriteTown(const Town &town, MapWriter &map, DataFolder &data);

} // namespace democity
