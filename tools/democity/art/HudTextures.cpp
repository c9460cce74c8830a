/*
 * Paints the pictures of the heads-up display in code and returns them as one list of named
 * textures. Each picture starts as a canvas, is painted from back to front and ends in MakeSprite
 * under its name. Signs other than the arrows stand on the round plate from Disc, and shapes with
 * slanted sides go through Fill. The radar's ring, the scopes and the viewfinder are worked out
 * pixel by pixel from distances instead. The pictures share only constants, so the order in which
 * they are painted does not matter.
 */
#include "art/HudTextures.h"

#include "art/Lettering.h"
#include "art/Sprite.h"
#include "base/Polygons.h"

namespace democity {

constexpr int SIZE = 64;
// A round sign on the radar: who waits there or what happens, as a letter or two. The legend has the words.
struct Badge {
    // The name becomes the texture's name; the letters must fit the box of 36 by 28 pixels that
    // AddSigns gives them.
    const char *name, *letters;
    uint32_t colour;
};
// Nine entries share the letters "FM" and are told apart by colour alone, so another one needs a
// colour of its own.
static const Badge badges[] = {
    { "radar_avery", "O", 0xC8553D }, { "radar_biker", "B", 0x4A4A50 }, { "radar_cortez", "T", 0x3E6E8A },
    { "radar_diaz", "I", 0xB03A48 },  { "radar_kent", "P", 0x8A5A9A },  { "radar_lawyer", "V", 0x5E7E4A },
    { "radar_phil", "N", 0x6E5A3E },  { "bikers", "MC", 0x4A4A50 },     { "boatyard", "BY", 0x2E6E9A },
    { "club", "BS", 0xC0407A },       { "cubans", "KI", 0x3A7AB0 },     { "filmstudio", "PH", 0x8A6A3A },
    { "haitians", "GU", 0x4A7A5A },   { "hardware", "HW", 0x9A6A3A },   { "radar_strip", "AU", 0xB04A8A },
    { "icecream", "IC", 0xE08AA0 },   { "kcabs", "TX", 0xD8A830 },      { "lovefist", "FB", 0xA03040 },
    { "printworks", "TH", 0x5A6A7A }, { "SunYard", "EX", 0xD08A30 },    { "ririv", "RA", 0x3E8A7A },
    { "RWildstyle", "FM", 0x8A3AA0 }, { "RFlash", "FM", 0xC84A9A },     { "RKchat", "FM", 0x4A6A9A },
    { "RFever", "FM", 0xD07A30 },     { "RVRock", "FM", 0x8A3030 },     { "RQXPR", "FM", 0x3A8A8A },
    { "REspantoso", "FM", 0xB08A30 }, { "REmotion", "FM", 0x5A5AA0 },   { "RWave", "FM", 0x3A9AB8 },
};

// Stacks three circles, each covering the middle of the last: 4 pixels of ink, 3 of paper, then
// the sign's colour up to radius 24. Whatever AddSigns paints on top keeps within those 24 pixels,
// so the rim stays whole.
static Canvas Disc(uint32_t colour) {
    Canvas canvas(SIZE, SIZE, CLEAR);
    canvas.Ellipse(32, 32, 31, 31, INK), canvas.Ellipse(32, 32, 27, 27, PAPER);
    canvas.Ellipse(32, 32, 24, 24, Colour(colour));
    return canvas;
}

// A filled polygon of any shape.
static void Fill(Canvas &canvas, const std::vector<Vec2> &shape, Colour colour) {
    // Nine sample points in each pixel give slanted edges ten steps of coverage instead of a hard
    // staircase.
    constexpr int SAMPLES = 3;
    for(int y = 0; y < canvas.Height(); y++)
        for(int x = 0; x < canvas.Width(); x++) {
            int inside = 0;
            for(int k = 0; k < SAMPLES * SAMPLES; k++) {
                // k % 3 picks the column and k / 3 the row, so the points lie at 1/6, 1/2 and 5/6
                // of the pixel.
                const Vec2 p{ float(x) + (float(k % SAMPLES) + 0.5f) / SAMPLES,
                              float(y) + (float(k / SAMPLES) + 0.5f) / SAMPLES };
                inside += IsInside(shape, p);
            }
            // The share of points inside becomes the opacity: 4 of 9 blends at 0.44, and none
            // leaves the pixel as it was.
            canvas.Blend(x, y, colour, float(inside) / (SAMPLES * SAMPLES));
        }
}

// The player: points up, where he looks.
static Canvas Arrow(uint32_t colour) {
    Canvas canvas(SIZE, SIZE, CLEAR);
    // Rows count downwards, so the corner at y = 3 is the tip and the one at y = 49 the notch in
    // the tail. Ink goes first; the smaller shape on top leaves it showing as an outline.
    Fill(canvas, { { 7, 61 }, { 32, 49 }, { 57, 61 }, { 32, 3 } }, INK);
    Fill(canvas, { { 15, 52 }, { 32, 43 }, { 49, 52 }, { 32, 13 } }, Colour(colour));
    return canvas;
}

static void AddSigns(std::vector<Texture> &textures) {
    for(const Badge &badge : badges) {
        Canvas canvas = Disc(badge.colour);
        WriteCentred(canvas, badge.letters, 14, 18, 50, 46, PAPER, 0.2f);
        textures.push_back(MakeSprite(badge.name, canvas));
    }
    Canvas north = Disc(0x2A3238);
    WriteCentred(north, "N", 16, 15, 48, 49, PAPER, 0.22f);
    textures.push_back(MakeSprite("radar_north", north));
    textures.push_back(MakeSprite("radar_centre", Arrow(0xF6F2E6)));
    textures.push_back(MakeSprite("arrow", Arrow(0xD0109A)));

    Canvas gun = Disc(0x5A5E62);
    Fill(gun, { { 14, 31 }, { 21, 31 }, { 18, 46 }, { 28, 46 }, { 32, 31 }, { 50, 31 }, { 50, 22 }, { 14, 22 } },
         PAPER);
    textures.push_back(MakeSprite("gun", gun));
    Canvas save = Disc(0x3E7E5A); // a bed for the night
    save.Rect(13, 22, 17, 46, PAPER), save.Rect(13, 34, 51, 40, PAPER), save.Rect(47, 34, 51, 46, PAPER);
    save.Ellipse(24, 30, 5, 4, PAPER), save.Rect(30, 28, 50, 34, PAPER);
    textures.push_back(MakeSprite("radar_save", save));
    Canvas house = Disc(0x4A8A4A);
    Fill(house, { { 12, 31 }, { 18, 31 }, { 18, 47 }, { 46, 47 }, { 46, 31 }, { 52, 31 }, { 32, 12 } }, PAPER);
    // The door has the plate's own colour and so looks like a hole. The value is written twice and
    // has to change in both places, as with the screen of the phone below.
    house.Rect(28, 35, 36, 47, Colour(0x4A8A4A));
    textures.push_back(MakeSprite("property", house));
    Canvas spray = Disc(0xC8703A);
    spray.Rect(26, 26, 42, 48, PAPER), spray.Rect(30, 19, 38, 26, PAPER);
    for(float y : { 16.0f, 21.0f, 26.0f })
        spray.Ellipse(18, y, 2.5f, 2.5f, PAPER);
    textures.push_back(MakeSprite("spray", spray));
    Canvas shirt = Disc(0x4A6AA8);
    // Corners follow the outline in order, as Fill joins each to the next. Left and right mirror
    // each other about x = 32: 10 and 54, 16 and 48.
    Fill(shirt,
         { { 10, 25 },
           { 16, 33 },
           { 21, 30 },
           { 21, 49 },
           { 43, 49 },
           { 43, 30 },
           { 48, 33 },
           { 54, 25 },
           { 41, 16 },
           { 23, 16 } },
         PAPER);
    textures.push_back(MakeSprite("tshirt", shirt));
    Canvas phone = Disc(0x3A8A9A);
    phone.Rect(24, 13, 40, 51, PAPER), phone.Rect(27, 17, 37, 29, Colour(0x3A8A9A));
    // Whole-number division gives the row: key 5 is in column 2, row 1, and covers x from 35 to
    // 37.5 and y from 38 to 41.
    for(int i = 0; i < 9; i++)
        phone.Rect(27 + 4 * float(i % 3), 33 + 5 * float(i / 3), 29.5f + 4 * float(i % 3), 36 + 5 * float(i / 3), INK);
    textures.push_back(MakeSprite("phone", phone));
    Canvas goal = Disc(0xD83A48);
    goal.Ellipse(32, 32, 10, 10, PAPER);
    textures.push_back(MakeSprite("radar_waypoint", goal));
}

// The ring round the radar: clear inside.
static Texture Ring() {
    constexpr int WIDE = 256;
    Canvas canvas(WIDE, WIDE, CLEAR);
    canvas.Each([](int x, int y, Colour) {
        const float r = std::hypot(float(x) + 0.5f - WIDE / 2, float(y) + 0.5f - WIDE / 2);
        // With its limits swapped SmoothStep falls as r grows, so the product is a band: solid
        // from 109.5 to 125.5, with soft edges on both sides.
        const float ring = SmoothStep(127, 125.5f, r) * SmoothStep(108, 109.5f, r);
        const float edge = SmoothStep(112, 114, r) * SmoothStep(123, 121, r); // a pale line between dark ones
        return Mix(INK, Colour(0xD8DCD8), edge * 0.85f).WithAlpha(ring);
    });
    return MakeSprite("radardisc", canvas);
}

// One quarter of a scope, its centre in the lower right corner; the game mirrors it.
static Texture Scope(const char *name, bool thin) {
    constexpr int WIDE = 256;
    Canvas canvas(WIDE, WIDE, INK);
    canvas.Each([thin](int x, int y, Colour) {
        // Distances run from the right and bottom edges, as the centre of the view lies in that
        // corner; the last pixel is half a pixel away from both.
        const float dx = WIDE - float(x) - 0.5f, dy = WIDE - float(y) - 0.5f, r = std::hypot(dx, dy);
        // Mirroring doubles the line: 1.6 covers two pixels here and four on screen, 0.9 one and
        // two.
        const float dark = SmoothStep(232, 244, r), line = thin ? 0.9f : 1.6f;
        float cross = dx < line || dy < line ? 1.0f : 0.0f;
        if(!thin && r > 110) // thick posts further out
            cross = dx < 5 || dy < 5 ? 1.0f : 0.0f;
        // Marks lie at 22, 44, 66 and 88, all short of the thick posts at 110. They are off the
        // mirror's edge, so they get their full width here.
        for(int mark = 1; mark < 5 && cross < 1; mark++)
            if((std::abs(dx - 22 * float(mark)) < line && dy < 6) || (std::abs(dy - 22 * float(mark)) < line && dx < 6))
                cross = 1;
        // All pixels are ink and only the opacity differs. Taking the larger value keeps the rim
        // fully dark where the cross runs into it.
        return INK.WithAlpha(std::max(dark, cross * 0.9f));
    });
    return MakeSprite(name, canvas);
}

static void AddSights(std::vector<Texture> &textures) {
    textures.push_back(Scope("sitesniper", false));
    textures.push_back(Scope("sitelaser", true));
    Canvas cross(SIZE, SIZE, CLEAR); // for rifles that are held before the eye
    for(Colour colour : { INK.WithAlpha(0.6f), PAPER }) {
        // Red above a half tells the paper pass from the ink pass. Ink comes first and reaches 1.8
        // further on each side, which leaves a dark border round the pale cross.
        const float half = colour.r > 0.5f ? 2.0f : 3.8f, grow = colour.r > 0.5f ? 0 : 1.8f; // seen in small windows
        cross.Rect(32 - half, 4 - grow, 32 + half, 22 + grow, colour),
            cross.Rect(32 - half, 42 - grow, 32 + half, 60 + grow, colour);
        cross.Rect(4 - grow, 32 - half, 22 + grow, 32 + half, colour),
            cross.Rect(42 - grow, 32 - half, 60 + grow, 32 + half, colour);
        cross.Ellipse(32, 32, half, half, colour);
    }
    textures.push_back(MakeSprite("siteM16", cross));
    // Light is added to the view: black shows nothing.
    constexpr int WIDE = 128;
    Canvas rocket(WIDE, WIDE, Colour(0, 0, 0));
    const Colour glow(0.9f, 1, 0.9f);
    // The black bars come after the frame and cut its top and bottom open between x = 30 and 98,
    // which leaves a bracket at either side.
    rocket.Frame(14, 14, 114, 114, 3, glow), rocket.Rect(30, 10, 98, 20, Colour(0, 0, 0)),
        rocket.Rect(30, 108, 98, 118, Colour(0, 0, 0));
    rocket.Rect(63, 34, 65, 94, glow), rocket.Rect(34, 63, 94, 65, glow);
    for(int i = 1; i < 5; i++)
        rocket.Rect(56, 64 + 7 * float(i), 72, 65 + 7 * float(i), glow);
    textures.push_back(MakeSprite("siterocket", rocket));
    // White even where nothing shows, so that smoothing between pixels brings no dark fringe to
    // the dot.
    Canvas dot(32, 32, Colour(1, 1, 1, 0));
    dot.Each([](int x, int y, Colour) {
        return Colour(1, 1, 1).WithAlpha(SmoothStep(15, 1, std::hypot(float(x) - 15.5f, float(y) - 15.5f)));
    });
    textures.push_back(MakeSprite("laserdot", dot));
    // A quarter of a camera's frame, like the scopes.
    Canvas finder(WIDE, WIDE, CLEAR);
    finder.Each([](int x, int y, Colour) {
        const float dx = WIDE - float(x), dy = WIDE - float(y);
        // Two strips, each three pixels wide, meet in an angle; mirrored, they make the four
        // corners of the frame.
        const bool corner = (dx > 84 && dx < 88 && dy > 50 && dy < 88) || (dy > 84 && dy < 88 && dx > 50 && dx < 88);
        const bool middle = (dx < 2 && dy < 14) || (dy < 2 && dx < 14);
        // The larger of the two distances darkens the edge as a square, not as a circle like the
        // scopes.
        const float rim = SmoothStep(112, 127, std::max(dx, dy));
        return corner || middle ? PAPER : INK.WithAlpha(rim * 0.85f);
    });
    textures.push_back(MakeSprite("viewfinder_128", finder));
}

static Texture Fist() {
    Canvas canvas(SIZE, SIZE, CLEAR);
    const Colour skin(0xD8A07C), shade(0xA86E50);
    // The whole hand is painted in ink, 2.5 pixels larger, before any skin. Outlining part by part
    // would leave ink between the fingers.
    for(const bool outline : { true, false }) {
        const float g = outline ? 2.5f : 0;
        const Colour fill = outline ? INK : skin;
        canvas.Rect(12 - g, 22 - g, 48 + g, 48 + g, fill);
        for(int i = 0; i < 4; i++)
            canvas.Ellipse(17 + 9 * float(i), 20, 5.2f + g, 7 + g, fill);
        canvas.Ellipse(46, 37, 8 + g, 6 + g, fill),
            canvas.Rect(20 - g, 46 - g, 42 + g, 60 + g, outline ? INK : Colour(0x4A6A8A));
    }
    for(int i = 1; i < 4; i++)
        canvas.Rect(11.5f + 9 * float(i), 15, 13 + 9 * float(i), 34, shade);
    canvas.Rect(30, 36, 48, 38, shade);
    return MakeSprite("fist", canvas);
}

std::vector<Texture> MakeHudTextures() {
    std::vector<Texture> textures{ Fist(), Ring() };
    AddSigns(textures);
    AddSights(textures);
    return textures;
}

} // namespace democity
