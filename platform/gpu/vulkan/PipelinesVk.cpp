#include "gpu/vulkan/PipelinesVk.h"
#include <array>
#include <cstddef>
#include <cstring>

namespace gpu {

static const VkSpecializationMapEntry constantPlaces[] = { { 0, 0, 4 }, { 1, 4, 4 }, { 2, 8, 4 }, { 3, 12, 4 } };

FunctionVk::FunctionVk(DeviceVk &device, VkShaderModule module, uint32_t constants)
    : m_device(&device), m_module(module) {
    for(uint32_t i = 0; i < std::size(m_constants); i++)
        m_constants[i] = constants >> i & 1;
    m_info = { uint32_t(std::size(constantPlaces)), constantPlaces, sizeof m_constants, m_constants };
}

FunctionVk::~FunctionVk() {
    if(!m_device->isAbandoned())
        vkDestroyShaderModule(m_device->device, m_module, nullptr);
}

VkPipelineShaderStageCreateInfo FunctionVk::stage(VkShaderStageFlagBits stage) const {
    VkPipelineShaderStageCreateInfo info = { VK_STRUCTURE_TYPE_PIPELINE_SHADER_STAGE_CREATE_INFO };
    info.stage = stage;
    info.module = m_module;
    info.pName = "main";
    info.pSpecializationInfo = &m_info;
    return info;
}

Ref<Library> Device::newLibrary(const ShaderImage &image, std::string *error) {
    if(!image.functions || !image.numFunctions) {
        if(error)
            *error = "it holds no functions";
        return nullptr;
    }
    return Ref<Library>::adopt(new LibraryVk(vk(*this), image));
}

Ref<Function> Library::function(const char *name, uint32_t constants, std::string *error) {
    LibraryVk &self = *static_cast<LibraryVk *>(this);
    for(size_t i = 0; i < self.m_image.numFunctions; i++) {
        const ShaderImage::Function &function = self.m_image.functions[i];
        if(!name || strcmp(function.name, name) != 0)
            continue;
        VkShaderModuleCreateInfo info = { VK_STRUCTURE_TYPE_SHADER_MODULE_CREATE_INFO };
        info.codeSize = function.size;
        info.pCode = function.code;
        VkShaderModule module;
        const VkResult result = vkCreateShaderModule(self.m_device->device, &info, nullptr, &module);
        if(result == VK_SUCCESS)
            return Ref<Function>::adopt(new FunctionVk(*self.m_device, module, constants));
        if(error)
            *error = resultText(result);
        return nullptr;
    }
    if(error)
        *error = "not found";
    return nullptr;
}

RenderPipelineVk::RenderPipelineVk(DeviceVk &device, const RenderPipelineDesc &desc)
    : m_device(&device), m_vertex(desc.vertex), m_fragment(desc.fragment), m_desc(desc) {
    if(desc.layout)
        m_layout = *desc.layout;
    m_desc.layout = &m_layout;
    m_desc.label = nullptr;
}

RenderPipelineVk::~RenderPipelineVk() {
    if(m_device->isAbandoned())
        return;
    for(VkPipeline pipeline : m_pipelines)
        vkDestroyPipeline(m_device->device, pipeline, nullptr);
}

VkPipeline RenderPipelineVk::make(Kind kind) {
    std::call_once(m_wasTried[kind], [&] { succeeded(create(kind), "make a pipeline"); });
    return m_pipelines[kind];
}

void RenderPipeline::make(Primitive primitive) {
    static_cast<RenderPipelineVk *>(this)->make(RenderPipelineVk::kind(primitive));
}

namespace {

// How vertices are read. Binding 0 has a record for each vertex; all vertices read the same bytes of binding 1.
struct VertexInput {
    VkVertexInputAttributeDescription attributes[NUM_ATTRIBUTES];
    VkVertexInputBindingDescription bindings[2];
    VkPipelineVertexInputStateCreateInfo info = { VK_STRUCTURE_TYPE_PIPELINE_VERTEX_INPUT_STATE_CREATE_INFO };

    explicit VertexInput(const VertexLayout &layout) {
        bool usesVertices = false, usesConstants = false;
        for(uint32_t i = 0; i < NUM_ATTRIBUTES; i++) {
            const VertexLayout::Attribute &attribute = layout.attributes[i];
            if(!attribute.used)
                continue;
            attributes[info.vertexAttributeDescriptionCount++] = { i, attribute.constant,
                                                                   vkVertexFormat(attribute.format), attribute.offset };
            (attribute.constant ? usesConstants : usesVertices) = true;
        }
        if(usesVertices)
            bindings[info.vertexBindingDescriptionCount++] = { 0, layout.stride, VK_VERTEX_INPUT_RATE_VERTEX };
        if(usesConstants)
            bindings[info.vertexBindingDescriptionCount++] = { 1, 0, VK_VERTEX_INPUT_RATE_VERTEX };
        info.pVertexBindingDescriptions = bindings;
        info.pVertexAttributeDescriptions = attributes;
    }
    VertexInput(const VertexInput &) = delete; // the record points into it
};

// What is drawn into, and how colours mix with those that are there.
struct Targets {
    VkPipelineColorBlendAttachmentState blends[MAX_COLOUR_TARGETS] = {};
    VkFormat formats[MAX_COLOUR_TARGETS] = {};
    VkPipelineColorBlendStateCreateInfo blending = { VK_STRUCTURE_TYPE_PIPELINE_COLOR_BLEND_STATE_CREATE_INFO };
    VkPipelineRenderingCreateInfo rendering = { VK_STRUCTURE_TYPE_PIPELINE_RENDERING_CREATE_INFO };

    explicit Targets(const RenderPipelineDesc &desc) {
        uint32_t numTargets = 0;
        for(uint32_t i = 0; i < MAX_COLOUR_TARGETS; i++) {
            const ColourTargetDesc &target = desc.colour[i];
            if(target.format == PixelFormat::NONE)
                continue;
            numTargets = i + 1;
            formats[i] = formatInfo(target.format).vk;
            blends[i].blendEnable = target.blending;
            blends[i].srcColorBlendFactor = vkBlend(target.srcColour);
            blends[i].dstColorBlendFactor = vkBlend(target.dstColour);
            blends[i].srcAlphaBlendFactor = vkBlend(target.srcAlpha);
            blends[i].dstAlphaBlendFactor = vkBlend(target.dstAlpha);
            blends[i].colorWriteMask = target.write ? 0xF : 0;
        }
        blending.attachmentCount = numTargets;
        blending.pAttachments = blends;
        rendering.colorAttachmentCount = numTargets;
        rendering.pColorAttachmentFormats = formats;
        if(hasDepth(desc.depthFormat))
            rendering.depthAttachmentFormat = formatInfo(desc.depthFormat).vk;
        if(hasStencil(desc.depthFormat))
            rendering.stencilAttachmentFormat = formatInfo(desc.depthFormat).vk;
    }
    Targets(const Targets &) = delete; // the records point into it
};

} // namespace

VkResult RenderPipelineVk::create(Kind kind) {
    VkPipelineShaderStageCreateInfo stages[2];
    uint32_t numStages = 0;
    stages[numStages++] = static_cast<FunctionVk &>(*m_vertex).stage(VK_SHADER_STAGE_VERTEX_BIT);
    if(m_fragment)
        stages[numStages++] = static_cast<FunctionVk &>(*m_fragment).stage(VK_SHADER_STAGE_FRAGMENT_BIT);
    const VertexInput vertexInput(m_layout);
    const Targets targets(m_desc);

    static const VkPrimitiveTopology topologies[NUM_KINDS] = { VK_PRIMITIVE_TOPOLOGY_POINT_LIST,
                                                               VK_PRIMITIVE_TOPOLOGY_LINE_LIST,
                                                               VK_PRIMITIVE_TOPOLOGY_TRIANGLE_LIST };
    VkPipelineInputAssemblyStateCreateInfo assembly = { VK_STRUCTURE_TYPE_PIPELINE_INPUT_ASSEMBLY_STATE_CREATE_INFO };
    assembly.topology = topologies[kind];

    VkPipelineViewportStateCreateInfo viewport = { VK_STRUCTURE_TYPE_PIPELINE_VIEWPORT_STATE_CREATE_INFO };
    viewport.viewportCount = 1;
    viewport.scissorCount = 1;
    VkPipelineRasterizationStateCreateInfo raster = { VK_STRUCTURE_TYPE_PIPELINE_RASTERIZATION_STATE_CREATE_INFO };
    raster.frontFace = VK_FRONT_FACE_COUNTER_CLOCKWISE;
    raster.lineWidth = 1.0f;
    VkPipelineMultisampleStateCreateInfo samples = { VK_STRUCTURE_TYPE_PIPELINE_MULTISAMPLE_STATE_CREATE_INFO };
    samples.rasterizationSamples = VkSampleCountFlagBits(m_desc.samples);
    VkPipelineDepthStencilStateCreateInfo depth = { VK_STRUCTURE_TYPE_PIPELINE_DEPTH_STENCIL_STATE_CREATE_INFO };

    static const VkDynamicState dynamicStates[] = {
        VK_DYNAMIC_STATE_VIEWPORT,           VK_DYNAMIC_STATE_SCISSOR,
        VK_DYNAMIC_STATE_CULL_MODE,          VK_DYNAMIC_STATE_PRIMITIVE_TOPOLOGY,
        VK_DYNAMIC_STATE_DEPTH_TEST_ENABLE,  VK_DYNAMIC_STATE_DEPTH_WRITE_ENABLE,
        VK_DYNAMIC_STATE_DEPTH_COMPARE_OP,   VK_DYNAMIC_STATE_STENCIL_TEST_ENABLE,
        VK_DYNAMIC_STATE_STENCIL_OP,         VK_DYNAMIC_STATE_STENCIL_COMPARE_MASK,
        VK_DYNAMIC_STATE_STENCIL_WRITE_MASK, VK_DYNAMIC_STATE_STENCIL_REFERENCE,
    };
    VkPipelineDynamicStateCreateInfo dynamic = { VK_STRUCTURE_TYPE_PIPELINE_DYNAMIC_STATE_CREATE_INFO };
    dynamic.dynamicStateCount = uint32_t(std::size(dynamicStates));
    dynamic.pDynamicStates = dynamicStates;

    VkGraphicsPipelineCreateInfo info = { VK_STRUCTURE_TYPE_GRAPHICS_PIPELINE_CREATE_INFO };
    info.pNext = &targets.rendering;
    info.stageCount = numStages;
    info.pStages = stages;
    info.pVertexInputState = &vertexInput.info;
    info.pInputAssemblyState = &assembly;
    info.pViewportState = &viewport;
    info.pRasterizationState = &raster;
    info.pMultisampleState = &samples;
    info.pDepthStencilState = &depth;
    info.pColorBlendState = &targets.blending;
    info.pDynamicState = &dynamic;
    info.layout = m_device->drawLayout;
    return vkCreateGraphicsPipelines(m_device->device, m_device->pipelineCache, 1, &info, nullptr, &m_pipelines[kind]);
}

static Ref<RenderPipeline> refuse(std::string *error, std::string reason) {
    if(error)
        *error = std::move(reason);
    return nullptr;
}

Ref<RenderPipeline> Device::newRenderPipeline(const RenderPipelineDesc &desc, std::string *error) {
    if(!desc.vertex)
        return refuse(error, "no vertex function");
    if(!supportsSamples(desc.samples))
        return refuse(error, "the device does not draw " + std::to_string(desc.samples) + " samples");
    return Ref<RenderPipeline>::adopt(new RenderPipelineVk(vk(*this), desc));
}

ComputePipelineVk::~ComputePipelineVk() {
    if(!m_device->isAbandoned())
        vkDestroyPipeline(m_device->device, pipeline, nullptr);
}

Ref<ComputePipeline> Device::newComputePipeline(Function *function, std::string *error) {
    DeviceVk &self = vk(*this);
    VkPipeline pipeline = VK_NULL_HANDLE;
    VkResult result = VK_ERROR_UNKNOWN;
    if(function) {
        VkComputePipelineCreateInfo info = { VK_STRUCTURE_TYPE_COMPUTE_PIPELINE_CREATE_INFO };
        info.stage = static_cast<FunctionVk *>(function)->stage(VK_SHADER_STAGE_COMPUTE_BIT);
        info.layout = self.dispatchLayout;
        result = vkCreateComputePipelines(self.device, self.pipelineCache, 1, &info, nullptr, &pipeline);
    }
    if(result == VK_SUCCESS)
        return Ref<ComputePipeline>::adopt(new ComputePipelineVk(self, pipeline));
    if(error)
        *error = function ? resultText(result) : "no function";
    return nullptr;
}

} // namespace gpu
