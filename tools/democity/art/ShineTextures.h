#pragma once

#include "formats/Textures.h"

namespace democity {

// Dictionary "neo": what makes things shine. "<texture>_gloss" says how much of the sky a road shows in each place;
// the mask cuts a round picture of the sky out of a square one.
std::vector<Texture> MakeShineTextures();

} // namespace democity
