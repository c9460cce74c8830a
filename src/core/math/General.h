// core/math: vectors, matrices, angles, colours, chance.
#pragma once

#include "core/math/Random.h"

constexpr float PI = 3.1415927f;
constexpr float TWOPI = 6.2831855f;
constexpr float HALFPI = 1.5707964f;
constexpr float DegToRad(float degrees) { return degrees * PI / 180.0f; }
constexpr float RadToDeg(float radians) { return radians * 180.0f / PI; }

class CGeneral {
public:
    // Angle of (x, y) from the x axis towards the y axis, at least 0 and below 2 pi; 0 for the zero vector.
    static float GetATanOfXY(float x, float y);

    // The wander direction, 0 to 7, of a ped that walks along (x, y).
    static int GetNodeHeadingFromVector(float x, float y);
    static int8_t GetRandomNodeHeading() { return static_cast<int8_t>(myrand() & 7); }

    // The same angle, at least -pi and below pi.
    static float LimitRadianAngle(float angle);

    // One step of a value, at least 0, to its goal and never past it. Gives whether it is there.
    static bool StepTowards(float &value, float goal, float step);

    // One draw from myrand(), of which 16 bits count: at least low and below high.
    static float GetRandomNumberInRange(float low, float high) {
        return low + (high - low) * (static_cast<float>(myrand() & 0xFFFF) / 65536.0f);
    }
    static float Draw() { return GetRandomNumberInRange(0.0f, 1.0f); }
    static int GetRandomNumberInRange(int low, int high) {
        return low + static_cast<int>((myrand() & 0xFFFF) * (static_cast<int64_t>(high) - low) / 65536);
    }
};
