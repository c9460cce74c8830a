#pragma once

#include "gpu/Device.h"
#include <cstdint>
#include <gtest/gtest.h>
#include <string>
#include <vector>

// A small picture to draw into and to look at afterwards.
class Canvas {
public:
    explicit Canvas(uint32_t width = 64, uint32_t height = 64, gpu::PixelFormat format = gpu::PixelFormat::RGBA8);
    ~Canvas(); // the validation layer had nothing to say

    gpu::Ref<gpu::Device> device;
    gpu::Ref<gpu::Queue> queue;
    gpu::Ref<gpu::Library> library;
    gpu::Ref<gpu::Texture> target;
    gpu::Ref<gpu::CommandBuffer> commands; // the open one

    gpu::Ref<gpu::Buffer> buffer(const void *bytes, size_t length);
    template <class T>
    gpu::Ref<gpu::Buffer> buffer(const std::vector<T> &items) {
        return buffer(items.data(), items.size() * sizeof(T));
    }

    // A pipeline of two test functions for vertices of four floats, into the target; adjust changes it further.
    gpu::Ref<gpu::RenderPipeline> pipeline(const char *vertex, const char *fragment,
                                           void (*adjust)(gpu::RenderPipelineDesc &) = nullptr);
    gpu::RenderPass pass() const; // cleared to black

    void run(); // commits, waits, opens the next command buffer

    // After everything encoded so far. Bytes as the format has them.
    std::vector<uint8_t> read(gpu::Texture *texture, uint32_t level = 0);
    template <class T>
    std::vector<T> readAs(gpu::Texture *texture, uint32_t level = 0) {
        const std::vector<uint8_t> bytes = read(texture, level);
        const T *begin = reinterpret_cast<const T *>(bytes.data());
        return { begin, begin + bytes.size() / sizeof(T) };
    }
    uint32_t pixel(uint32_t x, uint32_t y); // 0xRRGGBBAA of the target
};

void writePng(const std::string &path, const std::vector<uint8_t> &rgba, uint32_t width, uint32_t height);
