#pragma once

#include "core/Vector.h"

#include <cstdint>

enum eSkidmarkType {
    SKIDMARK_NORMAL = 0,
    SKIDMARK_MUDDY = 1,
    SKIDMARK_SANDY = 2,
};

class CSkidmarks {
public:
    static void Clear();
    static void Update();

    // The strip of this id grows while the call comes every frame. bloody: the wheel's own mark, read and cleared here.
    static void RegisterOne(uint64_t id, const CVector &pos, float forwardX, float forwardY, eSkidmarkType type,
                            bool *bloody);
};
