#pragma once

#include "formats/DataFolder.h"
#include "people/Body.h"

namespace democity {

void AddOutfits(DataFolder &data, const Look &player);

} // namespace democity
