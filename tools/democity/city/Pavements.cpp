#include "city/Pavements.h"

#include "city/Frontage.h"
#include "city/Obstacles.h"
#include "city/PathGroup.h"
#include "city/Places.h"

#include <algorithm>

namespace democity {

// A point of a way, and what leaves the way there.
struct Waypoint {
    struct Branch {
        Vec3 pos;
        bool isCrossing;
    };
    Vec3 pos;
    float room;
    std::vector<Branch> branches{};
};

// People spread by half of it to each side, along both axes of the map.
static float WidthAt(const Waypoint &point, float spread) {
    return point.room < Obstacles::REACH ? Clamp((point.room - 0.42f) * 1.4f, 0, 0.8f) : spread;
}

// Those who walk furthest aside go straight from one point to the next, too: where they would scrape along something,
// both points get narrower.
static void KeepClear(const Obstacles &obstacles, Waypoint &a, Waypoint &b) {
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

static void KeepClear(const Obstacles &obstacles, std::vector<Waypoint> &way) {
    for(size_t i = 0; i + 1 < way.size(); i++)
        KeepClear(obstacles, way[i], way[i + 1]);
}

// Writes a way in as many groups as it needs. Its ends are where it meets others; without them it is a dead end there,
// and with `isRound` it closes.
static void WriteWay(DataFolder &data, const std::vector<Waypoint> &points, bool isRound, const Vec3 *start,
                     const Vec3 *end, float spread = 0.8f) {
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

// Ways over open places, by hand. They begin at the nearest pavement of a block.
struct OpenWay {
    const char *area;
    std::vector<Vec2> points;
    bool comesBack = false; // to that pavement
};

static const std::vector<OpenWay> &OpenWays() {
    static const std::vector<OpenWay> ways{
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
            { 126, 125.8f },
            { 126, 111 } },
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

// Pavements go round each block. At every corner one can walk on or cross the street.
class PavementPaths {
public:
    PavementPaths(const Town &town, const Obstacles &obstacles, const Block &block, DataFolder &data)
        : m_town(town), m_network(town.network), m_obstacles(obstacles), m_block(block), m_data(data) {
        FindEntries();
        for(const Entry &entry : m_entries)
            m_gates.push_back(entry.pos);
        for(const OpenWay &way : OpenWays())
            if(way.area == std::string(block.area->name))
                m_openWays.push_back(way);
        if(block.area->use == USE_PARK || block.area->use == USE_POND)
            m_openWays.push_back(ThroughPark());
        if(block.area->use == USE_MEADOW || block.area->use == USE_WOOD)
            AddCoastWay();
        for(const OpenWay &way : m_openWays) {
            m_gates.push_back(OnGround(way.points.front()));
            if(way.comesBack)
                m_gates.push_back(OnGround(way.points.back()));
        }
    }

    void Write() {
        const size_t count = m_block.sides.size();
        size_t numStreets = 0;
        for(size_t i = 0; i < count; i++) {
            numStreets += IsStreet(i);
            if(!IsStreet(i) || IsStreet((i + count - 1) % count))
                continue;
            size_t last = i;
            while(IsStreet((last + 1) % count))
                last++;
            WriteStrip(i, last);
        }
        if(numStreets == count)
            WriteRound();
        if(m_block.area->use == USE_MARKET)
            WriteMarket();
        else
            for(const Entry &entry : m_entries)
                WriteSand(entry);
        for(const OpenWay &way : m_openWays)
            WriteOpenWay(way);
    }

private:
    // Where one leaves the pavement for the open place behind it.
    struct Entry {
        Frontage behind;
        float along;
        Vec3 pos;
    };

    void FindEntries() {
        const bool isBeach = m_block.area->use == USE_BEACH;
        if(!isBeach && m_block.area->use != USE_MARKET)
            return;
        const std::vector<Frontage> rows = FindFrontages(m_network, m_block, 2);
        size_t row = 0;
        for(size_t i = 0; i < m_block.sides.size() && row < rows.size(); i++) {
            if(!IsStreet(i))
                continue;
            const Frontage &behind = rows[row++];
            float along = behind.Length() / 2;
            if(isBeach) { // between two groups of huts
                constexpr float FIRST_GAP = 26, GAPS = 32.4f;
                along = FIRST_GAP + GAPS * std::max(std::round((along - FIRST_GAP) / GAPS), 0.0f);
            }
            if(along < behind.Length() - 5)
                m_entries.push_back({ behind, along, OnGround(behind.At(along)) });
        }
    }
    Vec3 OnGround(Vec2 p) const { return { p, m_town.ground.At(p, 0) + 0.1f }; }

    // To the cliffs, along them and back.
    void AddCoastWay() {
        std::vector<Vec2> way = FindCoastWalk(m_network, m_block);
        const auto findPavement = [&](Vec2 from) {              // the nearest, past houses and garages
            constexpr float STEP = 1, BODY = 0.6f, DETOUR = 25; // m
            Vec2 best = from;
            float least = 1e9f;
            for(const KerbPoint &point : m_block.kerb) {
                if(point.side < 0 || !IsStreet(size_t(point.side)))
                    continue;
                const Vec2 middle = Mix(point.outer, point.inner, 0.5f).Flat(), way = middle - from;
                float cost = way.Length();
                for(float s = 0; s < way.Length(); s += STEP)
                    cost += m_obstacles.RoomAt(OnGround(from + way.Unit() * s)) < BODY ? DETOUR : 0;
                if(cost < least)
                    least = cost, best = middle;
            }
            return best;
        };
        if(way.empty())
            return;
        way.insert(way.begin(), findPavement(way.front()));
        way.push_back(findPavement(way.back()));
        m_openWays.push_back({ m_block.area->name, way, true });
    }

    // From one corner half round the middle to another.
    OpenWay ThroughPark() const {
        const ParkRing ring(m_block);
        const auto corner = [&](size_t side) {
            return m_block.kerb[size_t(m_block.runs[side].second - 1)].inner.Flat();
        };
        const Vec2 start = corner(0), end = corner(m_block.runs.size() / 2);
        const float from = ring.TurnTo(start), to = ring.TurnTo(end);
        const float turn = to > from ? to - from : to - from + 2 * PI;
        OpenWay way{ m_block.area->name, { start }, true };
        constexpr int PARTS = 8;
        for(int i = 0; i <= PARTS; i++)
            way.points.push_back(ring.At(from + turn * float(i) / PARTS));
        way.points.push_back(end);
        return way;
    }

    // From all sides to the fountain and round it, and a second round behind the stalls.
    void WriteMarket() {
        constexpr float ROUND_FOUNTAIN = 6.6f; // straight ways between four points miss its basin
        constexpr Vec2 BEHIND_STALLS = { 23, 12.9f };
        const size_t count = m_entries.size();
        std::vector<Vec2> outs, crossings, halfWays; // of each way in: its direction, the outer round, and between both
        for(const Entry &entry : m_entries) {
            const Vec2 out = (entry.pos.Flat() - m_block.centre).Unit();
            const bool isAside = std::abs(out.x) > std::abs(out.y);
            outs.push_back(out);
            crossings.push_back(isAside ? Vec2{ std::copysign(BEHIND_STALLS.x, out.x), 0 }
                                        : Vec2{ 0, std::copysign(BEHIND_STALLS.y, out.y) });
            halfWays.push_back(Mix(out * ROUND_FOUNTAIN, crossings.back(), 0.5f));
        }
        const auto place = [&](Vec2 fromMiddle) { return OnGround(m_block.centre + fromMiddle); };

        PathGroup fountain;
        fountain.width = 0.8f;
        for(size_t i = 0; i < count; i++)
            fountain.AddInner(place(outs[i] * ROUND_FOUNTAIN), int((i + 1) % count));
        for(size_t i = 0; i < count; i++)
            fountain.AddOuter(place(halfWays[i]), int(i));
        fountain.Write(m_data, PATH_PEOPLE);

        // Each crossing has the corner behind it, up to halfway to the next crossing.
        const auto corner = [&](size_t i) { return crossings[i] + crossings[(i + 1) % count]; };
        const auto meeting = [&](size_t i) { return Mix(corner(i), crossings[(i + 1) % count], 0.5f); };
        for(size_t i = 0; i < count; i++) {
            PathGroup group;
            group.width = 0.8f;
            const int crossing = group.AddInner(place(crossings[i]));
            const int bend = group.AddInner(place(corner(i)), crossing);
            group.AddOuter(place(halfWays[i]), crossing);
            group.AddOuter(m_entries[i].pos, crossing);
            group.AddOuter(place(meeting(i)), bend);
            group.AddOuter(place(meeting((i + count - 1) % count)), crossing);
            group.Write(m_data, PATH_PEOPLE);
        }
    }

    // To the water's side of the huts, and from there down to the water; both ways along it people lie in the sun.
    void WriteSand(const Entry &entry) {
        constexpr float BEHIND_HUTS = 14, BY_WATER = 30; // m
        const Vec3 from = OnSand(entry, entry.along, BEHIND_HUTS);
        float along = entry.along, most = 0; // where one gets there past all that lies on the sand
        for(float shift = -12; shift <= 12; shift += 2) {
            const Vec3 to = OnSand(entry, entry.along + shift, BY_WATER);
            float room = Obstacles::REACH - std::abs(shift) * 0.01f;
            for(float part = 0.05f; part < 1; part += 0.05f)
                room = std::min(room, m_obstacles.RoomAt(Mix(from, to, part)));
            if(room > most)
                most = room, along = entry.along + shift;
        }
        const Vec3 between = Mix(from, OnSand(entry, along, BY_WATER), 0.5f);
        if(WriteSandRow(entry, along, BY_WATER, { between }))
            WriteSandRow(entry, entry.along, BEHIND_HUTS, { entry.pos, between });
        else
            WriteSandRow(entry, entry.along, BEHIND_HUTS, { entry.pos });
    }
    Vec3 OnSand(const Entry &entry, float along, float behind) const {
        return OnGround(entry.behind.At(along) + entry.behind.Direction(along).Left() * behind);
    }
    // `ways` leave it in its middle. False when that is wet.
    bool WriteSandRow(const Entry &entry, float centre, float behind, const std::vector<Vec3> &ways) {
        constexpr float REACH = 140, DRY = 6.8f; // m; the sand's height
        const auto isSand = [&](float along) {
            return along > 3 && along < entry.behind.Length() - 3 && OnSand(entry, along, behind).z > DRY;
        };
        if(!isSand(centre))
            return false;
        float from = centre, to = centre;
        while(from > centre - REACH && isSand(from - RUNG_DISTANCE))
            from -= RUNG_DISTANCE;
        while(to < centre + REACH && isSand(to + RUNG_DISTANCE))
            to += RUNG_DISTANCE;
        std::vector<Rung> rungs;
        size_t middle = 0;
        for(float along = from; along <= to + 0.1f; along += RUNG_DISTANCE) {
            if(std::abs(along - centre) < RUNG_DISTANCE / 2)
                middle = rungs.size();
            rungs.push_back({ OnSand(entry, along, behind - 1.5f), OnSand(entry, along, behind + 1.5f) });
        }
        rungs[middle].isStop = true;
        std::vector<Waypoint> way;
        for(size_t bend : FindLine(m_obstacles, rungs)) {
            way.push_back({ OnGround(rungs[bend].pos.Flat()), rungs[bend].room });
            KeepClear(m_obstacles, way);
            if(bend != middle)
                continue;
            way.back().room = std::min(way.back().room, 0.5f); // what lies beside the ways is not trodden on
            for(const Vec3 &pos : ways)
                way.back().branches.push_back({ pos, false });
        }
        WriteWay(m_data, way, false, nullptr, nullptr, 4);
        return true;
    }

    bool IsStreet(size_t side) const { return FormOf(m_network.StreetOf(m_block.sides[side]).kind).cars; }
    int NumKerbPoints() const { return int(m_block.kerb.size()); }
    const KerbPoint &Kerb(int point) const { return m_block.kerb[size_t((point + NumKerbPoints()) % NumKerbPoints())]; }
    Vec3 Pavement(int point) const { return Mix(Kerb(point).outer, Kerb(point).inner, 0.55f) + Vec3{ 0, 0, 0.1f }; }
    // Where the zebra near an end of a side leaves the pavement: between this point of the kerb and the next. -1 when
    // there is none.
    int Zebra(size_t side, bool atStart) const {
        const auto [from, to] = m_block.runs[side];
        const Street &street = m_network.StreetOf(m_block.sides[side]);
        const Junction &junction = m_network.junctions[size_t(atStart ? m_network.NodeAtStart(m_block.sides[side])
                                                                      : m_network.NodeAtEnd(m_block.sides[side]))];
        if(junction.NumCarArms(m_network.streets) < 3 || street.stations.size() < 7 || to - from < 7)
            return -1;
        return atStart ? from + 1 : to - 3;
    }
    Vec3 MiddleOfZebra(size_t side, bool atStart) const {
        const Side way = m_block.sides[side];
        const std::vector<Station> &stations = m_network.StreetOf(way).stations;
        const size_t near = way.forward == atStart ? 1 : stations.size() - 3; // the crossing lies between two of them
        return Mix(stations[near].middle, stations[near + 1].middle, 0.5f);
    }

    // The pavement from one point of the kerb to another, which can lie beyond the last.
    std::vector<Rung> Rungs(int from, int to) const {
        constexpr float FROM_KERB = 0.45f, FROM_HOUSES = 0.3f;
        std::vector<Rung> rungs;
        const auto add = [&](const KerbPoint &a, const KerbPoint &b, float t) {
            const Vec3 up{ 0, 0, 0.1f }, outer = Mix(a.outer, b.outer, t) + up, inner = Mix(a.inner, b.inner, t) + up;
            const float width = (inner - outer).Flat().Length();
            if(width < FROM_KERB + FROM_HOUSES + 0.3f)
                rungs.push_back({ Mix(outer, inner, 0.55f), Mix(outer, inner, 0.55f) });
            else
                rungs.push_back({ Mix(outer, inner, FROM_KERB / width), Mix(inner, outer, FROM_HOUSES / width) });
        };
        for(int i = from; i < to; i++) {
            const KerbPoint &a = Kerb(i), &b = Kerb(i + 1);
            const float length = std::max((b.outer - a.outer).Flat().Length(), (b.inner - a.inner).Flat().Length());
            const int steps = std::max(1, int(std::ceil(length / RUNG_DISTANCE / 2)) * 2); // one of them in the middle
            for(int k = 0; k < steps; k++)
                add(a, b, float(k) / float(steps));
        }
        add(Kerb(to), Kerb(to), 0);
        return rungs;
    }

    // Pavements of neighbouring streets, with their corners, crossings and gates.
    std::vector<Waypoint> FindWay(std::vector<Rung> rungs, size_t firstSide, size_t lastSide) {
        std::map<size_t, std::vector<Waypoint::Branch>> branches;
        const auto leave = [&](Vec3 from, Waypoint::Branch branch) {
            const auto distance = [&](const Rung &rung) {
                return (Mix(rung.from, rung.to, 0.5f) - from).Flat().Length();
            };
            const size_t nearest =
                size_t(std::min_element(rungs.begin() + 1, rungs.end() - 1,
                                        [&](const Rung &a, const Rung &b) { return distance(a) < distance(b); }) -
                       rungs.begin());
            rungs[nearest].isStop = true;
            branches[nearest].push_back(branch);
        };
        for(size_t i = firstSide; i <= lastSide; i++)
            for(bool atStart : { true, false }) {
                const size_t side = i % m_block.sides.size();
                if(const int zebra = Zebra(side, atStart); zebra >= 0)
                    leave(Mix(Pavement(zebra), Pavement(zebra + 1), 0.5f), { MiddleOfZebra(side, atStart), true });
            }
        for(Vec3 gate : m_gates)
            leave(gate, { gate, false });
        m_gates.clear();
        std::vector<Waypoint> way;
        for(size_t bend : FindLine(m_obstacles, rungs))
            way.push_back({ rungs[bend].pos, rungs[bend].room, branches[bend] });
        KeepClear(m_obstacles, way);
        return way;
    }

    // Beside open land the pavement goes on along the next block. The border between the two is a point of one of them.
    void WriteStrip(size_t first, size_t last) {
        const size_t count = m_block.sides.size(), before = (first + count - 1) % count, after = (last + 1) % count;
        int from = m_block.runs[before].second - 1, to = m_block.runs[after].first;
        if(from > m_block.runs[first].first)
            from -= NumKerbPoints();
        while(to < m_block.runs[last % count].first || (last >= count && to < NumKerbPoints()))
            to += NumKerbPoints();
        const Vec3 start = Pavement(from), end = Pavement(to);
        std::vector<Rung> rungs = Rungs(from, to);
        rungs.front() = { start, start }, rungs.back() = { end, end };
        std::vector<Waypoint> way = FindWay(std::move(rungs), first, last);
        const auto isOurs = [&](size_t border) {
            return m_block.sides[border].forward || FormOf(m_network.StreetOf(m_block.sides[border]).kind).coast;
        };
        if(!isOurs(after))
            way.pop_back();
        if(!isOurs(before))
            way.erase(way.begin());
        WriteWay(m_data, way, false, &start, &end);
    }

    void WriteRound() {
        const int from = m_block.runs[0].first + 4;
        std::vector<Waypoint> way = FindWay(Rungs(from, from + NumKerbPoints()), 0, m_block.sides.size() - 1);
        way.pop_back(); // the first one again
        KeepClear(m_obstacles, way.back(), way.front());
        WriteWay(m_data, way, true, nullptr, nullptr);
    }

    void WriteOpenWay(const OpenWay &open) const {
        constexpr float HALF = 2.4f; // m to both sides, where one may go round things
        std::vector<Rung> rungs;
        for(size_t i = 0; i + 1 < open.points.size(); i++) {
            const Vec2 a = open.points[i], way = open.points[i + 1] - a;
            const int steps = std::max(1, int(way.Length() / RUNG_DISTANCE));
            for(int k = i == 0 ? 0 : 1; k <= steps; k++) {
                const Vec2 p = a + way * (float(k) / float(steps)), side = way.Unit().Left() * HALF;
                const bool isEnd = (i == 0 && k == 0) || (i + 2 == open.points.size() && k == steps);
                rungs.push_back({ OnGround(isEnd ? p : p + side), OnGround(isEnd ? p : p - side) });
            }
        }
        std::vector<Waypoint> way;
        for(size_t bend : FindLine(m_obstacles, rungs))
            way.push_back({ OnGround(rungs[bend].pos.Flat()), rungs[bend].room });
        const Vec3 start = way.front().pos, end = way.back().pos;
        WriteWay(m_data, way, false, &start, open.comesBack ? &end : nullptr);
    }

    const Town &m_town;
    const StreetNetwork &m_network;
    const Obstacles &m_obstacles;
    const Block &m_block;
    DataFolder &m_data;
    std::vector<Entry> m_entries;
    std::vector<OpenWay> m_openWays;
    std::vector<Vec3> m_gates; // all places where ways leave the pavement
};

void WritePavements(const Town &town, DataFolder &data) {
    const Obstacles obstacles(town);
    for(const Block &block : town.network.blocks)
        if(block.area)
            PavementPaths(town, obstacles, block, data).Write();
}

} // namespace democity
