#include "vehicles/Vehicles.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace democity {

class HullBuilder {
public:
    explicit HullBuilder(const Vehicle &vehicle) : v(vehicle) { Measure(); }

    Collision Build() {
        if(m_kind == "bike") {
            BikeSpheres();
        } else {
            Spheres();
            if(!m_isCar)
                c.boxes.push_back({ { -m_half * 0.9f, m_low.y * 0.95f, m_low.z },
                                    { m_half * 0.9f, m_high.y * 0.95f, Belt() },
                                    SURFACE_CAR,
                                    0 });
            Lids();
        }
        c.Include(m_low), c.Include(m_high);
        return std::move(c);
    }

private:
    const Vehicle &v;
    const std::string m_kind = v.kind;
    const bool m_isCar = m_kind == "car";
    const float m_deck = v.built.places.deck; // what stands on it stops nobody
    Collision c;
    Vec3 m_low{ 1e9f, 1e9f, 1e9f }, m_high{ -1e9f, -1e9f, -1e9f };
    float m_half = 0, m_tall = 0, m_radius = 0; // half the width, the height, and the size of the spheres

    void Measure() {
        const uint8_t far = m_kind == "bike" ? uint8_t(BIKE_FAR) : uint8_t(FAR_VERSION);
        const bool rotors = v.Is(HELICOPTER);
        for(const Face &face : v.built.shell.faces)
            if(face.part != far && !(rotors && face.part != CHASSIS) && !(m_kind == "boat" && face.part == BOAT_TOP))
                for(Vec3 p : face.pos) {
                    m_low = Lowest(m_low, p);
                    m_high = Highest(m_high, p);
                }
        const Vec3 base = { 0, 0, v.built.places.height };
        m_low = m_low - base, m_high = m_high - base;
        const float CABIN = 0.95f; // m; the gunship's wings reach further, and one gets in below them
        m_half = std::min({ -m_low.x, m_high.x, rotors ? CABIN : m_high.x });
        m_tall = (m_deck > 0 ? m_deck : m_high.z) - m_low.z;
        m_radius = std::min(m_half * 0.55f, m_tall * 0.36f);
    }

    bool IsHigh() const { return m_tall > 1.9f; } // m: vans, lorries, buses
    float Belt() const {
        if(m_deck > 0)
            return m_deck;
        return m_low.z + m_tall * (m_high.y - m_low.y > 6 || IsHigh() ? 0.96f : 0.62f);
    }
    float SphereHeight() const { return m_low.z + m_radius + m_tall * 0.10f; }

    void BikeSpheres() {
        for(const float t : { 0.15f, 0.38f, 0.62f, 0.85f }) // above kerbs
            c.spheres.push_back({ 0.26f, { 0, Mix(m_low.y, m_high.y, t), m_low.z + 0.46f }, SURFACE_CAR, 0 });
        c.spheres.push_back({ 0.24f, { 0, 0.1f, m_low.z + 0.72f }, SURFACE_CAR, 0 });
    }

    void Spheres() {
        // Numbers of the parts: 1 bonnet, 2 boot, 3 and 4 bumpers, 5 to 8 doors, 9 to 12 wings, 17 windscreen.
        const struct {
            float along;
            uint8_t left, right, middle;
        } rows[] = { { 0.98f, 3, 3, 3 }, { 0.84f, 9, 10, 1 },  { 0.60f, 5, 6, 17 },
                     { 0.38f, 7, 8, 0 }, { 0.16f, 11, 12, 2 }, { 0.02f, 4, 4, 4 } };
        const float r = m_radius, x = m_half - r, z = SphereHeight();
        const auto along = [&](float t) {
            return Clamp(Mix(m_low.y, m_high.y, t), m_low.y + r * 0.9f, m_high.y - r * 0.9f);
        };
        const auto add = [&](float side, float y, uint8_t piece) {
            c.spheres.push_back({ r, { side * x, y, z }, SURFACE_CAR, m_isCar ? piece : uint8_t(0) });
        };
        for(const auto &row : rows) {
            const float y = along(row.along);
            add(-1, y, row.left), add(1, y, row.right), add(0, y, row.middle);
        }
        // Between them the flanks are closed: a post or a corner would get in there and hold the car.
        const float APART = 1.2f; // radii
        for(size_t i = 1; i < std::size(rows); i++) {
            const float from = along(rows[i - 1].along), to = along(rows[i].along);
            const int steps = int(std::ceil((from - to) / (r * APART)));
            for(int step = 1; step < steps; step++) {
                const float t = float(step) / float(steps), y = Mix(from, to, t);
                const auto &nearest = rows[t < 0.5f ? i - 1 : i];
                add(-1, y, nearest.left), add(1, y, nearest.right);
            }
        }
        if(v.id == 171) // the game makes all spheres of this toy 0.3 m large: they must clear the road
            for(auto &sphere : c.spheres)
                sphere.centre.z = m_low.z + 0.37f;
    }

    void Quad(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3) {
        const int first = int(c.vertices.size());
        for(const Vec3 p : { p0, p1, p2, p3 })
            c.vertices.push_back(p);
        c.faces.push_back({ first, first + 1, first + 2, SURFACE_CAR });
        c.faces.push_back({ first, first + 2, first + 3, SURFACE_CAR });
    }

    // To stand on, and to mirror the sun: a lid over the body, and one over the cabin.
    void Lids() {
        const auto lid = [&](float from, float to, float wide, float height) {
            Quad({ -wide, from, height }, { wide, from, height }, { wide, to, height }, { -wide, to, height });
        };
        const float back = m_low.y * 0.96f, front = m_high.y * 0.96f, wide = m_half * 0.88f, belt = Belt();
        lid(back, front, wide, belt);
        if(belt < m_high.z - 0.2f && m_deck == 0)
            lid(Mix(m_low.y, m_high.y, 0.28f), Mix(m_low.y, m_high.y, 0.56f), m_half * 0.70f, m_high.z - 0.02f);
        if(!IsHigh() || !m_isCar)
            return;
        // Above the spheres, walls under the lid: no shot goes through, and no camera gets in.
        const float sill = SphereHeight() + m_radius * 0.6f;
        const Vec2 corners[] = { { -wide, back }, { wide, back }, { wide, front }, { -wide, front } };
        for(int i = 0; i < 4; i++) {
            const Vec2 from = corners[i], to = corners[(i + 1) % 4];
            Quad({ from.x, from.y, sill }, { to.x, to.y, sill }, { to.x, to.y, belt }, { from.x, from.y, belt });
        }
    }
};

Collision MakeVehicleCollision(const Vehicle &v) { return HullBuilder(v).Build(); }

} // namespace democity
