#pragma once

#include "gpu/Layer.h"
#include <vector>
#include <vulkan/vulkan.h>

namespace gpu {

// What a command buffer does for the pictures that it presents, in this order.
class DrawableVk : public Drawable {
public:
    virtual void recordEnd(VkCommandBuffer) {}                 // the last commands
    virtual VkSemaphore available() { return VK_NULL_HANDLE; } // to wait for before the first ones
    virtual VkSemaphore ready() { return VK_NULL_HANDLE; }     // to signal after the last ones
    virtual void show(double minimumDuration) = 0;             // they ran; must not wait

    void presented(double time); // tells the handlers

private:
    friend class Drawable;
    std::vector<std::function<void(double)>> m_handlers;
};

} // namespace gpu
