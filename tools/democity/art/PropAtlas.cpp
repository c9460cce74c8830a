/*
 * Paints the 64 cells of the prop picture and tells where each one lies in it. CellPicture chooses
 * a painter for a cell, each painter returns a canvas of CELL by CELL pixels, and MakePropTexture
 * pastes them into a sheet of 1024 by 1024. PropArea works out the same places as texture
 * coordinates from the same cell number. Both count along a row first and then down, and must go
 * on agreeing, or props would wear the wrong cell.
 */
#include "art/PropAtlas.h"

#include "art/Lettering.h"

#include <algorithm>

namespace democity {

// The sheet is as many cells high as it is wide, so COLUMNS serves for rows as well.
constexpr int CELL = 128, COLUMNS = 8;

// Stays one pixel inside the cell, so that filtering at its border does not draw in the
// neighbour's colour. Cell 9 is column 1, row 1: both u0 and v0 are (1 + 1/128) / 8 = 129/1024,
// and u1 and v1 are 255/1024.
CellArea PropArea(PropCell cell) {
    constexpr float INSET = 1.0f / CELL;
    const float column = float(cell % COLUMNS), row = float(cell / COLUMNS);
    return { (column + INSET) / COLUMNS, (row + INSET) / COLUMNS, (column + 1 - INSET) / COLUMNS,
             (row + 1 - INSET) / COLUMNS };
}

// The plain painted surface, also the ground for several other painters. The light and dark strips
// go on after the grain, which therefore does not break them up.
static Canvas Paint(uint32_t colour, float grain, uint32_t seed) {
    Canvas canvas(CELL, CELL, Colour(colour));
    canvas.Grain(grain, 4, 4, seed);
    canvas.Rect(0, 0, CELL, 4, Colour(1, 1, 1).WithAlpha(0.12f)); // worn edges catch the light
    canvas.Rect(0, CELL - 6, CELL, CELL, Colour(0, 0, 0).WithAlpha(0.18f));
    return canvas;
}

// Boards lie along x and are stacked in y. Every pixel is computed from its position alone; the
// old colour is ignored.
static Canvas Planks(uint32_t colour, int boards, uint32_t seed) {
    Canvas canvas(CELL, CELL);
    canvas.Each([&](int x, int y, Colour) {
        // With 4 boards each is 32 pixels high: y = 40 gives v = 1.25, so board 1, a quarter of
        // the way in.
        const float v = float(y) / CELL * float(boards), board = std::floor(v), inside = v - board;
        // The noise is sampled eight times as densely down as across, which draws it out into long
        // veins.
        const float vein = Clouds(float(x) / CELL * 0.5f, float(y) / CELL * 4, 6, 3, seed);
        // Both coordinates are constant within a board, so the whole board shares one tone, and
        // the next board gets another.
        const float tone = 0.85f + 0.2f * Noise(board + 0.5f, 3.5f, 64, seed);
        return Colour(colour) * tone * (0.8f + 0.4f * vein) *
               (0.45f + 0.55f * SmoothStep(0, 0.1f, std::min(inside, 1 - inside)));
    });
    return canvas;
}

// Counts bands across the cell, the first in b and the next in a: with 8 of them each is 16 pixels
// wide. When slanted, y is added to x and the bands run at 45 degrees. An even count lets the
// pattern go on unbroken from the right edge to the left; an odd one puts b beside b there.
static Canvas Stripes(uint32_t a, uint32_t b, int count, bool slanted) {
    Canvas canvas(CELL, CELL);
    canvas.Each([&](int x, int y, Colour) {
        const float at = float(x + (slanted ? y : 0)) / CELL * float(count);
        // The low byte of a also serves as the seed of the unevenness, so changing that colour
        // changes the blotches too.
        return (int(std::floor(at)) % 2 ? Colour(a) : Colour(b)) *
               (0.9f + 0.14f * Clouds(float(x) / CELL, float(y) / CELL, 4, 3, a & 255));
    });
    return canvas;
}

// Scatters blots over a painted ground. The list of colours must not be empty, since one is picked
// for each blot. All draws come from one generator in a fixed order, so an extra draw in the loop
// rearranges all the blots after it.
static Canvas Dots(uint32_t ground, std::initializer_list<uint32_t> colours, int count, float size, uint32_t seed) {
    Canvas canvas = Paint(ground, 0.3f, seed);
    Random random("dots", seed);
    for(int i = 0; i < count; i++) {
        const Colour colour(*(colours.begin() + random.Below(int(colours.size()))));
        const float x = random.Between(0, CELL), y = random.Between(0, CELL), r = size * random.Between(0.6f, 1.3f);
        // The shadow goes down just before its own blot, which leaves a rim of it below and to the
        // right, while later blots may cover both.
        canvas.Ellipse(x + 1.5f, y + 2, r, r, Colour(0, 0, 0).WithAlpha(0.3f));
        canvas.Ellipse(x, y, r, r * 0.9f, colour * random.Between(0.8f, 1.15f));
    }
    return canvas;
}

// The smaller, brighter disc sits up and to the left of the middle, which makes the flat picture
// look domed. A dull colour gives a lamp that is off.
static Canvas Lens(uint32_t colour) {
    Canvas canvas(CELL, CELL, Colour(0x1A1C1E));
    canvas.Ellipse(64, 64, 50, 50, Colour(colour) * 0.55f);
    canvas.Ellipse(58, 54, 34, 34, Colour(colour) * 0.9f);
    return canvas;
}

static Canvas Sign(uint32_t board, uint32_t letters, const char *text, bool round) {
    Canvas canvas(CELL, CELL, Colour(board));
    // The round kind starts again on a pale ground. Its ring is what the second disc leaves of the
    // first, 62 - 50 = 12 pixels wide, in the colour of the letters.
    if(round) {
        canvas = Canvas(CELL, CELL, Colour(0xC8CCD0));
        canvas.Ellipse(64, 64, 62, 62, Colour(letters));
        canvas.Ellipse(64, 64, 50, 50, Colour(board));
    } else {
        canvas.Frame(5, 5, CELL - 5, CELL - 5, 5, Colour(letters));
    }
    WriteCentred(canvas, text, 16, 20, CELL - 16, CELL - 20, Colour(letters), 0.17f);
    return canvas;
}

// Each of the four blots is a quarter step paler than the one before, from the pure shape colour
// to three quarters of cream.
static Canvas Poster(uint32_t sky, uint32_t shape, const char *title, uint32_t seed) {
    Canvas canvas(CELL, CELL, Colour(sky));
    Random random("poster", seed);
    for(int i = 0; i < 4; i++)
        canvas.Ellipse(random.Between(10, 118), random.Between(20, 84), random.Between(10, 34), random.Between(8, 26),
                       Mix(Colour(shape), Colour(0xFFF4DC), 0.25f * float(i)));
    // Blots can reach down to 84 + 26 = 110, so the strip for the title has to be laid after them.
    // The border has the same colour and joins up with it.
    canvas.Rect(0, 92, CELL, CELL, Colour(0xF4EEDC));
    WriteCentred(canvas, title, 4, 94, CELL - 4, CELL - 4, Colour(0x26303A), 0.16f);
    canvas.Frame(0, 0, CELL, CELL, 3, Colour(0xF4EEDC));
    return canvas;
}

static Canvas Clock() {
    Canvas canvas(CELL, CELL, Colour(0x2A3A36));
    canvas.Ellipse(64, 64, 60, 60, Colour(0xC9A95A));
    canvas.Ellipse(64, 64, 54, 54, Colour(0xF6F2E4));
    // Marks run from 42 to 50 pixels from the middle, inside the face of 54. Every third is twice
    // as thick: 12, 3, 6 and 9 o'clock.
    for(int i = 0; i < 12; i++) {
        const float turn = float(i) * PI / 6, c = std::cos(turn), s = std::sin(turn);
        canvas.Line(64 + c * 42, 64 + s * 42, 64 + c * 50, 64 + s * 50, i % 3 ? 3 : 6, Colour(0x22262A));
    }
    return canvas; // its hands are models of their own
}

static Canvas Ball() {
    Canvas canvas(CELL, CELL);
    // White stands in every second place, the last included, so that the last panel still differs
    // from the first when the cell is wrapped around a ball.
    static const uint32_t colours[] = { 0xE04A3A, 0xF4F0E4, 0x3A7AC0, 0xF4F0E4, 0xF0C040, 0xF4F0E4 };
    canvas.Each([](int x, int, Colour) { return Colour(colours[x * 6 / CELL % 6]); });
    return canvas;
}

static Canvas Net() {
    Canvas canvas = Paint(0x3E5A56, 0.3f, 5);
    // Starts one cell to the left, because slanting lines from there still cross the picture: the
    // one that begins near x = -100 leaves at the bottom near x = 28. Without them a corner would
    // stay bare.
    for(int i = -CELL; i < 2 * CELL; i += 11) {
        canvas.Line(float(i), 0, float(i + CELL), CELL, 1.6f, Colour(0x9CB4A8));
        canvas.Line(float(i), CELL, float(i + CELL), 0, 1.6f, Colour(0x86A094));
    }
    return canvas;
}

static Canvas Newspapers() {
    Canvas canvas(CELL, CELL, Colour(0x5A4634));
    Random random("news");
    for(int row = 0; row < 3; row++)
        for(int i = 0; i < 4; i++) {
            // Four papers of 28 by 36 in each of three rows: the last ends at x = 125, y = 123,
            // just inside the cell.
            const float x = 4 + float(i) * 31, y = 5 + float(row) * 41;
            canvas.Rect(x, y, x + 28, y + 36, Colour(random.Chance(0.6f) ? 0xF0ECDE : 0xD8574A));
            canvas.Rect(x + 3, y + 3, x + 25, y + 8, Colour(0x22262A));
            canvas.Rect(x + 3, y + 11, x + 15, y + 22, Colour(0x7A96A8));
            for(float line = y + 12; line < y + 34; line += 4)
                canvas.Rect(x + 17, line, x + 25, line + 1.5f, Colour(0x8A8880));
        }
    return canvas;
}

static Canvas Graffiti() {
    static const struct {
        const char *text;
        uint32_t colour;
    } words[] = { { "SALT", 0x3A7AC0 }, { "RIO", 0xE0604A }, { "WAVE", 0x3E9A6A } };
    Canvas canvas = Paint(0x9A968C, 0.15f, 12);
    for(int i = 0; i < 3; i++)
        WriteLetters(canvas, words[i].text, 10 + float(i) * 12, 44 + float(i) * 34, 26, 0.26f, Colour(words[i].colour));
    return canvas;
}

// The frame and the slanting brace are laid over the boards and hide their ends.
static Canvas Crate() {
    Canvas canvas = Planks(0xB08A5A, 6, 20);
    canvas.Frame(0, 0, CELL, CELL, 12, Colour(0x9A7448));
    canvas.Line(8, CELL - 8, CELL - 8, 8, 10, Colour(0x9A7448));
    return canvas;
}

static Canvas Glass() {
    Canvas canvas(CELL, CELL);
    // x + y grows towards the bottom right corner, so the glass darkens that way and stays at its
    // darkest from 200 on.
    canvas.Each(
        [](int x, int y, Colour) { return Mix(Colour(0xB4CCD8), Colour(0x4A6472), SmoothStep(0, 200, float(x + y))); });
    return canvas;
}

static Canvas Meter() {
    Canvas canvas = Paint(0x5E666C, 0.1f, 33);
    canvas.Rect(30, 24, 98, 60, Colour(0xC8D8B8));
    WriteCentred(canvas, "0.50", 34, 26, 94, 58, Colour(0x2A3428));
    canvas.Rect(56, 80, 72, 86, Colour(0x1E2022));
    return canvas;
}

static Canvas TinRoof() {
    Canvas canvas(CELL, CELL);
    // The sine repeats about every 10.6 pixels, which makes twelve ridges across the cell and lets
    // the last meet the first with hardly a step.
    canvas.Each([](int x, int y, Colour) {
        return Colour(0x8E979A) * (0.75f + 0.25f * std::sin(float(x) * 0.59f)) *
               (0.85f + 0.25f * Clouds(float(x) / CELL, float(y) / CELL, 3, 4, 38));
    });
    return canvas;
}

// The one place where a cell gets its look. There is no default, so a compiler that checks
// switches over enums can point out a cell without a case.
static Canvas CellPicture(PropCell cell) {
    switch(cell) {
    case PROP_GREEN_IRON: return Paint(0x2F4A40, 0.16f, 1);
    case PROP_BLACK_IRON: return Paint(0x2E3032, 0.2f, 2);
    case PROP_GREY_STEEL: return Paint(0x7E868C, 0.1f, 3);
    case PROP_PALE_STEEL: return Paint(0xB8BEC2, 0.08f, 4);
    case PROP_RUST: return Dots(0x8A5236, { 0x6E3E28, 0xA86A44 }, 60, 9, 5);
    case PROP_BRASS: return Paint(0xC09A4C, 0.15f, 6);
    case PROP_RUBBER: return Paint(0x2A2A2C, 0.2f, 7);
    case PROP_CONCRETE: return Paint(0xA6A39A, 0.16f, 8);
    case PROP_RED: return Paint(0xB8342C, 0.1f, 9);
    case PROP_YELLOW: return Paint(0xE0AE3A, 0.1f, 10);
    case PROP_BLUE: return Paint(0x2F5E8C, 0.1f, 11);
    case PROP_WHITE: return Paint(0xECEAE2, 0.08f, 12);
    case PROP_ORANGE: return Paint(0xDC6A2C, 0.1f, 13);
    case PROP_GREEN: return Paint(0x3F7A4E, 0.1f, 14);
    case PROP_TURQUOISE: return Paint(0x4E9A98, 0.1f, 15);
    case PROP_BLACK: return Paint(0x1E2022, 0.1f, 16);
    case PROP_WOOD: return Planks(0x8A6040, 4, 17);
    case PROP_PALE_WOOD: return Planks(0xC09A6A, 5, 18);
    case PROP_OLD_WOOD: return Planks(0x7E7668, 5, 19);
    case PROP_CRATE: return Crate();
    case PROP_STONE: return Paint(0xB0A898, 0.2f, 21);
    case PROP_GRANITE: return Dots(0x9A968E, { 0x7E7A74, 0xB8B4AA }, 300, 1.6f, 22);
    case PROP_EARTH: return Dots(0x5E4834, { 0x4A3828, 0x74583E }, 160, 4, 23);
    case PROP_SAND: return Paint(0xD8C69A, 0.12f, 24);
    case PROP_GLASS: return Glass();
    case PROP_LAMP: return Paint(0xF6EFD8, 0.04f, 25);
    case PROP_LENS_RED: return Lens(0xFF3A2A);
    case PROP_LENS_AMBER: return Lens(0xFFB030);
    case PROP_LENS_GREEN: return Lens(0x40E070);
    case PROP_LENS_DARK: return Lens(0x3A3E40);
    case PROP_ROPE: return Stripes(0xB89A6A, 0x9A7E52, 24, true);
    case PROP_NET: return Net();
    case PROP_RED_STRIPES: return Stripes(0xC23A32, 0xF4EFE2, 8, false);
    case PROP_BLUE_STRIPES: return Stripes(0x2F6A9A, 0xF4EFE2, 8, false);
    case PROP_CANVAS: return Paint(0xDCD2BA, 0.14f, 27);
    case PROP_BARRIER: return Stripes(0xD8402E, 0xF0ECE2, 6, true);
    case PROP_HEDGE: return Dots(0x3A5A2A, { 0x4E7434, 0x5E8640, 0x334E24 }, 420, 4, 28);
    case PROP_FLOWERS: return Dots(0x46682F, { 0x5E8640, 0xE0507A, 0xF4C84A, 0xF4F0E4, 0x9A5AB0 }, 260, 4, 29);
    case PROP_VEGETABLES: return Dots(0x8A6A44, { 0xD8482E, 0x6E9A3A, 0xE8A030, 0xC0D060, 0xE8D8B0 }, 200, 7, 30);
    case PROP_FISH: return Dots(0xDCE8EC, { 0x8FA4B0, 0xB4C4CC, 0x6E8694 }, 90, 8, 31);
    case PROP_SIGN_BUS: return Sign(0xF0C23C, 0x22262A, "BUS", false);
    case PROP_SIGN_PARKING: return Sign(0x2C5E9A, 0xF6F4EC, "P", false);
    case PROP_SIGN_NO_PARKING: return Sign(0x2C5E9A, 0xC8302A, "/", true);
    case PROP_SIGN_PHONE: return Sign(0x2E6A4E, 0xF6F0DC, "PHONE", false);
    case PROP_SIGN_POST: return Sign(0xB8342C, 0xF4D060, "POST", false);
    case PROP_SIGN_TRAM: return Sign(0x2E6A4E, 0xF6F0DC, "TRAM", false);
    case PROP_METER: return Meter();
    case PROP_CLOCK: return Clock();
    case PROP_POSTER_A: return Poster(0x3A6E8C, 0xE87A4A, "SUMMER FAIR", 1);
    case PROP_POSTER_B: return Poster(0xD8A23E, 0x7A2E3E, "JAZZ ON THE PIER", 2);
    case PROP_POSTER_C: return Poster(0x4E7A5A, 0xF0DCA0, "VISIT THE ISLAND", 3);
    case PROP_NEWSPAPERS: return Newspapers();
    case PROP_TOWEL_A: return Stripes(0xE8604A, 0xF6E8C8, 6, false);
    case PROP_TOWEL_B: return Stripes(0x3E8AA8, 0xDCEEE8, 5, false);
    case PROP_TOWEL_C: return Stripes(0xF0C24A, 0xE88A3A, 7, true);
    case PROP_TOWEL_D: return Stripes(0x5E9A6A, 0xF4F0DC, 4, true);
    case PROP_BALL: return Ball();
    case PROP_TAR: return Paint(0x34302C, 0.3f, 34);
    case PROP_HULL_BLUE: return Planks(0x3A6A94, 7, 35);
    case PROP_HULL_RED: return Planks(0xA83E30, 7, 36);
    case PROP_HULL_WHITE: return Planks(0xE6E2D6, 7, 37);
    case PROP_TIN_ROOF: return TinRoof();
    case PROP_STRAW: return Stripes(0xD0B06A, 0xB8944E, 40, false);
    case PROP_GRAFFITI: return Graffiti();
    case NUM_PROP_CELLS: break;
    }
    // Reached by a value without a picture of its own: the cell is then plain black.
    return Canvas(CELL, CELL);
}

// Cell 10 goes to column 2, row 1, which is pixel (256, 128). Cells are pasted edge to edge, with
// no gap between them; the margin is left to PropArea.
Texture MakePropTexture() {
    Canvas canvas(CELL * COLUMNS, CELL * COLUMNS);
    for(int cell = 0; cell < NUM_PROP_CELLS; cell++)
        canvas.Paste(CellPicture(PropCell(cell)), cell % COLUMNS * CELL, cell / COLUMNS * CELL);
    return { "props", canvas.ToImage() };
}

} // namespace democity
