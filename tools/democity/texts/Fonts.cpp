#include "texts/Fonts.h"

#include "art/Lettering.h"
#include "base/Polygons.h"
#include "formats/Textures.h"
#include "renderer/hud/FontWidths.h"
#include "texts/Buttons.h"

#include <algorithm>
#include <cmath>

namespace democity {

// A font is a picture of 16 letters in a row, each in a cell that is 32 units wide and 40 high. The last row is cut off
// by the picture's edge. One letter stands behind it, the ! of headings: there the picture begins anew, and the game
// finds it in the cell of the blank, which is never drawn.
static const int CELL_WIDTH = 32, CELL_HEIGHT = 40, COLUMNS = 16, LAST_ROW = 12;
static const int BEHIND_LAST_ROW = (LAST_ROW + 1) * COLUMNS;

// Positions are those of the middle of the pen. The game writes most texts with cells that look about as wide as here,
// but the names of places and missions with cells nearly twice as wide: their letters are drawn narrow, on more pixels.
struct Face {
    float pen, stretch, slant;
    float cellStretch; // how wide the game shows a unit
};
static const Face title = { 3.5f, 0.94f, 0.2f, 1.89f }, body = { 4.3f, 0.95f, 0, 1 },
                  heading = { 5.0f, 0.92f, 0.12f, 1 };

static const float BASELINE = 28.5f, CAPITAL = 21;
// The game shows the cells of the last row a little taller than the others.
static const float LAST_BASELINE = 27.6f, LAST_CAPITAL = 20.3f;

enum Accent { PLAIN, GRAVE, ACUTE, CIRCUMFLEX, TILDE, DOTS, CEDILLA };
static const char *const accentStrokes[] = {
    "",
    "-.1 .2 .05 .03",
    ".1 .2 -.05 .03",
    "-.14 .03 0 .2 .14 .03",
    "-.17 .07 -.08 .16 .08 .06 .17 .15",
    "-.12 .1 -.11 .1|.11 .1 .12 .1",
    "",
};

struct AccentedLetter {
    char capital, small;
    Accent accent;
};
// From code 128 on first the capitals, then the sharp s, then the small letters.
static const AccentedLetter accentedLetters[] = {
    { 'A', 'a', GRAVE },       { 'A', 'a', ACUTE },   { 'A', 'a', CIRCUMFLEX }, { 'A', 'a', TILDE },
    { '\1', '\2', PLAIN },     { 'C', 'c', CEDILLA }, { 'E', 'e', GRAVE },      { 'E', 'e', ACUTE },
    { 'E', 'e', CIRCUMFLEX },  { 'E', 'e', DOTS },    { 'I', '\3', GRAVE },     { 'I', '\3', ACUTE },
    { 'I', '\3', CIRCUMFLEX }, { 'I', '\3', DOTS },   { 'O', 'o', GRAVE },      { 'O', 'o', ACUTE },
    { 'O', 'o', CIRCUMFLEX },  { 'O', 'o', TILDE },   { 'U', 'u', GRAVE },      { 'U', 'u', ACUTE },
    { 'U', 'u', CIRCUMFLEX },  { 'U', 'u', DOTS },
};
static const int NUM_ACCENTED = std::size(accentedLetters);
static const int FIRST_ACCENTED = 128 - ' ';

static Letter FindShape(char letter) {
    switch(letter) {
    case '\1': return { 0.92f, ReadStrokes("0 0 .4 1 .92 1|.46 1 .46 0 .92 0|.14 .33 .46 .33|.46 .52 .84 .52") };
    case '\2':
        return { 0.92f, ReadStrokes("e .22 .33 .22 .33 0 360|.46 .66 .46 0|.46 .36 .92 .36|e .69 .33 .23 .33 5 318") };
    case '\3': return { 0.02f, ReadStrokes("0 .66 0 0") };
    case '\4':
        return { 0.52f, ReadStrokes("0 0 0 .76|e .22 .76 .22 .22 0 180|.44 .76 .24 .54|e .26 .27 .26 .27 -110 90") };
    case '\5': return { 0.5f, ReadStrokes("c .25 .25 .25 135 350|.073 .427 .25 .58 .25 .7|.25 1 .26 1") };
    default: return FindLetter(letter);
    }
}

static Letter WithAccent(char base, Accent accent) {
    Letter letter = FindShape(base);
    const bool isCapital = base >= 'A' && base <= 'Z';
    if(accent == PLAIN)
        return letter;
    const float middle = letter.width / 2;
    if(accent == CEDILLA) {
        letter.strokes.push_back({ { middle, 0 }, { middle + 0.04f, -0.12f }, { middle - 0.08f, -0.24f } });
        return letter;
    }
    if(isCapital) // makes room
        for(std::vector<Vec2> &stroke : letter.strokes)
            for(Vec2 &point : stroke)
                point.y *= 0.84f;
    for(std::vector<Vec2> stroke : ReadStrokes(accentStrokes[accent])) {
        for(Vec2 &point : stroke)
            point = { point.x + middle, point.y + (isCapital ? 0.96f : 0.79f) };
        letter.strokes.push_back(stroke);
    }
    return letter;
}

// What stands in a cell. Headings have cells of their own in the second font.
struct Shape {
    Letter letter;
    const Face *face;
};

static Shape FindShapeOfCell(int font, int index) {
    const Face *const face = font == 0 ? &title : &body;
    if(font == 1) {
        static const struct {
            int first, last;
            char letter;
        } headingCells[] = { { 93, 93, '$' },    { 94, 94, '(' },   { 95, 95, ')' },
                             { 144, 153, '0' },  { 154, 154, ':' }, { 155, 180, 'A' },
                             { 206, 206, '\'' }, { 207, 207, '.' }, { BEHIND_LAST_ROW, BEHIND_LAST_ROW, '!' } };
        for(const auto &cells : headingCells)
            if(index >= cells.first && index <= cells.last)
                return { FindLetter(char(cells.letter + index - cells.first)), &heading };
        if(index >= 181 && index < 181 + NUM_ACCENTED) {
            const AccentedLetter &letter = accentedLetters[index - 181];
            return { WithAccent(letter.capital, letter.accent), &heading };
        }
        if(index == 203)
            return { FindShape('\4'), &heading };
        if(index == 204)
            return { WithAccent('N', TILDE), &heading };
        if(index == 205)
            return { FindShape('\5'), &heading };
    }
    const int accented = index - FIRST_ACCENTED;
    if(accented < 0)
        return { FindLetter(char(index + ' ')), face };
    if(accented < NUM_ACCENTED)
        return { WithAccent(accentedLetters[accented].capital, accentedLetters[accented].accent), face };
    if(accented == NUM_ACCENTED)
        return { FindShape('\4'), face };
    if(accented <= 2 * NUM_ACCENTED) {
        const AccentedLetter &letter = accentedLetters[accented - NUM_ACCENTED - 1];
        return { WithAccent(letter.small, letter.accent), face };
    }
    switch(accented - 2 * NUM_ACCENTED - 1) {
    case 0: return { WithAccent('N', TILDE), face };
    case 1: return { WithAccent('n', TILDE), face };
    case 2: return { FindShape('\5'), face };
    default: return { FindLetter(' '), face };
    }
}

// The HUD writes health, armour and the stars of the wanted level as letters.
static std::vector<Vec2> FindSymbol(int font, int index) {
    std::vector<Vec2> outline;
    if(font != 1)
        return outline;
    if(index == '{' - ' ') // a heart
        for(int i = 40; i-- > 0;) {
            const float t = float(i) / 40 * 2 * PI, s = std::sin(t);
            outline.push_back({ 0.65f * s * s * s, 0.53f + 0.035f * (13 * std::cos(t) - 5 * std::cos(2 * t) -
                                                                     2 * std::cos(3 * t) - std::cos(4 * t)) });
        }
    if(index == '<' - ' ') // a shield
        outline = { { -0.5f, 0.5f }, { -0.38f, 0.2f }, { 0, -0.08f }, { 0.38f, 0.2f },   { 0.5f, 0.5f },
                    { 0.5f, 0.92f }, { 0.25f, 0.95f }, { 0, 1.08f },  { -0.25f, 0.95f }, { -0.5f, 0.92f } };
    if(index == '>' - ' ') // a star
        for(int i = 10; i-- > 0;) {
            const float turn = float(i) / 10 * 2 * PI, r = i % 2 ? 0.27f : 0.62f;
            outline.push_back({ r * std::sin(turn), 0.47f + r * std::cos(turn) });
        }
    return outline;
}

static float DistanceToSegment(Vec2 p, Vec2 a, Vec2 b) {
    const float dx = b.x - a.x, dy = b.y - a.y, length = dx * dx + dy * dy;
    const float t = length > 0 ? Clamp(((p.x - a.x) * dx + (p.y - a.y) * dy) / length, 0, 1) : 0;
    return std::hypot(p.x - a.x - t * dx, p.y - a.y - t * dy);
}

// Lines of a letter as it shall look, in units of the cell's height; in the middle of its width and narrowed where it
// would not fit.
static Strokes Place(const Shape &shape, int index, float width) {
    const bool isLast = index / COLUMNS >= LAST_ROW;
    const float baseline = isLast ? LAST_BASELINE : BASELINE, capital = isLast ? LAST_CAPITAL : CAPITAL;
    Strokes strokes = shape.letter.strokes;
    float left = 1000, right = -1000;
    for(std::vector<Vec2> &stroke : strokes)
        for(Vec2 &p : stroke) {
            p = { (p.x * shape.face->stretch + p.y * shape.face->slant) * CAPITAL, baseline - p.y * capital };
            left = std::min(left, p.x), right = std::max(right, p.x);
        }
    const float room = std::max(width - 1 - shape.face->pen, 0.0f);
    const float narrow = right - left > room ? room / (right - left) : 1;
    for(std::vector<Vec2> &stroke : strokes)
        for(Vec2 &p : stroke)
            p.x = (p.x - (left + right) / 2) * narrow + width / 2;
    return strokes;
}

static float CoverageOfSymbol(const std::vector<Vec2> &symbol, Vec2 pixel, float width) {
    float coverage = 0;
    for(int i = 0; i < 64; i++) {
        const Vec2 p = { pixel.x + (float(i % 8) - 3.5f) / 8, pixel.y + (float(i / 8) - 3.5f) / 8 };
        coverage += IsInside(symbol, { (p.x - width / 2) / CAPITAL, (BASELINE - p.y) / CAPITAL }) / 64.0f;
    }
    return coverage;
}

static float DistanceToStrokes(const Strokes &strokes, Vec2 p) {
    float distance = 1000;
    for(const std::vector<Vec2> &stroke : strokes)
        for(size_t i = 0; i + 1 < stroke.size(); i++)
            distance = std::min(distance, DistanceToSegment(p, stroke[i], stroke[i + 1]));
    return distance;
}

static void DrawCell(Image &picture, int font, int index, int pixelsPerUnit) {
    const Shape shape = FindShapeOfCell(font, index);
    const float stretch = shape.face->cellStretch, width = float(fontWidths[font][index]) * stretch;
    const std::vector<Vec2> symbol = FindSymbol(font, index);
    const Strokes strokes = Place(shape, index, width);
    const float pen = std::min(shape.face->pen, width - 1), sharpness = float(pixelsPerUnit) / std::sqrt(stretch);
    const int left = index % COLUMNS * CELL_WIDTH * pixelsPerUnit;
    const int top = index / COLUMNS * CELL_HEIGHT * pixelsPerUnit % picture.height;
    const int bottom = index == BEHIND_LAST_ROW ? CELL_HEIGHT * pixelsPerUnit : picture.height - 1;
    for(int y = 0; y < CELL_HEIGHT * pixelsPerUnit && top + y < bottom; y++)
        for(int x = 0; x < CELL_WIDTH * pixelsPerUnit; x++) {
            const Vec2 pixel = { (float(x) + 0.5f) / float(pixelsPerUnit) * stretch,
                                 (float(y) + 0.5f) / float(pixelsPerUnit) };
            const float coverage = symbol.empty() ? (pen / 2 - DistanceToStrokes(strokes, pixel)) * sharpness + 0.5f
                                                  : CoverageOfSymbol(symbol, pixel, width);
            picture.At(left + x, top + y).a = uint8_t(std::lround(Clamp(coverage, 0, 1) * 255));
        }
}

static Texture MakeFont(const char *name, int font, int pixelsPerUnit) {
    const int side = COLUMNS * CELL_WIDTH * pixelsPerUnit;
    Image picture(side, side, { 255, 255, 255, 0 });
    for(int index = 1; index <= BEHIND_LAST_ROW; index++)
        DrawCell(picture, font, index, pixelsPerUnit);
    return { name, picture, TEXTURE_PLAIN, false };
}

void AddFonts(DataFolder &data) {
    data.AddFile("models/fonts.txd", WriteTextureDictionary({ MakeFont("font2", 0, 2), MakeFont("font1", 1, 1) }));
    AddButtons(data);
}

} // namespace democity
