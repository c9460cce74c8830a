#include "art/GroundTextures.h"

#include "art/Tile.h"

#include <array>
#include <cmath>

namespace democity {

static Colour Asphalt(float u, float v, int period, uint32_t seed) {
    const float grain = Clouds(u, v, period * 16, 2, seed);
    const float wear = Clouds(u, v, period, 4, seed + 9);
    return Colour(0x74757A) * (0.86f + 0.16f * grain + 0.2f * (wear - 0.5f));
}

static Colour Setts(float u, float v, int columns, int rows, uint32_t seed) {
    const Brick b = FindBrick(u, v, columns, rows, 0.5f, 0.3f, seed);
    const Colour stone = Mix(Colour(0xA8A094), Colour(0x8E888C), Unit(b.id >> 8)) * (0.8f + 0.3f * Unit(b.id));
    const float dirt = 0.86f + 0.26f * Clouds(u, v, 5, 4, seed + 3);
    return Mix(Colour(0x4E4A44), stone, SmoothStep(0.03f, 0.2f, b.edge)) * dirt;
}

// Five parts side by side, each half a carriageway from its middle line to the gutter; see the strips in the ground's
// builder. The picture is 8 m long.
static Texture Street(bool old) {
    constexpr int WIDTH = 1024, HEIGHT = 512;
    constexpr float PER_METRE = HEIGHT / 8.0f;
    Canvas canvas(WIDTH, HEIGHT);
    canvas.Each([old](int x, int y, Colour) {
        const float u = float(x) / WIDTH * 2, v = float(y) / HEIGHT; // square grain
        return old ? Setts(u, v, 36, 44, 14) : Asphalt(u, v, 6, 3);
    });
    const Colour white = Colour(0xE2E0D8).WithAlpha(0.85f), rail(0x8F9499);
    const auto worn = [&](float x0, float y0, float x1, float y1, Colour colour) {
        for(int y = int(y0); y < int(y1); y++)
            for(int x = int(x0); x < int(x1); x++) {
                const float scratch = Clouds(float(x) / WIDTH * 2, float(y) / HEIGHT, 72, 3, 77);
                canvas.Blend(x, y, colour, 0.6f + 0.4f * SmoothStep(0.25f, 0.5f, scratch));
            }
    };
    const auto gutter = [&](float x1) { // damp, with a line of stones
        canvas.Rect(x1 - 18, 0, x1, HEIGHT, Colour(0x3E4042).WithAlpha(0.35f));
        for(int i = 0; i < 16; i++)
            canvas.Rect(x1 - 12, float(i) * 32 + 1, x1, float(i) * 32 + 31, Colour(0x6E6C68).WithAlpha(0.7f));
    };
    // Two lanes: 5 m are 234 pixels wide.
    if(!old)
        worn(0, 1.0f * PER_METRE, 5, 4.0f * PER_METRE, white);
    gutter(234);
    // The kerb: blocks of pale granite.
    for(int i = 0; i < 8; i++) {
        const Colour stone = Colour(0xB4B0A8) * (0.92f + 0.12f * float(i * 5 % 8) / 8);
        canvas.Rect(238, float(i) * 64, 256, float(i) * 64 + 63, stone);
        canvas.Rect(238, float(i) * 64 + 63, 256, float(i) * 64 + 64, stone * 0.6f);
    }
    // Zebra: bars half a metre wide, along the street.
    for(int i = 0; i < 5; i++)
        worn(258 + 12 + float(i) * 50.4f, 0, 258 + 12 + float(i) * 50.4f + 26, HEIGHT,
             old ? white.WithAlpha(0.55f) : white);
    if(old)
        return { "oldstreet", canvas.ToImage() }; // the rest is for larger streets
    // A lane with rails, 1.4 m apart, in setts.
    const float metre = 252 / 5.0f, middle = 514 + 2.5f * metre;
    for(int y = 0; y < HEIGHT; y++)
        for(int x = int(middle - 1.1f * metre); x < int(middle + 1.1f * metre); x++)
            canvas.Blend(x, y, Setts(float(x) / 512, float(y) / HEIGHT, 40, 40, 4) * 0.9f);
    for(float side : { -0.72f, 0.72f }) {
        const float at = middle + side * metre;
        canvas.Rect(at - 5, 0, at + 5, HEIGHT, Colour(0x2E2E30).WithAlpha(0.8f));
        canvas.Rect(at - 2.5f, 0, at + 2, HEIGHT, rail);
    }
    worn(514, 1.0f * PER_METRE, 519, 4.0f * PER_METRE, white);
    gutter(766);
    // Four lanes: 10 m in 252 pixels. A solid line in the middle, dashes between the lanes.
    worn(770, 0, 773, HEIGHT, white);
    worn(770 + 125, 1.0f * PER_METRE, 770 + 129, 4.0f * PER_METRE, white);
    canvas.Rect(1014, 0, 1022, HEIGHT, Colour(0x3E4042).WithAlpha(0.4f));
    return { "street", canvas.ToImage() };
}

// Stones with dark joints; each has a tone of its own.
static TileRule Stones(Colour stone, Colour joint, int columns, int rows, float shift, float jitter, float joints,
                       float variety, uint32_t seed) {
    return [=](float u, float v) {
        const Brick b = FindBrick(u, v, columns, rows, shift, jitter, seed);
        const float tone = 1 + variety * (Unit(b.id) - 0.5f);
        const float dirt = 0.88f + 0.24f * Clouds(u, v, 4, 5, seed + 20);
        const Colour warm = Mix(stone, stone * Colour(1.06f, 1.0f, 0.9f), Unit(b.id >> 8));
        return Mix(joint, warm * tone, SmoothStep(joints * 0.4f, joints, b.edge)) * dirt;
    };
}

std::vector<Texture> MakeStreetTextures() {
    return {
        Street(false),
        Street(true),
        MakeTile("oldsetts", 512, [](float u, float v) { return Setts(u, v, 26, 34, 15); }),
        MakeTile("asphalt", 512, [](float u, float v) { return Asphalt(u, v, 6, 13); }),
        MakeTile("pavement", 512, Stones(Colour(0xA9A69E), Colour(0x6E6B64), 8, 8, 0.5f, 0, 0.03f, 0.14f, 2)),
    };
}

// A picture blends into the next one at its edges.
constexpr float BAND_MARGIN = 0.03f;

float DeepV(DeepBand band, float depth) {
    return (float(band) + BAND_MARGIN + (1 - 2 * BAND_MARGIN) * Clamp(depth, 0, 1)) / float(NUM_DEEP_BANDS);
}

// `rules` is what lies above the water, in the order of the bands.
static Texture Depths(const std::array<TileRule, NUM_DEEP_BANDS> &rules) {
    constexpr float DEPTH = 8.4f; // m
    constexpr std::array<float, NUM_DEEP_BANDS> repeats{ 1.7f, 4, 1 };
    Canvas canvas(256, 512);
    canvas.Each([&](int x, int y, Colour) {
        const float place = (float(y) + 0.5f) / 512 * float(NUM_DEEP_BANDS);
        const size_t band = size_t(place);
        const float v = Clamp((place - float(band) - BAND_MARGIN) / (1 - 2 * BAND_MARGIN), 0, 1);
        const auto left = [v](float halfWay) { return std::exp2(-v * DEPTH / halfWay); }; // red goes first
        return rules[band]((float(x) + 0.5f) / 256, std::fmod(v * repeats[band], 1.0f)) *
               Colour(left(1.1f), left(1.5f), left(1.6f));
    });
    return { "depths", canvas.ToImage() };
}

constexpr int SCATTERED_SIZE = 512;

// Draws something small at a place; what passes an edge of the picture goes on at the other one.
static void Scatter(Vec2 place, const std::function<void(Vec2 place)> &draw) {
    const auto across = [](float at) { return at < SCATTERED_SIZE / 2 ? at + SCATTERED_SIZE : at - SCATTERED_SIZE; };
    for(const float x : { place.x, across(place.x) })
        for(const float y : { place.y, across(place.y) })
            draw({ x, y });
}

static Vec2 AnyPlace(Random &random) {
    const float x = random.Between(0, SCATTERED_SIZE);
    return { x, random.Between(0, SCATTERED_SIZE) };
}

// A lawn that is mown, but not yesterday: blades over the dark between them, and a few daisies.
static Texture Lawn() {
    const auto tufts = [](Vec2 p) {
        return 0.85f + 0.3f * Clouds(p.x / SCATTERED_SIZE, p.y / SCATTERED_SIZE, 16, 3, 36);
    };
    Canvas canvas(SCATTERED_SIZE, SCATTERED_SIZE);
    canvas.Each([&](int x, int y, Colour) { return Colour(0x56692F) * tufts({ float(x), float(y) }); });
    Random random("lawn");
    for(int i = 0; i < 15000; i++) {
        const Vec2 root = AnyPlace(random);
        const float turn = random.Between(0, 2 * PI);
        const Vec2 way = Vec2{ std::cos(turn), std::sin(turn) } * random.Between(5, 13);
        const Colour green = Mix(Colour(0x6A8338), Colour(0xA4B060), random.Unit() * random.Unit()) * tufts(root);
        Scatter(root, [&](Vec2 p) { canvas.Line(p.x, p.y, p.x + way.x, p.y + way.y, 1.2f, green); });
    }
    for(int i = 0; i < 60; i++)
        Scatter(AnyPlace(random), [&](Vec2 p) {
            canvas.Ellipse(p.x, p.y, 1.7f, 1.7f, Colour(0xE6E4D2));
            canvas.Ellipse(p.x, p.y, 0.7f, 0.7f, Colour(0xD8B040));
        });
    return { "grass", canvas.ToImage() };
}

// Small stones, each with its shadow.
static Texture Gravel() {
    Canvas canvas(SCATTERED_SIZE, SCATTERED_SIZE, Colour(0x9A8E78));
    Random random("gravel");
    for(int i = 0; i < 16000; i++) {
        const float radius = 1.1f + 2.4f * random.Unit() * random.Unit(), flat = random.Between(0.65f, 1);
        const Colour stone = Mix(Colour(0xA89C86), Colour(0xCFC6B0), random.Unit());
        Scatter(AnyPlace(random), [&](Vec2 p) {
            canvas.Ellipse(p.x + 0.5f, p.y + 0.9f, radius, radius * flat, Colour(0x6E6454).WithAlpha(0.7f));
            canvas.Ellipse(p.x, p.y, radius, radius * flat, stone);
        });
    }
    return { "gravel", canvas.ToImage() };
}

std::vector<Texture> MakeGroundTextures() {
    const auto grass = [](float u, float v, uint32_t seed) {
        const float blades = Clouds(u, v, 64, 3, seed), tufts = Clouds(u, v, 6, 4, seed + 5);
        // Large patches come from the light of the ground's corners: here they would repeat.
        const Colour base = Mix(Colour(0x647A38), Colour(0x7C8E46), SmoothStep(0.3f, 0.75f, tufts));
        const float flower = SmoothStep(0.985f, 1.0f, Noise(u * 150, v * 150, 150, seed + 8));
        return Mix(base * (0.66f + 0.6f * blades), Colour(0xD8D488), flower * 0.8f);
    };
    const auto sand = [](float u, float v) {
        // Many feet have passed since the last tide.
        const float dents = Clouds(u, v, 18, 3, 73), grain = Clouds(u, v, 128, 2, 72);
        const float ripple = std::sin((v * 22 + Clouds(u, v, 4, 3, 71) * 7) * 2 * PI) * Clouds(u, v, 3, 2, 74);
        return Colour(0xE2CEA8) * (0.80f + 0.22f * dents + 0.035f * ripple + 0.13f * grain);
    };
    const auto rock = [](float u, float v) {
        // Slabs that broke at odd angles, of several sizes, with lichen on top.
        const Brick large =
            FindBrick(u + 0.06f * Clouds(u, v, 3, 3, 95), v + 0.1f * Clouds(u, v, 2, 2, 96), 3, 6, 0.37f, 0.9f, 97);
        const Brick small = FindBrick(u, v + 0.05f * Clouds(u, v, 4, 2, 98), 8, 18, 0.5f, 1.2f, 99);
        const float tone = 0.74f + 0.24f * Unit(large.id) + 0.14f * Unit(small.id), grain = Clouds(u, v, 40, 3, 94);
        const float cracks =
            (0.55f + 0.45f * SmoothStep(0, 0.1f, large.edge)) * (0.82f + 0.18f * SmoothStep(0, 0.12f, small.edge));
        const Colour stone = Mix(Colour(0x8A857C), Colour(0x9C8E7A), Clouds(u, v, 4, 4, 93));
        return Mix(stone * (tone * (0.85f + 0.3f * grain)), Colour(0x8E8C5A),
                   0.35f * SmoothStep(0.6f, 0.75f, Clouds(u, v, 9, 4, 92))) *
               cracks;
    };
    const auto quay = Stones(Colour(0x8C8478), Colour(0x4A463E), 5, 10, 0.5f, 0.08f, 0.06f, 0.25f, 9);
    return {
        Lawn(),
        MakeTile("forest", 512,
                 [&](float u, float v) {
                     const float leaves = SmoothStep(0.45f, 0.6f, Clouds(u, v, 12, 4, 41));
                     return Mix(grass(u, v, 33) * 0.75f, Colour(0x6B5234) * (0.7f + 0.6f * Clouds(u, v, 90, 2, 44)),
                                leaves);
                 }),
        MakeTile("cobble", 512, Stones(Colour(0x8F8A80), Colour(0x4C4A44), 16, 24, 0.5f, 0.5f, 0.22f, 0.35f, 5)),
        MakeTile("setts", 512, Stones(Colour(0xA39A8A), Colour(0x5E584E), 14, 28, 0.5f, 0.25f, 0.16f, 0.3f, 6)),
        MakeTile("slabs", 512, Stones(Colour(0xB5B4AE), Colour(0x84827C), 6, 6, 0, 0, 0.02f, 0.1f, 7)),
        MakeTile("concrete", 512,
                 [](float u, float v) {
                     const Brick b = FindBrick(u, v, 2, 2, 0, 0, 8);
                     const float stain = Clouds(u, v, 5, 5, 61);
                     return Colour(0x9A9890) * (0.82f + 0.26f * stain) * (0.94f + 0.08f * Unit(b.id)) *
                            (0.72f + 0.28f * SmoothStep(0.002f, 0.01f, b.edge));
                 }),
        MakeTile("sand", 512, sand),
        MakeTile("soil", 512,
                 [&](float u, float v) {
                     const float clods = Clouds(u, v, 30, 3, 81),
                                 weeds = SmoothStep(0.56f, 0.66f, Clouds(u, v, 8, 4, 83));
                     return Mix(Colour(0x6A5138) * (0.7f + 0.6f * clods), grass(u, v, 35), weeds * 0.8f);
                 }),
        Gravel(),
        MakeTile("rock", 512, rock),
        MakeTile("quaywall", 512, quay),
        Depths({ quay, sand, rock }),
    };
}

} // namespace democity
