#include "city/Paths.h"

#include "city/Mall.h"
#include "city/PathGroup.h"
#include "city/Pavements.h"

#include <algorithm>
#include <optional>

namespace democity {

constexpr float ARM_LENGTH = 10; // m from the middle of a junction to where its streets take over

constexpr int ROAD_BLOCK = 2; // a flag of a node

// Two streets that meet at an angle: their carriageways round the corner, and its middle lies inside of the junction's.
struct Bend {
    std::array<Side, 2> arms;
    float length; // m along each arm
    Vec3 middle;
};

static std::optional<Bend> FindBend(const StreetNetwork &network, const Junction &junction) {
    constexpr float RADIUS = 9.5f, LEAST = 1; // m; of the way of cars, and how far aside a corner is worth it
    if(junction.NumCarArms(network.streets) != 2)
        return {};
    Bend bend{};
    size_t count = 0;
    for(Side arm : junction.arms)
        if(FormOf(network.StreetOf(arm).kind).cars)
            bend.arms[count++] = arm;
    const auto at = [&](size_t arm, float along) {
        const Street &street = network.StreetOf(bend.arms[arm]);
        return street.At(bend.arms[arm].forward ? along : street.length - along);
    };
    const Vec2 a = (at(0, 6) - junction.pos).Flat().Unit(), b = (at(1, 6) - junction.pos).Flat().Unit();
    const float half = std::acos(Clamp(Dot(a, b), -1, 1)) / 2, aside = RADIUS / std::sin(half) - RADIUS;
    if(aside < LEAST)
        return {};
    const float along = aside * std::cos(half);
    bend.length = RADIUS / std::tan(half);
    bend.middle = { junction.pos.Flat() + (a + b).Unit() * aside, Mix(at(0, along), at(1, along), 0.5f).z };
    return bend;
}

// Cars wait for a red light before the point where the street takes over, so that point follows the stop line.
static float ArmLength(const StreetNetwork &network, Side arm) {
    constexpr float WAITS_BEFORE = 3.6f; // m from the front of a waiting car to that point
    const Street &street = network.StreetOf(arm);
    const Junction &junction = network.junctions[size_t(network.NodeAtStart(arm))];
    float out = ARM_LENGTH;
    if(const std::optional<Bend> bend = FindBend(network, junction))
        out = std::max(out, bend->length + 2);
    if(const Station *stop = network.FindStopLine(arm))
        out = std::max(out, (arm.forward ? stop->along : street.length - stop->along) - WAITS_BEFORE);
    return std::min(out, street.length * 0.3f);
}

// How far the straight lines between so many nodes leave the street.
static float BendBetweenNodes(const Street &street, float from, float to, int count) {
    const float step = (to - from) / float(count);
    float most = 0;
    for(float along = from + step / 2; along + step < to; along += step)
        most = std::max(
            most, (Mix(street.At(along), street.At(along + step), 0.5f) - street.At(along + step / 2)).Flat().Length());
    return most;
}

static void WriteCarPaths(const StreetNetwork &network, DataFolder &data) {
    for(const Junction &junction : network.junctions) {
        if(junction.NumCarArms(network.streets) == 0)
            continue;
        PathGroup group;
        const auto at = [&](Side arm, float out) {
            const Street &street = network.StreetOf(arm);
            return street.At(arm.forward ? out : street.length - out);
        };
        const std::optional<Bend> bend = FindBend(network, junction);
        if(bend) { // in and out of it, and its middle
            group.lanes = FormOf(network.StreetOf(bend->arms[0]).kind).NumLanes();
            group.AddInner(at(bend->arms[0], bend->length), 1);
            group.AddInner(bend->middle, 2);
            group.AddInner(at(bend->arms[1], bend->length));
        } else {
            group.AddInner(junction.pos);
        }
        for(Side arm : junction.arms) {
            const Street &street = network.StreetOf(arm);
            if(!FormOf(street.kind).cars)
                continue;
            group.lanes = FormOf(street.kind).NumLanes();
            const bool isSecond = bend && arm.street == bend->arms[1].street && arm.forward == bend->arms[1].forward;
            group.AddOuter(at(arm, ArmLength(network, arm)), isSecond ? 2 : 0);
        }
        group.Write(data, PATH_CARS);
    }
    int numNodes = 0;                 // of streets
    constexpr int BETWEEN_BLOCKS = 9; // nodes: the police may close a street every 200 m, or every corner would be shut
    for(size_t i = 0; i < network.streets.size(); i++) {
        const Street &street = network.streets[i];
        if(!FormOf(street.kind).cars)
            continue;
        PathGroup group;
        group.lanes = FormOf(street.kind).NumLanes();
        group.speed = street.kind == BOULEVARD || street.kind == BRIDGE ? 1 : 0;
        const float from = ArmLength(network, { int(i), true });
        const float to = street.length - ArmLength(network, { int(i), false });
        constexpr float MOST_BEND = 0.6f; // m; more, and wheels run over the kerb
        int count = std::clamp(int(std::round((to - from) / 24)), 1, 8);
        while(count < 8 && BendBetweenNodes(street, from, to, count) > MOST_BEND)
            count++;
        for(int k = 0; k < count; k++)
            group.AddInner(street.At(Mix(from, to, (float(k) + 0.5f) / float(count))), k + 1 < count ? k + 1 : -1,
                           numNodes++ % BETWEEN_BLOCKS == 0 ? ROAD_BLOCK : 0);
        group.AddOuter(street.At(from), 0);
        group.AddOuter(street.At(to), count - 1);
        group.Write(data, PATH_CARS);
    }
}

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
    static const Vec2 bay[] = { { -160, 190 }, { -20, 180 }, { 120, 186 },  { 180, 222 },  { 216, 262 },
                                { 232, 330 },  { 290, 420 }, { 400, 452 },  { 520, 420 },  { 560, 330 },
                                { 520, 230 },  { 640, 200 }, { 760, 320 },  { 700, 520 },  { 480, 600 },
                                { 240, 560 },  { 60, 470 },  { -120, 420 }, { -200, 330 }, { -190, 250 } };
    // Boats appear at points only, so these lie close together.
    constexpr float STEP = 30;
    for(size_t i = 0; i < std::size(bay); i++) {
        const Vec3 from = { bay[i], SEA_LEVEL }, to = { bay[(i + 1) % std::size(bay)], SEA_LEVEL };
        const int count = std::max(1, int((to - from).Length() / STEP));
        PathGroup group;
        group.width = 12; // who comes out of a bend swings wide, and has no brake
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
    WritePavements(town, data);
    WriteBridgePaths(town.network, data);
    data.UseInLevel(DataFolder::LEVEL_MAP, "IPL", PATHS);
}

} // namespace democity
