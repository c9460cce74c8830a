#include "control/places/GameLogic.h"

#include "core/camera/Camera.h"
#include "core/player/PlayerInfo.h"
#include "peds/player/PlayerOnFlatGround.h"

class GameLogic : public PlayerOnFlatGround {
protected:
    GameLogic() { CGameLogic::InitAtStartOfGame(); }
    ~GameLogic() override {
        CGameLogic::InitAtStartOfGame();
        FindPlayerInfo().m_nRestartState = RESTART_STATE_PLAYING;
        TheCamera.Fade(0.0f, FADE_IN);
    }
    static void AddPoint(float x) { CGameLogic::AddShortCutPointAfterDeath({ x, 0.0f, 0.0f }, x); }
};

TEST_F(GameLogic, SendsTheCabToTheNearestPoint) {
    const auto order = [] {
        CGameLogic::AddShortCutDropOffPointForMission({ 500.0f, 0.0f, 0.0f }, 45.0f);
        CGameLogic::AfterDeathArrestSetUpShortCutTaxi();
        return CGameLogic::ShortCutState == SHORTCUT_SET_UP;
    };
    AddPoint(101.0f);
    EXPECT_FALSE(order()) << "too far; points that are not in use lie at his feet";
    EXPECT_FALSE(CGameLogic::MissionDropOffReadyToBeUsed);
    for(int i = 1; i < NUM_AFTER_DEATH_START_POINTS; i++)
        AddPoint(100.0f - static_cast<float>(i));
    AddPoint(1.0f); // one too many
    EXPECT_TRUE(order());
    EXPECT_EQ(CGameLogic::ShortCutStart.x, 85.0f);
    EXPECT_EQ(CGameLogic::ShortCutStartOrientation, 85.0f);
    EXPECT_EQ(CGameLogic::ShortCutDestinationOrientation, 45.0f);

    uint8_t block[260];
    uint32_t size = 0;
    CGameLogic::Save(block, &size);
    ASSERT_EQ(size, sizeof(block));
    CGameLogic::InitAtStartOfGame();
    CGameLogic::Load(block, size);
    EXPECT_EQ(CGameLogic::NumAfterDeathStartPoints, 16u);
    EXPECT_EQ(CGameLogic::AfterDeathStartPoints[15].heading, 85.0f);
}

TEST_F(GameLogic, PoliceSpeaksAfterMostArrests) {
    CPlayerInfo &info = FindPlayerInfo();
    int speeches = 0;
    for(int arrest = 0; arrest < 40; arrest++) {
        info.m_nNextBustedSpeech = 28;
        info.m_nRestartState = RESTART_STATE_PLAYING;
        info.ArrestPlayer();
        world.Run(0.04f, CGameLogic::Update);
        speeches += info.m_nBustedSpeechState == 1 && info.m_nNextBustedSpeech == 1;
    }
    EXPECT_GT(speeches, 20);
    EXPECT_LT(speeches, 40);
    world.Run(4.1f, CGameLogic::Update);
    EXPECT_EQ(info.m_nBustedSpeechState, 2);
    EXPECT_TRUE(TheCamera.GetFading());
}
