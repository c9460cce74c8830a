#pragma once

#include "art/Mesh.h"
#include "art/Paint.h"
#include "formats/Textures.h"

#include <span>
#include <string>
#include <vector>

// Walls are laid out like tiles: one cell of the picture is one storey of one bay, with its window or door. A sheet has
// three walls of different colour and a row of parts that all three share.
namespace democity {

enum WallCell {
    WALL_PLAIN,
    WALL_WINDOW,
    WALL_WINDOW_RICH, // with shutters, a box of flowers or a moulding
    WALL_WINDOW_WIDE,
    WALL_DOOR,         // ground floor
    WALL_SHOP,         // ground floor
    WALL_SMALL_WINDOW, // under the roof
    WALL_BACK_WINDOW,  // towards the yard: plainer
    NUM_WALL_CELLS
};

// The shared row.
enum PartCell {
    PART_GATE,   // to a yard or a garage
    PART_SHADE,  // an awning of one colour
    PART_PLINTH, // rough stone at the foot of a wall
    PART_TRIM,   // pale stone or painted wood: cornices, frames
    PART_AWNING,
    PART_DARK,    // soffits, gutters, iron
    PART_SIGNS_A, // four name boards, one above the other
    PART_SIGNS_B,
    NUM_PART_CELLS
};

enum WallMaterial { WALL_OF_PLASTER, WALL_OF_BRICK, WALL_OF_PLANKS, WALL_OF_PANELS, WALL_OF_GLASS };

// What lies in the windows of a wall's shops.
enum Goods {
    GOODS_BOXES,
    GOODS_BOOKS,
    GOODS_CLOTHES,
    GOODS_TABLES,
    GOODS_FRUIT,
    GOODS_PICTURES,
    GOODS_BREAD,
    GOODS_FLOWERS,
    NUM_GOODS
};

struct WallStyle {
    WallMaterial material;
    uint32_t wall, frame, door; // 0xRRGGBB
    Goods goods = GOODS_BOXES;
    std::vector<const char *> signs; // of shops that sell them: eight in a sheet, at least two for each wall
};

struct FacadeSheet {
    const char *name; // of the dictionary and of its wall picture
    WallStyle walls[3];
    const char *roof; // texture, repeats every 4 m
    uint32_t awning;
};
std::span<const FacadeSheet> FacadeSheets();
int FindSheet(const std::string &name);

CellArea WallArea(int wall, WallCell cell);
CellArea PartArea(PartCell cell);
CellArea SignArea(const FacadeSheet &sheet, int wall, int sign); // one of that wall's

// Where the glass lies in a window's cell, as fractions from the top left; empty when there is none.
CellArea GlassArea(WallCell cell, WallMaterial material);

// Windows with a light behind them: a texture of its own, so that a town lit in the evening needs little memory.
constexpr const char *LIT_WINDOW = "litwindow";
Texture MakeLitWindows();
CellArea LitArea(bool warm);
CellArea LitShopArea(Goods goods);

// The dictionary of a sheet: its walls and its roof.
std::vector<Texture> MakeFacadeTextures(const FacadeSheet &sheet);

} // namespace democity
