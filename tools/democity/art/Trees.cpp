#include "art/Trees.h"

#include "art/Paint.h"

#include <algorithm>

namespace democity {

struct TreeLook {
    const char *texture;
    TreeForm form;
    uint32_t light, dark, bark;
    float leafSize;
    int cards;
};

static const TreeLook looks[NUM_TREE_KINDS] = {
    { "lime", { 3.0f, 9.5f, 3.3f }, 0x86A24C, 0x35521F, 0x6E6252, 7, 20 },
    { "birch", { 2.4f, 10.5f, 2.3f }, 0xB4C45A, 0x4F6A2A, 0xD8D6CC, 5, 20 },
    { "round", { 1.9f, 5.6f, 2.0f }, 0x789046, 0x2F4A1E, 0x64564A, 6, 15 },
    { "poplar", { 1.4f, 14, 1.7f }, 0x7E9A4A, 0x34521F, 0x7A6E5E, 6, 26 },
    { "pine", { 2.6f, 12.5f, 2.9f }, 0x5E7E44, 0x1E3620, 0x7A5038, 8, 18 },
    { "bush", { 0.0f, 1.5f, 1.1f }, 0x778E46, 0x2E461C, 0x5A4A3A, 6, 7 },
    { "reed", { 0.0f, 1.1f, 0.9f }, 0xC8C084, 0x6E7A40, 0x5A4A3A, 0, 5 },
};

TreeForm FormOf(TreeKind kind) { return looks[kind].form; }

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

// The left half has leaves with gaps, the right half a closed carpet of them above and bark below.
constexpr int SIZE = 256;

static Texture Picture(TreeKind kind) {
    const TreeLook &look = looks[kind];
    Canvas canvas(SIZE * 2, SIZE, { 0, 0, 0, 0 });
    const Colour light(look.light), dark(look.dark);
    canvas.Each([&](int x, int, Colour) { return x < SIZE ? dark.WithAlpha(0) : dark; });
    Random random(look.texture);
    const auto leaf = [&](float x, float y, float shade) {
        const Colour colour = Mix(dark, light, Clamp(shade, 0, 1)) * random.Between(0.85f, 1.12f);
        const float turn = random.Between(0, PI), length = look.leafSize * random.Between(0.8f, 1.4f);
        const float dx = std::cos(turn) * length, dy = std::sin(turn) * length;
        if(kind == TREE_PINE) {
            canvas.Line(x - dx, y - dy, x + dx, y + dy, 2.2f, colour);
            return;
        }
        for(float t = -1; t <= 1; t += 0.5f)
            canvas.Ellipse(x + dx * t * 0.6f, y + dy * t * 0.6f, length * (0.55f - 0.25f * t * t),
                           length * (0.55f - 0.25f * t * t), colour);
    };
    if(kind == TREE_REED) { // blades that grow from the lower edge
        for(int i = 0; i < 190; i++) {
            const float foot = random.Between(SIZE * 0.2f, SIZE * 0.8f), height = random.Between(0.35f, 0.95f) * SIZE;
            const float lean = (foot - SIZE / 2.0f) * 0.5f + random.Between(-26, 26);
            const Colour colour = Mix(dark, light, random.Unit()) * random.Between(0.85f, 1.1f);
            for(int k = 0; k < 6; k++) {
                const auto at = [&](float t) { return Vec2{ foot + lean * t * t, SIZE - 2 - height * t }; };
                const Vec2 a = at(float(k) / 6), b = at(float(k + 1) / 6);
                canvas.Line(a.x, a.y, b.x, b.y, 3.4f - 0.4f * float(k), colour);
            }
        }
        return { look.texture, canvas.ToImage() };
    }
    // From dark leaves inside to bright ones on the surface.
    const int count = kind == TREE_PINE ? 2600 : 1100;
    for(int i = 0; i < count; i++) {
        const float layer = float(i) / float(count), turn = random.Between(0, 2 * PI);
        const float wave = 0.86f + 0.14f * std::sin(turn * 5 + 1);
        const float r = std::sqrt(random.Unit()) * (SIZE / 2.0f - 18) * wave * Mix(1.0f, 0.9f, layer);
        const float x = SIZE / 2.0f + r * std::cos(turn), y = SIZE / 2.0f + r * std::sin(turn);
        leaf(x, y, layer * 0.85f + 0.3f * (0.5f - y / SIZE));
    }
    for(int i = 0; i < 900; i++) {
        const float layer = float(i) / 900;
        leaf(random.Between(SIZE + 12, SIZE * 2 - 12), random.Between(8, SIZE / 2.0f - 10), layer * 0.55f);
    }
    for(int y = SIZE / 2; y < SIZE; y++)
        for(int x = SIZE; x < SIZE * 2; x++) {
            const float u = float(x - SIZE) / SIZE, v = float(y) / SIZE;
            const float grain = Clouds(u * 4, v, 6, 3, 9);
            Colour bark = Colour(look.bark) * (0.6f + 0.7f * grain);
            if(kind == TREE_BIRCH)
                bark = Mix(bark, Colour(0x2E2C2A), SmoothStep(0.66f, 0.72f, Clouds(u, v * 6, 5, 2, 4)));
            canvas.At(x, y) = bark;
        }
    return { look.texture, canvas.ToImage() };
}

std::vector<Texture> MakeTreeTextures() {
    std::vector<Texture> textures;
    for(int kind = 0; kind < NUM_TREE_KINDS; kind++)
        textures.push_back(Picture(TreeKind(kind)));
    return textures;
}

// Half the width of the crown at a height, both from 0 to 1.
static float Outline(TreeKind kind, float t) {
    if(kind == TREE_PINE)
        return 1 - t * 0.92f;
    if(kind == TREE_POPLAR)
        return std::sin(PI * std::pow(Clamp(t, 0.02f, 0.98f), 0.75f));
    return std::sin(PI * std::pow(Clamp(t, 0.02f, 0.98f), 0.8f));
}

Mesh MakeTree(TreeKind kind, uint32_t seed, float size, bool isCoarser) {
    const TreeLook &look = looks[kind];
    const TreeForm form{ look.form.trunk * size, look.form.height * size, look.form.radius * size };
    Random random(look.texture, seed);
    Mesh mesh;
    const uint16_t t = mesh.Texture(look.texture);
    if(kind == TREE_REED) {
        for(int i = 0; i < look.cards; i++) {
            const float turn = float(i) * PI / float(look.cards) + random.Between(-0.2f, 0.2f);
            const Vec3 side = Vec3{ std::cos(turn), std::sin(turn), 0 } * form.radius;
            const Vec3 foot{ random.Between(-0.3f, 0.3f) * size, random.Between(-0.3f, 0.3f) * size, -0.1f },
                up{ 0, 0, form.height };
            for(float way : { 1.0f, -1.0f })
                mesh.Quad(look.texture, foot - side * way, foot + side * way, foot + side * way + up,
                          foot - side * way + up, { 0.01f, 0.99f }, { 0.49f, 0.01f });
        }
        for(MeshVertex &v : mesh.vertices)
            v.normal = { 0, 0, 1 };
        return mesh;
    }
    const Vec3 middle{ 0, 0, (form.trunk + form.height) / 2 };
    const float crown = form.height - form.trunk;

    if(form.trunk > 0) {
        const float thick = 0.05f * form.radius + 0.012f * form.height;
        const uint32_t first = 0;
        for(int ring = 0; ring < 2; ring++)
            for(int i = 0; i <= 6; i++) {
                const float turn = float(i) / 6 * 2 * PI, r = ring ? thick * 0.6f : thick * 1.5f;
                const float z = ring ? form.trunk + crown * 0.35f : -0.3f;
                mesh.vertices.push_back({ { r * std::cos(turn), r * std::sin(turn), z },
                                          { std::cos(turn), std::sin(turn), 0 },
                                          { 0.5f + 0.49f * float(i) / 6, ring ? 0.52f : 0.98f } });
            }
        for(uint32_t i = 0; i < 6; i++) {
            mesh.faces.push_back({ first + i, first + i + 1, first + i + 8, t });
            mesh.faces.push_back({ first + i, first + i + 8, first + i + 7, t });
        }
    }
    // The core: rings of uneven width.
    constexpr int RINGS = 5, SIDES = 8; // the picture goes to and fro, so that its leaves keep their size
    const uint32_t core = uint32_t(mesh.vertices.size());
    for(int ring = 0; ring <= RINGS; ring++)
        for(int i = 0; i <= SIDES; i++) {
            const float h = float(ring) / RINGS, turn = float(i % SIDES) / SIDES * 2 * PI + float(ring) * 0.4f;
            const float r = form.radius * Outline(kind, h) * 0.66f *
                            (0.85f + 0.3f * Noise(float(i % SIDES) + 0.5f, float(ring) + 0.5f, 64, seed));
            const Vec3 p{ r * std::cos(turn), r * std::sin(turn), form.trunk + crown * (0.04f + 0.88f * h) };
            mesh.vertices.push_back(
                { p,
                  (p - middle + Vec3{ 0, 0, 0.5f }).Unit(),
                  { 0.51f + 0.48f * std::abs(float(i) - SIDES / 2) / (SIDES / 2), ring % 2 ? 0.47f : 0.02f } });
        }
    for(uint32_t ring = 0; ring < RINGS; ring++)
        for(uint32_t i = 0; i < SIDES; i++) {
            const uint32_t a = core + ring * (SIDES + 1) + i, b = a + SIDES + 1;
            mesh.faces.push_back({ a, a + 1, b + 1, t }), mesh.faces.push_back({ a, b + 1, b, t });
        }
    // Cards stand on the core, each a little turned out of it.
    for(int i = 0; i < look.cards; i++) {
        const float h = (float(i) + 0.5f) / float(look.cards),
                    turn = float(i) * 2.399963f + random.Between(-0.3f, 0.3f);
        const float r = form.radius * Outline(kind, h) * 0.62f;
        const Vec3 at{ r * std::cos(turn), r * std::sin(turn), form.trunk + crown * Mix(0.12f, 0.9f, h) };
        const Vec3 out = (Vec3{ std::cos(turn), std::sin(turn), (h - 0.45f) * 1.6f } +
                          Vec3{ random.Between(-0.4f, 0.4f), random.Between(-0.4f, 0.4f), 0 })
                             .Unit();
        const Vec3 side = Cross(Vec3{ 0, 0, 1 }, out).Unit(), up = Cross(out, side);
        const float half =
            std::min(form.radius * 0.8f, crown * 0.3f) * random.Between(0.85f, 1.15f) * (isCoarser ? 1.2f : 1.0f);
        if(isCoarser && i % 2) // half of them, and larger, make the same outline
            continue;
        const uint32_t first = uint32_t(mesh.vertices.size());
        const Vec3 normal = (at - middle + out).Unit();
        const float sx[] = { -1, 1, 1, -1 }, sy[] = { -1, -1, 1, 1 };
        for(size_t k = 0; k < 4; k++)
            mesh.vertices.push_back({ at + out * (half * 0.25f) + side * (sx[k] * half) + up * (sy[k] * half),
                                      normal,
                                      { 0.25f + 0.245f * sx[k], 0.5f - 0.49f * sy[k] } });
        mesh.faces.push_back({ first, first + 1, first + 2, t }),
            mesh.faces.push_back({ first, first + 2, first + 3, t });
        mesh.faces.push_back({ first, first + 2, first + 1, t }),
            mesh.faces.push_back({ first, first + 3, first + 2, t });
    }
    return mesh;
}

void AddTreeBlob(Mesh &mesh, const std::string &texture, Vec2 uv, Vec3 foot, TreeKind kind, float size) {
    const TreeForm form = FormOf(kind);
    const float wide = form.radius * size * 0.9f, low = form.trunk * size, high = form.height * size;
    const float belly = Mix(low, high, kind == TREE_PINE ? 0.12f : 0.45f);
    const auto ring = [&](int i) {
        const float turn = float(i % 4) * PI / 2 + foot.x;
        return foot + Vec3{ wide * std::cos(turn), wide * std::sin(turn), belly };
    };
    for(int i = 0; i < 4; i++) {
        mesh.Triangle(texture, ring(i), ring(i + 1), foot + Vec3{ 0, 0, high }, uv, uv, uv);
        mesh.Triangle(texture, ring(i + 1), ring(i), foot + Vec3{ 0, 0, low }, uv, uv, uv);
    }
}

} // namespace democity
