#pragma once

#include "gpu/Resources.h"
#include "gpu/Shaders.h"
#include "gpu/vulkan/DeviceVk.h"
#include "gpu/vulkan/Memory.h"
#include <memory>

namespace gpu {

// The Vulkan side of everything that the device makes. The public classes are always one of these.

class BufferVk final : public Buffer {
public:
    static Ref<BufferVk> create(DeviceVk &device, size_t length, const char *label, VkResult &outResult,
                                Memory::Place place = Memory::HOST);
    ~BufferVk() override;

    bool fill(const void *bytes); // its whole length, before the next submission

    VkBuffer buffer = VK_NULL_HANDLE;

private:
    Ref<DeviceVk> m_device;
    Memory::Part m_part;
};

class SamplerVk final : public Sampler {
public:
    SamplerVk(DeviceVk &device, VkSampler sampler, bool hasLevels)
        : sampler(sampler), hasLevels(hasLevels), m_device(&device) {}
    ~SamplerVk() override;

    const VkSampler sampler;
    const bool hasLevels; // false: it reads level 0 only

private:
    Ref<DeviceVk> m_device;
};

// Between two encoders every texture is in its home layout, so that no encoder needs to know what the last one did.
class TextureVk final : public Texture {
public:
    static Ref<TextureVk> create(DeviceVk &device, const TextureDesc &desc, VkResult &outResult);
    // An image that belongs to somebody else, who lives as long as the texture. It is read under its second name, which
    // goes with the texture; without one it is only to draw into. Null: no memory.
    static Ref<TextureVk> wrap(DeviceVk &device, VkImage image, VkImage readImage, const TextureDesc &desc,
                               std::shared_ptr<const void> owner);
    ~TextureVk() override;

    VkImage image = VK_NULL_HANDLE;
    VkImageView targetView = VK_NULL_HANDLE; // level 0 with all aspects
    VkImageView readView = VK_NULL_HANDLE;   // all levels; of a depth texture the depth
    VkImageLayout home = VK_IMAGE_LAYOUT_UNDEFINED;

    // What a sampler sees. One that reads level 0 only gets a view of just that: a processor works out the level of
    // every pixel otherwise.
    VkImageView viewFor(const SamplerVk &sampler);

    DeviceVk &device() const { return *m_device; }
    char *mapped() const { return static_cast<char *>(m_part.mapped); } // null where only the device sees the pixels

private:
    Ref<DeviceVk> m_device;
    Memory::Part m_part;
    std::shared_ptr<const void> m_owner;       // of the image; null: this texture itself
    VkImage m_readImage = VK_NULL_HANDLE;      // the same pixels under another name, see create()
    VkImageView m_firstLevel = VK_NULL_HANDLE; // once somebody needs it
};

class DepthStencilStateVk final : public DepthStencilState {
public:
    explicit DepthStencilStateVk(const DepthStencilDesc &desc) : desc(desc) {}

    const DepthStencilDesc desc;
};

inline BufferVk &vk(Buffer &buffer) { return static_cast<BufferVk &>(buffer); }
inline TextureVk &vk(Texture &texture) { return static_cast<TextureVk &>(texture); }
inline SamplerVk &vk(Sampler &sampler) { return static_cast<SamplerVk &>(sampler); }

} // namespace gpu
