/*
 * Gathers triangles for a vehicle's body and turns them into the geometry of its single parts. The
 * simple shapes all end in Add, which stamps each triangle with the stuff, swatch and part set at
 * that moment. Add leaves the normals empty, so Smooth must run after the last face is added and
 * before Part, which copies them. Corners are given counter-clockwise as seen from outside; every
 * shape here relies on that to face outwards. PlaceKey decides which points are one place, both
 * for smoothing and for dents.
 */
#include "vehicles/Shell.h"
#include "base/Random.h"
#include <algorithm>
#include <unordered_map>

namespace democity {

void Shell::Add(Vec3 a, Vec3 b, Vec3 c, Vec2 ua, Vec2 ub, Vec2 uc) {
    // Its length is twice the area of the triangle.
    const Vec3 normal = Cross(b - a, c - a);
    if(normal.Length() < 1e-7f) // where a body closes, quads shrink to lines
        return;
    faces.push_back({ { a, b, c }, {}, { ua, ub, uc }, m_stuff, m_swatch, m_part, m_flat });
}

// a is the lower left corner of the picture and the order goes on counter-clockwise. The cut runs
// from a to c, so if two neighbouring corners meet, one triangle remains and Add drops the other.
void Shell::Quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
    Add(a, b, c, { 0, 1 }, { 1, 1 }, { 1, 0 });
    Add(a, c, d, { 0, 1 }, { 1, 0 }, { 0, 0 });
}

void Shell::Triangle(Vec3 a, Vec3 b, Vec3 c) { Add(a, b, c, { 0, 1 }, { 1, 1 }, { 0.5f, 0 }); }

void Shell::Quads(Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
    Quad(a, b, c, d);
    // Mirroring turns the order of the corners round, so they are swapped in pairs; otherwise the
    // second face would look inwards and its picture would be reversed.
    Quad(Mirror(b), Mirror(a), Mirror(d), Mirror(c));
}

void Shell::Triangles(Vec3 a, Vec3 b, Vec3 c) {
    Triangle(a, b, c);
    Triangle(Mirror(b), Mirror(a), Mirror(c));
}

void Shell::Box(Vec3 l, Vec3 h, float round) {
    // Cuts along y; each is an eight-sided ring.
    const auto ring = [&](float y, float in) {
        // in makes a ring smaller on all sides. With a round of 0.05 the end rings are 5 cm
        // smaller and the full size is reached 5 cm further in, which bevels the ends as well. All
        // rings of one box have the same number of corners, as Loft needs.
        const float x0 = l.x + in, x1 = h.x - in, z0 = l.z + in, z1 = h.z - in, r = std::max(round, 0.0f);
        if(r == 0)
            return std::vector<Vec3>{ { x0, y, z0 }, { x1, y, z0 }, { x1, y, z1 }, { x0, y, z1 } };
        return std::vector<Vec3>{ { x0 + r, y, z0 }, { x1 - r, y, z0 }, { x1, y, z0 + r }, { x1, y, z1 - r },
                                  { x1 - r, y, z1 }, { x0 + r, y, z1 }, { x0, y, z1 - r }, { x0, y, z0 + r } };
    };
    if(round == 0)
        Loft({ ring(l.y, 0), ring(h.y, 0) }, true, true);
    else
        Loft({ ring(l.y, round), ring(l.y + round, 0), ring(h.y - round, 0), ring(h.y, round) }, true, true);
}

void Shell::Boxes(Vec3 l, Vec3 h, float round) {
    Box(l, h, round);
    Box({ -h.x, l.y, l.z }, { -l.x, h.y, h.z }, round);
}

void Shell::Tube(Vec3 from, Vec3 to, float radius, float endRadius, int sides, bool caps) {
    const Vec3 way = (to - from).Unit();
    // A cross product with a parallel vector is zero, so a tube within about 26 degrees of the
    // vertical takes y as its helper instead of z. The uprights of the roll bar are such a case.
    const Vec3 side = Cross(way, std::abs(way.z) > 0.9f ? Vec3(0, 1, 0) : Vec3(0, 0, 1)).Unit(), up = Cross(side, way);
    std::vector<std::vector<Vec3>> rings(2);
    for(int i = 0; i < sides; i++) {
        const float turn = float(i) / float(sides) * 2 * PI;
        const Vec3 out = side * std::cos(turn) + up * std::sin(turn);
        rings[0].push_back(from + out * radius);
        rings[1].push_back(to + out * endRadius);
    }
    Loft(rings, caps, caps);
}

// Each ring must have as many points as the first, running counter-clockwise as seen from the
// first ring's end. Otherwise points are read past the end, or the walls face inwards.
void Shell::Loft(const std::vector<std::vector<Vec3>> &rings, bool closeStart, bool closeEnd) {
    const size_t count = rings[0].size();
    for(size_t r = 0; r + 1 < rings.size(); r++)
        for(size_t i = 0; i < count; i++) {
            // The last point joins the first again, but u below goes on to 1 instead of back to 0,
            // so the picture goes round exactly once.
            const size_t j = (i + 1) % count;
            const auto u = [&](size_t k) { return float(k) / float(count); };
            const auto v = [&](size_t k) { return 1 - float(k) / float(rings.size() - 1); };
            const Vec3 a = rings[r][i], b = rings[r][j], c = rings[r + 1][j], d = rings[r + 1][i];
            Add(a, d, c, { u(i), v(r) }, { u(i), v(r + 1) }, { u(i + 1), v(r + 1) });
            Add(a, c, b, { u(i), v(r) }, { u(i + 1), v(r + 1) }, { u(i + 1), v(r) });
        }
    // Closes an end with a fan around the mean of its points, so the ring must be visible as a
    // whole from there. A ring shrunk to one point gets no lid, because Add drops its triangles.
    const auto close = [&](const std::vector<Vec3> &ring, bool start) {
        Vec3 middle;
        for(Vec3 p : ring)
            middle += p * (1.0f / float(count));
        float reach = 0;
        for(Vec3 p : ring)
            reach = std::max(reach, (p - middle).Length());
        // The picture lies flat on the end, as seen from outside.
        const auto uv = [&](Vec3 p) {
            const Vec3 o = p - middle;
            // A ring that lies across x has no extent there and takes y instead. A point 0.1 to
            // the side, with a reach of 0.2, gets u = 0.75.
            const float across = std::abs(o.x) > 1e-4f ? o.x : o.y;
            return Vec2{ 0.5f + across / reach * 0.5f, 0.5f - o.z / reach * 0.5f };
        };
        for(size_t i = 0; i < count; i++) {
            const Vec3 a = ring[i], b = ring[(i + 1) % count];
            // The two ends look in opposite directions, so the second takes its corners in
            // reverse.
            start ? Add(middle, a, b, { 0.5f, 0.5f }, uv(a), uv(b)) : Add(middle, b, a, { 0.5f, 0.5f }, uv(b), uv(a));
        }
    };
    if(closeStart)
        close(rings.front(), true);
    if(closeEnd)
        close(rings.back(), false);
}

void Shell::Move(Vec3 by) {
    for(Face &face : faces)
        for(Vec3 &p : face.pos)
            p += by;
}

// Grows or shrinks about the origin, not about the middle of the body. The normals stay valid as
// long as by is positive.
void Shell::Scale(float by) {
    for(Face &face : faces)
        for(Vec3 &p : face.pos)
            p = p * by;
}

// Points closer than half a millimetre are the same.
static uint64_t PlaceKey(Vec3 p) {
    // Rounds to steps of half a millimetre and keeps 21 bits, so three values fit into 64. 0.1002
    // becomes 200 and -0.0005 becomes 0x1FFFFF. Beyond about 524 m the values would repeat.
    const auto part = [](float v) { return uint64_t(int64_t(std::lround(v * 2000)) & 0x1FFFFF); };
    return part(p.x) << 42 | part(p.y) << 21 | part(p.z);
}

// Each corner gets the sum of the normals around it that differ by less than the angle. With 35
// degrees a tube of 14 sides, 25.7 apart, looks round, while one of 10 sides, 36 apart, keeps its
// edges. Neighbours of other parts count too, so a door shades like the body beside it.
void Shell::Smooth(float degrees) {
    const float limit = std::cos(Radians(degrees));
    std::vector<Vec3> flat(faces.size()), direction(faces.size());
    std::unordered_map<uint64_t, std::vector<size_t>> around;
    for(size_t i = 0; i < faces.size(); i++) {
        // Kept at full length on purpose: large faces then weigh more in the sum than slivers do.
        // Only the comparison of angles uses the unit vectors.
        flat[i] = Cross(faces[i].pos[1] - faces[i].pos[0], faces[i].pos[2] - faces[i].pos[0]);
        direction[i] = flat[i].Unit();
        for(Vec3 p : faces[i].pos)
            around[PlaceKey(p)].push_back(i);
    }
    for(size_t i = 0; i < faces.size(); i++)
        for(int corner = 0; corner < 3; corner++) {
            Vec3 sum = flat[i];
            if(!faces[i].flat)
                for(size_t other : around[PlaceKey(faces[i].pos[corner])])
                    if(other != i && !faces[other].flat && Dot(direction[i], direction[other]) > limit)
                        sum += flat[other];
            faces[i].normal[corner] = sum.Unit();
        }
}

bool Shell::Has(uint8_t part) const {
    return std::any_of(faces.begin(), faces.end(), [&](const Face &face) { return face.part == part; });
}

Vec3 Shell::Low() const {
    // A shell without faces gives these numbers back, and High gives their negatives.
    Vec3 low = { 1e9f, 1e9f, 1e9f };
    for(const Face &face : faces)
        for(Vec3 p : face.pos)
            low = Lowest(low, p);
    return low;
}

Vec3 Shell::High() const {
    Vec3 high = { -1e9f, -1e9f, -1e9f };
    for(const Face &face : faces)
        for(Vec3 p : face.pos)
            high = Highest(high, p);
    return high;
}

// Bent metal: the same place always moves the same way, so that a dented part has no holes.
static Vec3 Dented(Vec3 p, float dent) {
    Random random(PlaceKey(p) % 1000003);
    const auto push = [&] { return (random.Unit() - 0.5f) * 2 * dent; };
    // Besides the random push, a point moves towards the middle of the car: at x = 0.9 and a dent
    // of 0.1 by 0.054 m.
    return p + Vec3(push() - p.x * dent * 0.6f, push(), push() * 0.7f);
}

// What looks up has the sky's light wherever it is.
static Vec2 PaintPoint(Vec3 onRoad, Vec3 normal) {
    // Up to a normal.z of 0.35 the real height counts, from 0.75 on the top of the picture.
    const float height = Mix(onRoad.z, PAINT_HEIGHT, SmoothStep(0.35f, 0.75f, normal.z));
    return { Clamp(0.5f + onRoad.y / 16, 0.02f, 0.98f), Clamp(1 - height / PAINT_HEIGHT, 0.01f, 0.99f) };
}

// Positions come out relative to origin. A part that has no faces gives an empty geometry.
ModelGeometry Shell::Part(uint8_t part, Vec3 origin, float dent) const {
    ModelGeometry geometry;
    std::array<int, NUM_STUFFS> materials;
    // -1 means not made yet. Materials are made when a face first needs them, so the geometry
    // holds only those in use, in the order of their first use.
    materials.fill(-1);
    const auto materialOf = [&](Stuff stuff) {
        if(materials[stuff] < 0) {
            materials[stuff] = int(geometry.materials.size());
            ModelMaterial material;
            material.specular = stuff == SKIN ? 0.1f : 0.6f;
            // Colours that the game knows as "to be painted".
            if(stuff == PAINT)
                material.colour = { 60, 255, 0, 255 };
            else if(stuff == PAINT2)
                material.colour = { 255, 0, 175, 255 };
            else if(stuff == GLASS)
                material.colour = { 26, 34, 40, 150 };
            else
                material.texture = stuff == BLUR ? BLUR_TEXTURE : VEHICLE_TEXTURES;
            if(stuff == PAINT || stuff == PAINT2)
                material.texture = PAINT_TEXTURE;
            if(stuff != SKIN && stuff != BLUR)
                material.plugins.push_back(Reflection(SURROUNDINGS_TEXTURE, stuff == GLASS ? 0.4f : 0.18f));
            geometry.materials.push_back(material);
        }
        return uint16_t(materials[stuff]);
    };
    std::map<std::array<int32_t, 8>, uint16_t> known;
    for(const Face &face : faces) {
        if(face.part != part)
            continue;
        ModelTriangle triangle;
        triangle.material = materialOf(face.stuff);
        for(int i = 0; i < 3; i++) {
            // The dent is worked out before origin is taken off, so two parts with the same dent
            // still meet at their common edge.
            const Vec3 p = (dent > 0 ? Dented(face.pos[i], dent) : face.pos[i]) - origin;
            const Vec3 n = face.normal[i];
            // The paint goes by the undented place on the whole car, so the picture runs on from
            // part to part.
            const Vec2 uv = face.stuff == SKIN    ? SwatchPoint(face.swatch, face.uv[i])
                            : face.stuff == BLUR  ? face.uv[i]
                            : face.stuff == GLASS ? Vec2{}
                                                  : PaintPoint(face.pos[i], n);
            const auto round = [](float v, float steps) { return int32_t(std::lround(v * steps)); };
            // Corners become one vertex only if place, normal and picture point all agree after
            // rounding; a hard edge therefore keeps two. The index has 16 bits, so a part must
            // stay within 65536 vertices.
            const std::array<int32_t, 8> key = { round(p.x, 2000),  round(p.y, 2000), round(p.z, 2000),
                                                 round(n.x, 60),    round(n.y, 60),   round(n.z, 60),
                                                 round(uv.x, 4096), round(uv.y, 4096) };
            const auto [found, isNew] = known.emplace(key, uint16_t(geometry.positions.size()));
            if(isNew) {
                geometry.positions.push_back(p);
                geometry.normals.push_back(n);
                geometry.uvs.push_back(uv);
            }
            triangle.v[size_t(i)] = found->second;
        }
        // Corners that fell together through the rounding leave a line, which is not worth a
        // triangle.
        if(triangle.v[0] != triangle.v[1] && triangle.v[1] != triangle.v[2] && triangle.v[0] != triangle.v[2])
            geometry.triangles.push_back(triangle);
    }
    return geometry;
}

} // namespace democity
