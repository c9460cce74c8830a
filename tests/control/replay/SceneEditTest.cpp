/*
 * Plays a director who works the scene editor with the second controller. Button presses go into
 * that pad, and the timer, the editor and the world then advance frame by frame, so the menu is
 * used as a player would use it. One test records actors and a walk, plays the film and returns to
 * recording, and the other steps through the models on offer. The editor's state is static, so the
 * fixture sets it up for each test and clears it afterwards.
 */
#include "control/replay/SceneEdit.h"
#include "TestDemoCity.h"
#include "TestWorld.h"
#include "collision/ColStore.h"
#include "core/streaming/Streaming.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "peds/body/Ped.h"
#include "vehicles/base/Vehicle.h"

#include <gtest/gtest.h>

// A director with the second controller in his hands, on the market place.
class SceneEdit : public testing::Test {
protected:
    CTestWorld world;
    TestDemoCity city;

    SceneEdit() {
        CColStore::LoadAllCollision();
        CPed::Initialise();
        CWeapon::InitialiseWeapons();
        CSceneEdit::Initialise();
        CSceneEdit::m_bEditOn = true;
        PointAt(0.0f);
    }
    ~SceneEdit() override {
        CSceneEdit::ReInitialise();
        CSceneEdit::m_bEditOn = false;
        CWeapon::ShutdownWeapons();
        CPedType::Shutdown();
    }
    static void PointAt(float east) { CSceneEdit::m_vecCurrentPosition = CVector(-88.0f + east, 92.0f, 9.4f); }
    static void Wait(int frames = 1) {
        for(int i = 0; i < frames; i++) {
            CTimer::Update();
            CSceneEdit::Update();
            CWorld::Process();
        }
    }
    // The button is down for one frame and up for two, so that two calls in a row are two separate
    // presses.
    static void Press(int16_t CControllerState::*button) {
        CPad &pad = *CPad::GetPad(1);
        pad.NewState.*button = 255;
        Wait();
        pad.NewState.*button = 0;
        Wait(2);
    }
    static void Confirm() { Press(&CControllerState::Triangle); }
    static void Choose(eMovieCommand command) {
        // Relies on the menu wrapping round: a command above the current one is reached past the
        // end. A command that the menu lacks would keep this loop running for ever.
        while(CSceneEdit::m_nCurrentCommand != command)
            Press(&CControllerState::DPadDown);
        Confirm();
    }
};

TEST_F(SceneEdit, MakesAFilmAndPlaysIt) {
    Press(&CControllerState::DPadUp);
    EXPECT_EQ(CSceneEdit::m_nCurrentCommand, MOVIE_END);
    Press(&CControllerState::DPadDown);
    EXPECT_EQ(CSceneEdit::m_nCurrentCommand, MOVIE_NEW_ACTOR);

    // One round more than there are places, to see the last actor refused.
    for(int i = 0; i < NUM_SCENE_ACTORS + 1; i++) {
        PointAt(2.0f * static_cast<float>(i));
        Choose(MOVIE_NEW_ACTOR);
        if(i == 1)
            Press(&CControllerState::RightShoulder1); // somebody else
        Confirm();
    }
    EXPECT_EQ(CSceneEdit::m_nNumActors, NUM_SCENE_ACTORS) << "there are no more";
    EXPECT_NE(CSceneEdit::pActors[1]->m_modelIndex, CSceneEdit::pActors[0]->m_modelIndex);

    PointAt(4.0f);
    Choose(MOVIE_GOTO);
    Confirm(); // the first one
    PointAt(-12.0f);
    Confirm();
    const CPed &walker = *CSceneEdit::pActors[0];
    EXPECT_EQ(walker.m_nObjective, OBJECTIVE_GOTO_AREA_ON_FOOT);
    Press(&CControllerState::Circle);

    const int numCommands = CSceneEdit::m_nNumMovieCommands;
    // One command for each actor who was made and one for the walk: the refused actor left none.
    EXPECT_EQ(numCommands, NUM_SCENE_ACTORS + 1);
    Choose(MOVIE_PLAY);
    EXPECT_FALSE(CSceneEdit::m_bRecording);
    // Leaves a frame for each command and two to spare.
    Wait(numCommands + 2);
    ASSERT_TRUE(CSceneEdit::pActors[0] && CSceneEdit::pActors[4]);
    EXPECT_EQ(CSceneEdit::pActors[0]->m_nObjective, OBJECTIVE_GOTO_AREA_ON_FOOT);
    Confirm();
    EXPECT_TRUE(CSceneEdit::m_bRecording && !CSceneEdit::pActors[0]);
    EXPECT_EQ(CSceneEdit::m_nNumMovieCommands, numCommands) << "the film is still there";
}

TEST_F(SceneEdit, OffersPeopleCarsAndBoats) {
    int model = MODEL_STAND_IN_PED;
    for(int i = 0; i < 400; i++) {
        model = NextValidModelId(model, 1);
        EXPECT_TRUE(model < MODEL_FIRST_SPECIAL_CHAR || model > MODEL_LAST_SPECIAL_CHAR);
        EXPECT_FALSE(CModelInfo::IsBikeModel(model) || CModelInfo::IsPlaneModel(model));
    }
}
