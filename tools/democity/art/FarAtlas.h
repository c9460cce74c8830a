#pragma once

#include "art/Facades.h"
#include "art/LandmarkTextures.h"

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
    FAR_ROOF_CLAY,
    FAR_ROOF_SLATE,
    FAR_ROOF_DARK,
    FAR_ROOF_FLAT,
    FAR_TRIM,
    NUM_FAR_COLOURS,
    FAR_LIKE_NEAR // the mean colour of its own picture
};

constexpr int FAR_WINDOWS = 4; // bays and rows in the cell of a wall
constexpr int FAR_STOREYS = 3; // rows with windows; the last one is a ground floor with shops

Vec2 FarPoint(FarColour colour); // one colour, the same all over
// The mean colour of a part of any picture, which the far texture holds from then on.
Vec2 FarPoint(const std::string &dictionary, const std::string &texture, CellArea part = { 0, 0, 1, 1 });
CellArea FarWallArea(int sheet, int wall);
CellArea FarRoofArea(const std::string &texture);

// Made by shrinking the real textures, so that nothing changes its colour when the far version takes over.
Texture MakeFarTexture(const std::vector<NamedDictionary> &all);

} // namespace democity
