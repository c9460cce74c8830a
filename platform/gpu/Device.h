#pragma once

#include "gpu/CommandBuffer.h"
#include "gpu/Layer.h"
#include "gpu/Object.h"
#include "gpu/Resources.h"
#include "gpu/Shaders.h"
#include "gpu/Types.h"
#include <string>

namespace platform {
class Window;
}

namespace gpu {

// The device that draws, and the maker of everything that lives on it.
// Objects may be made on any thread. What cannot be made is null, and the reason stands in error where there is one;
// otherwise one sentence on standard error names what is missing.
class Device : public Object {
public:
    // The best device of this computer: always the same one, made by the first call. Null when nothing here can draw;
    // standard error then says what is missing.
    static Ref<Device> systemDefault();
    // Better devices that do not draw, each with the reason; "" when there are none. Once the first call was made.
    static const char *whatWasPassedOver();

    // Reports of wrong calls so far: of this layer, and of Vulkan's validation layer, which listens when PELTO_VALIDATE
    // is set. They stand on standard error; a test expects none.
    static int numReports();

    const char *name() const;
    bool isCpu() const;                           // no GPU: the processor draws, and pixels are what costs
    bool supportsSamples(uint32_t samples) const; // for colour and depth alike
    bool supportsBlockCompression() const;
    uint32_t largestTexture() const; // pixels a side

    // It failed, or did not finish its work in five minutes, and draws no more. Everything still answers and nothing
    // waits for it, so that the program can end as it should.
    bool isLost() const;

    // Until it is switched on again, passes only clear their targets: for frames that nobody will see.
    void setDrawing(bool isOn);

    Ref<Queue> newQueue();
    Ref<Buffer> newBuffer(size_t length, const char *label = nullptr);
    // Bytes that stay as they are, in the device's own memory where it has some: contents() is null.
    Ref<Buffer> newFilledBuffer(const void *bytes, size_t length, const char *label = nullptr);
    Ref<Texture> newTexture(const TextureDesc &desc);
    Ref<Sampler> newSampler(const SamplerDesc &desc);
    Ref<DepthStencilState> newDepthStencilState(const DepthStencilDesc &desc);
    Ref<Library> newLibrary(const ShaderImage &image, std::string *error = nullptr);
    Ref<RenderPipeline> newRenderPipeline(const RenderPipelineDesc &desc, std::string *error = nullptr);
    Ref<ComputePipeline> newComputePipeline(Function *function, std::string *error = nullptr);

    // What a window shows. Without a window, or with one that has no display behind it, the pictures stay in memory.
    Ref<Layer> newLayer(platform::Window *window);

protected:
    Device() = default;
};

} // namespace gpu
