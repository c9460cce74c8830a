#include "control/paths/Curves.h"

#include "core/math/Vector2D.h"

#include <algorithm>

const float HALF_TURN = 3.1415f;    // a little short of pi: the last bit of a curve is a straight line
const float NEARLY_PARALLEL = 0.9f; // cosine

float CCurves::CalcSpeedScaleFactor(const CVector &start, const CVector &end, float startDirX, float startDirY,
                                    float endDirX, float endDirY) {
    const CVector2D startDir(startDirX, startDirY);
    const float dot = DotProduct2D(startDir, CVector2D(endDirX, endDirY));
    const float dist = CVector2D(end - start).Magnitude();
    if(dot > NEARLY_PARALLEL) // a change of lanes takes its time
        return dist + std::fabs(CrossProduct2D(start, startDir) - CrossProduct2D(end, startDir));
    return (1.0f + (1.0f - dot) * 0.25f) * dist;
}

// How far the car has left the line that it started on for the line that it ends on, from 0 to 1. It keeps to the
// longer of the two legs, and eases over during the rest of the time.
static float CalcBlend(float startLeg, float endLeg, float part) {
    const float both = startLeg + endLeg;
    if(both <= 0.0f) // the end lies beside the start
        return 0.5f - 0.5f * std::cos(part * HALF_TURN);
    if(startLeg > endLeg) {
        const float straight = (startLeg - endLeg) / both;
        if(part <= straight)
            return 0.0f;
        return endLeg > 0.0f ? 0.5f - 0.5f * std::cos(both * (part - straight) * HALF_TURN / (2.0f * endLeg)) : 1.0f;
    }
    if(part >= 2.0f * startLeg / both)
        return 1.0f;
    return 0.5f - 0.5f * std::cos(part * HALF_TURN * both / (2.0f * startLeg));
}

void CCurves::CalcCurvePoint(const CVector &start, const CVector &end, const CVector &startDir, const CVector &endDir,
                             float part, int travelTimeMs, CVector &outPos, CVector &outSpeed) {
    const CVector2D from(start), to(end), fromDir(startDir), toDir(endDir);
    const float startLeg = std::fabs(DotProduct2D(to - from, fromDir));
    const float endLeg = std::fabs(DotProduct2D(from - to, toDir));
    const float length = CalcSpeedScaleFactor(start, end, fromDir.x, fromDir.y, toDir.x, toDir.y);
    const float blend = CalcBlend(startLeg, endLeg, part);

    const CVector2D pos =
        (from + part * length * fromDir) * (1.0f - blend) + (to - (1.0f - part) * length * toDir) * blend;
    const CVector2D speed =
        (length * fromDir * (1.0f - blend) + length * toDir * blend) / (std::max(travelTimeMs, 1) * 0.001f);
    outPos = CVector(pos.x, pos.y, 0.0f);
    outSpeed = CVector(speed.x, speed.y, 0.0f);
}
