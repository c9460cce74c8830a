#include "core/menu/MenuScreens.h"

#include "audio/RzAudio.h"
#include "collision/Collision.h"
#include "control/script/Script.h"
#include "core/camera/Camera.h"
#include "core/camera/CameraChoice.h"
#include "core/files/IniFile.h"
#include "core/input/Pad.h"
#include "core/menu/Frontend.h"
#include "extras/looks/PostFX.h"
#include "renderer/effects/MBlur.h"
#include "rw/RwHelper.h"
#include "text/Text.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>
#include <deque>

static CCustomScreenLayout displayLayout = { 40, 78, 25, true, false, 0 };
static CCustomScreenLayout graphicsLayout = { 40, 78, 25, true, true, 0 };
static CCustomScreenLayout controlsLayout = { 0, 0, 29, false, false, 150 };
static CCustomScreenLayout detectLayout = { 0, 0, 0, false, false, 30 };

// ---------------------------------------------------------------- values that rows keep themselves

// Their values are small: the lowest byte holds them, whatever the type.
template <class T>
static int8_t *Byte(T &value) {
    return reinterpret_cast<int8_t *>(&value);
}

static const char *off_on[] = { "FEM_OFF", "FEM_ON" };
static const char *islandLoadingOpts[] = { "FEM_LOW", "FEM_MED", "FEM_HIG" };
static const char *filterNames[] = { "FEM_NON", "FEM_SIM", "FEM_NRM", "FEM_MOB" };

template <int8_t N>
static CMenuOptionSelect Select(const char *category, const char *key, int8_t *value, const char *(&texts)[N],
                                bool onlyApplyOnEnter = false, void (*change)(int8_t, int8_t) = nullptr) {
    return { { category, key }, value, texts, N, onlyApplyOnEnter, *value, *value, change, false };
}

static CMenuManager &menu = FrontEndMenuManager;

// A whole row that switches something on and off: its text, its place in the settings file, the variable that others
// read, and what "Restore defaults" of its page sets, if it does.
template <class T>
static CMenuScreenEntry OnOff(const char *text, const char *category, const char *key, T &value,
                              int8_t byDefault = -1) {
    static std::deque<CMenuOptionSelect> records; // none of them ever moves
    CMenuOptionSelect &record = records.emplace_back(Select(category, key, Byte(value), off_on));
    record.m_default = byDefault;
    CMenuScreenEntry row = { FEACT_SELECT, "", 0, 0, 0, 0, 1, &record };
    snprintf(row.m_EntryName, sizeof(row.m_EntryName), "%s", text);
    return row;
}

static CMenuOptionSlider pedDensity = {
    { "Display", "PedDensity" }, &CIniFile::PedNumberMultiplier, PedDensityChange, CIniFile::LOWEST, CIniFile::HIGHEST
};
static CMenuOptionSlider carDensity = {
    { "Display", "CarDensity" }, &CIniFile::CarNumberMultiplier, CarDensityChange, CIniFile::LOWEST, CIniFile::HIGHEST
};
static CMenuOptionSelect islandLoading =
    Select("Graphics", "IslandLoading", &menu.m_PrefsIslandLoading, islandLoadingOpts, true, IslandLoadingAfterChange);
static CMenuOptionSelect colourFilter = Select("Graphics", "ColourFilter", Byte(CPostFX::EffectSwitch), filterNames);

// The menu manager gives these their texts and what happens when they are pressed.
static CMenuOptionDynamic hdr = { { "Display", "HDR" }, &menu.m_nPrefsHDR, HDRDraw, HDRButtonPress, AdviseOnCard };
static CMenuOptionDynamic upscaling = {
    { "Graphics", "MetalFXUpscaling" }, &menu.m_nPrefsUpscaling, MetalFXDraw, MetalFXButtonPress, AdviseOnUpscaling
};
static CMenuOptionDynamic frameGeneration = {
    { "Graphics", "FrameGeneration" }, &menu.m_PrefsFrameGeneration, FpsDraw, FpsButtonPress, AdviseOnUpscaling
};
static CMenuOptionDynamic multiSampling = { { "Graphics", "MultiSampling" },
                                            &menu.m_nPrefsMultiSampling,
                                            MultiSamplingDraw,
                                            MultiSamplingButtonPress,
                                            AdviseOnCard };
static CMenuOptionDynamic restoreDefDisplay = { {}, nullptr, nullptr, RestoreDefDisplay };
static CMenuOptionDynamic restoreDefGraphics = { {}, nullptr, nullptr, RestoreDefGraphics };
static CMenuOptionDynamic detectJoystick = { {}, nullptr, DetectJoystickDraw, nullptr };

// The switches that have an action of their own. A new one needs none: OnOff() makes its row.
static const CMenuSwitch switches[] = {
    { FEACT_SUBTITLES, Byte(menu.m_PrefsShowSubtitles), "Display", "Subtitles", MENUPAGE_DISPLAY, 0 },
    { FEACT_HUD, Byte(menu.m_PrefsShowHud), "Display", "ShowHud", MENUPAGE_DISPLAY, 1 },
    { FEACT_LEGENDS, Byte(menu.m_PrefsShowLegends), "Display", "ShowLegends", MENUPAGE_DISPLAY, 0 },
    { FEACT_VSYNC, Byte(menu.m_PrefsVsync), "Graphics", "VSync", MENUPAGE_GRAPHICS, 1 },
    { FEACT_TRAILS, Byte(CMBlur::BlurOn), "Graphics", "Trails", MENUPAGE_GRAPHICS, 0 },
    { FEACT_FRAME_LIMITER, Byte(menu.m_PrefsFrameLimiter), "Graphics", "FrameLimiter", MENUPAGE_GRAPHICS, 1 },
    { FEACT_HEAD_BOB, Byte(TheCamera.m_bHeadBob), "Controller", "HeadBob1stPerson", MENUPAGE_CONTROLS, 0 },
    { FEACT_INVERT_MOUSE_Y, Byte(MousePointerStateHelper.bInvertVertically), "Controller", "InvertMouseVertically",
      MENUPAGE_CONTROLS, 1, true },
    { FEACT_MOUSE_STEERING, Byte(CVehicle::m_bDisableMouseSteering), "Controller", "DisableMouseSteering",
      MENUPAGE_CONTROLS, 1, true },
    { FEACT_DYNAMIC_ACOUSTICS, Byte(menu.m_PrefsDMA), "Audio", "DynamicAcoustics", -1, 0, false,
      [] { RzAudio.SetDynamicAcousticModelingStatus(menu.m_PrefsDMA); } },
    { FEACT_INVERT_PAD, Byte(CPad::bInvertLook4Pad), nullptr, nullptr },
    { FEACT_SCRIPT_DEBUG, Byte(CTheScripts::DbgFlag), nullptr, nullptr },
    { FEACT_DEBUG_LIGHT, Byte(gbBigWhiteDebugLightSwitchedOn), nullptr, nullptr },
    { FEACT_SHOW_COLLISION, Byte(gbShowCollisionPolys), nullptr, nullptr },
};
const std::span<const CMenuSwitch> menuSwitches = switches;

// ---------------------------------------------------------------- the pages

// The eight saved games, and the row below them.
static constexpr CMenuScreen MakeSlotPage(CMenuScreen page, int32_t action, int32_t target, CMenuScreenEntry last) {
    page.m_aEntries[0] = { action, "FEM_SL1", target, 2, 40, 90, 1 };
    for(int i = 1; i < 8; i++)
        page.m_aEntries[i] = { action, { 'F', 'E', 'M', '_', 'S', 'L', char('1' + i) }, target, 2 + i, 0, 0, 1 };
    page.m_aEntries[8] = last;
    return page;
}

// clang-format off: one line for each row
CMenuScreen aScreens[MENUPAGES] = {
    // 0: statistics
    { "FEH_STA",
      33,
      nullptr,
      nullptr,
      {
          { FEACT_BACK, "FEDS_TB", 33, 0, 190, 320, 2 },
      } },
    // 1: start game
    { "FEP_STG",
      33,
      nullptr,
      nullptr,
      {
          { FEACT_GOTO, "FES_NGA", 7, 0, 320, 155, 3 },
          { FEACT_GOTO, "FES_LOA", 8, 0, 0, 0, 3 },
          { FEACT_GOTO, "FES_DEL", 9, 0, 0, 0, 3 },
          { FEACT_BACK, "FEDS_TB", 0, 0, 0, 0, 3 },
      } },
    // 2: briefs
    { "FEH_BRI",
      33,
      nullptr,
      nullptr,
      {
          { FEACT_BACK, "FEDS_TB", 33, 0, 190, 320, 2 },
      } },
    // 3: audio
    { "FEH_AUD",
      27,
      nullptr,
      nullptr,
      {
          { FEACT_MUSIC_VOLUME, "FEA_MUS", 3, 0, 40, 76, 1 },
          { FEACT_SFX_VOLUME, "FEA_SFX", 3, 0, 0, 0, 1 },
          { FEACT_MP3_BOOST, "FEA_MPB", 3, 0, 0, 0, 1 },
          { FEACT_AUDIO_PROVIDER, "FEA_3DH", 3, 0, 0, 0, 1 },
          { FEACT_SPEAKERS, "FEA_SPK", 3, 0, 0, 0, 1 },
          { FEACT_DYNAMIC_ACOUSTICS, "FET_DAM", 3, 0, 0, 0, 1 },
          { FEACT_RADIO, "FEA_RSS", 3, 0, 0, 0, 1 },
          { FEACT_RESTORE_DEFAULTS, "FET_DEF", 3, 0, 320, 367, 3 },
          { FEACT_BACK, "FEDS_TB", 33, 0, 0, 0, 3 },
      } },
    // 4: display
    { "FEH_DIS",
      27,
      &displayLayout,
      nullptr,
      {
          { FEACT_BRIGHTNESS, "FED_BRI", 4, 0, 0, 0, 1 },
          { FEACT_DRAW_DISTANCE, "FEM_LOD", 4, 0, 0, 0, 1 },
          { FEACT_SLIDER, "FEM_PED", 0, 0, 0, 0, 1, &pedDensity },
          { FEACT_SLIDER, "FEM_CAR", 0, 0, 0, 0, 1, &carDensity },
          OnOff("FEM_CSB", "Display", "CutsceneBorders", menu.m_PrefsCutsceneBorders, 1),
          OnOff("FEC_FRC", "Display", "FreeCam", CCamera::bFreeCam, 1),
          { FEACT_LEGENDS, "MAP_LEG", 4, 0, 0, 0, 1 },
          { FEACT_RADAR_MODE, "FED_RDR", 4, 0, 0, 0, 1 },
          { FEACT_HUD, "FED_HUD", 4, 0, 0, 0, 1 },
          { FEACT_SUBTITLES, "FED_SUB", 4, 0, 0, 0, 1 },
          { FEACT_DYNAMIC, "FET_DEF", 0, 0, 320, 0, 3, &restoreDefDisplay },
          { FEACT_BACK, "FEDS_TB", 33, 0, 320, 0, 3 },
      } },
    // 5: language
    { "FEH_LAN",
      27,
      nullptr,
      nullptr,
      {
          { FEACT_LANG_0, "FEL_ENG", 0, 0, 320, 132, 3 },
          { FEACT_LANG_1, "FEL_FRE", 0, 0, 0, 0, 3 },
          { FEACT_LANG_2, "FEL_GER", 0, 0, 0, 0, 3 },
          { FEACT_LANG_3, "FEL_ITA", 0, 0, 0, 0, 3 },
          { FEACT_LANG_4, "FEL_SPA", 0, 0, 0, 0, 3 },
          { FEACT_BACK, "FEDS_TB", 33, 0, 0, 0, 3 },
      } },
    // 6: map
    { "FEH_MAP",
      33,
      nullptr,
      nullptr,
      {
          { FEACT_BACK, "FEDS_TB", 33, 0, 70, 380, 3 },
      } },
    // 7: new game
    { "FES_NGA",
      1,
      nullptr,
      nullptr,
      {
          { FEACT_LABEL, "FESZ_QR", 0, 0, 0, 0, 0 },
          { FEACT_DECLINE, "FEM_NO", 1, 0, 320, 200, 3 },
          { FEACT_START_NEW_GAME, "FEM_YES", 7, 0, 320, 225, 3 },
      } },
    // 8: load
    MakeSlotPage({ "FET_LG", 1, nullptr, nullptr, {} }, FEACT_PICK_SLOT, 0,
                 { FEACT_BACK, "FEDS_TB", 0, 0, 320, 345, 3 }),
    // 9: delete
    MakeSlotPage({ "FES_DEL", 1, nullptr, nullptr, {} }, FEACT_PICK_SLOT, 0,
                 { FEACT_BACK, "FEDS_TB", 0, 0, 320, 345, 3 }),
    // 10: load this?
    { "FET_LG",
      8,
      nullptr,
      nullptr,
      {
          { FEACT_LABEL, "FESZ_QL", 0, 0, 0, 0, 0 },
          { FEACT_DECLINE, "FEM_NO", 8, 0, 320, 200, 3 },
          { FEACT_CONFIRM, "FEM_YES", 12, 0, 320, 225, 3 },
      } },
    // 11: delete this?
    { "FES_DEL",
      9,
      nullptr,
      nullptr,
      {
          { FEACT_LABEL, "FESZ_QD", 0, 0, 0, 0, 0 },
          { FEACT_DECLINE, "FEM_NO", 9, 0, 320, 200, 3 },
          { FEACT_CONFIRM, "FEM_YES", 13, 0, 320, 225, 3 },
      } },
    // 12: loading
    { "FET_LG", 8, nullptr, nullptr, {} },
    // 13: deleting
    { "FES_DEL", 9, nullptr, nullptr, {} },
    // 14: deleted
    { "FES_DEL",
      1,
      nullptr,
      nullptr,
      {
          { FEACT_LABEL, "FES_DSC", 0, 0, 0, 0, 0 },
          { FEACT_GOTO, "FEM_OK", 1, 0, 320, 225, 3 },
      } },
    // 15: save
    MakeSlotPage({ "FET_SG", -1, nullptr, nullptr, {} }, FEACT_SAVE_SLOT, 16,
                 { FEACT_CLOSE_MENU, "FESZ_CA", 0, 0, 320, 345, 3 }),
    // 16: save here?
    { "FET_SG",
      15,
      nullptr,
      nullptr,
      {
          { FEACT_LABEL, "FESZ_QZ", 0, 0, 0, 0, 0 },
          { FEACT_DECLINE, "FEM_NO", 15, 0, 320, 200, 3 },
          { FEACT_CONFIRM, "FEM_YES", 17, 0, 320, 225, 3 },
      } },
    // 17: saving
    { "FET_SG", 15, nullptr, nullptr, {} },
    // 18: saved
    { "FET_SG",
      15,
      nullptr,
      nullptr,
      {
          { FEACT_LABEL, "FES_SSC", 0, 36, 0, 0, 0 },
          { FEACT_CLOSE_MENU, "FEM_OK", 15, 0, 320, 225, 3 },
      } },
    // 19: a file failed: title and text are put in
    { "FET_SG",
      33,
      nullptr,
      nullptr,
      {
          { FEACT_LABEL, "", 0, 0, 0, 0, 0 },
          { FEACT_GOTO, "FEM_OK", 15, 0, 320, 225, 3 },
      } },
    // 20: saving after cheats
    { "FET_SG",
      1,
      nullptr,
      nullptr,
      {
          { FEACT_LABEL, "FES_CHE", 0, 0, 0, 0, 0 },
          { FEACT_GOTO, "FEM_OK", 15, 0, 320, 225, 3 },
      } },
    // 21: clothes
    { "FET_PS",
      27,
      nullptr,
      nullptr,
      {
          { FEACT_BACK, "FEDS_TB", 27, 0, 0, 0, 0 },
      } },
    // 22
    { "FET_SG",
      1,
      nullptr,
      nullptr,
      {
          { FEACT_LABEL, "FED_LWR", 0, 0, 0, 0, 0 },
          { FEACT_GOTO, "FEC_OKK", 15, 0, 0, 0, 0 },
      } },
    // 23
    { "FET_SG",
      15,
      nullptr,
      nullptr,
      {
          { FEACT_LABEL, "FEC_SVU", 0, 0, 0, 0, 0 },
          { FEACT_GOTO, "FEC_OKK", 15, 0, 0, 0, 0 },
      } },
    // 24
    { "FET_LG",
      15,
      nullptr,
      nullptr,
      {
          { FEACT_LABEL, "FEC_SVU", 0, 0, 0, 0, 0 },
      } },
    // 25
    { "FET_LG",
      1,
      nullptr,
      nullptr,
      {
          { FEACT_LABEL, "FEC_LUN", 0, 0, 0, 0, 0 },
          { FEACT_BACK, "FEDS_TB", 1, 0, 0, 0, 0 },
      } },
    // 26: controls
    { "FET_CTL",
      27,
      &controlsLayout,
      nullptr,
      {
          { FEACT_CONTROL_METHOD, "FET_STI", 0, 0, 320, 150, 3 },
          { FEACT_REDEFINE_KEYS, "FEC_RED", 30, 0, 0, 0, 3 },
          { FEACT_GOTO, "FEC_JOD", 42, 0, 0, 0, 3 },
          { FEACT_GOTO, "FEC_MOU", 31, 0, 0, 0, 3 },
          { FEACT_RESTORE_DEFAULTS, "FET_DEF", 0, 0, 320, 0, 3 },
          { FEACT_BACK, "FEDS_TB", 0, 0, 320, 0, 3 },
      } },
    // 27: options
    { "FET_OPT",
      33,
      nullptr,
      nullptr,
      {
          { FEACT_GOTO, "FEO_CON", 26, 0, 320, 132, 3 },
          { FEACT_AUDIO_PAGE, "FEO_AUD", 3, 0, 0, 0, 3 },
          { FEACT_GOTO, "FEO_DIS", 4, 0, 0, 0, 3 },
          { FEACT_GOTO, "FET_GFX", 40, 0, 0, 0, 3 },
          { FEACT_GOTO, "FEO_LAN", 5, 0, 0, 0, 3 },
          { FEACT_PLAYER_SETUP, "FET_PS", 21, 0, 0, 0, 3 },
          { FEACT_BACK, "FEDS_TB", 0, 0, 0, 0, 3 },
      } },
    // 28: quit?
    { "FET_QG",
      33,
      nullptr,
      nullptr,
      {
          { FEACT_LABEL, "FEQ_SRE", 0, 0, 0, 0, 0 },
          { FEACT_BACK_NO, "FEM_NO", 33, 0, 320, 200, 3 },
          { FEACT_QUIT, "FEM_YES", 33, 0, 320, 225, 3 },
      } },
    // 29: main menu
    { "FEM_MM",
      -1,
      nullptr,
      nullptr,
      {
          { FEACT_GOTO, "FEP_STG", 1, 0, 320, 170, 3 },
          { FEACT_GOTO, "FEP_OPT", 27, 0, 0, 0, 3 },
          { FEACT_GOTO, "FEP_QUI", 28, 0, 0, 0, 3 },
      } },
    // 30: keys: the page lists the actions itself
    { "FET_STI", 26, nullptr, nullptr, {} },
    // 31: mouse
    { "FEC_MOU",
      26,
      nullptr,
      nullptr,
      {
          { FEACT_MOUSE_SENSITIVITY, "FEC_MSH", 0, 0, 40, 170, 1 },
          { FEACT_INVERT_MOUSE_Y, "FEC_IVV", 0, 0, 0, 0, 1 },
          OnOff("FEC_ILU", "Controller", "InvertPad", CPad::bInvertLook4Pad),
          { FEACT_MOUSE_STEERING, "FET_MST", 0, 0, 0, 0, 1 },
          { FEACT_BACK, "FEDS_TB", 0, 0, 320, 0, 3 },
      } },
    // 32: pause menu
    { "FET_PAU",
      -1,
      nullptr,
      nullptr,
      {
          { FEACT_RESUME, "FEP_RES", 0, 0, 320, 120, 3 },
          { FEACT_GOTO, "FEH_SGA", 1, 0, 0, 0, 3 },
          { FEACT_GOTO, "FEH_MAP", 6, 0, 0, 0, 3 },
          { FEACT_GOTO, "FEP_STA", 0, 0, 0, 0, 3 },
          { FEACT_GOTO, "FEH_BRI", 2, 0, 0, 0, 3 },
          { FEACT_GOTO, "FET_OPT", 27, 0, 0, 0, 3 },
          { FEACT_GOTO, "FEP_QUI", 28, 0, 0, 0, 3 },
      } },
    // 33: stands for 29 or 32
    { "", -1, nullptr, nullptr, {} },
    // 34: debug; nothing leads here
    { "FED_DBG",
      33,
      nullptr,
      nullptr,
      {
          { FEACT_RELOAD_OBJECT_TYPES, "FED_RID", 0, 0, 0, 0, 0 },
          { FEACT_SCRIPT_DEBUG, "FED_DFL", 0, 0, 0, 0, 0 },
          { FEACT_DEBUG_LIGHT, "FED_DLS", 0, 0, 0, 0, 0 },
          { FEACT_SHOW_COLLISION, "FED_SCP", 0, 0, 0, 0, 0 },
          { FEACT_BACK, "FEDS_TB", 33, 0, 0, 0, 0 },
      } },
    // 35: keys on foot
    { "FET_CTL",
      26,
      nullptr,
      nullptr,
      {
          { FEACT_BIND_ACTION, "FEC_PLB", 35, 0, 0, 0, 0 },
          { FEACT_BIND_ACTION, "FEC_CWL", 35, 0, 0, 0, 0 },
          { FEACT_BIND_ACTION, "FEC_CWR", 35, 0, 0, 0, 0 },
          { FEACT_BIND_ACTION, "FEC_LKT", 35, 0, 0, 0, 0 },
          { FEACT_BIND_ACTION, "FEC_PJP", 35, 0, 0, 0, 0 },
          { FEACT_BIND_ACTION, "FEC_PSP", 35, 0, 0, 0, 0 },
          { FEACT_BIND_ACTION, "FEC_TLF", 35, 0, 0, 0, 0 },
          { FEACT_BIND_ACTION, "FEC_TRG", 35, 0, 0, 0, 0 },
          { FEACT_BIND_ACTION, "FEC_CCM", 35, 0, 0, 0, 0 },
          { FEACT_BACK, "FEDS_TB", 33, 0, 0, 0, 0 },
      } },
    // 36
    { "FET_CTL", 26, nullptr, nullptr, {} },
    // 37: more keys
    { "FET_CTL",
      26,
      nullptr,
      nullptr,
      {
          { FEACT_BIND_ACTION, "FEC_LUP", 37, 0, 0, 0, 0 },
          { FEACT_BIND_ACTION, "FEC_LDN", 37, 0, 0, 0, 0 },
          { FEACT_BIND_ACTION, "FEC_SMS", 37, 0, 0, 0, 0 },
          { FEACT_HEAD_BOB, "FEC_GSL", 0, 0, 0, 0, 0 },
          { FEACT_BACK, "FEDS_TB", 33, 0, 0, 0, 0 },
      } },
    // 38
    { "FET_CTL", 26, nullptr, nullptr, {} },
    // 39: keys for debugging
    { "FEC_DBG",
      26,
      nullptr,
      nullptr,
      {
          { FEACT_BIND_ACTION, "FEC_TGD", 39, 0, 0, 0, 0 },
          { FEACT_BIND_ACTION, "FEC_TDO", 39, 0, 0, 0, 0 },
          { FEACT_BIND_ACTION, "FEC_TSS", 39, 0, 0, 0, 0 },
          { FEACT_BIND_ACTION, "FEC_SMS", 39, 0, 0, 0, 0 },
          { FEACT_BACK, "FEDS_TB", 33, 0, 0, 0, 0 },
      } },
    // 40: graphics
    { "FET_GFX",
      27,
      &graphicsLayout,
      GraphicsGoBack,
      {
          { FEACT_APPLY_VIDEO_MODE, "FED_RES", 0, 0, 0, 0, 1 },
          { FEACT_DYNAMIC, "FED_HDR", 0, 0, 0, 0, 1, &hdr },
          { FEACT_DYNAMIC, "FED_UPS", 0, 0, 0, 0, 1, &upscaling },
          { FEACT_DYNAMIC, "FED_FPS", 0, 0, 0, 0, 1, &frameGeneration },
          OnOff("FED_RTR", "Graphics", "MetalRayTracing", menu.m_PrefsRayTracing, 0),
          { FEACT_GOTO, "FET_ADV", 41, 0, 0, 0, 1 },
          { FEACT_DYNAMIC, "FET_DEF", 0, 0, 320, 0, 3, &restoreDefGraphics },
          { FEACT_BACK, "FEDS_TB", 33, 0, 320, 0, 3 },
      } },
    // 41: more graphics
    { "FET_ADV",
      40,
      &graphicsLayout,
      AdvGraphicsGoBack,
      {
          { FEACT_DYNAMIC, "FED_AAS", 0, 0, 0, 0, 1, &multiSampling },
          { FEACT_ASPECT_RATIO, "FED_WIS", 0, 0, 0, 0, 1 },
          { FEACT_VSYNC, "FEM_VSC", 0, 0, 0, 0, 1 },
          { FEACT_SELECT, "FEM_ISL", 0, 0, 0, 0, 1, &islandLoading },
          OnOff("FEM_2PR", "Graphics", "PS2AlphaTest", gPS2alphaTest, 1),
          { FEACT_SELECT, "FED_CLF", 0, 0, 0, 0, 1, &colourFilter },
          OnOff("FED_MBL", "Graphics", "MotionBlur", CPostFX::MotionBlurOn),
          { FEACT_BACK, "FEDS_TB", 33, 0, 320, 0, 3 },
      } },
    // 42: which controller?
    { "FEC_JOD",
      26,
      &detectLayout,
      DetectJoystickGoBack,
      {
          { FEACT_LABEL, "FEC_JPR", 0, 0, 0, 0, 0 },
          { FEACT_DYNAMIC, "FEC_JDE", 0, 0, 80, 200, 1, &detectJoystick },
          { FEACT_BACK, "FEDS_TB", 33, 0, 320, 225, 3 },
      } },
    // 43: mission failed
    { "M_FAIL",
      -1,
      nullptr,
      nullptr,
      {
          { FEACT_LABEL, "FESZ_RM", 0, 0, 0, 0, 0 },
          { FEACT_GOTO, "FEM_YES", 12, 0, 320, 200, 3 },
          { FEACT_MISSION_FAILED_NO, "FEM_NO", 33, 0, 320, 225, 3 },
      } },
    // 44: quitting
    { "", -1, nullptr, nullptr, {} },
};
// clang-format on

const CMenuSwitch *FindMenuSwitch(int32_t action) {
    const auto found = std::ranges::find(switches, action, &CMenuSwitch::m_action);
    return found != std::end(switches) ? found : nullptr;
}

void RestoreSwitches(int page) {
    for(const CMenuSwitch &row : switches)
        if(row.m_defaultsPage == page)
            *row.m_value = row.m_default;
    for(const CMenuScreenEntry &row : aScreens[page].m_aEntries) {
        const auto *select = row.m_Action == FEACT_SELECT ? static_cast<CMenuOptionSelect *>(row.m_pOption) : nullptr;
        if(select && select->m_default >= 0)
            *select->m_value = select->m_default;
    }
}

int GetOptionCount(int page) {
    if(page < 0 || page >= MENUPAGES)
        return 0;
    int count = 0;
    while(count < MENUROWS && aScreens[page].m_aEntries[count].m_Action != FEACT_END)
        count++;
    return count;
}

int GetLineHeight(int page) {
    const int USUAL = 29;
    const CCustomScreenLayout *layout = aScreens[page].m_pLayout;
    return layout && layout->m_lineHeight > 0 ? layout->m_lineHeight : USUAL;
}

bool CanBeChosen(const CMenuScreenEntry &row) {
    const bool isLanguage = row.m_Action >= FEACT_LANG_0 && row.m_Action <= FEACT_LANG_4;
    return row.m_Action != FEACT_LABEL && (!isLanguage || CText::HasLanguage(row.m_Action - FEACT_LANG_0));
}

void PlaceRows(int page) {
    const CCustomScreenLayout *layout = aScreens[page].m_pLayout;
    CMenuScreenEntry *rows = aScreens[page].m_aEntries;
    for(int i = 0; i < GetOptionCount(page); i++) {
        const bool isFirst = i == 0 || (i == 1 && rows[0].m_Action == FEACT_LABEL);
        if(rows[i].m_Y != 0)
            continue;
        if(isFirst) {
            rows[i].m_X = static_cast<uint16_t>(layout ? layout->m_startX : 320);
            rows[i].m_Y = static_cast<uint16_t>(layout ? layout->m_startY : 100);
            continue;
        }
        if(rows[i].m_X == 0)
            rows[i].m_X = rows[i - 1].m_X;
        rows[i].m_Y = static_cast<uint16_t>(rows[i - 1].m_Y + GetLineHeight(page));
    }
}

bool ScreenHasOption(int page, const char *key) {
    if(page < 0 || page >= MENUPAGES)
        return false;
    for(const CMenuScreenEntry &entry : aScreens[page].m_aEntries)
        if(strncmp(entry.m_EntryName, key, sizeof(entry.m_EntryName)) == 0)
            return true;
    return false;
}
