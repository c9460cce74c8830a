/*
 * Checks what moves and what stands still while the world processes only a cutscene. The fixture
 * puts one actor both into the world and into the cutscene manager's list, then switches the world
 * to cutscene-only mode. Each test gives the actor an animation or an attach frame first, steps
 * CWorld::Process, and afterwards reads his position or the area of his shadow.
 */
#include "objects/CutsceneObject.h"

#include "TestWorld.h"
#include "animation/AnimatedPeople.h"
#include "animation/CutsceneMgr.h"
#include "renderer/light/CutsceneShadow.h"
#include "renderer/sky/TimeCycle.h"

// An actor of a running cutscene, while the rest of the world stands still.
class Cutscene : public testing::Test {
protected:
    Cutscene() {
        actor->SetModelIndex(1);
        actor->SetPosition({ 5.0f, 5.0f, 1.0f });
        CWorld::Add(actor);
        CCutsceneMgr::ms_pCutsceneObjects[0] = actor;
        CCutsceneMgr::ms_numCutsceneObjs = 1;
        CWorld::bProcessCutsceneOnly = true;
    }
    // The list is emptied before the world shuts down, so the manager keeps no pointer to this
    // actor for the next test.
    ~Cutscene() override {
        CCutsceneMgr::ms_pCutsceneObjects[0] = nullptr;
        CCutsceneMgr::ms_numCutsceneObjs = 0;
        CWorld::ShutDown();
    }

    CTestWorld world;
    AnimatedPeople people;
    CCutsceneObject *actor = new CCutsceneObject;
};

TEST_F(Cutscene, ActorsWalkAsTheirAnimationSays) {
    // The crate is in the world but not in the cutscene list, so its unchanged height shows that
    // ordinary objects are not stepped.
    CObject *crate = new CObject;
    crate->m_fMass = crate->m_fTurnMass = 1.0f;
    crate->SetPosition({ 0.0f, 0.0f, 50.0f });
    CWorld::Add(crate);
    CAnimManager::AddAnimation(actor->GetClump(), ANIMGROUP_MAN, ANIM_WALK);
    world.Run(2.0f, CWorld::Process);
    const float way = actor->GetPosition().y - 5.0f;
    EXPECT_GT(way, 1.5f); // two seconds of walking
    EXPECT_LT(way, 5.0f);
    EXPECT_EQ(actor->GetPosition().z, 1.0f); // nothing pulls it down
    EXPECT_EQ(crate->GetPosition().z, 50.0f);
}

TEST_F(Cutscene, PropsFollowWhatTheyAreAttachedTo) {
    RwFrame *frame = RwFrameCreate();
    const RwV3d place = { 1.0f, 2.0f, 3.0f };
    RwFrameTranslate(frame, &place, rwREPLACE);
    actor->attachFrame = frame;
    world.Run(0.02f, CWorld::Process);
    EXPECT_EQ(actor->GetPosition(), CVector(1.0f, 2.0f, 3.0f));
    // Detached before the frame is destroyed, or the actor would hold a dangling pointer during
    // teardown.
    actor->attachFrame = nullptr;
    RwFrameDestroy(frame);
}

// Under his feet and away from the sun.
TEST_F(Cutscene, ActorsThrowTheirOwnShadow) {
    // The sun stands towards +x, so the shadow falls towards -x: a point 1 m above the ground is
    // cast 0.6 / 0.8 = 0.75 m that way.
    CTimeCycle::m_VectorToSun[CTimeCycle::m_CurrentStoredValue] = CVector(0.6f, 0.0f, 0.8f);
    CAnimManager::AddAnimation(actor->GetClump(), ANIMGROUP_MAN, ANIM_WALK);
    world.Run(0.1f, CWorld::Process);
    actor->CreateShadow();
    ASSERT_TRUE(actor->shadow->IsInitialized());
    actor->GetMatrix().UpdateRW();
    actor->UpdateRwFrame();
    actor->PreRender();
    const GroundArea &area = actor->shadow->GetArea();
    EXPECT_LT(area.centre.x, 5.0f - 0.2f);
    EXPECT_NEAR(area.centre.y, 5.0f, 0.5f);
    EXPECT_GT(area.sideX, 0.5f);
    EXPECT_LT(area.sideX, 1.5f);
}
