#include "city/LooseThings.h"

#include <algorithm>

namespace democity {

// Where spheres stand along one side of a box. What is thinner than a sphere gets one.
static std::vector<float> Spread(float low, float high, float radius, bool standsOnLow) {
    if(high - low <= 2 * radius)
        return { standsOnLow ? low + radius : (low + high) / 2 };
    const int count = std::clamp(int(std::ceil((high - low) / (6 * radius))) + 1, 2, 4);
    std::vector<float> places;
    for(int i = 0; i < count; i++)
        places.push_back(low + radius + (high - low - 2 * radius) * float(i) / float(count - 1));
    return places;
}

constexpr float SMALLEST_SPHERE = 0.1f; // m; any smaller and one falls through the ground between two steps

// How far what is seen of a thing reaches, to all sides.
class Reach {
public:
    explicit Reach(const Mesh &mesh) {
        for(int x = -2; x <= 2; x++)
            for(int y = -2; y <= 2; y++)
                for(int z = -2; z <= 2; z++)
                    if(x || y || z) {
                        const Vec3 side = Vec3(float(x), float(y), float(z)).Unit();
                        const auto isNearer = [side](const MeshVertex &a, const MeshVertex &b) {
                            return Dot(a.pos, side) < Dot(b.pos, side);
                        };
                        const Vec3 end = std::max_element(mesh.vertices.begin(), mesh.vertices.end(), isNearer)->pos;
                        m_ends.push_back({ side, end });
                    }
    }
    float RoomAt(Vec3 place) const {
        float room = 1e9f;
        for(const End &end : m_ends)
            room = std::min(room, Dot(end.place - place, end.side));
        return room;
    }
    // Where spheres of this radius stand at the corners, one for those that are close together. They stay inside, but
    // stick out of what is thinner than they are, alike on both sides.
    std::vector<Vec3> PlacesAtCorners(float radius) const {
        std::vector<Vec3> places, seeds;
        for(const End &seed : m_ends) {
            const auto isNear = [&](Vec3 place) { return (place - seed.place).Length() < radius; };
            if(std::any_of(seeds.begin(), seeds.end(), isNear))
                continue;
            seeds.push_back(seed.place);
            places.push_back(PlaceAtCorner(isNear, radius));
        }
        return places;
    }

private:
    struct End {
        Vec3 side, place;
    };
    template <class IsNear>
    Vec3 PlaceAtCorner(IsNear isNear, float radius) const {
        constexpr float FLUSH = 0.01f, ACROSS = 0.35f; // m; cosine
        Vec3 sum, out;
        float count = 0;
        std::vector<Vec3> sides;
        for(const End &end : m_ends)
            if(isNear(end.place))
                sum += end.place, count++;
        const Vec3 corner = sum * (1 / count);
        for(const End &end : m_ends) {
            const bool isReached = std::any_of(m_ends.begin(), m_ends.end(), [&](const End &other) {
                return isNear(other.place) && Dot(end.place - other.place, end.side) < FLUSH;
            });
            if(isReached)
                sides.push_back(end.side), out += end.side;
        }
        out = out.Unit();
        float steepest = 1;
        for(Vec3 side : sides)
            if(Dot(side, out) > ACROSS)
                steepest = std::min(steepest, Dot(side, out));
        return corner - out * (radius / steepest);
    }
    std::vector<End> m_ends;
};

static void FillBoxes(Solid &solid, const Reach &reach) {
    for(const CollisionBox &box : solid.boxes) {
        const Vec3 size = box.high - box.low;
        const float radius = std::clamp(std::min({ size.x, size.y, size.z }) / 3, SMALLEST_SPHERE, 0.4f);
        for(float x : Spread(box.low.x, box.high.x, radius, false))
            for(float y : Spread(box.low.y, box.high.y, radius, false))
                for(float z : Spread(box.low.z, box.high.z, radius, true)) {
                    const float room = reach.RoomAt({ x, y, z });
                    if(room > 0)
                        solid.spheres.push_back(
                            { std::clamp(room, SMALLEST_SPHERE, radius), { x, y, z }, box.surface });
                }
    }
}

// What was knocked over lies on the corners of what is seen, not on those of its boxes. People walk below arms and
// shades, and between the chairs at a table: down there it stays no wider than its boxes.
static void AddCorners(Solid &solid, const Mesh &mesh, const Reach &reach) {
    constexpr float HEAD = 2.2f, r = SMALLEST_SPHERE; // m
    const float ground = mesh.Low().z;
    for(Vec3 p : reach.PlacesAtCorners(r)) {
        const bool isInBox = std::any_of(solid.boxes.begin(), solid.boxes.end(), [&](const CollisionBox &box) {
            return p.x > box.low.x && p.x < box.high.x && p.y > box.low.y && p.y < box.high.y;
        });
        if(isInBox || p.z > HEAD)
            solid.spheres.push_back({ r, { p.x, p.y, std::max(p.z, ground + r) }, solid.boxes[0].surface });
    }
}

void AddSpheres(Solid &solid, const Mesh &mesh, bool canFall) {
    const Reach reach(mesh);
    FillBoxes(solid, reach);
    if(canFall && !solid.boxes.empty())
        AddCorners(solid, mesh, reach);
}

float MiddleHeight(const Solid &solid, float balance) {
    float low = 1000, high = 0;
    for(const CollisionBox &box : solid.boxes) {
        low = std::min(low, box.low.z);
        high = std::max(high, box.high.z);
    }
    return solid.boxes.empty() ? 0 : low + balance * (high - low);
}

bool ReachesInto(const Furniture &thing, const Solid &solid, const Furniture &fixed, const Solid &fixedSolid) {
    if((thing.pos - fixed.pos).Length() > 12)
        return false;
    const Matrix place = Matrix::Turned(thing.pos, thing.heading), back = Matrix::Turned({}, -fixed.heading);
    for(const CollisionSphere &sphere : solid.spheres) {
        const Vec3 p = back.Direction(place.Point(sphere.centre) - fixed.pos);
        const float r = sphere.radius;
        for(const CollisionBox &box : fixedSolid.boxes)
            if(p.x + r > box.low.x && p.x - r < box.high.x && p.y + r > box.low.y && p.y - r < box.high.y &&
               p.z + r > box.low.z && p.z - r < box.high.z)
                return true;
    }
    return false;
}

Footing::Footing(const Town &town) {
    for(const Piece &piece : town.pieces)
        for(const CollisionFace &face : piece.solid.faces) {
            const std::vector<Vec3> &v = piece.solid.vertices;
            const Slope slope{ v[size_t(face.a)], v[size_t(face.b)], v[size_t(face.c)] };
            if(slope.Area() > 0.001f) // no wall, nor seen from below
                m_slopes.Add(slope.Extent(), slope);
        }
}

float Footing::HeightAt(Vec3 point) const {
    const float REACH = 1.5f;
    float nearest = point.z + REACH;
    for(const Slope &slope : m_slopes.At(point.Flat()))
        if(const std::optional<float> height = slope.HeightAt(point.Flat());
           height && std::abs(*height - point.z) < std::abs(nearest - point.z))
            nearest = *height;
    return nearest < point.z + REACH ? nearest : point.z;
}

} // namespace democity
