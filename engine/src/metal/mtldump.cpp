#include "metal/mtlglobals.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstring>
#include <memory>
#include <string>
#include <vector>

// Pictures for tools: the frame as the screen shows it, and what the scaler was told.

namespace rw {
namespace mtl {

static MtlGlobals &g = mtlGlobals;

// ---------------------------------------------------------------- copies on their way to the processor

struct Readback {
    gpu::Ref<gpu::Buffer> buffer;
    uint32 width, height, bytesPerPixel;

    const uint8 *pixel(uint32 i) const {
        return static_cast<const uint8 *>(buffer->contents()) + size_t(i) * bytesPerPixel;
    }
    explicit operator bool() const { return buffer != nullptr; }
};

static Readback queueReadback(gpu::Texture *texture) {
    const uint32 width = texture->width(), height = texture->height();
    const uint32 rowBytes = uint32(gpu::bytesPerRow(texture->format(), width));
    const Readback readback = { g.device->newBuffer(size_t(rowBytes) * height, "debug readback"), width, height,
                                rowBytes / width };
    if(!readback)
        return {};
    const gpu::Ref<gpu::BlitEncoder> blit = getCommandBuffer()->blitEncoder("debug readback");
    blit->copy(texture, 0, { 0, 0, width, height }, readback.buffer.get(), 0, rowBytes);
    blit->end();
    return readback;
}

// With the 2D layer, in bytes whatever the scene's format is. Null: no memory.
static gpu::Ref<gpu::Texture> renderForDump(gpu::Texture *source, gpu::Texture *ui, const char *label) {
    const gpu::Ref<gpu::Texture> picture = newPrivateTexture(
        gpu::PixelFormat::RGBA8, g.layer->width(), g.layer->height(), gpu::USAGE_READ | gpu::USAGE_TARGET, label);
    if(picture)
        encodeFinal(picture.get(), source, ui);
    return picture;
}

static Readback queuePicture(gpu::Texture *source, gpu::Texture *ui, const char *label = "dump") {
    const gpu::Ref<gpu::Texture> picture = renderForDump(source, ui, label);
    return picture ? queueReadback(picture.get()) : Readback();
}

// 3 or 4 bytes a pixel.
static void readbackRGB(const Readback &readback, uint8 *out, bool withAlpha) {
    const uint32 numPixels = readback.width * readback.height;
    for(uint32 i = 0; i < numPixels; i++) {
        const uint8 *pixel = readback.pixel(i);
        *out++ = pixel[0];
        *out++ = pixel[1];
        *out++ = pixel[2];
        if(withAlpha)
            *out++ = pixel[3];
    }
}

// ---------------------------------------------------------------- capture

// The frame travels to the processor behind the player's back: nobody waits for it.
struct Capture {
    Readback pixels;
    std::atomic<bool> isThere{ false };
};
static bool captureWanted;
static std::shared_ptr<Capture> capture;
static std::vector<uint8> capturedPixels; // of the last one that was fetched, 3 bytes each

void mfxRequestOutputCapture() {
    captureWanted = true;
    capture = nullptr;
}

bool isCaptureWanted() { return captureWanted; }

void setSeen(bool isSeen) {
    if(mtlGlobals.device)
        mtlGlobals.device->setDrawing(isSeen || captureWanted);
}

void captureOutput(const MtlFrameOutputs &outputs) {
    const Readback pixels = queuePicture(outputs.real.get(), outputs.ui.get(), "output capture");
    if(!pixels) // the next frame may have the memory
        return;
    captureWanted = false;
    capture = std::make_shared<Capture>();
    capture->pixels = pixels;
    getCommandBuffer()->addCompletedHandler([kept = capture](gpu::CommandBuffer &) { kept->isThere = true; });
}

const uint8 *mfxOutputCapture(int32 *width, int32 *height) {
    if(!capture || !capture->isThere)
        return nullptr;
    const Readback pixels = capture->pixels;
    capture = nullptr;
    *width = pixels.width;
    *height = pixels.height;
    capturedPixels.resize(size_t(pixels.width) * pixels.height * 3);
    readbackRGB(pixels, capturedPixels.data(), false);
    return capturedPixels.data();
}

// ---------------------------------------------------------------- dumps

enum DumpBits : uint32 { DUMP_MOTION = 1, DUMP_FRAMES = 2 };

static char dumpName[512];
static uint32 requestedDump;
static struct { Readback motion, objectMotion, depth, interpolated, real, ui; } slots;

void mfxRequestDump(const char *name, uint32 bits) {
    snprintf(dumpName, sizeof(dumpName), "%s", name);
    requestedDump = bits;
}

uint32 takeDumpRequest() {
    const uint32 bits = requestedDump;
    requestedDump = 0;
    return bits;
}

void queueDump(const MtlFrameOutputs &outputs, uint32 bits) {
    slots = {};
    if(bits & DUMP_MOTION && outputs.motion) {
        slots.motion = queueReadback(outputs.motion.get());
        slots.depth = queueReadback(outputs.depthCopy.get());
        if(outputs.objectMotion)
            slots.objectMotion = queueReadback(outputs.objectMotion.get());
    }
    if(bits & DUMP_FRAMES && mtlMfx.scale != 0) {
        if(outputs.interpolated)
            slots.interpolated = queuePicture(outputs.interpolated.get(), outputs.ui.get());
        slots.real = queuePicture(outputs.real.get(), outputs.ui.get());
        if(outputs.ui)
            slots.ui = queueReadback(outputs.ui.get());
    }
}

// Motion x and y, depth, and of what moved by itself its cover, x and y.
struct MotionPixel {
    float32 x, y, depth, ownCover, ownX, ownY;
};

static MotionPixel motionPixel(uint32 i) {
    MotionPixel result = {};
    result.x = fromHalf(slots.motion.pixel(i));
    result.y = fromHalf(slots.motion.pixel(i) + 2);
    memcpy(&result.depth, slots.depth.pixel(i), sizeof(float32));
    if(slots.objectMotion && slots.objectMotion.width == slots.motion.width &&
       slots.objectMotion.height == slots.motion.height) {
        const uint8 *own = slots.objectMotion.pixel(i);
        result.ownCover = fromHalf(own + 6);
        result.ownX = fromHalf(own);
        result.ownY = fromHalf(own + 2);
    }
    return result;
}

static FILE *openDump(const char *ending, std::string &path) {
    path = std::string(dumpName) + ending;
    return fopen(path.c_str(), "wb");
}

static void wrote(const std::string &path) { fprintf(stderr, "MetalFX: wrote %s\n", path.c_str()); }

static void writeMotionArray() {
    std::string path;
    FILE *file = openDump("-motion.npy", path);
    if(!file)
        return;
    char text[128];
    int32 length = snprintf(text, sizeof(text), "{'descr': '<f4', 'fortran_order': False, 'shape': (%u, %u, %d), }",
                            slots.motion.height, slots.motion.width, 6);
    const int32 spaces = ((53 - length) % 64 + 64) % 64;
    const uint16 headerLength = uint16(length + spaces + 1);
    fwrite("\x93NUMPY\x01\x00", 1, 8, file);
    fputc(headerLength & 255, file);
    fputc(headerLength >> 8, file);
    fprintf(file, "%s%*s\n", text, spaces, "");
    for(uint32 i = 0; i < slots.motion.width * slots.motion.height; i++) {
        const MotionPixel pixel = motionPixel(i);
        fwrite(&pixel, sizeof(pixel), 1, file);
    }
    fclose(file);
    wrote(path);
}

template <class T>
static void writeMatJSON(FILE *file, const char *name, const T *values, bool isLast) {
    fprintf(file, "  \"%s\": [", name);
    for(int32 i = 0; i < 16; i++)
        fprintf(file, "%s%.17g", i ? ", " : "", double(values[i]));
    fprintf(file, "]%s\n", isLast ? "" : ",");
}

static void writeMotionRecord(const MtlFrameOutputs &outputs) {
    std::string path;
    FILE *file = openDump("-motion.json", path);
    if(!file)
        return;
    const MfxFrameParams &p = outputs.params;
    fprintf(file, "{\n  \"width\": %u,\n  \"height\": %u,\n", slots.motion.width, slots.motion.height);
    fprintf(file, "  \"motionValid\": %d,\n  \"reset\": %d,\n  \"objMotionValid\": %d,\n", p.motionValid, p.reset,
            bool(slots.objectMotion));
    fprintf(file, "  \"jitter\": [%.9g, %.9g],\n  \"dt\": %.9g,\n", double(p.jitterX), double(p.jitterY), double(p.dt));
    fprintf(file, "  \"near\": %.9g,\n  \"far\": %.9g,\n  \"fovY\": %.9g,\n  \"aspect\": %.9g,\n", double(p.nearPlane),
            double(p.farPlane), double(p.fovY), double(p.aspect));
    writeMatJSON(file, "reproj", p.reproj, false);
    writeMatJSON(file, "curViewProj", outputs.curViewProj, false);
    writeMatJSON(file, "prevViewProj", outputs.prevViewProj, true);
    fputs("}\n", file);
    fclose(file);
    wrote(path);
}

static Image *makeImage(const Readback &readback, int32 depth) {
    Image *image = Image::create(readback.width, readback.height, depth);
    if(image)
        image->allocate();
    return image;
}

static void writeImage(Image *image, const char *ending) {
    const std::string path = std::string(dumpName) + ending;
    writePNG(image, path.c_str());
    image->destroy();
    wrote(path);
}

static void writeMotionPicture() {
    Image *image = makeImage(slots.motion, 24);
    if(!image)
        return;
    const auto level = [](float32 way) { return uint8(std::clamp(way / 16.0f + 0.5f, 0.0f, 1.0f) * 255.0f + 0.5f); };
    for(int32 i = 0; i < image->width * image->height; i++) {
        const MotionPixel pixel = motionPixel(i);
        uint8 *out = image->pixels + size_t(i) * 3;
        out[0] = level(pixel.x);
        out[1] = level(pixel.y);
        out[2] = pixel.ownCover > 0.5f ? 255 : pixel.depth >= 1.0f ? 0 : 128;
    }
    writeImage(image, "-motion.png");
}

static void writeReadbackPNG(const Readback &readback, const char *ending, bool withAlpha) {
    Image *image = makeImage(readback, withAlpha ? 32 : 24);
    if(!image)
        return;
    readbackRGB(readback, image->pixels, withAlpha);
    writeImage(image, ending);
}

void finishDump(const MtlFrameOutputs &outputs, uint32 bits) {
    if(!slots.motion && !slots.real)
        fprintf(stderr, "MetalFX: nothing to dump for %s (MetalFX off?)\n", dumpName);
    if(slots.motion && slots.depth) {
        writeMotionArray();
        writeMotionRecord(outputs);
        writeMotionPicture();
    }
    if(slots.interpolated)
        writeReadbackPNG(slots.interpolated, "-interp.png", false);
    else if(slots.real && bits & DUMP_FRAMES)
        fprintf(stderr, "MetalFX: no interpolated frame for %s (%s)\n", dumpName,
                outputs.whyNotInterpolated ? outputs.whyNotInterpolated : "frame generation off");
    if(slots.real)
        writeReadbackPNG(slots.real, "-real.png", false);
    if(slots.ui)
        writeReadbackPNG(slots.ui, "-ui.png", true);
    slots = {};
}

void closeCapture() {
    capture = nullptr;
    captureWanted = false;
    slots = {};
}

} // namespace mtl
} // namespace rw
