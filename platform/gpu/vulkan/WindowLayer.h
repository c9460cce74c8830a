#pragma once

#include "gpu/vulkan/Chain.h"
#include "gpu/vulkan/DeviceVk.h"
#include "gpu/vulkan/LayerVk.h"
#include <memory>

namespace platform {
class WindowSdl;
}

namespace gpu {

class Presenter;

// Shows pictures in a window. Each is drawn into a texture of its own, of the format and size that the caller wants,
// and copied into the window's next image at the end of its command buffer: so it does not matter what formats the
// window has, or whether its size has changed in the meantime. Only where the processor draws and the window's image is
// as wanted, the picture is drawn into it.
class WindowLayer final : public LayerVk {
public:
    WindowLayer(DeviceVk &device, platform::WindowSdl &window);
    ~WindowLayer() override;

    Ref<Drawable> nextDrawable() override;

private:
    bool ensureChain();

    Ref<DeviceVk> m_device;
    platform::WindowSdl &m_window;
    VkSurfaceKHR m_surface = VK_NULL_HANDLE;
    std::shared_ptr<Chain> m_chain;
    std::shared_ptr<Presenter> m_presenter;
};

} // namespace gpu
