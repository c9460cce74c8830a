/*
 * Checks the records that scripts leave behind in CTheScripts: handles of spheres, buildings
 * swapped or hidden, and debug lines, besides the questions whether the player is in an area. Two
 * tests call the static functions directly, beside a script of a single NOP. The third lets a
 * script ask in a loop and moves the player between frames.
 */
#include "TestModels.h"
#include "control/script/ScriptWorld.h"
#include "core/player/PlayerInfo.h"
#include "entities/Building.h"
#include "peds/player/PlayerPed.h"
#include "renderer/effects/3dMarkers.h"

TEST(ScriptMarks, OldSphereHandleFindsNothing) {
    CScriptWorld world("NOP");
    const int32_t first = CTheScripts::AddScriptSphere(7, CVector(1, 2, 3), 5.0f);
    CTheScripts::DrawScriptSpheres();
    EXPECT_EQ(EffectCalls.Count("C3dMarkers::PlaceMarkerSet", MARKERTYPE_CYLINDER), 1);
    CTheScripts::RemoveScriptSphere(first);

    const int32_t second = CTheScripts::AddScriptSphere(8, CVector(1, 2, 3), 5.0f);
    EXPECT_NE(second, first);
    CTheScripts::RemoveScriptSphere(first); // names the same slot, which is another's now
    EXPECT_EQ(CTheScripts::GetActualScriptSphereIndex(first), -1);
    EXPECT_EQ(CTheScripts::GetActualScriptSphereIndex(second), 0);
    // Starts at 1 because the second sphere still holds a slot. These fill the rest, and the next
    // one gets -1.
    for(int i = 1; i < NUM_SCRIPT_SPHERES; i++)
        EXPECT_NE(CTheScripts::AddScriptSphere(i, ZERO_VECTOR, 1.0f), -1);
    EXPECT_EQ(CTheScripts::AddScriptSphere(99, ZERO_VECTOR, 1.0f), -1);
    EXPECT_EQ(CTheScripts::GetActualScriptSphereIndex(0x1FFFF), -1);
    world.ExpectReports(1);
}

TEST(ScriptMarks, SwappedBackAndShownAgainLeavesNothing) {
    CScriptWorld world("NOP");
    CBuilding house;
    // One entry covers the chain: 500 to 501 and 501 to 502 are kept as 500 to 502. Going back to
    // 500 leaves nothing to undo, which empties the entry.
    CTheScripts::AddToBuildingSwapArray(&house, 500, 501);
    CTheScripts::AddToBuildingSwapArray(&house, 501, 502);
    EXPECT_EQ(CTheScripts::BuildingSwapArray[0].m_pBuilding, &house);
    EXPECT_EQ(CTheScripts::BuildingSwapArray[0].m_nOldModel, 500);
    EXPECT_EQ(CTheScripts::BuildingSwapArray[0].m_nNewModel, 502);
    CTheScripts::AddToBuildingSwapArray(&house, 502, 500);
    EXPECT_EQ(CTheScripts::BuildingSwapArray[0].m_pBuilding, nullptr);

    house.bIsVisible = false;
    // Named twice, the house takes one slot, and undoing frees it.
    CTheScripts::AddToInvisibilitySwapArray(&house, false);
    CTheScripts::AddToInvisibilitySwapArray(&house, false);
    EXPECT_EQ(CTheScripts::InvisibilitySettingArray[1], nullptr);
    CTheScripts::UndoEntityInvisibilitySettings();
    EXPECT_TRUE(house.bIsVisible);
    EXPECT_EQ(CTheScripts::InvisibilitySettingArray[0], nullptr);
}

// Corners in any order; the edge belongs to the area.
TEST(ScriptMarks, PlayerIsInAnArea) {
    CScriptWorld world("global flat\nglobal deep\nglobal x\nglobal y\nglobal z\n"
                       "DEBUG_ON\n"
                       "loop: GET_PLAYER_COORDINATES 0 $x $y $z\n"
                       "SET_GLOBAL_INT $flat 0\nSET_GLOBAL_INT $deep 0\n"
                       "IS_PLAYER_IN_AREA_2D 0 20.0 10.0 -20.0 -10.0 1\n"
                       "GOTO_IF_FALSE next\nSET_GLOBAL_INT $flat 1\n"
                       "next: IS_PLAYER_IN_AREA_3D 0 20.0 10.0 5.0 -20.0 -10.0 0.0 0\n"
                       "GOTO_IF_FALSE over\nSET_GLOBAL_INT $deep 1\n"
                       "over: WAIT 0\nGOTO loop\n");
    CPlayerPed &player = *new CPlayerPed;
    FindPlayerInfo().m_pPed = &player;
    // The corner 20, 10, 5 counts as inside for both questions. The place at z 6 is above the
    // upper z of 5, which matters to the 3D question alone, and x 20.5 is outside for both.
    const struct {
        CVector position;
        int flat, deep;
    } places[] = {
        { { 0, 0, 1 }, 1, 1 }, { { 20, 10, 5 }, 1, 1 }, { { -20, -10, 6 }, 1, 0 }, { { 20.5f, 0, 1 }, 0, 0 }
    };
    for(const auto &place : places) {
        player.SetPosition(place.position);
        world.Run(0.02f);
        EXPECT_EQ(world.Global(0).i, place.flat);
        EXPECT_EQ(world.Global(1).i, place.deep);
        EXPECT_EQ(world.Global(4).f, place.position.z);
    }
    // One for each place, from the 2D question: its last operand is 1, that of the 3D question is
    // 0.
    EXPECT_EQ(EffectCalls.Count("CShadows::RenderIndicatorShadow"), 4);
    FindPlayerInfo().m_pPed = nullptr;
    delete &player;

    EXPECT_GE(CTheScripts::NumScriptDebugLines, 12);
    // Asks for more lines than the table holds; the count has to stop at its size.
    for(int i = 0; i < MAX_NUM_STORED_LINES; i++)
        CTheScripts::DrawDebugCube(0, 0, 0, 1, 1, 1);
    EXPECT_EQ(CTheScripts::NumScriptDebugLines, MAX_NUM_STORED_LINES);
}
