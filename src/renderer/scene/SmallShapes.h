#pragma once

#include "core/math/Matrix.h"
#include "core/math/Rgba.h"

#include <cstdint>

// Solid things of a few triangles, too small and too many for models of their own: birds, fish, a ball. They go into
// the shared render buffer; colours are taken as given, lit by whoever asks.

// A cut through a round body: where it lies along it, and half its width and height there.
struct BodyRing {
    float along, width, height;
    float lift = 0.0f; // of its middle
};
void StoreBody(const CMatrix &place, const BodyRing *rings, int numRings, const CRGBA &top, const CRGBA &bottom);

void StoreTriangle(const CVector &a, const CVector &b, const CVector &c, const CRGBA &colour);

CRGBA Mix(const CRGBA &a, const CRGBA &b, float share); // of b
CRGBA Fade(CRGBA colour, float strength);               // 0 to 1
