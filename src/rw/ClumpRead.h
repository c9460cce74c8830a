#pragma once

#include "fakerw/RwTypes.h"

// Reads a big model in two frames of the game: frames and half of the geometries first, the rest later. Lights, cameras
// and extensions of the clump and its atomics are left out. One model at a time.

// Behind the CLUMP header. After success call Read2 or Cancel.
bool RpClumpQorStreamRead1(RwStream *stream);
// Any stream over the same data; null on failure.
RpClump *RpClumpQorStreamRead2(RwStream *stream);
void RpClumpQorCancelStream();
