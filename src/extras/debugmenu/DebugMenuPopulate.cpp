/*
 * Fills the debug menu with entries that hold the addresses of variables, either the game's own or
 * statics kept here for calls that need a value. Where a changed value alone is not enough, the
 * entry also carries a function to call; a command has only the function. The path given with an
 * entry names its menu, so several functions can add to the same one. The arrays of names and the
 * values kept here are static, because the menu goes on using them after these functions have
 * returned.
 */
#include "extras/debugmenu/DebugMenuPopulate.h"

#include "collision/Collision.h"
#include "control/paths/PathFind.h"
#include "control/replay/SceneEdit.h"
#include "control/script/Script.h"
#include "core/camera/Camera.h"
#include "core/camera/CameraChoice.h"
#include "core/debug/DebugPicture.h"
#include "core/game/Clock.h"
#include "core/game/Frame.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/menu/MenuState.h"
#include "core/menu/Settings.h"
#include "extras/debugmenu/DebugDisplays.h"
#include "extras/debugmenu/TweakVars.h"
#include "extras/debugmenu/debugmenu.h"
#include "extras/looks/CustomPipes.h"
#include "extras/looks/PostFX.h"
#include "renderer/effects/MBlur.h"
#include "renderer/hud/Hud.h"
#include "renderer/scene/Draw.h"
#include "renderer/scene/Occlusion.h"
#include "renderer/scene/Renderer.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/sky/Weather.h"
#include "renderer/water/WaterLevel.h"
#include "rw/RwHelper.h"
#include "skel/Skeleton.h"
#include "skel/System.h"

#include <array>
#include <cstdio>
#include <cstdlib>
#include <string>

// One line of a list for AddSwitches. The target has to outlive the menu, so it is a global or a
// static member, never a local.
struct Switch {
    const char *name;
    bool *target;
};

template <size_t N>
static void AddSwitches(const char *path, const Switch (&switches)[N]) {
    // The list itself is gone after the call. Only the name and the target of each line are passed
    // on, and both live as long as the program.
    for(const Switch &entry : switches)
        DebugMenuAddVarBool(path, entry.name, entry.target, nullptr);
}

static void AddTimeAndWeather() {
    const char *const PATH = "Time & Weather";
    // The weather type is the index into these names, so their order is that of the weather
    // numbers: 2 shows "Rainy".
    static const char *weatherNames[] = { "Sunny", "Cloudy", "Rainy", "Foggy", "Extrasunny", "Stormy" };
    static const char *extraColourNames[] = {
        "1 - Beach club",
        "2 - Night club",
        "3 - Hotel",
        "4 - Bank",
        "5 - Police HQ",
        "6 - Mall",
        "7 - Rifle Range",
        "8 - Mansion",
        "9 - Dirt ring",
        "10 - Blood ring",
        "11 - Hot ring",
        "12 - Concert hall",
        "13 - House",
        "14 - Docks",
        "15 - Bar",
        "16 - Cafe",
        "17 - Studio",
        "18",
        "19",
        "20",
        "21",
        "22",
        "23",
        "24",
    };
    // A list shorter than the range of its entry would be read past its end; these stop the build
    // first.
    static_assert(std::size(weatherNames) == NUM_WEATHERS);
    static_assert(std::size(extraColourNames) == CTimeCycle::NUM_HOURS);

    // Sets how far the weather has gone from old to new by the minute just chosen: 45 gives 0.75.
    // Without it the blend would not fit the new time until something else works it out.
    const TriggerFunc minuteChanged = [] { CWeather::InterpolationValue = CClock::ms_nGameClockMinutes / 60.0f; };
    const TriggerFunc switchWeather = [] { CWeather::StreamAfterRainTimer = 0; };
    // For values that go round in a circle: the hour after 23 is 0.
    const auto wrap = [](MenuEntry *entry) { DebugMenuEntrySetWrap(entry, true); };
    wrap(DebugMenuAddUInt8(PATH, "Current Hour", &CClock::ms_nGameClockHours, nullptr, 1, 0, 23, nullptr));
    wrap(DebugMenuAddUInt8(PATH, "Current Minute", &CClock::ms_nGameClockMinutes, minuteChanged, 1, 0, 59, nullptr));
    wrap(DebugMenuAddInt16(PATH, "Old Weather", &CWeather::OldWeatherType, switchWeather, 1, 0, NUM_WEATHERS - 1,
                           weatherNames));
    wrap(DebugMenuAddInt16(PATH, "New Weather", &CWeather::NewWeatherType, switchWeather, 1, 0, NUM_WEATHERS - 1,
                           weatherNames));
    DebugMenuAddVarBool32(PATH, "Extracolours On", &CTimeCycle::m_bExtraColourOn, nullptr);
    // The variable counts from 0 and the names from 1, so 4 shows "5 - Police HQ". The upper end
    // 23 is written out and has to change along with NUM_HOURS.
    DebugMenuAddInt32(PATH, "Extracolour", &CTimeCycle::m_ExtraColour, nullptr, 1, 0, 23, extraColourNames);
    DebugMenuAddFloat32(PATH, "Time scale", &CTimer::ms_fTimeScale, nullptr, 0.1f, 0.0f, 10.0f);
}

// The menu turns these copies, and the functions below carry them over to the renderer. Nothing
// carries them over at the start, so their first values must be those the renderer begins with.
static int8_t showsMotion, hasObjectMotion = 1;
static void ToggleShowMotionVectors() { rw::mtl::mfxShowMotionDebug(showsMotion); }
static void ToggleObjectMotionVectors() { rw::mtl::velocitySetEnabled(hasObjectMotion); }

static void AddMetalFX() {
    // It is enough that the variable exists; its text does not matter, so even "0" counts as on.
    showsMotion = getenv("RW_MFX_SHOW_MOTION") != nullptr;
    DebugMenuAddVarBool8("Metalfx", "Show motion vectors", &showsMotion, ToggleShowMotionVectors);
    DebugMenuAddVarBool8("Metalfx", "Object motion vectors", &hasObjectMotion, ToggleObjectMotionVectors);
    // Not stored: to compare them in one run.
    static int8_t scale = 2;
    // The index goes to psApplyRenderScale as it is, so the names must stand in the order of its
    // scales; the assertion checks only how many there are. The entry begins at index 2, "75%",
    // and nothing is applied until it is turned.
    static const char *scales[] = { "100%", "85%", "75%", "67%", "50%", "33%", "Off" };
    static_assert(std::size(scales) == NUM_RENDER_SCALES);
    DebugMenuEntrySetWrap(
        DebugMenuAddInt8(
            "Metalfx", "Render scale", &scale, [] { psApplyRenderScale(scale); }, 1, 0, NUM_RENDER_SCALES - 1, scales),
        true);
    // The path is a temporary string that ends with the call, so whoever writes the frame later
    // needs a copy of it.
    DebugMenuAddCmd("Metalfx", "Dump the next frame",
                    [] { rw::mtl::mfxRequestDump((std::string(_psGetUserFilesFolder()) + "/frame").c_str(), 3); });
}

static void AddPostFX() {
    // EffectSwitch is the index here, and the range 0 to 3 has to grow with the list.
    static const char *filterNames[] = { "None", "Simple", "Normal", "Mobile" };
    DebugMenuEntrySetWrap(
        DebugMenuAddInt32("Render", "Colourfilter", &CPostFX::EffectSwitch, nullptr, 1, 0, 3, filterNames), true);
    DebugMenuAddFloat32("Render", "Intensity", &CPostFX::Intensity, nullptr, 0.05f, 0.0f, 10.0f);
    DebugMenuAddVarBool("Render", "Blur", &CPostFX::BlurOn, nullptr);
    DebugMenuAddVarBool("Render", "Motion Blur", &CPostFX::MotionBlurOn, nullptr);
    DebugMenuAddFloat32("Render", "Drunkness", &CMBlur::Drunkness, nullptr, 0.05f, 0.0f, 1.0f);
}

static void AddPipelines() {
    static const char *pipelineNames[] = { "MatFX", "Neo" };
    // The menu sees only the first byte of the int32_t. On a little-endian machine that is the
    // lowest one, so the whole number reads 0 or 1 as long as the other three bytes are 0.
    const auto addSwitch = [](const char *name, int32_t *target) {
        DebugMenuAddVarBool8("Render", name, reinterpret_cast<int8_t *>(target), nullptr);
    };
    // Strengths go from 0 to 1 by tenths.
    const auto addStrength = [](const char *name, float *target) {
        DebugMenuAddFloat32("Render", name, target, nullptr, 0.1f, 0.0f, 1.0f);
    };
    DebugMenuEntrySetWrap(DebugMenuAddInt32("Render", "Vehicle Pipeline", &CustomPipes::VehiclePipeSwitch, nullptr, 1,
                                            0, 1, pipelineNames),
                          true);
    addStrength("Neo Vehicle Shininess", &CustomPipes::VehicleShininess);
    addStrength("Neo Vehicle Specularity", &CustomPipes::VehicleSpecularity);
    addSwitch("Neo Ped Rim light enable", &CustomPipes::RimlightEnable);
    // This "Mult" and the two below share one name, and each belongs to the switch added just
    // before it. Keep the pairs together, or nobody can tell which strength is which.
    addStrength("Mult", &CustomPipes::RimlightMult);
    addSwitch("Neo World Lightmaps enable", &CustomPipes::LightmapEnable);
    addStrength("Mult", &CustomPipes::LightmapMult);
    addSwitch("Neo Road Gloss enable", &CustomPipes::GlossEnable);
    addStrength("Mult", &CustomPipes::GlossMult);
}

// The calls in between keep related entries next to each other. AddPostFX and AddPipelines add to
// "Render" as well, while AddMetalFX fills a menu of its own.
static void AddRender() {
    // Its address is passed as that of an int8_t below; with a wider type the menu would turn only
    // a part of it.
    static_assert(sizeof(gPS2alphaTest) == 1);
    DebugMenuAddVarBool("Render", "Draw hud", &CHud::m_Wants_To_Draw_Hud, nullptr);
    AddSwitches("Render", {
                              { "Proper Scaling", &CDraw::ms_bProperScaling },
                              { "Fix Radar", &CDraw::ms_bFixRadar },
                              { "Fix Sprites", &CDraw::ms_bFixSprites },
                              { "Backface Culling", &gBackfaceCulling },
                          });
    DebugMenuAddVarBool8("Render", "PS2 Alpha test Emu", reinterpret_cast<int8_t *>(&gPS2alphaTest), nullptr);
    // This and the next one are the player's preferences themselves and no copies, and closing the
    // debug menu calls SaveSettings.
    DebugMenuAddVarBool("Render", "Frame limiter", &MenuState.m_PrefsFrameLimiter, nullptr);
    DebugMenuAddVarBool("Render", "VSynch", &MenuState.m_PrefsVsync, nullptr);
    // The least is 1, so the menu cannot set a rate of zero.
    DebugMenuAddInt32("Render", "Max FPS", &RsGlobal.maxFPS, nullptr, 1, 1, 1000, nullptr);
    DebugMenuAddFloat32("Render", "LOD dist scale", &CRenderer::ms_lodDistScale, nullptr, 0.05f, 0.5f, 2.5f);
    AddMetalFX();
    DebugMenuAddVarBool("Render", "New Renderer", &gbNewRenderer, nullptr);
    AddPostFX();
    DebugMenuAddVarBool("Render", "Occlusion debug", &bDispayOccDebugStuff, nullptr);
    AddSwitches("Render", {
                              { "MatFX env map apply light", &rw::MatFX::envMapApplyLight },
                              { "MatFX env map flip U", &rw::MatFX::envMapFlipU },
                              { "MatFX env map use matcolor", &rw::MatFX::envMapUseMatColor },
                          });
    AddPipelines();
}

// Going by the names, some switches say what is drawn and others what is left out, so "on" means
// opposite things: look at the name before adding one or changing its default.
static void AddDebugRender() {
    AddSwitches("Debug Render", {
                                    { "gbRenderRoads", &gbRenderRoads },
                                    { "gbRenderEverythingBarRoads", &gbRenderEverythingBarRoads },
                                    { "gbRenderFadingInUnderwaterEntities", &gbRenderFadingInUnderwaterEntities },
                                    { "gbRenderFadingInEntities", &gbRenderFadingInEntities },
                                    { "gbRenderWater", &gbRenderWater },
                                    { "gbRenderBoats", &gbRenderBoats },
                                    { "gbRenderVehicles", &gbRenderVehicles },
                                    { "gbRenderWorld0", &gbRenderWorld0 },
                                    { "gbRenderWorld1", &gbRenderWorld1 },
                                    { "gbRenderWorld2", &gbRenderWorld2 },
                                    { "Show Ped Paths", &gbShowPedPaths },
                                    { "Show Car Paths", &gbShowCarPaths },
                                    { "Show Car Path Links", &gbShowCarPathsLinks },
                                    { "Show Collision Lines", &gbShowCollisionLines },
                                    { "Show Collision Polys", &gbShowCollisionPolys },
                                    { "Don't render Buildings", &gbDontRenderBuildings },
                                    { "Don't render Big Buildings", &gbDontRenderBigBuildings },
                                    { "Don't render Peds", &gbDontRenderPeds },
                                    { "Don't render Vehicles", &gbDontRenderVehicles },
                                    { "Don't render Objects", &gbDontRenderObjects },
                                });
    // Stands outside the list because it is handed over as an int8_t, and a Switch takes only a
    // bool.
    DebugMenuAddVarBool8("Debug Render", "Don't Render Water", reinterpret_cast<int8_t *>(&_gbDontRenderWater),
                         nullptr);
}

// CDebugDisplays::Draw looks at the version text, the time bars and the memory usage each time it
// runs, so these three need no function to call.
static void AddDebug() {
    AddSwitches("Debug", {
                             { "Version Text", &gbDrawVersionText },
                             { "Show DebugStuffInRelease", &gbDebugStuffInRelease },
                             { "Show Timebars", &gbShowTimebars },
                             { "Use debug render groups", &bDebugRenderGroups },
                             { "Print Memory Usage", &gbPrintMemoryUsage },
                             { "pad 1 -> pad 2", &CPad::m_bMapPadOneToPadTwo },
                             { "Edit on", &CSceneEdit::m_bEditOn },
                         });
    // Gets the same path, so that what CTweakVars adds lands in this menu too.
    CTweakVars::AddDBG("Debug");
}

static void AddMissions() {
    // The highest index, 96, still fits the int8_t that holds the choice; beyond 128 missions it
    // would need a wider type.
    static const int NUM_MISSIONS = 97;
    static int8_t nextMissionToSwitch;
    static char missionNames[NUM_MISSIONS][24];
    static const char *missions[NUM_MISSIONS];
    for(int i = 0; i < NUM_MISSIONS; i++) {
        // The longest name, "Mission 96", takes 11 of the 24 bytes with its closing zero.
        snprintf(missionNames[i], sizeof(missionNames[i]), "Mission %d", i);
        missions[i] = missionNames[i];
    }
    DebugMenuEntrySetWrap(
        DebugMenuAddInt8("Game", "Select mission", &nextMissionToSwitch, nullptr, 1, 0, NUM_MISSIONS - 1, missions),
        true);
    // Choosing a mission starts nothing. This command reads the choice when it is pressed, which
    // works without a capture because the variable is static.
    DebugMenuAddCmd("Game", "Start selected mission ", [] { CTheScripts::SwitchToMission(nextMissionToSwitch); });
}

static void AddCam() {
    // Written out by hand, so a new camera mode at the end cannot be chosen until this is raised.
    static const int16_t LAST_MODE = 44;
    AddSwitches("Cam", {
                           { "Use mouse Cam", &CCamera::m_bUseMouse3rdPerson },
                           { "Free Cam", &CCamera::bFreeCam },
                           { "Print Debug Code", &PrintDebugCode },
                       });
    DebugMenuAddInt16("Cam", "Cam Mode", &DebugCamMode, nullptr, 1, 0, LAST_MODE, nullptr);
    // The way back after a mode was chosen above, since DebugCamMode keeps its value until
    // something sets it.
    DebugMenuAddCmd("Cam", "Normal", [] { DebugCamMode = MODE_NONE; });
    // Asks for the active camera at the moment of the press, not when the menu is filled, as
    // another one may be active by then.
    DebugMenuAddCmd("Cam", "Reset Statics", [] { TheCamera.GetActiveCam().m_bRestartMode = true; });
    DebugMenuAddCmd("Cam", "Fly, and back", [] { TheCamera.SwitchDebugCam(); });
    DebugMenuAddVarBool("Cam", "White light below (pad 2, left stick)", &gbBigWhiteDebugLightSwitchedOn, nullptr);
}

// AddRender also brings in the "Metalfx" menu, so that one has no call here.
void DebugMenuPopulate() {
    AddTimeAndWeather();
    AddRender();
    AddDebugRender();
    AddDebug();
    AddCam();
    AddMissions();
}
