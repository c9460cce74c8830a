#include "vehicles/Vehicles.h"
#include <algorithm>
#include <cmath>
#include <iterator>

namespace democity {

// Spheres that know which part they stand for, a box for the body, and a hull to stand on and to mirror the sun.
Collision MakeVehicleCollision(const Vehicle &v) {
    Collision c;
    const Shell &shell = v.built.shell;
    Vec3 low = { 1e9f, 1e9f, 1e9f }, high = { -1e9f, -1e9f, -1e9f };
    const std::string kind = v.kind;
    const uint8_t far = kind == "bike" ? uint8_t(BIKE_FAR) : uint8_t(FAR_VERSION);
    const bool rotors = v.Is(HELICOPTER);
    for(const Face &face : shell.faces)
        if(face.part != far && !(rotors && face.part != CHASSIS) && !(kind == "boat" && face.part == BOAT_TOP))
            for(Vec3 p : face.pos) {
                low = Lowest(low, p);
                high = Highest(high, p);
            }
    const Vec3 base = { 0, 0, v.built.places.height };
    low = low - base, high = high - base;
    const float CABIN = 0.95f; // m; the gunship's wings reach further, and one gets in below them
    const float half = std::min({ -low.x, high.x, rotors ? CABIN : high.x }), length = high.y - low.y,
                tall = high.z - low.z;
    if(kind == "bike") {
        for(const float t : { 0.15f, 0.38f, 0.62f, 0.85f })
            c.spheres.push_back({ 0.26f, { 0, Mix(low.y, high.y, t), low.z + 0.46f }, SURFACE_CAR, 0 }); // above kerbs
        c.spheres.push_back({ 0.24f, { 0, 0.1f, low.z + 0.72f }, SURFACE_CAR, 0 });
        c.Include(low), c.Include(high);
        return c;
    }
    // Numbers of the parts: 1 bonnet, 2 boot, 3 and 4 bumpers, 5 to 8 doors, 9 to 12 wings, 17 windscreen.
    const float r = std::min(half * 0.55f, tall * 0.36f), z = low.z + r + tall * 0.10f, x = half - r;
    const struct {
        float along;
        uint8_t left, right, middle;
    } rows[] = { { 0.98f, 3, 3, 3 }, { 0.84f, 9, 10, 1 },  { 0.60f, 5, 6, 17 },
                 { 0.38f, 7, 8, 0 }, { 0.16f, 11, 12, 2 }, { 0.02f, 4, 4, 4 } };
    const bool plain = kind != "car";
    const auto along = [&](float t) { return Clamp(Mix(low.y, high.y, t), low.y + r * 0.9f, high.y - r * 0.9f); };
    const auto piece = [&](uint8_t n) { return plain ? uint8_t(0) : n; };
    for(const auto &row : rows) {
        const float y = along(row.along);
        c.spheres.push_back({ r, { -x, y, z }, SURFACE_CAR, piece(row.left) });
        c.spheres.push_back({ r, { x, y, z }, SURFACE_CAR, piece(row.right) });
        c.spheres.push_back({ r, { 0, y, z }, SURFACE_CAR, piece(row.middle) });
    }
    // Between them the flanks are closed: a post or a corner would get in there and hold the car.
    const float APART = 1.2f; // radii
    for(size_t i = 1; i < std::size(rows); i++) {
        const float from = along(rows[i - 1].along), to = along(rows[i].along);
        const int steps = int(std::ceil((from - to) / (r * APART)));
        for(int step = 1; step < steps; step++) {
            const float t = float(step) / float(steps), y = Mix(from, to, t);
            const auto &nearest = rows[t < 0.5f ? i - 1 : i];
            c.spheres.push_back({ r, { -x, y, z }, SURFACE_CAR, piece(nearest.left) });
            c.spheres.push_back({ r, { x, y, z }, SURFACE_CAR, piece(nearest.right) });
        }
    }
    if(v.id == 171) // the game makes all spheres of this toy 0.3 m large: they must clear the road
        for(auto &sphere : c.spheres)
            sphere.centre.z = low.z + 0.37f;
    const bool isHigh = tall > 1.9f; // m: vans, lorries, buses
    const float belt = low.z + tall * (length > 6 || isHigh ? 0.96f : 0.62f);
    if(plain)
        c.boxes.push_back(
            { { -half * 0.9f, low.y * 0.95f, low.z }, { half * 0.9f, high.y * 0.95f, belt }, SURFACE_CAR, 0 });
    const auto quad = [&](Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3) {
        const int first = int(c.vertices.size());
        for(const Vec3 p : { p0, p1, p2, p3 })
            c.vertices.push_back(p);
        c.faces.push_back({ first, first + 1, first + 2, SURFACE_CAR });
        c.faces.push_back({ first, first + 2, first + 3, SURFACE_CAR });
    };
    // The upper side: a lid over the body, and one over the cabin.
    const auto lid = [&](float from, float to, float wide, float height) {
        quad({ -wide, from, height }, { wide, from, height }, { wide, to, height }, { -wide, to, height });
    };
    const float back = low.y * 0.96f, front = high.y * 0.96f, wide = half * 0.88f;
    lid(back, front, wide, belt);
    if(belt < high.z - 0.2f)
        lid(Mix(low.y, high.y, 0.28f), Mix(low.y, high.y, 0.56f), half * 0.70f, high.z - 0.02f);
    // Above the spheres, walls under the lid: no shot goes through, and no camera gets in.
    const float sill = z + r * 0.6f;
    if(isHigh && !plain) {
        const Vec2 corners[] = { { -wide, back }, { wide, back }, { wide, front }, { -wide, front } };
        for(int i = 0; i < 4; i++) {
            const Vec2 from = corners[i], to = corners[(i + 1) % 4];
            quad({ from.x, from.y, sill }, { to.x, to.y, sill }, { to.x, to.y, belt }, { from.x, from.y, belt });
        }
    }
    c.Include(low), c.Include(high);
    return c;
}

} // namespace democity
