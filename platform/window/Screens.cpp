/*
 * Finds out whether SDL can show anything, keeps the number and names of the screens, and answers
 * questions about their modes and areas. open() has to come first, since until then no screen
 * number is valid. Its first call chooses the video driver; later ones only refresh the list.
 * Without a display, modes and areas are answered from STAND_IN_MODE for screen 0.
 */
#include "window/Modes.h"
#include "window/Window.h"
#include <SDL.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <tuple>

namespace platform {

const int DEFAULT_REFRESH_RATE = 60; // Hz, where the screen does not tell
const int MAX_NAME_LENGTH = 127;     // bytes
const VideoMode STAND_IN_MODE = { 1280, 720, DEFAULT_REFRESH_RATE, 8, 8, 8 };

static struct {
    bool opened = false;
    bool hasDisplay = false;
    int numScreens = 0;
    std::string names[MAX_SCREENS];
} screens;

// These drivers start without error but show nothing, so a successful start alone does not prove a
// display.
static bool canShow(const char *driver) { return strcmp(driver, "dummy") != 0 && strcmp(driver, "offscreen") != 0; }

static void openVideo() {
    SDL_SetMainReady();
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // signals are the program's own business
    SDL_SetHint(SDL_HINT_VIDEO_MINIMIZE_ON_FOCUS_LOSS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"); // the click that activates the window counts
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    // With neither variable set there is no X11 or Wayland server to reach, and SDL is not tried.
    const bool mayHaveDisplay = getenv("DISPLAY") || getenv("WAYLAND_DISPLAY");
    const bool isOpen = mayHaveDisplay && SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    // The driver name is null while video is closed, so isOpen must be tested before strcmp sees
    // it.
    screens.hasDisplay = isOpen && canShow(SDL_GetCurrentVideoDriver());
    if(screens.hasDisplay)
        return;
    const bool hasFailed = mayHaveDisplay && !isOpen;
    fprintf(stderr, "window: no display%s%s, pictures stay in memory\n", hasFailed ? ": " : "",
            hasFailed ? SDL_GetError() : "");
    // An offscreen driver may still be open, and initialising again would merely count up and keep
    // it instead of taking the dummy.
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
    SDL_InitSubSystem(SDL_INIT_VIDEO);
}

static void pollMonitors() {
    SDL_PumpEvents(); // that is how SDL hears of screens that came or went
    // 40 waits of 250 ms make the 10 seconds; with a screen present the loop ends at once.
    for(int attempt = 0; attempt < 40 && SDL_GetNumVideoDisplays() < 1; attempt++) {
        SDL_Delay(250);
        SDL_PumpEvents();
    }
    // SDL returns a negative number on error, which becomes 0; screens beyond MAX_SCREENS are left
    // out.
    screens.numScreens = std::clamp(SDL_GetNumVideoDisplays(), 0, MAX_SCREENS);
    for(int i = 0; i < screens.numScreens; i++) {
        const char *name = SDL_GetDisplayName(i);
        screens.names[i] = std::string(name && *name ? name : "Display").substr(0, MAX_NAME_LENGTH);
    }
}

void open() {
    if(!screens.opened)
        openVideo();
    screens.opened = true;
    if(screens.hasDisplay)
        return pollMonitors();
    screens.numScreens = 1;
    screens.names[0] = "Display";
}

bool hasDisplay() { return screens.hasDisplay; }
int numScreens() { return screens.numScreens; }

static bool isScreen(int screen) { return screen >= 0 && screen < screens.numScreens; }

const char *screenName(int screen) { return isScreen(screen) ? screens.names[screen].c_str() : ""; }

static VideoMode toMode(const SDL_DisplayMode &mode) {
    // SDL gives a rate of 0 when it does not know it.
    return { mode.w, mode.h, mode.refresh_rate > 0 ? mode.refresh_rate : DEFAULT_REFRESH_RATE, 8, 8, 8 };
}

bool currentVideoMode(int screen, VideoMode &outMode) {
    if(!isScreen(screen))
        return false;
    SDL_DisplayMode mode;
    if(!screens.hasDisplay) {
        outMode = STAND_IN_MODE;
        return true;
    }
    if(SDL_GetCurrentDisplayMode(screen, &mode) != 0)
        return false;
    outMode = toMode(mode);
    return true;
}

// True: a comes first.
static bool compareModes(const VideoMode &a, const VideoMode &b) {
    const auto key = [](const VideoMode &mode) {
        // Compared in this order: colour bits, pixel count, width, rate. 1280 x 720 has 921600
        // pixels and precedes 1920 x 1080 with 2073600. The 64-bit product keeps large sizes from
        // overflowing.
        return std::tuple(mode.redBits + mode.greenBits + mode.blueBits, int64_t(mode.width) * mode.height, mode.width,
                          mode.refreshRate);
    };
    return key(a) < key(b);
}

std::vector<VideoMode> tidyModes(const std::vector<VideoMode> &all) {
    std::vector<VideoMode> kept;
    for(const VideoMode &mode : all) {
        const bool known = std::any_of(kept.begin(), kept.end(), [&](const VideoMode &other) {
            // Colour bits are not compared, so of modes that differ only there the first one
            // stays.
            return other.width == mode.width && other.height == mode.height && other.refreshRate == mode.refreshRate;
        });
        if(!known)
            kept.push_back(mode);
    }
    std::sort(kept.begin(), kept.end(), compareModes);
    return kept;
}

// On failure the result is 0 and the array null. It comes from calloc, so it is released with
// free().
int videoModes(int screen, VideoMode **outModes) {
    *outModes = nullptr;
    if(!isScreen(screen))
        return 0;
    std::vector<VideoMode> all;
    if(screens.hasDisplay) {
        const int count = SDL_GetNumDisplayModes(screen);
        if(count < 0)
            return 0;
        SDL_DisplayMode mode;
        for(int i = 0; i < count; i++)
            if(SDL_GetDisplayMode(screen, i, &mode) == 0)
                all.push_back(toMode(mode));
    } else {
        all.push_back(STAND_IN_MODE);
    }
    // At least one element is allocated even for an empty list, so a null array below means that
    // memory ran out.
    const std::vector<VideoMode> modes = tidyModes(all);
    *outModes = static_cast<VideoMode *>(calloc(std::max<size_t>(modes.size(), 1), sizeof(VideoMode)));
    if(!*outModes)
        return 0;
    std::copy(modes.begin(), modes.end(), *outModes);
    return int(modes.size());
}

static bool getArea(int screen, Area &outArea, int (*get)(int, SDL_Rect *)) {
    SDL_Rect rect = { 0, 0, STAND_IN_MODE.width, STAND_IN_MODE.height };
    if(!isScreen(screen) || (screens.hasDisplay && get(screen, &rect) != 0))
        return false;
    outArea = { rect.x, rect.y, rect.w, rect.h };
    return true;
}

bool screenArea(int screen, Area &outArea) { return getArea(screen, outArea, SDL_GetDisplayBounds); }
bool usableScreenArea(int screen, Area &outArea) { return getArea(screen, outArea, SDL_GetDisplayUsableBounds); }

int screenUnderMouse() {
    SDL_Point mouse;
    SDL_GetGlobalMouseState(&mouse.x, &mouse.y);
    // An SDL error, given as a negative index, falls back to screen 0. The inner max keeps the
    // upper limit from dropping to -1 with no screens, as std::clamp needs ordered limits.
    return std::clamp(SDL_GetPointDisplayIndex(&mouse), 0, std::max(screens.numScreens - 1, 0));
}

} // namespace platform
