#include "art/Lettering.h"

#include <algorithm>
#include <cstring>

namespace democity {

// Each letter stands in a field one unit high, y up. Strokes are lists of points; "c x y r from to" is an arc in
// degrees, counter-clockwise.
struct Glyph {
    char letter;
    float width;
    const char *strokes;
};

static const Glyph glyphs[] = {
    { 'A', 0.72f, "0 0 .36 1 .72 0|.13 .33 .59 .33" },
    { 'B', 0.60f, "0 0 0 1 .3 1|c .3 .76 .24 -90 90|.3 .52 0 .52|.3 .52 .32 .52|c .32 .26 .26 -90 90|.32 0 0 0" },
    { 'C', 0.72f, "c .44 .5 .46 45 315" },
    { 'D', 0.68f, "0 0 0 1 .2 1|c .2 .5 .5 -90 90|.2 0 0 0" },
    { 'E', 0.54f, ".54 0 0 0 0 1 .54 1|0 .52 .46 .52" },
    { 'F', 0.52f, "0 0 0 1 .52 1|0 .52 .44 .52" },
    { 'G', 0.76f, "c .46 .5 .46 45 360|.92 .5 .56 .5" },
    { 'H', 0.66f, "0 0 0 1|.66 0 .66 1|0 .52 .66 .52" },
    { 'I', 0.02f, "0 0 0 1" },
    { 'J', 0.42f, ".42 1 .42 .24|c .2 .22 .22 180 360" },
    { 'K', 0.62f, "0 0 0 1|.6 1 0 .42|.2 .6 .62 0" },
    { 'L', 0.50f, "0 1 0 0 .5 0" },
    { 'M', 0.82f, "0 0 0 1 .41 .25 .82 1 .82 0" },
    { 'N', 0.68f, "0 0 0 1 .68 0 .68 1" },
    { 'O', 0.90f, "c .45 .5 .46 0 360" },
    { 'P', 0.58f, "0 0 0 1 .3 1|c .3 .73 .27 -90 90|.3 .46 0 .46" },
    { 'Q', 0.90f, "c .45 .5 .46 0 360|.55 .3 .9 -.06" },
    { 'R', 0.62f, "0 0 0 1 .3 1|c .3 .73 .27 -90 90|.3 .46 0 .46|.28 .46 .62 0" },
    { 'S', 0.58f, "c .3 .74 .25 30 270|c .29 .25 .25 -150 90" },
    { 'T', 0.64f, "0 1 .64 1|.32 1 .32 0" },
    { 'U', 0.66f, "0 1 0 .32|c .33 .33 .33 180 360|.66 .32 .66 1" },
    { 'V', 0.70f, "0 1 .35 0 .7 1" },
    { 'W', 1.00f, "0 1 .25 0 .5 .8 .75 0 1 1" },
    { 'X', 0.66f, "0 0 .66 1|0 1 .66 0" },
    { 'Y', 0.66f, "0 1 .33 .46 .66 1|.33 .46 .33 0" },
    { 'Z', 0.62f, "0 1 .62 1 0 0 .62 0" },
    { '0', 0.62f, "c .31 .69 .31 0 180|0 .69 0 .31|c .31 .31 .31 180 360|.62 .31 .62 .69" },
    { '1', 0.26f, "0 .78 .26 1 .26 0" },
    { '2', 0.56f, "c .28 .72 .27 -20 170|.53 .6 0 0 .56 0" },
    { '3', 0.56f, "c .27 .76 .24 -90 150|c .27 .27 .27 -150 90" },
    { '4', 0.62f, ".48 0 .48 1 0 .28 .62 .28" },
    { '5', 0.56f, ".52 1 .06 1 .02 .56|c .27 .3 .3 -150 125" },
    { '6', 0.58f, "c .29 .29 .29 0 360|.02 .38 .36 1" },
    { '7', 0.56f, "0 1 .56 1 .18 0" },
    { '8', 0.56f, "c .28 .76 .23 0 360|c .28 .27 .27 0 360" },
    { '9', 0.58f, "c .29 .71 .29 0 360|.56 .62 .22 0" },
    { '&', 0.74f, ".74 0 .16 .68|c .32 .78 .2 -30 210|.5 .68 .08 .36|c .28 .24 .24 140 330|.5 .14 .72 .42" },
    { '-', 0.32f, "0 .45 .32 .45" },
    { '.', 0.02f, "0 0 .01 0" },
    { '\'', 0.02f, "0 1 0 .78" },
    { '/', 0.40f, "0 0 .4 1" },
    { '!', 0.02f, "0 1 0 .32|0 0 .01 0" },
    { '+', 0.44f, "0 .45 .44 .45|.22 .67 .22 .23" },
    { ' ', 0.30f, "" },
};

static void Draw(Canvas &canvas, const char *strokes, float x, float baseline, float size, float pen, Colour colour) {
    while(*strokes) {
        const size_t length = std::strcspn(strokes, "|");
        const std::string stroke(strokes, length);
        strokes += length + (strokes[length] == '|');
        const char *at = stroke.c_str();
        const bool arc = *at == 'c';
        at += arc;
        std::vector<float> n;
        for(char *end; *at; at = end) {
            n.push_back(std::strtof(at, &end));
            if(end == at)
                break;
        }
        std::vector<Vec2> points;
        if(arc)
            for(int i = 0; i <= 16; i++) {
                const float turn = Mix(n[3], n[4], float(i) / 16) * PI / 180;
                points.push_back({ n[0] + n[2] * std::cos(turn), n[1] + n[2] * std::sin(turn) });
            }
        else
            for(size_t i = 0; i + 1 < n.size(); i += 2)
                points.push_back({ n[i], n[i + 1] });
        for(size_t i = 0; i + 1 < points.size(); i++)
            canvas.Line(x + points[i].x * size, baseline - points[i].y * size, x + points[i + 1].x * size,
                        baseline - points[i + 1].y * size, pen, colour);
    }
}

float WriteLetters(Canvas &canvas, const std::string &text, float x, float baseline, float height, float weight,
                   Colour colour, bool draw) {
    const float start = x, gap = height * (0.14f + weight);
    for(char c : text) {
        const Glyph *found =
            std::find_if(std::begin(glyphs), std::end(glyphs), [c](const Glyph &g) { return g.letter == c; });
        if(found == std::end(glyphs))
            found = std::end(glyphs) - 1;
        if(draw)
            Draw(canvas, found->strokes, x, baseline, height, height * weight, colour);
        x += found->width * height + gap;
    }
    return x - gap - start;
}

void WriteCentred(Canvas &canvas, const std::string &text, float x0, float y0, float x1, float y1, Colour colour,
                  float weight) {
    const float unit = WriteLetters(canvas, text, 0, 0, 1, weight, colour, false);
    const float height = std::min((y1 - y0) * 0.62f, (x1 - x0) * 0.88f / std::max(unit, 0.1f));
    WriteLetters(canvas, text, (x0 + x1 - unit * height) / 2, (y0 + y1 + height) / 2, height, weight, colour);
}

} // namespace democity
