// Rows of the graphics pages that show and change more than one value of their own.

#include "core/menu/Frontend.h"
#include "core/menu/MenuLayout.h"
#include "core/menu/MenuScreens.h"
#include "metal/mtl.h"
#include "renderer/effects/MBlur.h"
#include "rw/RwHelper.h"
#include "skel/Skeleton.h"
#include "text/Text.h"

#include <cstdio>

static int FindStep(int8_t what) {
    return what == MENUPRESS_LEFT ? -1 : what == MENUPRESS_RIGHT || what == MENUPRESS_CHOOSE ? 1 : 0;
}

// ---------------------------------------------------------------- what is chosen first and applied then

static void ChooseSetting(int8_t what, int8_t &applied, int8_t &shown, int count) {
    CMenuManager &menu = FrontEndMenuManager;
    if(what == MENUPRESS_LEFT || what == MENUPRESS_RIGHT)
        shown = static_cast<int8_t>((shown + (what == MENUPRESS_LEFT ? count - 1 : 1)) % count);
    else if(shown != applied && what == MENUPRESS_CHOOSE) {
        applied = shown;
        menu.m_nHelperText = HELPER_USUAL;
        psApplyRenderSettings();
        menu.SaveSettings();
    } else if(shown != applied) { // leaving the page
        shown = applied;
        menu.m_nHelperText = HELPER_RESET;
        menu.m_nHelperTextAlpha = 300;
    }
}

static void ShowWhetherApplied(int8_t applied, int8_t shown, bool isSelected) {
    if(applied == shown || !isSelected)
        return;
    FrontEndMenuManager.m_nHelperText = HELPER_APPLY;
    FrontEndMenuManager.m_nHelperTextAlpha = 300;
}

static wchar *ShowText(const char *text) {
    static wchar shown[40];
    AsciiToUnicode(text, shown);
    return shown;
}

wchar *HdrDraw(bool *, bool isSelected) {
    const CMenuManager &menu = FrontEndMenuManager;
    ShowWhetherApplied(menu.m_nPrefsHDR, menu.m_nDisplayHDR, isSelected);
    return TheText.Get(menu.m_nDisplayHDR ? "FEM_ON" : "FEM_OFF");
}

void HdrButtonPress(int8_t what) {
    ChooseSetting(what, FrontEndMenuManager.m_nPrefsHDR, FrontEndMenuManager.m_nDisplayHDR, 2);
}

wchar *MetalFXDraw(bool *, bool isSelected) {
    static const char *const names[NUM_RENDER_SCALES] = { "BEST QUALITY (100%)",
                                                          "QUALITY (85%)",
                                                          "BALANCED (75%)",
                                                          "PERFORMANCE (67%)",
                                                          "MAX PERFORMANCE (50%)",
                                                          "ULTRA PERFORMANCE (33%)",
                                                          "OFF" };
    const CMenuManager &menu = FrontEndMenuManager;
    ShowWhetherApplied(menu.m_nPrefsUpscaling, menu.m_nDisplayUpscaling, isSelected);
    return ShowText(names[menu.m_nDisplayUpscaling]);
}

void MetalFXButtonPress(int8_t what) {
    ChooseSetting(what, FrontEndMenuManager.m_nPrefsUpscaling, FrontEndMenuManager.m_nDisplayUpscaling,
                  NUM_RENDER_SCALES);
}

wchar *MultiSamplingDraw(bool *, bool isSelected) {
    const CMenuManager &menu = FrontEndMenuManager;
    ShowWhetherApplied(menu.m_nPrefsMultiSampling, menu.m_nDisplayMultiSampling, isSelected);
    if(menu.m_nDisplayMultiSampling == 0)
        return TheText.Get("FEM_OFF");
    char text[8];
    snprintf(text, sizeof(text), "%iX", 1 << menu.m_nDisplayMultiSampling);
    return ShowText(text);
}

void MultiSamplingButtonPress(int8_t what) {
    int count = 1; // off, and each doubling that the device knows
    while(2 << (count - 1) <= rw::mtl::mtlCaps.maxSamples)
        count++;
    ChooseSetting(what, FrontEndMenuManager.m_nPrefsMultiSampling, FrontEndMenuManager.m_nDisplayMultiSampling, count);
}

// ---------------------------------------------------------------- frame rate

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
    psApplyRenderSettings();
    menu.m_nHelperText = HELPER_DEFAULTS_SET;
    menu.m_nHelperTextAlpha = 300;
    menu.SaveSettings();
}
