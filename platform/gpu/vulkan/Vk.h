#pragma once

#include "gpu/Types.h"
#include <string>
#include <vector>
#include <vulkan/vulkan.h>

namespace gpu {

std::string resultText(VkResult result); // in words, for a message

// True when the call worked; else one sentence on standard error: "gpu: can't WHAT: reason".
bool succeeded(VkResult result, const char *what);

// For calls that only a mistake of the caller can bring about: false, after a report, when it did not hold. The call is
// then left out and the program goes on.
bool expect(bool held, const char *rule);
int numReports(); // of these and of the validation layer
void countReport();

bool contains(const std::vector<VkExtensionProperties> &extensions, const char *name);

struct FormatInfo {
    PixelFormat format;
    VkFormat vk;
    uint32_t blockBytes; // of one pixel, or of one block of 4 x 4 pixels; of the depth alone where there is stencil
    uint32_t blockSide;  // 1 or 4
    bool depth;
    bool stencil;
};
const FormatInfo &formatInfo(PixelFormat format); // of NONE: VK_FORMAT_UNDEFINED and zeros

VkImageAspectFlags aspects(PixelFormat format);
VkCompareOp vkCompare(Compare compare);
VkStencilOp vkStencilOp(StencilOp op);
VkBlendFactor vkBlend(Blend blend);
VkFormat vkVertexFormat(VertexFormat format);

} // namespace gpu
