/*
 * Asks Vulkan what each device can do, then picks the one to use. listDevices() writes the answers
 * down, and chooseDevice() works from that list alone: whatIsWrong() tells whether a device will
 * do, rank() which of two is better. The choice points into the list it was given, so the list
 * must outlive it and stay unchanged.
 */
#include "gpu/vulkan/ChooseDevice.h"
#include "gpu/vulkan/Vk.h"
#include <SDL.h>
#include <SDL_vulkan.h>
#include <memory>

namespace gpu {

// A window that is never shown, to ask devices about.
class HiddenWindow {
public:
    explicit HiddenWindow(VkInstance instance)
        : m_instance(instance), m_window(SDL_CreateWindow("", 0, 0, 16, 16, SDL_WINDOW_HIDDEN | SDL_WINDOW_VULKAN)) {
        // Without a window or a surface, canShow() answers no for each family, and no device will
        // do although there is a screen.
        if(!m_window || !SDL_Vulkan_CreateSurface(m_window, instance, &m_surface))
            m_surface = VK_NULL_HANDLE;
    }
    ~HiddenWindow() {
        if(m_surface)
            vkDestroySurfaceKHR(m_instance, m_surface, nullptr);
        if(m_window)
            SDL_DestroyWindow(m_window);
    }
    bool canShow(VkPhysicalDevice physical, uint32_t family) const {
        VkBool32 can = VK_FALSE;
        return m_surface && vkGetPhysicalDeviceSurfaceSupportKHR(physical, family, m_surface, &can) == VK_SUCCESS &&
               can;
    }

private:
    VkInstance m_instance;
    SDL_Window *m_window;
    VkSurfaceKHR m_surface = VK_NULL_HANDLE;
};

std::vector<DeviceCandidate> listDevices(VkInstance instance, bool hasScreen) {
    // Needed only while the questions are asked: the list keeps the answers. Without a screen
    // there is no window, and each family counts as one that shows.
    const std::unique_ptr<HiddenWindow> window = hasScreen ? std::make_unique<HiddenWindow>(instance) : nullptr;
    uint32_t count = 0;
    vkEnumeratePhysicalDevices(instance, &count, nullptr);
    std::vector<VkPhysicalDevice> all(count);
    vkEnumeratePhysicalDevices(instance, &count, all.data());

    std::vector<DeviceCandidate> candidates;
    for(VkPhysicalDevice physical : all) {
        DeviceCandidate &candidate = candidates.emplace_back();
        candidate.physical = physical;
        vkGetPhysicalDeviceProperties(physical, &candidate.properties);
        vkEnumerateDeviceExtensionProperties(physical, nullptr, &count, nullptr);
        std::vector<VkExtensionProperties> extensions(count);
        vkEnumerateDeviceExtensionProperties(physical, nullptr, &count, extensions.data());
        candidate.hasPushDescriptors = contains(extensions, VK_KHR_PUSH_DESCRIPTOR_EXTENSION_NAME);

        vkGetPhysicalDeviceQueueFamilyProperties(physical, &count, nullptr);
        std::vector<VkQueueFamilyProperties> families(count);
        vkGetPhysicalDeviceQueueFamilyProperties(physical, &count, families.data());
        const VkQueueFlags needed = VK_QUEUE_GRAPHICS_BIT | VK_QUEUE_COMPUTE_BIT;
        // One entry for each family, in order: an index into queues is the family index that
        // chooseDevice() hands out.
        for(uint32_t family = 0; family < count; family++)
            candidate.queues.push_back(
                { (families[family].queueFlags & needed) == needed, !window || window->canShow(physical, family) });
    }
    return candidates;
}

static int rank(const DeviceCandidate &candidate) {
    switch(candidate.properties.deviceType) {
    case VK_PHYSICAL_DEVICE_TYPE_DISCRETE_GPU: return 4;
    case VK_PHYSICAL_DEVICE_TYPE_INTEGRATED_GPU: return 3;
    case VK_PHYSICAL_DEVICE_TYPE_VIRTUAL_GPU: return 2;
    case VK_PHYSICAL_DEVICE_TYPE_CPU: return 1;
    default: return 0;
    }
}

// Empty when the device will do.
static std::string whatIsWrong(const DeviceCandidate &candidate, uint32_t &outFamily) {
    const uint32_t version = candidate.properties.apiVersion;
    if(version < VK_API_VERSION_1_3)
        return "has only Vulkan " + std::to_string(VK_API_VERSION_MAJOR(version)) + "." +
               std::to_string(VK_API_VERSION_MINOR(version));
    if(!candidate.hasPushDescriptors)
        return "has no " VK_KHR_PUSH_DESCRIPTOR_EXTENSION_NAME;
    bool draws = false;
    // The loop counts in outFamily itself, so it names a usable family only when the result is
    // empty. The returns above leave it unset.
    for(outFamily = 0; outFamily < candidate.queues.size(); outFamily++) {
        if(candidate.queues[outFamily].draws && candidate.queues[outFamily].shows)
            return "";
        draws |= candidate.queues[outFamily].draws;
    }
    // One family must do both: one that draws beside another that shows is not enough.
    return draws ? "can't show pictures on this screen" : "has no queue that draws";
}

DeviceChoice chooseDevice(const std::vector<DeviceCandidate> &candidates) {
    DeviceChoice choice;
    for(const DeviceCandidate &candidate : candidates) {
        uint32_t family;
        // Only a higher rank replaces the choice, so the first of equals stays. Take an integrated
        // device (3) that will do and a discrete one (4) without push descriptors: the integrated
        // one is chosen, the other named in passedOver.
        if((!choice.device || rank(candidate) > rank(*choice.device)) && whatIsWrong(candidate, family).empty()) {
            choice.device = &candidate;
            choice.family = family;
        }
    }
    // A second round, because only now is the final choice known to compare with. If nothing was
    // chosen, each device is listed with what it lacks.
    for(const DeviceCandidate &candidate : candidates) {
        uint32_t family;
        const std::string wrong = whatIsWrong(candidate, family);
        if(!wrong.empty() && (!choice.device || rank(candidate) > rank(*choice.device)))
            choice.passedOver +=
                (choice.passedOver.empty() ? "" : "; ") + std::string(candidate.properties.deviceName) + " " + wrong;
    }
    return choice;
}

} // namespace gpu
