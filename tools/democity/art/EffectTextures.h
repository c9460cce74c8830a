#pragma once

#include "formats/Textures.h"

// Textures that the program itself asks for by name, not a model.
namespace democity {

// Dictionary "particle": water, coronas, shadows on the ground, sprites of smoke, fire, rain and sparks.
std::vector<Texture> MakeParticleTextures();

// Dictionary "generic": shared by small things everywhere, and by parts that fall off cars.
std::vector<Texture> MakeGenericTextures();

} // namespace democity
