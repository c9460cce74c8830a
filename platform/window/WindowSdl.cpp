#include "window/WindowSdl.h"
#include <SDL.h>
#include <SDL_syswm.h>
#include <algorithm>
#include <chrono>
#include <cmath>
#include <vector>

namespace platform {

static std::vector<WindowSdl *> windows;

Window *Window::create(int width, int height, const char *title, int screen, const VideoMode *mode) {
    const bool overScreen = mode && screen >= 0 && screen < numScreens();
    uint32_t flags = SDL_WINDOW_HIDDEN | SDL_WINDOW_ALLOW_HIGHDPI;
    if(!overScreen)
        flags |= SDL_WINDOW_RESIZABLE;
    else if(hasDisplay())
        flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
    if(hasDisplay())
        flags |= SDL_WINDOW_VULKAN;
    const int place = SDL_WINDOWPOS_CENTERED_DISPLAY(overScreen ? screen : 0);
    Area area;
    if(overScreen && screenArea(screen, area)) {
        width = area.width;
        height = area.height;
    }
    SDL_Window *window =
        SDL_CreateWindow(title ? title : "", place, place, std::max(width, 1), std::max(height, 1), flags);
    if(!window) {
        fprintf(stderr, "window: can't make a window: %s\n", SDL_GetError());
        return nullptr;
    }
    windows.push_back(new WindowSdl(window));
    windows.back()->lastScale = windows.back()->scale();
    windows.back()->fullScreen = overScreen;
    windows.back()->windowed = { 0, 0, width, height };
    return windows.back();
}

void Window::destroy(Window *window) {
    if(!window)
        return;
    std::erase(windows, window);
    forgetWindowEvents(window);
    SDL_DestroyWindow(sdl(*window).sdl);
    delete &sdl(*window);
    pollEvents(0.0);
}

WindowSdl *findWindow(uint32_t id) {
    for(WindowSdl *window : windows)
        if(SDL_GetWindowID(window->sdl) == id)
            return window;
    return nullptr;
}

static bool hasFlag(const Window &window, uint32_t flag) { return SDL_GetWindowFlags(sdl(window).sdl) & flag; }

void Window::show(bool activate) {
    SDL_SetHint(SDL_HINT_WINDOW_NO_ACTIVATION_WHEN_SHOWN, activate ? "0" : "1");
    SDL_ShowWindow(sdl(*this).sdl);
    if(activate)
        SDL_RaiseWindow(sdl(*this).sdl);
}

void Window::hide() { SDL_HideWindow(sdl(*this).sdl); }

void Window::lower() {
    // SDL has no such call. Elsewhere than under X the window stays where it is.
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if(!SDL_GetWindowWMInfo(sdl(*this).sdl, &info) || info.subsystem != SDL_SYSWM_X11)
        return;
    static void *const library = SDL_LoadObject("libX11.so.6");
    const auto lowerWindow = reinterpret_cast<decltype(&XLowerWindow)>(SDL_LoadFunction(library, "XLowerWindow"));
    if(lowerWindow)
        lowerWindow(info.info.x11.display, info.info.x11.window);
}

void Window::minimise() { SDL_MinimizeWindow(sdl(*this).sdl); }
void Window::setBorder(bool on) { SDL_SetWindowBordered(sdl(*this).sdl, on ? SDL_TRUE : SDL_FALSE); }
void Window::setOpacity(float opacity) { SDL_SetWindowOpacity(sdl(*this).sdl, opacity); }

void Window::setFullScreen(bool on) {
    if(on == isFullScreen())
        return;
    WindowSdl &self = sdl(*this);
    Area whole;
    if(!hasDisplay() && screenArea(0, whole)) {
        if(on)
            self.windowed = area();
        const Area &next = on ? whole : self.windowed;
        setPosition(next.x, next.y);
        setSize(next.width, next.height);
    } else if(SDL_SetWindowFullscreen(self.sdl, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0) != 0) {
        return;
    }
    self.fullScreen = on;
    queueWindowEvent(on ? WindowEvent::ENTERED_FULL_SCREEN : WindowEvent::LEFT_FULL_SCREEN, this);
}

void Window::setPosition(int x, int y) { SDL_SetWindowPosition(sdl(*this).sdl, x, y); }
void Window::setSize(int width, int height) {
    SDL_SetWindowSize(sdl(*this).sdl, std::max(width, 1), std::max(height, 1));
}

Area Window::area() const {
    Area area;
    SDL_GetWindowPosition(sdl(*this).sdl, &area.x, &area.y);
    SDL_GetWindowSize(sdl(*this).sdl, &area.width, &area.height);
    return area;
}

void Window::sizeInPixels(int &outWidth, int &outHeight) const {
    SDL_GetWindowSizeInPixels(sdl(*this).sdl, &outWidth, &outHeight);
}

float Window::scale() const {
    int width, height;
    sizeInPixels(width, height);
    return float(width) / float(std::max(area().width, 1));
}

int Window::screen() const { return std::max(SDL_GetWindowDisplayIndex(sdl(*this).sdl), 0); }

int Window::maxFramesPerSecond() const {
    VideoMode mode;
    return currentVideoMode(screen(), mode) ? mode.refreshRate : 60;
}

bool Window::isShown() const { return !hasFlag(*this, SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED); }
bool Window::isOccluded() const { return !isShown(); } // what covers a window is not told
bool Window::isFullScreen() const { return sdl(*this).fullScreen; }
bool Window::hasFocus() const { return hasFlag(*this, SDL_WINDOW_INPUT_FOCUS); }

bool Window::cursorPosition(float &outX, float &outY) const {
    if(SDL_GetMouseFocus() != sdl(*this).sdl)
        return false;
    int x, y;
    SDL_GetMouseState(&x, &y);
    outX = float(x) * scale();
    outY = float(y) * scale();
    return true;
}

void Window::setCursorPosition(float x, float y) {
    SDL_WarpMouseInWindow(sdl(*this).sdl, int(lround(x / scale())), int(lround(y / scale())));
}

void Window::setCursorCaptured(bool on) { SDL_SetRelativeMouseMode(on ? SDL_TRUE : SDL_FALSE); }
void Window::setCursorVisible(bool on) { SDL_ShowCursor(on ? SDL_ENABLE : SDL_DISABLE); }

double time() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

} // namespace platform
