// The sizes of the picture that the menu offers: windows, and the whole screen last.

#include "core/menu/MenuState.h"
#include "skel/PlatformShell.h"
#include "skel/PsGlobal.h"
#include "skel/Skeleton.h"

#include <array>
#include <cmath>
#include <compare>
#include <cstdio>

namespace {
struct Size {
    int width, height;
    auto operator<=>(const Size &) const = default;
};
} // namespace

// Many screens name only their own size. Smallest first.
static const Size usualSizes[] = { { 640, 480 },   { 800, 600 },   { 1024, 768 },  { 1280, 720 },
                                   { 1280, 800 },  { 1366, 768 },  { 1440, 900 },  { 1600, 900 },
                                   { 1920, 1080 }, { 2560, 1080 }, { 2560, 1440 }, { 3440, 1440 } };

static Size sizes[std::size(usualSizes) + 2];
static char names[std::size(sizes)][40];
static int numSizes;

static void addSize(const Size &size, const char *remark) {
    snprintf(names[numSizes], sizeof(names[0]), "%d x %d%s", size.width, size.height, remark);
    sizes[numSizes++] = size;
}

int32_t psListVideoModes() {
    platform::VideoMode mode = {};
    platform::currentVideoMode(psWindow()->screen(), mode);
    const Size screen = { mode.width, mode.height };
    const bool isWhole = psWindow()->isFullScreen();
    Size window;
    psGetWindowSize(&window.width, &window.height);
    int32_t current = -1;
    numSizes = 0;
    const auto addWindow = [&] {
        current = numSizes;
        addSize(window, "");
    };
    for(const Size &size : usualSizes) {
        if(!isWhole && current < 0 && window <= size)
            addWindow(); // the player may have drawn it to any size
        if(size.width <= screen.width && size.height <= screen.height && size != screen && (isWhole || size != window))
            addSize(size, "");
    }
    if(!isWhole && current < 0)
        addWindow();
    addSize(screen, " FULL SCREEN");
    return isWhole ? numSizes - 1 : current;
}

int32_t psGetNumVideoModes() { return numSizes; }
const char *psGetVideoModeName(int32_t mode) { return mode >= 0 && mode < numSizes ? names[mode] : ""; }

void psApplyVideoMode(int32_t mode) {
    if(mode < 0 || mode >= numSizes)
        return;
    const bool isWhole = mode == numSizes - 1;
    CMenuState &settings = MenuState;
    settings.m_PrefsWindowed = !isWhole;
    psWindow()->setFullScreen(isWhole);
    if(isWhole)
        return;
    settings.m_nPrefsWidth = sizes[mode].width;
    settings.m_nPrefsHeight = sizes[mode].height;
    const float scale = psWindow()->scale();
    psWindow()->setSize(static_cast<int>(std::lround(static_cast<float>(sizes[mode].width) / scale)),
                        static_cast<int>(std::lround(static_cast<float>(sizes[mode].height) / scale)));
    if(!psIsAutomationActive())
        psCentreWindow();
}
