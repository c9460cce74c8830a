#include "art/Paint.h"

#include <algorithm>

namespace democity {

Rgba Colour::ToRgba() const {
    const auto byte = [](float v) { return uint8_t(Clamp(v, 0, 1) * 255 + 0.5f); };
    return { byte(r), byte(g), byte(b), byte(a) };
}

static float Corner(int x, int y, uint32_t seed) {
    uint32_t h = uint32_t(x) * 0x8DA6B343u ^ uint32_t(y) * 0xD8163841u ^ seed * 0xCB1AB31Fu;
    h = (h ^ h >> 15) * 0x2C1B3C6Du;
    h = (h ^ h >> 12) * 0x297A2D39u;
    return float((h ^ h >> 15) >> 8) / 16777216.0f;
}

float Noise(float x, float y, int period, uint32_t seed) {
    // Most calls ask for the same square as the call before them.
    struct Square {
        int x = -1 << 30, y = 0, period = 0;
        uint32_t seed = 0;
        float corners[4];
    };
    static thread_local Square squares[32];
    const int ix = int(std::floor(x)), iy = int(std::floor(y));
    Square &s = squares[(seed * 5 + uint32_t(period)) % 32];
    if(s.x != ix || s.y != iy || s.period != period || s.seed != seed) {
        s.x = ix, s.y = iy, s.period = period, s.seed = seed;
        const int x0 = (ix % period + period) % period, y0 = (iy % period + period) % period;
        const int x1 = x0 + 1 == period ? 0 : x0 + 1, y1 = y0 + 1 == period ? 0 : y0 + 1;
        s.corners[0] = Corner(x0, y0, seed), s.corners[1] = Corner(x1, y0, seed);
        s.corners[2] = Corner(x0, y1, seed), s.corners[3] = Corner(x1, y1, seed);
    }
    const float fx = SmoothStep(0, 1, x - float(ix)), fy = SmoothStep(0, 1, y - float(iy));
    return Mix(Mix(s.corners[0], s.corners[1], fx), Mix(s.corners[2], s.corners[3], fx), fy);
}

float Clouds(float u, float v, int period, int octaves, uint32_t seed) {
    float sum = 0, strength = 0.5f, total = 0;
    for(int i = 0; i < octaves; i++) {
        sum += strength * Noise(u * float(period), v * float(period), period, seed + uint32_t(i));
        total += strength;
        strength *= 0.5f;
        period *= 2;
    }
    return sum / total;
}

Brick FindBrick(float u, float v, int columns, int rows, float shift, float jitter, uint32_t seed) {
    // Crooked joints: the point itself is moved a little.
    if(jitter > 0) {
        const float du = Noise(u * float(columns) * 2, v * float(rows) * 2, columns * 2, seed) - 0.5f;
        const float dv = Noise(u * float(columns) * 2, v * float(rows) * 2, columns * 2, seed + 1) - 0.5f;
        u += du * jitter / float(columns), v += dv * jitter / float(rows);
    }
    const float y = v * float(rows);
    const int row = int(std::floor(y));
    const float x = u * float(columns) + shift * float(((row % rows) + rows) % rows);
    const int column = int(std::floor(x));
    const float fx = x - float(column), fy = y - float(row);
    const uint32_t c = uint32_t(((column % columns) + columns) % columns), r = uint32_t(((row % rows) + rows) % rows);
    uint32_t id = (c * 73856093u) ^ (r * 19349663u) ^ (seed * 83492791u);
    id = (id ^ id >> 13) * 0x5BD1E995u;
    const float stretch = float(rows) / float(columns); // how much wider than high a brick is
    const float edge = std::min({ fx * stretch, (1 - fx) * stretch, fy, 1 - fy });
    return { id ^ id >> 15, fx, fy, edge };
}

void Canvas::Blend(int x, int y, Colour colour, float coverage) {
    if(x < 0 || y < 0 || x >= m_width || y >= m_height || coverage <= 0)
        return;
    Colour &p = At(x, y);
    const float t = colour.a * std::min(coverage, 1.0f);
    p = { Mix(p.r, colour.r, t), Mix(p.g, colour.g, t), Mix(p.b, colour.b, t), p.a + (1 - p.a) * t };
}

void Canvas::Each(const std::function<Colour(int, int, Colour)> &rule) {
    for(int y = 0; y < m_height; y++)
        for(int x = 0; x < m_width; x++)
            At(x, y) = rule(x, y, At(x, y));
}

void Canvas::Rect(float x0, float y0, float x1, float y1, Colour colour) {
    const auto overlap = [](float from, float to, int cell) {
        return std::min(to, float(cell) + 1) - std::max(from, float(cell));
    };
    for(int y = std::max(0, int(y0)); y < std::min(m_height, int(std::ceil(y1))); y++)
        for(int x = std::max(0, int(x0)); x < std::min(m_width, int(std::ceil(x1))); x++)
            Blend(x, y, colour, std::max(0.0f, overlap(x0, x1, x)) * std::max(0.0f, overlap(y0, y1, y)));
}

void Canvas::Ellipse(float cx, float cy, float rx, float ry, Colour colour) {
    for(int y = int(cy - ry) - 1; y <= int(cy + ry) + 1; y++)
        for(int x = int(cx - rx) - 1; x <= int(cx + rx) + 1; x++) {
            const float dx = (float(x) + 0.5f - cx) / rx, dy = (float(y) + 0.5f - cy) / ry;
            const float edge = (1 - std::sqrt(dx * dx + dy * dy)) * std::min(rx, ry);
            Blend(x, y, colour, edge + 0.5f);
        }
}

void Canvas::Line(float x0, float y0, float x1, float y1, float thickness, Colour colour) {
    const Vec2 a{ x0, y0 }, d{ x1 - x0, y1 - y0 };
    const float lengthSq = std::max(Dot(d, d), 1e-6f), reach = thickness / 2 + 1;
    for(int y = int(std::min(y0, y1) - reach); y <= int(std::max(y0, y1) + reach); y++)
        for(int x = int(std::min(x0, x1) - reach); x <= int(std::max(x0, x1) + reach); x++) {
            const Vec2 p = Vec2{ float(x) + 0.5f, float(y) + 0.5f } - a;
            const float t = Clamp(Dot(p, d) / lengthSq, 0, 1);
            Blend(x, y, colour, thickness / 2 + 0.5f - (p - d * t).Length());
        }
}

void Canvas::Frame(float x0, float y0, float x1, float y1, float thickness, Colour colour) {
    Rect(x0, y0, x1, y0 + thickness, colour), Rect(x0, y1 - thickness, x1, y1, colour);
    Rect(x0, y0 + thickness, x0 + thickness, y1 - thickness, colour);
    Rect(x1 - thickness, y0 + thickness, x1, y1 - thickness, colour);
}

void Canvas::Grain(float amount, int period, int octaves, uint32_t seed) {
    Each([&](int x, int y, Colour old) {
        const float n = Clouds(float(x) / float(m_width), float(y) / float(m_height), period, octaves, seed);
        return old * (1 + (n - 0.5f) * 2 * amount);
    });
}

void Canvas::Paste(const Canvas &other, int x, int y) {
    for(int dy = 0; dy < other.m_height; dy++)
        for(int dx = 0; dx < other.m_width; dx++)
            At(x + dx, y + dy) = other.At(dx, dy);
}

Image Canvas::ToImage() const {
    Image image(m_width, m_height);
    for(size_t i = 0; i < m_pixels.size(); i++)
        image.pixels[i] = m_pixels[i].ToRgba();
    return image;
}

} // namespace democity
