#pragma once

#include <cstdint>

// Four numbers in one register of the processor. The usual operators work on all four at once and round each as plain
// floats do, so that a sum written alike gives the same bits.
typedef float FourFloats __attribute__((vector_size(16)));
typedef int32_t FourInts __attribute__((vector_size(16))); // of a comparison: -1 where it holds, else 0

inline FourFloats AllFour(float f) { return FourFloats{ f, f, f, f }; }
inline FourFloats Abs(FourFloats f) { return (FourFloats)((FourInts)f & 0x7FFFFFFF); }
inline FourFloats Min(FourFloats a, FourFloats b) { return a < b ? a : b; }
inline FourFloats Max(FourFloats a, FourFloats b) { return a > b ? a : b; }

// One bit for each of the four in which the comparison holds.
inline unsigned Bits(FourInts comparison) {
#ifdef __SSE__
    return __builtin_ia32_movmskps((FourFloats)comparison);
#else
    return (comparison[0] & 1) | (comparison[1] & 2) | (comparison[2] & 4) | (comparison[3] & 8);
#endif
}
