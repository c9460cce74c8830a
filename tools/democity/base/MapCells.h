#pragma once

#include "base/Polygons.h"

#include <map>
#include <optional>

namespace democity {

// Items by where they lie on the map, so that whoever looks at a place sees only those nearby.
template <class Item>
class MapCells {
public:
    explicit MapCells(float size) : m_size(size) {}

    void Add(const Bounds &bounds, const Item &item) {
        const auto [x0, y0] = CellOf(bounds.low);
        const auto [x1, y1] = CellOf(bounds.high);
        for(int x = x0; x <= x1; x++)
            for(int y = y0; y <= y1; y++)
                m_cells[{ x, y }].push_back(item);
    }
    // In the order in which they were added; some of them only lie near.
    const std::vector<Item> &At(Vec2 place) const {
        static const std::vector<Item> nothing;
        const auto found = m_cells.find(CellOf(place));
        return found == m_cells.end() ? nothing : found->second;
    }

private:
    std::pair<int, int> CellOf(Vec2 p) const {
        return { int(std::floor(p.x / m_size)), int(std::floor(p.y / m_size)) };
    }

    float m_size; // m
    std::map<std::pair<int, int>, std::vector<Item>> m_cells;
};

struct Slope {
    Vec3 a, b, c;

    Bounds Extent() const { return Bounds({ a.Flat(), b.Flat(), c.Flat() }); }
    // Twice its area on the map; below 0 when it is seen from below.
    float Area() const { return Cross((b - a).Flat(), (c - a).Flat()); }
    // Its height over a place; nothing where it does not lie, or stands upright. `slack`, as a part of its sides,
    // closes the seams between neighbours.
    std::optional<float> HeightAt(Vec2 place, float slack = 0) const {
        const Vec2 ab = (b - a).Flat(), ac = (c - a).Flat(), ap = place - a.Flat();
        const float area = Cross(ab, ac);
        if(std::abs(area) < 1e-6f)
            return {};
        const float wb = Cross(ap, ac) / area, wc = Cross(ab, ap) / area;
        if(wb < -slack || wc < -slack || wb + wc > 1 + 2 * slack)
            return {};
        return a.z + (b.z - a.z) * wb + (c.z - a.z) * wc;
    }
};

} // namespace democity
