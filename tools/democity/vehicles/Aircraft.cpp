#include "vehicles/Craft.h"
#include <algorithm>

// Helicopters and planes, with what they stand or float on.
namespace democity {

// A pair of boat-shaped bodies, so far from the middle, with their axes at this height.
static void AddFloats(Shell &s, float x, float z, float radius, float rear, float front) {
    s.Use(CHASSIS, PAINT2);
    for(const float side : { -1.0f, 1.0f }) {
        const auto ring = [&](float y, float size, float up) {
            std::vector<Vec3> points;
            for(int i = 0; i < 8; i++) {
                const float turn = (float(i) + 0.5f) / 8 * 2 * PI;
                points.push_back(
                    { side * x + std::sin(turn) * radius * size, y, z + up * radius - std::cos(turn) * radius * size });
            }
            return points;
        };
        s.Loft({ ring(rear, 0.35f, 0.4f), ring(Mix(rear, front, 0.3f), 1, 0), ring(Mix(rear, front, 0.75f), 1, 0),
                 ring(front, 0.2f, 0.7f) },
               true, true);
    }
}

// Stub wings with rockets, and a barrel under the nose.
static void AddGuns(Shell &s) {
    s.Use(CHASSIS, PAINT);
    s.Boxes({ 0.60f, -1.5f, 1.42f }, { 1.75f, -0.85f, 1.50f }, 0.02f);
    s.Use(CHASSIS, SKIN, BLACK);
    for(const float x : { 1.15f, 1.62f })
        for(const float side : { -1.0f, 1.0f })
            s.Tube({ side * x, -1.65f, 1.30f }, { side * x, -0.45f, 1.30f }, 0.13f, 0.12f, 8);
    s.Tube({ 0, 1.3f, 0.56f }, { 0, 2.5f, 0.50f }, 0.05f, 0.04f, 6);
}

// Four blades, of the rotor on top or of the upright one at the tail.
static void AddRotor(Shell &s, CarPart part, Vec3 hub, float reach, bool upright) {
    s.Use(part, SKIN, BLACK);
    for(int i = 0; i < 4; i++) {
        const float turn = float(i) * PI / 2, c = std::cos(turn), n = std::sin(turn);
        const auto at = [&](float along, float across, float up) {
            return hub + (upright ? Vec3(up, along * c - across * n, along * n + across * c)
                                  : Vec3(along * c - across * n, along * n + across * c, up));
        };
        const float half = reach * 0.030f;
        s.Quad(at(0.1f, -half, 0.01f), at(reach, -half, 0.01f), at(reach, half, 0.01f), at(0.1f, half, 0.01f));
        s.Quad(at(0.1f, half, -0.01f), at(reach, half, -0.01f), at(reach, -half, -0.01f), at(0.1f, -half, -0.01f));
    }
}

// What shows while a rotor turns: four blades, too fast to be seen one by one.
static void AddRotorDisc(Shell &s, CarPart part, Vec3 hub, float reach, bool upright) {
    constexpr int PARTS = 24, PER_BLADE = PARTS / 4;
    s.Use(part, BLUR);
    for(int i = 0; i < PARTS; i++) {
        const auto at = [&](int k) {
            const float turn = float(k) * 2 * PI / PARTS;
            return hub + (upright ? Vec3(0, std::cos(turn) * reach, std::sin(turn) * reach)
                                  : Vec3(std::cos(turn) * reach, std::sin(turn) * reach, 0));
        };
        const auto uv = [&](float out, float k) { return Vec2{ out, k / PER_BLADE }; };
        const float from = float(i % PER_BLADE);
        for(const bool below : { false, true }) {
            s.Triangle(hub, at(below ? i + 1 : i), at(below ? i : i + 1));
            Face &face = s.faces.back();
            face.uv[0] = uv(0.01f, from + 0.5f);
            face.uv[1] = uv(0.99f, below ? from + 1 : from), face.uv[2] = uv(0.99f, below ? from : from + 1);
        }
    }
}

class HelicopterBuilder {
public:
    explicit HelicopterBuilder(Heli kind) : m_kind(kind) {}

    Built Build() {
        Body();
        Legs();
        if(m_kind == Heli::GUNSHIP)
            AddGuns(s);
        if(m_kind == Heli::ON_FLOATS)
            AddFloats(s, 0.86f, 0.16f, 0.24f, -1.7f, 1.9f);
        const Vec3 top = Vec3(0, -0.6f, 2.80f) * m_size, tail = Vec3(0.14f, -5.05f, 2.10f) * m_size;
        const float reach = 4.6f * m_size, tailReach = 0.75f * m_size;
        AddRotor(s, BONNET, top, reach, false), AddRotor(s, BOOT, tail, tailReach, true);
        if(m_asCar) {
            AddRotorDisc(s, WINDSCREEN, top, reach, false);
            AddRotorDisc(s, BUMPER_REAR, tail, tailReach, true);
        }
        s.Use(FAR_VERSION, PAINT);
        s.Loft({ Cut(-5.0f, 0.09f, 1.7f, 2.0f), Cut(-1.2f, 0.72f, 0.7f, 2.2f), Cut(1.2f, 0.8f, 0.55f, 2.1f),
                 Cut(2.1f, 0.2f, 0.9f, 1.3f) },
               true, true);
        CarPlaces &p = m_built.places;
        p.height = 1.2f * m_size;
        p.frontSeat = m_asCar ? Vec3(0.36f, 0.23f, 1.16f) * m_size : Vec3(0.36f, 0.65f, 1.30f);
        p.backSeat = { p.frontSeat.x, -0.2f * m_size, p.frontSeat.z };
        p.headlights = Vec3(0, 2.0f, 0.9f) * m_size, p.taillights = Vec3(0, -5.2f, 1.9f) * m_size;
        p.hinges[BONNET] = p.hinges[WINDSCREEN] = top, p.hinges[BOOT] = p.hinges[BUMPER_REAR] = tail;
        PlaceWheels(m_built, 0.5f, 0.95f * m_size, 1.1f * m_size, -1.1f * m_size);
        s.Smooth(40);
        return std::move(m_built);
    }

private:
    const Heli m_kind;
    const bool m_asCar = m_kind != Heli::POLICE; // that of the police has its own names for its parts
    const float m_size = m_kind == Heli::SMALL ? 0.86f : m_kind == Heli::ON_FLOATS ? 0.92f : 1.0f;
    Built m_built;
    Shell &s = m_built.shell;

    // Oval, at a place along the body.
    std::vector<Vec3> Cut(float y, float half, float low, float high) const {
        std::vector<Vec3> points;
        for(int i = 0; i < 12; i++) {
            const float turn = (float(i) + 0.5f) / 12 * 2 * PI;
            points.push_back(
                Vec3(std::sin(turn) * half, y, (low + high) * 0.5f - std::cos(turn) * (high - low) * 0.5f) * m_size);
        }
        return points;
    }

    void Body() {
        s.Use(CHASSIS, PAINT);
        s.Loft({ Cut(-5.0f, 0.09f, 1.75f, 1.98f), Cut(-1.9f, 0.24f, 1.42f, 2.02f), Cut(-1.2f, 0.72f, 0.72f, 2.16f),
                 Cut(-0.2f, 0.86f, 0.52f, 2.26f) },
               true, false);
        s.Loft({ Cut(-0.2f, 0.86f, 0.52f, 2.26f), Cut(0.15f, 0.87f, 0.50f, 2.26f) }, false, false);
        s.Use(CHASSIS, SKIN, DARK_GLASS);
        s.Loft({ Cut(0.15f, 0.87f, 0.50f, 2.26f), Cut(1.0f, 0.84f, 0.52f, 2.12f), Cut(1.7f, 0.62f, 0.64f, 1.72f),
                 Cut(2.1f, 0.22f, 0.86f, 1.28f) },
               false, true);
        s.Use(CHASSIS, PAINT2);
        s.Box(Vec3(-0.36f, -1.5f, 2.08f) * m_size, Vec3(0.36f, 0.2f, 2.48f) * m_size, 0.08f * m_size);
        s.Use(m_asCar ? CHASSIS : WING_LR, PAINT2); // tail fins
        s.Box(Vec3(-0.04f, -5.3f, 1.7f) * m_size, Vec3(0.04f, -4.8f, 2.9f) * m_size);
        s.Box(Vec3(-0.9f, -4.4f, 1.84f) * m_size, Vec3(0.9f, -4.05f, 1.90f) * m_size);
        s.Use(CHASSIS, SKIN, STEEL);
        s.Tube(Vec3(0, -0.6f, 2.4f) * m_size, Vec3(0, -0.6f, 2.78f) * m_size, 0.07f, 0.06f, 8);
    }

    // To skids, or to the wheels that every car has.
    void Legs() {
        for(const float side : { -1.0f, 1.0f }) {
            s.Use(m_asCar ? CHASSIS : side < 0 ? WING_LF : WING_RF, SKIN, STEEL);
            if(!m_asCar)
                s.Tube(Vec3(side * 1.05f, -1.5f, 0.05f) * m_size, Vec3(side * 1.05f, 1.6f, 0.05f) * m_size, 0.045f,
                       0.045f, 6);
            for(const float y : { -0.9f, 0.9f }) {
                const Vec3 foot = m_asCar ? Vec3(side * 0.86f, y * 1.2f, 0.28f) : Vec3(side * 1.05f, y, 0.05f);
                s.Tube(Vec3(side * 0.55f, y, 0.68f) * m_size, foot * m_size, 0.035f, 0.035f, 6);
            }
        }
    }
};

Built MakeHelicopter(Heli kind) { return HelicopterBuilder(kind).Build(); }

// The game moves an airliner this high above its course, on the ground too.
static constexpr float AIRLINER_HEIGHT = 4.3f;

enum class Gear { WHEELS, FLOATS, NONE };

class PlaneBuilder {
public:
    PlaneBuilder(float length, float span, bool airliner, Gear gear)
        : m_length(length), m_span(span), m_isAirliner(airliner), m_gear(gear) {}

    Built Build() {
        s.Use(CHASSIS, PAINT);
        s.Loft({ Cut(-1, 0.12f, 0.62f), Cut(-0.72f, 0.55f, 0.36f), Cut(-0.40f, 0.98f, 0.02f), Cut(0.60f, 1, 0),
                 Cut(0.82f, 0.86f, -0.08f), Cut(0.95f, 0.50f, -0.22f), Cut(1, 0.12f, -0.30f) },
               true, true);
        s.Sharp(true);
        Windows();
        if(m_isAirliner)
            Signs();
        s.Sharp(false);
        if(m_isAirliner)
            WingsAndEngines();
        else
            WingsAndPropeller();
        Fin();
        s.Use(FAR_VERSION, PAINT);
        s.Loft({ Cut(-1, 0.2f, 0.5f), Cut(-0.4f, 1, 0), Cut(0.7f, 1, 0), Cut(1, 0.2f, -0.2f) }, true, true);
        s.Use(FAR_VERSION, SKIN, WHITE);
        s.Box({ -m_half, -0.08f * h, z - 0.05f }, { m_half, 0.12f * h, z + 0.05f });
        CarPlaces &p = m_built.places;
        p.height = z;
        p.headlights = { -m_half, 0, z }, p.taillights = { m_half, 0, z },
        p.frontSeat = { 0, -h, z + r + FinHeight() }; // lamps on wings and fin
        s.Smooth(40);
        return std::move(m_built);
    }

private:
    const float m_length, m_span;
    const bool m_isAirliner;
    const Gear m_gear;
    Built m_built;
    Shell &s = m_built.shell;
    const float m_half = m_span * 0.5f;
    // Of the body: half its length, its radius, and how high its middle lies.
    const float h = m_length * 0.5f, r = m_isAirliner ? m_length * 0.052f : 0.62f,
                z = m_isAirliner ? AIRLINER_HEIGHT : 1.35f;

    // From -1 at the tail to 1 at the nose.
    std::vector<Vec3> Cut(float t, float size, float up) const {
        std::vector<Vec3> points;
        for(int i = 0; i < 12; i++) {
            const float turn = (float(i) + 0.5f) / 12 * 2 * PI;
            points.push_back({ std::sin(turn) * r * size, t * h, z + up * r - std::cos(turn) * r * size });
        }
        return points;
    }

    void Windows() {
        if(m_isAirliner) {
            s.Use(CHASSIS, SKIN, WINDOWS);
            const float x = r * 1.012f, low = z + r * 0.10f, high = z + r * 0.42f;
            for(float from = -0.40f; from < 0.56f; from += 0.19f) {
                const float to = from + 0.185f;
                s.Quads({ x, from * h, low }, { x, to * h, low }, { x * 0.93f, to * h, high },
                        { x * 0.93f, from * h, high });
            }
        }
        s.Use(CHASSIS, SKIN, DARK_GLASS);
        constexpr int RIGHT = 3, LEFT = 7; // the sides of the body that look up and outwards
        if(!m_isAirliner)
            for(const int side : { RIGHT, LEFT })
                Pane(Cut(-0.05f, 1.01f, 0), Cut(0.42f, 1.01f, 0), side);
        const auto rear = m_isAirliner ? Cut(0.86f, 0.77f, -0.123f) : Cut(0.61f, 1.01f, 0);
        const auto front = m_isAirliner ? Cut(0.93f, 0.58f, -0.20f) : Cut(0.80f, 0.89f, -0.073f);
        for(int side = RIGHT; side <= LEFT; side++)
            Pane(rear, front, side);
    }

    // Glass over one side of the body, between two cuts that are a little wider than itself.
    void Pane(const std::vector<Vec3> &rear, const std::vector<Vec3> &front, int side) {
        const size_t a = size_t(side), b = a + 1;
        s.Quad(rear[a], front[a], front[b], rear[b]);
    }

    void Signs() {
        s.Use(CHASSIS, SKIN, AIR_SIGN);
        const float x = r * 1.012f, a = 0.62f * h, c = 0.62f * h - r * 5;
        s.Quad({ x * 0.90f, c, z + r * 0.46f }, { x * 0.90f, a, z + r * 0.46f }, { x * 0.60f, a, z + r * 0.84f },
               { x * 0.60f, c, z + r * 0.84f });
        s.Quad({ -x * 0.90f, a, z + r * 0.46f }, { -x * 0.90f, c, z + r * 0.46f }, { -x * 0.60f, c, z + r * 0.84f },
               { -x * 0.60f, a, z + r * 0.84f });
    }

    // Flat bodies between their roots and their tips.
    void Wings(float root, float tip, float reach, float rootSize, float tipSize, float low, float high, Stuff stuff) {
        s.Use(m_gear == Gear::FLOATS ? uint8_t(BOAT_TOP) : uint8_t(CHASSIS), stuff, WHITE);
        for(const float side : { -1.0f, 1.0f }) {
            const auto cut = [&](float at, float size, float along, float up) {
                const float t = size * 0.06f;
                std::vector<Vec3> points = { { at * side, along - size * 0.5f, up },
                                             { at * side, along + size * 0.35f, up - t },
                                             { at * side, along + size * 0.5f, up },
                                             { at * side, along + size * 0.2f, up + t } };
                if(side < 0)
                    std::reverse(points.begin(), points.end());
                return points;
            };
            s.Loft({ cut(0, rootSize, root, low), cut(reach, tipSize, tip, high) }, false, true);
        }
    }

    void WingsAndEngines() {
        Wings(0.10f * h, -0.24f * h, m_half, m_length * 0.16f, m_length * 0.05f, z - r * 0.5f, z + r * 0.1f, SKIN);
        Wings(-0.86f * h, -0.98f * h, m_half * 0.34f, m_length * 0.07f, m_length * 0.035f, z + r * 0.6f, z + r * 0.7f,
              SKIN);
        for(const float side : { -1.0f, 1.0f }) {
            s.Use(CHASSIS, SKIN, STEEL);
            s.Tube({ side * m_half * 0.34f, -0.08f * h, z - r * 0.95f },
                   { side * m_half * 0.34f, 0.12f * h, z - r * 0.95f }, r * 0.34f, r * 0.40f, 10);
        }
        const auto leg = [&](float x, float y, float top) {
            s.Use(CHASSIS, SKIN, STEEL);
            s.Tube({ x, y, top }, { x, y, 0.55f }, 0.14f, 0.10f, 6);
            s.Use(CHASSIS, SKIN, BLACK);
            for(const float side : { -1.0f, 1.0f })
                s.Tube({ x + side * 0.32f - 0.14f, y, 0.55f }, { x + side * 0.32f + 0.14f, y, 0.55f }, 0.55f, 0.55f,
                       12);
        };
        leg(-m_half * 0.16f, -0.04f * h, z - r * 0.5f), leg(m_half * 0.16f, -0.04f * h, z - r * 0.5f);
        leg(0, 0.80f * h, z - r * 0.8f);
    }

    void WingsAndPropeller() {
        Wings(0.16f * h, 0.16f * h, m_half, 1.5f, 1.1f, z + r * 0.9f, z + r * 1.1f, PAINT2);
        Wings(-0.86f * h, -0.86f * h, m_half * 0.34f, 0.9f, 0.6f, z + r * 0.5f, z + r * 0.5f, PAINT2);
        s.Use(CHASSIS, SKIN, BLACK);
        s.Box({ -1.0f, h + 0.03f, z - r * 0.3f - 0.07f }, { 1.0f, h + 0.06f, z - r * 0.3f + 0.07f });
        s.Use(CHASSIS, SKIN, STEEL);
        for(const float side : { -1.0f, 1.0f }) // struts
            s.Tube({ side * r * 0.8f, 0.1f * h, z - r * 0.5f }, { side * m_half * 0.5f, 0.14f * h, z + r * 0.88f },
                   0.03f, 0.03f, 5);
        if(m_gear == Gear::WHEELS) {
            Leg({ r * 0.6f, 0.1f * h, z - r * 0.7f }, { 0.97f, 0.1f * h, 0.22f });
            Leg({ -r * 0.6f, 0.1f * h, z - r * 0.7f }, { -0.97f, 0.1f * h, 0.22f });
            Leg({ 0, 0.8f * h, z - r * 0.8f }, { 0, 0.8f * h, 0.2f });
        }
        if(m_gear == Gear::FLOATS) {
            for(const float side : { -1.0f, 1.0f })
                for(const float y : { -0.15f, 0.42f })
                    s.Tube({ side * r * 0.6f, y * h, z - r * 0.7f }, { side * 1.45f, y * h, -0.3f }, 0.04f, 0.04f, 5);
            AddFloats(s, 1.45f, -0.42f, 0.25f, -2.6f, 2.9f);
        }
    }

    // Down to a wheel that stands on the ground.
    void Leg(Vec3 top, Vec3 hub) {
        s.Use(CHASSIS, SKIN, STEEL);
        s.Tube(top, hub, 0.035f, 0.035f, 5);
        s.Use(CHASSIS, SKIN, BLACK);
        s.Tube(hub - Vec3(0.06f, 0, 0), hub + Vec3(0.06f, 0, 0), hub.z, hub.z, 12);
    }

    float FinHeight() const { return m_isAirliner ? r * 3.2f : 1.3f; }

    void Fin() {
        s.Use(CHASSIS, PAINT2);
        const float back = -0.98f * h, base = m_isAirliner ? m_length * 0.12f : 0.9f, top = z + r + FinHeight();
        s.Loft({ { { -0.05f, back, z + r * 0.5f },
                   { 0.05f, back, z + r * 0.5f },
                   { 0.05f, back + base, z + r * 0.5f },
                   { -0.05f, back + base, z + r * 0.5f } },
                 { { -0.03f, back - base * 0.25f, top },
                   { 0.03f, back - base * 0.25f, top },
                   { 0.03f, back + base * 0.25f, top },
                   { -0.03f, back + base * 0.25f, top } } },
               false, true);
    }
};

static Built MakeAnyPlane(float length, float span, bool airliner, Gear gear) {
    return PlaneBuilder(length, span, airliner, gear).Build();
}

Built MakePlane(float length, float span, bool airliner) { return MakeAnyPlane(length, span, airliner, Gear::WHEELS); }

// Her origin lies on the water like that of a boat.
Built MakeSeaplane() {
    Built b = MakeAnyPlane(7.6f, 10.4f, false, Gear::FLOATS);
    constexpr float UP = 0.46f;
    b.shell.Move({ 0, 0, UP });
    b.places = {};
    b.places.height = 0;
    b.places.frontSeat = { 0, 0.55f, 1.35f + UP - 0.24f };
    return b;
}

Built MakeToyPlane() {
    Built b = MakeAnyPlane(7.6f, 10.4f, false, Gear::NONE);
    b.places = {};
    b.places.height = 0.9f;
    PlaceWheels(b, 0.8f, 0.95f, 2.2f, -0.4f);
    return Scaled(b, 0.18f);
}

Built MakeToyHelicopter(bool large) { return Scaled(MakeHelicopter(Heli::SMALL), large ? 0.26f : 0.20f); }

} // namespace democity
