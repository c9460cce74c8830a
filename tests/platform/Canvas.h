#pragma once

#include "gpu/Device.h"
#include <cstdint>
#include <functional>
#include <gtest/gtest.h>
#include <string>
#include <vector>

struct Vertex {
    float position[4];
    float value[4];
};

// A small picture to draw into and to look at afterwards.
class Canvas {
public:
    explicit Canvas(uint32_t width, uint32_t height, gpu::PixelFormat format = gpu::PixelFormat::RGBA8);
    ~Canvas();

    int expectedReports = 0; // of wrong calls, by this layer or the validation layer
    int countReports() const { return gpu::Device::numReports() - m_reportsBefore; }

    gpu::Ref<gpu::Device> device;
    gpu::Ref<gpu::Queue> queue;
    gpu::Ref<gpu::Library> library;
    gpu::Ref<gpu::Texture> target;
    gpu::Ref<gpu::CommandBuffer> commands; // the open one

    gpu::Ref<gpu::Texture> texture(uint32_t width, uint32_t height, const void *pixels,
                                   gpu::PixelFormat format = gpu::PixelFormat::RGBA8);
    gpu::Ref<gpu::Buffer> buffer(const void *bytes, size_t length);

    // Draws Vertex records into the target; adjust changes the rest.
    gpu::Ref<gpu::RenderPipeline> pipeline(const char *fragment,
                                           const std::function<void(gpu::RenderPipelineDesc &)> &adjust = nullptr,
                                           uint32_t constants = 0);
    gpu::RenderPass pass() const; // the target, cleared to zeros
    void draw(gpu::RenderEncoder &encoder, const std::vector<Vertex> &vertices,
              gpu::Primitive primitive = gpu::Primitive::TRIANGLES);

    void run(); // commits, waits, opens the next command buffer

    // After everything encoded so far; rows without padding.
    template <class T>
    std::vector<T> read(gpu::Texture *texture, uint32_t level = 0) {
        const std::vector<uint8_t> bytes = readBytes(texture, level);
        const T *begin = reinterpret_cast<const T *>(bytes.data());
        return { begin, begin + bytes.size() / sizeof(T) };
    }
    std::vector<uint8_t> readBytes(gpu::Texture *texture, uint32_t level);
    uint32_t pixel(uint32_t x, uint32_t y); // 0xRRGGBBAA of an RGBA8 target

private:
    int m_reportsBefore = gpu::Device::numReports(); // of other tests
};

// A rectangle of two triangles in clip space; the value goes from (0, 0) at its top left corner to (1, 1).
std::vector<Vertex> quad(float left, float top, float right, float bottom, float depth = 0.0f);
// The same in one colour.
std::vector<Vertex> colouredQuad(float left, float top, float right, float bottom, float depth,
                                 const std::vector<float> &rgba);
