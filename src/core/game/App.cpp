#include "animation/RpAnimBlend.h"
#include "audio/RzAudio.h"
#include "core/debug/VarConsole.h"
#include "core/game/Frame.h"
#include "core/game/Game.h"
#include "core/game/Scene.h"
#include "core/math/General.h"
#include "extras/debugmenu/DebugDisplays.h"
#include "extras/debugmenu/DebugMenuPopulate.h"
#include "extras/debugmenu/debugmenu.h"
#include "extras/looks/CustomPipes.h"
#include "extras/scenes/Scenes.h"
#include "fakerw/Rp.h"
#include "renderer/scene/Draw.h"
#include "renderer/scene/VisibilityPlugins.h"
#include "rw/NodeName.h"
#include "rw/RwHelper.h"
#include "skel/Skeleton.h"

#include <cmath>
#include <cstdio>

static const float CAMERA_ASPECT_RATIO = 4.0f / 3.0f; // of the view window; CDraw widens the field of view instead

static RsEventStatus attachPlugins() {
    static const struct {
        bool (*attach)();
        const char *complaint;
    } plugins[] = {
        { [] { return RpWorldPluginAttach() != 0; }, "Couldn't attach world plugin" },
        { [] { return RpSkinPluginAttach() != 0; }, "Couldn't attach RpSkin plugin" },
        { [] { return RpHAnimPluginAttach() != 0; }, "Couldn't attach RpHAnim plugin" },
        { [] { return NodeNamePluginAttach() != 0; }, "Couldn't attach node name plugin" },
        { CVisibilityPlugins::PluginAttach, "Couldn't attach visibility plugins" },
        { RpAnimBlendPluginAttach, "Couldn't attach RpAnimBlend plugin" },
        { [] { return RpMatFXPluginAttach() != 0; }, "Couldn't attach RpMatFX plugin" },
    };
    for(const auto &plugin : plugins)
        if(!plugin.attach()) {
            puts(plugin.complaint);
            return rsEVENTERROR;
        }
    RpAnisotPluginAttach();
    CustomPipes::CustomPipeRegister();
    rw::mtl::registerVelocityPlugins();
    return rsEVENTPROCESSED;
}

static RsEventStatus initialiseEngine(void *openParams) {
    VarConsole.Initialise();
    VarConsole.Add("Display number of atomics rendered", &bDisplayNumOfAtomicsRendered, true);
    VarConsole.Add("Display posn and framerate", &bDisplayPosn, true);
    if(!RsRwInitialize(openParams))
        return rsEVENTERROR;
    DebugMenuInit();
    DebugMenuPopulate();
    AddDebugScenes();
    return CGame::InitialiseRW() ? rsEVENTPROCESSED : rsEVENTERROR;
}

RsEventStatus AppEventHandler(RsEvent event, void *param) {
    switch(event) {
    case RSEV_CAMERA_SIZE: {
        const float halfAngle = DegToRad(CDraw::ms_fScaledFOV) * 0.5f;
        CameraSize(Scene.camera, static_cast<RwRect *>(param), std::tan(halfAngle), CAMERA_ASPECT_RATIO);
        return rsEVENTPROCESSED;
    }
    case RSEV_INPUT_DEVICE_ATTACH: AttachInputDevices(); return rsEVENTPROCESSED;
    case RSEV_PLUGIN_ATTACH: return attachPlugins();
    case RSEV_ENGINE_INITIALISE: return initialiseEngine(param);
    case RSEV_ENGINE_TERMINATE:
        CGame::ShutdownRW();
        DebugMenuShutdown();
        RsRwTerminate();
        return rsEVENTPROCESSED;
    case RSEV_INITIALISE: return CGame::InitialiseOnceBeforeRW() && RsInitialize() ? rsEVENTPROCESSED : rsEVENTERROR;
    case RSEV_TERMINATE: CGame::FinalShutdown(); return rsEVENTPROCESSED;
    case RSEV_IDLE: Idle(param); return rsEVENTPROCESSED;
    case RSEV_FRONTEND_IDLE: FrontendIdle(); return rsEVENTPROCESSED;
    case RSEV_ACTIVATE:
        if(param)
            RzAudio.ReacquireDigitalHandle();
        else
            RzAudio.ReleaseDigitalHandle();
        return rsEVENTPROCESSED;
    default: return rsEVENTNOTPROCESSED;
    }
}
