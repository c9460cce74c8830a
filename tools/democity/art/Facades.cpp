#include "art/CellPainter.h"

#include "art/Lettering.h"
#include "base/Problem.h"

#include <algorithm>

namespace democity {

static const FacadeSheet sheets[] = {
    { "fac_old1",
      { { WALL_OF_PLASTER, 0xD9A34F, 0xF3EEDF, 0x2F4A3C, GOODS_TABLES, { "CAFE", "THE ANCHOR", "TEA & COFFEE" } },
        { WALL_OF_PLASTER, 0xB0503E, 0xF0E6D2, 0x27343F, GOODS_BREAD, { "BAKERY", "NORTH & SON", "CAKES" } },
        { WALL_OF_PLASTER, 0xE7D9B8, 0x6B4A33, 0x7A2E24, GOODS_BOOKS, { "BOOKS", "OLD BOOKS" } } },
      "roof_clay",
      0x8E2F2B },
    { "fac_old2",
      { { WALL_OF_PLASTER, 0x8FA68C, 0xF4F0E4, 0x5A2E26, GOODS_FRUIT, { "SHIP STORES", "GROCER", "FRUIT" } },
        { WALL_OF_PLASTER, 0x7E9BB2, 0xF4F1E8, 0x2A3C4E, GOODS_CLOTHES, { "TAILOR", "OILSKINS", "HATS" } },
        { WALL_OF_PLASTER, 0xE8CC85, 0xF6F2E6, 0x2E5247, GOODS_TABLES, { "OLD PORT INN", "THE HERRING" } } },
      "roof_slate",
      0x2F5D62 },
    { "fac_old3",
      { { WALL_OF_BRICK, 0x9C4B36, 0xE9E2D0, 0x2B3D33, GOODS_PICTURES, { "MAPS & CHARTS", "ANTIQUES", "FRAMES" } },
        { WALL_OF_PLASTER, 0xEFE8D8, 0x36506A, 0x36506A, GOODS_BOXES, { "PHARMACY", "TOYS", "TEA & SPICE" } },
        { WALL_OF_PLASTER, 0xC9785A, 0xF2ECDC, 0x30343C, GOODS_TABLES, { "BAR LUNA", "WINE CELLAR" } } },
      "roof_clay",
      0x37597A },
    { "fac_hill1",
      { { WALL_OF_PLASTER, 0xDB9A8A, 0xF7F2E8, 0x3C5468, GOODS_TABLES, { "HILL CAFE", "SOUP", "TEA ROOM" } },
        { WALL_OF_PLASTER, 0x86B5AC, 0xF5F1E6, 0x7C3B2C, GOODS_BOXES, { "CORNER SHOP", "PAINTS", "SWEETS" } },
        { WALL_OF_PLASTER, 0xF1EADC, 0x2F5E6E, 0xB5482F, GOODS_BREAD, { "BREAD", "CAKES" } } },
      "roof_clay",
      0xC98A2E },
    { "fac_hill2",
      { { WALL_OF_PLASTER, 0xE5AC74, 0xF6F0E2, 0x4A2F2A, GOODS_PICTURES, { "GALLERY", "FRAMES", "PRINTS" } },
        { WALL_OF_PLASTER, 0xA39BB8, 0xF4F0EC, 0x3B3F58, GOODS_CLOTHES, { "KNITWEAR", "HATS", "DRESSES" } },
        { WALL_OF_PLASTER, 0xF0DC9A, 0xF8F4E8, 0x2F5A4C, GOODS_TABLES, { "VIEW HOTEL", "CORNER BAR" } } },
      "roof_dark",
      0x5C7F4E },
    { "fac_hill3",
      { { WALL_OF_PLASTER, 0xACC8A4, 0xF5F2E6, 0x6A3A2A, GOODS_FLOWERS, { "FLOWERS", "SEEDS", "ROSES" } },
        { WALL_OF_PLASTER, 0xCF6C52, 0xF6EEE0, 0x2C4450, GOODS_BOOKS, { "NEWS", "BOOKS", "COMICS" } },
        { WALL_OF_PLASTER, 0x9CBDD0, 0xF8F5EE, 0x8C3B30, GOODS_TABLES, { "STAIRWAY BAR", "SOUP" } } },
      "roof_clay",
      0xA34A3A },
    { "fac_port",
      { { WALL_OF_BRICK, 0x8A4434, 0xD8D0BC, 0x2F4C44, GOODS_CLOTHES, { "WORK CLOTHES", "OILSKINS", "SAILORS" } },
        { WALL_OF_BRICK, 0xBC9360, 0x5A3426, 0x3A2E28, GOODS_BOXES, { "ROPES & SAILS", "SHIP PAINTS", "BAY LINE" } },
        { WALL_OF_BRICK, 0x6E4C3E, 0xCFC6B0, 0x7B2F26, GOODS_FRUIT, { "GRAIN", "COLD STORE 4" } } },
      "roof_slate",
      0x3A5A50 },
    { "fac_new1",
      { { WALL_OF_PANELS, 0xE4E3DE, 0x3A4248, 0x3A4248, GOODS_TABLES, { "NOODLES", "PIZZA", "BURGERS" } },
        { WALL_OF_PANELS, 0xB9775C, 0x2E3236, 0x2E3236, GOODS_CLOTHES, { "SPORTS", "JEANS", "COATS" } },
        { WALL_OF_BRICK, 0xC7B69A, 0x33383C, 0x33383C, GOODS_FRUIT, { "MARKET HALL", "SUPERMARKET" } } },
      "roof_flat",
      0xD0662F },
    { "fac_new2",
      { { WALL_OF_BRICK, 0x7C4A3C, 0x2C3034, 0x2C3034, GOODS_BOXES, { "PHONES", "TOOLS", "TOYS" } },
        { WALL_OF_PANELS, 0xCFCBBF, 0x8A5A3A, 0x8A5A3A, GOODS_TABLES, { "SALADS", "GRILL", "ICE CREAM" } },
        { WALL_OF_PANELS, 0x8FA0A6, 0xF0F0EC, 0x2E3B42, GOODS_PICTURES, { "TRAVEL", "CINEMA" } } },
      "roof_flat",
      0x2F6C7A },
    { "fac_new3",
      { { WALL_OF_PANELS, 0xD9B25E, 0x30363A, 0x30363A, GOODS_BOOKS, { "SCHOOLBOOKS", "COMICS", "LIBRARY" } },
        { WALL_OF_PANELS, 0xF0EFEA, 0x46565E, 0x46565E, GOODS_FLOWERS, { "FLOWERS", "GARDEN", "PLANTS" } },
        { WALL_OF_BRICK, 0xA56A50, 0xE8E6E0, 0x33424A, GOODS_BREAD, { "BAKERY", "CAKES" } } },
      "roof_flat",
      0x8C3B52 },
    { "fac_tower",
      { { WALL_OF_GLASS, 0x6F97AC, 0xC9D2D6, 0x2E3A42, GOODS_BOXES, { "BAY TOWER", "NORTH BANK", "EASTSIDE" } },
        { WALL_OF_GLASS, 0x5E8C86, 0xE2E2DC, 0x2E3A3A, GOODS_BOXES, { "HOTEL AURORA", "CONGRESS", "LOBBY" } },
        { WALL_OF_GLASS, 0x8796A8, 0x4A5258, 0x30363C, GOODS_BOXES, { "OFFICES", "SKY BAR" } } },
      "roof_flat",
      0x394A58 },
    { "fac_hall",
      { { WALL_OF_PLASTER, 0xDCC9A2, 0xF6F2E6, 0x2E4A40, GOODS_BOXES, { "TOWN HALL", "REGISTRY", "HARBOUR BOARD" } },
        { WALL_OF_BRICK, 0x9E5440, 0xE9E1CE, 0x2E4A40, GOODS_BOXES, { "MUSEUM", "TRAM OFFICE", "SCHOOL" } },
        { WALL_OF_PLASTER, 0xC9B48C, 0xF2ECDC, 0x5A2E26, GOODS_BOXES, { "CONCERT HALL", "ARCHIVE" } } },
      "roof_slate",
      0x2E4A40 },
    { "fac_village",
      { { WALL_OF_PLANKS, 0x94352A, 0xF4F0E4, 0x2E4A3E, GOODS_BOXES, { "VILLAGE STORE", "HONEY", "JAM" } },
        { WALL_OF_PLANKS, 0xE3C16A, 0xF8F4EA, 0x6B3226, GOODS_BREAD, { "BAKERY", "EGGS", "CAKES" } },
        { WALL_OF_PLANKS, 0xDCE2DC, 0x3E6474, 0xB04A36, GOODS_TABLES, { "FERRY CAFE", "ROOMS" } } },
      "roof_dark",
      0x3C6E58 },
};

std::span<const FacadeSheet> FacadeSheets() { return sheets; }

int FindSheet(const std::string &name) {
    for(size_t i = 0; i < std::size(sheets); i++)
        if(name == sheets[i].name)
            return int(i);
    Fail("there is no facade sheet %s", name.c_str());
}

static CellArea Area(int column, int row) {
    constexpr float INSET = 0.6f / CELL; // no neighbour shows at the edge
    return { (float(column) + INSET) / 8, (float(row) + INSET) / 4, (float(column + 1) - INSET) / 8,
             (float(row + 1) - INSET) / 4 };
}
CellArea WallArea(int wall, WallCell cell) { return Area(cell, wall); }
CellArea PartArea(PartCell cell) { return Area(cell, 3); }

// All signs of a sheet hang one below the other, from the first wall's on.
CellArea SignArea(const FacadeSheet &sheet, int wall, int sign) {
    for(int i = 0; i < wall; i++)
        sign += int(sheet.walls[i].signs.size());
    const CellArea cell = PartArea(sign < 4 ? PART_SIGNS_A : PART_SIGNS_B);
    const float height = (cell.v1 - cell.v0) / 4;
    return { cell.u0, cell.v0 + height * float(sign % 4), cell.u1, cell.v0 + height * float(sign % 4 + 1) };
}

CellArea GlassArea(WallCell cell, WallMaterial material) {
    if(material == WALL_OF_GLASS)
        return cell == WALL_PLAIN ? CellArea{} : CellArea{ 0.05f, 0.14f, 0.95f, 0.94f };
    const bool modern = material == WALL_OF_PANELS;
    switch(cell) {
    case WALL_WINDOW: return modern ? CellArea{ 0.26f, 0.2f, 0.74f, 0.74f } : CellArea{ 0.33f, 0.2f, 0.67f, 0.72f };
    case WALL_WINDOW_RICH:
        return modern ? CellArea{ 0.16f, 0.14f, 0.6f, 0.94f } : CellArea{ 0.33f, 0.2f, 0.67f, 0.72f };
    case WALL_WINDOW_WIDE: return modern ? CellArea{ 0.1f, 0.24f, 0.9f, 0.74f } : CellArea{ 0.2f, 0.22f, 0.8f, 0.72f };
    case WALL_SHOP: return { 0.08f, 0.3f, 0.92f, 0.86f };
    case WALL_SMALL_WINDOW: return { 0.38f, 0.34f, 0.62f, 0.7f };
    case WALL_BACK_WINDOW: return { 0.34f, 0.26f, 0.66f, 0.7f };
    case WALL_PLAIN:
    case WALL_DOOR:
    case NUM_WALL_CELLS: break;
    }
    return {};
}

static Canvas LitWindow(Colour lamp, Colour curtain, uint32_t seed) {
    Canvas canvas(CELL, CELL);
    canvas.Each([&](int x, int y, Colour) {
        const float u = float(x) / CELL, v = float(y) / CELL;
        const float glow = std::exp(-((u - 0.55f) * (u - 0.55f) * 5 + (v - 0.35f) * (v - 0.35f) * 4));
        Colour room = lamp * (0.45f + 0.55f * glow);
        const float fold = 0.86f + 0.14f * std::sin(u * 60 + 3 * Clouds(u, v, 3, 2, seed));
        if(u < 0.24f || u > 0.76f)
            room = Mix(room, curtain * fold * (0.6f + 0.4f * glow), 0.75f);
        return room;
    });
    const Colour bars = lamp * 0.28f;
    canvas.Frame(0, 0, CELL, CELL, 12, bars);
    canvas.Rect(CELL / 2 - 6, 0, CELL / 2 + 6, CELL, bars);
    canvas.Rect(0, CELL * 0.36f - 5, CELL, CELL * 0.36f + 5, bars);
    return canvas;
}

// Two rooms where people live, and behind them what shops show.
constexpr int LIT_COLUMNS = 4, FIRST_LIT_SHOP = 2;
static_assert(FIRST_LIT_SHOP + NUM_GOODS <= LIT_COLUMNS * LIT_COLUMNS);

Texture MakeLitWindows() {
    Canvas canvas(CELL * LIT_COLUMNS, CELL * LIT_COLUMNS);
    const auto paste = [&](int cell, const Canvas &picture) {
        canvas.Paste(picture, cell % LIT_COLUMNS * CELL, cell / LIT_COLUMNS * CELL);
    };
    paste(0, LitWindow(Colour(0xFFD28A), Colour(0xF4B070), 1));
    paste(1, LitWindow(Colour(0xF4EBCF), Colour(0xC9D4DC), 2));
    for(int goods = 0; goods < NUM_GOODS; goods++) {
        const WallStyle shop{ WALL_OF_PLASTER, 0, 0, 0, Goods(goods), {} };
        paste(FIRST_LIT_SHOP + goods, CellPainter(shop, 0).PaintLitShop());
    }
    return { LIT_WINDOW, canvas.ToImage() };
}

static CellArea LitPart(int cell, CellArea part) {
    const float column = float(cell % LIT_COLUMNS), row = float(cell / LIT_COLUMNS);
    return { (column + part.u0) / LIT_COLUMNS, (row + part.v0) / LIT_COLUMNS, (column + part.u1) / LIT_COLUMNS,
             (row + part.v1) / LIT_COLUMNS };
}

CellArea LitArea(bool warm) {
    constexpr float INSET = 0.004f;
    return LitPart(warm ? 0 : 1, { INSET, INSET, 1 - INSET, 1 - INSET });
}
CellArea LitShopArea(Goods goods) { return LitPart(FIRST_LIT_SHOP + goods, GlassArea(WALL_SHOP, WALL_OF_PLASTER)); }

// The four boards from the first on: in the paint of the shop, or pale with letters in it.
static Canvas Signs(const FacadeSheet &sheet, int first) {
    Canvas canvas(CELL, CELL);
    int number = 0;
    for(const WallStyle &wall : sheet.walls)
        for(const char *name : wall.signs) {
            const int row = number++ - first;
            if(row < 0 || row >= 4)
                continue;
            const bool dark = number % 2 == 0;
            const Colour board = dark ? Colour(wall.door) : Colour(0xEDE6D4);
            const Colour letters = dark ? Colour(0xF0E4C4) : Colour(wall.door);
            const float y = float(row) * 64;
            canvas.Rect(0, y, CELL, y + 64, board);
            canvas.Frame(3, y + 4, CELL - 3, y + 60, 2, letters * 0.8f);
            WriteCentred(canvas, name, 8, y + 6, CELL - 8, y + 58, letters, 0.14f);
        }
    return canvas;
}

static Canvas Part(const FacadeSheet &sheet, PartCell cell) {
    Canvas canvas(CELL, CELL);
    const auto rule = [&canvas](const std::function<Colour(float, float)> &colour) {
        canvas.Each([&](int x, int y, Colour) { return colour(float(x) / CELL, float(y) / CELL); });
    };
    switch(cell) {
    case PART_GATE: {
        const Colour wood(sheet.walls[1].door);
        rule([&](float u, float v) {
            const float board = u * 14 - std::floor(u * 14);
            return wood * (0.8f + 0.3f * Clouds(u * 6, v, 8, 3, 9)) * (0.6f + 0.4f * SmoothStep(0, 0.12f, board));
        });
        canvas.Frame(0, 0, CELL, CELL, 12, wood * 1.3f), canvas.Rect(CELL / 2 - 2, 0, CELL / 2 + 2, CELL, wood * 0.3f);
        canvas.Line(14, CELL - 14, CELL / 2 - 8, 14, 10, wood * 1.2f);
        canvas.Line(CELL - 14, CELL - 14, CELL / 2 + 8, 14, 10, wood * 1.2f);
        for(float y : { 50.0f, 200.0f })
            canvas.Rect(4, y, 60, y + 8, Colour(0x22221F)),
                canvas.Rect(CELL - 60, y, CELL - 4, y + 8, Colour(0x22221F));
        break;
    }
    case PART_SHADE:
        rule([&](float u, float v) {
            const float hem = v > 0.86f && std::abs(u * 10 - std::round(u * 10)) < 0.06f ? 0.7f : 1;
            return Mix(Colour(sheet.awning), Colour(sheet.walls[0].door), 0.4f) *
                   (1.0f + 0.16f * Clouds(u, v, 5, 3, 7)) * hem;
        });
        break;
    case PART_PLINTH:
        rule([](float u, float v) {
            const Brick b = FindBrick(u, v, 4, 6, 0.5f, 0.15f, 3);
            return Colour(0x8C867A) * (0.8f + 0.3f * float(b.id & 255) / 255) *
                   (0.6f + 0.4f * SmoothStep(0.02f, 0.1f, b.edge)) * (0.85f + 0.3f * Clouds(u, v, 20, 3, 5));
        });
        break;
    case PART_TRIM:
        rule([](float u, float v) { return Colour(0xDDD6C6) * (0.9f + 0.14f * Clouds(u, v, 8, 4, 6)); });
        break;
    case PART_AWNING:
        rule([&](float u, float v) {
            const bool stripe = int(u * 10) % 2 == 0;
            return (stripe ? Colour(sheet.awning) : Colour(0xF0EADA)) * (0.86f + 0.16f * Clouds(u, v, 5, 3, 7)) *
                   (v > 0.86f ? 0.75f : 1.0f);
        });
        break;
    case PART_DARK:
        rule([](float u, float v) { return Colour(0x43403C) * (0.85f + 0.3f * Clouds(u, v, 10, 3, 8)); });
        break;
    case PART_SIGNS_A: return Signs(sheet, 0);
    case PART_SIGNS_B: return Signs(sheet, 4);
    case NUM_PART_CELLS: break;
    }
    return canvas;
}

static Texture Roof(const std::string &name) {
    constexpr int SIZE = 512;
    Canvas canvas(SIZE, SIZE);
    canvas.Each([&](int x, int y, Colour) {
        const float u = float(x) / SIZE, v = float(y) / SIZE;
        const float moss = Clouds(u, v, 4, 5, 11);
        if(name == "roof_flat") {
            const float seam = std::min(std::abs(u * 4 - std::round(u * 4)), 1.0f);
            return Colour(0x6C6E70) * (0.8f + 0.3f * moss) * (0.85f + 0.15f * SmoothStep(0, 0.03f, seam));
        }
        const bool slate = name == "roof_slate";
        const Colour base = slate ? Colour(0x5E6874) : name == "roof_dark" ? Colour(0x57463F) : Colour(0x9C4F3A);
        const int columns = slate ? 12 : 16, rows = slate ? 16 : 12;
        const Brick b = FindBrick(u, v, columns, rows, slate ? 0.5f : 0, 0, 12);
        const float tone = 0.84f + 0.28f * float(b.id & 255) / 255;
        // Each row lies on the one below it; clay tiles are also rounded.
        const float row = 0.6f + 0.4f * SmoothStep(0.0f, 0.22f, 1 - b.y) + 0.12f * b.y;
        const float round =
            slate ? 0.8f + 0.2f * SmoothStep(0, 0.06f, std::min(b.x, 1 - b.x)) : 0.62f + 0.5f * std::sin(b.x * PI);
        return Mix(base * tone, Colour(0x6E7048), SmoothStep(0.62f, 0.85f, moss) * 0.45f) * row * round;
    });
    return { name, canvas.ToImage() };
}

std::vector<Texture> MakeFacadeTextures(const FacadeSheet &sheet) {
    Canvas canvas(CELL * 8, CELL * 4);
    for(int wall = 0; wall < 3; wall++) {
        CellPainter painter(sheet.walls[wall], uint32_t(Random::Hash(sheet.name)) % 1000 + uint32_t(wall) * 17);
        for(int cell = 0; cell < NUM_WALL_CELLS; cell++)
            canvas.Paste(painter.Paint(WallCell(cell)), cell * CELL, wall * CELL);
    }
    for(int part = 0; part < NUM_PART_CELLS; part++)
        canvas.Paste(Part(sheet, PartCell(part)), part * CELL, 3 * CELL);
    return { { sheet.name, canvas.ToImage() }, Roof(sheet.roof) };
}

} // namespace democity
