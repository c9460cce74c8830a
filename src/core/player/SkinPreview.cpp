#include "animation/AnimManager.h"
#include "animation/RpAnimBlend.h"
#include "core/game/Scene.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/menu/MenuLayout.h"
#include "core/player/PlayerInfo.h"
#include "core/player/PlayerSkin.h"
#include "fakerw/Rp.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "renderer/hud/Font.h"
#include "renderer/hud/Sprite2d.h"
#include "renderer/light/Lights.h"
#include "rw/RwHelper.h"

#include <algorithm>
#include <cmath>

static RpClump *clump;

void CPlayerSkin::EndFrontendSkinEdit() {
    if(!clump)
        return;
    RpClumpForAllAtomics(clump, AtomicRemoveAnimFromSkinCB, nullptr);
    RpClumpDestroy(clump);
    clump = nullptr;
}

static bool MakeClump() {
    CBaseModelInfo *model = CModelInfo::GetModelInfo(MODEL_PLAYER);
    if(!clump && model && model->GetRwObject()) {
        clump = reinterpret_cast<RpClump *>(model->CreateInstance());
        if(clump) {
            RpAnimBlendClumpInit(clump);
            CAnimManager::BlendAnimation(clump, ANIMGROUP_MAN, ANIM_IDLE_STANCE, 1000.0f);
        }
    }
    return clump;
}

// On the left third of the picture, upright whichever way the camera looks.
static void Place(float turn) {
    const float DISTANCE = 3.3f, ASIDE = 0.66f; // m; share of half the picture's width
    const RwMatrix &eye = *RwFrameGetLTM(RwCameraGetFrame(Scene.camera));
    const CVector left(eye.right), up(eye.up), back = -CVector(eye.at);
    const float aside = ASIDE * DISTANCE * RwCameraGetViewWindow(Scene.camera)->x;
    RwMatrix matrix;
    RwMatrixSetIdentity(&matrix);
    matrix.up = back * std::cos(turn) + left * std::sin(turn); // he looks along it
    matrix.at = up;
    matrix.right = CrossProduct(CVector(matrix.up), CVector(matrix.at));
    matrix.pos = CVector(eye.pos) - back * DISTANCE + left * aside;
    RwMatrixUpdate(&matrix);
    RwFrameTransform(RpClumpGetFrame(clump), &matrix, rwREPLACE);
}

// Before a game there is nobody to wear them.
static void DrawCloth() {
    const float LEFT = 24.0f, TOP = 62.0f, SIDE = 155.0f;
    if(!FindPlayerInfo().m_pSkinTexture)
        return;
    CFont::DrawFonts(); // what was printed lies below
    CSprite2d cloth;
    cloth.m_pTexture = FindPlayerInfo().m_pSkinTexture;
    cloth.Draw(CRect(MenuX(LEFT), StretchY(TOP), MenuX(LEFT + SIDE), StretchY(TOP) + ScaleAR(SIDE)),
               CRGBA(255, 255, 255));
    cloth.m_pTexture = nullptr; // it is not the sprite's
}

void CPlayerSkin::RenderFrontendSkinEdit() {
    if(!MakeClump())
        return DrawCloth();
    const float TURN_TIME = 6000.0f; // ms
    const float time = static_cast<float>(CTimer::m_snTimeInMillisecondsPauseMode % 6000);
    Place(time / TURN_TIME * TWOPI);
    static uint32_t lastTime;
    const uint32_t now = CTimer::m_snTimeInMillisecondsPauseMode;
    const uint32_t passed = std::min<uint32_t>(now - lastTime, 100); // ms; the page may have been closed meanwhile
    lastTime = now;
    RpAnimBlendClumpUpdateAnimations(clump, static_cast<float>(passed) / 1000.0f, true);
    if(RpHAnimHierarchy *bones = GetAnimHierarchyFromSkinClump(clump))
        RpHAnimHierarchyUpdateMatrices(bones);

    CFont::DrawFonts(); // what was printed lies below
    RwRGBA none = {};
    RwCameraClear(Scene.camera, &none, rw::CLEAR_DEPTH);
    DefinedState();
    RwRGBAf light = { 0.85f, 0.85f, 0.85f, 1.0f };
    DeActivateDirectional();
    SetAmbientColours(&light);
    RpClumpRender(clump);
    ReSetAmbientAndDirectionalColours();
    ActivateDirectional();
    DefinedState();
}
