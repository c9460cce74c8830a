#pragma once

#include "entities/Entity.h"

#include <cstddef>

// A piece of the map that never moves.
class CBuilding : public CEntity {
public:
    CBuilding() {
        m_entityType = ENTITY_TYPE_BUILDING;
        bRespondsToCollision = true;
    }

    // From the building pool; null when it is full.
    static void *operator new(size_t size) noexcept;
    static void operator delete(void *building, size_t size);

    virtual bool GetIsATreadable() { return false; }

    void ReplaceWithNewModel(int newModel); // one that is not defined changes nothing
};

// A building whose model carries path nodes.
class CTreadable : public CBuilding {
public:
    // From the treadable pool, which has one slot; null when it is taken.
    static void *operator new(size_t size) noexcept;
    static void operator delete(void *treadable, size_t size);

    bool GetIsATreadable() override { return true; }
};

bool IsBuildingPointerValid(CBuilding *building);
