/*
 * Paints the surfaces of buildings, ships, trams and other landmarks in code and groups them into
 * named dictionaries. Plain materials such as stone, plaster and metal come from small recipes
 * that hand MakeTile a function from u and v to a colour. Pictures with a fixed layout are painted
 * on a Canvas, where later shapes cover earlier ones. MakeLandmarkDictionaries calls both kinds
 * with their colours and seeds, and takes the thin parts of ship and bridge by position from the
 * same two lists that MakeThinThings joins.
 */
#include "art/LandmarkTextures.h"

#include "art/Lettering.h"
#include "art/Tile.h"

namespace democity {

// Also serves for brick and planks, as the counts decide the look: 4 by 8 gives blocks, 12 by 36
// bricks, 2 by 16 the long boards of a deck.
static Texture Ashlar(const char *name, uint32_t colour, int columns, int rows, float variety, uint32_t seed) {
    return MakeTile(name, 256, [=](float u, float v) {
        const Brick b = FindBrick(u, v, columns, rows, 0.5f, 0.04f, seed);
        // The tone comes from the stone's id, so it is even across one stone, while the stain
        // comes from u and v and runs on over the joints. For ids spread from 0 to 1, a variety of
        // 0.16 gives factors from 0.92 to 1.08.
        const float tone = 1 + variety * (Unit(b.id) - 0.5f), stain = Clouds(u, v, 4, 5, seed);
        // The last factor draws the joints: 0.72 at a stone's edge, rising to full brightness at
        // 0.07 from it.
        return Colour(colour) * tone * (0.86f + 0.26f * stain) * (0.72f + 0.28f * SmoothStep(0.01f, 0.07f, b.edge));
    });
}

static Texture Plaster(const char *name, uint32_t colour, uint32_t seed) {
    return MakeTile(name, 256, [=](float u, float v) {
        // A broad layer for weathering and a weaker, fine one for grain. The second has a seed of
        // its own so that the two do not follow the same pattern.
        return Colour(colour) * (0.84f + 0.2f * Clouds(u, v, 3, 5, seed) + 0.1f * Clouds(u, v, 48, 2, seed + 4));
    });
}

// Sheets of metal with upright seams.
static Texture Seams(const char *name, uint32_t colour, uint32_t streak, int seams, uint32_t seed) {
    return MakeTile(name, 256, [=](float u, float v) {
        // Distance to the nearest seam, 0 on it and 0.5 midway: with 6 seams, u = 0.25 gives at =
        // 1.5 and edge = 0.5. The count is whole, so that u = 0 and u = 1 both fall on a seam and
        // repeats join there.
        const float at = u * float(seams), edge = std::min(at - std::floor(at), std::ceil(at) - at);
        // u runs four times as fast as v here, which draws the patches out into upright streaks.
        const float runs = Clouds(u * 2, v * 0.5f, 12, 3, seed);
        return Mix(Colour(colour), Colour(streak), SmoothStep(0.45f, 0.75f, runs)) *
               (0.78f + 0.24f * SmoothStep(0, 0.08f, edge)) * (0.94f + 0.1f * Clouds(u, v, 20, 2, seed + 2));
    });
}

static Texture Corrugated(const char *name, uint32_t colour, uint32_t seed) {
    return MakeTile(name, 256, [=](float u, float v) {
        const float rust = SmoothStep(0.4f, 0.8f, Clouds(u * 6, v, 6, 4, seed)); // runs down, and is nowhere a stain
        // 32 waves across 256 pixels make each ridge 8 pixels wide, with brightness swinging
        // between 0.56 and 1.04. Rust covers at most 45 percent, so the paint still shows through.
        return Mix(Colour(colour), Colour(0x8A6A54), rust * 0.45f) * (0.8f + 0.24f * std::sin(u * 32 * 2 * PI));
    });
}

// Steel beams with holes between them: cranes, bridges, masts.
static Canvas Lattice(uint32_t colour) {
    constexpr int SIZE = 128;
    // The holes have the steel's colour at no opacity, so smoothing at the edges of the beams
    // mixes in no foreign colour.
    Canvas canvas(SIZE, SIZE, Colour(colour).WithAlpha(0));
    const Colour steel(colour);
    // The diagonals come first, so that the outer beams cover their ends and the round plate
    // covers their crossing. Slightly different shades keep the beams apart where they overlap.
    canvas.Line(0, 0, SIZE, SIZE, 11, steel * 0.85f), canvas.Line(0, SIZE, SIZE, 0, 11, steel * 0.95f);
    canvas.Rect(0, 0, SIZE, 13, steel * 1.1f), canvas.Rect(0, SIZE - 13, SIZE, SIZE, steel * 0.9f);
    canvas.Rect(0, 0, 7, SIZE, steel), canvas.Rect(SIZE - 7, 0, SIZE, SIZE, steel);
    canvas.Ellipse(SIZE / 2, SIZE / 2, 12, 12, steel * 1.05f);
    return canvas;
}

// Each pixel depends on x alone, so the height can be whatever the caller needs: four rows do for
// a rope of its own, and the cable beside the lattice takes the lattice's height.
static Canvas Rope(int width, int height, uint32_t colour) {
    Canvas canvas(width, height);
    canvas.Each([&](int x, int, Colour) {
        const float aside = std::abs((float(x) + 0.5f) / float(width) - 0.5f) * 2 / ROPE_SHARE; // 1 at its edge
        // Bright along the middle and darker to the sides, which makes a flat strip look round.
        // Opacity falls from 1 at 0.75 to 0 at 1.25, so the nominal edge lies halfway through the
        // fade.
        return (Colour(colour) * (1.1f - 0.3f * aside)).WithAlpha(SmoothStep(1.25f, 0.75f, aside));
    });
    return canvas;
}

// One picture for both, since a model has few.
static Texture LatticeAndCable(uint32_t colour) {
    const Canvas lattice = Lattice(colour);
    // Twice as wide as the lattice: u from 0 to 0.5 shows the beams, from 0.5 to 1 the cable. A
    // model has to keep to its half, and u cannot repeat across the whole picture.
    Canvas canvas(lattice.Width() * 2, lattice.Height());
    canvas.Paste(lattice, 0, 0);
    canvas.Paste(Rope(lattice.Width(), lattice.Height(), 0x4A5054), lattice.Width(), 0);
    return { "lattice", canvas.ToImage(), TEXTURE_BLOCKS_SOFT };
}

// Red and white bands with small windows; goes once round a tower.
static Texture Beacon() {
    Canvas canvas(256, 512);
    canvas.Each([](int x, int y, Colour) {
        const float u = float(x) / 256, v = float(y) / 512;
        // Five bands of about 102 rows, the odd ones white: v = 0.3 gives int(1.5) = 1, a white
        // one. Top and bottom are both red.
        const Colour paint = int(v * 5) % 2 ? Colour(0xF0ECE2) : Colour(0xB83A30);
        return paint * (0.84f + 0.22f * Clouds(u, v * 2, 6, 4, 5));
    });
    for(int i = 0; i < 4; i++) {
        // The windows change sides, 128 pixels or half the way round, and each is 106 rows below
        // the last, as along a winding stair.
        const float x = 40 + 128.0f * float(i % 2), y = 70 + 106 * float(i);
        canvas.Rect(x - 3, y - 3, x + 19, y + 37, Colour(0xE8E4D8) * 0.9f),
            canvas.Rect(x, y, x + 16, y + 34, Colour(0x26323C));
        canvas.Rect(x + 7, y, x + 9, y + 34, Colour(0xE8E4D8));
    }
    return { "beacon", canvas.ToImage() };
}

// The ground for both church pictures, so that wall and door match. Its colour and seed are also
// those of "limewash" in the chapel's dictionary; change them together.
static Canvas Whitewash() {
    Canvas canvas(256, 512);
    canvas.Each([](int x, int y, Colour) {
        return Colour(0xF0EBDF) * (0.84f + 0.2f * Clouds(float(x) / 256, float(y) / 512, 3, 5, 9));
    });
    return canvas;
}

// A pointed church window on white wall: one repeat is one bay.
static Texture ChurchWall() {
    Canvas canvas = Whitewash();
    // Tells whether a point lies in the window, made larger by grow on its sides, foot and arch.
    // The stone surround is what lies inside at 12 but not at 0.
    const auto inside = [](float x, float y, float grow) {
        const float half = 38 + grow, dx = std::abs(x - 128);
        if(y > 180)
            return dx < half && y < 430 + grow;
        // Each arc has its centre on the far side of the middle; dx is never negative, so one
        // formula serves both. Without grow, half is 38 and r 64.6, so the centre lies 26.6 beyond
        // the middle. At y = 180 the arch is then exactly as wide as the window below, and its
        // point is about 59 rows higher.
        const float r = half * 1.7f; // two arcs that meet in a point
        return std::hypot(dx + (r - half), y - 180) < r;
    };
    for(int y = 0; y < 512; y++)
        for(int x = 0; x < 256; x++) {
            if(inside(float(x), float(y), 12) && !inside(float(x), float(y), 0))
                canvas.Blend(x, y, Colour(0xC8BCA4) * (y < 180 ? 0.9f : 1));
            if(inside(float(x), float(y), 0)) {
                // No joint width is asked for; the dark lines between the panes come from b.edge
                // two lines further down. A pane has one colour throughout, as the colour is
                // picked by its id.
                const Brick b = FindBrick(float(x) / 256, float(y) / 512, 12, 22, 0.5f, 0, 3);
                static const uint32_t glass[] = { 0x35506E, 0x2E4A58, 0x7E3A34, 0x9A7A34, 0x3E5E48, 0x2C3E54 };
                canvas.Blend(x, y, Colour(glass[b.id % 6]) * (0.7f + 0.5f * SmoothStep(0, 0.1f, b.edge)));
                // The stone bar has to come after the glass it divides; it takes the 7 columns
                // from 125 to 131.
                if(std::abs(x - 128) < 4)
                    canvas.Blend(x, y, Colour(0xC8BCA4));
            }
        }
    return { "churchwall", canvas.ToImage() };
}

// An oak door under a round arch, and a rose window above it.
static Texture ChurchDoor() {
    Canvas canvas = Whitewash();
    const Colour stone(0xC8BCA4), oak(0x6E4A30);
    // Each arch is a full circle whose lower half disappears in a rectangle of the same width: 128
    // less and plus 104 gives 24 and 232. The oak on top is 20 pixels narrower at each side, which
    // leaves the stone frame.
    canvas.Ellipse(128, 330, 104, 104, stone), canvas.Rect(24, 330, 232, 512, stone);
    canvas.Ellipse(128, 330, 84, 84, oak), canvas.Rect(44, 330, 212, 512, oak);
    for(float x = 44; x < 212; x += 21)
        canvas.Rect(x, 250, x + 2, 512, Colour(0x3E2818).WithAlpha(0.7f));
    // The gap between the two wings starts at y = 246, the top of the oak arch: 330 less its
    // radius of 84.
    canvas.Rect(126, 246, 130, 512, Colour(0x2A1A10));
    for(float y : { 360.0f, 460.0f })
        for(float x : { 48.0f, 136.0f })
            canvas.Rect(x, y, x + 72, y + 8, Colour(0x2E2E30));
    canvas.Ellipse(118, 424, 5, 5, Colour(0xC8A048)), canvas.Ellipse(138, 424, 5, 5, Colour(0xC8A048));
    canvas.Ellipse(128, 110, 78, 78, stone), canvas.Ellipse(128, 110, 64, 64, Colour(0x2E4058));
    static const uint32_t glass[] = { 0x7E3A34, 0x9A7A34, 0x3E5E48 };
    for(int i = 0; i < 12; i++) {
        // Twelve panes stand 30 degrees apart on a circle of radius 44. Three colours go evenly
        // into twelve, so the sequence closes without two equal neighbours.
        const float turn = float(i) * PI / 6, x = 128 + 44 * std::cos(turn), y = 110 + 44 * std::sin(turn);
        canvas.Ellipse(x, y, 10, 10, Colour(glass[i % 3]) * 1.3f);
        // 0.26 radians is about 15 degrees, half a step, so each bar runs between two panes. The
        // boss painted after the loop hides the place where they all meet.
        canvas.Line(128, 110, 128 + 64 * std::cos(turn + 0.26f), 110 + 64 * std::sin(turn + 0.26f), 3, stone);
    }
    canvas.Ellipse(128, 110, 16, 16, stone), canvas.Ellipse(128, 110, 10, 10, Colour(0xB08A3A));
    return { "churchdoor", canvas.ToImage() };
}

// Shares the span from x0 to x1 among count windows. The glass keeps 5 pixels from either end of
// its share and the frame takes 3 of them, so 4 pixels of wall stay between two frames. Count must
// be at least 1, and each share wider than 10 pixels, or no glass is left. Callers paint the wall
// first.
static void PaintVehicleWindows(Canvas &canvas, float x0, float x1, float y0, float y1, int count, Colour frame) {
    const float step = (x1 - x0) / float(count);
    for(int i = 0; i < count; i++) {
        const float a = x0 + step * float(i) + 5, b = a + step - 10;
        canvas.Rect(a - 3, y0 - 3, b + 3, y1 + 3, frame);
        for(int y = int(y0); y < int(y1); y++)
            for(int x = int(a); x < int(b); x++)
                canvas.Blend(
                    x, y,
                    Mix(Colour(0x9CB8C8), Colour(0x27343E), SmoothStep(0, 1, (float(y) - y0) / (y1 - y0) + 0.2f)));
    }
}

static Texture TramSide() {
    Canvas canvas(1024, 256, Colour(0x2F6A50));
    canvas.Grain(0.06f, 6, 3, 4);
    canvas.Rect(0, 0, 1024, 34, Colour(0xE9E1CC)), canvas.Rect(0, 34, 1024, 130, Colour(0xE9E1CC));
    canvas.Rect(0, 130, 1024, 138, Colour(0xC9A04A)), canvas.Rect(0, 232, 1024, 256, Colour(0x2A2C2E));
    PaintVehicleWindows(canvas, 30, 994, 46, 122, 11, Colour(0x2F6A50));
    // The doors go over the finished row of windows and hide those in their way, so this loop has
    // to follow the call above. The lettering then fits between them, as the first door ends at x
    // = 294 and the second starts at 730.
    for(float x : { 210.0f, 730.0f }) {
        canvas.Rect(x, 40, x + 84, 232, Colour(0x24503E));
        PaintVehicleWindows(canvas, x, x + 84, 50, 200, 2, Colour(0xE9E1CC));
    }
    WriteCentred(canvas, "CITY TRAM", 330, 146, 700, 222, Colour(0xE9D9A8));
    return { "tramside", canvas.ToImage() };
}

static Texture TramFront() {
    Canvas canvas(256, 256, Colour(0x2F6A50));
    canvas.Grain(0.06f, 6, 3, 5);
    canvas.Rect(0, 0, 256, 140, Colour(0xE9E1CC)), canvas.Rect(0, 140, 256, 147, Colour(0xC9A04A));
    canvas.Rect(64, 6, 192, 36, Colour(0x1E2224));
    WriteCentred(canvas, "4 HARBOUR", 68, 8, 188, 34, Colour(0xF0C050), 0.2f);
    PaintVehicleWindows(canvas, 14, 242, 46, 130, 1, Colour(0x24503E));
    // The wiper lies across the windscreen and so is painted after it.
    canvas.Line(128, 128, 90, 60, 3, Colour(0x1E2224));
    for(float x : { 44.0f, 212.0f })
        canvas.Ellipse(x, 186, 17, 17, Colour(0x8E9694)), canvas.Ellipse(x, 186, 13, 13, Colour(0xFFF4D0));
    canvas.Rect(20, 226, 236, 256, Colour(0x2A2C2E));
    return { "tramfront", canvas.ToImage() };
}

static Texture FerrySide() {
    Canvas canvas(1024, 512, Colour(0xF2F0E8));
    canvas.Grain(0.05f, 6, 4, 4);
    // These bands meet those of the stern, which is half as high: red starts at 318 of 512 here
    // and at 159 of 256 there. Move a band in one picture and the other has to follow.
    canvas.Rect(0, 330, 1024, 470, Colour(0x1F4668)), canvas.Rect(0, 318, 1024, 330, Colour(0xD0483A));
    canvas.Rect(0, 470, 1024, 512, Colour(0x7A2E26));
    PaintVehicleWindows(canvas, 40, 980, 40, 92, 22, Colour(0xD8D6CC));
    PaintVehicleWindows(canvas, 40, 980, 140, 190, 18, Colour(0xD8D6CC));
    for(int i = 0; i < 16; i++)
        canvas.Ellipse(90 + float(i) * 56, 272, 14, 14, Colour(0x2A3640));
    WriteCentred(canvas, "BAY LINE", 300, 340, 730, 460, Colour(0xF4EEDC), 0.19f);
    return { "ferryside", canvas.ToImage() };
}

// The same bands as on the sides, and the gate for cars.
static Texture FerryStern() {
    Canvas canvas(256, 256, Colour(0xF2F0E8));
    canvas.Grain(0.05f, 6, 4, 4);
    canvas.Rect(0, 165, 256, 235, Colour(0x1F4668)), canvas.Rect(0, 159, 256, 165, Colour(0xD0483A));
    canvas.Rect(0, 235, 256, 256, Colour(0x7A2E26));
    PaintVehicleWindows(canvas, 12, 244, 20, 46, 8, Colour(0xD8D6CC));
    // The gate ends at row 159, where the red line begins, so it seems to stand on it.
    canvas.Rect(50, 66, 206, 159, Colour(0x36424A)), canvas.Rect(55, 71, 201, 159, Colour(0xC2C6C0));
    for(float y = 84; y < 159; y += 15) // its ribs
        canvas.Rect(55, y, 201, y + 3, Colour(0x949C9A));
    for(float x : { 24.0f, 232.0f })
        canvas.Ellipse(x, 112, 9, 9, Colour(0xD0483A)), canvas.Ellipse(x, 112, 5, 5, Colour(0xF2F0E8)); // lifebelts
    WriteCentred(canvas, "ISLAND MAID", 34, 168, 222, 210, Colour(0xF4EEDC), 0.18f);
    return { "ferrystern", canvas.ToImage() };
}

// A black hull with a white band and painted ports.
static Texture ShipSide() {
    Canvas canvas(1024, 128, Colour(0x22262A));
    canvas.Grain(0.1f, 10, 4, 8);
    canvas.Rect(0, 0, 1024, 8, Colour(0xB08A40)), canvas.Rect(0, 26, 1024, 54, Colour(0xEDE8DA));
    // The ports have the hull's colour, which makes them look like openings in the white band. The
    // last of the 17 ends at x = 926.
    for(int i = 0; i < 17; i++)
        canvas.Rect(40 + float(i) * 54, 31, 62 + float(i) * 54, 49, Colour(0x22262A));
    canvas.Rect(0, 98, 1024, 128, Colour(0x7A3426));
    return { "shipside", canvas.ToImage() };
}

static Texture ShipStern() {
    Canvas canvas(256, 256, Colour(0x22262A));
    canvas.Grain(0.1f, 10, 4, 9);
    const Colour gold(0xC89A44);
    canvas.Frame(6, 4, 250, 132, 6, gold);
    for(int i = 0; i < 5; i++) {
        const float x = 26 + float(i) * 42;
        // A gold plate, the glass on it, then the bars across: each step leaves 3 pixels or more
        // of the gold before it in view.
        canvas.Rect(x - 3, 21, x + 35, 83, gold), canvas.Rect(x, 24, x + 32, 80, Colour(0x2E4454));
        canvas.Rect(x + 14, 24, x + 18, 80, gold), canvas.Rect(x, 50, x + 32, 53, gold);
    }
    WriteCentred(canvas, "NORTH STAR", 30, 92, 226, 124, Colour(0xE8C878), 0.18f);
    canvas.Rect(0, 196, 256, 256, Colour(0x7A3426));
    return { "shipstern", canvas.ToImage() };
}

static Texture Runway() {
    Canvas canvas(512, 512);
    canvas.Each([](int x, int y, Colour) {
        const float u = float(x) / 512, v = float(y) / 512;
        // Tyre marks are darkest within 0.05 of the middle and gone at 0.2 from it. The noise is
        // drawn out along the runway, and at full strength takes 0.14 off the brightness.
        const float rubber = 0.14f * SmoothStep(0.2f, 0.05f, std::abs(u - 0.5f)) * Clouds(u * 3, v, 8, 3, 6);
        return Colour(0x86868A) * (0.84f + 0.2f * Clouds(u, v, 40, 3, 5) - rubber);
    });
    // One dash of the centre line: 260 painted rows and 252 bare ones, so repeats along v give an
    // even broken line.
    canvas.Rect(248, 60, 264, 320, Colour(0xEDEBE2).WithAlpha(0.9f));
    canvas.Rect(14, 0, 24, 512, Colour(0xEDEBE2).WithAlpha(0.85f)),
        canvas.Rect(488, 0, 498, 512, Colour(0xEDEBE2).WithAlpha(0.85f));
    return { "runway", canvas.ToImage() };
}

// All signs share this shape, eight times as wide as high. Border and text have one colour, so a
// caller picks just two that stand out from each other.
static Texture Board(const char *name, const char *text, uint32_t board, uint32_t letters) {
    Canvas canvas(512, 64, Colour(board));
    canvas.Frame(4, 4, 508, 60, 3, Colour(letters));
    WriteCentred(canvas, text, 14, 6, 498, 58, Colour(letters), 0.16f);
    return { name, canvas.ToImage() };
}

// Two wings with a lamp behind their panes.
static Texture StationDoor() {
    Canvas canvas(256, 256, Colour(0x2E3A40));
    for(float x : { 12.0f, 132.0f }) {
        // One row at a time, as the colour changes with height. Counter, reflection and frame
        // follow, since they lie before the light of the hall.
        for(int y = 0; y < 200; y++) // the hall behind: bright above, a counter below
            canvas.Rect(x + 12, 18 + float(y), x + 100, 19 + float(y),
                        Mix(Colour(0xF6E4B4), Colour(0xA88A5C), float(y) / 200));
        canvas.Rect(x + 12, 138, x + 100, 218, Colour(0x6E5238).WithAlpha(0.7f));
        canvas.Line(x + 30, 218, x + 92, 18, 10, Colour(0xFFFFFF).WithAlpha(0.14f));
        canvas.Frame(x, 6, x + 112, 250, 2, Colour(0x1A2226));
        canvas.Rect(x + 12, 224, x + 100, 244, Colour(0x9A8A58)); // where feet push
    }
    // The handles stand on the inner posts, one at either side of the gap between the wings.
    for(float x : { 112.0f, 138.0f })
        canvas.Rect(x, 110, x + 6, 170, Colour(0xD8C890));
    return { "stationdoor", canvas.ToImage() };
}

// Glass in white bars, for greenhouses and station roofs.
static Texture Panes(const char *name, uint32_t frame, uint32_t glass) {
    return MakeTile(name, 256, [=](float u, float v) {
        // Without a shift between rows the bricks become a straight grid of 6 by 4 panes.
        // WaitingRoom draws its bars in the same grid, so the two change together.
        const Brick b = FindBrick(u, v, 6, 4, 0, 0, 3);
        const float shine = 0.7f + 0.5f * Clouds(u, v, 3, 4, 7);
        return Mix(Colour(frame), Colour(glass) * shine, SmoothStep(0.04f, 0.07f, b.edge));
    });
}

// The same panes at night, 4 m wide and high: lamps over benches, the timetable between them, and nobody there.
static Texture WaitingRoom(const char *name, uint32_t frame) {
    constexpr int SIZE = 256;
    Canvas canvas(SIZE, SIZE);
    canvas.Each([](int, int y, Colour) { return Mix(Colour(0xF4D698), Colour(0x96683C), float(y) / SIZE); });
    canvas.Rect(0, 226, SIZE, SIZE, Colour(0x5E4630)); // the floor
    for(float x : { 64.0f, 192.0f }) {
        // Six faint discs, from radius 44 down to 14, lie over each other. Each covers 12 percent,
        // so the glow builds up to about 54 percent at the middle and fades outwards in steps.
        for(float r = 44; r > 8; r -= 6)
            canvas.Ellipse(x, 40, r, r * 0.7f, Colour(0xFFF0C0).WithAlpha(0.12f));
        canvas.Rect(x - 1, 0, x + 1, 34, Colour(0x3A3430)), canvas.Ellipse(x, 38, 13, 7, Colour(0xFFF8E0));
        canvas.Rect(x - 46, 196, x + 46, 204, Colour(0x7A3E2C)),
            canvas.Rect(x - 46, 176, x + 46, 190, Colour(0x8A4A34));
        for(float leg : { -38.0f, 34.0f })
            canvas.Rect(x + leg, 204, x + leg + 4, 228, Colour(0x2E2A28));
    }
    canvas.Rect(96, 84, 160, 148, Colour(0x1F4668));
    // Six lines of the timetable, each with a long entry and a short one.
    for(float y = 94; y < 144; y += 9)
        canvas.Rect(102, y, 128, y + 3, Colour(0xF0D890)), canvas.Rect(136, y, 154, y + 3, Colour(0xE8E4D8));
    // The bars come last, as the room lies behind them. Both loops include the two outer edges,
    // where half of a 4 pixel bar falls outside; the next repeat brings the other half.
    for(int i = 0; i <= 6; i++)
        canvas.Rect(float(i * SIZE) / 6 - 2, 0, float(i * SIZE) / 6 + 2, SIZE, Colour(frame));
    for(int i = 0; i <= 4; i++)
        canvas.Rect(0, float(i * SIZE) / 4 - 2, SIZE, float(i * SIZE) / 4 + 2, Colour(frame));
    return { name, canvas.ToImage() };
}

// Crops in rows.
static Texture Beds() {
    return MakeTile("beds", 512, [](float u, float v) {
        // 0 on a row of plants and 1 midway between two: v = 0.125 gives 1.5, half a row from the
        // nearest, and so 1. Twelve rows over three beds make four to a bed.
        const float row = std::abs(v * 12 - std::round(v * 12)) * 2;
        const Brick bed = FindBrick(u, v, 4, 3, 0, 0, 11);
        static const uint32_t plants[] = { 0x5E8A3C, 0x7FA048, 0x3F6A3A, 0x8A9A50, 0xA0506A, 0xC8B04A };
        const float leaves = Clouds(u, v, 50, 2, 12);
        const Colour soil = Colour(0x6A4E36) * (0.7f + 0.6f * Clouds(u, v, 40, 3, 13));
        const Colour path = Colour(0x9A8A6C) * (0.8f + 0.3f * leaves);
        const Colour green = Colour(plants[bed.id % 6]) * (0.6f + 0.8f * leaves);
        // From the inside out: plants near the row, soil between the rows, and the path over both
        // along the edge of each bed.
        return Mix(path, Mix(green, soil, SmoothStep(0.35f, 0.6f, row)), SmoothStep(0.05f, 0.08f, bed.edge));
    });
}

static Texture Court() {
    Canvas canvas(512, 256, Colour(0xB0603E));
    canvas.Grain(0.08f, 8, 4, 3);
    const Colour line(0xF2EEE2);
    canvas.Frame(20, 16, 492, 240, 4, line), canvas.Rect(254, 16, 258, 240, line);
    // The blue disc is 4 pixels smaller than the pale one and leaves a ring. Both cover the
    // halfway line, so they have to come after it.
    canvas.Ellipse(256, 128, 42, 42, line), canvas.Ellipse(256, 128, 38, 38, Colour(0x3E6E8A));
    // The outer side of each box falls on the border of the court: 20 at the left, and 412 + 80 =
    // 492 at the right.
    for(float x : { 20.0f, 412.0f })
        canvas.Frame(x, 84, x + 80, 172, 4, line);
    return { "court", canvas.ToImage() };
}

static Texture Pane() {
    Image image(64, 64);
    for(int y = 0; y < 64; y++)
        for(int x = 0; x < 64; x++) {
            // x + y is constant along a diagonal, so this gives one slanting streak 10 pixels wide
            // and one of 3 beside it. Pixel (30, 40) has 70 % 64 = 6 and lies in the wide one.
            const bool shine = (x + y) % 64 < 10 || ((x + y) % 64 > 16 && (x + y) % 64 < 20);
            const bool rim = x < 2 || y < 2 || x > 61 || y > 61;
            // Opacity carries most of the picture: 87 for the glass, 148 for the streaks and 238
            // for the rim, which wins where they overlap.
            image.At(x, y) = rim ? Rgba{ 210, 222, 224, 238 } : Rgba{ 196, 220, 226, uint8_t(shine ? 148 : 87) };
        }
    return { "glasspane", std::move(image), TEXTURE_PLAIN };
}

static Texture RopeTexture(const char *name, uint32_t colour) {
    // Four rows are enough, as Rope does not change along its length.
    return { name, Rope(64, 4, colour).ToImage(), TEXTURE_PLAIN };
}

// The order counts: the dictionary "tallship" takes these by index. A further entry would reach
// MakeThinThings by itself, but the dictionary only if added there.
static std::vector<Texture> ThinOfShip() { return { RopeTexture("rope", 0x4A3C2E), RopeTexture("furled", 0xDCD4C0) }; }

// Taken by index for the dictionary "bridge", so the hanger stays first and the lattice second.
// The lattice has the same colour as "bridgesteel" there.
static std::vector<Texture> ThinOfBridge() {
    return { RopeTexture("hanger", 0x46645C), { "bridgelattice", Lattice(0x4E7068).ToImage(), TEXTURE_BLOCKS_SOFT } };
}

std::vector<Texture> MakeThinThings() {
    std::vector<Texture> all = ThinOfShip();
    // The temporary list lives until the copy is done; the entries are copied into all, behind
    // those of the ship.
    std::ranges::copy(ThinOfBridge(), std::back_inserter(all));
    return all;
}

// Names need to be unique only within one dictionary: "crane" and "bluecrane" use the same three
// and differ in paint, so one model can wear either. Colours are often written twice, in a painted
// picture and in the plaster beside it, as with the ferry's white and the yellow of the crane;
// they have to change together.
std::vector<NamedDictionary> MakeLandmarkDictionaries() {
    // The variable slate holds the texture named "lead"; go by the name in quotes when looking for
    // it.
    const Texture slate = Seams("lead", 0x5E6A72, 0x7E8A90, 6, 3), copper = Seams("copper", 0x6FA08E, 0x4A7A6E, 8, 5);
    const Texture sandstone = Ashlar("sandstone", 0xD9C49C, 4, 8, 0.16f, 6);
    return {
        { "glass", { Pane() } },
        { "chapel", { ChurchWall(), ChurchDoor(), Plaster("limewash", 0xF0EBDF, 9), slate } },
        { "townhall",
          { sandstone, copper, Board("hallsign", "TOWN HALL", 0x2E4A40, 0xEAD9A4),
            Board("gunsign", "GUNS", 0x7A2A22, 0xF4E8C8), Board("toolsign", "TOOLS", 0x2A4A6A, 0xF4E8C8),
            Board("clothessign", "CLOTHES", 0x5A3A6A, 0xF4E8C8) } },
        { "beacon", { Beacon(), Ashlar("granite", 0x9A958C, 3, 6, 0.2f, 8), Plaster("ironwork", 0x2E3C3A, 3) } },
        { "crane",
          { LatticeAndCable(0xD8A030), Plaster("cranepaint", 0xD8A030, 4), Plaster("cranegrey", 0x5A6268, 5) } },
        { "bluecrane",
          { LatticeAndCable(0x3A74A0), Plaster("cranepaint", 0x3A74A0, 4), Plaster("cranegrey", 0x5A6268, 5) } },
        { "ferry",
          { FerrySide(), FerryStern(), Plaster("ferrywhite", 0xF2F0E8, 6), Plaster("ferrydeck", 0x4E7A66, 7) } },
        { "tallship",
          { ShipSide(), ShipStern(), Ashlar("shipdeck", 0x9A7448, 2, 16, 0.25f, 31), Plaster("sailcloth", 0xEDE6D2, 32),
            ThinOfShip()[0], ThinOfShip()[1] } },
        { "terminal",
          { Panes("terminalglass", 0xE8E6DE, 0x7FA6B4), WaitingRoom("terminallit", 0x56606A),
            Seams("terminalroof", 0x4A6A78, 0x6A8490, 10, 8),
            Board("ferrysign", "ISLAND FERRY", 0x1F4668, 0xF4EEDC) } },
        { "depot",
          { Ashlar("depotbrick", 0x9A5A42, 8, 24, 0.3f, 11), Panes("sawglass", 0x4E5A54, 0x8FB0B8),
            Seams("sawroof", 0x6E7478, 0x8A6A54, 8, 12) } },
        { "tram", { TramSide(), TramFront(), Plaster("tramroof", 0x8E9694, 13) } },
        { "airfield", { Runway(), Plaster("taxiway", 0x8C8C8E, 15) } },
        { "hangar",
          { Corrugated("hangarwall", 0x9AAAAE, 16), Corrugated("hangarroof", 0x6E8288, 17),
            Board("hangarsign", "NORTH BAY AIR", 0xE9E6DA, 0x2C5A7C) } },
        { "airport",
          { Panes("towerglass", 0xE6E6E2, 0x5E8496), Plaster("towerwhite", 0xE8E6E0, 18),
            Board("airsign", "AIRFIELD", 0x2C5A7C, 0xF4F0E2) } },
        { "bridge",
          { ThinOfBridge()[0], ThinOfBridge()[1], Plaster("bridgesteel", 0x4E7068, 19),
            Ashlar("bridgestone", 0x9C968A, 3, 6, 0.2f, 20) } },
        { "garden",
          { Beds(), Panes("greenhouse", 0xF0F0EA, 0xA8C8C0), Ashlar("gardenwall", 0xA8684C, 12, 36, 0.2f, 21) } },
        { "garage",
          { Ashlar("garagebrick", 0xB0674C, 12, 36, 0.2f, 41), Plaster("garagefloor", 0x8C8C88, 42),
            Board("spraysign", "FRESH PAINT", 0x2F6C7A, 0xF4F0E2), Board("salvagesign", "SALVAGE", 0x4A4A44, 0xE8C060),
            Board("fusesign", "SLOW FUSE", 0x8A2C22, 0xF4F0E2), Board("keysign", "TURN THE KEY", 0x8A2C22, 0xF4F0E2),
            Board("buttonsign", "ONE BUTTON", 0x8A2C22, 0xF4F0E2), Board("exportsign", "EXPORT", 0x2C5A7C, 0xF4F0E2),
            Board("patrolsign", "BEACH PATROL", 0xE9E6DA, 0xB04030), Board("cabsign", "CAB RANK", 0xE0B030, 0x202020),
            Board("firesign", "FIRE STATION", 0xB02A20, 0xF4F0E2), Board("boatsign", "BOATHOUSE", 0x2C5A7C, 0xF4F0E2),
            Board("freightsign", "FREIGHT", 0x5A4A3A, 0xE8E0C8), Board("hornsign", "FOG HORN", 0x5A6A70, 0xF4F0E2),
            Board("presssign", "PRESS", 0x4A4A44, 0xE8C060) } },
        { "station",
          { Plaster("stationstone", 0xDCD6C8, 53), StationDoor(), Board("hospitalsign", "HOSPITAL", 0xF4F0E2, 0xB02A20),
            Board("policesign", "POLICE", 0x24407C, 0xF4F0E2) } },
        { "school", { Court(), Plaster("courtwall", 0xC8B48C, 22) } },
        { "fountain",
          { Ashlar("basin", 0xC8BCA2, 4, 4, 0.12f, 23), Plaster("fountainwater", 0x6A9CA8, 24),
            Plaster("bronze", 0x6A8A6E, 25) } },
        { "mall",
          { Panes("mallroof", 0xF0EEE6, 0xA8C4D2), Ashlar("mallfloor", 0xC9BDA6, 4, 4, 0.14f, 52),
            Board("exitsign", "TO THE TOWN HALL", 0x2E4A40, 0xEAD9A4) } },
        { "seafloor",
          { MakeTile(
              "seabed", 256, // dark, as little light comes down there: where it ends, the sea looks the same
              [](float u, float v) { return Mix(Colour(0x0A161C), Colour(0x182622), Clouds(u, v, 4, 5, 26)); }) } },
    };
}

} // namespace democity
