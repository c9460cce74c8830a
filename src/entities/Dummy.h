#pragma once

#include "core/pools/EntryInfoList.h"
#include "entities/Entity.h"

// Stands in the place of an object while nobody is near: it is drawn, but nothing touches it.
class CDummy : public CEntity {
public:
    CEntryInfoList m_entryInfoList; // the sector lists it is in

    CDummy() { m_entityType = ENTITY_TYPE_DUMMY; }

    // From the dummy pool; null when it is full.
    static void *operator new(size_t size) noexcept;
    static void operator delete(void *dummy, size_t size);

    void Add() override;
    void Remove() override;
};

bool IsDummyPointerValid(CDummy *dummy);
