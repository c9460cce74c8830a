#include "core/math/General.h"

#include <algorithm>
#include <cmath>

float CGeneral::GetATanOfXY(float x, float y) {
    if(x == 0.0f && y == 0.0f)
        return 0.0f;

    // The smaller part over the larger one keeps the quotient small and exact; the quadrant follows from the signs.
    const float width = std::fabs(x), height = std::fabs(y);
    float angle = width >= height ? std::atan(height / width) : HALFPI - std::atan(width / height);
    if(x < 0.0f)
        angle = PI - angle;
    if(y < 0.0f)
        angle = TWOPI - angle;
    return angle == TWOPI ? 0.0f : angle;
}

int CGeneral::GetNodeHeadingFromVector(float x, float y) {
    const float across = -x;
    const float along = y == 0.0f ? 1.0e-4f : -y;
    const float slope = std::atan(across / along);
    float heading = -slope;
    if(along > 0.0f)
        heading = across > 0.0f ? PI - slope : -(slope + PI);
    if(heading < 0.0f)
        heading += TWOPI;

    // Half a step further, so that each direction lies in the middle of its eighth.
    float turned = 6.6758847f - heading;
    if(turned >= TWOPI)
        turned -= TWOPI;
    return std::clamp(static_cast<int>(turned / 0.7853982f), 0, 7);
}

float CGeneral::LimitRadianAngle(float angle) {
    if(angle >= -PI && angle < PI)
        return angle;
    angle -= TWOPI * std::floor((angle + PI) / TWOPI);
    return angle < PI ? angle : -PI;
}

bool CGeneral::StepTowards(float &value, float goal, float step) {
    value = value < goal ? std::min(value + step, goal) : std::max(value - step, goal);
    return value == goal;
}
