#pragma once

#include "window/Window.h"

struct SDL_Window;

namespace platform {

class WindowSdl final : public Window {
public:
    explicit WindowSdl(SDL_Window *window) : sdl(window) {}

    SDL_Window *const sdl;
    float lastScale = 1.0f;

    // Where there is no display, SDL knows nothing of the screen that stands in.
    bool fullScreen = false;
    Area windowed = {}; // its place before
};

inline WindowSdl &sdl(Window &window) { return static_cast<WindowSdl &>(window); }
inline const WindowSdl &sdl(const Window &window) { return static_cast<const WindowSdl &>(window); }

WindowSdl *findWindow(uint32_t id); // null when it has gone

void queueWindowEvent(WindowEvent event, Window *window); // told at the next pollEvents()
void forgetWindowEvents(Window *window);

} // namespace platform
