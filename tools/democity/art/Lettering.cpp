#include "art/Lettering.h"

#include <algorithm>
#include <cstring>

namespace democity {

// Each letter stands in a field one unit high, y up. Strokes are lists of points; "c x y r from to" is an arc in
// degrees, counter-clockwise, and "e x y rx ry from to" one of an ellipse.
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
    { 'a', 0.54f, "e .27 .33 .27 .33 0 360|.54 .66 .54 0" },
    { 'b', 0.54f, "0 1 0 0|e .27 .33 .27 .33 0 360" },
    { 'c', 0.47f, "e .28 .33 .28 .33 45 315" },
    { 'd', 0.54f, "e .27 .33 .27 .33 0 360|.54 1 .54 0" },
    { 'e', 0.54f, "0 .36 .54 .36|e .27 .33 .27 .33 5 318" },
    { 'f', 0.40f, "c .34 .78 .2 55 180|.14 .78 .14 0|0 .62 .34 .62" },
    { 'g', 0.54f, "e .27 .33 .27 .33 0 360|.54 .66 .54 -.08|e .27 -.08 .27 .22 205 360" },
    { 'h', 0.50f, "0 1 0 0|e .25 .41 .25 .25 0 180|.5 .41 .5 0" },
    { 'i', 0.02f, "0 .66 0 0|0 .94 .01 .94" },
    { 'j', 0.18f, ".16 .66 .16 -.14|e 0 -.14 .16 .16 275 360|.16 .94 .17 .94" },
    { 'k', 0.46f, "0 1 0 0|.42 .66 0 .24|.15 .38 .46 0" },
    { 'l', 0.02f, "0 1 0 0" },
    { 'm', 0.80f, "0 .66 0 0|e .2 .44 .2 .22 0 180|.4 .44 .4 0|e .6 .44 .2 .22 0 180|.8 .44 .8 0" },
    { 'n', 0.50f, "0 .66 0 0|e .25 .41 .25 .25 0 180|.5 .41 .5 0" },
    { 'o', 0.58f, "e .29 .33 .29 .33 0 360" },
    { 'p', 0.54f, "0 .66 0 -.28|e .27 .33 .27 .33 0 360" },
    { 'q', 0.54f, "e .27 .33 .27 .33 0 360|.54 .66 .54 -.28" },
    { 'r', 0.36f, "0 .66 0 0|e .26 .4 .26 .26 65 180" },
    { 's', 0.43f, "e .22 .49 .2 .17 30 270|e .21 .16 .21 .16 -150 90" },
    { 't', 0.35f, ".14 .92 .14 .17|e .32 .17 .18 .17 180 275|0 .66 .33 .66" },
    { 'u', 0.50f, "0 .66 0 .25|e .25 .25 .25 .25 180 360|.5 .66 .5 0" },
    { 'v', 0.50f, "0 .66 .25 0 .5 .66" },
    { 'w', 0.74f, "0 .66 .185 0 .37 .6 .555 0 .74 .66" },
    { 'x', 0.48f, "0 0 .48 .66|0 .66 .48 0" },
    { 'y', 0.52f, "0 .66 .26 .04|.52 .66 .16 -.28" },
    { 'z', 0.46f, "0 .66 .46 .66 0 0 .46 0" },
    { '"', 0.22f, "0 1 0 .76|.22 1 .22 .76" },
    { '#', 0.66f, ".14 0 .24 1|.42 0 .52 1|0 .32 .62 .32|.04 .68 .66 .68" },
    { '$', 0.58f, "c .3 .74 .25 30 270|c .29 .25 .25 -150 90|.295 1.12 .295 -.12" },
    { '%', 0.72f, "c .15 .83 .16 0 360|c .57 .17 .16 0 360|.62 1 .1 0" },
    { '(', 0.16f, "e .32 .44 .32 .64 118 242" },
    { ')', 0.16f, "e -.16 .44 .32 .64 -62 62" },
    { '*', 0.40f, "0 .62 .4 .86|0 .86 .4 .62|.2 .98 .2 .5" },
    { ',', 0.07f, ".07 .02 0 -.18" },
    { ':', 0.02f, "0 .56 .01 .56|0 .04 .01 .04" },
    { ';', 0.07f, ".06 .56 .07 .56|.07 .02 0 -.18" },
    { '<', 0.46f, ".46 .78 0 .45 .46 .12" },
    { '=', 0.46f, "0 .6 .46 .6|0 .3 .46 .3" },
    { '>', 0.46f, "0 .78 .46 .45 0 .12" },
    { '?', 0.50f, "c .25 .75 .25 -45 170|.427 .573 .25 .42 .25 .3|.25 0 .26 0" },
    { '@', 0.92f, "e .45 .4 .19 .2 0 360|.64 .6 .64 .26|e .78 .28 .14 .14 180 360|e .46 .42 .46 .54 -14 300" },
    { '[', 0.20f, ".2 1.05 0 1.05 0 -.15 .2 -.15" },
    { '\\', 0.40f, "0 1 .4 0" },
    { ']', 0.20f, "0 1.05 .2 1.05 .2 -.15 0 -.15" },
    { '^', 0.40f, "0 .7 .2 1 .4 .7" },
    { '_', 0.36f, "c .18 .84 .13 0 360" }, // the game writes degrees with it
    { '`', 0.14f, "0 1 .14 .82" },
    { '{', 0.22f, ".22 1.05 .12 1 .12 .56 0 .45 .12 .34 .12 -.1 .22 -.15" },
    { '|', 0.02f, "0 1.1 0 -.2" },
    { '}', 0.22f, "0 1.05 .1 1 .1 .56 .22 .45 .1 .34 .1 -.1 0 -.15" },
    { ' ', 0.30f, "" },
};

Strokes ReadStrokes(const char *text) {
    Strokes strokes;
    while(*text) {
        const size_t length = std::strcspn(text, "|");
        const std::string stroke(text, length);
        text += length + (text[length] == '|');
        const bool isCircle = stroke[0] == 'c', isArc = isCircle || stroke[0] == 'e';
        std::vector<float> n;
        for(const char *at = stroke.c_str() + isArc; *at;) {
            char *end;
            n.push_back(std::strtof(at, &end));
            if(end == at)
                break;
            at = end;
        }
        if(isCircle)
            n.insert(n.begin() + 3, n[2]);
        std::vector<Vec2> points;
        if(isArc)
            for(int i = 0; i <= 16; i++) {
                const float turn = Mix(n[4], n[5], float(i) / 16) * PI / 180;
                points.push_back({ n[0] + n[2] * std::cos(turn), n[1] + n[3] * std::sin(turn) });
            }
        else
            for(size_t i = 0; i + 1 < n.size(); i += 2)
                points.push_back({ n[i], n[i + 1] });
        strokes.push_back(points);
    }
    return strokes;
}

Letter FindLetter(char letter) {
    const Glyph *found =
        std::find_if(std::begin(glyphs), std::end(glyphs), [=](const Glyph &g) { return g.letter == letter; });
    if(found == std::end(glyphs))
        found = std::end(glyphs) - 1;
    return { found->width, ReadStrokes(found->strokes) };
}

float WriteLetters(Canvas &canvas, const std::string &text, float x, float baseline, float height, float weight,
                   Colour colour, bool draw) {
    const float start = x, gap = height * (0.14f + weight);
    for(char c : text) {
        const Letter letter = FindLetter(c);
        if(draw)
            for(const std::vector<Vec2> &stroke : letter.strokes)
                for(size_t i = 0; i + 1 < stroke.size(); i++)
                    canvas.Line(x + stroke[i].x * height, baseline - stroke[i].y * height, x + stroke[i + 1].x * height,
                                baseline - stroke[i + 1].y * height, height * weight, colour);
        x += letter.width * height + gap;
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
