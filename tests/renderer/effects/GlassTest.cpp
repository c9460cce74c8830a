#include "renderer/effects/Glass.h"

#include "TestWorld.h"
#include "core/world/World.h"
#include "entities/Entity.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"

// Counts how often it is drawn.
class CPane : public CEntity {
public:
    explicit CPane(int model) {
        m_modelIndex = static_cast<int16_t>(model);
        bRespondsToCollision = true;
        SetPosition(CVector(10.0f, 0.0f, 0.0f));
    }
    void Render() override { draws++; }
    int draws = 0;
};

class CPaneModel : public CSimpleModelInfo {
public:
    CPaneModel() { bIsWindow = true; }
    void SetAtomic(int, rw::Atomic *) override {}
    void DeleteRwObject() override {}
    rw::Object *CreateInstance() override { return nullptr; }
    rw::Object *CreateInstance(rw::Matrix *) override { return nullptr; }
    rw::Object *GetRwObject() override { return nullptr; }
};

TEST(Glass, PanesAreDrawnUntilTheyBreak) {
    CTestWorld world;
    static CPaneModel model;
    CModelInfo::SetModelInfo(300, &model);
    CGlass::Init();
    CPane pane(300), wall(301);
    const auto drawFrame = [&] {
        if(pane.bIsVisible)
            pane.PreRenderForGlassWindow();
        EXPECT_FALSE(pane.bIsVisible); // not among the solid things
        CGlass::Render();
    };
    drawFrame();
    drawFrame();
    EXPECT_EQ(pane.draws, 2);

    CGlass::WasGlassHitByBullet(&wall, wall.GetPosition());
    EXPECT_TRUE(wall.bRespondsToCollision);
    EXPECT_FALSE(CGlass::HasGlassBeenShatteredAtCoors(12.0f, 0.0f, 1.0f));
    CGlass::WasGlassHitByBullet(&pane, pane.GetPosition());
    CGlass::WindowRespondsToCollision(&pane, 100.0f, CVector(0, 0, 0), pane.GetPosition(), false);
    drawFrame();
    EXPECT_EQ(pane.draws, 2);
    EXPECT_FALSE(pane.bRespondsToCollision);
    EXPECT_TRUE(CGlass::HasGlassBeenShatteredAtCoors(12.0f, 0.0f, 1.0f));
    EXPECT_FALSE(CGlass::HasGlassBeenShatteredAtCoors(30.0f, 0.0f, 1.0f));
    EXPECT_EQ(EffectCalls.Count("CGlass::WasGlassHitByBullet"), 1);
    EXPECT_EQ(EffectCalls.Count("CGlass::WindowRespondsToCollision"), 0); // it breaks once
}
