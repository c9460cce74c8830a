// The parts of RwHelper.h about the picture: debug text and cameras.

#include "rw/RwHelper.h"

#include "fakerw/Rt.h"
#include "fakerw/Rw.h"
#include "skel/RsGlobal.h"

using namespace rw;

// ---------------------------------------------------------------- debug text

static bool charsetOpen;
static RtCharset *debugCharset;

bool OpenCharsetSafe() {
    if(charsetOpen)
        return false;
    charsetOpen = true;
    return RtCharsetOpen();
}

void CreateDebugFont() {
    const RwRGBA foreground = { 255, 255, 128, 255 }, background = { 0, 0, 0, 0 };
    OpenCharsetSafe();
    debugCharset = RtCharsetCreate(&foreground, &background);
}

void DestroyDebugFont() {
    if(debugCharset)
        RtCharsetDestroy(debugCharset);
    debugCharset = nullptr;
    RtCharsetClose();
    charsetOpen = false;
}

void DebugPrintfString(const char *text, int32_t column, int32_t row) {
    if(debugCharset)
        RtCharsetPrintBuffered(debugCharset, text, column * 8, row * 16, true);
}

void FlushDebugPrintfs() { RtCharsetBufferFlush(); }

// ---------------------------------------------------------------- cameras

static void destroyRasters(RwCamera *camera) {
    if(RwCameraGetRaster(camera))
        RwRasterDestroy(RwCameraGetRaster(camera));
    if(RwCameraGetZRaster(camera))
        RwRasterDestroy(RwCameraGetZRaster(camera));
    RwCameraSetRaster(camera, nullptr);
    RwCameraSetZRaster(camera, nullptr);
}

static bool createRasters(RwCamera *camera, int32_t width, int32_t height, bool zBuffer) {
    RwCameraSetRaster(camera, RwRasterCreate(width, height, 0, Raster::CAMERA));
    RwCameraSetZRaster(camera, zBuffer ? RwRasterCreate(width, height, 0, Raster::ZBUFFER) : nullptr);
    if(RwCameraGetRaster(camera) && (!zBuffer || RwCameraGetZRaster(camera)))
        return true;
    destroyRasters(camera);
    return false;
}

RwCamera *CameraCreate(int32_t, int32_t, bool zBuffer) {
    RwCamera *camera = RwCameraCreate();
    if(!camera)
        return nullptr;
    RwCameraSetFrame(camera, RwFrameCreate());
    if(RwCameraGetFrame(camera) && createRasters(camera, 0, 0, zBuffer))
        return camera;
    CameraDestroy(camera);
    return nullptr;
}

void CameraDestroy(RwCamera *camera) {
    if(!camera)
        return;
    RwFrame *frame = RwCameraGetFrame(camera);
    RwCameraSetFrame(camera, nullptr);
    if(frame)
        RwFrameDestroy(frame);
    destroyRasters(camera);
    RwCameraDestroy(camera);
}

RwCamera *CameraSize(RwCamera *camera, RwRect *rect, float viewWindow, float aspectRatio) {
    if(!camera)
        return nullptr;
    RwVideoMode mode = {};
    RwEngineGetVideoModeInfo(&mode, RwEngineGetCurrentVideoMode());
    const bool isFullScreen = mode.flags & VIDEOMODE_FULLSCREEN;
    const int32_t oldWidth = RwRasterGetWidth(RwCameraGetRaster(camera));
    const int32_t oldHeight = RwRasterGetHeight(RwCameraGetRaster(camera));
    RwRect size = { 0, 0, isFullScreen ? mode.width : oldWidth, isFullScreen ? mode.height : oldHeight };
    if(!rect)
        rect = &size;

    // Motion blur keeps copies of the screen: they notice a new size by themselves.
    if(rect->w != oldWidth || rect->h != oldHeight) {
        destroyRasters(camera);
        if(!createRasters(camera, rect->w, rect->h, true)) {
            *rect = { 0, 0, oldWidth, oldHeight };
            createRasters(camera, oldWidth, oldHeight, true);
        }
    }

    RwV2d window = { viewWindow, viewWindow / aspectRatio };
    if(!isFullScreen && rect->h < rect->w)
        window = { viewWindow, viewWindow * rect->h / rect->w };
    else if(!isFullScreen)
        window = { viewWindow * rect->w / rect->h, viewWindow };
    RwCameraSetViewWindow(camera, &window);
    RsGlobal.width = rect->w;
    RsGlobal.height = rect->h;
    return camera;
}
