#pragma once

#include "formats/Textures.h"

namespace democity {

// What the menus show beside their background: the town's sign and a pointer,
std::vector<Texture> MakeMenuSigns();
// the radio's stations, and arrows to scroll with.
std::vector<Texture> MakeMenuIcons();

} // namespace democity
