/*
 * Paints one picture of 512 by 256 pixels for each kind of tree, in the order of the kinds. The
 * canvas is first filled with the kind's dark colour, clear on the left and solid on the right;
 * then spray, carpet and bark go into their own parts, or blades alone for reeds. Leaves pass
 * through a painter that holds them inside a frame, because the parts share one canvas. Each
 * picture has one random generator that its painters use in turn, so one more draw changes what
 * comes after it.
 */
#include "art/Paint.h"
#include "art/TreeLooks.h"

#include <algorithm>

// Pictures of trees. The left half is a spray of leaves with gaps, for the cards that make a crown's outline; the right
// half is a closed carpet of leaves in the dark of the crown above, and bark below.
namespace democity {

// Width of each half and height of the whole, in pixels. The meshes in Trees.cpp have this layout
// written into their texture coordinates: the halves part at u = 0.5, carpet and bark at v = 0.5.
constexpr int SIZE = 256;

// Paints leaves one over the other inside a frame; each throws a small shadow on those below it.
class LeafPainter {
public:
    // The canvas is held by reference and must outlive the painter. The frame includes its low
    // edge but not its high one.
    LeafPainter(Canvas &canvas, Vec2 low, Vec2 high) : m_canvas(canvas), m_low(low), m_high(high) {}

    // Pointed, with a bright vein, one half turned away from the light. It begins at its stalk.
    void Leaf(Vec2 stalk, float turn, float length, float width, Colour colour) {
        const Vec2 way{ std::cos(turn), std::sin(turn) };
        // The shadow goes down before its leaf, one pixel to the right and two down. It keeps the
        // alpha of what it darkens, so over clear ground it stays unseen.
        Each(stalk + Vec2{ 1, 2 }, way, length, width,
             [&](Colour &pixel, float, float inside) { pixel = (pixel * (1 - 0.38f * inside)).WithAlpha(pixel.a); });
        Each(stalk, way, length, width, [&](Colour &pixel, float across, float inside) {
            // Across times half the width is the distance from the middle line in pixels, so the
            // vein fades out after about 0.7 pixels, however wide the leaf is.
            const float vein = Clamp(1 - std::abs(across) * width * 0.7f, 0, 1);
            const Colour tone = colour * ((across > 0 ? 1.06f : 0.88f) + 0.16f * vein);
            pixel = Mix(pixel, tone, inside).WithAlpha(std::max(pixel.a, inside));
        });
    }
    // Seven strokes fan out to 0.96 radians on either side, the outermost 18% shorter. Lines are
    // not cut at the frame as leaves are, so a stroke is left out unless both its ends lie inside,
    // with 2 pixels to spare for its thickness.
    void Needles(Vec2 at, float turn, float length, Colour colour) {
        for(int i = -3; i <= 3; i++) {
            const float way = turn + 0.32f * float(i);
            const Vec2 tip = at + Vec2{ std::cos(way), std::sin(way) } * (length * (1 - 0.06f * std::abs(float(i))));
            if(Holds(at) && Holds(tip))
                m_canvas.Line(at.x, at.y, tip.x, tip.y, 1.7f, colour * (0.84f + 0.05f * float(i + 3)));
        }
    }

private:
    Canvas &m_canvas;
    const Vec2 m_low, m_high;

    bool Holds(Vec2 p) const {
        return p.x > m_low.x + 2 && p.y > m_low.y + 2 && p.x < m_high.x - 2 && p.y < m_high.y - 2;
    }
    // Calls change(pixel, -1 to 1 across the leaf, how much of the pixel it covers).
    template <typename Change>
    void Each(Vec2 stalk, Vec2 way, float length, float width, Change change) {
        const Vec2 middle = stalk + way * (length / 2);
        const float reach = length / 2 + 2;
        // Both loops are cut to the frame, which keeps leaves out of the neighbouring part and the
        // pixel lookup within the canvas.
        for(int y = int(std::max(middle.y - reach, m_low.y)); float(y) < std::min(middle.y + reach, m_high.y); y++)
            for(int x = int(std::max(middle.x - reach, m_low.x)); float(x) < std::min(middle.x + reach, m_high.x);
                x++) {
                const Vec2 d = Vec2{ float(x) + 0.5f, float(y) + 0.5f } - stalk;
                const float along = Dot(d, way) / length, across = Cross(way, d) / (width / 2);
                if(along <= 0 || along >= 1)
                    continue;
                // Half the width along the leaf, 0 at both ends. The power moves the widest place
                // towards the stalk, to about 37% of the length.
                const float half = std::sin(PI * std::pow(along, 0.7f));
                // The distance to the outline in pixels, plus a half: a pixel whose centre lies
                // right on the edge counts as half covered, which makes the edge smooth.
                const float inside = Clamp((half - std::abs(across)) * width / 2 + 0.5f, 0, 1);
                if(inside > 0)
                    change(m_canvas.At(x, y), across, inside);
            }
    }
};

// A branch with its twigs: heaps of leaves round a larger one, bright above and dark below and between.
static void PaintSpray(Canvas &canvas, TreeKind kind, const TreeLook &look, Random &random) {
    struct Heap {
        Vec2 at;
        float size;
    };
    const Vec2 middle{ SIZE / 2.0f, SIZE / 2.0f };
    std::vector<Heap> heaps{ { middle, 50 } };
    for(int i = 0; i < 9; i++) {
        const float turn = (float(i) + random.Between(-0.3f, 0.3f)) * 2 * PI / 9, size = random.Between(22, 37);
        // Keeps the heap's circle 6 pixels clear of the picture's edge: one of size 30 lies at
        // most 128 - 6 - 30 = 92 from the middle.
        const float out = std::min(random.Between(56, 92), SIZE / 2.0f - 6 - size);
        heaps.push_back({ middle + Vec2{ std::cos(turn), std::sin(turn) } * out, size });
    }
    for(const Heap &heap : heaps)
        canvas.Line(middle.x, middle.y + 20, heap.at.x, heap.at.y, 3, Colour(look.bark) * 0.55f);

    const Colour light(look.light), dark(look.dark);
    LeafPainter painter(canvas, { 0, 0 }, { SIZE, SIZE });
    for(int i = 0; i < look.leaves; i++) {
        const float layer = float(i) / float(look.leaves);
        const Heap &heap = heaps[size_t(random.Chance(0.24f) ? 0 : 1 + random.Below(int(heaps.size()) - 1))];
        // The square root spreads leaves evenly over the disc instead of crowding them in its
        // middle. Later leaves keep closer in, from 1.02 down to 0.80 of the heap, so the dark
        // early ones still show round the rim.
        const float turn = random.Between(0, 2 * PI), far = std::sqrt(random.Unit()) * (1.02f - 0.22f * layer);
        const Vec2 out = Vec2{ std::cos(turn), std::sin(turn) } * far, at = heap.at + out * heap.size;
        // As y runs downwards, a negative out.y is the lit side. For one of the last leaves, out.y
        // = -0.8 gives 0.10 + 0.56 + 0.34 = 1.0 and out.y = 0.8 gives 0.32, before the small term
        // for its place in the picture.
        const float shade = 0.10f + 0.56f * layer - 0.42f * out.y + 0.15f * (0.5f - at.y / SIZE);
        Colour colour = Mix(dark * 0.75f, light, Clamp(shade, 0, 1)) * random.Between(0.86f, 1.12f);
        colour.r *= random.Between(0.92f, 1.12f);
        const float way = std::atan2(out.y + 0.35f, out.x) + random.Between(-0.9f, 0.9f); // they hang a little
        const float size = random.Between(0.8f, 1.2f);
        if(kind == TREE_PINE)
            painter.Needles(at, way, look.leaf * size, colour);
        else
            painter.Leaf(at, way, look.leaf * size, look.leafWidth * size, colour);
    }
}

static void PaintCarpet(Canvas &canvas, TreeKind kind, const TreeLook &look, Random &random) {
    const Colour light(look.light), dark(look.dark);
    canvas.Rect(SIZE, 0, SIZE * 2, SIZE / 2.0f, dark * 0.42f);
    LeafPainter painter(canvas, { SIZE, 0 }, { SIZE * 2, SIZE / 2.0f });
    for(int i = 0; i < look.leaves; i++) {
        const float layer = float(i) / float(look.leaves);
        const Colour colour = Mix(dark * 0.5f, light * 0.8f, layer * 0.55f) * random.Between(0.8f, 1.15f);
        // Stalks may begin 4 pixels outside, so that leaves also grow in over the left and upper
        // edges; the painter cuts off what sticks out.
        const Vec2 at{ random.Between(SIZE - 4, SIZE * 2), random.Between(-4, SIZE / 2.0f) };
        const float way = random.Between(0, 2 * PI);
        if(kind == TREE_PINE)
            painter.Needles(at, way, look.leaf, colour);
        else
            painter.Leaf(at, way, look.leaf, look.leafWidth, colour);
    }
}

// Ridges that run upwards and part; birches peel in dark stripes.
static void PaintBark(Canvas &canvas, TreeKind kind, const TreeLook &look) {
    for(int y = SIZE / 2; y < SIZE; y++)
        for(int x = SIZE; x < SIZE * 2; x++) {
            const float u = float(x - SIZE) / SIZE, v = float(y) / SIZE;
            const float wave = 0.04f * std::sin(v * 30 + 5 * Clouds(u, v, 4, 2, 8));
            // Grooves run where the noise passes 0.5: there the bark has 0.52 of its colour, while
            // noise of 0.75 gives 0.52 + 0.62 * 0.71 = 0.96, before the clouds are added.
            const float ridge = std::abs(2 * Noise((u + wave) * 22, v * 7, 22, 9) - 1);
            Colour bark =
                Colour(look.bark) * (0.52f + 0.62f * std::sqrt(ridge) + 0.25f * (Clouds(u * 4, v * 4, 6, 3, 9) - 0.5f));
            if(kind == TREE_BIRCH) {
                bark = Colour(look.bark) * (0.86f + 0.2f * Clouds(u, v, 8, 2, 3));
                bark = Mix(bark, Colour(0x2E2C2A), SmoothStep(0.62f, 0.70f, Clouds(u, v * 5, 5, 3, 4)));
            }
            canvas.At(x, y) =
                Mix(bark, Colour(0x5E6B3C), 0.25f * SmoothStep(0.5f, 0.7f, Clouds(u, v, 3, 3, 17))); // moss
        }
}

// Blades that grow from the lower edge.
static void PaintReeds(Canvas &canvas, const TreeLook &look, Random &random) {
    for(int i = 0; i < 190; i++) {
        const float foot = random.Between(SIZE * 0.2f, SIZE * 0.8f), height = random.Between(0.35f, 0.95f) * SIZE;
        const float lean = (foot - SIZE / 2.0f) * 0.5f + random.Between(-26, 26);
        const Colour colour = Mix(Colour(look.dark), Colour(look.light), random.Unit()) * random.Between(0.85f, 1.1f);
        for(int k = 0; k < 6; k++) {
            // The square of t leaves the foot upright and bends the blade more and more towards
            // its tip.
            const auto at = [&](float t) { return Vec2{ foot + lean * t * t, SIZE - 2 - height * t }; };
            const Vec2 a = at(float(k) / 6), b = at(float(k + 1) / 6);
            canvas.Line(a.x, a.y, b.x, b.y, 3.4f - 0.4f * float(k), colour);
        }
    }
}

std::vector<Texture> MakeTreeTextures() {
    std::vector<Texture> textures;
    for(int kind = 0; kind < NUM_TREE_KINDS; kind++) {
        const TreeLook &look = treeLooks[kind];
        const Colour dark(look.dark);
        Canvas canvas(SIZE * 2, SIZE, { 0, 0, 0, 0 });
        // Clear pixels get the leaves' colour too: texture filtering mixes neighbours, and black
        // ones would put a dark rim round every leaf.
        canvas.Each([&](int x, int, Colour) { return x < SIZE ? (dark * 0.8f).WithAlpha(0) : dark; });
        Random random(look.texture);
        if(kind == TREE_REED) {
            PaintReeds(canvas, look, random);
        } else {
            PaintSpray(canvas, TreeKind(kind), look, random);
            PaintCarpet(canvas, TreeKind(kind), look, random);
            PaintBark(canvas, TreeKind(kind), look);
        }
        textures.push_back({ look.texture, canvas.ToImage() });
    }
    return textures;
}

} // namespace democity
