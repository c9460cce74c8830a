#pragma once

class CVector;

// The way of a car on rails from its lane on one stretch of road to its lane on the next. Seen from above: heights are
// not read, and those of the results are 0. Directions are of unit length.
class CCurves {
public:
    // The length of the way, m.
    static float CalcSpeedScaleFactor(const CVector &start, const CVector &end, float startDirX, float startDirY,
                                      float endDirX, float endDirY);

    // Where the car is after a part of its travel time, from 0 to 1, and how fast (m/s).
    static void CalcCurvePoint(const CVector &start, const CVector &end, const CVector &startDir, const CVector &endDir,
                               float part, int travelTimeMs, CVector &outPos, CVector &outSpeed);
};
