#pragma once

#include "collision/ColPrimitives.h"
#include "core/math/FourFloats.h"

#include <cmath>

// Four boxes that a line is held against at once. Those that are not filled meet no line.
struct CFourBoxes {
    FourFloats sides[3][2]; // of each axis the low and the high one

    CFourBoxes() {
        for(auto &axis : sides) {
            axis[0] = AllFour(1.0e30f);
            axis[1] = AllFour(-1.0e30f);
        }
    }
    void Set(int i, const CBox &box) {
        for(int axis = 0; axis < 3; axis++) {
            sides[axis][0][i] = (&box.min.x)[axis];
            sides[axis][1][i] = (&box.max.x)[axis];
        }
    }
};

// A line made ready for that. Boxes must be a little too large: the margin is what rounding may cost.
class CLineForBoxes {
public:
    explicit CLineForBoxes(const CColLine &line) {
        const CVector way = line.p1 - line.p0;
        FourFloats inverse = { way.x, way.y, way.z, 1.0f };
        const FourFloats shortest = AllFour(1.0e-30f); // stands for none at all: its inverse is still a number
        inverse = 1.0f / (Abs(inverse) > shortest ? inverse : shortest);
        // A line whose ends are no numbers would meet all boxes, even those that stand for none: it starts past them
        // all.
        const bool isLine = std::isfinite(way.x + way.y + way.z);
        for(int axis = 0; axis < 3; axis++) {
            m_from[axis] = AllFour(isLine ? (&line.p0.x)[axis] : INFINITY);
            m_inverse[axis] = AllFour(isLine ? inverse[axis] : 1.0f);
            m_entrance[axis] = isLine && inverse[axis] < 0.0f;
        }
    }

    // One bit for each box that the line touches in its part up to `until`, 1 being its end. outEnter: where it does.
    unsigned Meet(const CFourBoxes &boxes, float until, FourFloats &outEnter) const {
        const auto cross = [&](int axis, int side) {
            return (boxes.sides[axis][side] - m_from[axis]) * m_inverse[axis];
        };
        outEnter =
            Max(Max(cross(0, m_entrance[0]), cross(1, m_entrance[1])), Max(cross(2, m_entrance[2]), AllFour(0.0f)));
        const FourFloats leave = Min(Min(cross(0, 1 - m_entrance[0]), cross(1, 1 - m_entrance[1])),
                                     Min(cross(2, 1 - m_entrance[2]), AllFour(until)));
        return Bits(outEnter <= leave);
    }

private:
    FourFloats m_from[3], m_inverse[3];
    int m_entrance[3]; // the side of each axis by which the line comes in
};
