#include "art/Paint.h"
#include "vehicles/Shell.h"

// One picture for all vehicles, so that a street full of them needs one texture.
namespace democity {

const char *const VEHICLE_TEXTURES = "machines";
const char *const BLUR_TEXTURE = "rotorblur";
const char *const SURROUNDINGS_TEXTURE = "surroundings";

constexpr int SIZE = 256, CELL = 32;

struct Cell {
    int x, y, width, height; // in cells of 32 pixels
};

static Cell CellOf(Swatch swatch) {
    switch(swatch) {
    case LAMP: return { 0, 1, 2, 1 };
    case REAR_LAMP: return { 2, 1, 2, 1 };
    case GRILLE: return { 4, 1, 2, 1 };
    case PLATE: return { 6, 1, 2, 1 };
    case TAXI_SIGN: return { 0, 2, 2, 1 };
    case POLICE_SIGN: return { 2, 2, 2, 1 };
    case MEDIC_SIGN: return { 4, 2, 1, 1 };
    case FIRE_SIGN: return { 5, 2, 2, 1 };
    case HAZARD: return { 0, 3, 2, 1 };
    case BUS_SIGN: return { 2, 3, 4, 1 };
    case AIR_SIGN: return { 0, 4, 4, 1 };
    case WINDOWS: return { 4, 4, 4, 1 };
    case CHECKERS: return { 6, 3, 2, 1 };
    case RIM: return { 0, 5, 2, 2 };
    case TYRE: return { 2, 5, 1, 1 };
    case SEAT: return { 3, 5, 1, 1 };
    case DASH: return { 4, 5, 2, 1 };
    case WOOD: return { 6, 5, 1, 1 };
    case CANVAS: return { 7, 5, 1, 1 };
    case CAMOUFLAGE: return { 2, 6, 2, 1 };
    case INDICATOR: return { 4, 6, 1, 1 };
    case BLUE_LIGHT: return { 5, 6, 1, 1 };
    case RED_LIGHT: return { 6, 6, 1, 1 };
    case RED: return { 7, 6, 1, 1 };
    case RUBBER: return { 0, 0, 1, 1 };
    case BLACK: return { 1, 0, 1, 1 };
    case CHROME: return { 2, 0, 1, 1 };
    case STEEL: return { 3, 0, 1, 1 };
    case DARK_GLASS: return { 4, 0, 1, 1 };
    case WHITE:
    case NUM_SWATCHES: break;
    }
    return { 5, 0, 1, 1 };
}

Vec2 SwatchPoint(Swatch swatch, Vec2 uv) {
    const Cell c = CellOf(swatch);
    const float edge = 1.5f; // pixels that stay free, so that neighbours do not shine through
    const auto place = [&](int first, int count, float t) {
        return (float(first * CELL) + edge + Clamp(t, 0, 1) * (float(count * CELL) - 2 * edge)) / SIZE;
    };
    return { place(c.x, c.width, uv.x), place(c.y, c.height, uv.y) };
}

// Letters of five by seven dots, enough for what stands on vehicles.
static void Letters(Canvas &c, float x, float y, float size, const char *text, Colour colour) {
    static const std::pair<char, const char *> glyphs[] = {
        { 'A', "01110100011000111111100011000110001" }, { 'B', "11110100011000111110100011000111110" },
        { 'C', "01111100001000010000100001000001111" }, { 'D', "11110100011000110001100011000111110" },
        { 'E', "11111100001000011110100001000011111" }, { 'F', "11111100001000011110100001000010000" },
        { 'H', "10001100011000111111100011000110001" }, { 'I', "11111001000010000100001000010011111" },
        { 'L', "10000100001000010000100001000011111" }, { 'M', "10001110111010110101100011000110001" },
        { 'N', "10001110011010110011100011000110001" }, { 'O', "01110100011000110001100011000101110" },
        { 'P', "11110100011000111110100001000010000" }, { 'R', "11110100011000111110101001001010001" },
        { 'S', "01111100001000001110000010000111110" }, { 'T', "11111001000010000100001000010000100" },
        { 'U', "10001100011000110001100011000101110" }, { 'X', "10001010100101000100010100101010001" },
        { 'Y', "10001100010101000100001000010000100" }, { '2', "01110100010000100010001000100011111" },
        { '4', "00010001100101010010111110001000010" }, { '7', "11111000010001000100010000100001000" },
    };
    for(; *text; text++, x += size * 6)
        for(const auto &[letter, dots] : glyphs)
            if(letter == *text)
                for(int i = 0; i < 35; i++)
                    if(dots[i] == '1')
                        c.Rect(x + float(i % 5) * size, y + float(i / 5) * size, x + float(i % 5 + 1) * size,
                               y + float(i / 5 + 1) * size, colour);
}

// From the hub, on the left, to the tips. One looks through it whenever one flies, so it is hardly there.
Image PaintBlur() {
    constexpr int LENGTH = 64, WIDTH = 8;
    Canvas c(LENGTH, WIDTH);
    c.Each([](int x, int, Colour) {
        const float out = (float(x) + 0.5f) / LENGTH;
        const bool isTip = out > 0.94f;
        return Colour(isTip ? 0xE8E4D8u : 0x9AA0A6u).WithAlpha(isTip ? 0.45f : 0.26f - 0.14f * out);
    });
    return c.ToImage();
}

// Sky with clouds above, a bright horizon, dark ground below.
Image PaintSurroundings() {
    constexpr int WIDTH = 64;
    Canvas c(WIDTH, WIDTH);
    c.Each([](int x, int y, Colour) {
        const float u = (float(x) + 0.5f) / WIDTH, v = (float(y) + 0.5f) / WIDTH;
        const float clouds = SmoothStep(0.45f, 0.7f, Clouds(u, v, 5, 3, 23));
        const Colour sky = Mix(Colour(0x6E9AC8u), Colour(0xDCE2E8u), 0.2f + 0.6f * clouds);
        const Colour horizon = Mix(sky, Colour(0xF0E8DAu), SmoothStep(0.22f, 0.42f, v));
        return Mix(horizon, Colour(0x201E1Cu), SmoothStep(0.44f, 0.56f, v));
    });
    return c.ToImage();
}

Image PaintVehicleSkin() {
    Canvas c(SIZE, SIZE, Colour(0.5f, 0.5f, 0.5f));
    const auto fill = [&](Swatch swatch, Colour colour) {
        const Cell cell = CellOf(swatch);
        c.Rect(float(cell.x * CELL), float(cell.y * CELL), float((cell.x + cell.width) * CELL),
               float((cell.y + cell.height) * CELL), colour);
        return Vec2{ float(cell.x * CELL), float(cell.y * CELL) };
    };
    fill(RUBBER, Colour(0x1C1C1Eu)), fill(BLACK, Colour(0x2A2B2Eu)), fill(STEEL, Colour(0x8C9094u));
    fill(DARK_GLASS, Colour(0x22303Au)), fill(WHITE, Colour(0xECECE8u)), fill(RED, Colour(0xB0241Eu));
    fill(BLUE_LIGHT, Colour(0x2A5AE0u)), fill(RED_LIGHT, Colour(0xE02A24u)), fill(INDICATOR, Colour(0xE88A20u));
    Vec2 p = fill(CHROME, Colour(0xC8CCD0u));
    for(int i = 0; i < CELL; i++) // sky above, ground below
        c.Rect(p.x, p.y + float(i), p.x + CELL, p.y + float(i + 1),
               Mix(Colour(0xF0F4F8u), Colour(0x6A6E70u), i < 14 ? float(i) / 28 : 0.95f - float(i - 14) / 40));

    p = fill(LAMP, Colour(0xB8BCC0u));
    c.Rect(p.x + 3, p.y + 3, p.x + 61, p.y + 29, Colour(0xE4E8ECu));
    for(float x = p.x + 6; x < p.x + 58; x += 4)
        c.Rect(x, p.y + 4, x + 1, p.y + 28, Colour(0xC4CCD4u));
    c.Ellipse(p.x + 20, p.y + 16, 11, 10, Colour(0xFFFCF0u)), c.Ellipse(p.x + 46, p.y + 16, 9, 9, Colour(0xF4F4F0u));
    p = fill(REAR_LAMP, Colour(0x8A1612u));
    c.Rect(p.x + 2, p.y + 3, p.x + 38, p.y + 29, Colour(0xC8241Cu)),
        c.Rect(p.x + 40, p.y + 3, p.x + 50, p.y + 29, Colour(0xE89030u));
    c.Rect(p.x + 52, p.y + 3, p.x + 62, p.y + 29, Colour(0xE8E4E0u));
    for(float y = p.y + 8; y < p.y + 29; y += 6)
        c.Rect(p.x + 2, y, p.x + 62, y + 1, Colour(0x501010u).WithAlpha(0.5f));
    p = fill(GRILLE, Colour(0x141518u));
    for(float y = p.y + 3; y < p.y + 30; y += 5)
        c.Rect(p.x + 1, y, p.x + 63, y + 2, Colour(0x80868Cu));
    c.Rect(p.x + 30, p.y + 1, p.x + 34, p.y + 31, Colour(0xB0B4B8u));
    p = fill(PLATE, Colour(0xE8E4CCu));
    c.Frame(p.x + 1, p.y + 1, p.x + 63, p.y + 31, 1.5f, Colour(0x204070u));
    c.Rect(p.x + 4, p.y + 4, p.x + 60, p.y + 8, Colour(0x3A78B0u));
    Letters(c, p.x + 9, p.y + 13, 1.9f, "HB47", Colour(0x1A2A50u));

    p = fill(TAXI_SIGN, Colour(0xF0C020u)), Letters(c, p.x + 9, p.y + 8, 2.2f, "TAXI", Colour(0x201C18u));
    p = fill(POLICE_SIGN, Colour(0xECECE8u)), Letters(c, p.x + 4, p.y + 10, 1.6f, "POLICE", Colour(0x1E3A78u));
    p = fill(MEDIC_SIGN, Colour(0xECECE8u));
    c.Rect(p.x + 12, p.y + 4, p.x + 20, p.y + 28, Colour(0x2A9A50u)),
        c.Rect(p.x + 4, p.y + 12, p.x + 28, p.y + 20, Colour(0x2A9A50u));
    p = fill(FIRE_SIGN, Colour(0xB0241Eu)), Letters(c, p.x + 9, p.y + 8, 2.2f, "FIRE", Colour(0xF4E8C0u));
    p = fill(HAZARD, Colour(0xF0C020u));
    for(float x = -32; x < 64; x += 20)
        for(int y = 0; y < CELL; y++)
            c.Rect(std::max(p.x, p.x + x + float(y)), p.y + float(y), Clamp(p.x + x + float(y) + 10, p.x, p.x + 64),
                   p.y + float(y + 1), Colour(0x1C1A18u));
    p = fill(BUS_SIGN, Colour(0x18181Cu)), Letters(c, p.x + 8, p.y + 8, 2.4f, "2 HARBOUR", Colour(0xF0A830u));
    p = fill(AIR_SIGN, Colour(0xECECE8u)), Letters(c, p.x + 8, p.y + 8, 2.4f, "BLUE FIN", Colour(0x2060A0u));
    p = fill(WINDOWS, Colour(0xECECE8u));
    for(float x = p.x + 6; x < p.x + 126; x += 12)
        c.Ellipse(x, p.y + 14, 3.4f, 5, Colour(0x24303Au));
    p = fill(CHECKERS, Colour(0xECECE8u));
    for(int i = 0; i < 32; i++)
        if((i + i / 8) % 2)
            c.Rect(p.x + float(i % 8) * 8, p.y + float(i / 8) * 8, p.x + float(i % 8 + 1) * 8,
                   p.y + float(i / 8 + 1) * 8, Colour(0x1C1C20u));

    p = fill(RIM, Colour(0x1A1A1Cu)); // tyre and wheel as seen from the side
    const float m = 32;
    c.Ellipse(p.x + m, p.y + m, 31, 31, Colour(0x202022u)), c.Ellipse(p.x + m, p.y + m, 27, 27, Colour(0x2A2A2Cu));
    c.Ellipse(p.x + m, p.y + m, 21, 21, Colour(0x9CA0A4u)),
        c.Ellipse(p.x + m, p.y + m, 18.5f, 18.5f, Colour(0x3A3C40u));
    for(int i = 0; i < 5; i++) {
        const float turn = float(i) * 1.2566f + 0.3f;
        c.Line(p.x + m, p.y + m, p.x + m + 19 * std::cos(turn), p.y + m + 19 * std::sin(turn), 6, Colour(0xB4B8BCu));
    }
    c.Ellipse(p.x + m, p.y + m, 5.5f, 5.5f, Colour(0xD0D4D8u)),
        c.Ellipse(p.x + m, p.y + m, 2.5f, 2.5f, Colour(0x50545Au));
    p = fill(TYRE, Colour(0x1E1E20u));
    for(float y = p.y + 2; y < p.y + 32; y += 6)
        c.Rect(p.x, y, p.x + 32, y + 2, Colour(0x111113u));
    p = fill(SEAT, Colour(0x4A4440u));
    for(float x = p.x + 4; x < p.x + 32; x += 6)
        c.Rect(x, p.y, x + 1, p.y + 32, Colour(0x35302Cu));
    p = fill(DASH, Colour(0x2A2826u));
    c.Ellipse(p.x + 14, p.y + 14, 7, 7, Colour(0xD8D8D0u)),
        c.Ellipse(p.x + 14, p.y + 14, 5.5f, 5.5f, Colour(0x141416u));
    c.Ellipse(p.x + 30, p.y + 14, 5, 5, Colour(0xB0B0A8u)),
        c.Rect(p.x + 42, p.y + 6, p.x + 58, p.y + 22, Colour(0x161A20u));
    p = fill(WOOD, Colour(0x8A6440u));
    for(float y = p.y + 7; y < p.y + 32; y += 8)
        c.Rect(p.x, y, p.x + 32, y + 1.2f, Colour(0x50381Eu));
    p = fill(CANVAS, Colour(0x6A6A48u));
    for(float x = p.x + 7; x < p.x + 32; x += 8)
        c.Rect(x, p.y, x + 1.5f, p.y + 32, Colour(0x505036u));
    p = fill(CAMOUFLAGE, Colour(0x5E6440u));
    for(int y = 0; y < CELL; y++)
        for(int x = 0; x < 64; x++) {
            const float n = Clouds(float(x) / 64, float(y) / 64, 5, 2, 21);
            if(n < 0.44f || n > 0.57f)
                c.Blend(int(p.x) + x, int(p.y) + y, n < 0.44f ? Colour(0x463E28u) : Colour(0x7A7C52u));
        }
    return c.ToImage();
}

} // namespace democity
