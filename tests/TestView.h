#pragma once

#include "TestDemoCity.h"
#include "core/game/Clock.h"
#include "core/game/Scene.h"
#include "core/game/Timer.h"
#include "core/streaming/Streaming.h"
#include "renderer/scene/Draw.h"
#include "renderer/scene/Occlusion.h"
#include "renderer/scene/Renderer.h"
#include "renderer/scene/VisibilityPlugins.h"
#include "rw/RwHelper.h"

#include <cmath>

// The demo city at noon and what the renderer would show of it. Nothing is drawn.
class TestView {
public:
    struct Eye {
        float x, y, z, heading, pitch = 0.0f; // in degrees: 0 looks north, and ahead
    };
    TestDemoCity city;

    TestView() {
        CTimer::Initialise();
        CTimer::ms_fixedStepMs = 1000.0 / 30.0;
        CTimer::ms_bNoMeasurement = true;
        CDraw::ms_fFarClipZ = 900.0f;
        CDraw::ms_fAspectRatio = 4.0f / 3.0f;
        CDraw::SetFOV(70.0f);
        CClock::ms_nGameClockHours = 12;
        Scene.camera = CameraCreate(1280, 720, true);
        RwCameraSetFarClipPlane(Scene.camera, CDraw::ms_fFarClipZ);
    }
    ~TestView() {
        CameraDestroy(Scene.camera);
        Scene.camera = nullptr;
    }
    TestView(const TestView &) = delete;

    void Look(const Eye &eye) {
        const float heading = eye.heading * 3.14159265f / 180.0f;
        const float pitch = eye.pitch * 3.14159265f / 180.0f;
        const CVector ahead(-std::sin(heading) * std::cos(pitch), std::cos(heading) * std::cos(pitch), std::sin(pitch));
        const CVector right(std::cos(heading), std::sin(heading), 0.0f), up = CrossProduct(right, ahead);
        TheCamera.GetMatrix().right = right, TheCamera.GetMatrix().forward = ahead, TheCamera.GetMatrix().up = up;
        TheCamera.SetPosition(CVector(eye.x, eye.y, eye.z));
        TheCamera.CalculateDerivedValues();
        const float width = std::tan(CDraw::ms_fScaledFOV * 0.5f * 3.14159265f / 180.0f);
        const RwV2d window = { width, width / CDraw::ms_fAspectRatio };
        RwCameraSetViewWindow(Scene.camera, &window);
        RwMatrix *matrix = RwFrameGetMatrix(RwCameraGetFrame(Scene.camera));
        matrix->right = { -right.x, -right.y, -right.z };
        matrix->up = { up.x, up.y, up.z };
        matrix->at = { ahead.x, ahead.y, ahead.z };
        matrix->pos = { eye.x, eye.y, eye.z };
        RwMatrixUpdate(matrix);
        RwFrameUpdateObjects(RwCameraGetFrame(Scene.camera));
        CVisibilityPlugins::SetRWCamera(Scene.camera);
        CStreaming::LoadScene(TheCamera.GetPosition());
        for(int frame = 0; frame < 30; frame++) { // until all is there and has faded in
            Scan();
            CStreaming::LoadAllRequestedModels(false);
        }
    }

    // The lists of one frame.
    static void Scan() {
        CTimer::Update();
        CRenderer::ClearForFrame();
        CRenderer::ConstructRenderList();
    }
};
