#pragma once

#include "base/Problem.h"
#include "formats/DataFolder.h"

#include <vector>

namespace democity {

constexpr const char *PATHS = "DATA/MAPS/PATHS.IPL";

enum GroupType { PATH_PEOPLE = 0, PATH_CARS = 1, PATH_BOATS = 2 };

// Up to twelve points. Inner ones become nodes; outer ones join the outer point of another group at the same place.
// Three ways cannot join in an outer point, so every junction is a group with an inner one.
class PathGroup {
public:
    int AddInner(Vec3 pos, int next = -1, int flags = 0) { return Add({ 2, next, pos, false, flags, width, lanes }); }
    int AddOuter(Vec3 pos, int inner, bool crossing = false) {
        return Add({ 1, inner, pos, crossing, 0, width, lanes });
    }

    static constexpr size_t SIZE = 12;
    // Of the points that are added next.
    float width = 0; // of the strip between both directions; for people, how far they spread
    int lanes = 1;
    int speed = 1; // of the whole group

    void Write(DataFolder &data, GroupType type) const {
        SectionFile &file = data.Sections(PATHS);
        file.Add("path", "%d, 0, demo", int(type));
        for(size_t i = 0; i < SIZE; i++) {
            const Point p = i < m_points.size() ? m_points[i] : Point{ 0, -1, {} };
            if(p.type == 0)
                file.Add("path", "0, -1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0");
            else
                file.Add("path", "%d, %d, %d, %.1f, %.1f, %.1f, %.2f, %d, %d, %d, %d, 1.0", p.type, p.next,
                         int(p.crossing), double(p.pos.x * 16), double(p.pos.y * 16), double(p.pos.z * 16),
                         double(p.width), p.lanes, p.lanes, speed, p.flags);
        }
    }

private:
    struct Point {
        int type, next;
        Vec3 pos;
        bool crossing = false;
        int flags = 0;
        float width = 0;
        int lanes = 1;
    };
    int Add(Point point) {
        Require(m_points.size() < SIZE, "a path group is full near %.0f, %.0f", double(point.pos.x),
                double(point.pos.y));
        Require(point.type == 1 || m_points.empty() || m_points.back().type == 2, "inner path points come first");
        m_points.push_back(point);
        return int(m_points.size()) - 1;
    }
    std::vector<Point> m_points;
};

} // namespace democity
