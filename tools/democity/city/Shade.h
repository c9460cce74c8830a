#pragma once

#include "city/Town.h"
#include "formats/Textures.h"

namespace democity {

// Soft dark patches below trees, benches, tables and stalls, so that they stand on the ground.
void ShadeUnderThings(Town &town);
Texture MakeSoftShade(); // for dictionary "shade"

} // namespace democity
