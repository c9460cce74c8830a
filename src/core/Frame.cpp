#include "core/App.h"

#include "audio/RzAudio.h"
#include "control/PathFind.h"
#include "core/Camera.h"
#include "core/Debug.h"
#include "core/Frontend.h"
#include "core/Game.h"
#include "core/Profile.h"
#include "core/Render2d.h"
#include "core/Scene.h"
#include "core/Timer.h"
#include "extras/AutoShot.h"
#include "extras/FlyCamera.h"
#include "fakerw/Rw.h"
#include "renderer/Draw.h"
#include "renderer/TimeCycle.h"
#include "rw/RwHelper.h"
#include "skel/Skeleton.h"

// One frame, from the clock to the screen. Each phase has its place here and its name in the profile.

// ---------------------------------------------------------------- around a picture

bool DoRWStuffStartOfFrame(int topRed, int topGreen, int topBlue, int bottomRed, int bottomGreen, int bottomBlue,
                           int alpha) {
    CDraw::CalculateAspectRatio();
    RwRGBA colour = { uint8_t(bottomRed), uint8_t(bottomGreen), uint8_t(bottomBlue), uint8_t(alpha) };
    RwCameraClear(Scene.camera, &colour, rw::CLEAR_COLOR | rw::CLEAR_DEPTH | rw::CLEAR_STENCIL);
    return RsCameraBeginUpdate(Scene.camera);
}

void DoRWStuffEndOfFrame() {
    CDebug::DebugDisplayTextBuffer();
    CDebug::DisplayScreenStrings();
    FlushDebugPrintfs();
    RwCameraEndUpdate(Scene.camera);
    RsCameraShowRaster(Scene.camera);
    CAutoShot::Capture();
}

// ---------------------------------------------------------------- a frame of the game, and of the menus before it

void Idle(void *) {
    rw::mtl::drawStatistics = {};
    CTimer::Update();
    InitPerFrame2d();
    {
        PROFILE("game");
        CGame::Process();
    }
    CFlyCamera::Process();
    CAutoShot::Process();
    {
        PROFILE("audio");
        RzAudio.Service();
    }

    RwCameraSetFarClipPlane(Scene.camera, CTimeCycle::m_fCurrentFarClip);
    RwCameraSetFogDistance(Scene.camera, CTimeCycle::m_fCurrentFogStart);
    if(!DoRWStuffStartOfFrame(CTimeCycle::m_nCurrentSkyTopRed, CTimeCycle::m_nCurrentSkyTopGreen,
                              CTimeCycle::m_nCurrentSkyTopBlue, CTimeCycle::m_nCurrentSkyBottomRed,
                              CTimeCycle::m_nCurrentSkyBottomGreen, CTimeCycle::m_nCurrentSkyBottomBlue, 255))
        return;
    DefinedState();
    ThePaths.DisplayPathData();
    CDebug::DrawLines();
    Render2dStuff();
    {
        PROFILE("present");
        DoRWStuffEndOfFrame();
    }
    CProfile::EndFrame();
}

void FrontendIdle() {
    CTimer::Update();
    RzAudio.Service();
}
