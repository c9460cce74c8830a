#pragma once

#include "core/math/Rgba.h"

// Water that flies about has the light of the hour. Each drop is a little different.
CRGBA GetWaterColour(float directionalShare, float brightness, int alphaFrom, int alphaTo);
CRGBA GetSprayColour();
