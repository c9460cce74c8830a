#pragma once

#include "formats/Textures.h"

namespace democity {

// Dictionary "hud": the radar's ring and signs, sights, a fist.
std::vector<Texture> MakeHudTextures();

} // namespace democity
