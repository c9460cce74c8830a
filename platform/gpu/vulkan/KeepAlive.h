#pragma once

#include "gpu/Object.h"
#include <atomic>
#include <vector>

namespace gpu {

// The objects that one command buffer owns until it ran.
class KeepAlive {
public:
    void add(const Object *object) {
        if(object->m_keptBy.load(std::memory_order_relaxed) == m_id)
            return;
        object->m_keptBy.store(m_id, std::memory_order_relaxed); // another command buffer may change it again: then
        m_objects.emplace_back(object);                          // the object is simply kept twice
    }
    void clear() { m_objects.clear(); }

private:
    static inline std::atomic<uint64_t> ms_lastId{ 0 };
    uint64_t m_id = ++ms_lastId;
    std::vector<Ref<const Object>> m_objects;
};

} // namespace gpu
