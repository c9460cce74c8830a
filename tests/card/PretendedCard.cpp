// A graphics card for machines without one: started with LD_PRELOAD=libpretended_card.so, a program sees the
// processor's device as a card. It has memory of its own that the processor can't see, and what was in new memory is
// garbage. Its window calls every picture suboptimal. What a program does wrong with all that ends it, or stands in its
// output.

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <dlfcn.h>
#include <mutex>
#include <set>
#include <vulkan/vulkan.h>

template <class Function>
static Function real(Function, const char *name) {
    return reinterpret_cast<Function>(dlsym(RTLD_NEXT, name));
}
#define REAL(name) real(&name, #name)

static void disguise(VkPhysicalDeviceProperties &properties) {
    properties.deviceType = VK_PHYSICAL_DEVICE_TYPE_DISCRETE_GPU;
    strcpy(properties.deviceName, "Pretended card");
}

// Without PRETENDED_SHARED its memory is hidden from the processor but for a small window.
enum MemoryType { OWN, WINDOW, HOST, HOST_CACHED, NUM_TYPES };
static std::mutex mutex;
static std::set<VkDeviceMemory> hidden;

extern "C" {

VKAPI_ATTR void VKAPI_CALL vkGetPhysicalDeviceProperties(VkPhysicalDevice device, VkPhysicalDeviceProperties *out) {
    REAL(vkGetPhysicalDeviceProperties)(device, out);
    disguise(*out);
}

VKAPI_ATTR void VKAPI_CALL vkGetPhysicalDeviceProperties2(VkPhysicalDevice device, VkPhysicalDeviceProperties2 *out) {
    REAL(vkGetPhysicalDeviceProperties2)(device, out);
    disguise(out->properties);
    for(VkBaseOutStructure *next = static_cast<VkBaseOutStructure *>(out->pNext); next; next = next->pNext)
        if(next->sType == VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_DRIVER_PROPERTIES)
            reinterpret_cast<VkPhysicalDeviceDriverProperties *>(next)->driverID = VK_DRIVER_ID_MESA_RADV;
}

VKAPI_ATTR void VKAPI_CALL vkGetPhysicalDeviceFeatures(VkPhysicalDevice device, VkPhysicalDeviceFeatures *out) {
    REAL(vkGetPhysicalDeviceFeatures)(device, out);
    out->samplerAnisotropy = VK_FALSE; // three times the price of all the rest
}

VKAPI_ATTR void VKAPI_CALL vkGetPhysicalDeviceMemoryProperties(VkPhysicalDevice,
                                                               VkPhysicalDeviceMemoryProperties *out) {
    const VkMemoryPropertyFlags own = VK_MEMORY_PROPERTY_DEVICE_LOCAL_BIT;
    const VkMemoryPropertyFlags host = VK_MEMORY_PROPERTY_HOST_VISIBLE_BIT | VK_MEMORY_PROPERTY_HOST_COHERENT_BIT;
    *out = {};
    out->memoryHeapCount = 3;
    out->memoryHeaps[0] = { VkDeviceSize(4) << 30, VK_MEMORY_HEAP_DEVICE_LOCAL_BIT };
    out->memoryHeaps[1] = { VkDeviceSize(16) << 30, 0 };
    out->memoryHeaps[2] = { VkDeviceSize(256) << 20, VK_MEMORY_HEAP_DEVICE_LOCAL_BIT };
    out->memoryTypeCount = NUM_TYPES;
    out->memoryTypes[OWN] = { own, 0 };
    out->memoryTypes[WINDOW] = { own | host, getenv("PRETENDED_SHARED") ? 0u : 2u };
    out->memoryTypes[HOST] = { host, 1 };
    out->memoryTypes[HOST_CACHED] = { host | VK_MEMORY_PROPERTY_HOST_CACHED_BIT, 1 };
}

VKAPI_ATTR void VKAPI_CALL vkGetBufferMemoryRequirements(VkDevice device, VkBuffer buffer, VkMemoryRequirements *out) {
    REAL(vkGetBufferMemoryRequirements)(device, buffer, out);
    out->memoryTypeBits = (1 << NUM_TYPES) - 1;
}

VKAPI_ATTR void VKAPI_CALL vkGetImageMemoryRequirements(VkDevice device, VkImage image, VkMemoryRequirements *out) {
    REAL(vkGetImageMemoryRequirements)(device, image, out);
    out->memoryTypeBits = 1 << OWN;
}

VKAPI_ATTR VkResult VKAPI_CALL vkAllocateMemory(VkDevice device, const VkMemoryAllocateInfo *info,
                                                const VkAllocationCallbacks *callbacks, VkDeviceMemory *out) {
    VkMemoryAllocateInfo plain = *info;
    plain.memoryTypeIndex = 0;
    const VkResult result = REAL(vkAllocateMemory)(device, &plain, callbacks, out);
    void *bytes;
    if(result == VK_SUCCESS && REAL(vkMapMemory)(device, *out, 0, VK_WHOLE_SIZE, 0, &bytes) == VK_SUCCESS) {
        memset(bytes, 0xCD, info->allocationSize);
        vkUnmapMemory(device, *out);
    }
    const std::lock_guard lock(mutex);
    if(result == VK_SUCCESS && info->memoryTypeIndex == OWN)
        hidden.insert(*out);
    return result;
}

VKAPI_ATTR void VKAPI_CALL vkFreeMemory(VkDevice device, VkDeviceMemory memory,
                                        const VkAllocationCallbacks *callbacks) {
    {
        const std::lock_guard lock(mutex);
        hidden.erase(memory);
    }
    REAL(vkFreeMemory)(device, memory, callbacks);
}

VKAPI_ATTR VkResult VKAPI_CALL vkMapMemory(VkDevice device, VkDeviceMemory memory, VkDeviceSize offset,
                                           VkDeviceSize size, VkMemoryMapFlags flags, void **out) {
    const std::lock_guard lock(mutex);
    if(hidden.count(memory)) {
        fprintf(stderr, "pretended card: the processor can't see this memory\n");
        abort();
    }
    return REAL(vkMapMemory)(device, memory, offset, size, flags, out);
}

VKAPI_ATTR VkResult VKAPI_CALL vkCreateSwapchainKHR(VkDevice device, const VkSwapchainCreateInfoKHR *info,
                                                    const VkAllocationCallbacks *callbacks, VkSwapchainKHR *out) {
    fprintf(stderr, "pretended card: a swapchain of %u x %u\n", info->imageExtent.width, info->imageExtent.height);
    return REAL(vkCreateSwapchainKHR)(device, info, callbacks, out);
}

VKAPI_ATTR VkResult VKAPI_CALL vkQueuePresentKHR(VkQueue queue, const VkPresentInfoKHR *info) {
    const VkResult result = REAL(vkQueuePresentKHR)(queue, info);
    return result == VK_SUCCESS ? VK_SUBOPTIMAL_KHR : result;
}
}
