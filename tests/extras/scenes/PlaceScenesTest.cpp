#include "extras/scenes/PlaceScenes.h"

#include "TestDemoCity.h"
#include "TestModels.h"
#include "TestWorld.h"
#include "animation/AnimManager.h"
#include "core/player/PlayerInfo.h"
#include "extras/debugmenu/debugmenu.h"
#include "peds/player/PlayerPed.h"
#include "renderer/hud/Radar.h"

TEST(PlaceScenes, TakeThePlayerToHisMark) {
    CTestWorld world;
    CAnimManager::Initialise();
    {
        TestDemoCity city;
        CRadar::Initialise();
        CPlaceScenes::Init();
        CPlayerPed *player = CTestCity::Place(new CPlayerPed, 0, { 0.0f, 0.0f, 50.0f });
        FindPlayerInfo().m_pPed = player;
        EXPECT_TRUE(DebugMenuPress("Game|Teleport to map waypoint"));
        EXPECT_EQ(player->GetPosition().z, 50.0f); // he has none yet
        CRadar::ToggleTargetMarker(-93.5f, 92.0f); // on the market
        EXPECT_TRUE(DebugMenuPress("Game|Teleport to map waypoint"));
        EXPECT_EQ(player->GetPosition().x, -93.5f);
        EXPECT_NEAR(player->GetPosition().z, 9.2f, 0.05f); // on his feet
        FindPlayerInfo().m_pPed = nullptr;
        CRadar::Initialise();
    }
    CAnimManager::Shutdown();
}
