#pragma once

#include "city/Obstacles.h"
#include "formats/DataFolder.h"

// What all ways of people are made of.
namespace democity {

// A point of a way, and what leaves the way there.
struct Waypoint {
    struct Branch {
        Vec3 pos;
        bool isCrossing;
    };
    Vec3 pos;
    float room; // as Obstacles::RoomAt() says
    std::vector<Branch> branches{};
};

// Those who walk furthest aside go straight from one point to the next, too: where they would scrape along something,
// both points get narrower.
void KeepClear(const Obstacles &obstacles, Waypoint &a, Waypoint &b);
void KeepClear(const Obstacles &obstacles, std::vector<Waypoint> &way);

// Writes a way in as many groups as it needs. Its ends are where it meets others; without them it is a dead end there,
// and with `isRound` it closes. Where nothing is near, people spread by half of `spread` to each side.
void WriteWay(DataFolder &data, const std::vector<Waypoint> &points, bool isRound, const Vec3 *start, const Vec3 *end,
              float spread = 0.8f);

Vec3 FeetAt(const Town &town, Vec2 p);

} // namespace democity
