#include "city/Paths.h"

#include "city/Frontage.h"
#include "city/Mall.h"
#include "formats/Problem.h"

#include <algorithm>

namespace democity {

static const char *const PATHS = "DATA/MAPS/PATHS.IPL";
constexpr int GROUP_SIZE = 12;
constexpr float ARM_LENGTH = 10; // m from the middle of a junction to where its streets take over

constexpr int ROAD_BLOCK = 2; // a flag of a node

enum GroupType { PATH_PEOPLE = 0, PATH_CARS = 1, PATH_BOATS = 2 };

// Up to twelve points. Inner ones become nodes; outer ones join the outer point of another group at the same place.
// Three ways cannot join in an outer point, so every junction is a group with an inner one.
class PathGroup {
public:
    int AddInner(Vec3 pos, int next = -1, int flags = 0) { return Add({ 2, next, pos, false, flags }); }
    int AddOuter(Vec3 pos, int inner, bool crossing = false) { return Add({ 1, inner, pos, crossing }); }
    void Link(int from, int to) { m_points[size_t(from)].next = to; }

    float width = 0; // of the strip between both directions; for people, how far they spread
    int lanes = 1, speed = 1;

    void Write(DataFolder &data, GroupType type) const {
        SectionFile &file = data.Sections(PATHS);
        file.Add("path", "%d, 0, demo", int(type));
        for(size_t i = 0; i < GROUP_SIZE; i++) {
            const Point p = i < m_points.size() ? m_points[i] : Point{ 0, -1, {} };
            if(p.type == 0)
                file.Add("path", "0, -1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0");
            else
                file.Add("path", "%d, %d, %d, %.1f, %.1f, %.1f, %.2f, %d, %d, %d, %d, 1.0", p.type, p.next,
                         int(p.crossing), double(p.pos.x * 16), double(p.pos.y * 16), double(p.pos.z * 16),
                         double(width), lanes, lanes, speed, p.flags);
        }
    }

private:
    struct Point {
        int type, next;
        Vec3 pos;
        bool crossing = false;
        int flags = 0;
    };
    int Add(Point point) {
        Require(m_points.size() < GROUP_SIZE, "a path group is full near %.0f, %.0f", double(point.pos.x),
                double(point.pos.y));
        Require(point.type == 1 || m_points.empty() || m_points.back().type == 2, "inner path points come first");
        m_points.push_back(point);
        return int(m_points.size()) - 1;
    }
    std::vector<Point> m_points;
};

static float ArmLength(const Street &street) { return std::min(ARM_LENGTH, street.length * 0.3f); }

static void WriteCarPaths(const StreetNetwork &network, DataFolder &data) {
    for(const Junction &junction : network.junctions) {
        if(junction.NumCarArms(network.streets) == 0)
            continue;
        PathGroup group;
        const int middle = group.AddInner(junction.pos);
        for(Side arm : junction.arms) {
            const Street &street = network.StreetOf(arm);
            if(!FormOf(street.kind).cars)
                continue;
            group.lanes = std::max(group.lanes, int(FormOf(street.kind).halfWidth / 5));
            const float out = ArmLength(street);
            group.AddOuter(street.At(arm.forward ? out : street.length - out), middle);
        }
        group.Write(data, PATH_CARS);
    }
    int numNodes = 0; // of streets; one in three may be closed by the police, more than 300 are too many for the game
    for(const Street &street : network.streets) {
        const StreetForm &form = FormOf(street.kind);
        if(!form.cars)
            continue;
        PathGroup group;
        group.lanes = int(form.halfWidth / 5);
        group.speed = street.kind == BOULEVARD || street.kind == BRIDGE ? 1 : 0;
        const float end = ArmLength(street), open = street.length - 2 * end;
        const int count = std::clamp(int(std::round(open / 24)), 1, 8);
        for(int i = 0; i < count; i++)
            group.AddInner(street.At(end + open * (float(i) + 0.5f) / float(count)), i + 1 < count ? i + 1 : -1,
                           numNodes++ % 3 == 0 ? ROAD_BLOCK : 0);
        group.AddOuter(street.At(end), 0);
        group.AddOuter(street.At(street.length - end), count - 1);
        group.Write(data, PATH_CARS);
    }
}

// Pavements go round each block. At every corner one can walk on or cross the street.
class PavementPaths {
public:
    PavementPaths(const Town &town, const Block &block, DataFolder &data)
        : m_town(town), m_network(town.network), m_block(block), m_data(data) {
        FindEntries();
    }

    void Write() {
        for(size_t i = 0; i < m_block.sides.size(); i++) {
            if(!IsStreet(i))
                continue;
            WriteSide(i);
            if(IsStreet((i + 1) % m_block.sides.size()))
                WriteCorner(i);
            else
                WriteEnd(i, false);
            if(!IsStreet((i + m_block.sides.size() - 1) % m_block.sides.size()))
                WriteEnd(i, true);
        }
        if(m_block.area->use == USE_MARKET)
            WriteMarket();
        else
            for(const Entry &entry : m_entries)
                WriteSand(entry);
    }

private:
    // Where one leaves the pavement for the open place behind it.
    struct Entry {
        size_t side;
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
                m_entries.push_back({ i, behind, along, OnGround(behind.At(along)) });
        }
    }
    Vec3 OnGround(Vec2 p) const { return { p, m_town.ground.At(p, 0) + 0.1f }; }

    // Round the fountain, from and to all sides.
    void WriteMarket() {
        constexpr float ROUND_FOUNTAIN = 6.6f; // straight ways between four points miss its basin
        PathGroup group;
        group.width = 0.8f;
        const int count = int(m_entries.size());
        for(int i = 0; i < count; i++) {
            const Vec2 out = (m_entries[size_t(i)].pos.Flat() - m_block.centre).Unit();
            group.AddInner(OnGround(m_block.centre + out * ROUND_FOUNTAIN), (i + 1) % count);
        }
        for(int i = 0; i < count; i++)
            group.AddOuter(m_entries[size_t(i)].pos, i);
        group.Write(m_data, PATH_PEOPLE);
    }

    // To the water's side of the huts, and both ways along it, where people lie in the sun.
    void WriteSand(const Entry &entry) {
        constexpr float BEHIND = 14, STEP = 14, DRY = 6.8f; // m; the sand's height
        const auto at = [&](float along) {
            return OnGround(entry.behind.At(along) + entry.behind.Direction(along).Left() * BEHIND);
        };
        PathGroup group;
        group.width = 4;
        const int middle = group.AddInner(at(entry.along));
        for(float step : { -STEP, STEP })
            for(int i = 1, last = middle; i <= 3; i++) {
                const float along = entry.along + step * float(i);
                if(along < 3 || along > entry.behind.Length() - 3 || at(along).z < DRY)
                    break;
                last = group.AddInner(at(along), last);
            }
        group.AddOuter(entry.pos, middle);
        group.Write(m_data, PATH_PEOPLE);
    }

    bool IsStreet(size_t side) const { return FormOf(m_network.StreetOf(m_block.sides[side]).kind).cars; }
    int NumKerbPoints() const { return int(m_block.kerb.size()); }
    Vec3 Pavement(int point) const {
        const KerbPoint &p = m_block.kerb[size_t((point + NumKerbPoints()) % NumKerbPoints())];
        return Mix(p.outer, p.inner, 0.55f) + Vec3{ 0, 0, 0.1f };
    }
    // Where the zebra near an end of a side leaves the pavement; -1 when there is none.
    int Zebra(size_t side, bool atStart) const {
        const auto [from, to] = m_block.runs[side];
        const Street &street = m_network.StreetOf(m_block.sides[side]);
        const Junction &junction = m_network.junctions[size_t(atStart ? m_network.NodeAtStart(m_block.sides[side])
                                                                      : m_network.NodeAtEnd(m_block.sides[side]))];
        if(junction.NumCarArms(m_network.streets) < 3 || street.stations.size() < 7 || to - from < 7)
            return -1;
        return atStart ? from + 1 : to - 2;
    }
    // Paths of a side and of its corners meet a little beyond the crossing.
    Vec3 Joint(size_t side, bool atStart) const {
        const auto [from, to] = m_block.runs[side];
        const int end = atStart ? from : to - 1, zebra = Zebra(side, atStart), step = atStart ? 1 : -1;
        return zebra >= 0 ? Pavement(zebra + 2 * step) : Mix(Pavement(end), Pavement(end + step), 0.3f);
    }

    void WriteSide(size_t side) {
        const Vec3 a = Joint(side, true), b = Joint(side, false);
        const auto [from, to] = m_block.runs[side];
        PathGroup group;
        group.width = 0.8f;
        const int count = std::clamp(int((b - a).Length() / 22), 1, 4);
        for(int i = 0; i < count; i++)
            group.AddInner(Pavement(from + int(float(to - from) * (float(i) + 0.5f) / float(count))),
                           i + 1 < count ? i + 1 : -1);
        group.AddOuter(a, 0);
        group.AddOuter(b, count - 1);
        for(const Entry &entry : m_entries)
            if(entry.side == side)
                group.AddOuter(entry.pos, std::min(int(entry.along / entry.behind.Length() * float(count)), count - 1));
        group.Write(m_data, PATH_PEOPLE);
    }

    void WriteCorner(size_t side) {
        const size_t next = (side + 1) % m_block.sides.size();
        const int zebraBefore = Zebra(side, false), zebraAfter = Zebra(next, true);
        const int end = m_block.runs[side].second - 1, start = m_block.runs[next].first;
        const int middle = end + ((start - end + NumKerbPoints()) % NumKerbPoints()) / 2;
        PathGroup group;
        group.width = 0.5f;
        const int before = group.AddInner(Pavement(zebraBefore >= 0 ? zebraBefore : end), 1);
        group.AddInner(Pavement(middle), 2);
        const int after = group.AddInner(Pavement(zebraAfter >= 0 ? zebraAfter : start));
        group.AddOuter(Joint(side, false), before);
        group.AddOuter(Joint(next, true), after);
        AddCrossing(group, side, false, before);
        AddCrossing(group, next, true, after);
        group.Write(m_data, PATH_PEOPLE);
    }

    // Beside open land the pavement goes on along the next block, from the border between the two.
    void WriteEnd(size_t side, bool atStart) {
        const size_t count = m_block.sides.size(), border = (side + (atStart ? count - 1 : 1)) % count;
        const auto [from, to] = m_block.runs[side];
        const int zebra = Zebra(side, atStart);
        PathGroup group;
        group.width = 0.5f;
        const int middle = group.AddInner(Pavement(zebra >= 0 ? zebra : atStart ? from : to - 1));
        group.AddOuter(Joint(side, atStart), middle);
        group.AddOuter(Pavement(atStart ? m_block.runs[border].second - 1 : m_block.runs[border].first), middle);
        AddCrossing(group, side, atStart, middle);
        group.Write(m_data, PATH_PEOPLE);
    }

    void AddCrossing(PathGroup &group, size_t side, bool atStart, int inner) const {
        if(Zebra(side, atStart) < 0)
            return;
        const Side way = m_block.sides[side];
        const std::vector<Station> &stations = m_network.StreetOf(way).stations;
        const size_t near = way.forward == atStart ? 1 : stations.size() - 3; // the crossing lies between two of them
        group.AddOuter(Mix(stations[near].middle, stations[near + 1].middle, 0.5f), inner, true);
    }

    const Town &m_town;
    const StreetNetwork &m_network;
    const Block &m_block;
    DataFolder &m_data;
    std::vector<Entry> m_entries;
};

// Both pavements of a bridge, from shore to shore.
static void WriteBridgePaths(const StreetNetwork &network, DataFolder &data) {
    for(const Street &street : network.streets) {
        if(street.kind != BRIDGE)
            continue;
        for(float side : { -1.0f, 1.0f }) {
            // The pavement on land ends at the coast: in the first metres of the border on this side.
            const auto shore = [&](int node) {
                Vec3 best = street.At(0);
                float furthest = -1e9f;
                for(Side arm : network.junctions[size_t(node)].arms) {
                    const Street &coast = network.StreetOf(arm);
                    if(!FormOf(coast.kind).coast)
                        continue;
                    const size_t last = coast.stations.size() - 1;
                    const Vec3 foot = coast.stations[arm.forward ? 0 : last].middle,
                               end = coast.stations[arm.forward ? 1 : last - 1].middle;
                    const Vec3 p = Mix(foot, end, 0.55f);
                    const float out =
                        Dot((p - network.junctions[size_t(node)].pos).Flat(), street.stations[0].left) * side;
                    if(out > furthest)
                        furthest = out, best = p;
                }
                return best;
            };
            PathGroup group;
            group.width = 0.3f;
            const int count = 3;
            for(int i = 0; i < count; i++) {
                const float along = street.length * (float(i) + 0.5f) / float(count);
                group.AddInner(street.At(along) + Vec3(street.stations[0].left * (side * 6.2f), 0.2f),
                               i + 1 < count ? i + 1 : -1);
            }
            group.AddOuter(shore(street.from), 0);
            group.AddOuter(shore(street.to), count - 1);
            group.Write(data, PATH_PEOPLE);
        }
    }
}

// Round the bay and the island, well away from the quays.
static void WriteBoatPaths(DataFolder &data) {
    static const Vec2 bay[] = { { -160, 190 }, { -20, 180 }, { 120, 186 },  { 200, 236 },  { 262, 250 },
                                { 246, 330 },  { 290, 420 }, { 400, 452 },  { 520, 420 },  { 560, 330 },
                                { 520, 230 },  { 640, 200 }, { 760, 320 },  { 700, 520 },  { 480, 600 },
                                { 240, 560 },  { 60, 470 },  { -120, 420 }, { -200, 330 }, { -190, 250 } };
    // Boats appear at points only, so these lie close together.
    constexpr float STEP = 30;
    for(size_t i = 0; i < std::size(bay); i++) {
        const Vec3 from = { bay[i], 6 }, to = { bay[(i + 1) % std::size(bay)], 6 };
        const int count = std::max(1, int((to - from).Length() / STEP));
        PathGroup group;
        for(int k = 0; k < count; k++)
            group.AddInner(Mix(from, to, (float(k) + 0.5f) / float(count)), k + 1 < count ? k + 1 : -1);
        group.AddOuter(from, 0);
        group.AddOuter(to, count - 1);
        group.Write(data, PATH_BOATS);
    }
}

// Round the stalls of the arcade.
static void WriteMallPaths(DataFolder &data) {
    PathGroup group;
    group.width = 1.5f;
    const float x = MALL_HALF.x - 6, y = MALL_HALF.y - 5;
    const Vec2 ring[] = { { -x, -y }, { 0, -y }, { x, -y }, { x, y }, { 0, y }, { -x, y } };
    const int count = int(std::size(ring));
    for(int i = 0; i < count; i++)
        group.AddInner(MALL + Vec3{ ring[i], 0.1f }, (i + 1) % count);
    group.Write(data, PATH_PEOPLE);
}

void WritePaths(const Town &town, DataFolder &data) {
    WriteMallPaths(data);
    WriteCarPaths(town.network, data);
    WriteBoatPaths(data);
    for(const Block &block : town.network.blocks)
        if(block.area)
            PavementPaths(town, block, data).Write();
    WriteBridgePaths(town.network, data);
    data.UseInLevel(DataFolder::LEVEL_MAP, "IPL", PATHS);
}

} // namespace democity
