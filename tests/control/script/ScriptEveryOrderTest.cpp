// Each of these commands is given once to somebody or something of the market, which is then looked at.
#include "control/script/ScriptCity.h"

#include "control/paths/PathFind.h"
#include "control/places/Garages.h"
#include "control/script/CarChecks.h"
#include "control/traffic/CarCtrl.h"
#include "core/player/PlayerInfo.h"
#include "core/player/User.h"
#include "objects/Object.h"
#include "peds/kinds/Gangs.h"
#include "peds/player/PlayerPed.h"
#include "peds/population/PedRoute.h"
#include "renderer/light/PointLights.h"
#include "renderer/scene/Draw.h"
#include "renderer/sky/Weather.h"
#include "vehicles/cars/Automobile.h"
#include "vehicles/places/CarGen.h"
#include "weapons/shots/Explosion.h"

// The tests below share one scene: a script creates two people, a car and a crate, and the
// constructor keeps their handles as plain numbers, because a later Run brings its own globals and
// counts them from 0 again. The tests splice these handles into short scripts and then look at the
// game's own objects.
class ScriptOrders : public ScriptCity {
protected:
    ScriptOrders() {
        // The second person stands due north of the first, with a y of 100; the test of turning
        // counts on that.
        Run("global man\nglobal other\nglobal car\nglobal crate\nobject barrel4\n"
            "CREATE_CHAR 4 7 X Y Z $man\nCREATE_CHAR 4 7 -93.5 100.0 Z $other\n"
            "CREATE_CAR 135 -80.0 92.0 Z $car\nCREATE_OBJECT %barrel4 -90.0 96.0 Z $crate\n");
        man = Global(0).i;
        other = Global(1).i;
        car = Global(2).i;
        crate = Global(3).i;
        ped = CPools::GetPed(man);
        vehicle = CPools::GetVehicle(car);
        // No command creates the player here. Commands that name player 0 find him through
        // FindPlayerInfo, so the record is filled before one of them runs.
        player = FindPlayerInfo().m_pPed = new CPlayerPed;
        player->SetPosition(market + CVector(5.0f, 0.0f, 1.0f));
        CWorld::Add(player);
    }
    // Runs before the destructor of ScriptCity, so the player record no longer points to this
    // player when the base's own destructor starts.
    ~ScriptOrders() override { FindPlayerInfo() = CPlayerInfo(); }

    // Joins a command and its operands into a script of one line and runs it, as SET_CHAR_HEALTH
    // with the handle and 40. It is for commands without an answer; Get and Is are for those that
    // have one.
    template <class... Words>
    void Do(const Words &...words) {
        Run(Line(words...) + "\n");
    }

    int man, other, car, crate;
    CPed *ped;
    CVehicle *vehicle;
    CPlayerPed *player;
};

TEST_F(ScriptOrders, PeopleTakeTheirObjectives) {
    CPed *second = CPools::GetPed(other);
    // Several commands have one form for another person and one for the player, whose operand is
    // his number 0 instead of a handle. The expected target is a CEntity, so that people and the
    // car fit one column.
    const struct {
        const char *command;
        int target;
        eObjective objective;
        CEntity *expected;
    } orders[] = {
        { "SET_CHAR_OBJ_9_WITH_CHAR", other, OBJECTIVE_KILL_CHAR_ANY_MEANS, second },
        { "SET_CHAR_OBJ_9_WITH_PLAYER", 0, OBJECTIVE_KILL_CHAR_ANY_MEANS, player },
        { "SET_CHAR_OBJ_11_WITH_CHAR", other, OBJECTIVE_FLEE_CHAR_ON_FOOT_ALWAYS, second },
        { "SET_CHAR_OBJ_11_WITH_PLAYER", 0, OBJECTIVE_FLEE_CHAR_ON_FOOT_ALWAYS, player },
        { "SET_CHAR_OBJ_12_WITH_CHAR", other, OBJECTIVE_GOTO_CHAR_ON_FOOT, second },
        { "SET_CHAR_OBJ_12_WITH_PLAYER", 0, OBJECTIVE_GOTO_CHAR_ON_FOOT, player },
        { "SET_CHAR_OBJ_18_WITH_CAR", car, OBJECTIVE_ENTER_CAR_AS_DRIVER, vehicle },
        { "SET_CHAR_OBJ_22_WITH_CAR", car, OBJECTIVE_DESTROY_CAR, vehicle },
    };
    for(const auto &order : orders) {
        // Neighbouring rows ask for the same objective, so it is emptied first; otherwise the
        // second would pass on what the first had left.
        Do("SET_CHAR_OBJ_NO_OBJ", man);
        EXPECT_EQ(ped->m_nObjective, OBJECTIVE_NONE);
        // Raised by hand, so that the last check of the round can show that a new order lowers it.
        ped->bObjectiveDoneForScript = true;
        EXPECT_TRUE(Is(Line("IS_CHAR_FLAG_31_SET", man)));
        Do(order.command, man, order.target);
        EXPECT_EQ(ped->m_nObjective, order.objective) << order.command;
        // The target may be in the field for people or in the one for cars; the row names the
        // target and leaves the field open.
        EXPECT_TRUE(ped->m_pedInObjective == order.expected || ped->m_carInObjective == order.expected)
            << order.command;
        EXPECT_FALSE(Is(Line("IS_CHAR_FLAG_31_SET", man))) << order.command;
    }
    Do("SET_CHAR_OBJ_NO_OBJ", man);
    Do("SET_CHAR_OBJ_1", man);
    EXPECT_EQ(ped->m_nObjective, OBJECTIVE_WAIT_ON_FOOT);
    Do("SET_CHAR_OBJ_10", man);
    EXPECT_EQ(ped->m_nObjective, OBJECTIVE_FLEE_CHAR_ON_FOOT_TILL_SAFE);
    Do("SET_CHAR_OBJ_21_WITH_OBJECT", man, crate);
    EXPECT_EQ(ped->m_nObjective, OBJECTIVE_DESTROY_OBJ);
    Do("SET_CHAR_OBJ_29_WITH_PLAYER", man, 0);
    EXPECT_EQ(ped->m_leader, player);
    Do("SET_CHAR_OBJ_29_WITH_CHAR", man, other);
    EXPECT_EQ(ped->m_leader, second);
    Do("CLEAR_CHAR_LEADER", man);
    EXPECT_FALSE(ped->m_leader);
    Do("SET_CHAR_WAIT_STATE_NONE", man);
    EXPECT_EQ(ped->m_nObjective, OBJECTIVE_WAIT_ON_FOOT);
    // The point has to exist before the order to follow route 2. Reading it through
    // GetRouteStart(2) shows that it went to that route.
    Do("ADD_ROUTE_POINT", 2, -90.0f, 90.0f, 9.0f);
    EXPECT_EQ(CRouteNode::GetPointPosition(CRouteNode::GetRouteStart(2)).x, -90.0f);
    Do("SET_CHAR_OBJ_30_WITH_ROUTE", man, 2, 1);
    EXPECT_EQ(ped->m_nObjective, OBJECTIVE_FOLLOW_ROUTE);

    ThePaths.PreparePathData();
    Do("SET_CHAR_FOLLOW_PATH", man, -40.0f, 60.0f, 9.2f, 1.0f, 0);
    EXPECT_EQ(ped->m_nPedState, PED_FOLLOW_PATH);
    Do("SET_CHAR_WANDER_DIRECTION", man, 3);
    EXPECT_EQ(ped->m_nPedState, PED_WANDER_PATH);

    // Made with the same 4 and 7 as the people on foot, but inside the car of model 135, so that
    // the question about the model gets one yes and one no. He is also the one who has a car to
    // leave.
    const int driver = Get(Line("CREATE_CHAR_INSIDE_CAR", car, 4, 7)).i;
    EXPECT_TRUE(Is(Line("IS_CHAR_IN_MODEL", driver, 135)));
    EXPECT_FALSE(Is(Line("IS_CHAR_IN_MODEL", man, 135)));
    Do("SET_CHAR_OBJ_16_WITH_CAR", driver, car);
    EXPECT_EQ(CPools::GetPed(driver)->m_nObjective, OBJECTIVE_LEAVE_CAR);
}

TEST_F(ScriptOrders, PeopleLookTurnAndGetHurt) {
    Do("CHAR_LOOK_AT_CHAR_ALWAYS", man, other);
    EXPECT_EQ(ped->m_pLookTarget, CPools::GetPed(other));
    Do("STOP_CHAR_LOOKING", man);
    EXPECT_FALSE(ped->bIsLooking);
    Do("CHAR_LOOK_AT_PLAYER_ALWAYS", other, 0);
    EXPECT_EQ(CPools::GetPed(other)->m_pLookTarget, player);
    Do("PLAYER_LOOK_AT_CHAR_ALWAYS", 0, man);
    EXPECT_EQ(player->m_pLookTarget, ped);
    Do("STOP_PLAYER_LOOKING", 0);
    EXPECT_FALSE(player->bIsLooking);

    Do("TURN_CHAR_TO_FACE_CHAR", man, other); // north
    EXPECT_NEAR(Get(Line("GET_CHAR_HEADING", man)).f, 0.0f, 0.01f);
    // Script headings are degrees that grow counter-clockwise from north. The point shares the
    // player's y and lies at x -200, so he ends a quarter turn to the left of north, at 90.
    Do("TURN_PLAYER_TO_FACE_COORD", 0, -200.0f, market.y, market.z); // west
    EXPECT_NEAR(Get("GET_PLAYER_HEADING 0").f, 90.0f, 0.01f);

    Do("SET_CHAR_HEALTH", man, 40);
    EXPECT_EQ(Get(Line("GET_CHAR_HEALTH", man)).i, 40);
    // The limit is set by hand, so that 500 is cut to 100. The question is strict: 100 is greater
    // than 99 but not greater than 100.
    FindPlayerInfo().m_nMaxHealth = 100;
    Do("SET_PLAYER_HEALTH", 0, 500);
    EXPECT_EQ(Get("GET_PLAYER_HEALTH 0").i, 100);
    EXPECT_TRUE(Is("IS_PLAYER_HEALTH_GREATER 0 99"));
    EXPECT_FALSE(Is("IS_PLAYER_HEALTH_GREATER 0 100"));
    EXPECT_FALSE(Is("IS_PLAYER_DEAD 0"));
    EXPECT_FALSE(Is("IS_PLAYER_IN_ZONE 0 PARK"));
    EXPECT_FALSE(Is("IS_PLAYER_IN_ZONE 0 NOWHERE"));
    ped->SetPosition(CVector(0.0f, 0.0f, 10.0f));
    player->SetPosition(CVector(5.0f, 0.0f, 10.0f));
    EXPECT_TRUE(Is(Line("IS_CHAR_IN_ZONE", man, "OLDTOWN")));
    EXPECT_TRUE(Is("IS_PLAYER_IN_ZONE 0 OLDTOWN"));

    // 6 is two bits, 2 and 4, and the mask ignores the other bits of m_fearFlags; clearing has to
    // empty the whole word.
    Do("SET_CHAR_THREAT_SEARCH", man, 6);
    EXPECT_EQ(ped->m_fearFlags & 6, 6u);
    Do("CLEAR_CHAR_THREAT_SEARCH", man);
    EXPECT_EQ(ped->m_fearFlags, 0u);
    Do("SET_CHAR_PED_STATS", man, 5);
    EXPECT_EQ(ped->m_pedStats->statType, 5u);
    Do("SET_ANIM_GROUP_FOR_CHAR", man, 3);
    EXPECT_EQ(ped->m_animGroup, 3);
}

TEST_F(ScriptOrders, WeaponsAreGivenAndChosen) {
    // A second weapon is given after the first, so that SET_CURRENT_CHAR_WEAPON has to choose
    // between two. Ammunition adds up: 50 + 20 = 70.
    Run(Line("GIVE_WEAPON_TO_CHAR", man, 17, 50) + "\n" + Line("GIVE_WEAPON_TO_CHAR", man, 6, 1) + "\n" +
        Line("ADD_AMMO_TO_CHAR", man, 17, 20) + "\n" + Line("SET_CURRENT_CHAR_WEAPON", man, 17) + "\n");
    EXPECT_EQ(ped->GetWeapon().m_eWeaponType, WEAPONTYPE_COLT45);
    EXPECT_EQ(ped->GetWeapon().m_nAmmoTotal, 70);
    // SET_PLAYER_AMMO replaces where ADD_AMMO_TO_CHAR adds: 50 becomes 9. The order for 23 comes
    // last and must leave 17 chosen.
    Run("GIVE_WEAPON_TO_PLAYER 0 17 50\nGIVE_WEAPON_TO_PLAYER 0 6 1\nSET_PLAYER_AMMO 0 17 9\n"
        "SET_CURRENT_PLAYER_WEAPON 0 17\nSET_CURRENT_PLAYER_WEAPON 0 23\n"); // he has no 23
    const CWeapon &chosen = player->GetWeapon(player->m_nSelectedWepSlot);
    EXPECT_EQ(chosen.m_eWeaponType, WEAPONTYPE_COLT45);
    EXPECT_EQ(chosen.m_nAmmoTotal, 9);
}

TEST_F(ScriptOrders, PlayerIsPaidAndWanted) {
    // 300 - 100 = 200, so a negative sum takes money away. The question is strict: yes for 199 and
    // no for 200.
    Run("ADD_SCORE 0 300\nADD_SCORE 0 -100\n");
    EXPECT_EQ(Get("STORE_SCORE 0").i, 200);
    EXPECT_TRUE(Is("IS_SCORE_GREATER 0 199"));
    EXPECT_FALSE(Is("IS_SCORE_GREATER 0 200"));
    Do("ALTER_WANTED_LEVEL", 0, 2);
    EXPECT_EQ(Get("STORE_WANTED_LEVEL 0").i, 2);
    Do("SET_POLICE_IGNORE_PLAYER", 0, 1);
    EXPECT_TRUE(player->m_pWanted->m_bIgnoredByCops);
    Do("SET_POLICE_IGNORE_PLAYER", 0, 0);
    EXPECT_FALSE(player->m_pWanted->m_bIgnoredByCops);
}

TEST_F(ScriptOrders, CarsAreChanged) {
    Do("SET_CAR_COORDINATES", car, -70.0f, 92.0f, 9.2f);
    EXPECT_EQ(vehicle->GetPosition().x, -70.0f);
    // A fresh script with its own x, y and z, so Global(0) is now x and no longer the man of the
    // fixture.
    Run("global x\nglobal y\nglobal z\n" + Line("GET_CAR_COORDINATES", car, "$x", "$y", "$z") + "\n");
    EXPECT_EQ(Global(0).f, -70.0f);
    EXPECT_TRUE(Is(Line("IS_CAR_MODEL", car, 135)));
    EXPECT_TRUE(Is(Line("IS_CAR_UPRIGHT", car)));
    EXPECT_TRUE(Is(Line("IS_CAR_STATE_BYTE_ZERO", car)));
    EXPECT_EQ(Get(Line("GET_CAR_FIRST_STATE_BYTE", car)).i, 0);

    Do("SET_CAR_HEAVY", car, 1);
    EXPECT_EQ(vehicle->m_fMass, vehicle->pHandling->m_fMass * 3.0f);
    Do("SET_CAR_HEAVY", car, 0);
    EXPECT_EQ(vehicle->m_fMass, vehicle->pHandling->m_fMass);
    Do("CHANGE_CAR_COLOUR", car, 5, 7);
    EXPECT_EQ(vehicle->m_currentColour1, 5);
    EXPECT_EQ(vehicle->m_currentColour2, 7);
    Do("SET_TAXI_LIGHTS", car, 1);
    // The light belongs to CAutomobile, so the cast holds only while model 135 is created as one.
    EXPECT_TRUE(static_cast<CAutomobile *>(vehicle)->bTaxiLight);
    Do("SET_CAR_SCRIPT_FLOAT", car, 2.5f);
    EXPECT_EQ(vehicle->m_fSpareFloats[0], 2.5f);

    // The check is registered before the car is rolled onto its roof by half a turn; 1.1 seconds
    // later it has to answer yes.
    Do("ADD_UPSIDEDOWN_CAR_CHECK", car);
    vehicle->SetOrientation(0.0f, 3.14159f, 0.0f);
    world.Run(1.1f, CTheScripts::Process);
    EXPECT_TRUE(CTheScripts::UpsideDownCars.HasCarBeenUpsideDownForAWhile(car));
    // WAIT 1200 leaves room within the 1.4 seconds for both questions. The first sets before to 1.
    // Once the check is removed the same car, still on its roof, answers no and after stays 0.
    Run(Line("ADD_UPSIDEDOWN_CAR_CHECK", car) + "\nglobal before\nglobal after\nWAIT 1200\n" +
            Line("if IS_CAR_UPSIDE_DOWN_FOR_A_WHILE", car) + "\n$before = 1\nend\n" +
            Line("REMOVE_UPSIDEDOWN_CAR_CHECK", car) + "\n" + Line("if IS_CAR_UPSIDE_DOWN_FOR_A_WHILE", car) +
            "\n$after = 1\nend\n",
        1.4f);
    EXPECT_EQ(Global(0).i, 1);
    EXPECT_EQ(Global(1).i, 0);
    EXPECT_FALSE(Is(Line("IS_CAR_UPRIGHT", car)));

    // The player is seated by hand, through these two fields, and taken out again before the car
    // is blown up.
    player->m_bInVehicle = true;
    player->m_pMyVehicle = vehicle;
    EXPECT_EQ(Get("STORE_CAR_PLAYER_IS_IN 0").i, car);
    player->m_bInVehicle = false;
    player->m_pMyVehicle = nullptr;
    Do("BLOW_UP_CAR", car);
    EXPECT_EQ(vehicle->m_entityStatus, STATUS_WRECKED);
}

TEST_F(ScriptOrders, WhatIsNotToBeRemovedStays) {
    // DONT_REMOVE has to come before PROCESS_MISSION_CLEANUP to have an effect. The man and the
    // car still count as the mission's afterwards; the crate alone is then given up, which turns
    // its kind into OBJECT_CREATED_TEMPORARY.
    Run("global man\nglobal car\nglobal crate\nobject barrel4\n"
        "CREATE_CHAR 4 7 -100.0 Y Z $man\nCREATE_CAR 135 -60.0 92.0 Z $car\nCREATE_OBJECT %barrel4 -96.0 96.0 Z "
        "$crate\n"
        "DONT_REMOVE_CHAR $man\nDONT_REMOVE_CAR $car\nDONT_REMOVE_OBJECT $crate\nPROCESS_MISSION_CLEANUP\n"
        "MARK_OBJECT_AS_NO_LONGER_NEEDED $crate\n");
    EXPECT_EQ(CPools::GetPed(Global(0).i)->m_nCreatedBy, PED_CREATED_BY_MISSION);
    EXPECT_EQ(CPools::GetVehicle(Global(1).i)->m_createdBy, VEHICLE_CREATED_BY_MISSION);
    EXPECT_EQ(CPools::GetObject(Global(2).i)->creatorKind, OBJECT_CREATED_TEMPORARY);
    Do("SET_OBJECT_COORDINATES", crate, -91.0f, 97.0f, 10.0f);
    Run("global x\nglobal y\nglobal z\n" + Line("GET_OBJECT_COORDINATES", crate, "$x", "$y", "$z") + "\n");
    EXPECT_EQ(Global(1).f, 97.0f);
}

TEST_F(ScriptOrders, CityIsChanged) {
    const int generator = Get("CREATE_CAR_GENERATOR -70.0 90.0 10.0 90.0 135 -1 -1 1 0 0 0 0").i;
    ASSERT_GE(generator, 0);
    const CCarGenerator &place = CTheCarGenerators::CarGeneratorArray[generator];
    Do("SWITCH_CAR_GENERATOR", generator, 5);
    EXPECT_EQ(place.m_usesLeft, 5);
    Do("SWITCH_CAR_GENERATOR", generator, 0);
    EXPECT_EQ(place.m_usesLeft, 0);

    Run("SET_GANG_PED_MODELS 2 7 9\nSET_GANG_CAR_MODEL 2 135\nSET_GANG_WEAPONS 2 17 6\n");
    EXPECT_EQ(CGangs::Gang[2].m_nPedModel2, 9);
    EXPECT_EQ(CGangs::Gang[2].m_nVehicleModel, 135);
    EXPECT_EQ(CGangs::Gang[2].m_nWeapon1, WEAPONTYPE_COLT45);

    Do("SET_CAR_DENSITY_MULTIPLIER", 0.5f);
    EXPECT_EQ(CCarCtrl::CarDensityMultiplier, 0.5f);
    Do("FORCE_WEATHER", 2);
    EXPECT_EQ(CWeather::ForcedWeatherType, 2);
    Do("RELEASE_WEATHER");
    EXPECT_EQ(CWeather::ForcedWeatherType, -1);
    Do("SET_TIME_SCALE", 0.5f);
    EXPECT_EQ(CTimer::ms_fTimeScale, 0.5f);
    Do("SET_TIME_SCALE", 1.0f);
    EXPECT_EQ(Get("SQRT 2.25").f, 1.5f);
    // The script's clock and the test's are not read at the same moment; 40 ms allow for two
    // frames of 20.
    EXPECT_NEAR(Get("GET_GAME_TIMER").i, static_cast<int>(CTimer::m_snTimeInMilliseconds), 40);
    Do("SET_TIME_OF_DAY", 23, 30);
    // Counts past midnight: 30 minutes to 24:00 and 60 more to 1:00 make 90.
    EXPECT_EQ(Get("GET_MINUTES_TO_TIME_OF_DAY 1 0").i, 90);

    Do("ADD_EXPLOSION", -93.5f, 92.0f, 9.2f, 0);
    EXPECT_TRUE(
        CExplosion::TestForExplosionInArea(static_cast<eExplosionType>(0), -95.0f, -90.0f, 90.0f, 95.0f, 0.0f, 20.0f));
    const int garage = Get("CREATE_GARAGE -70.0 90.0 9.0 -70.0 96.0 -64.0 90.0 14.0 5").i;
    ASSERT_GE(garage, 0);
    EXPECT_EQ(CGarages::aGarages[garage].Type, 5);
    CPointLights::NumLights = 0;
    TheCamera.SetPosition(market);
    Do("DRAW_LIGHT", -93.5f, 92.0f, 9.2f, 255, 0, 0);
    EXPECT_EQ(CPointLights::NumLights, 1);
    Do("SET_PAD_SCRIPT_FLAG", 0, 1);
    EXPECT_TRUE(CPad::GetPad(0)->bScriptControlled);
    Do("SET_PAD_SCRIPT_FLAG", 0, 0);

    // The override is made and cancelled again, so the answer has to be the police restart's x of
    // 3 and not the 5 of the override.
    Run("ADD_POLICE_RESTART 3.0 4.0 10.0 90.0\nOVERRIDE_NEXT_RESTART 5.0 6.0 7.0 45.0\nCANCEL_OVERRIDE_RESTART\n");
    CVector restart;
    float heading;
    CRestart::FindClosestPoliceRestartPoint(market, &restart, &heading);
    EXPECT_EQ(restart.x, 3.0f);
}

TEST_F(ScriptOrders, ScriptsAskAndSetWhatConcernsThemselves) {
    // Game headings are radians, unlike those of the scripts. Minus a quarter turn is east; plus a
    // quarter turn is west and puts the player behind his back.
    ped->SetHeading(-1.5707964f); // east, where the player stands
    EXPECT_TRUE(Is(Line("HAS_CHAR_SPOTTED_PLAYER", man, 0)));
    ped->SetHeading(1.5707964f);
    EXPECT_FALSE(Is(Line("HAS_CHAR_SPOTTED_PLAYER", man, 0)));
    EXPECT_EQ(Is("IS_PAD_AFFECTED_BY_CONTROLLER"), CPad::IsAffectedByController);
    EXPECT_FALSE(Is("HAS_SPECIAL_CHARACTER_LOADED 3"));

    CTheScripts::DbgFlag = true;
    // WAIT 100 cuts the script in two: the first checks see the state in between, and those after
    // the next 0.2 seconds see the end.
    Run("global bar = 40\nDISPLAY_ONSCREEN_COUNTER $bar 1\nDEBUG_OFF\nSET_DEATHARREST_STATE 0\nEMPTY_COMMAND\n"
        "WAIT 100\nSET_DEATHARREST_STATE 1\nCLEAR_ONSCREEN_COUNTER $bar\n");
    const COnscreenCounterEntry &counter = CUserDisplay::OnscnTimer.m_sCounters[0];
    EXPECT_FALSE(CTheScripts::DbgFlag);
    // The first global lies at byte 8 of the script, so an offset of 0 can stand for a counter
    // that is free.
    EXPECT_EQ(counter.m_nCounterOffset, 8u);
    EXPECT_EQ(counter.m_nType, 1);
    EXPECT_FALSE(CTheScripts::pActiveScripts->m_bDeatharrestEnabled);
    world.Run(0.2f, CTheScripts::Process);
    EXPECT_EQ(counter.m_nCounterOffset, 0u);
    EXPECT_TRUE(CTheScripts::pActiveScripts->m_bDeatharrestEnabled);
}

TEST_F(ScriptOrders, MarksAndCameraAreChanged) {
    // Answers a copy of the radar entry behind a handle, so it has to be called anew after a
    // change.
    const auto blipOf = [](int handle) { return CRadar::ms_RadarTrace[CRadar::GetActualBlipArrayIndex(handle)]; };
    const int ofCar = Get(Line("ADD_BLIP_FOR_CAR_OLD", car, 2, 1)).i;
    EXPECT_EQ(blipOf(ofCar).m_nEntityHandle, car);
    EXPECT_EQ(blipOf(Get(Line("ADD_BLIP_FOR_CHAR_OLD", man, 2, 1)).i).m_eBlipType, BLIP_CHAR);
    EXPECT_EQ(blipOf(Get(Line("ADD_BLIP_FOR_OBJECT", crate)).i).m_eBlipType, BLIP_OBJECT);
    EXPECT_EQ(blipOf(Get("ADD_BLIP_FOR_CONTACT_POINT 1.0 2.0 3.0").i).m_eBlipType, BLIP_CONTACT_POINT);
    EXPECT_EQ(blipOf(Get("ADD_BLIP_FOR_COORD_OLD 1.0 2.0 3.0 4 1").i).m_eBlipDisplay, 1);
    Run(Line("DIM_BLIP", ofCar, 1) + "\n" + Line("CHANGE_BLIP_SCALE", ofCar, 7) + "\n" +
        Line("CHANGE_BLIP_DISPLAY", ofCar, 2) + "\n");
    EXPECT_TRUE(blipOf(ofCar).m_bDim);
    EXPECT_EQ(blipOf(ofCar).m_wScale, 7);
    EXPECT_EQ(blipOf(ofCar).m_eBlipDisplay, 2);

    Do("POINT_CAMERA_AT_CAR", car, 15, 2);
    EXPECT_EQ(TheCamera.m_pTargetEntity, vehicle);
    Do("POINT_CAMERA_AT_CHAR", man, 15, 2);
    EXPECT_EQ(TheCamera.m_pTargetEntity, ped);
    Do("POINT_CAMERA_AT_PLAYER", 0, 15, 2);
    EXPECT_EQ(TheCamera.m_pTargetEntity, player);
    Do("RESTORE_CAMERA");
    // No fade runs yet. The one below takes 1000 ms, so the second question is asked while it
    // lasts.
    EXPECT_FALSE(Is("GET_FADING_STATUS"));
    Run("SET_FADING_COLOUR 9 8 7\nDO_FADE 1000 0\n");
    EXPECT_EQ(CDraw::FadeRed, 9);
    EXPECT_TRUE(Is("GET_FADING_STATUS"));
}
