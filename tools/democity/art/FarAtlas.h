#pragma once

#include "base/Vector.h"
#include "formats/Textures.h"

// One texture for everything far away: a cell for each kind of ground, roof and wall.
namespace democity {

enum FarColour {
    FAR_STREET,
    FAR_COBBLE,
    FAR_CONCRETE,
    FAR_SETTS,
    FAR_SLABS,
    FAR_SAND,
    FAR_SOIL,
    FAR_FOREST,
    FAR_GRASS,
    FAR_ROCK,
    NUM_FAR_COLOURS
};

} // namespace democity
