#pragma once

#include "core/math/Vector.h"

#include <cstdint>

enum eSkidmarkType {
    SKIDMARK_NORMAL = 0,
    SKIDMARK_MUDDY = 1,
    SKIDMARK_SANDY = 2,
};

// What wheels leave on the ground. Each strip stays for half a minute; the oldest makes room for a new one.
class CSkidmarks {
public:
    static constexpr int MAX_STRIPS = 64;
    static constexpr int MAX_POINTS = 16;

    static void Clear();
    static void Update();
    static void Render();

    // The strip of this id grows while the call comes every frame. bloody: the wheel's own mark. It
    // colours one strip, and is cleared at its end.
    static void RegisterOne(uint64_t id, const CVector &pos, float forwardX, float forwardY, eSkidmarkType type,
                            bool *bloody);
};
