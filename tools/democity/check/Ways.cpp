#include "check/Ways.h"
#include "check/Mistakes.h"
#include "check/Sweeps.h"

#include <algorithm>
#include <array>

namespace democity {

constexpr float CELL = 16;

class Columns {
public:
    void Add(Vec3 a, Vec3 b, Vec3 c) {
        const int index = int(m_triangles.size());
        m_triangles.push_back({ a, b, c });
        const auto cell = [](float v) { return int(std::floor(v / CELL)); };
        for(int x = cell(std::min({ a.x, b.x, c.x })); x <= cell(std::max({ a.x, b.x, c.x })); x++)
            for(int y = cell(std::min({ a.y, b.y, c.y })); y <= cell(std::max({ a.y, b.y, c.y })); y++)
                m_cells[{ x, y }].push_back(index);
    }

    // Heights of everything solid above and below a place.
    std::vector<float> At(Vec2 p) const {
        std::vector<float> heights;
        const auto cell = m_cells.find({ int(std::floor(p.x / CELL)), int(std::floor(p.y / CELL)) });
        if(cell == m_cells.end())
            return heights;
        for(int index : cell->second) {
            const auto &[a, b, c] = m_triangles[size_t(index)];
            const Vec2 ab = (b - a).Flat(), ac = (c - a).Flat(), ap = p - a.Flat();
            const float area = Cross(ab, ac);
            if(std::abs(area) < 1e-4f)
                continue;
            const float wb = Cross(ap, ac) / area, wc = Cross(ab, ap) / area;
            if(wb > -1e-3f && wc > -1e-3f && wb + wc < 1.001f)
                heights.push_back(a.z + (b.z - a.z) * wb + (c.z - a.z) * wc);
        }
        return heights;
    }

private:
    std::vector<std::array<Vec3, 3>> m_triangles;
    std::map<std::pair<int, int>, std::vector<int>> m_cells;
};

void CheckWays(const ReadFolder &folder, const std::map<std::string, ReadCollision> &collisions) {
    Columns columns;
    for(const ReadPlacement &placement : folder.placements) {
        const std::string name = Lower(placement.name);
        const auto found = collisions.find(name);
        if(found == collisions.end())
            continue;
        const ReadCollision &record = found->second;
        for(const ReadCollision::Face &f : record.faces)
            columns.Add(placement.place.Point(record.vertices[size_t(f.a)]),
                        placement.place.Point(record.vertices[size_t(f.b)]),
                        placement.place.Point(record.vertices[size_t(f.c)]));
    }
    SweepWays(folder, collisions);
    for(const ReadPathPoint &point : ReadPaths(folder)) {
        if(point.kind == ReadPathPoint::NONE)
            continue;
        const int type = point.type;
        const Vec3 at = point.pos;
        const std::vector<float> heights = columns.At(at.Flat());
        const char *const who = type == 0 ? "people" : type == 1 ? "cars" : "boats";
        const auto blocks = [&](float height) {
            const float above = height - at.z;
            const bool isAwning = type == 0 && above > 2.5f && above < 4; // people pass below
            return type == 2 ? height > 3.5f : above > 1.5f && !isAwning;
        };
        if(std::any_of(heights.begin(), heights.end(), blocks))
            Wrong("the way of %s is blocked at %.1f, %.1f", who, double(at.x), double(at.y));
        if(type != 2 &&
           std::none_of(heights.begin(), heights.end(), [&](float h) { return std::abs(h - at.z) < 1.5f; }))
            Wrong("the way of %s has no ground at %.1f, %.1f, %.1f", who, double(at.x), double(at.y), double(at.z));
    }
}

} // namespace democity
