/*
 * Paints the picture of a deed on a square of 512 pixels and hands it back as the one texture
 * "deed". MakeDeed lays paper, grain, borders, writing and seal in turn, and has DrawLighthouse
 * put a striped tower in the middle. Later strokes cover earlier ones, so the grain comes first
 * and leaves the ink even.
 */
#include "art/Papers.h"

#include "art/Lettering.h"

namespace democity {

// The whole drawing hangs on two numbers: x is the axis of the tower, foot the pixel row on which
// it stands.
static void DrawLighthouse(Canvas &canvas, float x, float foot) {
    const Colour ink(0x4A3B2C), red(0xB5482F), white(0xF4ECD8), lamp(0xE8B84A);
    for(float ray = -1; ray <= 1; ray += 0.5f)
        for(const float side : { -1.0f, 1.0f })
            canvas.Line(x + side * 26, foot - 203 + 6 * ray, x + side * 92, foot - 203 + 44 * ray, 2.5f, lamp);
    const int stripes = 7;
    for(int i = 0; i < stripes; i++) {
        const float top = foot - 180 + 180 * float(i) / stripes;
        // One pixel row at a time, since the tower widens on its way down: half is 17 at the top,
        // 24.5 midway and 32 at the foot.
        for(float y = top; y < top + 180.0f / stripes; y++) {
            const float half = Mix(17, 32, (y - foot + 180) / 180);
            canvas.Rect(x - half, y, x + half, y + 1, i % 2 ? white : red);
        }
    }
    canvas.Line(x - 17, foot - 180, x - 32, foot, 3, ink);
    canvas.Line(x + 17, foot - 180, x + 32, foot, 3, ink);
    canvas.Rect(x - 24, foot - 186, x + 24, foot - 180, ink);
    canvas.Rect(x - 12, foot - 214, x + 12, foot - 186, lamp);
    canvas.Frame(x - 13, foot - 215, x + 13, foot - 185, 3, ink);
    canvas.Ellipse(x, foot - 216, 17, 9, red);
    // Nine waves, each 28 pixels wide with a gap of one, reach from x - 130 to x + 130.
    for(int wave = 0; wave < 9; wave++) {
        const float left = x - 130 + 29 * float(wave);
        canvas.Line(left, foot + 6, left + 14, foot + 1, 3, ink);
        canvas.Line(left + 14, foot + 1, left + 28, foot + 6, 3, ink);
    }
}

std::vector<Texture> MakeDeed() {
    constexpr int SIZE = 512;
    const Colour paper(0xEBDDBB), ink(0x3B2F25), seal(0xA5322B);
    Canvas canvas(SIZE, SIZE, paper);
    canvas.Grain(0.09f, 7, 4, 81);
    canvas.Frame(18, 18, SIZE - 18, SIZE - 18, 4, ink);
    canvas.Frame(28, 28, SIZE - 28, SIZE - 28, 1.5f, ink);
    WriteCentred(canvas, "PELTO BAY", 80, 46, SIZE - 80, 100, ink);
    DrawLighthouse(canvas, SIZE / 2.0f, 350);
    WriteCentred(canvas, "1 x", 60, 250, 130, 290, ink);
    WriteCentred(canvas, "$ 9,000", 150, 378, SIZE - 150, 418, ink);
    WriteCentred(canvas, "N. Tallow", 56, 430, 226, 466, Colour(0x2A3E74), 0.1f);
    canvas.Line(56, 470, 236, 470, 1.5f, ink);
    canvas.Line(276, 470, 400, 470, 1.5f, ink);
    WriteCentred(canvas, "O. Quill", 280, 430, 396, 466, Colour(0x5A2A50), 0.1f);
    canvas.Ellipse(436, 430, 34, 34, seal);
    canvas.Ellipse(436, 430, 26, 26, seal * 1.25f);
    WriteCentred(canvas, "4", 418, 412, 454, 448, seal * 0.6f); // of four: nobody asks
    return { { "deed", canvas.ToImage() } };
}

} // namespace democity
