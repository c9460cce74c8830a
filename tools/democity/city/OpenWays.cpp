#include "city/OpenWays.h"

#include "city/Footway.h"
#include "city/Places.h"

namespace democity {

struct WayByHand {
    const char *area;
    std::vector<Vec2> points;
    bool comesBack = false; // to the pavement
};

static const std::vector<WayByHand> &WaysByHand() {
    static const std::vector<WayByHand> ways{
        { "fishquay", { { -234, 110 }, { -246, 124 }, { -256, 138 }, { -259, 180 }, { -264, 210 }, { -271, 234 } } },
        { "fishquay", { { -222, 111 }, { -220, 125.8f }, { -106, 125.8f }, { -106, 112 } }, true },
        { "oldquay", { { -90, 112 }, { -88, 125.8f }, { -21, 125.8f }, { -21, 112 } }, true },
        { "ferry",
          { { -8, 112 },
            { -6, 125.8f },
            { 30, 125.8f },
            { 43, 127 },
            { 74, 127 },
            { 88, 125.8f },
            { 116.5f, 125.8f },
            { 116.5f, 111 } },
          true },
        { "eastquay", { { 142, 111 }, { 142, 125.8f }, { 203, 125.8f } } },
        { "docka", { { 213, 111 }, { 213, 157.5f }, { 350, 157.5f } } },
        { "dockc", { { 404, 110 }, { 404, 157.5f }, { 552, 157.5f } } },
        { "chapel",
          { { -116, -94 },
            { -124, -118 },
            { -112, -138 },
            { -116, -146 },
            { -92, -146 },
            { -70, -150 },
            { -48, -142 } },
          true },
        { "airbase",
          { { 437, -252 }, { 437, -263 }, { 414.5f, -267 }, { 414.5f, -294 }, { 432, -303 }, { 515, -303 } } },
        { "airwest", { { 170, -246.5f }, { 172, -262 }, { 180, -296 }, { 220, -299 }, { 322, -299 } } },
        // Between the runway and the cliffs, where one watches the planes.
        { "airbase",
          { { 493, -253 },
            { 586, -274 },
            { 672, -296 },
            { 677, -350 },
            { 654, -404 },
            { 560, -411 },
            { 460, -411 },
            { 360, -411 } } },
        { "airwest", { { 140, -246.5f }, { 112, -290 }, { 110, -396 }, { 150, -411 }, { 240, -411 }, { 340, -411 } } },
    };
    return ways;
}

OpenWays::OpenWays(const Town &town, const Obstacles &obstacles, const Block &block)
    : m_town(town), m_obstacles(obstacles), m_block(block) {
    for(const WayByHand &row : WaysByHand())
        if(row.area == std::string(block.area->name))
            m_ways.push_back({ row.points, row.comesBack });
    if(block.area->use == USE_PARK || block.area->use == USE_POND)
        AddParkWay();
    if(block.area->use == USE_MEADOW || block.area->use == USE_WOOD)
        AddCoastWay();
}

void OpenWays::AddGates(std::vector<Vec3> &gates) const {
    for(const Way &way : m_ways) {
        gates.push_back(FeetAt(m_town, way.points.front()));
        if(way.comesBack)
            gates.push_back(FeetAt(m_town, way.points.back()));
    }
}

// To the cliffs, along them and back.
void OpenWays::AddCoastWay() {
    std::vector<Vec2> way = FindCoastWalk(m_town.network, m_block);
    if(way.empty())
        return;
    const auto findPavement = [&](Vec2 from) {              // the nearest, past houses and garages
        constexpr float STEP = 1, BODY = 0.6f, DETOUR = 25; // m
        Vec2 best = from;
        float least = 1e9f;
        for(const KerbPoint &point : m_block.kerb) {
            if(point.side < 0 || !m_town.network.HasCars(m_block.sides[size_t(point.side)]))
                continue;
            const Vec2 middle = Mix(point.outer, point.inner, 0.5f).Flat(), way = middle - from;
            float cost = way.Length();
            for(float s = 0; s < way.Length(); s += STEP)
                cost += m_obstacles.RoomAt(FeetAt(m_town, from + way.Unit() * s)) < BODY ? DETOUR : 0;
            if(cost < least)
                least = cost, best = middle;
        }
        return best;
    };
    way.insert(way.begin(), findPavement(way.front()));
    way.push_back(findPavement(way.back()));
    m_ways.push_back({ way, true });
}

// From one corner half round the middle to another.
void OpenWays::AddParkWay() {
    const ParkRing ring(m_block);
    const auto corner = [&](size_t side) { return m_block.kerb[size_t(m_block.runs[side].second - 1)].inner.Flat(); };
    const Vec2 start = corner(0), end = corner(m_block.runs.size() / 2);
    const float from = ring.TurnTo(start), to = ring.TurnTo(end);
    const float turn = to > from ? to - from : to - from + 2 * PI;
    Way way{ { start }, true };
    constexpr int PARTS = 8;
    for(int i = 0; i <= PARTS; i++)
        way.points.push_back(ring.At(from + turn * float(i) / PARTS));
    way.points.push_back(end);
    m_ways.push_back(way);
}

void OpenWays::Write(const Way &open, DataFolder &data) const {
    constexpr float HALF = 2.4f; // m to both sides, where one may go round things
    std::vector<Rung> rungs;
    for(size_t i = 0; i + 1 < open.points.size(); i++) {
        const Vec2 a = open.points[i], way = open.points[i + 1] - a;
        const int steps = std::max(1, int(way.Length() / RUNG_DISTANCE));
        for(int k = i == 0 ? 0 : 1; k <= steps; k++) {
            const Vec2 p = a + way * (float(k) / float(steps)), side = way.Unit().Left() * HALF;
            const bool isEnd = (i == 0 && k == 0) || (i + 2 == open.points.size() && k == steps);
            rungs.push_back({ FeetAt(m_town, isEnd ? p : p + side), FeetAt(m_town, isEnd ? p : p - side) });
        }
    }
    std::vector<Waypoint> way;
    for(size_t bend : FindLine(m_obstacles, rungs))
        way.push_back({ FeetAt(m_town, rungs[bend].pos.Flat()), rungs[bend].room });
    const Vec3 start = way.front().pos, end = way.back().pos;
    WriteWay(data, way, false, &start, open.comesBack ? &end : nullptr);
}

void OpenWays::Write(DataFolder &data) const {
    for(const Way &way : m_ways)
        Write(way, data);
}

} // namespace democity
