/*
 * Makes a small picture of a weapon from its model, seen from the side. Draw tilts long weapons,
 * fits them into the square and paints them at four times the size each way. MakeIcon then joins
 * 16 samples into each pixel, adds a dark rim and uses the share of covered samples as alpha.
 */
#include "weapons/Icons.h"

#include "view/Raster.h"

#include <algorithm>

namespace democity {

constexpr int SIZE = 64, SAMPLES = 4; // pixels of the icon, and points for each pixel in both directions
// In pixels of the icon. The margin must stay wider than the rim, or the rim would be cut off at
// the border.
constexpr float MARGIN = 5, RIM = 1.6f;

// Round the line of sight, which is that of y.
static Vec3 Tilted(Vec3 p, float radians) {
    // A positive angle lifts the end that points along x: (1, 0, 0) at 0.6 becomes about (0.83, 0,
    // 0.56).
    const float c = std::cos(radians), s = std::sin(radians);
    return { c * p.x - s * p.z, p.y, s * p.x + c * p.z };
}

// The rectangle that a weapon fills, as seen from its side.
struct Extent {
    Vec2 low{ 1e9f, 1e9f }, high{ -1e9f, -1e9f };

    Extent(const ModelGeometry &weapon, float tilt) {
        for(Vec3 v : weapon.positions) {
            const Vec3 p = Tilted(v, tilt);
            low = Lowest(low, { p.x, p.z }), high = Highest(high, { p.x, p.z });
        }
    }
};

// Long things lie across the square, so that they are not too small.
static float TiltOf(const ModelGeometry &weapon) {
    // Measured untilted. Something 0.8 wide and 0.2 tall passes 1.7 * 0.2 = 0.34 and is tilted by
    // 0.6.
    const Extent extent(weapon, 0);
    const float wide = extent.high.x - extent.low.x, tall = extent.high.y - extent.low.y;
    return wide > 1.7f * tall ? 0.6f : tall > 1.7f * wide ? -0.75f : 0;
}

static Frame Draw(const ModelGeometry &weapon, const Image &skin) {
    const float tilt = TiltOf(weapon);
    const Extent extent(weapon, tilt);
    const Vec2 size = extent.high - extent.low, centre = (extent.low + extent.high) * 0.5f;
    // The longer side fills 54 pixels, which is 216 samples.
    const float scale = (SIZE - 2 * MARGIN) * SAMPLES / std::max(size.x, size.y);
    const Vec3 middle{ centre.x, 0, centre.y }, sun = Vec3{ -0.4f, -0.6f, 0.7f }.Unit();

    // Plain is white, so that a material without a texture shows its own colour.
    ReadTexture texture{ "", false, { skin } }, plain{ "", false, { Image(1, 1, { 255, 255, 255, 255 }) } };
    std::vector<ScreenTriangle> triangles;
    for(const ModelTriangle &t : weapon.triangles) {
        const ModelMaterial &material = weapon.materials[t.material];
        ScreenTriangle triangle{ {}, material.texture.empty() ? &plain : &texture, 0 };
        for(size_t k = 0; k < 3; k++) {
            const size_t i = t.v[k];
            const Vec3 p = Tilted(weapon.positions[i], tilt) - middle;
            // Goes from 0.55 in shadow to 1.15 facing the sun; shade below cuts the result off at
            // 1.
            const float light =
                weapon.normals.empty() ? 1 : 0.55f + 0.6f * std::max(0.0f, Dot(Tilted(weapon.normals[i], tilt), sun));
            const auto shade = [light](uint8_t colour) { return std::min(1.0f, light * float(colour) / 255); };
            const Vec2 uv = weapon.uvs.empty() ? Vec2{} : weapon.uvs[i];
            triangle.v[k] = { SIZE * SAMPLES / 2.0f + p.x * scale,
                              SIZE * SAMPLES / 2.0f - p.z * scale,
                              1000 - p.y,
                              uv.x,
                              uv.y,
                              shade(material.colour.r),
                              shade(material.colour.g),
                              shade(material.colour.b) };
        }
        triangles.push_back(triangle);
    }
    Frame frame(SIZE * SAMPLES, SIZE * SAMPLES, true);
    PaintTriangles(frame, triangles, 0, frame.height, false, Light{});
    return frame;
}

Texture MakeIcon(const std::string &name, const ModelGeometry &weapon, const Image &skin) {
    const Frame frame = Draw(weapon, skin);
    // The rim looks past the border of the frame, so points outside must count as empty.
    const auto isFilled = [&frame](int x, int y) {
        return x >= 0 && y >= 0 && x < frame.width && y < frame.height &&
               frame.depths[size_t(y) * size_t(frame.width) + size_t(x)] > 0;
    };
    Image icon(SIZE, SIZE);
    // 1.6 * 4 is 6.4, cut to 6 samples.
    constexpr int REACH = int(RIM * SAMPLES);
    for(int y = 0; y < SIZE; y++)
        for(int x = 0; x < SIZE; x++) {
            Vec3 sum;
            int covered = 0;
            for(int k = 0; k < SAMPLES * SAMPLES; k++) {
                const int px = x * SAMPLES + k % SAMPLES, py = y * SAMPLES + k / SAMPLES;
                bool near = isFilled(px, py);
                // Only the weapon itself adds colour. Samples of the rim count as covered but add
                // nothing, which makes them black.
                if(near)
                    sum += frame.colours[size_t(py) * size_t(frame.width) + size_t(px)];
                for(int turn = 0; turn < 8 && !near; turn++) { // a dark rim keeps it readable on any ground
                    const float angle = float(turn) * PI / 4;
                    near = isFilled(px + int(REACH * std::cos(angle)), py + int(REACH * std::sin(angle)));
                }
                covered += near;
            }
            // Divides by the covered samples, not by 16, so that edges fade through alpha alone: 8
            // of 16 give an alpha of 127. The 1 avoids a division by zero in empty pixels.
            const auto byte = [covered](float v) {
                return uint8_t(Clamp(v / float(std::max(covered, 1)), 0, 1) * 255);
            };
            icon.At(x, y) = { byte(sum.x), byte(sum.y), byte(sum.z), uint8_t(covered * 255 / (SAMPLES * SAMPLES)) };
        }
    return { name, std::move(icon), TEXTURE_BLOCKS_SOFT };
}

} // namespace democity
