#include "Canvas.h"
#include "shaders/testShaders.h"
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <lodepng.h>
#include <stdexcept>

using namespace gpu;

Canvas::Canvas(uint32_t width, uint32_t height, PixelFormat format) {
    setenv("PELTO_VALIDATE", "1", 1);
    device = Device::systemDefault();
    if(!device)
        throw std::runtime_error("no device");
    queue = device->newQueue();
    library = device->newLibrary(testShaders);
    target = device->newTexture(
        { .format = format, .width = width, .height = height, .usage = USAGE_READ | USAGE_TARGET, .label = "canvas" });
    commands = queue->commandBuffer();
}

Canvas::~Canvas() { EXPECT_EQ(Device::numValidationReports(), 0); }

Ref<Buffer> Canvas::buffer(const void *bytes, size_t length) {
    Ref<Buffer> result = device->newBuffer(length);
    memcpy(result->contents(), bytes, length);
    return result;
}

Ref<RenderPipeline> Canvas::pipeline(const char *vertex, const char *fragment, void (*adjust)(RenderPipelineDesc &)) {
    std::string error;
    const Ref<Function> vertexFunction = library->function(vertex, 0, &error);
    const Ref<Function> fragmentFunction = library->function(fragment, 0, &error);
    VertexLayout layout;
    layout.attributes[0] = { .used = true, .format = VertexFormat::FLOAT4 };
    layout.stride = 16;
    RenderPipelineDesc desc;
    desc.vertex = vertexFunction.get();
    desc.fragment = fragmentFunction.get();
    desc.layout = &layout;
    desc.colour[0].format = target->format();
    if(adjust)
        adjust(desc);
    Ref<RenderPipeline> result = device->newRenderPipeline(desc, &error);
    EXPECT_TRUE(result) << error;
    return result;
}

RenderPass Canvas::pass() const {
    RenderPass pass;
    pass.colour[0] = { .texture = target.get(), .load = Load::CLEAR };
    return pass;
}

void Canvas::run() {
    commands->commit();
    commands->waitUntilCompleted();
    commands = queue->commandBuffer();
}

std::vector<uint8_t> Canvas::read(Texture *texture, uint32_t level) {
    const uint32_t width = std::max(texture->width() >> level, 1u), height = std::max(texture->height() >> level, 1u);
    const size_t rowBytes = bytesPerRow(texture->format(), width);
    const size_t length = rowBytes * numRows(texture->format(), height);
    const Ref<Buffer> copy = device->newBuffer(length);
    commands->blitEncoder()->copy(texture, level, { 0, 0, width, height }, copy.get(), 0, rowBytes);
    run();
    const uint8_t *bytes = static_cast<const uint8_t *>(copy->contents());
    return { bytes, bytes + length };
}

uint32_t Canvas::pixel(uint32_t x, uint32_t y) {
    const std::vector<uint8_t> bytes = read(target.get());
    const uint8_t *p = &bytes[(y * target->width() + x) * 4];
    return uint32_t(p[0]) << 24 | p[1] << 16 | p[2] << 8 | p[3];
}

void writePng(const std::string &path, const std::vector<uint8_t> &rgba, uint32_t width, uint32_t height) {
    EXPECT_EQ(lodepng::encode(path, rgba, width, height), 0u) << path;
}
