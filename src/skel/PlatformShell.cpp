#include "skel/PlatformShell.h"

#include "core/debug/Debug.h"
#include "core/files/FileMgr.h"
#include "core/game/GameInfo.h"
#include "core/input/Pad.h"
#include "core/menu/Frontend.h"
#include "fakerw/Rw.h"
#include "metal/mtlplatform.h"
#include "skel/PsGlobal.h"
#include "skel/Skeleton.h"
#include "skel/System.h"
#include "text/Text.h"

#include <algorithm>
#include <clocale>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <thread>

#include <unistd.h>

psGlobalType PsGlobal;

static const int DEFAULT_WINDOW_WIDTH = 1280;
static const int DEFAULT_WINDOW_HEIGHT = 720;

static bool fullScreenTransition;

// ---------------------------------------------------------------- start

bool psIsAutomationActive() {
    static const bool isActive = [] {
        const char *background = getenv("DUNX_AUTOSHOT_BACKGROUND");
        return background ? atoi(background) != 0 : getenv("DUNX_AUTOSHOT") != nullptr;
    }();
    return isActive;
}

static bool isFlagSet(const char *name) {
    const char *value = getenv(name);
    return value && atoi(value) != 0;
}

// What programs can still have, in bytes: the system gives up files that it keeps in memory for later.
static uint64_t findAvailableMemory() {
    unsigned long long kilobytes = 0;
    if(FILE *file = fopen("/proc/meminfo", "r")) {
        char line[128];
        while(kilobytes == 0 && fgets(line, sizeof(line), file))
            sscanf(line, "MemAvailable: %llu kB", &kilobytes);
        fclose(file);
    }
    return kilobytes > 0 ? kilobytes * 1024 : uint64_t(sysconf(_SC_AVPHYS_PAGES)) * sysconf(_SC_PAGESIZE);
}

static uint64_t freeMemory;

static void measureMemory() {
    const uint64_t pageSize = sysconf(_SC_PAGESIZE);
    freeMemory = findAvailableMemory();
    if(getenv("DUNX_AUTOSHOT") && isFlagSet("DUNX_AUTOSHOT_DETERMINISTIC"))
        freeMemory = 4ULL << 30; // so that streaming decides the same in every run
    _dwMemAvailPhys = freeMemory;
    kx7_debug("[DBG]: Physical memory size %llu\n",
              static_cast<unsigned long long>(sysconf(_SC_PHYS_PAGES) * pageSize));
    kx7_debug("[DBG]: Available physical memory %llu\n", static_cast<unsigned long long>(_dwMemAvailPhys));
}

static void InitialiseLanguage() {
    static const struct {
        const char *locale;
        int32_t systemLanguage;
        int32_t language;
    } languages[] = {
        { "de_", 1, LANGUAGE_GERMAN },  { "fr_", 2, LANGUAGE_FRENCH },  { "en_", 3, LANGUAGE_ENGLISH },
        { "it_", 4, LANGUAGE_ITALIAN }, { "es_", 5, LANGUAGE_SPANISH },
    };
    setlocale(LC_ALL, "");
    // Where the categories differ, the name of all of them together begins with no language.
    const std::string whole = setlocale(LC_COLLATE, nullptr), characters = setlocale(LC_CTYPE, nullptr);
    const auto begins = [](const std::string &text, const char *start) { return text.rfind(start, 0) == 0; };

    CGameInfo::germanGame = begins(whole, "de_") || begins(characters, "de_");
    CGameInfo::frenchGame = begins(whole, "fr_") || begins(characters, "fr_");
    CGameInfo::nastyGame = true;
    CGameInfo::noProstitutes = false;
    FrontEndMenuManager.m_nSystemLanguage = 0;
    FrontEndMenuManager.m_PrefsLanguage = LANGUAGE_ENGLISH;
    for(const auto &known : languages)
        if(begins(whole, known.locale)) {
            FrontEndMenuManager.m_nSystemLanguage = known.systemLanguage;
            FrontEndMenuManager.m_PrefsLanguage = known.language;
        }

    // Numbers in data files have a point, wherever the player lives.
    for(const int category : { LC_CTYPE, LC_COLLATE, LC_NUMERIC })
        setlocale(category, "C");
    TheText.Unload();
    TheText.Load();
}

bool psInitialize() {
    PsGlobal = {};
    RsGlobal.ps = &PsGlobal;
    gbWindowIconified = false;
    CFileMgr::Initialise();
    InitialiseLanguage();
    gGameState = GS_START_UP;
    kx7_trace(__FILE__, __LINE__, __func__, "gGameState = GS_START_UP");
    FrontEndMenuManager.LoadSettings();
    measureMemory();
    TheText.Unload(); // until the engine runs
    return true;
}

void psTerminate() {}
const RwMemoryFunctions *psGetMemoryFunctions() { return nullptr; }

bool psSelectDevice() {
    CMenuManager &settings = FrontEndMenuManager;
    if(!RwEngineSetSubSystem(settings.m_nPrefsSubsystem)) // that screen is gone
        RwEngineSetSubSystem(settings.m_nPrefsSubsystem = 0);
    if(!RwEngineSetVideoMode(settings.m_nPrefsVideoMode))
        RwEngineSetVideoMode(settings.m_nPrefsVideoMode = 0);
    settings.m_nDisplayVideoMode = settings.m_nPrefsVideoMode;
    psChooseRenderScale();
    rw::mtl::chooseEdr(settings.m_nPrefsHDR);
    RwD3D8EngineSetMultiSamplingLevels(1u << std::clamp<int>(settings.m_nPrefsMultiSampling, 0, 3));
    return true;
}

// ---------------------------------------------------------------- the window

static void fitPicture(int32_t width, int32_t height) {
    rw::mtl::mapMetalFXSize(&width, &height);
    RwRect size = { 0, 0, width, height };
    RsGlobal.maximumWidth = width;
    RsGlobal.maximumHeight = height;
    RsEventHandler(RSEV_CAMERA_SIZE, &size);
}

void psGetWindowSize(int32_t *outWidth, int32_t *outHeight) {
    rw::mtl::platformGetFramebufferSize(PsGlobal.window, outWidth, outHeight);
}

int32_t psFindScaleForCores(int32_t width, int32_t height, uint32_t cores) {
    const int64_t PIXELS_OF_A_CORE = 370000; // in a 60th of a second, beside all else that a frame takes
    const int64_t most = PIXELS_OF_A_CORE * std::max(cores, 1u);
    for(const int64_t percent : { 100, 67 })
        if(int64_t(width) * height * percent * percent / 10000 <= most)
            return int32_t(percent);
    return 50;
}

static int32_t scaleInPercent(int8_t scale, int32_t width, int32_t height) {
    const int32_t percent[NUM_RENDER_SCALES] = { 100, 85, 75, 67, 50, 33, 0 };
    const int8_t BALANCED = 2;
    if(scale != BALANCED || !rw::mtl::mtlCaps.isCpu)
        return percent[std::clamp<int>(scale, 0, NUM_RENDER_SCALES - 1)];
    const int32_t fitting = psFindScaleForCores(width, height, std::thread::hardware_concurrency());
    return fitting == 100 ? 0 : fitting; // whole pictures need no scaler
}

static int32_t configuredPercent;

static void configureScale(int32_t percent) {
    configuredPercent = percent;
    rw::mtl::mfxConfigure(percent, percent != 0, FrontEndMenuManager.m_PrefsFrameGeneration);
}

void psChooseRenderScale() {
    configureScale(
        scaleInPercent(FrontEndMenuManager.m_nPrefsUpscaling, RsGlobal.maximumWidth, RsGlobal.maximumHeight));
}

void psFitPictureToWindow() {
    int32_t width, height;
    psGetWindowSize(&width, &height);
    if(width <= 0 || height <= 0)
        return;
    if(scaleInPercent(FrontEndMenuManager.m_nPrefsUpscaling, width, height) != configuredPercent)
        psApplyRenderSettings(); // another scale suits this size
    else
        fitPicture(width, height);
}

void psApplyRenderScale(int8_t scale) {
    const CMenuManager &settings = FrontEndMenuManager;
    int32_t width, height;
    psGetWindowSize(&width, &height);
    configureScale(scaleInPercent(scale, width, height));
    // More bytes or samples for a pixel are nothing for a processor.
    const bool isCpu = rw::mtl::mtlCaps.isCpu;
    if(rw::mtl::reconfigure(settings.m_nPrefsHDR && !isCpu, isCpu ? 1 : 1u << settings.m_nPrefsMultiSampling) == 0)
        return;
    if(width > 0 && height > 0)
        fitPicture(width, height);
}

void psApplyRenderSettings() { psApplyRenderScale(FrontEndMenuManager.m_nPrefsUpscaling); }

static void onWindowEvent(platform::WindowEvent event, platform::Window *window) {
    switch(event) {
    case platform::WindowEvent::CLOSE_REQUESTED:
    case platform::WindowEvent::QUIT_REQUESTED: gbQuitRequested = true; break;
    case platform::WindowEvent::RESIZED: {
        if(gbMainLoopActive)
            psFitPictureToWindow();
        break;
    }
    case platform::WindowEvent::MINIMISED: gbWindowIconified = !psIsAutomationActive(); break;
    case platform::WindowEvent::RESTORED: gbWindowIconified = false; break;
    case platform::WindowEvent::ENTERED_FULL_SCREEN:
    case platform::WindowEvent::LEFT_FULL_SCREEN: fullScreenTransition = false; break;
    case platform::WindowEvent::MOVED:
    case platform::WindowEvent::FOCUS_GAINED:
    case platform::WindowEvent::FOCUS_LOST: break;
    }
}

static void psShowWindow() {
    const char *stow = getenv("DUNX_AUTOSHOT_STOW");
    if(!psIsAutomationActive())
        psWindow()->show(true);
    else if(stow && strcmp(stow, "hidden") != 0)
        psWindow()->show(false);
}

// Where the window of an unattended run goes, so that it disturbs nobody.
static void stowWindow() {
    const char *stow = getenv("DUNX_AUTOSHOT_STOW");
    if(!stow)
        return;
    if(strcmp(stow, "behind") == 0) {
        int x = 0, y = 0;
        if(const char *place = getenv("DUNX_AUTOSHOT_STOW_POS"))
            sscanf(place, "%d,%d", &x, &y);
        psWindow()->setBorder(false);
        psWindow()->setPosition(x, y);
        psWindow()->lower();
    } else if(strcmp(stow, "park") == 0) {
        psWindow()->setOpacity(0.0f);
        psWindow()->lower();
        psWindow()->setPosition(-20000, -20000);
    } else if(strcmp(stow, "iconify") == 0)
        psWindow()->minimise();
}

void psCentreWindow() {
    platform::Area screen;
    if(!platform::usableScreenArea(platform::screenUnderMouse(), screen))
        return;
    const platform::Area window = psWindow()->area();
    psWindow()->setPosition(screen.x + (screen.width - window.width) / 2,
                            screen.y + (screen.height - window.height) / 2);
}

// A settings file may ask for more than the device can draw, and then nothing would ever be seen.
static void fitToDevice(int32_t &width, int32_t &height) {
    const int64_t MOST_PIXELS = 7680 * 4320; // more takes gigabytes
    const int32_t SLOW = 4096;               // without a graphics card a larger picture takes minutes
    const int32_t longest = std::min(rw::mtl::mtlCaps.maxPictureSize, rw::mtl::mtlCaps.isCpu ? SLOW : INT32_MAX);
    if(longest > 0) {
        width = std::min(width, longest);
        height = std::min(height, longest);
    }
    if(int64_t(width) * height > MOST_PIXELS) {
        const double scale = std::sqrt(double(MOST_PIXELS) / (double(width) * height));
        width = std::max(int32_t(width * scale), 1);
        height = std::max(int32_t(height * scale), 1);
    }
}

// Streaming counts the bytes of files. Where the processor draws, the half byte of a pixel there becomes four, and a
// large city would take all memory long before its limit.
static void planMemory() {
    const int UNPACKED = 8;
    _dwMemAvailPhys = rw::mtl::mtlCaps.isCpu ? freeMemory / UNPACKED : freeMemory;
}

void psPostRWinit() {
    static void *placedWindow;
    RwVideoMode mode = {};
    RwEngineGetVideoModeInfo(&mode, RwEngineGetCurrentVideoMode());
    const bool coversScreen = mode.flags & rw::VIDEOMODE_FULLSCREEN;
    planMemory();
    psResetInput();
    platform::setWindowHandler(onWindowEvent);

    CMenuManager &settings = FrontEndMenuManager;
    if(settings.m_nPrefsWidth <= 0 || settings.m_nPrefsHeight <= 0) {
        settings.m_nPrefsWidth = DEFAULT_WINDOW_WIDTH;
        settings.m_nPrefsHeight = DEFAULT_WINDOW_HEIGHT;
    }
    if(settings.m_bFirstStart)
        settings.SetUsualDrawDistance();
    settings.m_bFirstStart = false;
    fitToDevice(settings.m_nPrefsWidth, settings.m_nPrefsHeight);
    if(!coversScreen && !psWindow()->isFullScreen()) {
        const float scale = psWindow()->scale();
        psWindow()->setSize(std::lround(settings.m_nPrefsWidth / scale), std::lround(settings.m_nPrefsHeight / scale));
    }
    if(placedWindow != PsGlobal.window) {
        placedWindow = PsGlobal.window;
        if(psIsAutomationActive())
            stowWindow();
        else if(!coversScreen)
            psCentreWindow();
        psShowWindow();
        const bool wantsScreen = !settings.m_PrefsWindowed && !psIsAutomationActive();
        if(wantsScreen && !coversScreen && platform::hasDisplay() && !psWindow()->isFullScreen()) {
            fullScreenTransition = true;
            psWindow()->setFullScreen(true);
        }
    }
    for(int i = 0; i < NUM_PADS; i++)
        CPad::GetPad(i)->Clear(true);
}

bool IsForegroundApp() { return !gbRenderingRefused; }
bool psDisplaySettled() { return !fullScreenTransition; }

// ---------------------------------------------------------------- the picture

bool psCameraBeginUpdate(rw::Camera *camera) {
    if(RwCameraBeginUpdate(camera))
        return true;
    gbRenderingRefused = true;
    RsEventHandler(RSEV_ACTIVATE, nullptr);
    return false;
}

void psCameraShowRaster(rw::Camera *camera) {
    const CMenuManager &settings = FrontEndMenuManager;
    const uint32_t flags = settings.m_PrefsVsync || settings.m_bMenuActive ? 1 : 0;
    RwCameraShowRaster(camera, PsGlobal.window, flags);
    psPeriodicScreenshot();
    psUpdateCursor();
}

rw::Image *psGrabScreen(rw::Camera *camera) {
    RwImage *image = RwCameraGetRaster(camera)->toImage();
    if(image)
        image->removeMask();
    return image;
}
