#pragma once

#include "base/Vector.h"

#include <string>
#include <vector>

namespace democity {

// 32-bit picture; row 0 is the top one.
struct Image {
    int width = 0, height = 0;
    std::vector<Rgba> pixels;

    Image() = default;
    Image(int w, int h, Rgba fill = { 0, 0, 0, 255 }) : width(w), height(h), pixels(size_t(w) * size_t(h), fill) {}

    Rgba &At(int x, int y) { return pixels[size_t(y) * size_t(width) + size_t(x)]; }
    const Rgba &At(int x, int y) const { return pixels[size_t(y) * size_t(width) + size_t(x)]; }
    // Repeats at its edges, as a texture on a wall does.
    Rgba Wrapped(int x, int y) const { return At(((x % width) + width) % width, ((y % height) + height) % height); }

    bool HasAlpha() const;
    Image HalfSize() const; // next mip level; colours are weighted by alpha, so that leaves get no dark rim
    bool SavePng(const std::string &path) const;
};

} // namespace democity
