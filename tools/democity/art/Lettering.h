#pragma once

#include "art/Paint.h"

#include <string>

namespace democity {

using Strokes = std::vector<std::vector<Vec2>>; // lines of points; a capital stands between y = 0 and 1

struct Letter {
    float width;
    Strokes strokes;
};
Letter FindLetter(char letter); // of ASCII; a blank for what has no shape
Strokes ReadStrokes(const char *text);

// Writes with a round pen, between a baseline and a line `height` above it.
// Returns the width; draws nothing when `draw` is false.
float WriteLetters(Canvas &canvas, const std::string &text, float x, float baseline, float height, float weight,
                   Colour colour, bool draw = true);

// Fits the text into a box, in its middle.
void WriteCentred(Canvas &canvas, const std::string &text, float x0, float y0, float x1, float y1, Colour colour,
                  float weight = 0.15f);

} // namespace democity
