#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <utility>

namespace gpu {

// Counts its owners and goes with the last of them. A command buffer owns everything that was encoded into it until
// it ran, so a caller may drop its own reference right after the last draw. Owners may live on any thread.
class Object {
public:
    Object(const Object &) = delete;
    Object &operator=(const Object &) = delete;

    void retain() const { m_owners.fetch_add(1, std::memory_order_relaxed); }
    void release() const {
        if(m_owners.fetch_sub(1, std::memory_order_acq_rel) == 1)
            delete this;
    }

protected:
    Object() = default;
    virtual ~Object() = default;
    bool hasOtherOwners() const { return m_owners.load(std::memory_order_acquire) > 1; }
    bool wasEverUsed() const { return m_keptBy.load(std::memory_order_relaxed) != 0; } // by a command buffer

private:
    friend class KeepAlive;

    mutable std::atomic<int> m_owners{ 1 };
    mutable std::atomic<uint64_t> m_keptBy{ 0 }; // the last command buffer that became an owner
};

// One owner of an object: as large as a pointer, null when empty, and all zero bytes are the empty one.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    explicit Ref(T *object) : m_object(object) { // one more owner
        if(object)
            object->retain();
    }
    Ref(const Ref &other) : Ref(other.m_object) {}
    template <class U>
    Ref(const Ref<U> &other) : Ref(static_cast<T *>(other.get())) {} // of a base class
    Ref(Ref &&other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    Ref &operator=(Ref other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }
    ~Ref() {
        if(m_object)
            m_object->release();
    }

    static Ref adopt(T *object) { // takes over the owner that a new object starts with
        Ref ref;
        ref.m_object = object;
        return ref;
    }

    T *get() const { return m_object; }
    T *operator->() const { return m_object; }
    T &operator*() const { return *m_object; }
    explicit operator bool() const { return m_object != nullptr; }
    bool operator==(const Ref &) const = default;

private:
    T *m_object = nullptr;
};

} // namespace gpu
