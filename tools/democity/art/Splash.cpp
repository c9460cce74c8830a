/*
 * Paints two harbour views, one for morning and one for evening, and puts each into the data
 * folder as a texture dictionary of its own. One routine paints both from three colours and a
 * seed: the sky first, then four rows of houses from far to near, and last the water. The order
 * matters, since near houses must cover far ones and the water reads back what stands above the
 * shore.
 */
#include "art/Splash.h"

#include "art/Paint.h"
#include "formats/Textures.h"

#include <algorithm>

namespace democity {

// The harbour against the sky: rows of gables that get paler with distance, and their mirror in the water.
static Image Skyline(Colour skyTop, Colour skyLow, Colour nearHouses, uint32_t seed) {
    constexpr int SIZE = 512, SHORE = 350;
    Canvas canvas(SIZE, SIZE);
    canvas.Each([&](int x, int y, Colour) {
        const float cloud = Clouds(float(x) / SIZE, float(y) * 3 / SIZE, 4, 5, seed);
        const Colour sky = Mix(skyTop, skyLow, SmoothStep(0, SHORE, float(y)));
        return Mix(sky, Colour(1, 1, 1), 0.3f * SmoothStep(0.5f, 0.9f, cloud));
    });
    Random random("skyline", seed);
    for(int row = 0; row < 4; row++) {
        const Colour paint = Mix(skyLow, nearHouses, 0.3f + 0.23f * float(row));
        const float foot = SHORE;
        for(float x = -20; x < SIZE;) {
            // Far rows must stand higher or the near ones would hide them: row 0 is 108 to 138
            // pixels tall, row 3 only 30 to 60. The hill lifts row 0 by up to 120 more near x =
            // 300 and row 3 not at all.
            const float width = random.Between(16, 34), height = random.Between(30, 60) + float(3 - row) * 26;
            const float hill = 40 * std::exp(-std::pow((x - 300) / 110, 2.0f)) * float(3 - row);
            const float top = foot - height - hill;
            canvas.Rect(x, top, x + width, foot, paint);
            for(float step = 0; step < width / 2; step++)
                canvas.Rect(x + step, top - step * 1.1f, x + width - step, top - step * 1.1f + 1.5f, paint);
            for(float wy = top + 8; wy < foot - 6; wy += 11)
                for(float wx = x + 4; wx < x + width - 5; wx += 8)
                    if(random.Chance(0.3f))
                        canvas.Rect(wx, wy, wx + 3, wy + 5, Colour(0xFFD890).WithAlpha(0.25f + 0.2f * float(row)));
            x += width;
        }
    }
    const Canvas above = canvas;
    canvas.Each([&](int x, int y, Colour old) {
        if(y < SHORE)
            return old;
        const float depth = float(y - SHORE) / (SIZE - SHORE);
        const float wave = Clouds(float(x) / SIZE, float(y) * 4 / SIZE, 8, 3, seed + 5) - 0.5f;
        // The factor 1.3 presses the mirror image together: without waves, y = 450 shows row 350 -
        // 130 = 220. The clamp stays above the shore, so water never mirrors water.
        const int mirrored = std::clamp(int(SHORE - (float(y) - SHORE) * 1.3f + wave * 40 * depth), 0, SHORE - 1);
        return Mix(above.At(std::clamp(x + int(wave * 30 * depth), 0, SIZE - 1), mirrored), skyTop * 0.4f,
                   0.3f + 0.4f * depth);
    });
    return canvas.ToImage();
}

void AddSplashScreens(DataFolder &data) {
    const Image morning = Skyline(Colour(0x4A86C0), Colour(0xF4D8B0), Colour(0x34404E), 1);
    const Image evening = Skyline(Colour(0x1C2448), Colour(0xE08A5A), Colour(0x141826), 2);
    data.AddFile("models/loadsc0.txd", WriteTextureDictionary({ { "loadsc0", morning, TEXTURE_BLOCKS, false } }));
    data.AddFile("models/outro.txd", WriteTextureDictionary({ { "outro", evening, TEXTURE_BLOCKS, false } }));
}

} // namespace democity
