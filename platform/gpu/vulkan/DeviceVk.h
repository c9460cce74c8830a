#pragma once

#include "gpu/Device.h"
#include "gpu/vulkan/Memory.h"
#include "gpu/vulkan/Submissions.h"
#include "gpu/vulkan/Vk.h"
#include <string>

namespace gpu {

// Where shader.glsl expects what InputsVk sets. Arrays would be shorter, but the CPU driver mixes up their elements.
const uint32_t BLOCKS_BINDING = 0;
const uint32_t BLOCKS_LENGTH = NUM_BLOCKS * MAX_BLOCK_LENGTH; // 64 KiB: what any device shows at once
const uint32_t TEXTURE_BINDING = 1;
const uint32_t IMAGE_BINDING = TEXTURE_BINDING + NUM_TEXTURES;

// What the whole layer shares: the Vulkan device, its memory and its one queue.
class DeviceVk final : public Device {
public:
    static Ref<DeviceVk> create(); // null after a message
    ~DeviceVk() override;

    // Finishes all work and lets go of the device's own objects, which would otherwise keep it. Nothing runs
    // afterwards.
    void stop();

    // At the exit of the program: stop, and go if nobody else holds the device. What outlives it, in variables that go
    // later, must leave the driver alone, which is then no longer there. So must everybody once the device is lost: the
    // driver may wait for it, or still work with what it was given.
    void abandon();
    bool isAbandoned() const { return m_abandoned || submissions.isLost(); }

    VkInstance instance = VK_NULL_HANDLE;
    VkPhysicalDevice physical = VK_NULL_HANDLE;
    VkDevice device = VK_NULL_HANDLE;
    VkPhysicalDeviceProperties properties = {};
    VkPhysicalDeviceFeatures features = {};
    bool canPresent = false; // extensions for windows are there
    uint32_t family = 0;
    // The driver itself draws one pass after the other, though it prepares the next one meanwhile. There a barrier
    // between passes changes no picture, but makes it wait until every pixel is drawn.
    bool keepsPassesInOrder = false;
    bool isDrawing = true;

    Memory memory;
    Submissions submissions;
    VkPipelineCache pipelineCache = VK_NULL_HANDLE;

    // One layout of blocks, textures and images for all draws, one for all dispatches: see shader.glsl.
    VkDescriptorSetLayout drawSet = VK_NULL_HANDLE;
    VkDescriptorSetLayout dispatchSet = VK_NULL_HANDLE;
    VkPipelineLayout drawLayout = VK_NULL_HANDLE;
    VkPipelineLayout dispatchLayout = VK_NULL_HANDLE;

    // Stand in where the caller sets nothing.
    Ref<Texture> whiteTexture;
    Ref<Sampler> plainSampler;
    Ref<Buffer> zeroBuffer;

    PFN_vkCmdPushDescriptorSetKHR pushDescriptorSet = nullptr;
    PFN_vkCmdBeginDebugUtilsLabelEXT beginLabel = nullptr; // null where no tool listens
    PFN_vkCmdEndDebugUtilsLabelEXT endLabel = nullptr;
    PFN_vkSetDebugUtilsObjectNameEXT setObjectName = nullptr;

    void setName(VkObjectType type, uint64_t handle, const char *name) const;

private:
    bool openInstance();
    bool choosePhysical();
    bool openDevice();
    bool makeLayouts();

    bool m_abandoned = false;
    VkDebugUtilsMessengerEXT m_messenger = VK_NULL_HANDLE;
};

inline DeviceVk &vk(Device &device) { return static_cast<DeviceVk &>(device); }

} // namespace gpu
