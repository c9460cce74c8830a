#include "vehicles/Craft.h"

// Boats, from dinghies to trawlers. Whoever steers one stands, so there is a deck with a wheel, and no seats that
// count.
namespace democity {

class BoatBuilder {
public:
    explicit BoatBuilder(const BoatShape &shape) : k(shape) {}

    Built Build() {
        if(k.rubber)
            Tubes();
        else
            Hull();
        Deck();
        Screen();
        if(k.cabin || k.wheelhouse > 0)
            Roof();
        if(k.guns)
            Guns();
        if(k.mast > 0)
            Mast();
        if(k.wheelhouse > 0)
            Funnel();
        else
            Outboard();
        FromAfar();
        m_built.places.height = 0;
        m_built.places.deck = m_top;
        m_built.places.frontSeat = { 0, m_front - 0.55f, m_top + 1.04f };
        s.Smooth(40);
        return std::move(m_built);
    }

private:
    const BoatShape &k;
    Built m_built;
    Shell &s = m_built.shell;
    const float m_half = k.length * 0.5f, m_wide = k.width * 0.5f;
    const float m_front = m_half * (k.cabin ? 0.34f : 0.22f), m_back = -m_half + 0.35f; // of the cockpit
    const float m_in = m_wide * 0.78f, m_top = 0.665f * k.deep;                         // its half width, the deck

    // Cuts from the stern to the bow: keel, chine, side, edge.
    void Hull() {
        const float at[] = { -1, -0.55f, 0, 0.45f, 0.75f, 0.93f, 1 };
        const float wide[] = { 0.92f, 1.0f, 1.0f, 0.86f, 0.56f, 0.22f, 0.02f };
        const float keel[] = { -0.34f, -0.40f, -0.42f, -0.34f, -0.10f, 0.26f, 0.62f };
        const float edge[] = { 0.62f, 0.62f, 0.66f, 0.74f, 0.82f, 0.88f, 0.90f };
        std::vector<std::vector<Vec3>> white, coloured;
        for(int i = 0; i < 7; i++) {
            const float y = at[i] * m_half, x = m_wide * wide[i], low = keel[i] * k.deep, high = edge[i] * k.deep;
            const float chine = Mix(low, high, 0.36f), band = Mix(low, high, 0.66f);
            white.push_back({ { -x * 0.84f, y, chine },
                              { 0, y, low },
                              { x * 0.84f, y, chine },
                              { x * 0.94f, y, band },
                              { -x * 0.94f, y, band } });
            coloured.push_back({ { -x * 0.94f, y, band }, { x * 0.94f, y, band }, { x, y, high }, { -x, y, high } });
        }
        s.Use(CHASSIS, SKIN, WHITE);
        s.Loft(white, true, false);
        s.Use(CHASSIS, PAINT);
        s.Loft(coloured, true, false);
        for(const auto &[cuts, stuff] : { std::pair(&white, SKIN), std::pair(&coloured, PAINT) }) {
            s.Use(FAR_VERSION, stuff, WHITE);
            s.Loft({ (*cuts)[0], (*cuts)[2], (*cuts)[4], (*cuts)[6] }, true, false);
        }
    }

    // An inflated rim that meets in the bow.
    void Tubes() {
        const float r = m_wide * 0.30f, x = m_wide - r, bow = m_half - r;
        for(const uint8_t part : { CHASSIS, FAR_VERSION }) {
            s.Use(part, PAINT);
            const Vec3 way[] = {
                { x, -m_half, 0.30f }, { x, bow * 0.45f, 0.34f }, { x * 0.6f, bow * 0.82f, 0.48f }, { 0, bow, 0.58f }
            };
            for(int i = 0; i < 3; i++) {
                s.Tube(way[i], way[i + 1], r, r, 10);
                s.Tube(Mirror(way[i]), Mirror(way[i + 1]), r, r, 10);
            }
        }
        s.Use(CHASSIS, SKIN, RUBBER);
        s.Box({ -x, -m_half + 0.1f, -0.12f }, { x, bow * 0.6f, 0.14f }, 0.05f);
    }

    void Deck() {
        s.Use(CHASSIS, SKIN, k.rubber ? RUBBER : WOOD);
        s.Quad({ -m_in, m_back, m_top }, { m_in, m_back, m_top }, { m_in, m_front, m_top }, { -m_in, m_front, m_top });
        s.Use(CHASSIS, SKIN, SEAT);
        s.Box({ -m_in, m_back + 0.1f, m_top }, { m_in, m_back + 0.55f, m_top + 0.34f }, 0.05f);
        s.Use(CHASSIS, SKIN, BLACK);
        const float wide = k.rubber ? 0.36f : m_in * 0.9f, dials = m_front - 0.055f; // before the helmsman only
        s.Box({ -wide, m_front - 0.05f, m_top }, { wide, m_front + 0.25f, m_top + 0.75f }, 0.04f);
        s.Use(CHASSIS, SKIN, DASH);
        s.Quad({ -0.3f, dials, m_top + 0.40f }, { 0.3f, dials, m_top + 0.40f }, { 0.3f, dials, m_top + 0.70f },
               { -0.3f, dials, m_top + 0.70f });
        s.Use(CHASSIS, SKIN, CHROME);
        AddSteeringWheel(s, { 0, m_front - 0.17f, m_top + 0.685f }, Vec3(0, -0.11f, 0.06f).Unit());
        if(k.rubber)
            return;
        for(const float side : { -1.0f, 1.0f }) { // rails on their posts
            const Vec3 rear = { side * m_wide * 0.9f, -m_half * 0.5f, m_top + 0.3f },
                       front = { side * m_wide * 0.5f, m_half * 0.72f, m_top + 0.42f };
            s.Tube(rear, front, 0.018f, 0.018f, 5);
            constexpr int POSTS = 5;
            for(int i = 0; i < POSTS; i++) {
                const Vec3 head = Mix(rear, front, float(i) / (POSTS - 1));
                s.Tube({ head.x, head.y, m_top - 0.05f }, head, 0.014f, 0.014f, 4, false);
            }
        }
        if(k.wheelhouse > 0) { // the fore deck
            s.Use(CHASSIS, SKIN, WOOD);
            const float z = m_top + 0.02f;
            s.Quad({ -m_in, m_front, z }, { m_in, m_front, z }, { m_wide * 0.5f, m_half * 0.76f, z + 0.12f * k.deep },
                   { -m_wide * 0.5f, m_half * 0.76f, z + 0.12f * k.deep });
        }
    }

    // The deck, and what stands on it: a console, or a house.
    void FromAfar() {
        const bool hasHouse = k.cabin || k.wheelhouse > 0;
        s.Use(FAR_VERSION, SKIN, k.rubber ? RUBBER : WOOD);
        s.Quad({ -m_in, m_back, m_top }, { m_in, m_back, m_top }, { m_in, m_front, m_top }, { -m_in, m_front, m_top });
        const auto storey = [&](float from, float to, float back, float wide) {
            s.Box({ -m_in * wide, m_front - back, m_top + from }, { m_in * wide, m_front + 0.25f, m_top + to });
        };
        if(!hasHouse) {
            s.Use(FAR_VERSION, SKIN, DASH);
            return storey(0, 0.75f, 0.05f, 0.9f);
        }
        const float high = k.wheelhouse > 0 ? k.wheelhouse : 1.95f;
        s.Use(FAR_VERSION, SKIN, WHITE);
        storey(0, 1.0f, 1.4f, 0.95f);
        s.Use(FAR_VERSION, SKIN, DARK_GLASS);
        storey(1.0f, high, 1.35f, 0.9f);
        s.Use(FAR_VERSION, PAINT2);
        storey(high, high + 0.1f, 1.5f, 1);
    }

    void Screen() {
        s.Use(WINDSCREEN, GLASS);
        const float y = m_front + 0.28f, in = k.rubber ? 0.40f : m_in;
        s.Quads({ in * 0.95f, y - 0.1f, m_top + 0.60f }, { 0, y + 0.22f, m_top + 0.60f },
                { 0, y - 0.02f, m_top + 1.05f }, { in * 0.86f, y - 0.32f, m_top + 1.05f });
        s.Quads({ 0, y + 0.21f, m_top + 0.60f }, { in * 0.95f, y - 0.11f, m_top + 0.60f },
                { in * 0.86f, y - 0.33f, m_top + 1.05f }, { 0, y - 0.03f, m_top + 1.05f });
    }

    // Over the wheel, on four posts; a wheelhouse has walls up to the chest as well.
    void Roof() {
        const float high = k.wheelhouse > 0 ? k.wheelhouse : 1.95f;
        const float rear = k.wheelhouse > 0 ? m_front - 1.5f : -m_half * 0.10f;
        s.Use(CHASSIS, PAINT2);
        s.Box({ -m_in, rear, m_top + high }, { m_in, m_front + 0.10f, m_top + high + 0.10f }, 0.04f);
        s.Use(CHASSIS, SKIN, STEEL);
        for(const float y : { rear + 0.15f, m_front })
            for(const float side : { -1.0f, 1.0f })
                s.Tube({ side * m_in * 0.94f, y, m_top }, { side * m_in * 0.94f, y, m_top + high + 0.01f }, 0.025f,
                       0.025f, 5);
        if(k.guns) {
            s.Use(CHASSIS, SKIN, BLUE_LIGHT);
            s.Box({ -0.3f, 0, m_top + high + 0.10f }, { 0.3f, 0.16f, m_top + high + 0.22f }, 0.02f);
        }
        if(k.wheelhouse == 0)
            return;
        s.Use(CHASSIS, SKIN, WHITE);
        s.Boxes({ m_in * 0.92f, rear + 0.1f, m_top }, { m_in, m_front, m_top + 1.0f });
        s.Use(WINDSCREEN, GLASS);
        s.Quads({ m_in * 0.96f, rear + 0.15f, m_top + 1.0f }, { m_in * 0.96f, m_front, m_top + 1.0f },
                { m_in * 0.96f, m_front, m_top + high }, { m_in * 0.96f, rear + 0.15f, m_top + high });
    }

    void Guns() {
        s.Use(CHASSIS, SKIN, BLACK);
        const float y = m_half * 0.55f;
        s.Tube({ 0, y, 0.85f }, { 0, y, 1.25f }, 0.06f, 0.05f, 8);
        s.Tube({ 0, m_half * 0.50f, 1.28f }, { 0, m_half * 0.50f + 0.9f, 1.30f }, 0.035f, 0.030f, 8);
    }

    void Mast() {
        const float y = k.sail ? m_half * 0.30f : m_front - 0.7f, top = m_top + k.mast;
        s.Use(BOAT_TOP, SKIN, k.sail ? CHROME : WOOD);
        s.Tube({ 0, y, m_top }, { 0, y, top }, 0.07f, 0.04f, 8);
        s.Use(BOAT_TOP, SKIN, STEEL);
        for(const Vec3 foot : { Vec3(m_wide * 0.9f, y - 0.3f, m_top), Vec3(-m_wide * 0.9f, y - 0.3f, m_top),
                                Vec3(0, m_half * 0.96f, m_top + 0.2f), Vec3(0, -m_half * 0.96f, m_top) })
            s.Tube(foot, { 0, y, top - 0.2f }, 0.012f, 0.012f, 4);
        if(k.sail) {
            s.Tube({ 0, y, m_top + 1.9f }, { 0, -m_half * 0.72f, m_top + 2.0f }, 0.05f, 0.04f, 6); // the boom
            s.Use(BOAT_TOP, SKIN, WHITE);
            const auto sail = [&](Vec3 a, Vec3 b, Vec3 c) { s.Triangle(a, b, c), s.Triangle(a, c, b); };
            sail({ 0, y - 0.1f, m_top + 2.0f }, { 0.12f, -m_half * 0.70f, m_top + 2.1f }, { 0, y - 0.08f, top - 0.3f });
            sail({ 0, m_half * 0.92f, m_top + 0.6f }, { 0.12f, y + 0.2f, m_top + 1.2f }, { 0, y + 0.08f, top - 1.4f });
        } else if(k.wheelhouse > 0) { // a derrick for nets
            s.Use(BOAT_TOP, SKIN, WOOD);
            s.Tube({ 0, y - 0.1f, m_top + 1.2f }, { 0, -m_half * 0.75f, top - 0.8f }, 0.05f, 0.04f, 6);
        }
    }

    void Funnel() {
        const float y = m_front - 2.1f;
        s.Use(CHASSIS, PAINT2);
        s.Tube({ 0, y, m_top }, { 0, y, m_top + 1.7f }, 0.24f, 0.21f, 12);
        s.Use(CHASSIS, SKIN, BLACK);
        s.Tube({ 0, y, m_top + 1.7f }, { 0, y, m_top + 1.9f }, 0.22f, 0.21f, 12);
        s.Use(CHASSIS, SKIN, TYRE); // fenders
        for(const float at : { -0.6f, -0.1f, 0.4f })
            for(const float side : { -1.0f, 1.0f })
                s.Tube({ side * m_wide * 0.96f, at * m_half, m_top - 0.35f },
                       { side * (m_wide * 0.96f + 0.12f), at * m_half, m_top - 0.35f }, 0.24f, 0.24f, 10);
    }

    // Flies off when she explodes.
    void Outboard() {
        m_built.places.hinges[BOAT_ENGINE] = { 0, -m_half - 0.18f, 0.6f };
        s.Use(BOAT_ENGINE, SKIN, BLACK);
        s.Box({ -0.22f, -m_half - 0.34f, 0.20f }, { 0.22f, -m_half - 0.02f, 0.98f }, 0.06f);
        s.Tube({ 0, -m_half - 0.18f, 0.2f }, { 0, -m_half - 0.18f, -0.5f }, 0.07f, 0.05f, 6);
    }
};

Built MakeBoat(const BoatShape &shape) { return BoatBuilder(shape).Build(); }

} // namespace democity
