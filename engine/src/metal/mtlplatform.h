#pragma once

// Screens, windows and events, as the device and the shell ask for them. A window is a platform::Window; the payload of
// an event is a platform::InputEvent, valid during the call. All on the main thread.

#include "rwbase.h"

namespace rw {
namespace mtl {

struct PlatformVideoMode {
    int32 width, height;
    int32 refreshRate; // Hz
    int32 redBits, greenBits, blueBits;
};

void platformOpen(); // looks for the screens anew
int32 platformNumMonitors();
const char *platformMonitorName(int32 index);                         // "" for a bad index
int32 platformCurrentVideoMode(int32 index, PlatformVideoMode *mode); // 1, or 0 for a bad index
int32 platformVideoModes(int32 index, PlatformVideoMode **modes);     // their number; free() the array

// Over the whole of a screen when the monitor exists and a mode is given, else in a window of that size.
void *platformCreateWindow(int32 width, int32 height, const char *title, int32 monitor, const PlatformVideoMode *mode);
void platformDestroyWindow(void *window);
void platformShowWindow(void *window, bool activate);
void platformGetFramebufferSize(void *window, int32 *width, int32 *height); // 0 and 0 without a window

// Event numbers 0 to 8 are platform::InputKind; number 8 has no payload.
void platformSetEventHandler(void (*handler)(int, void *));
void platformPollEvents(double timeout); // seconds to wait for a first event
double platformGetTime();                // seconds

} // namespace mtl
} // namespace rw
