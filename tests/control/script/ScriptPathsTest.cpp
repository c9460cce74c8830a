/*
 * Lets scripts ask for the nearest nodes of roads and footpaths and open or close them by area.
 * One small net is built first and three scripts are loaded over it in turn, so nodes closed by
 * the first are still closed for the second.
 */
#include "control/paths/TestPaths.h"
#include "control/script/ScriptWorld.h"

// Two nodes of a road from south to north, 60 m apart.
TEST(ScriptPaths, FindPlacesOnTheRoad) {
    TestPaths paths;
    paths.AddRoad({ 50, 0, 10 }, { 50, 100, 10 });
    paths.AddJunction(PATH_PED, { 20, 20, 10 }, { { 30, 20, 10 } });
    paths.AddJunction(PATH_PED, { 40, 20, 10 }, { { 30, 20, 10 } });
    paths.Build();
    CScriptWorld world("global x\nglobal y\nglobal z\nglobal h\nglobal a\nglobal b\nglobal c\n"
                       "GET_CLOSEST_CAR_NODE_WITH_HEADING 48.0 10.0 9.0 $x $y $z $h\n"
                       "GET_NTH_CLOSEST_CAR_NODE 48.0 10.0 9.0 2 $a $b $c\n"
                       "SWITCH_ROADS_OFF 60.0 30.0 20.0 40.0 10.0 0.0\n"
                       "WAIT 100000\n");
    world.Run(0.1f);
    const auto global = [&](int i) { return world.Global(i).f; };
    // From 48, 10 the node at y 20 is the nearest and the one at y 80 the second. The road runs
    // north, hence the heading of 0.
    EXPECT_TRUE(global(0) == 50.0f && global(1) == 20.0f && global(2) == 10.0f && global(3) == 0.0f);
    EXPECT_EQ(global(5), 80.0f);
    EXPECT_TRUE(ThePaths.m_pathNodes[0].bDisabled && ThePaths.m_pathNodes[1].bDisabled);

    world.Load("global x\nglobal y\nglobal z\nglobal d\n"
               "GET_CLOSEST_CHAR_NODE 48.0 10.0 9.0 $x $y $z\n"
               "GET_CLOSEST_CAR_NODE 48.0 10.0 9.0 $d $y $z\n" // both are closed
               "WAIT 100000\n");
    world.Run(0.1f);
    world.ExpectReports(1);
    EXPECT_TRUE(global(0) == 40.0f && global(3) == 0.0f);

    // Nodes for people stand behind those for cars in one array.
    CPathNode *const forPeople = ThePaths.m_pathNodes + ThePaths.m_numCarPathNodes;
    world.Load("SWITCH_PED_ROADS_OFF 60.0 30.0 20.0 10.0 10.0 0.0\nSWITCH_ROADS_ON 60.0 30.0 20.0 40.0 10.0 0.0\n"
               "WAIT 100\nSWITCH_PED_ROADS_ON 60.0 30.0 20.0 10.0 10.0 0.0\nWAIT 100000\n");
    // Ends inside the WAIT 100, between closing and reopening.
    world.Run(0.02f);
    EXPECT_TRUE(forPeople->bDisabled && !ThePaths.m_pathNodes[0].bDisabled);
    world.Run(0.2f);
    EXPECT_FALSE(forPeople->bDisabled);
}
