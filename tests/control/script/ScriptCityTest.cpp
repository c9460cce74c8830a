// Mission commands on the people, vehicles and places of the demo city.
#include "control/script/ScriptCity.h"

#include "animation/CutsceneMgr.h"
#include "control/script/CarChecks.h"
#include "control/script/MissionCleanup.h"
#include "core/player/PlayerInfo.h"
#include "core/world/Zones.h"
#include "entities/Building.h"
#include "modelinfo/ModelIndices.h"
#include "objects/Object.h"
#include "peds/player/PlayerPed.h"
#include "peds/population/Population.h"
#include "renderer/effects/SpecialFX.h"
#include "renderer/hud/Sprite2d.h"
#include "vehicles/base/Vehicle.h"

// The first frame ends at WAIT 100, so the things can be looked at while the mission still owns
// them, and again after the cleanup.
TEST_F(ScriptCity, WhatMissionsMakeGoesBackToTheCity) {
    Run("global man\nglobal car\nglobal crate\nglobal boat\n"
        "object barrel4\n"
        "CREATE_CHAR 4 7 X Y Z $man\n"
        "CREATE_CAR 135 -80.0 92.0 Z $car\n"
        "CREATE_OBJECT %barrel4 -90.0 96.0 Z $crate\n"
        "WAIT 100\nPROCESS_MISSION_CLEANUP\n");
    // Globals are numbered in the order of their declarations: man is 0, car 1 and crate 2.
    CPed *man = CPools::GetPed(Global(0).i);
    CVehicle *car = CPools::GetVehicle(Global(1).i);
    CObject *crate = CPools::GetObject(Global(2).i);
    ASSERT_TRUE(man && car && crate);
    EXPECT_EQ(CTheScripts::MissionCleanUp.m_nCount, 3);
    EXPECT_EQ(man->m_nCreatedBy, PED_CREATED_BY_MISSION);
    EXPECT_EQ(car->m_createdBy, VEHICLE_CREATED_BY_MISSION);
    // A person's position lies one metre above the ground he is put on: 9.2 + 1.0 = 10.2.
    EXPECT_NEAR(man->GetPosition().z, market.z + 1.0f, 0.01f);
    EXPECT_EQ(CPopulation::ms_nTotalMissionPeds, 1);

    // 0.2 seconds outlast the WAIT of 100 milliseconds, so PROCESS_MISSION_CLEANUP runs. It hands
    // the things over without deleting them, which is why the pointers from above can still be
    // read.
    world.Run(0.2f, CTheScripts::Process);
    EXPECT_EQ(CTheScripts::MissionCleanUp.m_nCount, 0);
    EXPECT_EQ(man->m_nCreatedBy, PED_CREATED_BY_POPULATION);
    EXPECT_EQ(car->m_createdBy, VEHICLE_CREATED_RANDOM);
    EXPECT_EQ(crate->creatorKind, OBJECT_CREATED_TEMPORARY);
    EXPECT_EQ(CPopulation::ms_nTotalMissionPeds, 0);
}

// A full list keeps nobody frozen, and who hides the player or makes actors without a scene harms no later game.
TEST_F(ScriptCity, NothingThatAMissionLeavesLastsForEver) {
    // Run gives the script a single frame, which ends at WAIT 0. Nothing has been made yet, and
    // the list can be filled before the rest of the script goes on.
    Run("global man\nglobal actor\nglobal player\n"
        "WAIT 0\nCREATE_PLAYER 0 X 95.0 Z $player\nSET_PLAYER_VISIBLE $player 0\nSET_VIDEO_CAMERA_EFFECT 1\n"
        "CREATE_CHAR 4 7 X Y Z $man\nREQUEST_MODEL 6100\nLOAD_ALL_MODELS_NOW\nCREATE_CUTSCENE_OBJECT 6100 $actor\n");
    // The numbers are only there to take up all the places, so the man finds none when he is
    // created.
    for(int i = 0; i < MAX_CLEANUP; i++)
        CTheScripts::MissionCleanUp.AddEntityToList(i, CLEANUP_OBJECT);
    world.Run(0.1f, CTheScripts::Process);
    const CPed *man = CPools::GetPed(Global(0).i);
    ASSERT_TRUE(man);
    EXPECT_FALSE(man->bTreatAsStatic);
    world.ExpectReports(1); // the list is full

    EXPECT_TRUE(CTheScripts::bPlayerIsHidden && CSpecialFX::bVideoCam);
    // This resets the hidden player and the camera effect but leaves the cutscene object, which
    // goes only with the data of the cutscene below.
    CMissionCleanup::SwitchEverythingBack();
    EXPECT_FALSE(CTheScripts::bPlayerIsHidden || CSpecialFX::bVideoCam);
    EXPECT_EQ(CCutsceneMgr::ms_numCutsceneObjs, 1);
    CCutsceneMgr::DeleteCutsceneData();
    EXPECT_EQ(CCutsceneMgr::ms_numCutsceneObjs, 0);
}

// People who already walk the streets are taken over, others are made on foot and in a car, and
// all of them must end up on the cleanup list.
TEST_F(ScriptCity, MissionTakesPeopleOfTheStreets) {
    TheCamera.SetPosition(market);
    CPopulation::AddPed(PEDTYPE_COP, 0, market); // keeps the first place of the pool, which nobody looks at
    for(float x : { 3.0f, 6.0f })
        CPopulation::AddPed(PEDTYPE_CIVMALE, MODEL_STAND_IN_PED, market + CVector(x, 0.0f, 1.0f));
    // The same question is asked twice for $first and $second. Whoever is found belongs to the
    // mission at once, so the second answer has to be the other civilian.
    Run("global first\nglobal second\nglobal third\nglobal made\nglobal car\nglobal driver\nglobal rider\n"
        "SET_ZONE_PED_GROUP OLDTOWN 3 1\n"
        "GET_RANDOM_CHAR_IN_ZONE OLDTOWN 0 1 1 $third\n" // there are only civilians
        "GET_RANDOM_CHAR_IN_ZONE OLDTOWN 1 0 0 $first\n"
        "GET_RANDOM_CHAR_IN_ZONE OLDTOWN 1 0 0 $second\n"
        "CREATE_RANDOM_CHAR X Y Z $made\n"
        "CREATE_CAR 135 -80.0 92.0 Z $car\n"
        "CREATE_RANDOM_CHAR_AS_DRIVER $car $driver\n"
        "CREATE_RANDOM_CHAR_AS_PASSENGER $car 0 $rider\n");
    // The zone holds only an index in dayInfo, and the ped group itself is in ZoneInfoArray.
    EXPECT_EQ(CTheZones::ZoneInfoArray[CTheZones::FindInformationZoneForPosition(&market)->dayInfo].pedGroup, 3);
    EXPECT_EQ(Global(2).i, -1);
    EXPECT_NE(Global(0).i, Global(1).i);
    // Left out are 2, the question that found nobody, and 4, which is the car.
    for(int i : { 0, 1, 3, 5, 6 }) {
        const CPed *ped = CPools::GetPed(Global(i).i);
        ASSERT_TRUE(ped) << i;
        EXPECT_EQ(ped->m_nCreatedBy, PED_CREATED_BY_MISSION) << i;
    }
    const CVehicle *car = CPools::GetVehicle(Global(4).i);
    EXPECT_EQ(car->pDriver, CPools::GetPed(Global(5).i));
    EXPECT_EQ(car->pPassengers[0], CPools::GetPed(Global(6).i));
    // Five people and one car. The failed search for $third adds no entry.
    EXPECT_EQ(CTheScripts::MissionCleanUp.m_nCount, 6);
}

// Each of these names something that is not there: it is said once, the script is answered -1, and goes on.
TEST_F(ScriptCity, WrongModelsHandlesAndPlacesAreReported) {
    // The commands with wrong arguments come first and the addition last, so $went becomes 1 only
    // if the script survives them all.
    Run("global a\nglobal b\nglobal c\nglobal d\nglobal went\n"
        "CREATE_CAR 7 X Y Z $a\n"            // a man
        "CREATE_CHAR 4 135 X Y Z $b\n"       // a car
        "CREATE_CHAR 0 7 X Y Z $c\n"         // players come otherwise
        "CREATE_OBJECT 300 99999.0 Y Z $d\n" // in the sea, far off the map
        "LOAD_SCENE 1e30 0.0 0.0\n"
        "SET_CHAR_HEADING 77 10.0\n"
        "ADD_INT_TO_GLOBAL $went 1\n");
    for(int i = 0; i < 4; i++)
        EXPECT_EQ(Global(i).i, -1) << i;
    EXPECT_EQ(Global(4).i, 1);
    // One report each for the car, the two people, the object, the scene and the heading.
    world.ExpectReports(6);
}

TEST_F(ScriptCity, PeopleAndCarsAreMovedTurnedAndFound) {
    // A condition that fails jumps over the SET_GLOBAL_INT behind it, so its global stays 0. The
    // label end in the last one is the idle loop that Run appends to every text.
    Run("global man\nglobal car\nglobal heading\nglobal x\nglobal y\nglobal z\nglobal near\nglobal far\nglobal inside\n"
        "CREATE_CHAR 4 7 X Y Z $man\n"
        "CREATE_CAR 135 -80.0 92.0 Z $car\n"
        "SET_CHAR_COORDINATES $man -80.0 100.0 Z\n"
        "SET_CAR_HEADING $car 90.0\n"
        "GET_CAR_HEADING $car $heading\n"
        "TURN_CHAR_TO_FACE_COORD $man -80.0 200.0 Z\n" // north
        "GET_CHAR_COORDINATES $man $x $y $z\n"
        "LOCATE_CHAR_ON_FOOT_CAR_2D $man $car 1.0 8.0 0\nGOTO_IF_FALSE a\nSET_GLOBAL_INT $near 1\n"
        "a: LOCATE_CHAR_ANY_MEANS_CAR_2D $man $car 1.0 7.0 0\nGOTO_IF_FALSE b\nSET_GLOBAL_INT $far 1\n"
        "b: IS_CHAR_IN_AREA_3D $man -70.0 110.0 0.0 -90.0 90.0 30.0 0\nGOTO_IF_FALSE end\nSET_GLOBAL_INT $inside 1\n");
    EXPECT_NEAR(Global(2).f, 90.0f, 0.01f);
    // The point to face has the same x and a larger y, and that direction is heading 0.
    EXPECT_NEAR(CPools::GetPed(Global(0).i)->GetHeading(), 0.0f, 0.001f);
    EXPECT_EQ(Global(3).f, -80.0f);
    EXPECT_EQ(Global(4).f, 100.0f);
    // The man is at y 100 and the car at y 92. A reach of 8.0 just includes this distance of 8
    // metres, and the reach of 7.0 asked for next does not.
    EXPECT_EQ(Global(6).i, 1);
    EXPECT_EQ(Global(7).i, 0);
    // The corners were given with the larger x and y first, so the command has to sort them
    // itself.
    EXPECT_EQ(Global(8).i, 1);
}

// A car of the traffic belongs to the mission from the moment somebody in it is asked for it, until the next one does.
TEST_F(ScriptCity, MissionBorrowsTheCarsOfTheStreets) {
    // Both cars are given back before anybody is asked for one. The first question comes in the
    // first frame and the second after WAIT 100, so each change of owner can be seen by itself.
    Run("global man\nglobal car\nglobal stored\nglobal in_car\nglobal on_foot\nglobal second\nglobal other\n"
        "CREATE_CAR 135 -80.0 92.0 Z $car\nCREATE_CAR 135 -80.0 110.0 Z $second\n"
        "CREATE_CHAR_INSIDE_CAR $car 4 7 $man\nCREATE_CHAR_INSIDE_CAR $second 4 7 $other\n"
        "MARK_CAR_AS_NO_LONGER_NEEDED $car\nMARK_CAR_AS_NO_LONGER_NEEDED $second\n"
        "STORE_CAR_CHAR_IS_IN $man $stored\n"
        "LOCATE_CHAR_IN_CAR_3D $man -80.0 92.0 Z 3.0 3.0 5.0 0\nGOTO_IF_FALSE a\nSET_GLOBAL_INT $in_car 1\n"
        "a: LOCATE_CHAR_ON_FOOT_3D $man -80.0 92.0 Z 3.0 3.0 5.0 0\nGOTO_IF_FALSE b\nSET_GLOBAL_INT $on_foot 1\n"
        "b: WAIT 100\nSTORE_CAR_CHAR_IS_IN $other $stored\n");
    const CVehicle *car = CPools::GetVehicle(Global(1).i), *second = CPools::GetVehicle(Global(5).i);
    EXPECT_EQ(car->pDriver, CPools::GetPed(Global(0).i));
    EXPECT_EQ(Global(2).i, Global(1).i);
    // The man sits at the very place that both questions name, so only the way he is there
    // decides: the one for people in cars says yes, the one for people on foot no.
    EXPECT_EQ(Global(3).i, 1);
    EXPECT_EQ(Global(4).i, 0);
    EXPECT_EQ(car->m_createdBy, VEHICLE_CREATED_BY_MISSION);
    EXPECT_EQ(second->m_createdBy, VEHICLE_CREATED_RANDOM);
    // Long enough for the script to pass its WAIT and ask for the car of the other driver.
    world.Run(0.2f, CTheScripts::Process);
    EXPECT_EQ(Global(2).i, Global(5).i);
    EXPECT_EQ(car->m_createdBy, VEHICLE_CREATED_RANDOM);
    EXPECT_EQ(second->m_createdBy, VEHICLE_CREATED_BY_MISSION);
}

TEST_F(ScriptCity, BlipsFollowWhatTheyMark) {
    // The blip of the place is removed in the first frame, that of the man only after the wait, so
    // one can be checked while it still exists.
    Run("global man\nglobal blip\nglobal place\n"
        "CREATE_CHAR 4 7 X Y Z $man\n"
        "ADD_BLIP_FOR_CHAR $man $blip\n"
        "ADD_BLIP_FOR_COORD 100.0 50.0 10.0 $place\n"
        "REMOVE_BLIP $place\n"
        "WAIT 100\nREMOVE_BLIP $blip\n");
    const CPed *man = CPools::GetPed(Global(0).i);
    const int slot = CRadar::GetActualBlipArrayIndex(Global(1).i);
    // Stops here if the handle names no blip, as the slot is used as an index next.
    ASSERT_GE(slot, 0);
    EXPECT_EQ(CRadar::ms_RadarTrace[slot].m_nEntityHandle, Global(0).i);
    EXPECT_TRUE(man->bHasRadarBlip);
    // The lower 16 bits of a blip handle are its slot. They are taken directly because this blip
    // has already been removed.
    EXPECT_FALSE(CRadar::ms_RadarTrace[Global(2).i & 0xFFFF].m_bInUse);
    world.Run(0.2f, CTheScripts::Process);
    // Removing the blip must also clear the mark on the man, not just the slot of the radar.
    EXPECT_FALSE(man->bHasRadarBlip);
}

TEST_F(ScriptCity, CarsOnTheirRoofsAndStuckOnesAreNoticed) {
    // Two checks watch the same car with clocks of their own: the one for its roof begins again
    // when the car rocks, the one for being stuck does not.
    Run("global car\nCREATE_CAR 135 -80.0 92.0 Z $car\nADD_UPSIDEDOWN_CAR_CHECK $car\n");
    const int handle = Global(0).i;
    CVehicle *car = CPools::GetVehicle(handle);
    // The car counts as stuck when it stays within 1.0 metre for 2000 milliseconds.
    CTheScripts::StuckCars.AddCarToCheck(handle, 1.0f, 2000);
    // Half a turn about its long axis puts the car on its roof.
    car->SetOrientation(0.0f, 3.14159f, 0.0f);
    // One second exactly is not yet enough. The next 0.1 seconds take it over the limit.
    world.Run(1.0f, CTheScripts::Process);
    EXPECT_FALSE(CTheScripts::UpsideDownCars.HasCarBeenUpsideDownForAWhile(handle));
    world.Run(0.1f, CTheScripts::Process);
    EXPECT_TRUE(CTheScripts::UpsideDownCars.HasCarBeenUpsideDownForAWhile(handle));
    // Any turning like this starts the time on the roof from nothing, and one frame is enough for
    // that.
    car->m_vecTurnSpeed.x = 0.02f; // it rocks
    world.Run(0.02f, CTheScripts::Process);
    EXPECT_FALSE(CTheScripts::UpsideDownCars.AreAnyCarsUpsideDown());

    // With this second the check has run for 1.0 + 0.1 + 0.02 + 1.0 = 2.12 seconds, past its 2000
    // milliseconds.
    world.Run(1.0f, CTheScripts::Process);
    EXPECT_TRUE(CTheScripts::StuckCars.HasCarBeenStuckForAWhile(handle));
    // The car moves by the full distance given to the check, and 2.1 seconds let another whole
    // period go by, after which it no longer counts as stuck.
    car->SetPosition(car->GetPosition() + CVector(1.0f, 0.0f, 0.0f));
    world.Run(2.1f, CTheScripts::Process);
    EXPECT_FALSE(CTheScripts::StuckCars.HasCarBeenStuckForAWhile(handle));
}

TEST_F(ScriptCity, PlayerComesBackAtTheNearestPlaceOrWhereTheScriptWants) {
    // The script sets two hospitals and a place of its own that is to be used for one return only.
    Run("ADD_HOSPITAL_RESTART 0.0 0.0 10.0 90.0\nADD_HOSPITAL_RESTART 100.0 0.0 10.0 180.0\n"
        "OVERRIDE_NEXT_RESTART 5.0 6.0 7.0 45.0\n");
    CVector place;
    float heading;
    // The place wanted by the script wins over both hospitals and is used up by this call.
    CRestart::FindClosestHospitalRestartPoint(CVector(90.0f, 0.0f, 10.0f), &place, &heading);
    EXPECT_EQ(heading, 45.0f);
    // The same question now goes by distance: the hospital at x 100 is 10 metres away, the one at
    // x 0 is 90.
    CRestart::FindClosestHospitalRestartPoint(CVector(90.0f, 0.0f, 10.0f), &place, &heading);
    EXPECT_EQ(heading, 180.0f);
    EXPECT_EQ(place.x, 100.0f);
}

TEST_F(ScriptCity, PeopleAndCarsArePreparedForAFight) {
    // Most results are read after the whole script has run, so $burns counts two answers about the
    // fire: 1 while it burns and one more once it is removed.
    Run("global man\nglobal car\nglobal fire\nglobal burns\nglobal hurt\nglobal seats\n"
        "CREATE_CHAR 4 7 X Y Z $man\nCREATE_CAR 135 -80.0 92.0 Z $car\n"
        "SET_CAR_PROOFS $car 0 1 0 1 0\nSET_CAR_PROOFS $car 1 0 1 0 1\n"
        "ADD_ARMOUR_TO_CHAR $man 500\nADD_ARMOUR_TO_CHAR $man -30\n"
        "WARP_CHAR_INTO_CAR $man $car\n"
        "START_SCRIPT_FIRE -70.0 110.0 Z $fire\n"
        "not IS_SCRIPT_FIRE_EXTINGUISHED $fire\nGOTO_IF_FALSE a\nSET_GLOBAL_INT $burns 1\n"
        "a: REMOVE_SCRIPT_FIRE $fire\nIS_SCRIPT_FIRE_EXTINGUISHED $fire\nGOTO_IF_FALSE b\nADD_INT_TO_GLOBAL $burns 1\n"
        "b: HAS_CHAR_BEEN_DAMAGED_BY_WEAPON $man 47\nGOTO_IF_FALSE c\nSET_GLOBAL_INT $hurt 1\n"
        "c: GET_NUMBER_OF_SEATS_OF_MODEL 135 $seats\n");
    const CPed *man = CPools::GetPed(Global(0).i);
    const CVehicle *car = CPools::GetVehicle(Global(1).i);
    // The second SET_CAR_PROOFS replaces all five values of the first instead of adding to them.
    // With 1 0 1 0 1 the car withstands bullets, explosions and blows, and loses what it had
    // against fire and collisions.
    EXPECT_TRUE(car->bBulletProof && car->bExplosionProof && car->bMeleeProof);
    EXPECT_FALSE(car->bFireProof || car->bCollisionProof);
    // 500 is cut to 100 before the 30 are taken away, which leaves 70. Without the limit it would
    // be 470.
    EXPECT_EQ(man->m_fArmour, 70.0f);
    EXPECT_EQ(car->pDriver, man);
    EXPECT_EQ(Global(3).i, 2);
    // Nothing has hurt the man, so this question has to be answered with no.
    EXPECT_EQ(Global(4).i, 0);
    EXPECT_GE(Global(5).i, 1);
}

// Where a mission puts its car, the one of the streets goes, and whoever sits in it goes once.
TEST_F(ScriptCity, MissionCarPushesAnotherAwayWithItsPeople) {
    // The second car comes half a metre from the first, so they would stand in each other. The old
    // car and its people are given back beforehand, as only what the mission no longer owns may be
    // cleared away.
    Run("global old\nglobal man\nglobal friend\nglobal new\n"
        "CREATE_CAR 135 -80.0 92.0 Z $old\n"
        "CREATE_CHAR_INSIDE_CAR $old 4 7 $man\nCREATE_CHAR_AS_PASSENGER $old 4 7 0 $friend\n"
        "MARK_CHAR_AS_NO_LONGER_NEEDED $man\nMARK_CHAR_AS_NO_LONGER_NEEDED $friend\n"
        "MARK_CAR_AS_NO_LONGER_NEEDED $old\n"
        "CREATE_CAR 135 -80.0 92.5 Z $new\n");
    // A handle of something deleted finds nothing, even if its place in the pool has been taken
    // again.
    EXPECT_FALSE(CPools::GetVehicle(Global(0).i));
    EXPECT_FALSE(CPools::GetPed(Global(1).i));
    EXPECT_FALSE(CPools::GetPed(Global(2).i));
    EXPECT_TRUE(CPools::GetVehicle(Global(3).i));
}

// All cars in the area go to the mission, one is told.
TEST_F(ScriptCity, MissionTakesCarsAndPoliceOfTheStreets) {
    TheCamera.SetPosition(market);
    for(float x : { 0.0f, 3.0f }) // nobody looks at the first place of the pool
        CPopulation::AddPed(PEDTYPE_COP, 0, market + CVector(x, 0.0f, 1.0f));
    // $nobody is asked for before $cop, so its -1 cannot come from the policemen having been taken
    // already.
    Run("global car\nglobal second\nglobal taken\nglobal seen\nglobal cop\nglobal nobody\n"
        "CREATE_CAR 135 -80.0 92.0 Z $car\nCREATE_CAR 135 -80.0 110.0 Z $second\n"
        "MARK_CAR_AS_NO_LONGER_NEEDED $car\nMARK_CAR_AS_NO_LONGER_NEEDED $second\n"
        "FIND_CAR_IN_AREA -70.0 120.0 -90.0 100.0 135 $seen\n"
        "GET_RANDOM_CAR_OF_TYPE_IN_AREA -70.0 120.0 -90.0 80.0 -1 $taken\n"
        "GET_RANDOM_COP_IN_AREA -200.0 0.0 0.0 200.0 0 1 1 1 1 $nobody\n"
        "GET_RANDOM_COP_IN_AREA -200.0 0.0 0.0 200.0 1 0 0 0 0 $cop\n");
    // The area from y 100 to 120 holds only the car at 110. The larger one from y 80 to 120 holds
    // both, and of these the first is told.
    EXPECT_EQ(Global(3).i, Global(1).i);
    EXPECT_EQ(Global(2).i, Global(0).i);
    for(int i : { 0, 1 })
        EXPECT_EQ(CPools::GetVehicle(Global(i).i)->m_createdBy, VEHICLE_CREATED_BY_MISSION) << i;
    // The four last flags together find none of these policemen, while the first flag alone finds
    // one.
    EXPECT_EQ(Global(5).i, -1);
    const CPed *cop = CPools::GetPed(Global(4).i);
    EXPECT_TRUE(cop && cop->m_nCreatedBy == PED_CREATED_BY_MISSION);
}

TEST_F(ScriptCity, CarsAreAskedForTheirStateAndBoatsForTheirAnchor) {
    // ANCHOR_BOAT is given a car, which must be reported once and leave the commands after it
    // working.
    Run("global car\nglobal speed\nglobal burst\nglobal whole\nglobal model\nglobal man\nglobal type\nglobal ammo\n"
        "global weapon_model\n"
        "CREATE_CAR 135 -80.0 92.0 Z $car\n"
        "ANCHOR_BOAT $car 1\n" // it has none
        "SET_CAR_FORWARD_SPEED $car 30.0\nGET_CAR_SPEED $car $speed\nGET_CAR_MODEL $car $model\n"
        "BURST_CAR_TYRE $car 2\n"
        "IS_CAR_TYRE_BURST $car 4\nGOTO_IF_FALSE a\nSET_GLOBAL_INT $burst 1\n"
        "a: not IS_CAR_TYRE_BURST $car 3\nGOTO_IF_FALSE b\nSET_GLOBAL_INT $whole 1\n"
        "b: CREATE_CHAR 4 7 X Y Z $man\nGIVE_WEAPON_TO_CHAR $man 17 50\n"
        "GET_CHAR_WEAPON_IN_SLOT $man 4 $type $ammo $weapon_model\n");
    // A speed of 30 for scripts is stored as 30 / 60 a step, and 50 such steps make 25 in a
    // second.
    EXPECT_NEAR(Global(1).f, 25.0f, 0.1f); // scripts count 60 steps in a second here, and 50 there
    // Only tyre 2 was burst, yet the question about number 4 is answered with yes, while tyre 3 is
    // still whole.
    EXPECT_EQ(Global(2).i, 1);
    EXPECT_EQ(Global(3).i, 1);
    EXPECT_EQ(Global(4).i, 135);
    EXPECT_EQ(Global(6).i, WEAPONTYPE_COLT45);
    EXPECT_EQ(Global(7).i, 50);
    world.ExpectReports(1);
}

// The test works on whatever houses the city has: it takes the first that is no big building, and
// another with a different model to exchange it for.
TEST_F(ScriptCity, BuildingsAreHiddenAndExchangedUntilTheNextGame) {
    CBuilding *house = nullptr, *other = nullptr;
    for(CBuilding *building : *CPools::ms_pBuildingPool) {
        if(building->bIsBigBuilding)
            continue;
        if(!house)
            house = building;
        else if(!other && building->m_modelIndex != house->m_modelIndex)
            other = building;
    }
    ASSERT_TRUE(other);
    // The numbers are copied because the exchange changes the model of the house itself, and the
    // old one is needed again at the end.
    const int model = house->m_modelIndex, newModel = other->m_modelIndex;
    const CVector &place = house->GetPosition();
    // Both commands begin alike: the place, a radius of 2.0 and the model to look for there.
    const std::string where = " " + std::to_string(place.x) + " " + std::to_string(place.y) + " " +
                              std::to_string(place.z) + " 2.0 " + std::to_string(model) + " ";
    // The house is found by its old model, so it has to be hidden before it is exchanged. The
    // other way round the first command would look for a model that is no longer there.
    Run("SET_VISIBILITY_OF_CLOSEST_OBJECT_OF_TYPE" + where + "0\nSWAP_NEAREST_BUILDING_MODEL" + where +
        std::to_string(newModel) + "\n");
    EXPECT_FALSE(house->bIsVisible);
    EXPECT_EQ(house->m_modelIndex, newModel);
    // Hiding and exchanging are undone by separate calls, and each restores only its own change.
    CTheScripts::UndoEntityInvisibilitySettings();
    CTheScripts::UndoBuildingSwaps();
    EXPECT_TRUE(house->bIsVisible);
    EXPECT_EQ(house->m_modelIndex, model);
}

TEST_F(ScriptCity, PicturesComeFromTheDictionaryOfTheScript) {
    Run("LOAD_TEXTURE_DICTIONARY ../hud\n" // no other folder
        "LOAD_TEXTURE_DICTIONARY hud\nLOAD_SPRITE 0 FIST\nLOAD_SPRITE 1 NOTHING\n"
        "SET_TEXT_COMMANDS_MODE 1\nDRAW_SPRITE 1 10.0 20.0 64.0 64.0 255 255 255 255\n");
    EXPECT_TRUE(CTheScripts::ScriptSprites[0].m_pTexture);
    EXPECT_FALSE(CTheScripts::ScriptSprites[1].m_pTexture);
    // DRAW_SPRITE counts pictures from 1 and LOAD_SPRITE from 0, so picture 1 is the one in slot
    // 0.
    EXPECT_EQ(CTheScripts::IntroRectangles[0].m_nTextureId, 0);
    CTheScripts::RemoveScriptTextureDictionary();
    // The slots are emptied along with the dictionary, so no sprite keeps a texture that is gone.
    EXPECT_FALSE(CTheScripts::ScriptSprites[0].m_pTexture);
    world.ExpectReports(1);
}

TEST_F(ScriptCity, LinesAndRectanglesThatDoNotFitAreLeftOut) {
    // There is no WAIT between the 60 rounds, so all lines and rectangles fall into the same frame
    // and compete for its places.
    std::string text = "SET_TEXT_COMMANDS_MODE 1\n";
    for(int i = 0; i < 60; i++)
        text += "SET_TEXT_SCALE 2.0 3.0\nDISPLAY_TEXT_WITH_NUMBER 10.0 20.0 NOTHING 5\n"
                "SET_SPRITES_DRAW_BEFORE_FADE 1\nDRAW_RECT 1.0 2.0 30.0 40.0 5 6 7 8\n";
    Run(text);
    EXPECT_EQ(CTheScripts::NumberOfIntroTextLinesThisFrame, NUM_INTRO_TEXT_LINES);
    EXPECT_EQ(CTheScripts::NumberOfIntroRectanglesThisFrame, NUM_INTRO_RECTANGLES);
    EXPECT_EQ(CTheScripts::IntroTextLines[47].m_fScaleY, 3.0f);
    const CIntroRectangle &rectangle = CTheScripts::IntroRectangles[15];
    EXPECT_TRUE(rectangle.m_bBeforeFade && rectangle.m_nTextureId == -1);
    // The second number is the upper edge and the fourth the height: 2 + 40 = 42.
    EXPECT_EQ(rectangle.m_sRect.bottom, 42.0f);
    EXPECT_EQ(rectangle.m_sColor.a, 8);
}

// Built as missions are: one part that a death or an arrest leaves at once, and an end that all share.
static const char *const fetchACar = R"(
    global player
    global on_mission
    global result               // 1 passed, -1 failed
    global car
    global mark
    DECLARE_MISSION_FLAG $on_mission
    LAUNCH_MISSION job
rest:
    WAIT 1000
    GOTO rest

job:
    SCRIPT_NAME job
    SET_GLOBAL_INT $on_mission 1
    GOSUB play
    HAS_DEATHARREST_BEEN_EXECUTED
    GOTO_IF_FALSE over
    GOSUB failed
over:
    SET_GLOBAL_INT $on_mission 0
    REMOVE_BLIP $mark
    PROCESS_MISSION_CLEANUP
    TERMINATE_THIS_SCRIPT

play:
    CREATE_CAR 135 -80.0 92.0 Z $car
    ADD_BLIP_FOR_CAR $car $mark
fetch:
    WAIT 0
    not IS_CAR_DEAD $car
    GOTO_IF_FALSE failed
    IS_PLAYER_IN_CAR $player $car
    GOTO_IF_FALSE fetch
    REMOVE_BLIP $mark
    ALTER_WANTED_LEVEL_NO_DROP $player 2
lose:
    WAIT 0
    not IS_CAR_DEAD $car
    GOTO_IF_FALSE failed
    not IS_WANTED_LEVEL_GREATER $player 0
    GOTO_IF_FALSE lose
    ADD_BLIP_FOR_COORD X Y Z $mark
home:
    WAIT 0
    not IS_CAR_DEAD $car
    GOTO_IF_FALSE failed
    ANDOR 1
    IS_PLAYER_IN_CAR $player $car
    LOCATE_STOPPED_PLAYER_IN_CAR_3D $player X Y Z 4.0 4.0 4.0 1
    GOTO_IF_FALSE home
    SET_GLOBAL_INT $result 1
    ADD_SCORE $player 500
    RETURN
failed:
    PRINT_BIG M_FAIL 5000 1
    SET_GLOBAL_INT $result -1
    RETURN
)";

// Starts the mission above with a player on the market and leaves it waiting for him to get into
// the car. The tests then change the player, the police or the car by hand and let the script
// notice.
class ScriptMission : public ScriptCity {
protected:
    ScriptMission() {
        // The player has to exist before the script runs, as it asks about him in its first
        // frames. $player is never set and stays 0, which is his number.
        player.m_pPed = ped = new CPlayerPed;
        ped->SetPosition(market);
        CWorld::Add(ped);
        // A few frames, enough to launch the mission, create the car and reach the loop at fetch.
        Run(fetchACar, 0.06f);
        car = CPools::GetVehicle(Global(3).i);
    }
    // The player's data outlives the test, and would otherwise still point to a ped of this world.
    ~ScriptMission() override { player = CPlayerInfo(); }

    void Sit() {
        // He is put into the car directly, without walking up and opening a door. The frames that
        // follow let the script see it and go on to the loop at lose.
        ped->m_bInVehicle = true;
        ped->m_pMyVehicle = car;
        world.Run(0.1f, CTheScripts::Process);
    }
    int GetResult() const { return Global(2).i; }

    CPlayerInfo &player = FindPlayerInfo();
    CPlayerPed *ped;
    CVehicle *car;
};

// The area lies to the left of the way from its first point to the second.
TEST_F(ScriptMission, PlayerIsFoundInAreasThatLieAskew) {
    // The player stands 1.5 east and 2.0 north of the first point. That is about 2.5 metres along
    // the way and 0.35 to its left, within the width of 2.0. With the points exchanged he is on
    // the right, and the third area begins far above him.
    Run("global left\nglobal right\nglobal high\n"
        "IS_PLAYER_IN_ANGLED_AREA_2D 0 -95.0 90.0 -90.0 95.0 2.0 0\nGOTO_IF_FALSE a\nSET_GLOBAL_INT $left 1\n"
        "a: IS_PLAYER_IN_ANGLED_AREA_2D 0 -90.0 95.0 -95.0 90.0 2.0 0\nGOTO_IF_FALSE b\nSET_GLOBAL_INT $right 1\n"
        "b: IS_PLAYER_IN_ANGLED_AREA_ON_FOOT_3D 0 -95.0 90.0 50.0 -90.0 95.0 60.0 2.0 0\nGOTO_IF_FALSE end\n"
        "SET_GLOBAL_INT $high 1\n");
    EXPECT_EQ(Global(0).i, 1);
    EXPECT_EQ(Global(1).i, 0);
    EXPECT_EQ(Global(2).i, 0);
}

TEST_F(ScriptMission, IsPassed) {
    ped->m_pWanted->m_nWantedLevel = 2;
    // A car that covered some distance in the last step does not count as stopped, so this keeps
    // the last condition from being met too early.
    car->m_fDistanceTravelled = 0.5f;
    Sit();
    // The car is already at its goal, but the script does not ask for that until the wanted level
    // is 0.
    car->SetPosition(market);
    world.Run(0.5f, CTheScripts::Process);
    EXPECT_EQ(GetResult(), 0); // the police are still behind him
    ped->m_pWanted->m_nWantedLevel = 0;
    world.Run(0.5f, CTheScripts::Process);
    EXPECT_EQ(GetResult(), 0); // he drives past
    // Now the car stands still, and both conditions behind ANDOR hold in the same frame.
    car->m_fDistanceTravelled = 0.0f;
    world.Run(0.1f, CTheScripts::Process);
    EXPECT_EQ(GetResult(), 1);
    EXPECT_EQ(player.m_nMoney, 500);
    EXPECT_FALSE(CTheScripts::IsPlayerOnAMission());
    // The mission ends with PROCESS_MISSION_CLEANUP, which gives the car back to the streets.
    EXPECT_EQ(car->m_createdBy, VEHICLE_CREATED_RANDOM);
}

TEST_F(ScriptMission, FailsWithTheCarOrWithThePlayer) {
    // A wreck makes the mission jump to failed from inside play, and the RETURN there leads back
    // to the common end.
    car->m_entityStatus = STATUS_WRECKED;
    world.Run(0.1f, CTheScripts::Process);
    EXPECT_EQ(GetResult(), -1);

    Run(fetchACar, 0.06f);
    // The script has started again and made a new car, so the pointer to the wreck must be
    // replaced before Sit uses it.
    car = CPools::GetVehicle(Global(3).i);
    Sit();
    // The script leaves play wherever it is. HAS_DEATHARREST_BEEN_EXECUTED then answers yes, and
    // failed is called from the end of the job.
    player.m_nRestartState = RESTART_STATE_WASTED;
    world.Run(0.1f, CTheScripts::Process);
    EXPECT_EQ(GetResult(), -1);
    EXPECT_FALSE(CTheScripts::IsPlayerOnAMission());
    EXPECT_EQ(CTheScripts::MissionCleanUp.m_nCount, 0);
}
