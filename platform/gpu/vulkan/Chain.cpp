/*
 * Wraps a Vulkan swapchain, the images that a window shows in turn. An image comes out of
 * acquire() together with the semaphore that tells when it may be written, and goes back through
 * present() or, unused, through giveBack(). In between it is drawn into directly by way of
 * texture(), or filled from another picture by copy(). Once the chain no longer suits its surface,
 * m_outdated makes acquire() refuse, and create() builds a successor from the old one. m_mutex
 * guards that flag and the lists of semaphores and spare images, as different threads may acquire
 * and present.
 */
#include "gpu/vulkan/Chain.h"
#include "gpu/vulkan/CommandBufferVk.h"
#include "gpu/vulkan/ResourcesVk.h"
#include <algorithm>

namespace gpu {

// With encoding, the SRGB formats are wanted: the device then turns linear colours into sRGB as it
// writes them. Without it, values are stored as they come.
static VkSurfaceFormatKHR chooseFormat(VkPhysicalDevice physical, VkSurfaceKHR surface, bool encoding) {
    uint32_t count = 0;
    vkGetPhysicalDeviceSurfaceFormatsKHR(physical, surface, &count, nullptr);
    std::vector<VkSurfaceFormatKHR> formats(count);
    vkGetPhysicalDeviceSurfaceFormatsKHR(physical, surface, &count, formats.data());
    const VkFormat wanted[2][2] = { { VK_FORMAT_B8G8R8A8_UNORM, VK_FORMAT_R8G8B8A8_UNORM },
                                    { VK_FORMAT_B8G8R8A8_SRGB, VK_FORMAT_R8G8B8A8_SRGB } };
    // The order of the wishes decides, not that of the surface: BGRA wins over RGBA even when it
    // is listed later.
    for(VkFormat format : wanted[encoding])
        for(const VkSurfaceFormatKHR &candidate : formats)
            if(candidate.format == format && candidate.colorSpace == VK_COLOR_SPACE_SRGB_NONLINEAR_KHR)
                return candidate;
    // Any other format will do, since copy() converts. When the surface names none, the result is
    // VK_FORMAT_UNDEFINED.
    return formats.empty() ? VkSurfaceFormatKHR{} : formats[0];
}

static VkPresentModeKHR chooseMode(VkPhysicalDevice physical, VkSurfaceKHR surface, bool displaySync) {
    if(displaySync)
        return VK_PRESENT_MODE_FIFO_KHR; // the only one that is always there
    uint32_t count = 0;
    vkGetPhysicalDeviceSurfacePresentModesKHR(physical, surface, &count, nullptr);
    std::vector<VkPresentModeKHR> modes(count);
    vkGetPhysicalDeviceSurfacePresentModesKHR(physical, surface, &count, modes.data());
    // Neither holds up the program until the display is ready: IMMEDIATE shows a picture at once
    // and may tear, MAILBOX replaces the one that waits.
    for(VkPresentModeKHR mode : { VK_PRESENT_MODE_IMMEDIATE_KHR, VK_PRESENT_MODE_MAILBOX_KHR })
        if(std::find(modes.begin(), modes.end(), mode) != modes.end())
            return mode;
    return VK_PRESENT_MODE_FIFO_KHR;
}

// Null has two meanings. With an error in outResult something failed; with VK_SUCCESS the surface
// has no area at the moment, as with a minimised window, and it can be tried again later. An old
// chain gives out no more images once its successor has been attempted.
std::shared_ptr<Chain> Chain::create(DeviceVk &device, VkSurfaceKHR surface, const Wishes &wishes, Chain *old,
                                     VkResult &outResult) {
    VkSurfaceCapabilitiesKHR capabilities;
    outResult = vkGetPhysicalDeviceSurfaceCapabilitiesKHR(device.physical, surface, &capabilities);
    if(outResult != VK_SUCCESS)
        return nullptr;
    VkExtent2D size = capabilities.currentExtent;
    // This value means that the surface takes its size from the chain. The wish then counts,
    // within the limits: 5000 x 300 becomes 4096 x 300 where 4096 is the most. In all other cases
    // the wished size is ignored.
    if(size.width == UINT32_MAX)
        size = { std::clamp(wishes.size.width, capabilities.minImageExtent.width, capabilities.maxImageExtent.width),
                 std::clamp(wishes.size.height, capabilities.minImageExtent.height,
                            capabilities.maxImageExtent.height) };
    if(!size.width || !size.height)
        return nullptr;

    std::shared_ptr<Chain> self(new Chain(device, surface, wishes));
    const VkSurfaceFormatKHR format = chooseFormat(device.physical, surface, wishes.linearColours);
    self->m_format = format.format;
    self->m_size = size;
    VkSwapchainCreateInfoKHR info = { VK_STRUCTURE_TYPE_SWAPCHAIN_CREATE_INFO_KHR };
    info.surface = surface;
    // Vulkan lets a program hold as many images as the chain has beyond the minimum, plus one.
    // With a minimum of 2 this asks for 2 + 3 - 1 = 4 images, and 4 - 2 + 1 = 3 may be out.
    info.minImageCount = capabilities.minImageCount + Layer::MAX_DRAWABLES - 1; // so many may be out at a time
    // 0 stands for no upper limit, and must not be taken as one.
    if(capabilities.maxImageCount)
        info.minImageCount = std::min(info.minImageCount, capabilities.maxImageCount);
    info.imageFormat = format.format;
    info.imageColorSpace = format.colorSpace;
    info.imageExtent = size;
    info.imageArrayLayers = 1;
    const VkImageUsageFlags alwaysThere = VK_IMAGE_USAGE_TRANSFER_DST_BIT | VK_IMAGE_USAGE_COLOR_ATTACHMENT_BIT;
    const VkImageUsageFlags toRead = VK_IMAGE_USAGE_TRANSFER_SRC_BIT | VK_IMAGE_USAGE_SAMPLED_BIT;
    // Reading is a bonus that not all surfaces offer. What was granted is kept, because
    // nameAgain() must ask for the same usage.
    self->m_usage = info.imageUsage = alwaysThere | (toRead & capabilities.supportedUsageFlags);
    info.preTransform = capabilities.currentTransform;
    info.compositeAlpha = capabilities.supportedCompositeAlpha & VK_COMPOSITE_ALPHA_OPAQUE_BIT_KHR
                              ? VK_COMPOSITE_ALPHA_OPAQUE_BIT_KHR
                              : VK_COMPOSITE_ALPHA_INHERIT_BIT_KHR;
    info.presentMode = chooseMode(device.physical, surface, wishes.displaySync);
    info.clipped = VK_TRUE;
    std::unique_lock<std::mutex> oldLock;
    // Held until this function returns, since nobody may acquire from or present to the old
    // swapchain while it is handed over. Vulkan retires it even when the new one cannot be made,
    // so it is outdated before the call. Images that are already out may still be presented.
    if(old) {
        oldLock = std::unique_lock(old->m_mutex);
        old->m_outdated = true;
        info.oldSwapchain = old->m_swapchain;
    }
    outResult = vkCreateSwapchainKHR(device.device, &info, nullptr, &self->m_swapchain);
    // Dropping the half-made chain runs its destructor, which copes: Vulkan ignores null handles
    // when destroying.
    if(outResult != VK_SUCCESS)
        return nullptr;

    uint32_t count = 0;
    vkGetSwapchainImagesKHR(device.device, self->m_swapchain, &count, nullptr);
    self->m_images.resize(count);
    vkGetSwapchainImagesKHR(device.device, self->m_swapchain, &count, self->m_images.data());
    const VkSemaphoreCreateInfo semaphore = { VK_STRUCTURE_TYPE_SEMAPHORE_CREATE_INFO };
    // The ready ones belong to images and are found by index. The free ones cannot, as Vulkan
    // wants a semaphore before it says which image comes; hence one more than there are images.
    self->m_ready.resize(count);
    self->m_free.resize(count + 1);
    for(std::vector<VkSemaphore> *list : { &self->m_ready, &self->m_free })
        for(VkSemaphore &one : *list)
            if(outResult == VK_SUCCESS)
                outResult = vkCreateSemaphore(device.device, &semaphore, nullptr, &one);
    return outResult == VK_SUCCESS ? self : nullptr;
}

Chain::~Chain() {
    // If the device was given up or does not come to rest, everything is left undestroyed: it may
    // still be in use.
    if(m_device->isAbandoned() || !m_device->submissions.waitUntilIdle())
        return;
    {
        // Nothing tells when the window is done with the last images, but then the queue is.
        const std::lock_guard lock(m_device->submissions.queueMutex());
        vkQueueWaitIdle(m_device->submissions.queue());
    }
    // The semaphore of a spare image is in neither list, as it left m_free when the image was
    // acquired.
    for(const Image &image : m_spare)
        m_free.push_back(image.available);
    for(const std::vector<VkSemaphore> *list : { &m_ready, &m_free })
        for(VkSemaphore one : *list)
            vkDestroySemaphore(m_device->device, one, nullptr);
    vkDestroySwapchainKHR(m_device->device, m_swapchain, nullptr);
}

VkResult Chain::acquire(Image &outImage) {
    const std::lock_guard lock(m_mutex);
    // Comes before the spare images, so that those of an outdated chain are not drawn into any
    // more.
    if(m_outdated)
        return VK_ERROR_OUT_OF_DATE_KHR;
    // Vulkan still counts these images as acquired, and nobody has waited for their semaphores
    // yet. Image and semaphore therefore go out again together.
    if(!m_spare.empty()) {
        outImage = m_spare.back();
        m_spare.pop_back();
        return VK_SUCCESS;
    }
    if(m_free.empty())
        return VK_NOT_READY;
    outImage.available = m_free.back();
    // A timeout of 0, because m_mutex is held: waiting here would keep out present(), which is
    // what makes images come free. Callers get VK_NOT_READY and may try again.
    const VkResult result =
        vkAcquireNextImageKHR(m_device->device, m_swapchain, 0, outImage.available, VK_NULL_HANDLE, &outImage.index);
    // Suboptimal is a success too: the image is ours and its semaphore will be signalled. Only now
    // does the semaphore leave the list; after a failure it is untouched and can serve the next
    // attempt.
    if(result == VK_SUCCESS || result == VK_SUBOPTIMAL_KHR) {
        m_free.pop_back();
        return VK_SUCCESS;
    }
    // Errors are negative. VK_NOT_READY and VK_TIMEOUT are positive and say nothing against the
    // chain.
    m_outdated = m_outdated || result < 0;
    return result == VK_TIMEOUT ? VK_NOT_READY : result;
}

// For an image that was acquired but will not be shown. Nothing may have waited for its semaphore,
// since the next user will.
void Chain::giveBack(const Image &image) {
    const std::lock_guard lock(m_mutex);
    m_spare.push_back(image);
}

// The work that signals the image's semaphore in m_ready must have been submitted before. The
// image is no longer the caller's afterwards, whatever the result.
VkResult Chain::present(const Image &image) {
    const std::lock_guard lock(m_mutex);
    m_free.push_back(image.available);
    VkPresentInfoKHR info = { VK_STRUCTURE_TYPE_PRESENT_INFO_KHR };
    info.waitSemaphoreCount = 1;
    info.pWaitSemaphores = &m_ready[image.index];
    info.swapchainCount = 1;
    info.pSwapchains = &m_swapchain;
    info.pImageIndices = &image.index;
    // Vulkan allows one thread at a time on a queue. This lock is taken inside m_mutex; code that
    // needs both has to keep to that order, or two threads can block each other.
    const std::lock_guard queueLock(m_device->submissions.queueMutex());
    const VkResult result = vkQueuePresentKHR(m_device->submissions.queue(), &info);
    // A suboptimal chain is replaced only if its size is wrong. Once set, the flag stays.
    m_outdated = m_outdated || result < 0 || (result == VK_SUBOPTIMAL_KHR && !hasSizeOfSurface());
    return result;
}

// Some windows call every picture less than the best, whatever the chain: a new one would not please them either.
bool Chain::hasSizeOfSurface() const {
    VkSurfaceCapabilitiesKHR now;
    // A surface without a size of its own fits every chain. If it cannot be asked, the answer is
    // false, and a suboptimal chain counts as outdated.
    return vkGetPhysicalDeviceSurfaceCapabilitiesKHR(m_device->physical, m_surface, &now) == VK_SUCCESS &&
           (now.currentExtent.width == UINT32_MAX ||
            (now.currentExtent.width == m_size.width && now.currentExtent.height == m_size.height));
}

// Where the processor draws, a copy waits until every pixel of all pictures is there. The driver must keep its passes
// in order, too: then the layouts of images, which others would have to change here, mean nothing.
Ref<TextureVk> Chain::texture(const Image &image, PixelFormat format, uint32_t width, uint32_t height) {
    // Drawing straight into the image works only if it is exactly what the caller asked for. In
    // other cases null sends the caller to a picture of its own, which copy() can scale and
    // convert.
    if(!m_device->keepsPassesInOrder || formatInfo(format).vk != m_format || width != m_size.width ||
       height != m_size.height)
        return nullptr;
    const VkImage readImage = nameAgain(image);
    const uint32_t usage = readImage ? USAGE_READ | USAGE_TARGET : uint32_t(USAGE_TARGET);
    // The texture gets a share in the chain, so that the image is not destroyed under it.
    return TextureVk::wrap(*m_device, m_images[image.index], readImage,
                           { .format = format, .width = width, .height = height, .usage = usage }, shared_from_this());
}

// The image under a second name, for those who read it: see TextureVk::create(). Null: nobody can.
VkImage Chain::nameAgain(const Image &image) const {
    // An image that shares the memory of a swapchain has to name that chain and agree with it in
    // format, size, usage, levels and layers.
    const VkImageSwapchainCreateInfoKHR ofChain = { VK_STRUCTURE_TYPE_IMAGE_SWAPCHAIN_CREATE_INFO_KHR, nullptr,
                                                    m_swapchain };
    VkImageCreateInfo info = { VK_STRUCTURE_TYPE_IMAGE_CREATE_INFO, &ofChain };
    info.imageType = VK_IMAGE_TYPE_2D;
    info.format = m_format;
    info.extent = { m_size.width, m_size.height, 1 };
    info.mipLevels = info.arrayLayers = 1;
    info.samples = VK_SAMPLE_COUNT_1_BIT;
    info.usage = m_usage;
    VkImage again = VK_NULL_HANDLE;
    if(!(m_usage & VK_IMAGE_USAGE_SAMPLED_BIT) || vkCreateImage(m_device->device, &info, nullptr, &again) != VK_SUCCESS)
        return VK_NULL_HANDLE;
    // The place is given by chain and index, so the memory handle below is null.
    const VkBindImageMemorySwapchainInfoKHR place = { VK_STRUCTURE_TYPE_BIND_IMAGE_MEMORY_SWAPCHAIN_INFO_KHR, nullptr,
                                                      m_swapchain, image.index };
    const VkBindImageMemoryInfo bind = { VK_STRUCTURE_TYPE_BIND_IMAGE_MEMORY_INFO, &place, again, VK_NULL_HANDLE, 0 };
    if(vkBindImageMemory2(m_device->device, 1, &bind) == VK_SUCCESS)
        return again;
    vkDestroyImage(m_device->device, again, nullptr);
    return VK_NULL_HANDLE;
}

void Chain::copy(VkCommandBuffer commands, const Image &image, const TextureVk &picture) const {
    const VkImageLayout reading = VK_IMAGE_LAYOUT_TRANSFER_SRC_OPTIMAL, writing = VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL;
    // The second change is made from the picture as a pattern and then pointed at the chain's
    // image. UNDEFINED drops the old content of the image, which is fine as every pixel is
    // overwritten.
    VkImageMemoryBarrier2 changes[2] = { layoutChange(picture, picture.home, reading),
                                         layoutChange(picture, VK_IMAGE_LAYOUT_UNDEFINED, writing) };
    changes[1].image = m_images[image.index];
    barrier(commands, changes, 2);

    const VkImageSubresourceLayers layers = { VK_IMAGE_ASPECT_COLOR_BIT, 0, 0, 1 };
    const bool isSame = formatInfo(picture.format()).vk == m_format && picture.width() == m_size.width &&
                        picture.height() == m_size.height;
    // Equal format and size allow a plain copy. A blit scales and converts, for instance while a
    // window is being resized and the picture still has the former size.
    if(isSame) {
        const VkImageCopy copy = { layers, {}, layers, {}, { m_size.width, m_size.height, 1 } };
        vkCmdCopyImage(commands, picture.image, reading, changes[1].image, writing, 1, &copy);
    } else {
        VkImageBlit blit = {};
        blit.srcSubresource = blit.dstSubresource = layers;
        blit.srcOffsets[1] = { int32_t(picture.width()), int32_t(picture.height()), 1 };
        blit.dstOffsets[1] = { int32_t(m_size.width), int32_t(m_size.height), 1 };
        vkCmdBlitImage(commands, picture.image, reading, changes[1].image, writing, 1, &blit, VK_FILTER_LINEAR);
    }

    // The same two barriers, now the other way. The picture returns to its home layout for its
    // next user, and the image gets the layout without which it may not be presented.
    changes[0].oldLayout = reading;
    changes[0].newLayout = picture.home;
    changes[1].oldLayout = writing;
    changes[1].newLayout = VK_IMAGE_LAYOUT_PRESENT_SRC_KHR;
    barrier(commands, changes, 2);
}

} // namespace gpu
