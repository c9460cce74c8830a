/*
 * Makes and frees the Vulkan buffers, textures, samplers and depth-stencil states behind the
 * public device calls, and brings data into them. The create() methods build their object step by
 * step and drop it on failure, which leaves the tidying to its destructor. Data goes straight into
 * mapped memory where that is possible. Otherwise it goes into a staging buffer that is queued
 * with the device's submissions and copied ahead of the next command buffer. Textures that need a
 * first layout change are queued there as well.
 */
#include "gpu/vulkan/ResourcesVk.h"
#include <algorithm>
#include <cstdio>
#include <cstring>

namespace gpu {

Ref<BufferVk> BufferVk::create(DeviceVk &device, size_t length, const char *label, VkResult &outResult,
                               Memory::Place place) {
    Ref<BufferVk> self = Ref<BufferVk>::adopt(new BufferVk);
    VkBufferCreateInfo info = { VK_STRUCTURE_TYPE_BUFFER_CREATE_INFO };
    // Vulkan allows no buffer of size 0, so a length of 0 still gets 4 bytes here, while m_length
    // below keeps the 0 that was asked for.
    info.size = std::max<size_t>(length, 4);
    // The caller names no purpose, so every buffer may serve as vertices, indices or uniforms. The
    // transfer bits let it be either side of the copy that fill() queues.
    info.usage = VK_BUFFER_USAGE_VERTEX_BUFFER_BIT | VK_BUFFER_USAGE_INDEX_BUFFER_BIT |
                 VK_BUFFER_USAGE_UNIFORM_BUFFER_BIT | VK_BUFFER_USAGE_TRANSFER_SRC_BIT |
                 VK_BUFFER_USAGE_TRANSFER_DST_BIT;
    outResult = vkCreateBuffer(device.device, &info, nullptr, &self->buffer);
    if(outResult != VK_SUCCESS)
        return nullptr;
    // Set only once the buffer exists: the destructor takes a null device as the sign that there
    // is nothing to destroy. From here on, a plain return of null gives back whatever was made.
    self->m_device = Ref(&device);
    VkMemoryRequirements needs;
    vkGetBufferMemoryRequirements(device.device, self->buffer, &needs);
    outResult = device.memory.allocate(needs, place, false, self->m_part);
    if(outResult == VK_SUCCESS)
        outResult = vkBindBufferMemory(device.device, self->buffer, self->m_part.memory, self->m_part.offset);
    if(outResult != VK_SUCCESS)
        return nullptr;
    // Only a HOST buffer shows its memory to callers. fill() goes by m_part.mapped instead, so it
    // also writes directly into a buffer of another place that happens to be mapped.
    self->m_contents = place == Memory::HOST ? self->m_part.mapped : nullptr;
    self->m_length = length;
    device.setName(VK_OBJECT_TYPE_BUFFER, uint64_t(self->buffer), label);
    return self;
}

// Either way the bytes are copied before this returns, so the caller may let go of them at once.
// False means that no staging buffer could be made and that nothing was written or queued.
bool BufferVk::fill(const void *bytes) {
    if(m_part.mapped) {
        memcpy(m_part.mapped, bytes, m_length);
        return true;
    }
    VkResult result;
    // The default place is HOST, which is what gives the staging buffer its contents().
    Ref<BufferVk> staging = create(*m_device, m_length, "buffer write", result);
    if(!staging)
        return false;
    memcpy(staging->contents(), bytes, m_length);
    m_device->submissions.write(*this, std::move(staging));
    return true;
}

// Also runs for a buffer that create() gave up halfway. An abandoned device is not called any
// more, so its handles are left alone.
BufferVk::~BufferVk() {
    if(!m_device || m_device->isAbandoned())
        return;
    vkDestroyBuffer(m_device->device, buffer, nullptr);
    m_device->memory.free(m_part);
}

// The order of the tests decides: a texture that is written by shaders stays GENERAL even if it is
// read as well, and one that is both target and read rests in its read layout. Only a texture that
// is neither read nor written rests as an attachment.
static VkImageLayout homeLayout(const TextureDesc &desc) {
    if(desc.usage & USAGE_WRITE)
        return VK_IMAGE_LAYOUT_GENERAL;
    if(desc.usage & USAGE_READ)
        return hasDepth(desc.format) ? VK_IMAGE_LAYOUT_DEPTH_STENCIL_READ_ONLY_OPTIMAL
                                     : VK_IMAGE_LAYOUT_SHADER_READ_ONLY_OPTIMAL;
    return hasDepth(desc.format) ? VK_IMAGE_LAYOUT_DEPTH_STENCIL_ATTACHMENT_OPTIMAL
                                 : VK_IMAGE_LAYOUT_COLOR_ATTACHMENT_OPTIMAL;
}

// The result goes in and out so that calls can be chained: after an earlier failure this makes
// nothing, returns a null view and keeps the first error. The callers therefore check once, after
// the last view.
static VkImageView newView(DeviceVk &device, VkImage image, VkFormat format, VkImageAspectFlags aspect, uint32_t levels,
                           VkResult &inOutResult) {
    VkImageViewCreateInfo info = { VK_STRUCTURE_TYPE_IMAGE_VIEW_CREATE_INFO };
    info.image = image;
    info.viewType = VK_IMAGE_VIEW_TYPE_2D;
    info.format = format;
    info.subresourceRange = { aspect, 0, levels, 0, 1 };
    VkImageView view = VK_NULL_HANDLE;
    if(inOutResult == VK_SUCCESS)
        inOutResult = vkCreateImageView(device.device, &info, nullptr, &view);
    return view;
}

// Linear images may be limited to fewer levels or a smaller size than optimal ones, even where the
// format is supported. If the device reports 1 level at most, a texture with 5 levels gets false
// here.
static bool canBeLinear(DeviceVk &device, const VkImageCreateInfo &info) {
    VkImageFormatProperties can;
    return vkGetPhysicalDeviceImageFormatProperties(device.physical, info.format, info.imageType,
                                                    VK_IMAGE_TILING_LINEAR, info.usage, 0, &can) == VK_SUCCESS &&
           can.maxMipLevels >= info.mipLevels && can.maxExtent.width >= info.extent.width &&
           can.maxExtent.height >= info.extent.height;
}

Ref<TextureVk> TextureVk::create(DeviceVk &device, const TextureDesc &desc, VkResult &outResult) {
    Ref<TextureVk> self = Ref<TextureVk>::adopt(new TextureVk);
    const VkFormat format = formatInfo(desc.format).vk;
    VkImageCreateInfo info = { VK_STRUCTURE_TYPE_IMAGE_CREATE_INFO };
    info.imageType = VK_IMAGE_TYPE_2D;
    info.format = format;
    info.extent = { desc.width, desc.height, 1 };
    info.mipLevels = desc.levels;
    info.arrayLayers = 1;
    info.samples = VkSampleCountFlagBits(desc.samples);
    // Both are needed whatever the texture is for: clearing a new target and copying staged pixels
    // into a level are transfers into the image.
    info.usage = VK_IMAGE_USAGE_TRANSFER_SRC_BIT | VK_IMAGE_USAGE_TRANSFER_DST_BIT;
    if(desc.usage & USAGE_READ)
        info.usage |= VK_IMAGE_USAGE_SAMPLED_BIT;
    if(desc.usage & USAGE_WRITE)
        info.usage |= VK_IMAGE_USAGE_STORAGE_BIT;
    if(desc.usage & USAGE_TARGET)
        info.usage |=
            hasDepth(desc.format) ? VK_IMAGE_USAGE_DEPTH_STENCIL_ATTACHMENT_BIT : VK_IMAGE_USAGE_COLOR_ATTACHMENT_BIT;
    // A texture that shaders only read, on a device that is a processor, can be filled by writing
    // its pixels where they lie, without a staging copy. Any further usage bit rules this out,
    // since the comparison is exact.
    const bool isInPlace = desc.usage == USAGE_READ && device.isCpu() && canBeLinear(device, info);
    info.tiling = isInPlace ? VK_IMAGE_TILING_LINEAR : VK_IMAGE_TILING_OPTIMAL;
    // PREINITIALIZED keeps the bytes that the host writes before the first layout change. From
    // UNDEFINED, the change would be free to discard them.
    info.initialLayout = isInPlace ? VK_IMAGE_LAYOUT_PREINITIALIZED : VK_IMAGE_LAYOUT_UNDEFINED;
    outResult = vkCreateImage(device.device, &info, nullptr, &self->image);
    if(outResult != VK_SUCCESS)
        return nullptr;

    self->m_device = Ref(&device);
    self->m_desc = desc;
    self->m_desc.label = nullptr; // the caller's text may go
    self->home = homeLayout(desc);
    VkMemoryRequirements needs;
    vkGetImageMemoryRequirements(device.device, self->image, &needs);
    outResult = device.memory.allocate(needs, isInPlace ? Memory::SHARED : Memory::DEVICE, true, self->m_part);
    if(outResult == VK_SUCCESS)
        outResult = vkBindImageMemory(device.device, self->image, self->m_part.memory, self->m_part.offset);
    // A render target is a single level, hence the 1 whatever desc.levels says.
    if(desc.usage & USAGE_TARGET)
        self->targetView = newView(device, self->image, format, aspects(desc.format), 1, outResult);
    // A driver that keeps passes in order would still let its triangles wait for the last pixel of a picture before it
    // sorts the first one that reads it. It does not recognise the picture under a second name. (Nor does it wait then
    // before it copies something into the picture: those with further levels are filled that way.)
    if(device.keepsPassesInOrder && desc.usage == (USAGE_READ | USAGE_TARGET) && desc.levels == 1 &&
       outResult == VK_SUCCESS) {
        // The same info again, so the second image has the same memory requirements and can be
        // bound to the very same part and offset.
        outResult = vkCreateImage(device.device, &info, nullptr, &self->m_readImage);
        if(outResult == VK_SUCCESS)
            outResult = vkBindImageMemory(device.device, self->m_readImage, self->m_part.memory, self->m_part.offset);
    }
    // Reads go through the second name where there is one. A view that shaders sample may not have
    // depth and stencil together, so only the depth is taken.
    if(desc.usage & (USAGE_READ | USAGE_WRITE))
        self->readView = newView(device, self->m_readImage ? self->m_readImage : self->image, format,
                                 hasDepth(desc.format) ? VK_IMAGE_ASPECT_DEPTH_BIT : VK_IMAGE_ASPECT_COLOR_BIT,
                                 desc.levels, outResult);
    if(outResult != VK_SUCCESS)
        return nullptr;
    device.setName(VK_OBJECT_TYPE_IMAGE, uint64_t(self->image), desc.label);
    // Where passes keep their order, layouts mean nothing either: there is nothing left to do.
    if(!isInPlace || !device.keepsPassesInOrder)
        device.submissions.prepare(*self);
    return self;
}

// Makes views with a single level and allocates no memory, so m_part stays empty. Unlike create()
// it queues no prepare(): nothing here clears the image or changes its layout. The second image
// belongs to the texture even if this returns null, because the destructor has then destroyed it
// already.
Ref<TextureVk> TextureVk::wrap(DeviceVk &device, VkImage image, VkImage readImage, const TextureDesc &desc,
                               std::shared_ptr<const void> owner) {
    Ref<TextureVk> self = Ref<TextureVk>::adopt(new TextureVk);
    self->m_device = Ref(&device);
    self->m_desc = desc;
    self->m_owner = std::move(owner);
    self->image = image;
    self->home = homeLayout(desc);
    VkResult result = VK_SUCCESS;
    self->targetView = newView(device, image, formatInfo(desc.format).vk, aspects(desc.format), 1, result);
    self->m_readImage = readImage;
    if(readImage)
        self->readView = newView(device, readImage, formatInfo(desc.format).vk, aspects(desc.format), 1, result);
    return result == VK_SUCCESS ? self : nullptr;
}

// Vulkan ignores null handles, so this also suits a texture that was only partly built. Views go
// before their images, and the images before their memory. With an owner the first image is
// spared, but never the second.
TextureVk::~TextureVk() {
    if(!m_device || m_device->isAbandoned())
        return;
    vkDestroyImageView(m_device->device, targetView, nullptr);
    vkDestroyImageView(m_device->device, readView, nullptr);
    vkDestroyImageView(m_device->device, m_firstLevel, nullptr);
    if(!m_owner)
        vkDestroyImage(m_device->device, image, nullptr);
    vkDestroyImage(m_device->device, m_readImage, nullptr);
    m_device->memory.free(m_part);
}

VkImageView TextureVk::viewFor(const SamplerVk &sampler) {
    if(sampler.hasLevels || levels() == 1 || !m_device->isCpu())
        return readView;
    // Made on first use and kept. It may look at the image itself, since create() gives a second
    // name only to textures with one level, and those have returned above. If no view can be made,
    // the full one serves and the next call tries again.
    if(!m_firstLevel) {
        VkResult result = VK_SUCCESS;
        m_firstLevel = newView(*m_device, image, formatInfo(format()).vk, VK_IMAGE_ASPECT_COLOR_BIT, 1, result);
    }
    return m_firstLevel ? m_firstLevel : readView;
}

// The two sides may have different strides, and padding between rows is left untouched. With 12
// bytes per row and a target stride of 16, row 2 is written from byte 32 to 43.
static void copyRows(void *to, size_t toBytesPerRow, const void *from, size_t fromBytesPerRow, size_t rowBytes,
                     uint32_t numRows) {
    for(uint32_t row = 0; row < numRows; row++)
        memcpy(static_cast<char *>(to) + row * toBytesPerRow, static_cast<const char *>(from) + row * fromBytesPerRow,
               rowBytes);
}

// A level that does not exist is ignored. The sides halve per level but never fall below 1: a
// width of 100 gives 12 at level 3, and 1 at level 7, where the shift alone would give 0.
void Texture::write(uint32_t level, const void *pixels, size_t fromBytesPerRow) {
    TextureVk &self = vk(*this);
    if(level >= levels() || writeInPlace(level, pixels, fromBytesPerRow))
        return;
    const size_t rowBytes = bytesPerRow(format(), std::max(width() >> level, 1u));
    const uint32_t rows = numRows(format(), std::max(height() >> level, 1u));
    VkResult result;
    Ref<BufferVk> staging = BufferVk::create(self.device(), rowBytes * rows, "texture write", result);
    if(!succeeded(result, "fill a texture"))
        return;
    // The rows are packed without gaps, because the copy in Submissions::recordSetup() gives no
    // row length and Vulkan then takes them as tightly packed.
    copyRows(staging->contents(), rowBytes, pixels, fromBytesPerRow, rowBytes, rows);
    self.device().submissions.write(self, level, std::move(staging));
}

// Returns false without touching a pixel if the staged way has to be taken. Once the texture has
// been used the device may be reading it, so later writes must queue up with the submissions.
bool Texture::writeInPlace(uint32_t level, const void *pixels, size_t fromBytesPerRow) {
    const TextureVk &self = vk(*this);
    if(!self.mapped() || wasEverUsed() || level >= levels())
        return false;
    const VkImageSubresource subresource = { VK_IMAGE_ASPECT_COLOR_BIT, level, 0 };
    VkSubresourceLayout place;
    // The driver chooses where a level starts and how far its rows lie apart. Vulkan answers this
    // for linear images, and rowPitch may exceed the bytes of a row.
    vkGetImageSubresourceLayout(self.device().device, self.image, &subresource, &place);
    copyRows(self.mapped() + place.offset, place.rowPitch, pixels, fromBytesPerRow,
             bytesPerRow(format(), std::max(width() >> level, 1u)), numRows(format(), std::max(height() >> level, 1u)));
    return true;
}

SamplerVk::~SamplerVk() {
    if(!m_device->isAbandoned())
        vkDestroySampler(m_device->device, sampler, nullptr);
}

Ref<Buffer> Device::newBuffer(size_t length, const char *label) {
    VkResult result;
    Ref<BufferVk> buffer = BufferVk::create(vk(*this), length, label, result);
    if(!buffer)
        fprintf(stderr, "gpu: no buffer of %zu bytes: %s\n", length, resultText(result).c_str());
    return Ref<Buffer>(buffer.get());
}

// Tries the better place first and falls back to HOST if there is no memory for the buffer or for
// its staging copy. A HOST buffer needs no second buffer to be filled.
Ref<Buffer> Device::newFilledBuffer(const void *bytes, size_t length, const char *label) {
    DeviceVk &self = vk(*this);
    VkResult result;
    for(const Memory::Place place : { self.memory.hasShared() ? Memory::SHARED : Memory::DEVICE, Memory::HOST }) {
        const Ref<BufferVk> buffer = BufferVk::create(self, length, label, result, place);
        if(buffer && buffer->fill(bytes))
            return buffer;
    }
    fprintf(stderr, "gpu: no buffer of %zu bytes: %s\n", length, resultText(result).c_str());
    return nullptr;
}

// What the device would refuse, or worse, take.
static const char *whatIsWrong(const DeviceVk &device, const TextureDesc &desc) {
    const FormatInfo &format = formatInfo(desc.format);
    // Counts the levels down to a single pixel by the longer side. For 256 x 64 the side halves 8
    // times, so 9 levels are allowed; for 5 x 3 it goes 5, 2, 1, which makes 3.
    uint32_t fullChain = 1;
    for(uint32_t side = std::max(desc.width, desc.height); side > 1; side /= 2)
        fullChain++;
    const uint32_t largest = device.properties.limits.maxImageDimension2D;
    if(format.vk == VK_FORMAT_UNDEFINED)
        return "unknown format";
    if(format.blockSide > 1 && !device.features.textureCompressionBC)
        return "the device has no block compression";
    if(desc.width == 0 || desc.height == 0 || desc.width > largest || desc.height > largest)
        return "the device has no such size";
    if(desc.levels == 0 || desc.levels > fullChain)
        return "more levels than the size allows";
    // Vulkan allows images with several samples per pixel only one level.
    if(!device.supportsSamples(desc.samples) || (desc.samples > 1 && desc.levels > 1))
        return "the device has no such number of samples";
    return nullptr;
}

Ref<Texture> Device::newTexture(const TextureDesc &desc) {
    const char *wrong = whatIsWrong(vk(*this), desc);
    VkResult result = VK_SUCCESS;
    Ref<TextureVk> texture = wrong ? nullptr : TextureVk::create(vk(*this), desc, result);
    if(!texture)
        fprintf(stderr, "gpu: no texture of %u x %u pixels in format %u: %s\n", desc.width, desc.height,
                uint32_t(desc.format), wrong ? wrong : resultText(result).c_str());
    return Ref<Texture>(texture.get());
}

Ref<Sampler> Device::newSampler(const SamplerDesc &desc) {
    DeviceVk &self = vk(*this);
    const auto address = [](Address mode) {
        switch(mode) {
        case Address::REPEAT: return VK_SAMPLER_ADDRESS_MODE_REPEAT;
        case Address::MIRROR: return VK_SAMPLER_ADDRESS_MODE_MIRRORED_REPEAT;
        case Address::CLAMP: return VK_SAMPLER_ADDRESS_MODE_CLAMP_TO_EDGE;
        case Address::BORDER: return VK_SAMPLER_ADDRESS_MODE_CLAMP_TO_BORDER;
        }
        // Reached by a mode that the switch does not name.
        return VK_SAMPLER_ADDRESS_MODE_REPEAT;
    };
    VkSamplerCreateInfo info = { VK_STRUCTURE_TYPE_SAMPLER_CREATE_INFO };
    info.magFilter = desc.magFilter == Filter::LINEAR ? VK_FILTER_LINEAR : VK_FILTER_NEAREST;
    info.minFilter = desc.minFilter == Filter::LINEAR ? VK_FILTER_LINEAR : VK_FILTER_NEAREST;
    info.mipmapMode =
        desc.mipFilter == MipFilter::LINEAR ? VK_SAMPLER_MIPMAP_MODE_LINEAR : VK_SAMPLER_MIPMAP_MODE_NEAREST;
    // A quarter rounds to level 0 and still lets a texture that is made smaller be told from one that is enlarged.
    info.maxLod = desc.mipFilter == MipFilter::NONE ? 0.25f : VK_LOD_CLAMP_NONE;
    info.mipLodBias = desc.mipBias;
    info.addressModeU = address(desc.addressU);
    info.addressModeV = address(desc.addressV);
    // The views are all two-dimensional, so the third direction has no effect.
    info.addressModeW = VK_SAMPLER_ADDRESS_MODE_CLAMP_TO_EDGE;
    info.borderColor = VK_BORDER_COLOR_FLOAT_TRANSPARENT_BLACK;
    // Vulkan forbids switching this on without the device feature, or going beyond the limit: 16
    // on a device that allows 8 becomes 8.
    info.anisotropyEnable = desc.maxAnisotropy > 1 && self.features.samplerAnisotropy;
    info.maxAnisotropy =
        info.anisotropyEnable ? std::min(float(desc.maxAnisotropy), self.properties.limits.maxSamplerAnisotropy) : 1.0f;
    VkSampler sampler;
    if(!succeeded(vkCreateSampler(self.device, &info, nullptr, &sampler), "make a sampler"))
        return nullptr;
    // The last argument is what TextureVk::viewFor() goes by when it picks a view of level 0
    // alone.
    return Ref<Sampler>::adopt(new SamplerVk(self, sampler, desc.mipFilter != MipFilter::NONE));
}

// Makes no Vulkan object. The description is only stored.
Ref<DepthStencilState> Device::newDepthStencilState(const DepthStencilDesc &desc) {
    return Ref<DepthStencilState>::adopt(new DepthStencilStateVk(desc));
}

} // namespace gpu
