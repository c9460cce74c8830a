#pragma once

#include "gpu/Object.h"
#include "gpu/Types.h"
#include "gpu/vulkan/DeviceVk.h"
#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

namespace gpu {

class TextureVk;

// The images of a window. Replaced when the window changes; what is under way keeps the old ones.
class Chain : public std::enable_shared_from_this<Chain> {
public:
    struct Wishes {
        VkExtent2D size; // where the window leaves the choice
        bool displaySync;
        bool linearColours; // the pictures hold light, not the numbers that screens take
        bool operator==(const Wishes &other) const {
            return size.width == other.size.width && size.height == other.size.height &&
                   displaySync == other.displaySync && linearColours == other.linearColours;
        }
    };
    // Null when the window has no size now or its surface is lost; the result then says which.
    static std::shared_ptr<Chain> create(DeviceVk &device, VkSurfaceKHR surface, const Wishes &wishes, Chain *old,
                                         VkResult &outResult);
    ~Chain();

    const Wishes wishes;

    struct Image {
        uint32_t index = 0;
        VkSemaphore available = VK_NULL_HANDLE; // signalled once the window no longer shows it
    };
    VkResult acquire(Image &outImage);    // VK_NOT_READY when none is free; does not wait
    void giveBack(const Image &image);    // never presented
    VkResult present(const Image &image); // once it is drawn

    // To draw into. Null where the window has another format or size, and where a copy is cheap.
    Ref<TextureVk> texture(const Image &image, PixelFormat format, uint32_t width, uint32_t height);
    // Copies the whole picture, made to fit.
    void copy(VkCommandBuffer commands, const Image &image, const TextureVk &picture) const;
    VkSemaphore ready(const Image &image) const { return m_ready[image.index]; } // to signal once drawn

    bool isOutdated() const { return m_outdated; }

private:
    Chain(DeviceVk &device, VkSurfaceKHR surface, const Wishes &wishes)
        : wishes(wishes), m_device(&device), m_surface(surface) {}
    bool hasSizeOfSurface() const;
    VkImage nameAgain(const Image &image) const;

    Ref<DeviceVk> m_device;
    VkSurfaceKHR m_surface;
    VkSwapchainKHR m_swapchain = VK_NULL_HANDLE;
    VkFormat m_format = VK_FORMAT_UNDEFINED;
    VkExtent2D m_size = {};
    VkImageUsageFlags m_usage = 0;
    std::vector<VkImage> m_images;
    std::vector<VkSemaphore> m_ready; // of each image
    std::atomic<bool> m_outdated{ false };

    std::mutex m_mutex;              // Vulkan wants one user of a swapchain at a time
    std::vector<Image> m_spare;      // taken from the window but never shown: the next ones to go out
    std::vector<VkSemaphore> m_free; // semaphores for acquire()
};

} // namespace gpu
