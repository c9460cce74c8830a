#pragma once

#include "core/debug/Debug.h"

#include <new>

// Room for a fixed number of things that are handed out in order and go all at once.
template <class T, int SIZE>
class CStore {
public:
    // As good as new, also where an earlier game left something. Null, after a report, when all are in use.
    T *Alloc() {
        if(m_count == SIZE) {
            kx7_debug("Size of this thing:%d needs increasing\n", SIZE);
            kx7_assert("0", "src/core/Store.h", __LINE__, "Alloc");
            return nullptr;
        }
        T *item = &m_items[m_count++];
        item->~T();
        return new(item) T();
    }
    void Clear() { m_count = 0; }

    int GetCount() const { return m_count; }
    static constexpr int GetRoom() { return SIZE; }
    T *begin() { return m_items; }
    T *end() { return m_items + m_count; }

    // The index of an item of this store, -1 for any other pointer.
    int GetIndex(const T *item) const {
        return item >= m_items && item < m_items + SIZE ? static_cast<int>(item - m_items) : -1;
    }
    T *GetItem(int index) { return index >= 0 && index < SIZE ? &m_items[index] : nullptr; }

private:
    int m_count = 0;
    T m_items[SIZE];
};
