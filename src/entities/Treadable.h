#pragma once

#include "entities/Building.h"

// A building whose model carries path nodes.
class CTreadable : public CBuilding {
public:
    // From the treadable pool, which has one slot; null when it is taken.
    static void *operator new(size_t size) noexcept;
    static void operator delete(void *treadable, size_t size);

    bool GetIsATreadable() override { return true; }
};
