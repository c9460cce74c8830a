#pragma once

#include "core/debug/Debug.h"

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <new>

// A fixed number of slots for things of one kind, made once and never moved or grown. T may be incomplete where a pool
// is only named or searched; a slot has room for the largest class that is kept in it, which the creator knows.
//
// A handle names a thing across frames, saves and scripts: slot number and reuse count. It finds nothing once the
// thing is gone, even if the slot was taken again. -1 names nothing.
//
// Classes allocate themselves from their pool:
//     static void *operator new(size_t size) noexcept { return CPools::ms_pPedPool->New(size); }
//     static void operator delete(void *ped, size_t) { CPools::ms_pPedPool->Delete(ped); }
// `noexcept` is needed: only then does `new CPed` give null when the pool is full, and not run the constructor on null.
template <class T>
class CPool {
public:
    CPool(int size, size_t slotSize)
        : m_entries(new(ALIGNMENT) uint8_t[size * slotSize]()), m_flags(new uint8_t[size]), m_size(size),
          m_slotSize(static_cast<uint32_t>(slotSize)) {
        memset(m_flags, FREE, size);
    }
    ~CPool() {
        operator delete[](m_entries, ALIGNMENT);
        delete[] m_flags;
    }
    CPool(const CPool &) = delete;
    CPool &operator=(const CPool &) = delete;

    // Raw memory for a new thing of `bytes` bytes, or null when every slot is in use. The search goes on from the slot
    // that was taken last, so that a slot which just became free rests for as long as possible.
    void *New(size_t bytes) {
        if(!KX7_CHECK(bytes <= m_slotSize))
            return nullptr;
        int index = FindFree(m_allocPtr + 1);
        if(index == m_size)
            index = FindFree(0);
        if(index == m_size) {
            m_numRefused++;
            return nullptr;
        }
        m_allocPtr = index;
        m_flags[index] = (m_flags[index] + 1) & COUNTER;
        m_numUsed++;
        return Slot(index);
    }

    // The slot that a saved handle names, or null when the handle is none of this pool or the slot is in use.
    void *New(size_t bytes, int handle) {
        const int index = handle >> 8;
        if(!KX7_CHECK(bytes <= m_slotSize) || index < 0 || index >= m_size || (handle & FREE) || !GetIsFree(index))
            return nullptr;
        m_flags[index] = handle & COUNTER;
        m_numUsed++;
        return Slot(index);
    }

    void Delete(void *entry) {
        const int index = GetJustIndex(entry);
        if(index < 0)
            return;
        m_flags[index] |= FREE;
        m_numUsed--;
        if(index < m_allocPtr)
            m_allocPtr = index;
    }

    int GetSize() const { return m_size; }
    uint32_t GetSlotSize() const { return m_slotSize; } // bytes
    bool GetIsFree(int index) const { return m_flags[index] & FREE; }
    int GetNoOfUsedSpaces() const { return m_numUsed; }
    int GetNoOfFreeSpaces() const { return m_size - GetNoOfUsedSpaces(); }
    int GetNoOfRefusals() const { return m_numRefused; } // how often somebody had to go without

    // What is in a slot; null when the slot is free.
    T *GetSlot(int index) const { return GetIsFree(index) ? nullptr : reinterpret_cast<T *>(Slot(index)); }

    // Everything in use, from the first slot to the last:
    //     for(CPed *ped : *CPools::ms_pPedPool)
    // or from the last to the first:
    //     for(CPed *ped : CPools::ms_pPedPool->Backwards())
    // Anything may be deleted meanwhile. What is made meanwhile is met too if its slot is still ahead.
    template <int STEP>
    class Walk {
    public:
        Walk(const CPool &pool, int index) : m_pool(pool), m_index(index) { SkipFree(); }

        T *operator*() const { return reinterpret_cast<T *>(m_pool.Slot(m_index)); }
        Walk &operator++() {
            m_index += STEP;
            SkipFree();
            return *this;
        }
        bool operator==(const Walk &other) const { return m_index == other.m_index; }

    private:
        void SkipFree() {
            while(m_index >= 0 && m_index < m_pool.m_size && m_pool.GetIsFree(m_index))
                m_index += STEP;
        }

        const CPool &m_pool;
        int m_index;
    };
    struct WalkBackwards {
        const CPool &pool;

        Walk<-1> begin() const { return { pool, pool.m_size - 1 }; }
        Walk<-1> end() const { return { pool, -1 }; }
    };
    Walk<1> begin() const { return { *this, 0 }; }
    Walk<1> end() const { return { *this, m_size }; }
    WalkBackwards Backwards() const { return { *this }; }

    int GetHandle(const T *entry) const {
        const int index = GetJustIndex(entry);
        return index < 0 ? -1 : index << 8 | m_flags[index];
    }
    // For whoever takes a certain free slot: the handle that makes the new thing a stranger to all who knew the old
    // one.
    int GetNextHandle(int index) const { return index << 8 | ((m_flags[index] + 1) & COUNTER); }
    T *GetAt(int handle) const {
        const int index = handle >> 8;
        const bool isCurrent = index >= 0 && index < m_size && m_flags[index] == (handle & 0xFF);
        return isCurrent ? GetSlot(index) : nullptr;
    }

    // Slot number of something in use; reports and answers -1 for any other pointer.
    int GetJustIndex(const void *entry) const {
        const size_t offset = static_cast<const uint8_t *>(entry) - m_entries; // huge for a pointer below the pool
        const bool isInside = offset < static_cast<size_t>(m_size) * m_slotSize;
        const int index = isInside ? static_cast<uint32_t>(offset) / m_slotSize : -1;
        if(!kx7_check(isInside && Slot(index) == entry, "(U*)entry == (U*)&m_entries[index]", __FILE__, __LINE__,
                      __func__))
            return -1;
        return KX7_CHECK(!GetIsFree(index)) ? index : -1;
    }
    // Whether a pointer of unknown age names something that is in use now.
    bool IsInUse(const void *entry) const {
        const size_t offset = static_cast<const uint8_t *>(entry) - m_entries;
        return offset < static_cast<size_t>(m_size) * m_slotSize && offset % m_slotSize == 0 &&
               !GetIsFree(static_cast<int>(offset / m_slotSize));
    }

    // The instant replay puts the whole pool aside as bytes, plays with an empty one and takes the bytes back.
    // CopyBack() frees both blocks and clears the pointers.
    void CopyAside(uint8_t *&flags, uint8_t *&bodies) const {
        flags = new uint8_t[m_size];
        bodies = new uint8_t[GetBytes()];
        memcpy(flags, m_flags, m_size);
        memcpy(bodies, m_entries, GetBytes());
        kx7_debug("[DBG]: Stored:%d (/%d)\n", GetNoOfUsedSpaces(), m_size);
    }
    void CopyBack(uint8_t *&flags, uint8_t *&bodies) {
        memcpy(m_flags, flags, m_size);
        memcpy(m_entries, bodies, GetBytes());
        m_numUsed = 0;
        for(int i = 0; i < m_size; i++)
            m_numUsed += !GetIsFree(i);
        kx7_debug("[DBG]: Size copied:%d (%d)\n", static_cast<int>(GetBytes()), m_size);
        m_allocPtr = 0;
        delete[] flags;
        delete[] bodies;
        flags = bodies = nullptr;
        kx7_debug("[DBG]: CopyBack:%d (/%d)\n", GetNoOfUsedSpaces(), m_size);
    }

private:
    static constexpr std::align_val_t ALIGNMENT{ 16 };
    static constexpr uint8_t FREE = 0x80;
    static constexpr uint8_t COUNTER = 0x7F; // how often the slot was taken, up to 127 and from 0 again

    // The first free slot from there on, or the size of the pool. Long runs of used ones are common: eight at a time.
    int FindFree(int index) const {
        const uint64_t anyFree = 0x8080808080808080;
        for(uint64_t eight; index + 8 <= m_size; index += 8) {
            memcpy(&eight, m_flags + index, 8);
            if(eight & anyFree)
                break;
        }
        while(index < m_size && !GetIsFree(index))
            index++;
        return index;
    }

    uint8_t *Slot(int index) const { return m_entries + static_cast<size_t>(index) * m_slotSize; }
    size_t GetBytes() const { return static_cast<size_t>(m_size) * m_slotSize; }

    uint8_t *m_entries;
    uint8_t *m_flags; // one for each slot: FREE and the counter
    int32_t m_size;
    int32_t m_allocPtr = -1; // slot that was taken last, or the lowest that became free below it
    int32_t m_numUsed = 0;
    uint32_t m_slotSize;
    int m_numRefused = 0;
};
