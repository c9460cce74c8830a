/*
 * Numbers the cells of the shared prop picture and declares the two functions that depend on those
 * numbers. MakePropTexture paints the picture, and PropArea turns a cell into the texture
 * coordinates that a mesh stores.
 */
#pragma once

#include "art/Mesh.h"
#include "formats/Textures.h"

// One small picture for all the things that stand about: a cell for each paint, wood, cloth and sign.
namespace democity {

// The order is the layout: a cell's number fixes its place in the picture. Moving an entry shifts
// others too, so meshes that already hold coordinates must be built again together with the
// texture.
enum PropCell {
    PROP_GREEN_IRON,
    PROP_BLACK_IRON,
    PROP_GREY_STEEL,
    PROP_PALE_STEEL,
    PROP_RUST,
    PROP_BRASS,
    PROP_RUBBER,
    PROP_CONCRETE,
    PROP_RED,
    PROP_YELLOW,
    PROP_BLUE,
    PROP_WHITE,
    PROP_ORANGE,
    PROP_GREEN,
    PROP_TURQUOISE,
    PROP_BLACK,
    PROP_WOOD,
    PROP_PALE_WOOD,
    PROP_OLD_WOOD,
    PROP_CRATE,
    PROP_STONE,
    PROP_GRANITE,
    PROP_EARTH,
    PROP_SAND,
    PROP_GLASS,
    PROP_LAMP,
    PROP_LENS_RED,
    PROP_LENS_AMBER,
    PROP_LENS_GREEN,
    PROP_LENS_DARK,
    PROP_ROPE,
    PROP_NET,
    PROP_RED_STRIPES,
    PROP_BLUE_STRIPES,
    PROP_CANVAS,
    PROP_BARRIER,
    PROP_HEDGE,
    PROP_FLOWERS,
    PROP_VEGETABLES,
    PROP_FISH,
    PROP_SIGN_BUS,
    PROP_SIGN_PARKING,
    PROP_SIGN_NO_PARKING,
    PROP_SIGN_PHONE,
    PROP_SIGN_POST,
    PROP_SIGN_TRAM,
    PROP_METER,
    PROP_CLOCK,
    PROP_POSTER_A,
    PROP_POSTER_B,
    PROP_POSTER_C,
    PROP_NEWSPAPERS,
    PROP_TOWEL_A,
    PROP_TOWEL_B,
    PROP_TOWEL_C,
    PROP_TOWEL_D,
    PROP_BALL,
    PROP_TAR,
    PROP_HULL_BLUE,
    PROP_HULL_RED,
    PROP_HULL_WHITE,
    PROP_TIN_ROOF,
    PROP_STRAW,
    PROP_GRAFFITI,
    NUM_PROP_CELLS
};
// Every place is taken. A further cell needs a larger COLUMNS in the painter as well, which moves
// the areas of all the others.
static_assert(NUM_PROP_CELLS == 64, "eight rows of eight");

CellArea PropArea(PropCell cell);
Texture MakePropTexture(); // named "props"

} // namespace democity
