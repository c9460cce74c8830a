/*
 * Paints grey pictures that govern shine: a round mask for car reflections and a gloss map for
 * each kind of road. MakeShineTextures collects them all; every gloss map comes from the same rule
 * in Gloss, with its own base, hollows and seed.
 */
#include "art/ShineTextures.h"

#include "art/Paint.h"

namespace democity {

static Texture ReflectionMask() {
    constexpr int SIZE = 128;
    Canvas canvas(SIZE, SIZE);
    canvas.Each([](int x, int y, Colour) {
        const float dx = (float(x) + 0.5f) / SIZE * 2 - 1, dy = (float(y) + 0.5f) / SIZE * 2 - 1;
        // White up to 0.8 of the radius and black from 0.97, so even the middle of each edge is
        // black and the square never shows.
        const float level = 1 - SmoothStep(0.8f, 0.97f, std::sqrt(dx * dx + dy * dy));
        return Colour(0xFFFFFF) * level;
    });
    return { "CarReflectionMask", canvas.ToImage(), TEXTURE_PLAIN, false };
}

// Smooth where wheels and feet pass, and shallow hollows in which water stands.
static Texture Gloss(const char *name, int width, int height, float base, float hollows, uint32_t seed) {
    Canvas canvas(width, height);
    canvas.Each([=](int x, int y, Colour) {
        // Two units of u for a picture of 512 by 256 keep the hollows from being stretched. The
        // division is between whole numbers, so width should be a multiple of height.
        const float u = float(x) / float(width) * float(width / height), v = float(y) / float(height);
        const float wear = Clouds(u, v, 5, 4, seed), grain = Clouds(u, v, 64, 2, seed + 1);
        const float water = SmoothStep(0.52f, 0.66f, Clouds(u, v, 3, 4, seed + 2));
        // With wear and grain at 0.5 both factors are 1 and the base remains: 0.34 for
        // "street_gloss", or 0.74 where a hollow is full.
        return Colour(0xFFFFFF) * Clamp(base * (0.6f + 0.8f * wear) * (0.75f + 0.5f * grain) + hollows * water, 0, 1);
    });
    return { name, canvas.ToImage() };
}

std::vector<Texture> MakeShineTextures() {
    return { ReflectionMask(),
             Gloss("street_gloss", 512, 256, 0.34f, 0.4f, 51),
             Gloss("oldstreet_gloss", 512, 256, 0.4f, 0.3f, 52),
             Gloss("asphalt_gloss", 256, 256, 0.32f, 0.42f, 53),
             Gloss("oldsetts_gloss", 256, 256, 0.4f, 0.3f, 54),
             Gloss("pavement_gloss", 256, 256, 0.26f, 0.24f, 55),
             Gloss("cobble_gloss", 256, 256, 0.3f, 0.3f, 56),
             Gloss("setts_gloss", 256, 256, 0.3f, 0.3f, 57),
             Gloss("slabs_gloss", 256, 256, 0.26f, 0.3f, 58),
             Gloss("concrete_gloss", 256, 256, 0.22f, 0.34f, 59) };
}

} // namespace democity
