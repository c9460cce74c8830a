#pragma once

#include "formats/Textures.h"

namespace democity {

// Dictionary "street": carriageway with its markings, open asphalt, pavement.
std::vector<Texture> MakeStreetTextures();

// Dictionary "ground": everything else that lies underfoot.
std::vector<Texture> MakeGroundTextures();

// "depths" in it shows what goes on under water, from the waterline down to where no light comes any more: one band
// below the other, side by side with itself.
enum DeepBand { DEEP_WALL, DEEP_SAND, DEEP_ROCK, NUM_DEEP_BANDS };
float DeepV(DeepBand band, float depth); // 0 at the waterline, 1 at the floor

} // namespace democity
