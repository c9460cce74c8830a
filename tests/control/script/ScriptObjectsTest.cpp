/*
 * Follows objects from creation to removal by script, and asks about areas and clears them. A test
 * loads a script, runs the world for spans that end between two of its WAITs, and then looks at
 * the script's globals and at the object behind the handle. The fixture makes model 300 before a
 * test starts, because the scripts create their objects from it.
 */
#include "TestModels.h"
#include "TestVehicles.h"
#include "control/paths/PathFind.h"
#include "control/script/ScriptWorld.h"
#include "objects/Object.h"
#include "objects/ParticleObject.h"

#include <cmath>

// Scripts write what they learn into globals.
class ScriptObjects : public testing::Test {
protected:
    ScriptObjects() { CParticle::Initialise(); }

    CScriptWorld world{ "NOP" };
    CTestModel crate{ 300, { 0.5f, 0.5f, 0.5f } };
};

TEST_F(ScriptObjects, AreMadeMovedAndRemoved) {
    world.Load("global crate\nglobal x\nglobal y\nglobal z\nglobal exists\nglobal heading\n"
               "CREATE_OBJECT 300 10.0 20.0 5.0 $crate\n"
               "SET_OBJECT_HEADING $crate 270.0\n"
               "GET_OBJECT_HEADING $crate $heading\n"
               "GET_OFFSET_FROM_OBJECT_IN_WORLD_COORDS $crate 0.0 1.0 0.0 $x $y $z\n"
               "WAIT 100\n"
               "SET_OBJECT_DYNAMIC $crate 1\n"
               "SET_OBJECT_VELOCITY $crate 5.0 0.0 0.0\n"
               "WAIT 100\n"
               "DELETE_OBJECT $crate\n"
               "DOES_OBJECT_EXIST $crate\n"
               "GOTO_IF_FALSE end\n"
               "SET_GLOBAL_INT $exists 1\n"
               "end: WAIT 1000\nGOTO end\n");
    world.Run(0.06f);
    const int handle = world.Global(0).i;
    const CObject *object = CPools::GetObject(handle);
    ASSERT_TRUE(object);
    EXPECT_EQ(object->creatorKind, OBJECT_CREATED_BY_MISSION);
    // The model's half height is added to the given z: 5.0 + 0.5.
    EXPECT_EQ(object->GetPosition(), CVector(10.0f, 20.0f, 5.5f)); // stands on the point
    EXPECT_NEAR(world.Global(5).f, 270.0f, 0.01f);
    // At heading 270 the point one metre ahead of the crate has x 10 + 1.
    EXPECT_NEAR(world.Global(1).f, 11.0f, 1e-4f); // looks east
    world.Run(0.1f);
    EXPECT_FALSE(object->bIsAtRest);
    // 5.0 a second is 0.1 a step, at fifty steps a second.
    EXPECT_FLOAT_EQ(object->m_vecMoveSpeed.x, 0.1f);
    world.Run(0.1f);
    // From here on the pointer object leads to something deleted; the handle is what may still be
    // asked.
    EXPECT_EQ(CPools::GetObject(handle), nullptr);
    EXPECT_EQ(world.Global(4).i, 0);
}

TEST_F(ScriptObjects, SlideAndTurnToTheirPlace) {
    // SLIDE_OBJECT and ROTATE_OBJECT answer yes on arrival, hence the loops. From 350 to 10 in
    // steps of 4 degrees takes 5 rounds over north and 85 the other way, more than the 55 frames
    // that the test lasts.
    world.Load("global gate\nglobal there\n"
               "CREATE_OBJECT_AT_EXACT_POINT 300 0.0 0.0 0.0 $gate\n"
               "SET_OBJECT_HEADING $gate 350.0\n"
               "slide: WAIT 0\n"
               "SLIDE_OBJECT $gate 3.0 0.0 -1.0 0.5 0.0 0.1 1\n"
               "GOTO_IF_FALSE slide\n"
               "SET_GLOBAL_INT $there 1\n"
               "turn: WAIT 0\n"
               "ROTATE_OBJECT $gate 10.0 4.0 0\n"
               "GOTO_IF_FALSE turn\n"
               "SET_GLOBAL_INT $there 2\n"
               "end: WAIT 1000\nGOTO end\n");
    world.Run(0.1f);
    const CObject *gate = CPools::GetObject(world.Global(0).i);
    ASSERT_TRUE(gate);
    EXPECT_GT(gate->GetPosition().x, 0.0f);
    EXPECT_LT(gate->GetPosition().x, 3.0f);
    world.Run(0.5f);
    EXPECT_EQ(gate->GetPosition(), CVector(3.0f, 0.0f, -1.0f));
    world.Run(0.5f);
    EXPECT_EQ(world.Global(1).i, 2);
    EXPECT_NEAR(gate->GetHeading(), 10.0f * 3.14159f / 180.0f, 1e-3f);
}

TEST_F(ScriptObjects, AreasAreAskedAndCleared) {
    ThePaths.Init();
    MadeModel car = MakeCar();
    car.AddBox({ -1.0f, -2.0f, -0.5f }, { 1.0f, 2.0f, 0.5f });
    CTestModel carModel(301, car);
    world.city.Place(new CTestCar(VEHICLE_CREATED_RANDOM), 301, { 50.0f, 0.0f, 0.0f });
    // The corners are given from high to low. The car at x 50 makes the first question a yes; the
    // second, asked after the clearing, must leave the global after at 0.
    world.Load("global before\nglobal after\n"
               "IS_AREA_OCCUPIED 60.0 5.0 5.0 40.0 -5.0 -5.0 0 1 0 0 0\n"
               "GOTO_IF_FALSE clear\nSET_GLOBAL_INT $before 1\n"
               "clear: CLEAR_AREA_OF_CARS 60.0 5.0 5.0 40.0 -5.0 -5.0\n"
               "IS_AREA_OCCUPIED 60.0 5.0 5.0 40.0 -5.0 -5.0 0 1 0 0 0\n"
               "GOTO_IF_FALSE smoke\nSET_GLOBAL_INT $after 1\n"
               "smoke: CREATE_PARTICLE_OBJECT 16 1.0 2.0 3.0 0.0 0.0 1.0 2.0 0 10 20 30\n"
               "WAIT 200\n"
               "REMOVE_PARTICLE_OBJECTS_IN_AREA 0.0 0.0 0.0 9.0 9.0 9.0\n"
               "end: WAIT 1000\nGOTO end\n");
    world.Run(0.1f);
    EXPECT_EQ(world.Global(0).i, 1);
    EXPECT_EQ(world.Global(1).i, 0);
    const CParticleObject *smoke = CParticleObject::pCloseListHead;
    ASSERT_TRUE(smoke);
    EXPECT_EQ(smoke->colour, CRGBA(10, 20, 30));
    // Gets past the WAIT 200. The smoke at 1, 2, 3 lies in the area, and the pointer to it is not
    // used again.
    world.Run(0.2f);
    EXPECT_EQ(CParticleObject::pCloseListHead, nullptr);
}
