#pragma once

#include "TempFolder.h"
#include "TestModels.h"
#include "TestStudio.h"
#include "collision/Collision.h"
#include "core/camera/Camera.h"
#include "core/files/FileMgr.h"
#include "core/game/Clock.h"
#include "renderer/scene/Occlusion.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/water/WaterLevel.h"
#include "rw/RwHelper.h"
#include "rw/TxdStore.h"
#include "skel/RsGlobal.h"

// A map that is all sea, or as the lines of WATER.DAT say, without textures.
class SeaScene {
public:
    SeaScene(int width, int height, const char *waters = "6.0 -2447.9 -2047.9 1647.9 2047.9\n")
        : studio(width, height) {
        folder.Write("DATA/WATER.DAT", waters);
        TheCamera.Init();
        CFileMgr::Initialise();
        CCollision::Init();
        COcclusion::Init();
        CTxdStore::Initialise();
        CTxdStore::Create(CTxdStore::AddTxdSlot("particle"));
        CWaterLevel::Initialise("DATA\\WATER.DAT");
        CDraw::ms_fAspectRatio = 4.0f / 3.0f;
        CDraw::SetFOV(70.0f);
        RsGlobal.width = width;
        RsGlobal.height = height;
        CTimeCycle::m_fCurrentWaterRed = 20.0f;
        CTimeCycle::m_fCurrentWaterGreen = 60.0f;
        CTimeCycle::m_fCurrentWaterBlue = 90.0f;
        CTimeCycle::m_fCurrentWaterAlpha = 200.0f;
        CTimeCycle::m_nCurrentSkyBottomGreen = CTimeCycle::m_nCurrentSkyBottomBlue = 0; // nothing to mirror
        CTimeCycle::m_nCurrentFogColourRed = CTimeCycle::m_nCurrentFogColourGreen = 0;
        CTimeCycle::m_nCurrentFogColourBlue = 0;
        CTimeCycle::m_fCurrentFarClip = 0.0f; // no ships on the horizon
        CClock::ms_nGameClockHours = 0;       // no gulls
        SetFogColour(0, 0, 0);
        DefinedState();
    }
    ~SeaScene() {
        CWaterLevel::Shutdown();
        CTxdStore::Shutdown();
        CCollision::Shutdown();
    }

    static void DrawWater() {
        CWaterLevel::RenderWater();
        CWaterLevel::RenderTransparentWater();
    }

    template <class Draw>
    void Take(const std::string &name, const CVector &eye, const CVector &target, Draw draw) {
        CVector forward = target - eye;
        forward.Normalise();
        CVector right = CrossProduct(forward, CVector(0.0f, 0.0f, 1.0f));
        right.Normalise();
        TheCamera.m_matrix.right = right;
        TheCamera.m_matrix.forward = forward;
        TheCamera.m_matrix.up = CrossProduct(right, forward);
        TheCamera.SetPosition(eye);
        TheCamera.m_pRwCamera = studio.GetCamera();
        CDraw::ms_fFarClipZ = 1000.0f;
        TheCamera.CalculateDerivedValues();
        studio.Take(name, static_cast<const RwV3d &>(eye), static_cast<const RwV3d &>(target), draw);
    }

    TestStudio studio;
    TempFolder folder;
    CTestCity city;
};
