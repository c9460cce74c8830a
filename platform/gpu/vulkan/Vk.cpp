/*
 * Translates the renderer's own enums into Vulkan's and reports failed calls on standard error.
 * Pixel formats go through one table of FormatInfo rows: formatInfo() searches it, and the
 * questions about depth, stencil, block and row sizes and image aspects are answered from the row
 * it finds. Comparisons, stencil operations, blend factors and vertex formats are instead looked
 * up by the number of the enumerator. The report counter is the one thing here that changes, and
 * it is atomic, so several threads may count at once.
 */
#include "gpu/vulkan/Vk.h"
#include <algorithm>
#include <array>
#include <atomic>
#include <cstdio>
#include <cstring>

namespace gpu {

// A code without a case keeps its number, so that it can still be looked up:
// VK_ERROR_INITIALIZATION_FAILED, which is -3, gives "error -3".
std::string resultText(VkResult result) {
    switch(result) {
    case VK_ERROR_OUT_OF_HOST_MEMORY: return "out of memory";
    case VK_ERROR_OUT_OF_DEVICE_MEMORY: return "out of device memory";
    case VK_ERROR_DEVICE_LOST: return "the device was lost";
    case VK_ERROR_SURFACE_LOST_KHR: return "the window's surface was lost";
    case VK_ERROR_INCOMPATIBLE_DRIVER: return "no driver for it";
    case VK_ERROR_LAYER_NOT_PRESENT: return "a layer is not installed";
    case VK_ERROR_EXTENSION_NOT_PRESENT: return "an extension is missing";
    default: return "error " + std::to_string(result);
    }
}

bool succeeded(VkResult result, const char *what) {
    // Vulkan's errors are negative. Positive codes such as VK_NOT_READY and VK_SUBOPTIMAL_KHR pass
    // as success without a message, so a caller to whom they matter must look at the result
    // itself.
    if(result >= 0)
        return true;
    fprintf(stderr, "gpu: can't %s: %s\n", what, resultText(result).c_str());
    return false;
}

// The whole name has to match: "VK_KHR_swapchain" is not found where there is only
// "VK_KHR_swapchain_mutable_format".
bool contains(const std::vector<VkExtensionProperties> &extensions, const char *name) {
    return std::any_of(extensions.begin(), extensions.end(), [name](const VkExtensionProperties &extension) {
        return strcmp(extension.extensionName, name) == 0;
    });
}

static std::atomic<int> reports{ 0 };

int numReports() { return reports; }
void countReport() { reports++; }

bool expect(bool held, const char *rule) {
    if(held)
        return true;
    countReport();
    fprintf(stderr, "gpu: call left out: %s\n", rule);
    return false;
}

// Rows are found by search, so their order is free except for the first, which also answers for
// formats that are not in the table. blockSide must not be 0 in any row, since the size
// calculations divide by it.
static const FormatInfo formats[] = {
    { PixelFormat::NONE, VK_FORMAT_UNDEFINED, 0, 1, false, false },
    { PixelFormat::R32_FLOAT, VK_FORMAT_R32_SFLOAT, 4, 1, false, false },
    { PixelFormat::RG16_FLOAT, VK_FORMAT_R16G16_SFLOAT, 4, 1, false, false },
    { PixelFormat::RGBA8, VK_FORMAT_R8G8B8A8_UNORM, 4, 1, false, false },
    { PixelFormat::BGRA8, VK_FORMAT_B8G8R8A8_UNORM, 4, 1, false, false },
    { PixelFormat::RGBA16_FLOAT, VK_FORMAT_R16G16B16A16_SFLOAT, 8, 1, false, false },
    { PixelFormat::BC1, VK_FORMAT_BC1_RGBA_UNORM_BLOCK, 8, 4, false, false },
    { PixelFormat::BC2, VK_FORMAT_BC2_UNORM_BLOCK, 16, 4, false, false },
    { PixelFormat::BC3, VK_FORMAT_BC3_UNORM_BLOCK, 16, 4, false, false },
    { PixelFormat::DEPTH32_FLOAT, VK_FORMAT_D32_SFLOAT, 4, 1, true, false },
    { PixelFormat::DEPTH24_STENCIL8, VK_FORMAT_D24_UNORM_S8_UINT, 4, 1, true, true },
    { PixelFormat::DEPTH32_FLOAT_STENCIL8, VK_FORMAT_D32_SFLOAT_S8_UINT, 4, 1, true, true },
};

const FormatInfo &formatInfo(PixelFormat format) {
    for(const FormatInfo &info : formats)
        if(info.format == format)
            return info;
    return formats[0]; // a number from a stored record that we do not know
}

bool hasDepth(PixelFormat format) { return formatInfo(format).depth; }
bool hasStencil(PixelFormat format) { return formatInfo(format).stencil; }
bool isBlockCompressed(PixelFormat format) { return formatInfo(format).blockSide > 1; }

// Rounds up to whole blocks: a BC1 row of 10 pixels takes (10 + 3) / 4 = 3 blocks of 8 bytes, so
// 24 bytes, while RGBA8 takes 40. The count is widened to size_t before it is multiplied, so the
// product does not wrap at 32 bits. NONE and unknown formats give 0.
size_t bytesPerRow(PixelFormat format, uint32_t width) {
    const FormatInfo &info = formatInfo(format);
    return size_t((width + info.blockSide - 1) / info.blockSide) * info.blockBytes;
}

// Rows of blocks, not of pixels, for compressed formats: a BC1 level 10 pixels high has 3, and one
// that is 1 pixel high still has 1.
uint32_t numRows(PixelFormat format, uint32_t height) {
    const uint32_t side = formatInfo(format).blockSide;
    return (height + side - 1) / side;
}

VkImageAspectFlags aspects(PixelFormat format) {
    const FormatInfo &info = formatInfo(format);
    if(!info.depth)
        return VK_IMAGE_ASPECT_COLOR_BIT;
    const VkImageAspectFlags stencil = info.stencil ? VK_IMAGE_ASPECT_STENCIL_BIT : 0;
    return VK_IMAGE_ASPECT_DEPTH_BIT | stencil;
}

VkCompareOp vkCompare(Compare compare) {
    static const VkCompareOp table[] = { VK_COMPARE_OP_NEVER,
                                         VK_COMPARE_OP_LESS,
                                         VK_COMPARE_OP_EQUAL,
                                         VK_COMPARE_OP_LESS_OR_EQUAL,
                                         VK_COMPARE_OP_GREATER,
                                         VK_COMPARE_OP_NOT_EQUAL,
                                         VK_COMPARE_OP_GREATER_OR_EQUAL,
                                         VK_COMPARE_OP_ALWAYS };
    // Checks only the number of entries. Their order must follow the enum by hand, here and in the
    // tables below, and a value outside the enum would read past the end.
    static_assert(std::size(table) == size_t(Compare::ALWAYS) + 1);
    return table[size_t(compare)];
}

VkStencilOp vkStencilOp(StencilOp op) {
    // CLAMP stops at the ends of the stencil range and WRAP goes round: with 8 bits, incrementing
    // 255 gives 255 or 0.
    static const VkStencilOp table[] = { VK_STENCIL_OP_KEEP,
                                         VK_STENCIL_OP_ZERO,
                                         VK_STENCIL_OP_REPLACE,
                                         VK_STENCIL_OP_INCREMENT_AND_CLAMP,
                                         VK_STENCIL_OP_DECREMENT_AND_CLAMP,
                                         VK_STENCIL_OP_INVERT,
                                         VK_STENCIL_OP_INCREMENT_AND_WRAP,
                                         VK_STENCIL_OP_DECREMENT_AND_WRAP };
    static_assert(std::size(table) == size_t(StencilOp::DECREMENT_WRAP) + 1);
    return table[size_t(op)];
}

VkBlendFactor vkBlend(Blend blend) {
    static const VkBlendFactor table[] = { VK_BLEND_FACTOR_ZERO,
                                           VK_BLEND_FACTOR_ONE,
                                           VK_BLEND_FACTOR_SRC_COLOR,
                                           VK_BLEND_FACTOR_ONE_MINUS_SRC_COLOR,
                                           VK_BLEND_FACTOR_SRC_ALPHA,
                                           VK_BLEND_FACTOR_ONE_MINUS_SRC_ALPHA,
                                           VK_BLEND_FACTOR_DST_ALPHA,
                                           VK_BLEND_FACTOR_ONE_MINUS_DST_ALPHA,
                                           VK_BLEND_FACTOR_DST_COLOR,
                                           VK_BLEND_FACTOR_ONE_MINUS_DST_COLOR,
                                           VK_BLEND_FACTOR_SRC_ALPHA_SATURATE };
    static_assert(std::size(table) == size_t(Blend::SRC_ALPHA_SATURATED) + 1);
    return table[size_t(blend)];
}

VkFormat vkVertexFormat(VertexFormat format) {
    // UINT formats reach the shader as integers and UNORM ones as fractions, so a byte of 255
    // arrives as 255 or as 1.0. The type of the shader's input must agree.
    static const VkFormat table[] = { VK_FORMAT_R32_SFLOAT,       VK_FORMAT_R32G32_SFLOAT,
                                      VK_FORMAT_R32G32B32_SFLOAT, VK_FORMAT_R32G32B32A32_SFLOAT,
                                      VK_FORMAT_R8_UINT,          VK_FORMAT_R8G8_UINT,
                                      VK_FORMAT_R8G8B8A8_UINT,    VK_FORMAT_R8_UNORM,
                                      VK_FORMAT_R8G8_UNORM,       VK_FORMAT_R8G8B8A8_UNORM };
    static_assert(std::size(table) == size_t(VertexFormat::UNORM8X4) + 1);
    return table[size_t(format)];
}

} // namespace gpu
