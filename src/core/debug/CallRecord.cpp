#include "core/debug/CallRecord.h"

#include "core/debug/Debug.h"
#include "core/game/Timer.h"

#include <algorithm>
#include <cstring>

CCallRecord EffectCalls;
CCallRecord AudioCalls;

void CCallRecord::Add(const char *name, int32_t number, float value, const CVector &position, const void *subject) {
    m_entries[m_total % CAPACITY] = { name, CTimer::GetFrameNumber(), number, value, position, subject };
    m_total++;
}

void CCallRecord::Clear() { m_total = 0; }

int CCallRecord::GetSize() const { return static_cast<int>(std::min<uint32_t>(m_total, CAPACITY)); }

const CCallEntry &CCallRecord::Get(int i) const {
    static const CCallEntry none;
    return KX7_CHECK(i >= 0 && i < GetSize()) ? m_entries[(m_total - 1 - i) % CAPACITY] : none;
}

int CCallRecord::Count(const char *name) const {
    int count = 0;
    for(int i = 0; i < GetSize(); i++)
        count += strcmp(Get(i).name, name) == 0;
    return count;
}

int CCallRecord::Count(const char *name, int32_t number) const {
    int count = 0;
    for(int i = 0; i < GetSize(); i++)
        count += Get(i).number == number && strcmp(Get(i).name, name) == 0;
    return count;
}

const CCallEntry *CCallRecord::FindLast(const char *name) const {
    for(int i = 0; i < GetSize(); i++)
        if(strcmp(Get(i).name, name) == 0)
            return &Get(i);
    return nullptr;
}
