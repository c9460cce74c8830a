#include "art/MenuTextures.h"

#include "art/Lettering.h"
#include "art/Sprite.h"

namespace democity {

// An enamel sign: a lighthouse over waves, and the name of the town.
static Texture Logo() {
    constexpr int SIZE = 256;
    Canvas canvas(SIZE, SIZE, CLEAR);
    canvas.Ellipse(128, 128, 126, 126, INK), canvas.Ellipse(128, 128, 120, 120, PAPER);
    canvas.Ellipse(128, 128, 113, 113, Colour(0x1F4668));
    canvas.Each([](int x, int y, Colour old) { // the sky brightens towards the sea
        const bool inside = std::hypot(float(x) - 127.5f, float(y) - 127.5f) < 112;
        const Colour sky = Mix(Colour(0x1F4668), Colour(0xE8A070), SmoothStep(20, 150, float(y)));
        return inside && y < 150 ? sky : old;
    });
    for(int side = -1; side <= 1; side += 2) // its light
        for(int k = 0; k < 26; k++) {
            const float t = float(k) / 26, x = 128 + float(side) * (14 + 96 * t);
            canvas.Ellipse(x, 62 - 10 * t, 4, 3 + 12 * t, Colour(0xFFF0B0).WithAlpha(0.22f * (1 - t)));
        }
    for(int band = 0; band < 5; band++) {
        const float y = 74 + 15 * float(band), half = 11 + 1.6f * float(band);
        canvas.Rect(128 - half, y, 128 + half, y + 15.5f, band % 2 ? PAPER : Colour(0xB83A30));
    }
    canvas.Rect(114, 70, 142, 75, INK), canvas.Rect(120, 54, 136, 70, Colour(0xFFF0B0));
    canvas.Rect(118, 50, 138, 55, INK), canvas.Ellipse(128, 50, 8, 6, INK);
    for(int wave = 0; wave < 3; wave++)
        for(int x = 16; x < 240; x++) {
            const float y = 152 + 9 * float(wave) + 3 * std::sin(float(x) * 0.13f + 2 * float(wave));
            if(std::hypot(float(x) - 128, y - 128) < 111)
                canvas.Rect(float(x), y, float(x) + 1, y + 3, Colour(0x9CC4D4).WithAlpha(0.9f));
        }
    canvas.Rect(4, 176, 252, 222, INK), canvas.Rect(8, 180, 248, 218, PAPER);
    WriteCentred(canvas, "PELTO BAY", 18, 184, 238, 214, Colour(0xB83A30), 0.2f);
    return MakeSprite("qx_logo", canvas);
}

static Texture Pointer() {
    Canvas canvas(64, 64, CLEAR);
    for(int y = 0; y < 60; y++) { // an arrow whose tip is the upper left corner
        const float row = float(y), right = y < 40 ? row * 0.72f : std::max(0.0f, (60 - row) * 0.5f);
        canvas.Rect(0, row, right + 3, row + 1, INK);
        if(y > 4 && y < 54)
            canvas.Rect(3, row, std::max(3.0f, right - 2), row + 1, PAPER);
    }
    return MakeSprite("mouse", canvas);
}

std::vector<Texture> MakeMenuSigns() { return { Logo(), Pointer() }; }

std::vector<Texture> MakeMenuIcons() {
    static const struct {
        const char *name, *label;
        uint32_t colour;
    } stations[] = {
        { "wildstyle", "1", 0x8A3AA0 }, { "flash", "2", 0xC84A9A },   { "kchat", "3", 0x4A6A9A },
        { "fever", "4", 0xD07A30 },     { "vrock", "5", 0x8A3030 },   { "qxpr", "6", 0x3A8A8A },
        { "espantoso", "7", 0xB08A30 }, { "emotion", "8", 0x5A5AA0 }, { "wave103", "9", 0x3A9AB8 },
        { "mp3", "CD", 0x5E6468 },
    };
    std::vector<Texture> textures;
    for(const auto &station : stations) { // records with a label in the middle
        Canvas canvas(128, 128, CLEAR);
        canvas.Ellipse(64, 64, 62, 62, INK);
        for(float r = 58; r > 36; r -= 4)
            canvas.Ellipse(64, 64, r, r, Colour(0x3A4046)),
                canvas.Ellipse(64, 64, r - 1.5f, r - 1.5f, Colour(0x1C2126));
        canvas.Ellipse(64, 64, 34, 34, PAPER), canvas.Ellipse(64, 64, 31, 31, Colour(station.colour));
        WriteCentred(canvas, station.label, 44, 44, 84, 84, PAPER, 0.2f);
        textures.push_back(MakeSprite(station.name, canvas));
    }
    for(const char *name : { "downOff", "downOn", "upOff", "upOn" }) {
        const bool isUp = name[0] == 'u', isOn = std::string(name).ends_with("On");
        Canvas canvas(64, 64, CLEAR);
        canvas.Rect(0, 0, 20, 20, INK),
            canvas.Rect(1.5f, 1.5f, 18.5f, 18.5f, isOn ? Colour(0xE8A070) : Colour(0x4A6A7E));
        for(int row = 0; row < 8; row++) {
            const float y = isUp ? 6 + float(row) : 13 - float(row);
            canvas.Rect(10 - float(row) * 0.8f, y, 10 + float(row) * 0.8f, y + 1, PAPER);
        }
        textures.push_back(MakeSprite(name, canvas));
    }
    return textures;
}

} // namespace democity
