#pragma once
#include "base/Vector.h"

// Where each part of a person lies on its picture. Pixels of 256 x 256, x runs round the part with its front in the
// middle, y from top to bottom.
namespace democity {

struct Patch {
    float x, y, width, height;
    float top, bottom; // metres over the ground that the patch shows
};

constexpr float ATLAS_SIZE = 256;
constexpr Patch PATCH_HEAD = { 0, 0, 128, 96, 1.82f, 1.50f };
constexpr Patch PATCH_TRUNK = { 128, 0, 128, 128, 1.52f, 0.84f };
constexpr Patch PATCH_LEG = { 0, 128, 96, 128, 1.0f, 0.06f };
constexpr Patch PATCH_ARM = { 96, 128, 80, 128, 1.50f, 0.86f };
constexpr Patch PATCH_HAND = { 176, 128, 32, 64, 0.90f, 0.66f };
constexpr Patch PATCH_SHOE = { 208, 128, 48, 64, 0.14f, 0.0f };
constexpr Patch PATCH_HAIR = { 176, 192, 40, 64, 1.84f, 1.30f };
constexpr Patch PATCH_HAT = { 216, 192, 40, 64, 1.90f, 1.66f };
constexpr Patch PATCH_SKIRT = { 0, 96, 128, 32, 1.06f, 0.44f };

// The front gets more of the width than the back. Side: -1 back by the left, 0 front, 1 back by the right.
inline float AcrossPatch(float side) {
    const float s = std::pow(std::abs(side), 0.8f);
    return 0.5f + (side < 0 ? -0.5f : 0.5f) * s;
}

} // namespace democity
