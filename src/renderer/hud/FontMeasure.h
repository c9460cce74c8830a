#pragma once

#include "fakerw/RwTypes.h"
#include "renderer/hud/FontWidths.h"

// Whoever supplies a city draws its letters as wide as they like, and no file says how wide that is. Where the picture
// of a font does not follow the usual widths, its ink is measured: those widths come back, good until the next call for
// this font. Else the usual ones do.
const int16_t *MeasureFont(int font, RwTexture *picture);
