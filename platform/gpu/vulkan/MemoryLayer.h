#pragma once

#include "gpu/vulkan/DeviceVk.h"
#include "gpu/vulkan/LayerVk.h"
#include <condition_variable>
#include <memory>
#include <mutex>

namespace gpu {

// Stands in where there is no display: each picture counts as shown once it is drawn.
class MemoryLayer final : public LayerVk {
public:
    explicit MemoryLayer(DeviceVk &device) : m_device(&device), m_slots(std::make_shared<Slots>()) {}
    Ref<Drawable> nextDrawable() override;

private:
    friend class MemoryDrawable;

    // Outlives the layer while a drawable is under way.
    struct Slots {
        std::mutex mutex;
        std::condition_variable freed;
        uint32_t numTaken = 0;
        std::vector<Ref<Texture>> textures; // free ones
    };

    Ref<DeviceVk> m_device;
    std::shared_ptr<Slots> m_slots;
};

} // namespace gpu
