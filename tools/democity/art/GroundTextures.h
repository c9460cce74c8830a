#pragma once

#include "formats/Textures.h"

namespace democity {

// Dictionary "street": carriageway with its markings, open asphalt, pavement.
std::vector<Texture> MakeStreetTextures();

// Dictionary "ground": everything else that lies underfoot.
std::vector<Texture> MakeGroundTextures();

} // namespace democity
