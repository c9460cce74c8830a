/*
 * Draws eighteen pictures of 64 by 64 and packs them into one texture dictionary. Three makers
 * cover round buttons, shoulder buttons and sticks. Each paints from back to front, the dark rim,
 * then the lighter face, then the sign, because later shapes cover earlier ones.
 */
#include "texts/Buttons.h"

#include "art/Lettering.h"
#include "formats/Textures.h"

namespace democity {

static Texture MakeButton(const char *name, Colour colour, const char *sign) {
    Canvas canvas(64, 64, Colour(1, 1, 1, 0));
    canvas.Ellipse(32, 32, 30, 30, Colour(0x20242C));
    // Four pixels smaller all round, which leaves the dark disc showing as a rim.
    canvas.Ellipse(32, 32, 26, 26, Colour(0x3A404C));
    WriteCentred(canvas, sign, 8, 2, 56, 62, colour, 0.17f);
    return { name, canvas.ToImage(), TEXTURE_PLAIN, true };
}

static Texture MakeShoulder(const char *name, const char *sign) {
    Canvas canvas(64, 64, Colour(1, 1, 1, 0));
    canvas.Rect(3, 13, 61, 51, Colour(0x20242C));
    canvas.Rect(6, 16, 58, 48, Colour(0x3A404C));
    WriteCentred(canvas, sign, 6, 10, 58, 54, Colour(0xF0F0F0), 0.16f);
    return { name, canvas.ToImage(), TEXTURE_PLAIN, true };
}

// A stick seen from above, with an arrow in the direction that it shall go.
static Texture MakeStick(const char *name, const char *sign, float dx, float dy) {
    Canvas canvas(64, 64, Colour(1, 1, 1, 0));
    // A radius of 22 instead of 30 leaves about 10 pixels on each side for the arrow.
    canvas.Ellipse(32, 32, 22, 22, Colour(0x20242C));
    canvas.Ellipse(32, 32, 18, 18, Colour(0x59606E));
    WriteCentred(canvas, sign, 18, 14, 46, 50, Colour(0xF0F0F0), 0.18f);
    // Builds the arrow head from strokes across its direction. For (0, -1) it starts as a point at
    // (32, 1) and ends at y 9.5 with a stroke from x 40.5 to 23.5. Strokes 1.5 wide and half a
    // pixel apart leave no gaps. They lie square to the direction only while dx or dy is 0, so a
    // slanting arrow needs another formula.
    for(float i = 0; i < 9; i += 0.5f) {
        const float x = 32 + dx * (31 - i), y = 32 + dy * (31 - i);
        canvas.Line(x - dy * i, y - dx * i, x + dy * i, y + dx * i, 1.5f, Colour(0xFFC24A));
    }
    return { name, canvas.ToImage(), TEXTURE_PLAIN, true };
}

void AddButtons(DataFolder &data) {
    // The names go by shapes and the signs by letters: "cross" shows an A.
    data.AddFile("models/x360btns.txd", WriteTextureDictionary({
                                            MakeStick("thumblyu", "L", 0, -1),
                                            MakeStick("thumblyd", "L", 0, 1),
                                            MakeStick("thumblxl", "L", -1, 0),
                                            MakeStick("thumblxr", "L", 1, 0),
                                            MakeButton("cross", Colour(0x6FCF4E), "A"),
                                            MakeButton("circle", Colour(0xF0564A), "B"),
                                            MakeButton("square", Colour(0x4EA0F4), "X"),
                                            MakeButton("triangle", Colour(0xF5C73C), "Y"),
                                            MakeShoulder("l1", "LB"),
                                            MakeShoulder("l2", "LT"),
                                            MakeButton("l3", Colour(0xF0F0F0), "LS"),
                                            MakeShoulder("r1", "RB"),
                                            MakeShoulder("r2", "RT"),
                                            MakeButton("r3", Colour(0xF0F0F0), "RS"),
                                            MakeStick("thumbryu", "R", 0, -1),
                                            MakeStick("thumbryd", "R", 0, 1),
                                            MakeStick("thumbrxl", "R", -1, 0),
                                            MakeStick("thumbrxr", "R", 1, 0),
                                        }));
}

} // namespace democity
