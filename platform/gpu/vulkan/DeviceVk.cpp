#include "gpu/vulkan/DeviceVk.h"
#include "gpu/vulkan/ChooseDevice.h"
#include "gpu/vulkan/InputsVk.h"
#include "gpu/vulkan/ResourcesVk.h"
#include "window/Window.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <malloc.h>
#include <string>
#include <thread>
#include <vector>

namespace gpu {

int Device::numReports() { return gpu::numReports(); }

// Lies outside the device, so the reason can still be read after create() returned null. A pointer
// from whatWasPassedOver() holds only until openInstance() or choosePhysical() assigns a new text.
static std::string passedOver;
const char *Device::whatWasPassedOver() { return passedOver.c_str(); }

// Unset, empty or beginning with 0 means no: "1" and "yes" turn validation on, "0" and "01" do
// not.
static bool wantsValidation() {
    const char *value = getenv("PELTO_VALIDATE");
    return value && value[0] && value[0] != '0';
}

static VKAPI_ATTR VkBool32 VKAPI_CALL report(VkDebugUtilsMessageSeverityFlagBitsEXT, VkDebugUtilsMessageTypeFlagsEXT,
                                             const VkDebugUtilsMessengerCallbackDataEXT *data, void *) {
    countReport();
    fprintf(stderr, "gpu: validation: %s\n", data->pMessage);
    // VK_FALSE lets the Vulkan call that caused the message go on; VK_TRUE would make it fail.
    return VK_FALSE;
}

struct InstanceExtensions {
    std::vector<const char *> names;
    bool canPresent, hasDebugUtils;
};

// Of those that are here, the ones that this layer has a use for.
static InstanceExtensions chooseInstanceExtensions() {
    uint32_t count = 0;
    // Without an array the call only tells the count; the second call fills the vector made to
    // that size.
    vkEnumerateInstanceExtensionProperties(nullptr, &count, nullptr);
    std::vector<VkExtensionProperties> available(count);
    vkEnumerateInstanceExtensionProperties(nullptr, &count, available.data());

    InstanceExtensions chosen = {};
    // Only for a display that is there: some drivers look for it, and complain, as soon as they are asked.
    const struct {
        const char *surface, *variable;
    } displays[] = { { "VK_KHR_xlib_surface", "DISPLAY" },
                     { "VK_KHR_xcb_surface", "DISPLAY" },
                     { "VK_KHR_wayland_surface", "WAYLAND_DISPLAY" } };
    // Both X11 surfaces hang on DISPLAY, so both are taken if the loader offers them.
    for(const auto &display : displays)
        if(getenv(display.variable) && contains(available, display.surface))
            chosen.names.push_back(display.surface);
    // Showing pictures needs a display's own surface extension and the general one as well.
    // Without a display the list is still empty here, and canPresent stays false.
    chosen.canPresent = !chosen.names.empty() && contains(available, VK_KHR_SURFACE_EXTENSION_NAME);
    if(chosen.canPresent)
        chosen.names.push_back(VK_KHR_SURFACE_EXTENSION_NAME);
    chosen.hasDebugUtils = contains(available, VK_EXT_DEBUG_UTILS_EXTENSION_NAME);
    if(chosen.hasDebugUtils)
        chosen.names.push_back(VK_EXT_DEBUG_UTILS_EXTENSION_NAME);
    return chosen;
}

// The type of the variable decides what the untyped pointer is cast to, so callers need no cast of
// their own.
template <class Function>
static void load(Function &out, VkInstance instance, const char *name) {
    out = reinterpret_cast<Function>(vkGetInstanceProcAddr(instance, name));
}

// For the driver that draws on the processor; others never look. What the user has set himself stands.
static void setUpProcessorDriver() {
    // It would take every core for the pixels. Then the one thread that sorts the triangles, and the game, wait for
    // each of them in turn.
    const unsigned cores = std::thread::hardware_concurrency();
    // A quarter of the cores stays free, rounded down: 16 cores give 12 threads, 6 give 5. Below
    // 4, which includes the 0 that stands for an unknown number, the driver decides. The last
    // argument 0 of setenv keeps a value that is already there.
    if(cores >= 4)
        setenv("LP_NUM_THREADS", std::to_string(cores - cores / 4).c_str(), 0);
    // Textures take most of its time. As graphics cards do, it estimates how far away they are, and mixes two levels
    // only where one ends.
    setenv("GALLIVM_PERF", "rho_approx,brilinear", 0);
}

bool DeviceVk::openInstance() {
    // Comes before any Vulkan call, because even the query for extensions may load a driver, which
    // may then read its environment.
    setUpProcessorDriver();
    const InstanceExtensions extensions = chooseInstanceExtensions();
    canPresent = extensions.canPresent && platform::hasDisplay();
    VkApplicationInfo application = { VK_STRUCTURE_TYPE_APPLICATION_INFO };
    application.apiVersion = VK_API_VERSION_1_3;
    VkInstanceCreateInfo info = { VK_STRUCTURE_TYPE_INSTANCE_CREATE_INFO };
    info.pApplicationInfo = &application;
    info.enabledExtensionCount = uint32_t(extensions.names.size());
    info.ppEnabledExtensionNames = extensions.names.data();

    // Synchronisation too: barriers are this layer's business alone, and no picture shows that one is missing.
    const VkValidationFeatureEnableEXT synchronisation = VK_VALIDATION_FEATURE_ENABLE_SYNCHRONIZATION_VALIDATION_EXT;
    VkValidationFeaturesEXT validation = { VK_STRUCTURE_TYPE_VALIDATION_FEATURES_EXT };
    validation.enabledValidationFeatureCount = 1;
    validation.pEnabledValidationFeatures = &synchronisation;
    VkDebugUtilsMessengerCreateInfoEXT messenger = { VK_STRUCTURE_TYPE_DEBUG_UTILS_MESSENGER_CREATE_INFO_EXT };
    messenger.messageSeverity =
        VK_DEBUG_UTILS_MESSAGE_SEVERITY_WARNING_BIT_EXT | VK_DEBUG_UTILS_MESSAGE_SEVERITY_ERROR_BIT_EXT;
    messenger.messageType = VK_DEBUG_UTILS_MESSAGE_TYPE_VALIDATION_BIT_EXT;
    messenger.pfnUserCallback = report;
    // One chain hangs on the instance's info: first the messenger, then the validation features.
    // If validation is not wanted, info.pNext stays null and none of this is used.
    messenger.pNext = &validation;
    const char *layer = "VK_LAYER_KHRONOS_validation";
    const bool validate = wantsValidation() && extensions.hasDebugUtils;
    if(validate) {
        info.pNext = &messenger; // reports what happens while the instance itself comes and goes
        info.enabledLayerCount = 1;
        info.ppEnabledLayerNames = &layer;
    }

    VkResult result = vkCreateInstance(&info, nullptr, &instance);
    // A missing layer makes the whole call fail, so it is tried again without the layer and its
    // chain. The program then runs unvalidated, and the count of 0 also skips the messenger below.
    if(result == VK_ERROR_LAYER_NOT_PRESENT) {
        fprintf(stderr, "gpu: PELTO_VALIDATE is set, but the Vulkan validation layer is not installed\n");
        info.pNext = nullptr;
        info.enabledLayerCount = 0;
        result = vkCreateInstance(&info, nullptr, &instance);
    }
    if(result == VK_ERROR_INCOMPATIBLE_DRIVER) {
        passedOver = "no Vulkan driver is installed";
        fprintf(stderr, "gpu: %s\n", passedOver.c_str());
        return false;
    }
    if(!succeeded(result, "start Vulkan"))
        return false;

    // The messenger chained to the instance covers only its creation and destruction. This second
    // one reports all calls in between, and the destructor has to destroy it.
    if(info.enabledLayerCount) {
        PFN_vkCreateDebugUtilsMessengerEXT create;
        load(create, instance, "vkCreateDebugUtilsMessengerEXT");
        // The validation features extend the creation of an instance, not that of a messenger, so
        // they leave the chain here.
        messenger.pNext = nullptr;
        create(instance, &messenger, nullptr, &m_messenger);
    }
    // Does not depend on validation: capture tools show labels and names too. Without the
    // extension the pointers stay null, which setName() checks for.
    if(extensions.hasDebugUtils) {
        load(beginLabel, instance, "vkCmdBeginDebugUtilsLabelEXT");
        load(endLabel, instance, "vkCmdEndDebugUtilsLabelEXT");
        load(setObjectName, instance, "vkSetDebugUtilsObjectNameEXT");
    }
    return true;
}

bool DeviceVk::choosePhysical() {
    const std::vector<DeviceCandidate> candidates = listDevices(instance, canPresent);
    const DeviceChoice choice = chooseDevice(candidates);
    // Stored before the check, since there may be a reason in both cases: no device was fit, or
    // one was chosen while others were passed over.
    passedOver = choice.passedOver;
    if(!choice.device) {
        fprintf(stderr, "gpu: no device of Vulkan 1.3 is here: %s\n", passedOver.c_str());
        return false;
    }
    // The candidates end with this function, so what is needed later is copied into members.
    physical = choice.device->physical;
    properties = choice.device->properties;
    family = choice.family;
    if(!passedOver.empty())
        fprintf(stderr, "gpu: %s draws: %s\n", properties.deviceName, passedOver.c_str());
    VkPhysicalDeviceDriverProperties driver = { VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_DRIVER_PROPERTIES };
    VkPhysicalDeviceProperties2 more = { VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_PROPERTIES_2 };
    // The driver's identity is not among the plain properties; it is only filled in through this
    // chain.
    more.pNext = &driver;
    vkGetPhysicalDeviceProperties2(physical, &more);
    // The validation layer cannot know what a driver does of its own accord.
    keepsPassesInOrder = driver.driverID == VK_DRIVER_ID_MESA_LLVMPIPE && !wantsValidation();
    return true;
}

bool DeviceVk::openDevice() {
    // Holds everything that the device offers. Only what is copied into wanted below gets enabled.
    vkGetPhysicalDeviceFeatures(physical, &features);

    const float priority = 1.0f;
    VkDeviceQueueCreateInfo queue = { VK_STRUCTURE_TYPE_DEVICE_QUEUE_CREATE_INFO };
    queue.queueFamilyIndex = family;
    queue.queueCount = 1;
    queue.pQueuePriorities = &priority;

    VkPhysicalDeviceVulkan13Features features13 = { VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_VULKAN_1_3_FEATURES };
    // These three, and timelineSemaphore below, are asked for without a check, because Vulkan 1.3
    // demands them of every device.
    features13.synchronization2 = VK_TRUE;
    features13.dynamicRendering = VK_TRUE;
    features13.maintenance4 = VK_TRUE; // how compiled compute functions state their group size
    VkPhysicalDeviceVulkan12Features features12 = { VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_VULKAN_1_2_FEATURES };
    features12.timelineSemaphore = VK_TRUE;
    features12.pNext = &features13;
    VkPhysicalDeviceFeatures2 wanted = { VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_FEATURES_2 };
    // Optional features are copied from what the device offers: asking for one that it lacks would
    // make vkCreateDevice fail. Code that uses one of them must look at features first.
    wanted.features.samplerAnisotropy = features.samplerAnisotropy;
    wanted.features.textureCompressionBC = features.textureCompressionBC;
    wanted.features.independentBlend = features.independentBlend;
    wanted.features.shaderStorageImageWriteWithoutFormat = features.shaderStorageImageWriteWithoutFormat;
    // The chain runs from wanted through features12 to features13. As the base features travel in
    // it too, info.pEnabledFeatures has to stay null.
    wanted.pNext = &features12;

    std::vector<const char *> extensions = { VK_KHR_PUSH_DESCRIPTOR_EXTENSION_NAME };
    if(canPresent)
        extensions.push_back(VK_KHR_SWAPCHAIN_EXTENSION_NAME);
    VkDeviceCreateInfo info = { VK_STRUCTURE_TYPE_DEVICE_CREATE_INFO };
    info.pNext = &wanted;
    info.queueCreateInfoCount = 1;
    info.pQueueCreateInfos = &queue;
    info.enabledExtensionCount = uint32_t(extensions.size());
    info.ppEnabledExtensionNames = extensions.data();
    if(!succeeded(vkCreateDevice(physical, &info, nullptr, &device), "open the device"))
        return false;
    // The loader need not export functions of device extensions, so this one is fetched by name.
    pushDescriptorSet =
        reinterpret_cast<PFN_vkCmdPushDescriptorSetKHR>(vkGetDeviceProcAddr(device, "vkCmdPushDescriptorSetKHR"));

    const VkPipelineCacheCreateInfo cache = { VK_STRUCTURE_TYPE_PIPELINE_CACHE_CREATE_INFO };
    vkCreatePipelineCache(device, &cache, nullptr, &pipelineCache); // without one, pipelines are made all the same
    memory.init(physical, device);
    return submissions.init(*this);
}

bool DeviceVk::makeLayouts() {
    struct Kind {
        VkShaderStageFlags readsBlocks, readsTextures;
        uint32_t numTextures, numImages;
        VkDescriptorSetLayout *set;
        VkPipelineLayout *layout;
    };
    // Draws read blocks in the vertex stage and textures in the fragment stage, and have no
    // images. Dispatches read everything in the compute stage.
    const Kind kinds[] = { { VK_SHADER_STAGE_VERTEX_BIT, VK_SHADER_STAGE_FRAGMENT_BIT, NUM_FRAGMENT_TEXTURES, 0,
                             &drawSet, &drawLayout },
                           { VK_SHADER_STAGE_COMPUTE_BIT, VK_SHADER_STAGE_COMPUTE_BIT, NUM_TEXTURES, NUM_IMAGES,
                             &dispatchSet, &dispatchLayout } };
    for(const Kind &kind : kinds) {
        std::vector<VkDescriptorSetLayoutBinding> bindings;
        // Every element gets a binding of its own with a count of 1, so texture 2 lies at
        // TEXTURE_BINDING + 2. A count of 0 adds nothing, which is how draws go without images.
        const auto add = [&](uint32_t first, uint32_t count, VkDescriptorType type, VkShaderStageFlags stages) {
            for(uint32_t i = 0; i < count; i++)
                bindings.push_back({ first + i, type, 1, stages, nullptr });
        };
        add(BLOCKS_BINDING, 1, VK_DESCRIPTOR_TYPE_UNIFORM_BUFFER, kind.readsBlocks);
        add(TEXTURE_BINDING, kind.numTextures, VK_DESCRIPTOR_TYPE_COMBINED_IMAGE_SAMPLER, kind.readsTextures);
        add(IMAGE_BINDING, kind.numImages, VK_DESCRIPTOR_TYPE_STORAGE_IMAGE, kind.readsTextures);
        VkDescriptorSetLayoutCreateInfo set = { VK_STRUCTURE_TYPE_DESCRIPTOR_SET_LAYOUT_CREATE_INFO };
        // Descriptors of such a set are written straight into the command buffer, so there is no
        // pool, and no set to allocate or to keep until the work ran.
        set.flags = VK_DESCRIPTOR_SET_LAYOUT_CREATE_PUSH_DESCRIPTOR_BIT_KHR;
        set.bindingCount = uint32_t(bindings.size());
        set.pBindings = bindings.data();
        // Stages and size must agree with InputsVk::push(): draws push the whole struct,
        // dispatches only the offsets. Having images is what marks the compute kind here.
        const VkPushConstantRange pushed = { kind.readsBlocks, 0, InputsVk::pushedSize(kind.numImages > 0) };
        VkPipelineLayoutCreateInfo layout = { VK_STRUCTURE_TYPE_PIPELINE_LAYOUT_CREATE_INFO };
        layout.setLayoutCount = 1;
        // Only points to the handle, which is still null here. The first call below fills it
        // before the second one reads it, so their order matters.
        layout.pSetLayouts = kind.set;
        layout.pushConstantRangeCount = 1;
        layout.pPushConstantRanges = &pushed;
        if(!succeeded(vkCreateDescriptorSetLayout(device, &set, nullptr, kind.set), "describe the shaders' inputs") ||
           !succeeded(vkCreatePipelineLayout(device, &layout, nullptr, kind.layout), "describe the shaders' inputs"))
            return false;
    }
    return true;
}

Ref<DeviceVk> DeviceVk::create() {
    Ref<DeviceVk> self = Ref<DeviceVk>::adopt(new DeviceVk);
    // The first step that fails skips the rest. The destructor then clears up what the earlier
    // ones made, since the handles start out null and Vulkan ignores null handles in its destroy
    // calls.
    if(!self->openInstance() || !self->choosePhysical() || !self->openDevice() || !self->makeLayouts()) {
        self->stop();
        return nullptr;
    }
    if(self->isCpu()) {
        // The driver takes and returns large pieces of memory for every frame. Kept by malloc, their pages need not be
        // cleared anew each time.
        mallopt(M_MMAP_THRESHOLD, 32 << 20);
        // Free memory at the top of the heap goes back to the system only beyond 1 GiB. The line
        // after this makes the heap grow by 16 MiB more than was asked for, so it grows less
        // often.
        mallopt(M_TRIM_THRESHOLD, 1 << 30);
        mallopt(M_TOP_PAD, 16 << 20);
    }

    self->whiteTexture = self->newTexture({ .label = "white" });
    self->plainSampler = self->newSampler({});
    // As long as the range that pushDescriptors() binds from offset 0. With all offsets at 0,
    // shaders read zeros from it until a first block is set.
    self->zeroBuffer = self->newBuffer(BLOCKS_LENGTH, "zero");
    if(!self->whiteTexture || !self->plainSampler || !self->zeroBuffer) {
        self->stop();
        return nullptr;
    }
    // White leaves a colour unchanged when a shader multiplies by a texture that nobody set.
    self->whiteTexture->write(0, "\xFF\xFF\xFF\xFF", 4);
    memset(self->zeroBuffer->contents(), 0, self->zeroBuffer->length());
    return self;
}

void DeviceVk::stop() {
    submissions.stop();
    whiteTexture = nullptr;
    plainSampler = nullptr;
    zeroBuffer = nullptr;
}

void DeviceVk::abandon() {
    stop();
    m_abandoned = hasOtherOwners();
}

DeviceVk::~DeviceVk() {
    // Leaves every handle as it is, since the driver may be gone or may never answer again.
    if(isAbandoned())
        return;
    // Tested apart from the instance, because opening may have failed between the two. What was
    // made from the device goes before it, and the messenger goes before the instance.
    if(device) {
        for(VkPipelineLayout layout : { drawLayout, dispatchLayout })
            vkDestroyPipelineLayout(device, layout, nullptr);
        for(VkDescriptorSetLayout set : { drawSet, dispatchSet })
            vkDestroyDescriptorSetLayout(device, set, nullptr);
        vkDestroyPipelineCache(device, pipelineCache, nullptr);
        memory.term();
        vkDestroyDevice(device, nullptr);
    }
    if(m_messenger) {
        PFN_vkDestroyDebugUtilsMessengerEXT destroy;
        load(destroy, instance, "vkDestroyDebugUtilsMessengerEXT");
        destroy(instance, m_messenger, nullptr);
    }
    if(instance)
        vkDestroyInstance(instance, nullptr);
}

void DeviceVk::setName(VkObjectType type, uint64_t handle, const char *name) const {
    if(!setObjectName || !name)
        return;
    VkDebugUtilsObjectNameInfoEXT info = { VK_STRUCTURE_TYPE_DEBUG_UTILS_OBJECT_NAME_INFO_EXT };
    info.objectType = type;
    info.objectHandle = handle;
    info.pObjectName = name;
    setObjectName(device, &info);
}

// Ends the device before the driver's own exit handlers run, which came with the driver and so run later.
struct DefaultDevice {
    Ref<DeviceVk> device = DeviceVk::create();
    ~DefaultDevice() {
        if(device)
            device->abandon();
    }
};

Ref<Device> Device::systemDefault() {
    // Made by the first call, and only once even if several threads come together. A failure is
    // final: later calls return null without another attempt.
    static DefaultDevice theDefault;
    return Ref<Device>(theDefault.device.get());
}

const char *Device::name() const { return static_cast<const DeviceVk *>(this)->properties.deviceName; }

bool Device::isCpu() const {
    return static_cast<const DeviceVk *>(this)->properties.deviceType == VK_PHYSICAL_DEVICE_TYPE_CPU;
}

bool Device::supportsSamples(uint32_t samples) const {
    const VkPhysicalDeviceLimits &limits = static_cast<const DeviceVk *>(this)->properties.limits;
    // A power of two shares no bit with the number below it: 4 & 3 is 0, but 6 & 5 is 4. Zero
    // would pass that test, so it is ruled out first.
    const bool isPowerOfTwo = samples && !(samples & (samples - 1));
    // In these masks the bit for a number of samples has that number as its value, so 4 tests the
    // bit for 4 samples. Colour, depth and stencil must all have it.
    return isPowerOfTwo && (samples & limits.framebufferColorSampleCounts & limits.framebufferDepthSampleCounts &
                            limits.framebufferStencilSampleCounts);
}

bool Device::isLost() const { return static_cast<const DeviceVk *>(this)->submissions.isLost(); }

void Device::setDrawing(bool isOn) { static_cast<DeviceVk *>(this)->isDrawing = isOn; }

uint32_t Device::largestTexture() const {
    return static_cast<const DeviceVk *>(this)->properties.limits.maxImageDimension2D;
}

bool Device::supportsBlockCompression() const {
    // What the device offers is also what is enabled, because openDevice() copies this very flag.
    return static_cast<const DeviceVk *>(this)->features.textureCompressionBC;
}

} // namespace gpu
