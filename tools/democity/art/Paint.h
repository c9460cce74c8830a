#pragma once

#include "base/Image.h"
#include "base/Random.h"

#include <functional>

// Tools for pictures made by rule. Everything repeats at the edges, so that walls and roads show no seams.
namespace democity {

struct Colour {
    float r = 0, g = 0, b = 0, a = 1;

    Colour() = default;
    constexpr Colour(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}
    // 0xRRGGBB, as a palette is written down.
    constexpr explicit Colour(uint32_t hex)
        : r(float(hex >> 16 & 255) / 255), g(float(hex >> 8 & 255) / 255), b(float(hex & 255) / 255) {}

    Colour operator*(float f) const { return { r * f, g * f, b * f, a }; }
    Colour operator*(Colour c) const { return { r * c.r, g * c.g, b * c.b, a * c.a }; }
    constexpr Colour WithAlpha(float alpha) const { return { r, g, b, alpha }; }
    float Brightness() const { return 0.3f * r + 0.59f * g + 0.11f * b; }
    Rgba ToRgba() const;
};

inline Colour Mix(Colour a, Colour b, float t) {
    return { Mix(a.r, b.r, t), Mix(a.g, b.g, t), Mix(a.b, b.b, t), Mix(a.a, b.a, t) };
}

// Smooth noise from 0 to 1 that repeats after `period` cells in both directions.
float Noise(float x, float y, int period, uint32_t seed);
// Several sizes of it, each half as strong as the one before.
float Clouds(float u, float v, int period, int octaves, uint32_t seed);

// Where a point lies in a wall of bricks, slabs or setts that repeats after u = 1 and v = 1.
struct Brick {
    uint32_t id; // differs from brick to brick
    float x, y;  // inside the brick, 0 to 1
    float edge;  // distance to its border, in the unit of the smaller side
};
Brick FindBrick(float u, float v, int columns, int rows, float shift, float jitter = 0, uint32_t seed = 1);

// A picture with fractional colours. Positions are in pixels, from the top left.
class Canvas {
public:
    Canvas(int width, int height, Colour fill = {})
        : m_width(width), m_height(height), m_pixels(size_t(width) * size_t(height), fill) {}

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    Colour &At(int x, int y) { return m_pixels[size_t(y) * size_t(m_width) + size_t(x)]; }
    const Colour &At(int x, int y) const { return m_pixels[size_t(y) * size_t(m_width) + size_t(x)]; }

    // Lays a colour over a pixel by its alpha times the coverage.
    void Blend(int x, int y, Colour colour, float coverage = 1);
    void Each(const std::function<Colour(int x, int y, Colour old)> &rule);
    void Rect(float x0, float y0, float x1, float y1, Colour colour); // edges are smooth
    void Ellipse(float cx, float cy, float rx, float ry, Colour colour);
    void Line(float x0, float y0, float x1, float y1, float thickness, Colour colour);
    void Frame(float x0, float y0, float x1, float y1, float thickness, Colour colour);
    // Makes the surface uneven: brightness changes by up to the amount.
    void Grain(float amount, int period, int octaves, uint32_t seed);
    void Paste(const Canvas &other, int x, int y);

    Image ToImage() const;

private:
    int m_width, m_height;
    std::vector<Colour> m_pixels;
};

} // namespace democity
