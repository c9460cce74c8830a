#include "check/Sweeps.h"

#include "check/Mistakes.h"

#include <algorithm>
#include <cstdio>

namespace democity {

// Everything solid, as outlines on the map with their heights.
class Things {
public:
    void Add(const std::string &name, const ReadCollision &record, const Matrix &place) {
        for(const ReadCollision::Face &f : record.faces) {
            const Vec3 a = place.Point(record.vertices[size_t(f.a)]), b = place.Point(record.vertices[size_t(f.b)]),
                       c = place.Point(record.vertices[size_t(f.c)]);
            if(std::abs(Cross(b - a, c - a).Unit().z) < 0.6f) // not the ground, nor a roof
                Add(name, { a, b, c });
        }
        for(const auto &[low, high] : record.boxes)
            AddBox(name, low, high, place);
        for(const ReadCollision::Sphere &s : record.spheres)
            AddBox(name, s.centre - Vec3{ 1, 1, 1 } * (s.radius * 0.8f), s.centre + Vec3{ 1, 1, 1 } * (s.radius * 0.8f),
                   place);
    }
    void AddBox(const std::string &name, Vec3 low, Vec3 high, const Matrix &place) {
        Add(name, { place.Point(low), place.Point({ high.x, low.y, low.z }), place.Point({ high.x, high.y, high.z }),
                    place.Point({ low.x, high.y, high.z }) });
    }

    // What an upright round body would touch whose feet are here; null for nothing.
    const std::string *Meet(Vec3 feet, float radius) const {
        const auto cell = m_cells.find(CellOf(feet.Flat()));
        if(cell == m_cells.end())
            return nullptr;
        for(size_t index : cell->second) {
            const Thing &thing = m_things[index];
            if(thing.high < feet.z + 0.4f || thing.low > feet.z + 1.8f)
                continue;
            bool isLeft = true, isRight = true;
            for(size_t i = 0; i < thing.outline.size(); i++) {
                const Vec2 a = thing.outline[i], way = thing.outline[(i + 1) % thing.outline.size()] - a;
                const Vec2 p = feet.Flat() - a;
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
    static constexpr float REACH = 1.5f;
    static std::pair<int, int> CellOf(Vec2 p) { return { int(std::floor(p.x / 4)), int(std::floor(p.y / 4)) }; }

    void Add(const std::string &name, const std::vector<Vec3> &corners) {
        Thing thing{ name, {}, 1e9f, -1e9f };
        Vec2 low{ 1e9f, 1e9f }, high{ -1e9f, -1e9f };
        for(Vec3 p : corners) {
            thing.outline.push_back(p.Flat());
            thing.low = std::min(thing.low, p.z), thing.high = std::max(thing.high, p.z);
            low = { std::min(low.x, p.x), std::min(low.y, p.y) };
            high = { std::max(high.x, p.x), std::max(high.y, p.y) };
        }
        const auto [x0, y0] = CellOf(low - Vec2{ REACH, REACH });
        const auto [x1, y1] = CellOf(high + Vec2{ REACH, REACH });
        for(int x = x0; x <= x1; x++)
            for(int y = y0; y <= y1; y++)
                m_cells[{ x, y }].push_back(m_things.size());
        m_things.push_back(std::move(thing));
    }

    std::vector<Thing> m_things;
    std::map<std::pair<int, int>, std::vector<size_t>> m_cells;
};

// The network as the game joins it: outer points of two groups that meet become a leg between their inner ones.
struct Leg {
    size_t a, b;
    Vec3 middle;
    int lanes;
};
struct Net {
    std::vector<Vec3> nodes;
    std::vector<Leg> legs;
};

static Net ReadNet(const ReadFolder &folder, int wanted) {
    struct Outer {
        Vec3 pos;
        size_t node;
        int lanes;
    };
    Net net;
    std::vector<Outer> outers;
    int type = 0, point = -1;
    size_t first = 0, firstLeg = 0;
    for(const auto &[section, words] : folder.mapLines) {
        if(section != "path")
            continue;
        const auto value = [&words](size_t i) { return std::strtof(words.at(i).c_str(), nullptr); };
        if(point < 0) {
            type = int(value(0)), point = 0, first = net.nodes.size(), firstLeg = net.legs.size();
            continue;
        }
        point = point == 11 ? -1 : point + 1;
        const int kind = int(value(0)), next = int(value(1));
        if(type != wanted || kind == 0)
            continue;
        const Vec3 at = Vec3{ value(3), value(4), value(5) } * (1 / 16.0f);
        const int lanes = int(value(7));
        if(kind == 2) {
            if(next >= 0)
                net.legs.push_back({ net.nodes.size(), first + size_t(next), {}, lanes });
            net.nodes.push_back(at);
            continue;
        }
        for(size_t i = firstLeg; i < net.legs.size(); i++)
            if(net.legs[i].a >= first && net.legs[i].b >= first)
                net.legs[i].lanes = lanes;
        const Outer outer{ at, first + size_t(next), lanes };
        const auto partner = std::find_if(outers.begin(), outers.end(), [&](const Outer &other) {
            return std::max(std::abs(other.pos.x - at.x), std::abs(other.pos.y - at.y)) < 1;
        });
        if(partner == outers.end()) {
            outers.push_back(outer);
        } else {
            net.legs.push_back({ partner->node, outer.node, (partner->pos + at) * 0.5f, partner->lanes });
            outers.erase(partner);
        }
    }
    for(Leg &leg : net.legs)
        if(leg.middle == Vec3{})
            leg.middle = (net.nodes[leg.a] + net.nodes[leg.b]) * 0.5f;
    return net;
}

static void SweepPeople(const Net &net, const Things &things) {
    constexpr float RADIUS = 0.35f, STEP = 0.25f;
    int blocked = 0;
    float metres = 0;
    for(const Leg &leg : net.legs) {
        const Vec3 a = net.nodes[leg.a], b = net.nodes[leg.b];
        const float length = (b - a).Length();
        metres += length;
        for(float s = 0; s <= length; s += STEP)
            if(const std::string *thing = things.Meet(Mix(a, b, s / length), RADIUS)) {
                const Vec3 p = Mix(a, b, s / length);
                Wrong("people walk into %s at %.1f, %.1f", thing->c_str(), double(p.x), double(p.y));
                blocked++;
                break;
            }
    }
    std::printf("ways of people: %zu legs, %.1f km, %d blocked\n", net.legs.size(), double(metres / 1000), blocked);
}

// Along each lane, as far as it is straight: how the corners are taken is up to the driver.
static void SweepCars(const Net &net, const Things &things) {
    constexpr float LANE = 5, STEP = 1;
    int lanes = 0, blocked = 0;
    for(const Leg &leg : net.legs) {
        const Vec3 a = net.nodes[leg.a], b = net.nodes[leg.b];
        const Vec2 way = (b - a).Flat().Unit();
        const float length = (b - a).Length(), half = length / 2;
        for(float side : { -1.0f, 1.0f })
            for(int lane = 0; lane < leg.lanes; lane++) {
                lanes++;
                const Vec3 aside(way.Right() * (side * LANE * (float(lane) + 0.5f)), 0);
                const std::string *thing = nullptr;
                Vec3 p;
                for(const float radius : { 1.0f, 1.35f }) // a car, and a coach
                    for(float s = -std::min(half, 8.0f); !thing && s <= std::min(half, 8.0f); s += STEP) {
                        p = leg.middle + Vec3(way * s, (b.z - a.z) * s / length) + aside;
                        thing = things.Meet(p, radius);
                    }
                if(thing) {
                    Wrong("cars drive into %s at %.1f, %.1f", thing->c_str(), double(p.x), double(p.y));
                    blocked++;
                }
            }
    }
    std::printf("lanes: %d, %d blocked\n", lanes, blocked);
}

void SweepWays(const ReadFolder &folder, const std::map<std::string, ReadCollision> &collisions) {
    Things things;
    for(const ReadPlacement &placement : folder.placements) {
        std::string name = placement.name;
        std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
        if(const auto found = collisions.find(name); found != collisions.end())
            things.Add(placement.name, found->second, placement.place);
    }
    const Bytes script = folder.Get("data/places.txt");
    const std::string text(script.begin(), script.end()), command = "CREATE_CAR_GENERATOR ";
    for(size_t at = text.find(command); at != std::string::npos; at = text.find(command, at + 1)) {
        Vec3 p;
        float heading = 0;
        if(std::sscanf(text.c_str() + at + command.size(), "%f %f %f %f", &p.x, &p.y, &p.z, &heading) == 4)
            things.AddBox("a parked vehicle", { -0.95f, -2.3f, 0 }, { 0.95f, 2.3f, 1.4f },
                          Matrix::Turned(p, heading * PI / 180));
    }
    SweepPeople(ReadNet(folder, 0), things);
    SweepCars(ReadNet(folder, 1), things);
}

} // namespace democity
