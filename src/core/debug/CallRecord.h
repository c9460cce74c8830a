#pragma once

#include "core/math/Vector.h"

#include <cstdint>

// What the game asked its effects and its sound to do. Tests and unattended runs read it; no rule of the game does.
struct CCallEntry {
    const char *name = nullptr; // class and function as in the code: "CParticle::AddParticle"
    uint32_t frame = 0;
    int32_t number = 0; // which one: the particle type, the sound, the marker type
    float value = 0.0f; // how much: a size, a volume, an intensity
    CVector position = ZERO_VECTOR;
    const void *subject = nullptr; // entity or owner; good for comparing, it may be gone
};

// Keeps the newest entries and forgets the oldest; totals per name are exact as long as nothing was forgotten.
class CCallRecord {
public:
    static const int CAPACITY = 4096;

    void Add(const char *name, int32_t number = 0, float value = 0.0f, const CVector &position = ZERO_VECTOR,
             const void *subject = nullptr);
    void Clear();

    int GetSize() const; // entries still held
    uint32_t GetTotal() const { return m_total; }
    const CCallEntry &Get(int i) const; // 0 is the newest

    int Count(const char *name) const;
    int Count(const char *name, int32_t number) const;
    const CCallEntry *FindLast(const char *name) const; // null when there is none

private:
    CCallEntry m_entries[CAPACITY];
    uint32_t m_total = 0;
};

extern CCallRecord EffectCalls; // particles, coronas, shadows, glass, markers ...
extern CCallRecord AudioCalls;
