#include "renderer/hud/Sprite.h"

#include "TestWorld.h"
#include "renderer/scene/Draw.h"
#include "skel/RsGlobal.h"

#include <cmath>

// A view of 90 degrees on a square picture, from the origin along +y: at 10 m it is 20 m wide.
TEST(Sprite, PointsLandWhereTheyAreSeen) {
    CTestWorld world;
    RsGlobal.width = RsGlobal.height = 400;
    CDraw::ms_fAspectRatio = 1.0f;
    CDraw::ms_fScaledFOV = 90.0f;
    CMatrix &view = TheCamera.m_viewMatrix;
    view.right = CVector(0.5f, 0.0f, 0.0f);
    view.forward = CVector(0.5f, 0.5f, 1.0f);
    view.up = CVector(0.0f, -0.5f, 0.0f);
    view.pos = ZERO_VECTOR;

    CVector screen;
    float w, h;
    ASSERT_TRUE(CSprite::CalcScreenCoors(CVector(5.0f, 10.0f, 10.0f), &screen, &w, &h, true));
    EXPECT_NEAR(screen.x, 300.0f, 1e-3f);
    EXPECT_NEAR(screen.y, 0.0f, 1e-3f);
    EXPECT_NEAR(w, 20.0f, 1e-3f);
    EXPECT_NEAR(h, 20.0f, 1e-3f);
    EXPECT_FALSE(CSprite::CalcScreenCoors(CVector(0.0f, -1.0f, 0.0f), &screen, &w, &h, false));
    EXPECT_FALSE(CSprite::CalcScreenCoors(CVector(0.0f, CDraw::ms_fFarClipZ + 1.0f, 0.0f), &screen, &w, &h, true));
}
