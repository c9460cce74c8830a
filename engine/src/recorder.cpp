/*
 * Stands in for a graphics device by writing calls as text lines and keeping render states and
 * raster pixels in ordinary memory. The backend's first callback registers a raster plugin, which
 * holds an image for each raster with storage, and a driver plugin, which installs the raster
 * functions and the atomic pipeline when a driver is opened. Device calls and renderAtomic both
 * end in note, which appends to one shared log until takeLog empties it. Everything is registered
 * under the Metal platform's id, so that platform's driver is the one that gets these functions.
 */
#include "recorder.h"

#include "rwgeometry.h"
#include "rwpixels.h"
#include "rwscene.h"

#include <algorithm>
#include <cstdarg>
#include <cstring>

namespace rw {
namespace recorder {

static std::string callLog;
static void *renderStates[NUM_RENDERSTATES];

static void note(const char *format, ...) __attribute__((format(printf, 1, 2)));
static void note(const char *format, ...) {
    // Longer text is cut to 255 characters; the line break is added afterwards and so is never
    // lost.
    char line[256];
    va_list args;
    va_start(args, format);
    vsnprintf(line, sizeof(line), format, args);
    va_end(args);
    callLog += line;
    callLog += '\n';
}

std::string takeLog() {
    std::string taken;
    // The swap hands over the text and leaves the log empty in one step.
    taken.swap(callLog);
    return taken;
}

// Offers one subsystem and one video mode, both with number 0. The info requests fill the argument
// for other numbers as well, so the caller has to look at the result: 1 for number 0, otherwise 0.
static int32 answerRequest(DeviceReq request, void *argument, int32 number) {
    switch(request) {
    case REQ_START: note("start"); return 1;
    case REQ_STOP: note("stop"); return 1;
    case REQ_GETNUMSUBSYSTEMS:
    case REQ_GETNUMVIDEOMODES: return 1;
    case REQ_GETCURRENTSUBSYSTEM:
    case REQ_GETCURRENTVIDEOMODE: return 0;
    case REQ_GETSUBSYSTEMINFO: *static_cast<SubSystemInfo *>(argument) = { "recorder" }; return number == 0;
    case REQ_GETVIDEOMODEINFO: *static_cast<VideoMode *>(argument) = { 640, 480, 32, 0 }; return number == 0;
    default: return 1;
    }
}

// The entries are matched to the fields of Device by position, so their order must follow that
// struct.
static const Device device = {
    0.0f,
    1.0f,
    [](Camera *) { note("begin update"); },
    [](Camera *) { note("end update"); },
    [](Camera *, RGBA *c, uint32 mode) { note("clear %u: %d %d %d %d", mode, c->red, c->green, c->blue, c->alpha); },
    [](Raster *, uint32 flags) { note("show %u", flags); },
    [](Raster *, int32 x, int32 y) -> int32 {
        note("copy raster to %d %d", x, y);
        return 1;
    },
    [](int32 state, void *value) {
        // The value is logged as a number and never followed, so a pointer state gives text that
        // differs between runs. A state outside the table is logged but not kept, and reading it
        // back gives null.
        note("state %d = %#zx", state, reinterpret_cast<size_t>(value));
        if(state >= 0 && state < NUM_RENDERSTATES)
            renderStates[state] = value;
    },
    [](int32 state) -> void * { return state >= 0 && state < NUM_RENDERSTATES ? renderStates[state] : nullptr; },
    [](void *, int32, int32 i0, int32 i1) { note("2D line %d %d", i0, i1); },
    [](void *, int32, int32 i0, int32 i1, int32 i2) { note("2D triangle %d %d %d", i0, i1, i2); },
    [](PrimitiveType type, void *, int32 numVertices) { note("2D primitive %d: %d vertices", type, numVertices); },
    [](PrimitiveType type, void *, int32 numVertices, void *, int32 numIndices) {
        note("2D primitive %d: %d vertices, %d indices", type, numVertices, numIndices);
    },
    [](void *, int32 numVertices, Matrix *, uint32 flags) { note("3D transform %u: %d vertices", flags, numVertices); },
    [](PrimitiveType type) { note("3D primitive %d", type); },
    [](PrimitiveType type, void *, int32 numIndices) { note("3D primitive %d: %d indices", type, numIndices); },
    []() { note("3D end"); },
    answerRequest,
};

// ---------------------------------------------------------------- rasters

// They keep their pixels as an image of 32 bits, and have no smaller levels.
static int32 imageOffset;
static Image *&imageOf(Raster *raster) { return *pluginData<Image *>(raster, imageOffset); }

// Copies only the rows and bytes that both images have, so differing sizes are cut, not scaled.
// Both must have the same depth, because bytes are copied without conversion.
static void copyPixels(Image *dst, const Image *src) {
    for(int32 y = 0; y < dst->height && y < src->height; y++)
        memcpy(dst->pixels + y * dst->stride, src->pixels + y * src->stride, std::min(dst->stride, src->stride));
}

static Image *makeImage(int32 width, int32 height) {
    Image *image = Image::create(width, height, 32);
    image->allocate();
    if(image->pixels) // a camera's raster may be as large as the screen, which has no size here
        memset(image->pixels, 0, size_t(image->stride) * height);
    return image;
}

static void installRasterFunctions(Driver *driver) {
    driver->rasterCreate = [](Raster *raster) {
        // Without storage the slot stays null, as the plugin constructor left it, and rasterLock
        // then answers null.
        if(!(raster->flags & Raster::NO_STORAGE))
            imageOf(raster) = makeImage(raster->width, raster->height);
        return raster;
    };
    driver->rasterLock = [](Raster *raster, int32 level, int32) -> uint8 * {
        const Image *image = imageOf(raster);
        // raster->pixels doubles as the mark of a lock: a second lock fails until rasterUnlock has
        // cleared it.
        if(!image || level != 0 || raster->pixels)
            return nullptr;
        raster->stride = image->stride;
        return raster->pixels = image->pixels;
    };
    driver->rasterUnlock = [](Raster *raster, int32) {
        raster->stride = 0;
        raster->pixels = nullptr;
    };
    driver->rasterNumLevels = [](Raster *) -> int32 { return 1; };
    driver->imageFindRasterFormat = [](Image *image, int32 type, int32 *width, int32 *height, int32 *depth,
                                       int32 *format) -> int32 {
        *width = image->width;
        *height = image->height;
        *depth = 32;
        *format = Raster::C8888 | type;
        return 1;
    };
    // Converts a copy, because convertTo32 works in place and the caller's image must stay as it
    // was.
    driver->rasterFromImage = [](Raster *raster, Image *image) -> int32 {
        Image *copy = Image::create(image->width, image->height, image->depth);
        copy->allocate();
        copyPixels(copy, image);
        if(image->palette)
            memcpy(copy->palette, image->palette, size_t(4) << image->depth);
        copy->convertTo32();
        copyPixels(imageOf(raster), copy);
        copy->destroy();
        return 1;
    };
    driver->rasterToImage = [](Raster *raster) -> Image * {
        // The caller gets an image of its own and has to destroy it.
        Image *copy = makeImage(raster->width, raster->height);
        copyPixels(copy, imageOf(raster));
        return copy;
    };
}

static void registerRasterPlugin() {
    // The returned offset is what imageOf relies on, so this has to run before any raster is
    // created.
    imageOffset = Raster::s_plglist.registerPlugin(
        sizeof(Image *), PLATFORM_MTL,
        [](void *raster, int32 offset, int32) -> void * {
            *pluginData<Image *>(raster, offset) = nullptr;
            return raster;
        },
        [](void *raster, int32 offset, int32) -> void * {
            // Null for rasters without storage. The image belongs to the raster and goes with it.
            if(Image *image = *pluginData<Image *>(raster, offset))
                image->destroy();
            return raster;
        },
        nullptr);
}

// ---------------------------------------------------------------- atomics

static void renderAtomic(ObjPipeline *, Atomic *atomic) {
    const Geometry *geometry = atomic->geometry;
    const V3d &at = atomic->getFrame()->getLTM()->pos;
    note("atomic at %g %g %g: %d vertices", at.x, at.y, at.z, geometry->numVertices);
    for(int32 i = 0; geometry->meshHeader && i < geometry->meshHeader->numMeshes; i++) {
        const Mesh &mesh = geometry->meshHeader->getMeshes()[i];
        const RGBA color = mesh.material ? mesh.material->color : RGBA{ 255, 255, 255, 255 };
        note("mesh: %u indices, color %d %d %d %d", mesh.numIndices, color.red, color.green, color.blue, color.alpha);
    }
}

// Runs when the driver is opened, and gives it a pipeline whose render step only logs.
static void *openDriver(void *object, int32, int32) {
    Driver *driver = static_cast<Driver *>(object);
    driver->defaultPipeline = ObjPipeline::create();
    driver->defaultPipeline->platform = PLATFORM_MTL;
    driver->defaultPipeline->render = renderAtomic;
    installRasterFunctions(driver);
    return object;
}

static void *closeDriver(void *object, int32, int32) {
    Driver *driver = static_cast<Driver *>(object);
    driver->defaultPipeline->destroy();
    // The driver must not keep a pointer to the pipeline that was just destroyed.
    driver->defaultPipeline = engine->emptyPipeline;
    return object;
}

const Backend backend = {
    &device,
    [] {
        registerRasterPlugin();
        // The size is 0 because the plugin stores nothing in the driver; it is registered for its
        // open and close calls.
        Driver::s_plglist[PLATFORM_MTL].registerPlugin(0, PLATFORM_MTL, openDriver, closeDriver, nullptr);
    },
    [] {},
    [] {},
};

} // namespace recorder
} // namespace rw
