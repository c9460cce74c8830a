#pragma once

#include "city/MapWriter.h"
#include "city/Town.h"

#include <functional>

namespace democity {

// A shopping arcade of its own, out at sea and so high up that nobody sees its people or flies into its walls. The
// script leads in and out: script/mall.txt.
constexpr int MALL_AREA = 4;
constexpr Vec3 MALL{ -1500, 1200, 450 }; // the middle of its floor
constexpr Vec2 MALL_HALF{ 24, 12 };
constexpr float MALL_HEIGHT = 6.5f;

using PlaceFurniture = std::function<void(const char *model, Vec3 pos, float heading)>;
void WriteMall(MapWriter &map, const PlaceFurniture &put);

} // namespace democity
