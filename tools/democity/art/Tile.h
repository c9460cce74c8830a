#pragma once

#include "art/Paint.h"
#include "formats/Textures.h"

namespace democity {

using TileRule = std::function<Colour(float u, float v)>;

// A square picture that walls and ground repeat; the rule gives the colour of each place, 0 to 1 from the top left.
inline Texture MakeTile(const char *name, int size, const TileRule &rule) {
    Canvas canvas(size, size);
    canvas.Each(
        [&](int x, int y, Colour) { return rule((float(x) + 0.5f) / float(size), (float(y) + 0.5f) / float(size)); });
    return { name, canvas.ToImage() };
}

// 0 to 1, from the number of a brick.
inline float Unit(uint32_t id) { return float(id & 0xFFFF) / 65535; }

} // namespace democity
