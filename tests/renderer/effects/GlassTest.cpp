#include "renderer/effects/Glass.h"

#include "TestEngine.h"
#include "TestModels.h"
#include "TestWorld.h"
#include "core/world/World.h"
#include "entities/Building.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"
#include "renderer/effects/Shards.h"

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
    TestEngine engine;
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
    CGlass::WindowRespondsToCollision(&pane, 100.0f, ZERO_VECTOR, pane.GetPosition(), false);
    drawFrame();
    EXPECT_EQ(pane.draws, 2);
    EXPECT_FALSE(pane.bRespondsToCollision);
    EXPECT_TRUE(CGlass::HasGlassBeenShatteredAtCoors(12.0f, 0.0f, 1.0f));
    EXPECT_FALSE(CGlass::HasGlassBeenShatteredAtCoors(30.0f, 0.0f, 1.0f));
    EXPECT_EQ(EffectCalls.Count("CGlass::WasGlassHitByBullet"), 1);
    EXPECT_EQ(EffectCalls.Count("CGlass::WindowRespondsToCollision"), 0); // it breaks once
}

// A shop window of 2 x 3 m over a pavement.
TEST(Glass, CracksBeforeItFallsInPieces) {
    CTestWorld world;
    CTestCity city;
    CTestModel window(300, { 1.0f, 0.03f, 1.5f }), pavement(301, { 20.0f, 20.0f, 0.5f });
    window.bIsWindow = true;
    CTestCity::Place(new CBuilding, 301, { 0.0f, 0.0f, -0.5f });
    CBuilding *pane = CTestCity::Place(new CBuilding, 300, { 0.0f, 5.0f, 1.6f });
    TheCamera.SetPosition(CVector(0.0f, 0.0f, 1.7f));
    CGlass::Init();

    CGlass::WindowRespondsToSoftCollision(pane, 1.0f); // somebody leans against it
    EXPECT_EQ(CGlass::GetNumCracked(), 0);
    for(int i = 0; i < 3; i++)
        CGlass::WindowRespondsToSoftCollision(pane, 50.0f);
    EXPECT_EQ(CGlass::GetNumCracked(), 1);
    EXPECT_FALSE(CGlass::IsBroken(pane));

    CGlass::WindowRespondsToCollision(pane, 500.0f, { 0.0f, 0.2f, 0.0f }, pane->GetPosition(), false);
    EXPECT_EQ(CGlass::GetNumCracked(), 0);
    EXPECT_GT(CShards::GetNumShards(), 50);
    world.Run(1.0f, CGlass::Update);
    EXPECT_GT(CShards::GetNumShards(), 50);
    world.Run(1.5f, CGlass::Update);
    EXPECT_EQ(CShards::GetNumShards(), 0);
}
