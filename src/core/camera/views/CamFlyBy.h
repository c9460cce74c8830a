#pragma once

class CVector;

// Curves of a cutscene: CamFlyBy.cpp tells how they lie in memory.
//
// The value of a curve at a time in ms. The index names the key at the end of the current stretch; it moves on over
// stretches that are too short to show. Places include the offset of the cutscene.
void FindSplinePathPositionFloat(float *out, const float *curve, unsigned timeMs, unsigned &keyIndex);
void FindSplinePathPositionVector(CVector *out, const float *curve, unsigned timeMs, unsigned &keyIndex);
