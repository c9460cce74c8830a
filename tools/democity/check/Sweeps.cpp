/*
 * Sends bodies along the map's path network and reports what stands in their way. SweepWays first
 * gathers solid outlines with heights in Things and carriageway triangles in two Roads, and these
 * must be full before the sweeps ask anything of them. ReadNet turns the path points of one type
 * into nodes and legs. SweepPeople, SweepCars and SweepBends then step along those legs, put each
 * position to Things::Meet, and the first two also ask Roads::Has. DrawWays reads the same network
 * but paints it instead of testing it.
 */
#include "check/Sweeps.h"

#include "base/MapCells.h"
#include "check/Mistakes.h"

#include <algorithm>
#include <array>
#include <cstdio>

namespace democity {

// Everything solid, as outlines on the map with their heights.
class Things {
public:
    void Add(const std::string &name, const ReadCollision &record, const Matrix &place) {
        for(const ReadCollision::Face &f : record.faces) {
            const Vec3 a = place.Point(record.vertices[size_t(f.a)]), b = place.Point(record.vertices[size_t(f.b)]),
                       c = place.Point(record.vertices[size_t(f.c)]);
            // The z of a unit normal is the cosine of the slope, so 0.6 stands for about 53
            // degrees: steeper faces are kept, flatter ones dropped. With abs it does not matter
            // which way a face winds.
            if(std::abs(Cross(b - a, c - a).Unit().z) < 0.6f) // not the ground, nor a roof
                Add(name, { a, b, c });
        }
        for(const auto &[low, high] : record.boxes)
            AddBox(name, low, high, place);
        // A sphere becomes a box reaching 0.8 of the radius along each axis. For a radius of 1 m
        // its sides are 0.8 m from the centre in plan and its corners 1.13 m, a little inside and
        // a little outside the round shape.
        for(const ReadCollision::Sphere &s : record.spheres)
            AddBox(name, s.centre - Vec3{ 1, 1, 1 } * (s.radius * 0.8f), s.centre + Vec3{ 1, 1, 1 } * (s.radius * 0.8f),
                   place);
    }
    // Two corners are taken at the bottom and two at the top, so four points give both the outline
    // in plan and the whole range of height. This relies on a place that leaves upright things
    // upright.
    void AddBox(const std::string &name, Vec3 low, Vec3 high, const Matrix &place) {
        Add(name, { place.Point(low), place.Point({ high.x, low.y, low.z }), place.Point({ high.x, high.y, high.z }),
                    place.Point({ low.x, high.y, high.z }) });
    }

    // What an upright round body would touch whose feet are here; null for nothing.
    const std::string *Meet(Vec3 feet, float radius) const {
        // One cell is enough to look in, because things are entered with REACH around them. The
        // answer points to a name inside m_things, so it must not be kept across another Add.
        for(size_t index : m_cells.At(feet.Flat())) {
            const Thing &thing = m_things[index];
            // What ends less than 0.4 m above the feet is stepped over, and what begins more than
            // 1.8 m above them is overhead. With feet at 10, a kerb up to 10.3 is ignored and a
            // wall up to 10.5 is not.
            if(thing.high < feet.z + 0.4f || thing.low > feet.z + 1.8f)
                continue;
            // A body deep inside a large outline is near none of its edges, so being on the same
            // side of all of them counts as a hit too. That needs convex outlines, which triangles
            // and boxes give. The comparisons are strict so that an upright wall, flat as a line
            // in plan, has no inside.
            bool isLeft = true, isRight = true;
            for(size_t i = 0; i < thing.outline.size(); i++) {
                const Vec2 a = thing.outline[i], way = thing.outline[(i + 1) % thing.outline.size()] - a;
                const Vec2 p = feet.Flat() - a;
                // The nearest point of the edge, as a share of its length. The lower bound
                // prevents a division by zero where two corners lie above one another, as on the
                // upright edge of a wall.
                const float along = Clamp(Dot(p, way) / std::max(Dot(way, way), 1e-6f), 0, 1);
                if((way * along - p).Length() < radius)
                    return &thing.name;
                isLeft &= Cross(way, p) > 0, isRight &= Cross(way, p) < 0;
            }
            if(isLeft || isRight)
                return &thing.name;
        }
        return nullptr;
    }

private:
    struct Thing {
        std::string name;
        std::vector<Vec2> outline;
        float low, high;
    };
    // Must not be less than the largest radius given to Meet, which is 1.35 for a coach. For a
    // wider body, things entered in neighbouring cells could be missed.
    static constexpr float REACH = 1.5f;

    void Add(const std::string &name, const std::vector<Vec3> &corners) {
        Thing thing{ name, {}, 1e9f, -1e9f };
        for(Vec3 p : corners) {
            thing.outline.push_back(p.Flat());
            thing.low = std::min(thing.low, p.z), thing.high = std::max(thing.high, p.z);
        }
        const auto [low, high] = Bounds(thing.outline);
        // The size is read before the push below, so it is the index this thing is about to get.
        m_cells.Add(Bounds({ low - Vec2{ REACH, REACH }, high + Vec2{ REACH, REACH } }), m_things.size());
        m_things.push_back(std::move(thing));
    }

    std::vector<Thing> m_things;
    MapCells<size_t> m_cells{ 4 };
};

// Carriageways, seen from above.
class Roads {
public:
    void Add(const ReadCollision &record, const Matrix &place) {
        for(const ReadCollision::Face &f : record.faces) {
            constexpr int TARMAC = 1;
            const auto at = [&](int i) { return place.Point(record.vertices[size_t(i)]).Flat(); };
            if(f.surface != TARMAC)
                continue;
            const std::array<Vec2, 3> t{ at(f.a), at(f.b), at(f.c) };
            m_cells.Add(Bounds({ t[0], t[1], t[2] }), t);
        }
    }
    bool Has(Vec2 p) const {
        return std::ranges::any_of(m_cells.At(p), [p](const auto &t) {
            // Each product tells on which side of an edge the point lies; one sign for all three
            // means inside, whichever way the triangle winds. Zero passes, so a point on the seam
            // between two triangles is not lost.
            const float u = Cross(t[1] - t[0], p - t[0]), v = Cross(t[2] - t[1], p - t[1]),
                        w = Cross(t[0] - t[2], p - t[2]);
            return (u >= 0 && v >= 0 && w >= 0) || (u <= 0 && v <= 0 && w <= 0);
        });
    }

private:
    MapCells<std::array<Vec2, 3>> m_cells{ 8 };
};

// The network as the game joins it: outer points of two groups that meet become a leg between their inner ones.
struct Leg {
    // Indices into Net::nodes. While a group is being read, b may name a node that is yet to come.
    size_t a, b;
    Vec3 middle;
    // On either side of the middle: SweepCars tries four lanes for a leg with 2.
    int lanes;
    bool isCrossing = false;
};
struct Net {
    std::vector<Vec3> nodes;
    std::vector<float> widths; // of each node: how far people spread
    std::vector<Leg> legs;
};

// Inner points become nodes, with a leg to the point that next names. Outer points wait in a list
// until another one turns up at the same spot; the pair then yields one leg between the inner
// nodes they hang on. An outer point without a partner gives no leg.
static Net ReadNet(const ReadFolder &folder, int wanted) {
    struct Outer {
        Vec3 pos;
        size_t node;
        int lanes;
        bool isCrossing;
    };
    Net net;
    std::vector<Outer> outers;
    size_t first = 0, firstLeg = 0; // of the group
    const std::vector<ReadPathPoint> points = ReadPaths(folder);
    for(size_t i = 0; i < points.size(); i++) {
        const ReadPathPoint &point = points[i];
        // Set before points are filtered, so that a group starting with an unused point still gets
        // its own numbers. next counts within the group, so first + next is the right node as long
        // as the group's inner points come first and without gaps.
        if(i % PATH_GROUP == 0)
            first = net.nodes.size(), firstLeg = net.legs.size();
        if(point.type != wanted || point.kind == ReadPathPoint::NONE)
            continue;
        const Vec3 at = point.pos;
        if(point.kind == ReadPathPoint::INNER) {
            // The present size is the number of the node pushed just below, so the leg has to be
            // made first. Its middle stays zero for now.
            if(point.next >= 0)
                net.legs.push_back({ net.nodes.size(), first + size_t(point.next), {}, point.lanes });
            net.nodes.push_back(at);
            net.widths.push_back(point.width);
            continue;
        }
        // The lanes of an outer point hold for the inner legs of its group as well. Legs joined to
        // an earlier group may also lie behind firstLeg; the test of both ends leaves those as
        // they are.
        for(size_t k = firstLeg; k < net.legs.size(); k++)
            if(net.legs[k].a >= first && net.legs[k].b >= first)
                net.legs[k].lanes = point.lanes;
        const Outer outer{ at, first + size_t(point.next), point.lanes, point.isCrossing };
        // Meeting means less than 1 m apart in x and in y. Height is not compared.
        const auto partner = std::find_if(outers.begin(), outers.end(), [&](const Outer &other) {
            return std::max(std::abs(other.pos.x - at.x), std::abs(other.pos.y - at.y)) < 1;
        });
        if(partner == outers.end()) {
            outers.push_back(outer);
        } else {
            // The earlier point decides the lanes, and either of the two can make the leg a
            // crossing. All this is read before the erase, which ends the partner's life and keeps
            // a third point from joining it again.
            net.legs.push_back({ partner->node, outer.node, (partner->pos + at) * 0.5f, partner->lanes,
                                 partner->isCrossing || outer.isCrossing });
            outers.erase(partner);
        }
    }
    // Waits until all points are read, because a leg may lead to a node that came later. Joined
    // legs have their middle already, where the outer points met.
    for(Leg &leg : net.legs)
        if(leg.middle == Vec3{})
            leg.middle = (net.nodes[leg.a] + net.nodes[leg.b]) * 0.5f;
    return net;
}

// Makes three searches along a leg: for carriageway, for things on the line itself, and for things
// at its edges. Each ends at its first hit, so the totals count legs and not places, and one leg
// can appear in all three.
static void SweepPeople(const Net &net, const Things &things, const Roads &roads) {
    constexpr float RADIUS = 0.35f, STEP = 0.25f;
    int blocked = 0, onRoad = 0, scraped = 0;
    float metres = 0;
    for(const Leg &leg : net.legs) {
        const Vec3 a = net.nodes[leg.a], b = net.nodes[leg.b];
        const float length = (b - a).Length();
        metres += length;
        // Crossings are let off this test alone; things standing on them are still found below.
        for(float s = 0; s <= length && !leg.isCrossing; s += STEP)
            if(const Vec3 p = Mix(a, b, s / length); roads.Has(p.Flat())) {
                Wrong("people walk among the cars at %.1f, %.1f", double(p.x), double(p.y));
                onRoad++;
                break;
            }
        for(float s = 0; s <= length; s += STEP)
            if(const std::string *thing = things.Meet(Mix(a, b, s / length), RADIUS)) {
                const Vec3 p = Mix(a, b, s / length);
                Wrong("people walk into %s at %.1f, %.1f", thing->c_str(), double(p.x), double(p.y));
                blocked++;
                break;
            }
        // Nobody walks in the middle: the same for those furthest from it.
        const std::string *met = nullptr;
        Vec3 where;
        // The shift goes along the map's axes and not across the leg: a width of 2 moves the line
        // by 1 m in x and 1 m in y, 1.41 m in all. Once something is met no further step is taken,
        // so where keeps the place of the hit.
        for(const Vec3 corner : { Vec3{ 1, 1, 0 }, Vec3{ -1, 1, 0 }, Vec3{ -1, -1, 0 }, Vec3{ 1, -1, 0 } })
            for(float s = 0; s <= length && !met; s += STEP) {
                where = Mix(a + corner * (net.widths[leg.a] / 2), b + corner * (net.widths[leg.b] / 2), s / length);
                met = things.Meet(where, RADIUS);
            }
        if(!met)
            continue;
        Wrong("people at the edge of their way scrape along %s at %.1f, %.1f", met->c_str(), double(where.x),
              double(where.y));
        scraped++;
    }
    std::printf("ways of people: %zu legs, %.1f km, %d blocked, %d on the road, %d where some must step aside\n",
                net.legs.size(), double(metres / 1000), blocked, onRoad, scraped);
}

// Along each lane, as far as it is straight: how the corners are taken is up to the driver.
static void SweepCars(const Net &net, const Things &things, const Roads &roads) {
    constexpr float LANE = 5, STEP = 1;
    int lanes = 0, blocked = 0, beside = 0;
    for(const Leg &leg : net.legs) {
        const Vec3 a = net.nodes[leg.a], b = net.nodes[leg.b];
        const Vec2 way = (b - a).Flat().Unit();
        const float length = (b - a).Length(), half = length / 2;
        for(float side : { -1.0f, 1.0f })
            for(int lane = 0; lane < leg.lanes; lane++) {
                lanes++;
                // Lane centres lie 2.5 m, 7.5 m and so on to either side of the leg's middle.
                const Vec3 aside(way.Right() * (side * LANE * (float(lane) + 0.5f)), 0);
                if(const Vec2 middle = (leg.middle + aside).Flat(); !roads.Has(middle)) {
                    Wrong("a lane lies beside the road at %.1f, %.1f", double(middle.x), double(middle.y));
                    beside++;
                }
                const std::string *thing = nullptr;
                Vec3 p;
                // The narrower body goes first, and a hit by it ends the search, so a lane is
                // reported and counted as blocked once at most.
                for(const float radius : { 1.0f, 1.35f }) // a car, and a coach
                    for(float s = -std::min(half, 8.0f); !thing && s <= std::min(half, 8.0f); s += STEP) {
                        // s is measured from the middle, up to 8 m each way but not past half the
                        // leg: a leg of 30 m is tried from -8 to 8, one of 10 m from -5 to 5. The
                        // height follows the slope between the two nodes.
                        p = leg.middle + Vec3(way * s, (b.z - a.z) * s / length) + aside;
                        thing = things.Meet(p, radius);
                    }
                if(thing) {
                    Wrong("cars drive into %s at %.1f, %.1f", thing->c_str(), double(p.x), double(p.y));
                    blocked++;
                }
            }
    }
    std::printf("lanes: %d, %d blocked, %d beside the road\n", lanes, blocked, beside);
}

// A vehicle whose front axle follows a line; the rear one is drawn after it.
struct Wagon {
    const char *name;
    // The first three add up to the whole length: 2.8 + 1 + 1 = 4.8 m for the car below, 6.2 + 2.3
    // + 2.25 = 10.75 m for the coach.
    float wheelbase, front, rear, halfWidth; // m; what reaches beyond the axles
};

// From lane to lane in one wide arc.
static std::vector<Vec3> FindArc(Vec3 from, Vec2 way, Vec3 to, Vec2 onwards) {
    constexpr int PARTS = 40;
    std::vector<Vec3> line;
    // From (0, 0) heading (1, 0) to (10, 6) heading (0, 1), cross is 1, before is 10 and behind is
    // 6, so the lanes meet at (10, 0). Parallel lanes make the divisions below meaningless, but
    // isTurn is then false and their results go unused.
    const float cross = Cross(way, onwards);
    const Vec2 between = (to - from).Flat();
    const float before = Cross(between, onwards) / cross,
                behind = Cross(way, between) / cross; // to where the lanes meet
    // 0.15 is the sine of about 8.6 degrees. Below that, or where the lanes do not meet ahead of
    // one and behind the other, the line runs straight from point to point.
    const bool isTurn = std::abs(cross) > 0.15f && before > 0.5f && behind > 0.5f;
    const float round = std::min(before, behind);
    const Vec2 corner = from.Flat() + way * before;
    // Both ends of the arc lie equally far from the corner, as far as the shorter side allows. In
    // the example that is 6 m: a straight from (0, 0) to (4, 0), then the arc to (10, 6).
    const Vec2 start = corner - way * round, end = corner + onwards * round;
    if(isTurn)
        line.push_back(from);
    for(int i = 0; i <= PARTS; i++) {
        const float t = float(i) / PARTS;
        // Mixing twice gives a quadratic curve pulled towards the corner; halfway, the example
        // passes (8.5, 1.5). Height changes along the curve alone, so the straight pieces stay
        // level.
        line.push_back({ isTurn ? Mix(Mix(start, corner, t), Mix(corner, end, t), t) : from.Flat() + between * t,
                         from.z + (to.z - from.z) * t });
    }
    if(isTurn)
        line.push_back(to);
    return line;
}

// Returns the first thing met, with place set to the circle that met it; after null, place is just
// the last one tried.
static const std::string *Drive(const Wagon &wagon, const std::vector<Vec3> &line, Vec2 way, const Things &things,
                                Vec3 &place) {
    constexpr float STEP = 0.5f;
    Vec2 rear = line[0].Flat() - way * wagon.wheelbase;
    for(size_t i = 0; i + 1 < line.size(); i++) {
        // At least one step, so that a piece of no length, such as when the arc begins at from,
        // does not divide by zero.
        const int steps = std::max(1, int((line[i + 1] - line[i]).Length() / STEP));
        for(int k = 0; k < steps; k++) {
            const Vec3 front = Mix(line[i], line[i + 1], float(k) / float(steps));
            const Vec2 ahead = (front.Flat() - rear).Unit();
            // The rear axle is pulled straight towards the front one and kept at the wheelbase, so
            // it cuts the corner as a real one does. Each step builds on the last, so the line has
            // to be followed in order.
            rear = front.Flat() - ahead * wagon.wheelbase;
            // Circles a metre apart cover the body, their centres half a width inside its ends.
            // For the coach they run from -7.1 to 0.9 m, counted from the front axle, which makes
            // nine.
            for(float s = -wagon.wheelbase - wagon.rear + wagon.halfWidth; s <= wagon.front - wagon.halfWidth; s += 1) {
                place = front + Vec3(ahead * s, 0);
                const std::string *thing = things.Meet(place, wagon.halfWidth);
                if(thing && !thing->starts_with("ctyst_")) // long ones cut the kerb
                    return thing;
            }
        }
    }
    return nullptr;
}

// Round every corner, from each lane into the one that goes on from it.
static void SweepBends(const Net &net, const Things &things) {
    constexpr float LANE = 5;
    static const Wagon wagons[] = { { "a car", 2.8f, 1, 1, 1 }, { "a coach", 6.2f, 2.3f, 2.25f, 1.35f } };
    std::vector<std::vector<size_t>> legsOf(net.nodes.size());
    for(size_t i = 0; i < net.legs.size(); i++)
        legsOf[net.legs[i].a].push_back(i), legsOf[net.legs[i].b].push_back(i);
    int bends = 0, blocked[2] = {};
    for(size_t node = 0; node < net.nodes.size(); node++)
        for(size_t in : legsOf[node])
            for(size_t out : legsOf[node]) {
                // The pairs are ordered, so a corner is driven in both directions; turning back
                // into the same leg is left out.
                if(in == out)
                    continue;
                const Leg &a = net.legs[in], &b = net.legs[out];
                // way points to the node and onwards away from it, whichever end of its leg the
                // node is. Right() then puts both lanes on the right of the direction of travel.
                const Vec2 way = (net.nodes[node] - net.nodes[a.a == node ? a.b : a.a]).Flat().Unit();
                const Vec2 onwards = (net.nodes[b.a == node ? b.b : b.a] - net.nodes[node]).Flat().Unit();
                for(int lane = 0; lane < a.lanes; lane++) {
                    // A lane goes on in the lane of the same number, or in the outermost if there
                    // are fewer: from lane 1 of two, at 7.5 m, into a road with one, at 2.5 m.
                    const float from = LANE * (float(lane) + 0.5f),
                                to = LANE * (float(std::min(lane, b.lanes - 1)) + 0.5f);
                    const std::vector<Vec3> line = FindArc(a.middle + Vec3(way.Right() * from, 0), way,
                                                           b.middle + Vec3(onwards.Right() * to, 0), onwards);
                    bends++;
                    for(size_t i = 0; i < std::size(wagons); i++) {
                        Vec3 p;
                        if(const std::string *thing = Drive(wagons[i], line, way, things, p)) {
                            Wrong("%s meets %s in a bend at %.1f, %.1f", wagons[i].name, thing->c_str(), double(p.x),
                                  double(p.y));
                            // The place in wagons is also the place in blocked, and the line
                            // printed at the end expects the car first.
                            blocked[i]++;
                        }
                    }
                }
            }
    std::printf("bends: %d, %d blocked for cars, %d for coaches\n", bends, blocked[0], blocked[1]);
}

void SweepWays(const ReadFolder &folder, const std::map<std::string, ReadCollision> &collisions) {
    Things things;
    Roads streets, allRoads;
    for(const ReadPlacement &placement : folder.placements) {
        const std::string name = Lower(placement.name);
        const auto found = collisions.find(name);
        // Looked up in lower case, so the keys of collisions must be so too. Placements without a
        // collision record stand in nobody's way.
        if(found == collisions.end())
            continue;
        things.Add(placement.name, found->second, placement.place);
        // The bridge deck is a carriageway for cars but not in the test of people, so a way across
        // it is not reported as being among the cars.
        const bool isStreet = name.starts_with("ctyst_");
        if(isStreet)
            streets.Add(found->second, placement.place);
        if(isStreet || name == "ctybridgedeck")
            allRoads.Add(found->second, placement.place);
    }
    const Bytes script = folder.Get("data/map.txt");
    const std::string text(script.begin(), script.end()), command = "CREATE_CAR_GENERATOR ";
    for(size_t at = text.find(command); at != std::string::npos; at = text.find(command, at + 1)) {
        Vec3 p;
        float heading = 0;
        // Generators whose place is not written as four plain numbers are passed over. The others
        // stand as a box 1.9 m wide, 4.6 m long and 1.4 m high, turned by the heading from degrees
        // to radians.
        if(std::sscanf(text.c_str() + at + command.size(), "%f %f %f %f", &p.x, &p.y, &p.z, &heading) == 4)
            things.AddBox("a parked vehicle", { -0.95f, -2.3f, 0 }, { 0.95f, 2.3f, 1.4f },
                          Matrix::Turned(p, heading * PI / 180));
    }
    SweepPeople(ReadNet(folder, 0), things, streets);
    const Net cars = ReadNet(folder, 1);
    SweepCars(cars, things, allRoads);
    SweepBends(cars, things);
}

void DrawWays(const ReadFolder &folder, Image &map, Vec2 middle, float width) {
    const float scale = float(map.width) / width;
    const auto dot = [&](Vec3 p, Rgba colour, int size) {
        // scale is pixels to the metre: with 1000 pixels for 2000 m, a point 100 m to the right of
        // the middle lands 50 pixels right of the centre. y is turned over because rows count
        // downwards.
        const int x = int((p.x - middle.x) * scale) + map.width / 2, y = map.height / 2 - int((p.y - middle.y) * scale);
        // The limits are cut to the image, so a dot outside it leaves the loops empty and writes
        // nothing.
        for(int i = std::max(x - size, 0); i <= std::min(x + size, map.width - 1); i++)
            for(int k = std::max(y - size, 0); k <= std::min(y + size, map.height - 1); k++)
                map.At(i, k) = colour;
    };
    const Rgba colours[] = { { 255, 230, 0, 255 }, { 60, 140, 255, 255 }, { 255, 255, 255, 255 } };
    for(int type = 0; type < 3; type++) {
        const Net net = ReadNet(folder, type);
        for(const Leg &leg : net.legs) {
            const Vec3 a = net.nodes[leg.a], b = net.nodes[leg.b];
            // At least one step for each pixel of length, so lines have no gaps, and one even for
            // a leg of no length, which keeps the division below valid.
            const int steps = 1 + int((b - a).Length() * scale);
            for(int i = 0; i <= steps; i++)
                dot(Mix(a, b, float(i) / float(steps)), leg.isCrossing ? Rgba{ 255, 40, 40, 255 } : colours[type], 0);
        }
        for(Vec3 node : net.nodes)
            dot(node, colours[type], 1);
    }
}

} // namespace democity
