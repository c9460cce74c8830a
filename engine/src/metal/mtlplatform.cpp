/*
 * Hands the renderer's requests for screens, windows, events and time on to the platform layer.
 * Windows travel as untyped pointers and are cast back here, while video modes are cast between
 * two record types. No state is kept on this side, so what holds from one call to the next is held
 * by the platform layer.
 */
#include "metal/mtlplatform.h"
#include "window/Window.h"

namespace rw {
namespace mtl {

// The casts below read one record through the other's type, so the fields must also stay in the
// same order; this checks the size alone.
static_assert(sizeof(PlatformVideoMode) == sizeof(platform::VideoMode), "the same record on both sides");

void platformOpen() { platform::open(); }
int32 platformNumMonitors() { return platform::numScreens(); }
const char *platformMonitorName(int32 index) { return platform::screenName(index); }

int32 platformCurrentVideoMode(int32 index, PlatformVideoMode *mode) {
    return platform::currentVideoMode(index, *reinterpret_cast<platform::VideoMode *>(mode));
}

int32 platformVideoModes(int32 index, PlatformVideoMode **modes) {
    platform::VideoMode *list;
    const int32 count = platform::videoModes(index, &list);
    *modes = reinterpret_cast<PlatformVideoMode *>(list);
    return count;
}

void *platformCreateWindow(int32 width, int32 height, const char *title, int32 monitor, const PlatformVideoMode *mode) {
    return platform::Window::create(width, height, title, monitor, reinterpret_cast<const platform::VideoMode *>(mode));
}

void platformDestroyWindow(void *window) { platform::Window::destroy(static_cast<platform::Window *>(window)); }

void platformShowWindow(void *window, bool activate) {
    if(window)
        static_cast<platform::Window *>(window)->show(activate);
}

void platformGetFramebufferSize(void *window, int32 *width, int32 *height) {
    *width = *height = 0;
    // With no window the zeros written above are the answer, so a caller never reads its own old
    // values.
    if(window)
        static_cast<platform::Window *>(window)->sizeInPixels(*width, *height);
}

void platformSetEventHandler(void (*handler)(int, void *)) { platform::setInputHandler(handler); }
void platformPollEvents(double timeout) { platform::pollEvents(timeout); }
double platformGetTime() { return platform::time(); }

} // namespace mtl
} // namespace rw
