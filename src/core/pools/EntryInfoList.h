#pragma once

#include <cstddef>

class CPtrList;
class CPtrNode;
class CSector;

// One membership of an entity in a list of a sector.
class CEntryInfoNode {
public:
    CPtrList *list;
    CPtrNode *listnode; // the entity's node in that list
    CSector *sector;
    CEntryInfoNode *prev;
    CEntryInfoNode *next;

    // From the pool of entry nodes. Null, after a report, when it is full.
    static void *operator new(size_t size) noexcept;
    static void operator delete(void *node, size_t size);
};

// All sector lists that an entity is in, so that it can leave them without a search. One pointer, part of the entity
// and copied with it as bytes.
class CEntryInfoList {
public:
    CEntryInfoNode *first = nullptr;

    CEntryInfoList() = default;
    ~CEntryInfoList() { LeaveAll(); }
    CEntryInfoList(const CEntryInfoList &) = delete;
    CEntryInfoList &operator=(const CEntryInfoList &) = delete;

    bool IsEmpty() const { return !first; }

    // Puts the item into the list and remembers it here. When one of the two pools is full the item is in neither.
    bool Enter(CPtrList &list, CSector *sector, void *item);
    // The same membership in another list: nothing is allocated, so an entity that moves cannot fail here.
    void Move(CEntryInfoNode *entry, CPtrList &list, CSector *sector);
    // Takes the item out of the list of one membership, or of all.
    void Leave(CEntryInfoNode *entry);
    void LeaveAll();
};
