/*
 * Sets up a device, a queue, a shader library and a small render target for a GPU test, and brings
 * the results back to the CPU. Tests encode into the shared open command buffer. A read adds a
 * blit behind that work, submits both and waits, so it sees what was encoded before it. Submitting
 * replaces the command buffer, so later passes must come from the new one. When the canvas goes,
 * the reports counted since its creation must match the number the test expects.
 */
#include "Canvas.h"
#include "shaders/testShaders.h"
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <stdexcept>

using namespace gpu;

Canvas::Canvas(uint32_t width, uint32_t height, PixelFormat format) {
    // The last argument leaves a value that is already set alone, so a test can choose its own by
    // calling setenv before it makes a Canvas.
    setenv("PELTO_VALIDATE", "1", 0); // unless a test wants the driver as players have it
    device = Device::systemDefault();
    if(!device)
        throw std::runtime_error("no device");
    queue = device->newQueue();
    library = device->newLibrary(testShaders);
    target = device->newTexture(
        { .format = format, .width = width, .height = height, .usage = USAGE_READ | USAGE_TARGET, .label = "canvas" });
    commands = queue->commandBuffer();
}

// The starting count is a member initialiser and so is taken before the constructor body runs:
// reports made while creating the device or the target count too.
Canvas::~Canvas() { EXPECT_EQ(countReports(), expectedReports); }

Ref<Texture> Canvas::texture(uint32_t width, uint32_t height, const void *pixels, PixelFormat format) {
    Ref<Texture> result = device->newTexture({ .format = format, .width = width, .height = height });
    // The pixels must lie in rows without padding, since the stride given here is the bare row
    // length.
    result->write(0, pixels, bytesPerRow(format, width));
    return result;
}

Ref<Buffer> Canvas::buffer(const void *bytes, size_t length) {
    Ref<Buffer> result = device->newBuffer(length);
    memcpy(result->contents(), bytes, length);
    return result;
}

// adjust runs after the defaults are filled in, so a test can replace any of them, the layout and
// vertex function included. The description holds bare pointers: what adjust puts there must live
// until newRenderPipeline has returned.
Ref<RenderPipeline> Canvas::pipeline(const char *fragment, const std::function<void(RenderPipelineDesc &)> &adjust,
                                     uint32_t constants) {
    const Ref<Function> vertexFunction = library->function("inputs_vs");
    const Ref<Function> fragmentFunction = library->function(fragment, constants);
    VertexLayout layout;
    layout.attributes[0] = { .used = true, .offset = offsetof(Vertex, position) };
    layout.attributes[1] = { .used = true, .offset = offsetof(Vertex, value) };
    layout.stride = sizeof(Vertex);
    RenderPipelineDesc desc;
    desc.vertex = vertexFunction.get();
    desc.fragment = fragmentFunction.get();
    desc.layout = &layout;
    desc.colour[0].format = target->format();
    if(adjust)
        adjust(desc);
    std::string error;
    Ref<RenderPipeline> result = device->newRenderPipeline(desc, &error);
    // A failure is recorded but does not stop the test; the caller then gets an empty Ref.
    EXPECT_TRUE(result) << error;
    return result;
}

RenderPass Canvas::pass() const {
    RenderPass pass;
    pass.colour[0].texture = target.get();
    pass.colour[0].load = Load::CLEAR;
    return pass;
}

void Canvas::draw(RenderEncoder &encoder, const std::vector<Vertex> &vertices, Primitive primitive) {
    // This reference to the vertex buffer ends with the statement, long before the commands run,
    // so the encoder has to keep alive what is bound to it.
    encoder.setVertexBuffer(buffer(vertices.data(), vertices.size() * sizeof(Vertex)).get(), 0);
    encoder.draw(primitive, 0, uint32_t(vertices.size()));
}

void Canvas::run() {
    commands->commit();
    commands->waitUntilCompleted();
    commands = queue->commandBuffer();
}

std::vector<uint8_t> Canvas::readBytes(Texture *texture, uint32_t level) {
    // Each level halves both sides, but not below one: level 2 of a 4 by 1 texture is read as 1 by
    // 1.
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
    const std::vector<uint8_t> bytes = read<uint8_t>(target.get());
    const uint8_t *p = &bytes[(y * target->width() + x) * 4];
    // The first byte is widened before the shift because a red of 128 or more would otherwise
    // reach the sign bit of an int.
    return uint32_t(p[0]) << 24 | p[1] << 16 | p[2] << 8 | p[3];
}

std::vector<Vertex> quad(float left, float top, float right, float bottom, float depth) {
    const Vertex topLeft = { { left, top, depth, 1 }, { 0, 0, 0, 1 } };
    const Vertex topRight = { { right, top, depth, 1 }, { 1, 0, 0, 1 } };
    const Vertex bottomLeft = { { left, bottom, depth, 1 }, { 0, 1, 0, 1 } };
    const Vertex bottomRight = { { right, bottom, depth, 1 }, { 1, 1, 0, 1 } };
    // Both triangles run counter-clockwise if left < right and bottom < top. Swapping one pair of
    // edges turns them clockwise, swapping both turns them back.
    return { topLeft, bottomLeft, bottomRight, topLeft, bottomRight, topRight };
}

std::vector<Vertex> colouredQuad(float left, float top, float right, float bottom, float depth,
                                 const std::vector<float> &rgba) {
    std::vector<Vertex> vertices = quad(left, top, right, bottom, depth);
    for(Vertex &vertex : vertices)
        std::copy(rgba.begin(), rgba.end(), vertex.value);
    return vertices;
}
