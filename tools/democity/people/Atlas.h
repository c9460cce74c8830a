#pragma once
#include "base/Vector.h"
#include <array>

// Where each part of a person lies on its picture. Pixels of 256 x 256, x runs round the part with its front in the
// middle, y from top to bottom.
namespace democity {

// The hill of a height of 1 round a place, 0 from `width` on.
inline float Bump(float v, float at, float width) {
    const float d = (v - at) / width, t = std::max(1 - d * d, 0.0f);
    return t * t;
}

struct Patch {
    float x, y, width, height;
    float top, bottom; // metres over the ground that the patch shows

    // Side: -1 back by the left, 0 front, 1 back by the right; of arms and legs -0.5 is the inner side. The front gets
    // more of the width than the back. A little stays free at the edges, so that neighbours do not shine through.
    Vec2 Pixel(float side, float z) const {
        const float across = 0.5f + (side < 0 ? -0.5f : 0.5f) * std::pow(std::abs(side), FRONT);
        const float down = Clamp((top - z) / (top - bottom), 0, 1);
        return { x + EDGE + across * (width - 2 * EDGE), y + EDGE + down * (height - 2 * EDGE) };
    }
    float SideAt(float pixel) const {
        const float across = Clamp((pixel - x - EDGE) / (width - 2 * EDGE), 0, 1) * 2 - 1;
        return (across < 0 ? -1.0f : 1.0f) * std::pow(std::abs(across), 1 / FRONT);
    }
    float HeightAt(float pixel) const {
        return Mix(top, bottom, Clamp((pixel - y - EDGE) / (height - 2 * EDGE), 0, 1));
    }

private:
    static constexpr float FRONT = 0.8f, EDGE = 1.5f;
};

constexpr float ATLAS_SIZE = 256;
constexpr Patch PATCH_HEAD = { 0, 0, 128, 96, 1.775f, 1.535f };
constexpr Patch PATCH_TRUNK = { 128, 0, 128, 128, 1.52f, 0.84f };
constexpr Patch PATCH_LEG = { 0, 128, 96, 128, 1.0f, 0.06f };
constexpr Patch PATCH_ARM = { 96, 128, 80, 128, 1.50f, 0.86f };
constexpr Patch PATCH_HAND = { 176, 128, 32, 64, 0.90f, 0.66f };
constexpr Patch PATCH_SHOE = { 208, 128, 48, 64, 0.14f, 0.0f };
constexpr Patch PATCH_HAT = { 216, 192, 40, 64, 1.90f, 1.66f };
constexpr Patch PATCH_SKIRT = { 0, 96, 128, 32, 1.06f, 0.44f };

// An ear lies on its back where hair or a hat always covers the head: x runs from its lobe up, y from front to back.
constexpr Patch PATCH_EAR = { 0, 0, 24, 12, 0, 0 };

// A head has its corners where a face needs them: so many degrees from the nose to the back, alike on both sides. They
// lie at equal steps of the patch, so that eyes and mouth get most of it.
constexpr std::array<float, 8> HEAD_COLUMNS = { 0, 11.5f, 25, 46, 72, 106, 143, 180 };

// Who wears no hat has its place for the hair; short hair fills all of it.
inline Patch HairPatch(bool hasHat, bool isLong) {
    return { 176, 192, hasHat ? 40.0f : 80.0f, 64, 1.84f, isLong ? 1.30f : 1.58f };
}

} // namespace democity
