#pragma once

#include <string>
#include <vector>
#include <vulkan/vulkan.h>

namespace gpu {

struct DeviceCandidate {
    struct Queue {
        bool draws, shows; // shows: pictures on the screen, where there is one
    };
    VkPhysicalDevice physical = VK_NULL_HANDLE;
    VkPhysicalDeviceProperties properties = {};
    bool hasPushDescriptors = false;
    std::vector<Queue> queues; // by their family
};
std::vector<DeviceCandidate> listDevices(VkInstance instance, bool hasScreen);

struct DeviceChoice {
    const DeviceCandidate *device = nullptr; // null: none will do
    uint32_t family = 0;                     // of the queue to use
    std::string passedOver;                  // better ones, each with what it lacks; "" when there are none
};
// The best that can do what this layer needs. A laptop may have a card that no screen is connected to.
DeviceChoice chooseDevice(const std::vector<DeviceCandidate> &candidates);

} // namespace gpu
