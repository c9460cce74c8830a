#pragma once

#include "city/MapWriter.h"
#include "city/Town.h"
#include "formats/Textures.h"

namespace democity {

// The city as a map of paper, cut into 64 dictionaries: "radar00" to "radar63", 500 m each.
void WriteRadarMap(const Town &town, MapWriter &map);

// The same for the menus: nine pieces.
std::vector<Texture> MakeMenuMap(const Town &town);

} // namespace democity
