#include "city/Obstacles.h"

#include "city/Furniture.h"

#include <algorithm>

namespace democity {

constexpr float STEP_HEIGHT = 0.3f, HEAD_HEIGHT = 1.8f; // what is lower or higher stops nobody

Obstacles::Obstacles(const Town &town) {
    for(const Piece &piece : town.pieces)
        Add(piece.solid, {});
    std::map<std::string, Solid> solids;
    for(FurnitureModel &model : MakeFurniture())
        solids[model.name] = std::move(model.solid);
    for(const Furniture &thing : town.furniture)
        Add(solids[thing.model], Matrix::Turned(thing.pos, thing.heading));
    Solid car;
    car.boxes.push_back({ { -1, -2.4f, 0 }, { 1, 2.4f, 1.5f } });
    for(const Parked &parked : town.parked)
        Add(car, Matrix::Turned(parked.pos, parked.heading));
}

void Obstacles::Add(const Solid &solid, const Matrix &place) {
    for(const CollisionFace &face : solid.faces) {
        const Vec3 a = place.Point(solid.vertices[size_t(face.a)]), b = place.Point(solid.vertices[size_t(face.b)]),
                   c = place.Point(solid.vertices[size_t(face.c)]);
        constexpr float WALKABLE = 0.6f; // the least slope of a normal
        if(std::abs(Cross(b - a, c - a).Unit().z) < WALKABLE)
            Add({ { a.Flat(), b.Flat(), c.Flat() }, std::min({ a.z, b.z, c.z }), std::max({ a.z, b.z, c.z }) });
    }
    const auto addBox = [&](Vec3 low, Vec3 high) {
        const auto at = [&](float x, float y) { return place.Point({ x, y, 0 }).Flat(); };
        Add({ { at(low.x, low.y), at(high.x, low.y), at(high.x, high.y), at(low.x, high.y) },
              place.pos.z + low.z,
              place.pos.z + high.z });
    };
    for(const CollisionBox &box : solid.boxes)
        addBox(box.low, box.high);
    for(const CollisionSphere &sphere : solid.spheres) {
        const Vec3 half{ sphere.radius, sphere.radius, sphere.radius };
        addBox(sphere.centre - half, sphere.centre + half);
    }
}

void Obstacles::Add(Part part) {
    const auto [low, high] = Bounds(part.outline);
    m_cells.Add(Bounds({ low - Vec2{ REACH, REACH }, high + Vec2{ REACH, REACH } }), m_parts.size());
    m_parts.push_back(std::move(part));
}

// To the nearest place of a line; `way` leads from its beginning to its end.
static float DistanceToLine(Vec2 p, Vec2 from, Vec2 way) {
    const float along = Clamp(Dot(p - from, way) / std::max(Dot(way, way), 1e-6f), 0, 1);
    return (from + way * along - p).Length();
}

float Obstacles::RoomAt(Vec3 feet) const {
    const Vec2 p = feet.Flat();
    float room = REACH;
    for(size_t index : m_cells.At(p)) {
        const Part &part = m_parts[index];
        if(part.high < feet.z + STEP_HEIGHT || part.low > feet.z + HEAD_HEIGHT)
            continue;
        bool isLeft = true, isRight = true; // of all edges
        for(size_t i = 0; i < part.outline.size(); i++) {
            const Vec2 a = part.outline[i], way = part.outline[(i + 1) % part.outline.size()] - a;
            room = std::min(room, DistanceToLine(p, a, way));
            isLeft &= Cross(way, p - a) > 0, isRight &= Cross(way, p - a) < 0;
        }
        if(isLeft || isRight)
            return 0;
    }
    return room;
}

static bool IsInStreet(const StreetNetwork &network, const Parked &car) {
    for(const Street &street : network.streets)
        for(const Vec3 &middle : street.line)
            if(FormOf(street.kind).cars &&
               (middle - car.pos).Flat().Length() < FormOf(street.kind).halfWidth + FormOf(street.kind).pavement + 1.4f)
                return true;
    return false;
}

void KeepParkingFree(Town &town) {
    std::vector<Parked> all;
    std::swap(all, town.parked); // none is in its own way
    const Obstacles obstacles(town);
    for(const Parked &car : all) {
        const Vec2 ahead = Ahead(car.heading);
        bool isFree = !IsInStreet(town.network, car);
        for(float along : { -1.5f, 0.0f, 1.5f })
            isFree &= obstacles.RoomAt(car.pos + Vec3(ahead * along, 0)) > 0.95f;
        if(isFree || car.isForStart || car.model >= 0)
            town.parked.push_back(car);
    }
}

// ---- a line through it

constexpr float BODY = 0.42f;      // m that somebody needs to each side
constexpr float COMFORT = 0.8f;    // m that he likes to have
constexpr float LONGEST_LEG = 21;  // m; people appear between two nodes, so these must not lie far apart
constexpr float MOST_ASIDE = 0.3f; // m that a straight leg may leave the line
constexpr size_t PLACES = 13;      // on each rung

static Vec3 PlaceOn(const Rung &rung, size_t place) {
    return Mix(rung.from, rung.to, float(place) / float(PLACES - 1));
}

// Also half way to the next rung, where a thin post could hide.
static float RoomAround(const Obstacles &obstacles, const std::vector<Rung> &rungs, size_t i, size_t place) {
    const Vec3 here = PlaceOn(rungs[i], place), next = PlaceOn(rungs[std::min(i + 1, rungs.size() - 1)], place);
    return std::min(obstacles.RoomAt(here), obstacles.RoomAt(Mix(here, next, 0.5f)));
}

// The cheapest way from rung to rung: in the middle, straight, and past everything.
static void PassObstacles(const Obstacles &obstacles, std::vector<Rung> &rungs) {
    std::vector<std::array<float, PLACES>> costs(rungs.size());
    std::vector<std::array<size_t, PLACES>> before(rungs.size());
    for(size_t i = 0; i < rungs.size(); i++) {
        const float width = (rungs[i].to - rungs[i].from).Flat().Length();
        for(size_t place = 0; place < PLACES; place++) {
            const float room = RoomAround(obstacles, rungs, i, place);
            const float aside = (float(place) / float(PLACES - 1) - 0.5f) * width;
            float cost = aside * aside * 0.1f + std::max(COMFORT - room, 0.0f) * 3;
            if(room < BODY)
                cost += 20 + (BODY - room) * 50;
            float best = i == 0 ? 0 : 1e9f;
            for(size_t last = 0; i > 0 && last < PLACES; last++) {
                const float turn = (float(place) - float(last)) / float(PLACES - 1) * width;
                if(const float sum = costs[i - 1][last] + turn * turn * 8; sum < best)
                    best = sum, before[i][place] = last;
            }
            costs[i][place] = best + cost;
        }
    }
    size_t place = size_t(std::min_element(costs.back().begin(), costs.back().end()) - costs.back().begin());
    for(size_t i = rungs.size(); i-- > 0; place = before[i][place]) {
        rungs[i].pos = PlaceOn(rungs[i], place);
        rungs[i].room = RoomAround(obstacles, rungs, i, place);
    }
}

std::vector<size_t> FindLine(const Obstacles &obstacles, std::vector<Rung> &rungs) {
    PassObstacles(obstacles, rungs);
    const auto isStraight = [&](size_t from, size_t to) {
        const Vec2 a = rungs[from].pos.Flat(), way = rungs[to].pos.Flat() - a;
        if(way.Length() > LONGEST_LEG)
            return false;
        for(size_t i = from + 1; i < to; i++)
            if(DistanceToLine(rungs[i].pos.Flat(), a, way) > Clamp(rungs[i].room - BODY, 0.04f, MOST_ASIDE))
                return false;
        return true;
    };
    std::vector<size_t> bends{ 0 };
    while(bends.back() + 1 < rungs.size()) {
        size_t next = bends.back() + 1;
        while(next + 1 < rungs.size() && !rungs[next].isStop && isStraight(bends.back(), next + 1))
            next++;
        bends.push_back(next);
    }
    // Who spreads at a bend does so on the way there and on, too.
    std::vector<float> legs{ rungs[bends.front()].room };
    for(size_t i = 0; i + 1 < bends.size(); i++) {
        const Vec3 from = rungs[bends[i]].pos, to = rungs[bends[i + 1]].pos;
        const int steps = 1 + int((to - from).Length() / (RUNG_DISTANCE / 2));
        float room = Obstacles::REACH;
        for(int k = 0; k <= steps; k++)
            room = std::min(room, obstacles.RoomAt(Mix(from, to, float(k) / float(steps))));
        legs.push_back(room);
    }
    for(size_t i = 0; i < bends.size(); i++)
        rungs[bends[i]].room = std::min(legs[i], legs[std::min(i + 1, legs.size() - 1)]);
    return bends;
}

} // namespace democity
