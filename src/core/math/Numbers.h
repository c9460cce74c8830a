#pragma once

#include <cstdint>
#include <limits>

// Conversions and divisions that C++ leaves undefined at their edges, made the same on every machine.

// Cuts towards zero. Too large or too small a number gives the largest or smallest int, not-a-number gives 0.
// Every place that turns a float of the game, of a file or of a script into a whole number goes through here.
constexpr int32_t truncToInt(double value) {
    if(value >= 2147483648.0)
        return std::numeric_limits<int32_t>::max();
    if(value > -2147483649.0)
        return static_cast<int32_t>(value);
    return value != value ? 0 : std::numeric_limits<int32_t>::min();
}
constexpr int32_t truncToInt(float value) {
    if(value > -2147483648.0f && value < 2147483648.0f)
        return static_cast<int32_t>(value);
    if(value != value)
        return 0;
    return value > 0.0f ? std::numeric_limits<int32_t>::max() : std::numeric_limits<int32_t>::min();
}

// Whole-number arithmetic of the mission scripts: it wraps, and dividing by zero gives 0.
constexpr int32_t scriptAdd(int32_t a, int32_t b) {
    return static_cast<int32_t>(static_cast<uint32_t>(a) + static_cast<uint32_t>(b));
}
constexpr int32_t scriptSub(int32_t a, int32_t b) {
    return static_cast<int32_t>(static_cast<uint32_t>(a) - static_cast<uint32_t>(b));
}
constexpr int32_t scriptMul(int32_t a, int32_t b) {
    return static_cast<int32_t>(static_cast<uint32_t>(a) * static_cast<uint32_t>(b));
}
constexpr int32_t scriptDiv(int32_t a, int32_t b) {
    if(b == 0)
        return 0;
    return b == -1 ? scriptSub(0, a) : a / b; // the smallest int divided by -1 stops the program otherwise
}
