/*
 * Holds the measures and colours of every kind of tree and builds their meshes at several levels
 * of detail. A full or coarser tree is a trunk, a dark core and cards of leaves round it; reeds
 * are crossed cards; a far tree is a small closed crown in flat colours; the shade is a double
 * pyramid. All take their sizes from one table, so a change there moves every version together,
 * and its colours also feed the painted textures. Shape follows from kind, seed and size, and the
 * order of faces matters where soft-edged cards overlap.
 */
#include "art/FarAtlas.h"
#include "art/Paint.h"
#include "art/TreeLooks.h"

#include <algorithm>

namespace democity {

// Looked up by TreeKind, so rows must stand in the order of that enum. The form is trunk, height
// and radius, with the trunk counted in the height: a lime of 9.5 with a trunk of 3 has a crown of
// 6.5. Reeds have no painted leaves, only cards.
const TreeLook treeLooks[NUM_TREE_KINDS] = {
    { "lime", { 3.0f, 9.5f, 3.3f }, 0x8CA84E, 0x33501E, 0x6E6252, 15, 10, 1250, 30 },
    { "birch", { 2.4f, 10.5f, 2.3f }, 0xB4C45A, 0x4A6628, 0xD8D6CC, 10, 6.5f, 1500, 30 },
    { "round", { 1.9f, 5.6f, 2.0f }, 0x7C9448, 0x2B461C, 0x64564A, 14, 7, 1350, 25 },
    { "poplar", { 1.4f, 14, 1.7f }, 0x849E4C, 0x30501E, 0x7A6E5E, 12, 9, 1400, 40 },
    { "pine", { 2.6f, 12.5f, 2.9f }, 0x5E7E44, 0x1C3420, 0x7A5038, 15, 0, 800, 28 },
    { "bush", { 0.0f, 1.5f, 1.1f }, 0x7C9248, 0x2B431A, 0x5A4A3A, 17, 9, 900, 17 },
    { "reed", { 0.0f, 1.1f, 0.9f }, 0xC8C084, 0x6E7A40, 0x5A4A3A, 0, 0, 0, 5 },
};

TreeForm FormOf(TreeKind kind) { return treeLooks[kind].form; }

// Reeds and bushes grow where there are no woods.
const char *DictionaryOf(TreeKind kind) { return kind == TREE_REED ? "reeds" : kind == TREE_BUSH ? "bushes" : "trees"; }

// The first four names are those of trees that bend in the wind.
static const TreeModel models[] = {
    { "veg_tree3", TREE_LIME, 1 },      { "veg_treea1", TREE_POPLAR, 1 },  { "veg_treeb1", TREE_BIRCH, 1 },
    { "veg_treea3", TREE_ROUND, 1 },    { "veg_lime2", TREE_LIME, 1.25f }, { "veg_lime3", TREE_LIME, 0.8f },
    { "veg_birch2", TREE_BIRCH, 0.8f }, { "veg_pine1", TREE_PINE, 1 },     { "veg_pine2", TREE_PINE, 0.75f },
    { "veg_bush1", TREE_BUSH, 1 },      { "veg_bush2", TREE_BUSH, 1.4f },  { "veg_reed1", TREE_REED, 1 },
    { "veg_reed2", TREE_REED, 1.5f },
};
std::span<const TreeModel> TreeModels() { return models; }

// Half the width of the crown at a height, both from 0 to 1.
static float Outline(TreeKind kind, float t) {
    if(kind == TREE_PINE)
        return 1 - t * 0.92f;
    // The clamp keeps a little width at both ends, and the power puts the widest place below the
    // middle, at about 0.4 of the height. A pine instead narrows evenly from 1 to 0.08.
    if(kind == TREE_POPLAR)
        return std::sin(PI * std::pow(Clamp(t, 0.02f, 0.98f), 0.75f));
    return std::sin(PI * std::pow(Clamp(t, 0.02f, 0.98f), 0.8f));
}

namespace {

// Puts one tree together. All its parts take their colours from one picture.
class TreeBuilder {
public:
    // Members are set up in the order of their declaration, so m_look must stay declared before
    // m_random and m_form, which read it.
    TreeBuilder(TreeKind kind, uint32_t seed, float size, bool isCoarser)
        : m_kind(kind), m_look(treeLooks[kind]), m_isCoarser(isCoarser), m_seed(seed),
          m_random(m_look.texture, seed), m_form{ m_look.form.trunk * size, m_look.form.height * size,
                                                  m_look.form.radius * size } {
        m_texture = m_mesh.Texture(m_look.texture);
    }

    // Fronts of the cards are held back and appended last, after trunk, core and backs. The mesh
    // is moved out at the end, so a builder makes one tree only.
    Mesh Build() {
        if(m_form.trunk > 0)
            AddTrunk();
        AddCore();
        for(int i = 0; i < m_look.cards; i++)
            AddCard(i);
        m_mesh.faces.insert(m_mesh.faces.end(), m_fronts.begin(), m_fronts.end());
        return std::move(m_mesh);
    }

private:
    const TreeKind m_kind;
    const TreeLook &m_look;
    const bool m_isCoarser;
    const uint32_t m_seed;
    Random m_random;
    const TreeForm m_form;
    Mesh m_mesh;
    uint16_t m_texture;
    std::vector<MeshFace> m_fronts; // of the cards

    float Crown() const { return m_form.height - m_form.trunk; }
    Vec3 Middle() const { return { 0, 0, m_form.trunk + Crown() * 0.45f }; }
    // Light comes from above: leaves shine by where they are in the crown, not by how their card stands.
    Vec3 NormalAt(Vec3 p) const {
        // The height is stretched so that the crown's top and bottom weigh as much as its sides,
        // then all is tipped upwards: straight out at the side, (1, 0, 0) becomes about (0.91, 0,
        // 0.41).
        const Vec3 out = p - Middle();
        return (Vec3{ out.x / m_form.radius, out.y / m_form.radius, out.z / Crown() * 2.4f }.Unit() +
                Vec3{ 0, 0, 0.45f })
            .Unit();
    }

    // Faces between rings of corners, of which the first stands there once more where the picture ends.
    void JoinRings(uint32_t first, uint32_t rings, uint32_t sides) {
        // Rings are counted in rows of corners, so n rings make n - 1 bands. Each row has sides +
        // 1 corners, which is why the one above a corner is found sides + 1 further on.
        for(uint32_t ring = 0; ring + 1 < rings; ring++)
            for(uint32_t i = 0; i < sides; i++) {
                const uint32_t a = first + ring * (sides + 1) + i, b = a + sides + 1;
                m_mesh.faces.push_back({ a, a + 1, b + 1, m_texture });
                m_mesh.faces.push_back({ a, b + 1, b, m_texture });
            }
    }

    // Bark round a line; it gets thinner from one point to the next.
    void AddWood(const std::vector<Vec3> &line, const std::vector<float> &thickness, uint32_t sides) {
        // Line and thickness must be equally long, with two points at least, since the last index
        // is a divisor below. Rings lie level even where the wood leans. The coordinates stay
        // within the bark, the lower right quarter of the picture.
        const uint32_t first = uint32_t(m_mesh.vertices.size());
        for(size_t k = 0; k < line.size(); k++)
            for(uint32_t i = 0; i <= sides; i++) {
                const float turn = float(i) / float(sides) * 2 * PI;
                const Vec3 out{ std::cos(turn), std::sin(turn), 0 };
                m_mesh.vertices.push_back({ line[k] + out * thickness[k],
                                            out,
                                            { 0.51f + 0.48f * float(i) / float(sides),
                                              Mix(0.98f, 0.52f, float(k) / float(line.size() - 1)) } });
            }
        JoinRings(first, uint32_t(line.size()), sides);
    }

    void AddTrunk() {
        // For a lime of size 1 this is 0.165 + 0.114 = 0.28. The wood starts 0.3 below the foot,
        // so that no gap shows on uneven ground, and ends hidden inside the crown.
        const float thick = 0.05f * m_form.radius + 0.012f * m_form.height;
        const Vec3 top{ 0, 0, m_form.trunk + Crown() * 0.35f };
        if(m_isCoarser)
            return AddWood({ { 0, 0, -0.3f }, top }, { thick * 1.5f, thick * 0.6f }, 5);
        AddWood({ { 0, 0, -0.3f }, { 0, 0, 0.5f }, top }, { thick * 2.1f, thick * 1.15f, thick * 0.6f }, 5);
        if(m_kind == TREE_PINE || m_kind == TREE_POPLAR)
            return;
        for(int i = 0; i < 2; i++) { // seen below the leaves
            // The two branches are 3.4 radians apart, nearly opposite, and the seed turns the
            // pair. They come from the seed alone and draw nothing from m_random, so the cards
            // don't depend on them.
            const float turn = float(m_seed + uint32_t(i) * 2) * 1.7f;
            const Vec3 out = Vec3{ std::cos(turn), std::sin(turn), 0 } * (m_form.radius * 0.5f);
            AddWood({ { 0, 0, m_form.trunk * 0.86f }, out + Vec3{ 0, 0, m_form.trunk + Crown() * 0.26f } },
                    { thick * 0.62f, thick * 0.25f }, 3);
        }
    }

    // The dark within: what is between the leaves of the cards.
    void AddCore() {
        const uint32_t rings = m_isCoarser ? 3 : 4, sides = m_isCoarser ? 4 : 5;
        const uint32_t core = uint32_t(m_mesh.vertices.size());
        for(uint32_t ring = 0; ring <= rings; ring++)
            for(uint32_t i = 0; i <= sides; i++) {
                // The last corner takes the angle and noise of the first, so the surface closes.
                // Only its place in the picture may differ, which is why it is a corner of its
                // own.
                const float h = float(ring) / float(rings), corner = float(i % sides);
                const float turn = corner / float(sides) * 2 * PI + float(ring) * 0.4f;
                // With half the cards gone, the coarser core is wider, 0.85 instead of 0.58, to
                // fill the crown.
                const float r = m_form.radius * Outline(m_kind, h) * (m_isCoarser ? 0.85f : 0.58f) *
                                (0.85f + 0.3f * Noise(corner + 0.5f, float(ring) + 0.5f, 64, m_seed));
                const Vec3 p{ r * std::cos(turn), r * std::sin(turn), m_form.trunk + Crown() * (0.07f + 0.80f * h) };
                // The picture goes to and fro, so that its leaves keep their size.
                m_mesh.vertices.push_back({ p, NormalAt(p), { i % 2 ? 0.98f : 0.52f, ring % 2 ? 0.47f : 0.02f } });
            }
        JoinRings(core, rings + 1, sides);
    }

    // Every other card is seen from behind too, across the crown. Those sides are drawn first: then the sky never
    // shines through the soft edges of leaves before others.
    void AddCard(int i) {
        const float h = (float(i) + 0.5f) / float(m_look.cards);
        // Steps of 2.4 radians, the golden angle, spread cards round the crown without lining up
        // from one height to the next.
        const float turn = float(i) * 2.399963f + m_random.Between(-0.3f, 0.3f);
        const float lump =
            0.82f + 0.30f * Noise(std::cos(turn) * 1.6f + 8, std::sin(turn) * 1.6f + h * 3 + 8, 64, m_seed);
        const float size = m_random.Between(0.8f, 1.2f), lean = m_random.Between(-0.25f, 0.25f);
        const float aside = m_random.Between(0.15f, 0.55f) * (i % 2 ? 1.0f : -1.0f); // radians
        const bool isFlipped = m_random.Chance(0.5f);
        // This must come after all the random draws: a skipped card still uses up its numbers, so
        // those that remain stand at the same places in both versions of a tree.
        if(m_isCoarser && i % 2) // those that are seen from both sides, round a larger core, make the same outline
            return;
        // Low cards look downwards and high ones upwards. The level part of the direction has
        // length 1 before scaling, so it is never vertical and the cross product with the up axis
        // below is never zero.
        const float steep = (h - 0.45f) * 1.4f;
        const Vec3 facing = Vec3{ std::cos(turn + aside), std::sin(turn + aside), steep }.Unit();
        const float r = m_form.radius * Outline(m_kind, h) * lump * 0.74f;
        const Vec3 at{ r * std::cos(turn), r * std::sin(turn), m_form.trunk + Crown() * Mix(0.10f, 0.90f, h) };
        const Vec3 flat = Cross(Vec3{ 0, 0, 1 }, facing).Unit(), rise = Cross(facing, flat);
        const Vec3 side = flat * std::cos(lean) + rise * std::sin(lean), up = Cross(facing, side);
        // The smaller measure decides: a lime gets 0.24 * 6.5 = 1.56, a slim poplar 0.60 * 1.7 =
        // 1.02. Otherwise cards would stick out far beyond a narrow crown.
        const float half =
            std::min(m_form.radius * 0.60f, Crown() * 0.24f) * size * (m_isCoarser ? 1.1f : 1.07f) * (1 - 0.12f * h);
        // Bulged outwards: along a flat one, leaves would be drawn out to streaks. From far off nobody sees them.
        const float bulge = 0.3f, bentBack = m_isCoarser ? 0.1f : 0.25f;
        const uint32_t first = uint32_t(m_mesh.vertices.size());
        const auto add = [&](float x, float y, float out) {
            const Vec3 p = at + (side * x + up * y + facing * out) * half;
            // Here u runs from 0.005 to 0.495 and so stays off the carpet, which begins at 0.5.
            // Flipping mirrors the picture, so that cards look less alike.
            m_mesh.vertices.push_back({ p, NormalAt(p), { 0.25f + 0.245f * (isFlipped ? -x : x), 0.5f - 0.49f * y } });
        };
        const float sx[] = { -1, 1, 1, -1 }, sy[] = { -1, -1, 1, 1 };
        for(size_t k = 0; k < 4; k++)
            add(sx[k], sy[k], -bentBack);
        const auto addFace = [&](uint32_t a, uint32_t b, uint32_t c) {
            m_fronts.push_back({ a, b, c, m_texture });
            // The back has the same corners in reverse order and goes straight into the mesh,
            // ahead of all fronts. A full lime with 30 cards gets 120 front and 60 back triangles,
            // a coarser one 30 of each.
            if(i % 2 == 0)
                m_mesh.faces.push_back({ a, c, b, m_texture });
        };
        if(m_isCoarser) {
            addFace(first, first + 1, first + 2), addFace(first, first + 2, first + 3);
            return;
        }
        add(0, 0, bulge);
        for(uint32_t k = 0; k < 4; k++)
            addFace(first + 4, first + k, first + (k + 1) % 4);
    }
};

} // namespace

static Mesh MakeReeds(uint32_t seed, float size) {
    const TreeLook &look = treeLooks[TREE_REED];
    Random random(look.texture, seed);
    Mesh mesh;
    for(int i = 0; i < look.cards; i++) {
        // Half a turn is enough for all cards, because each one reaches to both sides of its foot.
        const float turn = float(i) * PI / float(look.cards) + random.Between(-0.2f, 0.2f);
        const Vec3 side = Vec3{ std::cos(turn), std::sin(turn), 0 } * (look.form.radius * size);
        const Vec3 foot{ random.Between(-0.3f, 0.3f) * size, random.Between(-0.3f, 0.3f) * size, -0.1f },
            up{ 0, 0, look.form.height * size };
        // The second pass swaps left and right, which turns the quad round, so each card can be
        // seen from both sides.
        for(float way : { 1.0f, -1.0f })
            mesh.Quad(look.texture, foot - side * way, foot + side * way, foot + side * way + up,
                      foot - side * way + up, { 0.01f, 0.99f }, { 0.49f, 0.01f });
    }
    // Lit as if facing straight up, so crossed cards don't differ in brightness by the way they
    // stand.
    for(MeshVertex &v : mesh.vertices)
        v.normal = { 0, 0, 1 };
    return mesh;
}

// Reeds are the same at both levels of detail: isCoarser has no effect on them.
Mesh MakeTree(TreeKind kind, uint32_t seed, float size, bool isCoarser) {
    return kind == TREE_REED ? MakeReeds(seed, size) : TreeBuilder(kind, seed, size, isCoarser).Build();
}

void AddTreeShade(Mesh &mesh, Vec3 foot, TreeKind kind, float size) {
    const TreeForm form = FormOf(kind);
    const float wide = form.radius * size * 0.9f, low = form.trunk * size, high = form.height * size;
    // Height of the widest ring. A lime of size 1 has it at 3 + 0.45 * 6.5 = 5.9; a pine, widest
    // near its lowest branches, at 2.6 + 0.12 * 9.9 = 3.8.
    const float belly = Mix(low, high, kind == TREE_PINE ? 0.12f : 0.45f);
    const auto ring = [&](int i) {
        // The remainder makes corner 4 the same as corner 0, which closes the ring. Adding foot.x
        // turns each tree differently without a random generator.
        const float turn = float(i % 4) * PI / 2 + foot.x;
        return foot + Vec3{ wide * std::cos(turn), wide * std::sin(turn), belly };
    };
    for(int i = 0; i < 4; i++) {
        mesh.Triangle("shade", ring(i), ring(i + 1), foot + Vec3{ 0, 0, high }, {}, {}, {});
        // The ring's corners are swapped here so that the lower faces look outwards as the upper
        // ones do.
        mesh.Triangle("shade", ring(i + 1), ring(i), foot + Vec3{ 0, 0, low }, {}, {}, {});
    }
}

void AddFarTree(Mesh &mesh, Vec3 foot, TreeKind kind, float size) {
    if(kind == TREE_REED || kind == TREE_BUSH) // nobody sees those from where it is needed
        return;
    constexpr CellArea LEAVES{ 0, 0, 0.7f, 0.5f }, BARK{ 0.5f, 0.5f, 1, 1 };
    constexpr uint32_t SIDES = 4;
    const TreeForm form = FormOf(kind);
    const auto colourOf = [&](CellArea part) { return FarPoint(DictionaryOf(kind), treeLooks[kind].texture, part); };
    // One point of the shared far texture serves all the leaves and another the bark, so the tree
    // is coloured evenly and only its normals shade it.
    const Vec2 uv = colourOf(LEAVES), bark = colourOf(BARK);
    const uint16_t texture = mesh.Texture("far");
    const float low = form.trunk * size, crown = (form.height - form.trunk) * size;
    const auto add = [&](float turn, float t, float wide) {
        const Vec3 out{ wide * std::cos(turn), wide * std::sin(turn), 0 };
        mesh.vertices.push_back({ foot + out * (form.radius * size) + Vec3{ 0, 0, low + t * crown },
                                  (out + Vec3{ 0, 0, 2.4f * t - 0.9f }).Unit(), uv });
    };
    // At the foot, the belly and the shoulders, each turned by half a side against the one before.
    constexpr Vec2 rings[] = { { 0.06f, 0.68f }, { 0.42f, 1.06f }, { 0.8f, 0.8f } }; // height and width
    constexpr uint32_t RINGS = 3;
    // The mesh may already hold other things, so indices count from here. The corners of all rings
    // and then the tip must follow without a gap, since the faces below work out their numbers
    // from this order.
    const uint32_t first = uint32_t(mesh.vertices.size());
    for(uint32_t ring = 0; ring < RINGS; ring++)
        for(uint32_t i = 0; i < SIDES; i++)
            add(foot.x + (float(i) + 0.5f * float(ring)) * 2 * PI / SIDES, rings[ring].x, rings[ring].y);
    add(0, 1, 0);
    const uint32_t top = uint32_t(mesh.vertices.size()) - 1;
    for(uint32_t ring = 0; ring < RINGS; ring++)
        for(uint32_t i = 0; i < SIDES; i++) {
            const uint32_t a = first + ring * SIDES + i, b = first + ring * SIDES + (i + 1) % SIDES;
            if(ring + 1 == RINGS) {
                mesh.faces.push_back({ a, b, top, texture });
                continue;
            }
            // Because of the half turn, corner i of the next ring stands between corners i and i +
            // 1 of this one, and the band becomes a zigzag of triangles. Two bands of 8 and 4
            // faces at the tip make 20 for the crown.
            mesh.faces.push_back({ a, b, a + SIDES, texture });
            mesh.faces.push_back({ b, b + SIDES, a + SIDES, texture });
        }
    const float thick = 0.05f * size * (form.radius + 0.3f * form.height);
    const auto inCrown = [&](int i) {
        const float turn = float(i) * 2 * PI / 3;
        return foot + Vec3{ thick * std::cos(turn), thick * std::sin(turn), low + 0.1f * crown };
    };
    // An upside-down pyramid of three faces: its point is at the foot and its wide end is hidden a
    // tenth of the way up the crown, so it needs no lid.
    for(int i = 0; i < 3; i++) // the trunk
        mesh.Triangle("far", foot, inCrown(i + 1), inCrown(i), bark, bark, bark);
}

} // namespace democity
