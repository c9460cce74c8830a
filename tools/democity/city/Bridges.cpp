/*
 * Builds each street of the kind BRIDGE from twelve equal parts, then the stone abutments and
 * towers at its ends. The parts take their corners from one function of part number, sideways
 * distance and height, so road, girders and arches meet without gaps. Road and steel go into
 * separate pieces, each with faces for near, for far and for collisions. The finished road is
 * given to the town's ground before the lamps are placed.
 */
#include "city/GroundParts.h"
#include "city/Places.h"

#include <algorithm>

namespace democity {

// A street that an arch of steel carries over the water.
class Bridge {
public:
    // Members are set in the order of their declaration: m_out needs m_form, and m_works needs
    // m_steel. Both pieces are held by reference while AddAbutments asks the town for two more.
    Bridge(Town &town, const Street &street)
        : m_town(town), m_street(street), m_form(FormOf(street.kind)), m_out(m_form.halfWidth + m_form.pavement + 0.3f),
          m_left(street.stations.front().left), m_deck(town.NewPiece("bridgedeck", "street", DISTRICT_ISLAND)),
          m_steel(town.NewPiece("bridgesteel", "bridge", DISTRICT_ISLAND)), m_works(m_steel, {}, 0) {}

    void Build() {
        for(int i = 0; i < PARTS; i++) {
            AddRoad(i);
            AddFarRoad(i);
            for(float side : { -1.0f, 1.0f }) {
                AddGirder(i, side);
                AddArch(i, side);
            }
            AddCrossBeams(i);
        }
        AddAbutments();
        m_town.ground.Add(m_deck.mesh);
        for(int i = 2; i < PARTS; i += 3)
            for(float side : { -1.0f, 1.0f })
                m_town.furniture.push_back(
                    { "lamppost2", At(i, side * (m_form.halfWidth + 0.4f), KERB), AcrossKerb(m_left * side) });
    }

private:
    static constexpr int PARTS = 12;
    static constexpr float KERB = 0.15f;

    // Where a part begins, `side` metres to the left of the middle and `rise` above it.
    Vec3 At(int i, float side, float rise) const {
        // i may be PARTS too, which is the far shore. A part ends at i + 1, exactly where the next
        // one begins. A negative side lies to the right.
        return m_street.At(m_street.length * float(i) / float(PARTS)) + Vec3(m_left * side, rise);
    }
    // Half a sine wave: 1 m below the deck at both ends, 2.9 m above it at i = 1 and 14 m at i =
    // 6.
    static float ArchHeight(int i) { return 15 * std::sin(PI * (float(i) / float(PARTS))) - 1; }

    void AddRoad(int i) {
        // The picture repeats every 8 m, counted from the start of the street and not of the part,
        // so it runs on over the joints.
        const float v0 = m_street.length * float(i) / float(PARTS) / 8,
                    v1 = m_street.length * float(i + 1) / float(PARTS) / 8;
        // a must lie to the left of b, as this order turns the faces upwards. The solid faces
        // share the corners, so one stands exactly on what one sees.
        const auto strip = [&](const char *texture, float a, float b, float rise, float u0, float u1) {
            const Vec3 p = At(i, a, rise), q = At(i, b, rise), r = At(i + 1, b, rise), s = At(i + 1, a, rise);
            m_deck.mesh.Quad(texture, p, q, r, s, { u0, v0 }, { u1, v1 });
            m_deck.solid.Quad(p, q, r, s, SURFACE_TARMAC);
        };
        strip("street", m_form.halfWidth, 0, 0, 0.228f, 0.002f);
        strip("street", 0, -m_form.halfWidth, 0, 0.002f, 0.228f);
        strip("pavement", m_out, m_form.halfWidth, KERB, 0.6f, 0);
        strip("pavement", -m_form.halfWidth, -m_out, KERB, 0, 0.6f);
        for(float side : { -1.0f, 1.0f }) {
            Vec3 a = At(i, side * m_form.halfWidth, 0), b = At(i + 1, side * m_form.halfWidth, 0);
            if(side > 0)
                std::swap(a, b);
            m_deck.mesh.Quad("street", a, b, b + Vec3{ 0, 0, KERB }, a + Vec3{ 0, 0, KERB }, { 0.236f, 0 },
                             { 0.246f, 1 });
        }
    }

    void AddFarRoad(int i) {
        // Both corners of the picture are the same point, which gives a strip one flat colour.
        // Road and pavement lie at one height here, without a kerb.
        const auto strip = [&](Vec2 uv, float a, float b) {
            constexpr float ABOVE = 0.3f; // m; far away, depths are coarse
            m_deck.far.Quad("far", At(i, a, ABOVE), At(i, b, ABOVE), At(i + 1, b, ABOVE), At(i + 1, a, ABOVE), uv, uv);
        };
        const Vec2 tar = FarPoint("street", "street", { 0.002f, 0, 0.228f, 1 }), slabs = FarPoint("street", "pavement");
        strip(slabs, m_out, m_form.halfWidth);
        strip(tar, m_form.halfWidth, 0), strip(tar, 0, -m_form.halfWidth);
        strip(slabs, -m_form.halfWidth, -m_out);
    }

    // Lattice below the deck, and above it as a railing.
    void AddGirder(int i, float side) {
        const Vec3 p = At(i, side * m_out, 0), q = At(i + 1, side * m_out, 0);
        m_works.TwoSided("bridgelattice", p + Vec3{ 0, 0, -1.6f }, q + Vec3{ 0, 0, -1.6f }, q + Vec3{ 0, 0, 0.1f },
                         p + Vec3{ 0, 0, 0.1f }, { 4, 1 });
        m_works.TwoSided("bridgelattice", p + Vec3{ 0, 0, 0.15f }, q + Vec3{ 0, 0, 0.15f }, q + Vec3{ 0, 0, 1.2f },
                         p + Vec3{ 0, 0, 1.2f }, { 6, 1 });
        // A quad shows one side, so each pane is laid again with its ends exchanged.
        for(const auto &[from, to] : { std::pair{ p, q }, { q, p } })
            for(const auto &[low, high] : { std::pair{ -1.6f, 0.1f }, { 0.15f, 1.2f } })
                m_steel.far.Quad("bridgelattice", from + Vec3{ 0, 0, low }, to + Vec3{ 0, 0, low },
                                 to + Vec3{ 0, 0, high }, from + Vec3{ 0, 0, high }, { 0, 1 }, { 5, 0 });
        m_works.Beam("bridgesteel", p + Vec3{ 0, 0, 1.2f }, q + Vec3{ 0, 0, 1.2f }, 0.16f, 3, NOT_FAR, false);
        AddSolidPane(p, q, 1.25f);
    }

    // It carries the deck.
    void AddArch(int i, float side) {
        constexpr float THICK = 0.75f, CAMERA = 5; // m; as high as a camera flies
        const Vec3 from = At(i, side * m_out, 0) + Vec3{ 0, 0, ArchHeight(i) },
                   to = At(i + 1, side * m_out, 0) + Vec3{ 0, 0, ArchHeight(i + 1) };
        m_works.Beam("bridgesteel", from, to, THICK, 3, FAR_LIKE_NEAR, false);
        // The lower end of the part decides. On a level deck parts 0, 1, 10 and 11 become solid,
        // with ends at -1 or 2.9 m; part 2 begins at 6.5 m and does not.
        if(std::min(from.z, to.z) - At(i, side * m_out, 0).z < CAMERA) { // nobody walks hidden behind it
            const Vec3 half{ 0, 0, THICK / 2 };
            AddSolidPane(from - half, to - half, THICK);
        }
        // Part 0 begins at the shore, where the arch lies below the deck. Each later part hangs
        // its own beginning only, so no hanger stands twice.
        if(i > 0)
            m_works.Rope("hanger", At(i, side * m_out, 0), from, 0.14f);
    }

    void AddSolidPane(Vec3 from, Vec3 to, float height) {
        const Vec3 up{ 0, 0, height };
        // The same pane in both directions, so that it stops what comes from either side.
        m_steel.solid.Quad(from, to, to + up, from + up, SURFACE_METAL);
        m_steel.solid.Quad(to, from, from + up, to + up, SURFACE_METAL);
    }

    void AddCrossBeams(int i) {
        // This gives beams at i = 3 to 9, at least 9.6 m above the deck. At 2 and 10 the arch is
        // only 6.5 m high, and a beam would hang low over the road.
        if(i > 2 && i < PARTS - 2)
            m_works.Beam("bridgesteel", At(i, -m_out, ArchHeight(i)), At(i, m_out, ArchHeight(i)), 0.3f, 3,
                         FAR_LIKE_NEAR, false);
        // The corners run the other way round than those of the road, so this plate faces down and
        // closes the deck from below.
        m_works.Quad("bridgesteel", At(i, -m_out, -0.5f), At(i, m_out, -0.5f), At(i + 1, m_out, -0.5f),
                     At(i + 1, -m_out, -0.5f), { 4, 2 });
    }

    // On both shores, each with two towers.
    void AddAbutments() {
        Piece &stone = m_town.NewPiece("bridgetowers", "bridge", DISTRICT_ISLAND);
        Piece &foot = m_town.NewPiece("bridgefeet", "ground", DISTRICT_ISLAND);
        Works towers(stone, {}, 0);
        for(int end : { 0, PARTS }) {
            const Vec3 shore = At(end, 0, 0);
            Works abutment(stone, shore, TurnOfX(m_left) - PI); // y along the bridge
            // The long side points to the land: 7 m backwards at the start, 7 m forwards at the
            // end. Towards the water it reaches 1.5 m.
            const float low = end ? -1.5f : -7, high = end ? 7 : 1.5f, wide = m_out + 0.4f;
            // Heights count from the shore in this frame, so the waterline has to be converted.
            // The top stays 0.25 m below the road.
            abutment.Box("bridgestone", { -wide, low, WATERLINE - shore.z }, { wide, high, -0.25f }, 3, FAR_LIKE_NEAR);
            AddFoot(foot, { abutment.At(Vec2{ -wide, low }), abutment.At(Vec2{ wide, low }),
                            abutment.At(Vec2{ wide, high }), abutment.At(Vec2{ -wide, high }) });
            for(float side : { -1.0f, 1.0f }) {
                const Vec3 p = At(end, side * (m_out + 1.3f), 0);
                // In map coordinates, unlike the abutment: the towers stand along the axes of the
                // map, whichever way the bridge runs.
                towers.Box("bridgestone", { p.x - 1.2f, p.y - 1.8f, WATERLINE }, p + Vec3{ 1.2f, 1.8f, 3.6f }, 3,
                           FAR_LIKE_NEAR);
                AddFoot(foot, { { p.x - 1.2f, p.y - 1.8f },
                                { p.x + 1.2f, p.y - 1.8f },
                                { p.x + 1.2f, p.y + 1.8f },
                                { p.x - 1.2f, p.y + 1.8f } });
                towers.Box("bridgestone", p + Vec3{ -1.5f, -2.1f, 3.6f }, p + Vec3{ 1.5f, 2.1f, 4.1f }, 3);
            }
        }
    }

    Town &m_town;
    const Street &m_street;
    const StreetForm &m_form;
    const float m_out; // from the middle to the railing
    const Vec2 m_left;
    Piece &m_deck, &m_steel;
    Works m_works;
};

void BuildBridges(Town &town) {
    for(const Street &street : town.network.streets)
        if(street.kind == BRIDGE)
            Bridge(town, street).Build();
}

} // namespace democity
