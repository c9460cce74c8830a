// Rows of the graphics pages that show and change more than one value of their own.

#include "core/menu/Frontend.h"
#include "core/menu/MenuLayout.h"
#include "core/menu/MenuScreens.h"
#include "renderer/effects/MBlur.h"
#include "rw/RwHelper.h"
#include "text/Text.h"

static int FindStep(int8_t what) {
    return what == MENUPRESS_LEFT ? -1 : what == MENUPRESS_RIGHT || what == MENUPRESS_CHOOSE ? 1 : 0;
}

// Twice 30 with pictures in between, 30, or as many as there can be.
static int FindFrameRate() {
    const CMenuManager &menu = FrontEndMenuManager;
    return menu.m_PrefsFrameGeneration ? 0 : menu.m_PrefsFrameLimiter ? 1 : 2;
}

wchar *FpsDraw(bool *, bool) {
    static const char *const names[] = { "60 (FRAME-GEN)", "30", "NO LIMIT (BREAKS GAME)" };
    static wchar text[32];
    AsciiToUnicode(names[FindFrameRate()], text);
    return text;
}

void FpsButtonPress(int8_t what) {
    const int step = FindStep(what);
    if(step == 0)
        return;
    const int rate = (FindFrameRate() + step + 3) % 3;
    FrontEndMenuManager.m_PrefsFrameGeneration = rate == 0;
    FrontEndMenuManager.m_PrefsFrameLimiter = rate != 2;
    FrontEndMenuManager.SaveSettings();
}

void RestoreDefGraphics(int8_t what) {
    if(what != MENUPRESS_CHOOSE)
        return;
    CMenuManager &menu = FrontEndMenuManager;
    gPS2alphaTest = 1;
    menu.m_nPrefsMultiSampling = menu.m_nDisplayMultiSampling = 2;
    menu.m_nPrefsHDR = menu.m_nDisplayHDR = 1;
    menu.m_nPrefsUpscaling = menu.m_nDisplayUpscaling = 2;
    menu.m_PrefsRayTracing = menu.m_PrefsFrameGeneration = 0;
    menu.m_PrefsFrameLimiter = menu.m_PrefsVsync = menu.m_PrefsVsyncDisp = true;
    menu.m_PrefsIslandLoading = ISLAND_LOADING_HIGH;
    menu.m_PrefsAspectRatio = ASPECT_RATIO_AUTO;
    CMBlur::BlurOn = false;
    menu.m_nHelperText = HELPER_DEFAULTS_SET;
    menu.m_nHelperTextAlpha = 300;
    menu.SaveSettings();
}
