#pragma once

#include "art/Mesh.h"
#include "art/Paint.h"
#include "formats/Textures.h"

#include <span>
#include <string>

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

struct WallStyle {
    WallMaterial material;
    uint32_t wall, frame, door; // 0xRRGGBB
};

struct FacadeSheet {
    const char *name; // of the dictionary and of its wall picture
    WallStyle walls[3];
    const char *roof; // texture, repeats every 4 m
    uint32_t awning;
    const char *signs[8];
};
std::span<const FacadeSheet> FacadeSheets();
int FindSheet(const std::string &name);

CellArea WallArea(int wall, WallCell cell);
CellArea PartArea(PartCell cell);
CellArea SignArea(int sign); // 0 to 7

// Where the glass lies in a window's cell, as fractions from the top left; empty when there is none.
CellArea GlassArea(WallCell cell, WallMaterial material);

// Windows with a light behind them: a texture of its own, so that a town lit in the evening needs little memory.
constexpr const char *LIT_WINDOW = "litwindow";
Texture MakeLitWindows();
CellArea LitArea(bool warm);

// The dictionary of a sheet: its walls and its roof.
std::vector<Texture> MakeFacadeTextures(const FacadeSheet &sheet);

} // namespace democity
