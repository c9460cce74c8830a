#pragma once

#include "core/math/Rgba.h"

// Water that flies about has the light of the hour. Each drop is a little different.
CRGBA GetFoamColour();  // thick and dull
CRGBA GetSprayColour(); // fine and bright
