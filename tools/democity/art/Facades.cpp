#include "art/Facades.h"

#include "art/Lettering.h"
#include "formats/Problem.h"

#include <algorithm>

namespace democity {

constexpr int CELL = 256; // pixels; about 3 m

static const FacadeSheet sheets[] = {
    { "fac_old1",
      { { WALL_OF_PLASTER, 0xD9A34F, 0xF3EEDF, 0x2F4A3C },
        { WALL_OF_PLASTER, 0xB0503E, 0xF0E6D2, 0x27343F },
        { WALL_OF_PLASTER, 0xE7D9B8, 0x6B4A33, 0x7A2E24 } },
      "roof_clay",
      0x8E2F2B,
      { "BAKERY", "NORTH & SON", "CAFE", "BOOKS", "ANTIQUES", "THE ANCHOR", "FLOWERS", "TEA & COFFEE" } },
    { "fac_old2",
      { { WALL_OF_PLASTER, 0x8FA68C, 0xF4F0E4, 0x5A2E26 },
        { WALL_OF_PLASTER, 0x7E9BB2, 0xF4F1E8, 0x2A3C4E },
        { WALL_OF_PLASTER, 0xE8CC85, 0xF6F2E6, 0x2E5247 } },
      "roof_slate",
      0x2F5D62,
      { "FISH", "SHIP STORES", "ROPES & SAILS", "OLD PORT INN", "TAILOR", "PHARMACY", "CLOCKS", "THE HERRING" } },
    { "fac_old3",
      { { WALL_OF_BRICK, 0x9C4B36, 0xE9E2D0, 0x2B3D33 },
        { WALL_OF_PLASTER, 0xEFE8D8, 0x36506A, 0x36506A },
        { WALL_OF_PLASTER, 0xC9785A, 0xF2ECDC, 0x30343C } },
      "roof_clay",
      0x37597A,
      { "MUSIC", "CHEESE", "TOYS", "BAR LUNA", "OPTICIAN", "GROCER", "WINE CELLAR", "MAPS & CHARTS" } },
    { "fac_hill1",
      { { WALL_OF_PLASTER, 0xDB9A8A, 0xF7F2E8, 0x3C5468 },
        { WALL_OF_PLASTER, 0x86B5AC, 0xF5F1E6, 0x7C3B2C },
        { WALL_OF_PLASTER, 0xF1EADC, 0x2F5E6E, 0xB5482F } },
      "roof_clay",
      0xC98A2E,
      { "CORNER SHOP", "PAINTS", "HILL CAFE", "POTTERY", "BICYCLES", "BREAD", "SHOES", "LAUNDRY" } },
    { "fac_hill2",
      { { WALL_OF_PLASTER, 0xE5AC74, 0xF6F0E2, 0x4A2F2A },
        { WALL_OF_PLASTER, 0xA39BB8, 0xF4F0EC, 0x3B3F58 },
        { WALL_OF_PLASTER, 0xF0DC9A, 0xF8F4E8, 0x2F5A4C } },
      "roof_dark",
      0x5C7F4E,
      { "FRAMES", "SOUP", "BARBER", "VIEW HOTEL", "BUTCHER", "YARN", "GALLERY", "RADIO REPAIR" } },
    { "fac_hill3",
      { { WALL_OF_PLASTER, 0xACC8A4, 0xF5F2E6, 0x6A3A2A },
        { WALL_OF_PLASTER, 0xCF6C52, 0xF6EEE0, 0x2C4450 },
        { WALL_OF_PLASTER, 0x9CBDD0, 0xF8F5EE, 0x8C3B30 } },
      "roof_clay",
      0xA34A3A,
      { "PIANOS", "CAKES", "LAMPS", "STAIRWAY BAR", "SEEDS", "PRINTS", "HATS", "NEWS" } },
    { "fac_port",
      { { WALL_OF_BRICK, 0x8A4434, 0xD8D0BC, 0x2F4C44 },
        { WALL_OF_BRICK, 0xBC9360, 0x5A3426, 0x3A2E28 },
        { WALL_OF_BRICK, 0x6E4C3E, 0xCFC6B0, 0x7B2F26 } },
      "roof_slate",
      0x3A5A50,
      { "BAY LINE", "COLD STORE 4", "GRAIN", "WORK CLOTHES", "SEA FREIGHT", "CANVAS & CO", "WAREHOUSE 7", "NETS" } },
    { "fac_new1",
      { { WALL_OF_PANELS, 0xE4E3DE, 0x3A4248, 0x3A4248 },
        { WALL_OF_PANELS, 0xB9775C, 0x2E3236, 0x2E3236 },
        { WALL_OF_BRICK, 0xC7B69A, 0x33383C, 0x33383C } },
      "roof_flat",
      0xD0662F,
      { "MARKET HALL", "NOODLES", "GYM", "POST", "CINEMA", "SPORTS", "KIOSK", "SUPERMARKET" } },
    { "fac_new2",
      { { WALL_OF_BRICK, 0x7C4A3C, 0x2C3034, 0x2C3034 },
        { WALL_OF_PANELS, 0xCFCBBF, 0x8A5A3A, 0x8A5A3A },
        { WALL_OF_PANELS, 0x8FA0A6, 0xF0F0EC, 0x2E3B42 } },
      "roof_flat",
      0x2F6C7A,
      { "PHONES", "PIZZA", "DENTIST", "LIBRARY", "TRAVEL", "GARDEN", "TOOLS", "BURGERS" } },
    { "fac_new3",
      { { WALL_OF_PANELS, 0xD9B25E, 0x30363A, 0x30363A },
        { WALL_OF_PANELS, 0xF0EFEA, 0x46565E, 0x46565E },
        { WALL_OF_BRICK, 0xA56A50, 0xE8E6E0, 0x33424A } },
      "roof_flat",
      0x8C3B52,
      { "SCHOOLBOOKS", "SALADS", "COPY SHOP", "FURNITURE", "PETS", "DANCE", "HARDWARE", "ICE CREAM" } },
    { "fac_tower",
      { { WALL_OF_GLASS, 0x6F97AC, 0xC9D2D6, 0x2E3A42 },
        { WALL_OF_GLASS, 0x5E8C86, 0xE2E2DC, 0x2E3A3A },
        { WALL_OF_GLASS, 0x8796A8, 0x4A5258, 0x30363C } },
      "roof_flat",
      0x394A58,
      { "BAY TOWER", "NORTH BANK", "EASTSIDE", "HOTEL AURORA", "CONGRESS", "LOBBY", "OFFICES", "SKY BAR" } },
    { "fac_hall",
      { { WALL_OF_PLASTER, 0xDCC9A2, 0xF6F2E6, 0x2E4A40 },
        { WALL_OF_BRICK, 0x9E5440, 0xE9E1CE, 0x2E4A40 },
        { WALL_OF_PLASTER, 0xC9B48C, 0xF2ECDC, 0x5A2E26 } },
      "roof_slate",
      0x2E4A40,
      { "TOWN HALL", "REGISTRY", "HARBOUR BOARD", "MUSEUM", "TRAM OFFICE", "SCHOOL", "CONCERT HALL", "ARCHIVE" } },
    { "fac_village",
      { { WALL_OF_PLANKS, 0x94352A, 0xF4F0E4, 0x2E4A3E },
        { WALL_OF_PLANKS, 0xE3C16A, 0xF8F4EA, 0x6B3226 },
        { WALL_OF_PLANKS, 0xDCE2DC, 0x3E6474, 0xB04A36 } },
      "roof_dark",
      0x3C6E58,
      { "VILLAGE STORE", "HONEY", "EGGS", "ROOMS", "FERRY CAFE", "BOATS", "SMITHY", "SCHOOL" } },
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
CellArea SignArea(int sign) {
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

// ---- painting

class CellPainter {
public:
    CellPainter(const WallStyle &style, uint32_t seed)
        : m_style(style), m_seed(seed), m_bare(CELL, CELL), m_canvas(CELL, CELL) {
        m_bare.Each([&](int x, int y, Colour) { return Wall((float(x) + 0.5f) / CELL, (float(y) + 0.5f) / CELL); });
    }

    Canvas Paint(WallCell cell) {
        m_canvas = m_bare;
        const CellArea glass = GlassArea(cell, m_style.material);
        const float x0 = glass.u0 * CELL, y0 = glass.v0 * CELL, x1 = glass.u1 * CELL, y1 = glass.v1 * CELL;
        const bool modern = m_style.material == WALL_OF_PANELS;
        if(m_style.material == WALL_OF_GLASS) {
            Curtain(cell);
            return m_canvas;
        }
        switch(cell) {
        case WALL_PLAIN:
        case NUM_WALL_CELLS: break;
        case WALL_WINDOW:
            Surround(x0, y0, x1, y1, modern ? 3 : 9);
            Window(x0, y0, x1, y1, modern ? 1 : 2, modern ? 0.0f : 0.36f);
            Sill(x0, y1, x1);
            break;
        case WALL_WINDOW_RICH:
            if(modern) { // down to the floor, with a rail in front
                Window(x0, y0, x1, y1, 2, 0);
                for(float x = x0 - 6; x < x1 + 8; x += 7)
                    m_canvas.Rect(x, y1 - 70, x + 2, y1, Colour(0x2A2E32));
                m_canvas.Rect(x0 - 8, y1 - 72, x1 + 8, y1 - 68, Colour(0x2A2E32));
            } else {
                Surround(x0, y0, x1, y1, 6);
                Window(x0, y0, x1, y1, 2, 0.36f);
                Shutters(x0, y0, x1, y1);
                Sill(x0, y1, x1);
                Flowers(x0, y1, x1);
            }
            break;
        case WALL_WINDOW_WIDE:
            Surround(x0, y0, x1, y1, modern ? 3 : 8);
            Window(x0, y0, x1, y1, modern ? 3 : 4, modern ? 0.0f : 0.34f);
            Sill(x0, y1, x1);
            break;
        case WALL_DOOR: Door(); break;
        case WALL_SHOP: Shop(x0, y0, x1, y1); break;
        case WALL_SMALL_WINDOW:
            Surround(x0, y0, x1, y1, 6);
            Window(x0, y0, x1, y1, 2, 0.5f);
            Sill(x0, y1, x1);
            break;
        case WALL_BACK_WINDOW:
            Window(x0, y0, x1, y1, 2, 0);
            Sill(x0, y1, x1);
            break;
        }
        return m_canvas;
    }

private:
    Colour Wall(float u, float v) const {
        const Colour wall(m_style.wall);
        const float stain = Clouds(u, v, 3, 5, m_seed);
        switch(m_style.material) {
        case WALL_OF_PLASTER: {
            const float grain = Clouds(u, v, 60, 2, m_seed + 3);
            return wall * (0.9f + 0.2f * (stain - 0.5f) + 0.12f * grain);
        }
        case WALL_OF_BRICK: {
            const Brick b = FindBrick(u, v, 12, 40, 0.5f, 0, m_seed);
            const float tone = 0.82f + 0.32f * float(b.id & 255) / 255;
            const Colour brick =
                Mix(wall * tone, wall * Colour(0.75f, 0.8f, 0.9f) * tone, (b.id >> 9 & 7) == 0 ? 0.7f : 0.0f);
            return Mix(wall * Colour(1.12f, 1.16f, 1.2f), brick, SmoothStep(0.05f, 0.2f, b.edge)) *
                   (0.92f + 0.16f * stain);
        }
        case WALL_OF_PLANKS: {
            const float at = u * 20, board = std::floor(at), inside = at - board;
            const float tone =
                0.9f + 0.16f * Noise(board + 0.5f, 0.5f, 20, m_seed) + 0.1f * (Clouds(u * 8, v, 8, 3, m_seed) - 0.5f);
            const float gap = SmoothStep(0.0f, 0.14f, std::min(inside, 1 - inside));
            return wall * tone * (0.55f + 0.45f * gap);
        }
        case WALL_OF_PANELS: {
            const Brick b = FindBrick(u, v, 2, 2, 0, 0, m_seed);
            return wall * (0.95f + 0.06f * float(b.id & 255) / 255 + 0.05f * (stain - 0.5f)) *
                   (0.6f + 0.4f * SmoothStep(0.004f, 0.016f, b.edge));
        }
        case WALL_OF_GLASS: return Colour(m_style.frame) * (0.95f + 0.1f * stain);
        }
        return wall;
    }

    // What a pane shows: sky above, dark room below, pale curtains at the sides.
    Colour Pane(float u, float v, float curtain) const {
        const Colour sky(0xA9C4D6), room(0x1B252D);
        const float shine =
            SmoothStep(0.75f, 0.0f, v + 0.25f * u) * 0.62f + 0.1f * Clouds(u * 0.4f, v * 0.4f, 4, 3, m_seed + 8);
        Colour glass = Mix(room, sky, shine);
        const float fold = 0.8f + 0.2f * std::sin(u * 70);
        const float reach = 0.2f + 0.12f * v * v;
        if(u < reach || u > 1 - reach)
            glass = Mix(glass, Colour(0xE6E0D2) * fold, curtain);
        return glass;
    }

    void Window(float x0, float y0, float x1, float y1, int columns, float transom) {
        const Colour frame(m_style.frame);
        for(int y = int(y0); y < int(y1); y++)
            for(int x = int(x0); x < int(x1); x++)
                m_canvas.Blend(x, y, Pane((float(x) - x0) / (x1 - x0), (float(y) - y0) / (y1 - y0), 0.6f));
        const float bar = 4;
        m_canvas.Frame(x0, y0, x1, y1, 5, frame);
        for(int i = 1; i < columns; i++) {
            const float x = Mix(x0, x1, float(i) / float(columns));
            m_canvas.Rect(x - bar / 2, y0, x + bar / 2, y1, frame * (i * 2 == columns ? 1 : 0.95f));
        }
        if(transom > 0)
            m_canvas.Rect(x0, Mix(y0, y1, transom) - bar / 2, x1, Mix(y0, y1, transom) + bar / 2, frame);
        // The window lies behind the wall: its lintel and one side throw a shadow on it.
        m_canvas.Rect(x0, y0, x1, y0 + 7, Colour(0, 0, 0).WithAlpha(0.5f));
        m_canvas.Rect(x0, y0 + 7, x1, y0 + 13, Colour(0, 0, 0).WithAlpha(0.22f));
        m_canvas.Rect(x0, y0 + 7, x0 + 4, y1, Colour(0, 0, 0).WithAlpha(0.3f));
    }

    void Surround(float x0, float y0, float x1, float y1, float width) {
        const Colour trim = Mix(Colour(m_style.frame), Colour(0xE9E3D4), 0.5f);
        m_canvas.Rect(x0 - width - 1, y0 - width - 2, x1 + width + 2, y1 + 2, Colour(0, 0, 0).WithAlpha(0.18f));
        m_canvas.Rect(x0 - width, y0 - width - 2, x1 + width, y1, trim * 0.94f);
        m_canvas.Rect(x0 - width, y0 - width - 2, x1 + width, y0 - width, trim * 1.08f);
    }

    void Sill(float x0, float y1, float x1) {
        m_canvas.Rect(x0 - 10, y1, x1 + 10, y1 + 7, Colour(0xD8D2C4));
        m_canvas.Rect(x0 - 10, y1 + 7, x1 + 10, y1 + 14, Colour(0, 0, 0).WithAlpha(0.28f));
        for(float x : { x0 - 7, x1 + 3 }) // rain runs down at the ends
            m_canvas.Rect(x, y1 + 14, x + 3, y1 + 50, Colour(0, 0, 0).WithAlpha(0.07f));
    }

    void Shutters(float x0, float y0, float x1, float y1) {
        const Colour paint(m_style.door);
        const float width = (x1 - x0) * 0.48f;
        for(float x : { x0 - width - 6, x1 + 6 }) {
            m_canvas.Rect(x - 1, y0, x + width + 3, y1 + 4, Colour(0, 0, 0).WithAlpha(0.3f));
            m_canvas.Rect(x, y0 - 2, x + width, y1, paint * 1.1f);
            for(float y = y0 + 6; y < y1 - 8; y += 6) {
                m_canvas.Rect(x + 5, y, x + width - 5, y + 3, paint * 0.7f);
                m_canvas.Rect(x + 5, y + 3, x + width - 5, y + 5, paint * 1.35f);
            }
            m_canvas.Rect(x + 4, (y0 + y1) / 2 - 4, x + width - 4, (y0 + y1) / 2 + 2, paint * 1.1f);
        }
    }

    void Flowers(float x0, float y1, float x1) {
        m_canvas.Rect(x0 - 4, y1 - 6, x1 + 4, y1 + 10, Colour(0x7A4A32));
        Random random("flowers", m_seed);
        for(int i = 0; i < 90; i++) {
            const float x = random.Between(x0 - 6, x1 + 6), y = y1 - random.Between(-4, 24) * random.Between(0.4f, 1);
            static const uint32_t colours[] = { 0x4E7A3A, 0x3C6430, 0x5E8C44, 0xD8383A, 0xE87A9A, 0xF4F0E6 };
            m_canvas.Ellipse(x, y, 3.2f, 2.8f, Colour(colours[random.Below(i < 55 ? 3 : 6)]));
        }
    }

    void Door() {
        const Colour paint(m_style.door), trim = Mix(Colour(m_style.frame), Colour(0xE9E3D4), 0.5f);
        const float x0 = 78, x1 = 178, y0 = 30;
        m_canvas.Rect(x0 - 13, y0 - 12, x1 + 14, CELL, Colour(0, 0, 0).WithAlpha(0.2f));
        m_canvas.Rect(x0 - 12, y0 - 12, x1 + 12, CELL, trim);
        m_canvas.Rect(x0 - 18, y0 - 18, x1 + 18, y0 - 10, trim * 1.06f);
        m_canvas.Rect(x0, y0, x1, CELL, paint * 0.5f);
        // A light above the door, then two panelled leaves.
        for(int y = int(y0) + 6; y < 66; y++)
            for(int x = int(x0) + 6; x < int(x1) - 6; x++)
                m_canvas.Blend(x, y, Pane(0.5f, float(y - y0) / 50, 0));
        for(float x : { x0 + 4, (x0 + x1) / 2 + 1 }) {
            const float w = (x1 - x0) / 2 - 5;
            m_canvas.Rect(x, 72, x + w, CELL, paint);
            for(float y : { 82.0f, 146.0f, 204.0f }) {
                const float h = y < 100 ? 54 : 44;
                m_canvas.Rect(x + 8, y, x + w - 8, y + h, paint * 0.72f);
                m_canvas.Rect(x + 11, y + 3, x + w - 8, y + h, paint * 1.15f);
                m_canvas.Rect(x + 12, y + 4, x + w - 11, y + h - 3, paint * 0.95f);
            }
        }
        m_canvas.Ellipse((x0 + x1) / 2 - 7, 160, 3.5f, 3.5f, Colour(0xD8B860));
        m_canvas.Rect(x0, y0, x1, y0 + 8, Colour(0, 0, 0).WithAlpha(0.4f));
    }

    // What a shop window shows.
    void Shelves(float x0, float y0, float x1, float y1, Random &random) {
        for(int shelf = 0; shelf < 3; shelf++) {
            const float foot = Mix(y0, y1, 0.42f + 0.28f * float(shelf));
            for(float x = x0 + 8; x < x1 - 14;) {
                const float w = random.Between(8, 20), h = random.Between(12, 30);
                static const uint32_t goods[] = { 0xC9563C, 0xD9A84A, 0x5E8A72, 0x4E6E94, 0xE6DCC6, 0x8A5A3A };
                m_canvas.Rect(x, foot - h, x + w, foot, Colour(goods[random.Below(6)]) * 0.75f);
                x += w + random.Between(2, 8);
            }
            m_canvas.Rect(x0, foot, x1, foot + 3, Colour(0x6A5A46));
        }
    }

    void Figures(float x0, float y0, float x1, float y1, Random &random) {
        m_canvas.Rect(x0, y1 - 14, x1, y1, Colour(0x8A7458) * 0.7f);
        static const uint32_t cloth[] = { 0xB4483C, 0x3E5E80, 0xD8C69A, 0x567A5C, 0x8A5A78, 0xE0DCD0 };
        for(int i = 0; i < 5; i++) {
            const float x = Mix(x0 + 22, x1 - 22, (float(i) + random.Between(-0.15f, 0.15f)) / 4), h = y1 - y0;
            const Colour coat = Colour(cloth[random.Below(6)]) * 0.8f, other = Colour(cloth[random.Below(6)]) * 0.55f;
            const float shoulder = y0 + h * random.Between(0.27f, 0.33f), waist = shoulder + h * 0.3f;
            m_canvas.Ellipse(x, shoulder - 11, 5, 7, Colour(0xD8CDBE) * 0.8f);
            m_canvas.Rect(x - 10, shoulder, x + 10, waist, coat), m_canvas.Rect(x - 8, waist, x - 1, y1 - 14, other);
            m_canvas.Rect(x + 1, waist, x + 8, y1 - 14, other),
                m_canvas.Rect(x - 13, shoulder + 2, x - 10, waist, coat);
            m_canvas.Rect(x + 10, shoulder + 2, x + 13, waist, coat);
        }
    }

    void Tables(float x0, float y0, float x1, float y1, Random &random) {
        for(int i = 0; i < 4; i++) { // lamps over the tables
            const float x = Mix(x0 + 20, x1 - 20, float(i) / 3), lamp = y0 + 22 + 6 * float(i % 2);
            m_canvas.Rect(x - 0.7f, y0, x + 0.7f, lamp, Colour(0x14161A));
            for(float r = 26; r > 8; r -= 6)
                m_canvas.Ellipse(x, lamp + 5, r, r * 0.8f, Colour(0xFFC870).WithAlpha(0.12f));
            m_canvas.Ellipse(x, lamp + 3, 7, 5, Colour(0xFFE0A0));
            const float table = y1 - 30;
            m_canvas.Rect(x - 15, table, x + 15, table + 4, Colour(0x9A6A44)),
                m_canvas.Rect(x - 1.5f, table, x + 1.5f, y1, Colour(0x3A2E26));
            if(random.Chance(0.7f)) { // a guest
                static const uint32_t cloth[] = { 0x7A3A34, 0x36506A, 0x5A6A4A, 0xA08A6A };
                m_canvas.Ellipse(x + 19, table - 20, 5, 6, Colour(0xB08A70)),
                    m_canvas.Rect(x + 11, table - 13, x + 27, table + 16, Colour(cloth[random.Below(4)]) * 0.9f);
            }
            m_canvas.Rect(x - 8, table - 7, x - 4, table, Colour(0xE8E4D8));
        }
    }

    void Crates(float x0, float y0, float x1, float y1, Random &random) {
        for(int row = 0; row < 3; row++)
            for(int i = 0; i < 5; i++) {
                const float w = (x1 - x0 - 12) / 5, x = x0 + 6 + w * float(i),
                            y = Mix(y0, y1, 0.4f + 0.22f * float(row));
                static const uint32_t fruit[] = { 0xD8403A, 0xE89A3A, 0x7EA040, 0xE8D060, 0x8A4A7A, 0xE6DCC0 };
                const Colour colour = Colour(fruit[random.Below(6)]) * 0.85f;
                for(int k = 0; k < 14; k++)
                    m_canvas.Ellipse(x + random.Between(5, w - 5), y + random.Between(-5, 5), 4.5f, 4.5f,
                                     colour * random.Between(0.75f, 1.15f));
                m_canvas.Rect(x + 1, y + 3, x + w - 1, y + 17, Colour(0x9A7448) * 0.85f),
                    m_canvas.Rect(x + 1, y + 9, x + w - 1, y + 11, Colour(0x5E4428));
            }
    }

    void Pictures(float x0, float y0, float x1, float y1, Random &random) {
        for(int row = 0; row < 2; row++)
            for(float x = x0 + 8; x < x1 - 26;) {
                const float w = random.Between(22, 44), h = random.Between(26, 38),
                            y = Mix(y0, y1, 0.16f + 0.42f * float(row)) + random.Between(0, 6);
                static const uint32_t paint[] = { 0x7EA8C0, 0xD8B070, 0xB85A4A, 0x5E7E5A, 0xE4D8C0, 0x44546E };
                const float right = std::min(x + w, x1 - 6);
                m_canvas.Rect(x, y, right, y + h, Colour(0xB08A4A) * 0.8f),
                    m_canvas.Rect(x + 3, y + 3, right - 3, y + h - 3, Colour(paint[random.Below(6)]) * 0.85f);
                m_canvas.Rect(x + 3, y + h * 0.6f, right - 3, y + h - 3, Colour(paint[random.Below(6)]) * 0.7f);
                m_canvas.Ellipse(Mix(x, right, 0.6f), y + h * 0.45f, 5, 5, Colour(paint[random.Below(6)]));
                x = right + random.Between(5, 12);
            }
    }

    void Shop(float x0, float y0, float x1, float y1) {
        const Colour paint(m_style.door);
        m_canvas.Rect(x0 - 14, 20, x1 + 14, CELL, paint);
        m_canvas.Rect(x0 - 14, 20, x1 + 14, 26, paint * 1.4f);
        m_canvas.Rect(x0 - 14, 62, x1 + 14, 68, paint * 0.6f); // a sign hangs above this line
        // Goods on shelves, under lamps.
        Random random("goods", m_seed);
        for(int y = int(y0); y < int(y1); y++)
            for(int x = int(x0); x < int(x1); x++)
                m_canvas.Blend(x, y, Mix(Colour(0x4A3E30), Colour(0x1A1C20), (float(y) - y0) / (y1 - y0)));
        switch(m_seed % 5) {
        case 0: Shelves(x0, y0, x1, y1, random); break;
        case 1: Figures(x0, y0, x1, y1, random); break;
        case 2: Tables(x0, y0, x1, y1, random); break;
        case 3: Crates(x0, y0, x1, y1, random); break;
        case 4: Pictures(x0, y0, x1, y1, random); break;
        }
        for(int y = int(y0); y < int(y1); y++) // the sky in the glass
            for(int x = int(x0); x < int(x1); x++) {
                const float slant = float(x - y) / 46;
                const float streak = SmoothStep(0.3f, 0.0f, std::abs(slant - std::floor(slant) - 0.5f) - 0.1f);
                m_canvas.Blend(x, y, Colour(0xB8D0DE), 0.08f + 0.14f * streak * (1 - (float(y) - y0) / (y1 - y0)));
            }
        m_canvas.Frame(x0 - 2, y0 - 2, x1 + 2, y1 + 2, 6, paint * 1.25f);
        m_canvas.Rect((x0 + x1) / 2 - 3, y0, (x0 + x1) / 2 + 3, y1, paint * 1.25f);
        m_canvas.Rect(x0, y0, x1, y0 + 8, Colour(0, 0, 0).WithAlpha(0.45f));
        for(float x : { x0 + 6, (x0 + x1) / 2 + 6 })
            m_canvas.Frame(x, y1 + 10, x + (x1 - x0) / 2 - 12, CELL - 8, 3, paint * 0.65f);
    }

    // Glass from floor to floor.
    void Curtain(WallCell cell) {
        const Colour tint(m_style.wall), frame(m_style.frame);
        const CellArea glass = GlassArea(WALL_WINDOW, WALL_OF_GLASS);
        const bool doors = cell == WALL_DOOR || cell == WALL_SHOP;
        m_canvas.Each([&](int x, int y, Colour old) {
            const float u = float(x) / CELL, v = float(y) / CELL;
            if(cell == WALL_PLAIN)
                return old;
            if(u < glass.u0 || u > glass.u1 || v > glass.v1)
                return old;
            const float cloud = Clouds(u, v, 3, 4, m_seed + uint32_t(cell));
            if(v < glass.v0) // the floor slab behind darker glass
                return tint * (0.45f + 0.12f * cloud);
            const float blind = cell == WALL_WINDOW_RICH && v < 0.45f ? 0.35f : 0;
            const Colour pane = Mix(tint * (0.74f + 0.3f * cloud), Colour(0xDCE6EA), 0.3f * SmoothStep(0.9f, 0.1f, v));
            return Mix(doors ? Mix(pane, Colour(0x2A2E30), 0.35f) : pane, Colour(0xD8D4C8), blind);
        });
        for(float x : { 0.05f, 0.5f, 0.95f })
            m_canvas.Rect(x * CELL - 3, 0, x * CELL + 3, CELL, frame * 0.92f);
        m_canvas.Rect(0, glass.v0 * CELL - 3, CELL, glass.v0 * CELL + 3, frame);
        m_canvas.Rect(0, glass.v1 * CELL, CELL, CELL, frame * 0.85f);
        if(doors) {
            m_canvas.Rect(0, 70, CELL, 76, frame);
            m_canvas.Rect(0.5f * CELL - 10, 130, 0.5f * CELL - 6, 190, Colour(0xE8E8E4));
            m_canvas.Rect(0.5f * CELL + 6, 130, 0.5f * CELL + 10, 190, Colour(0xE8E8E4));
        }
    }

    const WallStyle &m_style;
    uint32_t m_seed;
    Canvas m_bare; // the wall without anything on it, the same in all cells
    Canvas m_canvas;
};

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

Texture MakeLitWindows() {
    Canvas canvas(CELL * 2, CELL);
    canvas.Paste(LitWindow(Colour(0xFFD28A), Colour(0xF4B070), 1), 0, 0);
    canvas.Paste(LitWindow(Colour(0xF4EBCF), Colour(0xC9D4DC), 2), CELL, 0);
    return { LIT_WINDOW, canvas.ToImage() };
}

CellArea LitArea(bool warm) {
    constexpr float INSET = 0.002f;
    return { (warm ? 0 : 0.5f) + INSET, INSET, (warm ? 0.5f : 1) - INSET, 1 - INSET };
}

static Canvas Signs(const FacadeSheet &sheet, int first) {
    Canvas canvas(CELL, CELL);
    for(int i = 0; i < 4; i++) {
        const bool dark = (i + first / 4) % 2 == 0;
        const Colour board = dark ? Colour(sheet.walls[size_t(i) % 3].door) : Colour(0xEDE6D4);
        const Colour letters = dark ? Colour(0xF0E4C4) : Colour(sheet.walls[size_t(i + 1) % 3].door);
        const float y = float(i) * 64;
        canvas.Rect(0, y, CELL, y + 64, board);
        canvas.Frame(3, y + 4, CELL - 3, y + 60, 2, letters * 0.8f);
        WriteCentred(canvas, sheet.signs[first + i], 8, y + 6, CELL - 8, y + 58, letters, 0.14f);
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
        canvas.Each([&](int x, int y, Colour) {
            const float u = float(x) / CELL, v = float(y) / CELL, board = u * 14 - std::floor(u * 14);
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
