#pragma once

#include "core/math/Rgba.h"

// How the light of this hour falls on effects that do not shine by themselves. They have no sides: each is lit as much
// as the people and cars around it.
float FindAirBrightness(); // 0 to 1
CRGBA LitByAir(const CRGBA &colour);
