#pragma once

#include "gpu/vulkan/DeviceVk.h"
#include <mutex>
#include <vector>

namespace gpu {

class FunctionVk final : public Function {
public:
    FunctionVk(DeviceVk &device, VkShaderModule module, uint32_t constants);
    ~FunctionVk() override;

    // Valid while this object stays where it is.
    VkPipelineShaderStageCreateInfo stage(VkShaderStageFlagBits stage) const;

private:
    Ref<DeviceVk> m_device;
    VkShaderModule m_module;
    VkBool32 m_constants[4];
    VkSpecializationInfo m_info;
};

class LibraryVk final : public Library {
public:
    LibraryVk(DeviceVk &device, const ShaderImage &image) : m_device(&device), m_image(image) {}

private:
    friend class Library;
    Ref<DeviceVk> m_device;
    const ShaderImage &m_image;
};

class RenderPipelineVk final : public RenderPipeline {
public:
    RenderPipelineVk(DeviceVk &device, const RenderPipelineDesc &desc);
    ~RenderPipelineVk() override;

    // Vulkan wants to know beforehand whether points, lines or triangles come.
    VkPipeline get(Primitive primitive) {
        const VkPipeline ready = m_pipelines[kind(primitive)];
        return ready ? ready : make(kind(primitive));
    }

    const RenderPipelineDesc &desc() const { return m_desc; }

private:
    enum Kind { POINTS, LINES, TRIANGLES, NUM_KINDS };
    static Kind kind(Primitive primitive) {
        if(primitive >= Primitive::TRIANGLES)
            return TRIANGLES;
        return primitive == Primitive::POINTS ? POINTS : LINES;
    }
    friend class RenderPipeline;
    VkPipeline make(Kind kind);
    VkResult create(Kind kind);

    Ref<DeviceVk> m_device;
    Ref<Function> m_vertex, m_fragment;
    RenderPipelineDesc m_desc;
    VertexLayout m_layout;
    VkPipeline m_pipelines[NUM_KINDS] = {};
    std::once_flag m_wasTried[NUM_KINDS];
};

class ComputePipelineVk final : public ComputePipeline {
public:
    ComputePipelineVk(DeviceVk &device, VkPipeline pipeline) : pipeline(pipeline), m_device(&device) {}
    ~ComputePipelineVk() override;

    const VkPipeline pipeline;

private:
    Ref<DeviceVk> m_device;
};

} // namespace gpu
