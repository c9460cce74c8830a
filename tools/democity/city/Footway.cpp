#include "city/Footway.h"

#include "city/PathGroup.h"

#include <algorithm>

namespace democity {

// People spread by half of it to each side, along both axes of the map.
static float WidthAt(const Waypoint &point, float spread) {
    return point.room < Obstacles::REACH ? Clamp((point.room - 0.42f) * 1.4f, 0, 0.8f) : spread;
}

void KeepClear(const Obstacles &obstacles, Waypoint &a, Waypoint &b) {
    constexpr float BODY = 0.37f, STEP = 0.25f, NARROWER = 0.8f, LEAST = 0.05f;
    const float length = (b.pos - a.pos).Length();
    const auto scrapes = [&](float halfA, float halfB) {
        for(const Vec3 corner : { Vec3{ 1, 1, 0 }, Vec3{ -1, 1, 0 }, Vec3{ -1, -1, 0 }, Vec3{ 1, -1, 0 } })
            for(float s = 0; s <= length; s += STEP)
                if(obstacles.RoomAt(Mix(a.pos + corner * halfA, b.pos + corner * halfB, s / length)) < BODY)
                    return true;
        return false;
    };
    while(std::max(WidthAt(a, 0.8f), WidthAt(b, 0.8f)) > LEAST && scrapes(WidthAt(a, 0.8f) / 2, WidthAt(b, 0.8f) / 2))
        for(Waypoint *point : { &a, &b })
            point->room = 0.42f + std::max(std::min(point->room, 1.0f) - 0.42f, 0.0f) * NARROWER;
}

void KeepClear(const Obstacles &obstacles, std::vector<Waypoint> &way) {
    for(size_t i = 0; i + 1 < way.size(); i++)
        KeepClear(obstacles, way[i], way[i + 1]);
}

void WriteWay(DataFolder &data, const std::vector<Waypoint> &points, bool isRound, const Vec3 *start, const Vec3 *end,
              float spread) {
    const Vec3 closing = Mix(points.front().pos, points.back().pos, 0.5f);
    if(isRound)
        start = end = &closing;
    Vec3 joint;
    for(size_t first = 0, last; first < points.size(); first = last) {
        size_t size = 2;
        for(last = first; last < points.size() && size + 1 + points[last].branches.size() <= PathGroup::SIZE; last++)
            size += 1 + points[last].branches.size();
        PathGroup group;
        const int count = int(last - first);
        for(int i = 0; i < count; i++) {
            const Waypoint &point = points[first + size_t(i)];
            group.width = WidthAt(point, spread);
            group.AddInner(point.pos, i + 1 < count ? i + 1 : -1);
        }
        if(first > 0)
            group.AddOuter(joint, 0);
        else if(start)
            group.AddOuter(*start, 0);
        if(last < points.size()) {
            joint = Mix(points[last - 1].pos, points[last].pos, 0.5f);
            group.AddOuter(joint, count - 1);
        } else if(end) {
            group.AddOuter(*end, count - 1);
        }
        for(int i = 0; i < count; i++)
            for(const Waypoint::Branch &branch : points[first + size_t(i)].branches)
                group.AddOuter(branch.pos, i, branch.isCrossing);
        group.Write(data, PATH_PEOPLE);
    }
}

Vec3 FeetAt(const Town &town, Vec2 p) { return { p, town.ground.At(p, 0) + 0.1f }; }

} // namespace democity
