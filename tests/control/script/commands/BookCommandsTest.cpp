#include "CommandStage.h"
#include "core/menu/Frontend.h"
#include "core/player/Stats.h"

#define COMPARES(yes, no)                                                                                              \
    DOES("SET_GLOBAL_INT $a 5\nSET_LOCAL_INT @1 5\n" yes "\nGOTO_IF_FALSE end\nnot " no                                \
         "\nGOTO_IF_FALSE end\nSET_GLOBAL_INT $b 1",                                                                   \
         Int('b') == 1)

// Called twice by a book that counts, and with two numbers by one that keeps the best.
static const CommandTable books(
    {
        DOES("ADD_TO_PROGRESS 2\nADD_TO_PROGRESS 3", CStats::ProgressMade == 5.0f),
        DOES("SET_TOTAL_PROGRESS 40", CStats::TotalProgressInGame == 40.0f),
        DOES("SET_TOTAL_NUMBER_OF_MISSIONS 13", CStats::TotalNumberMissions == 13),
        DOES("SET_TOTAL_NUMBER_OF_KILL_FRENZIES 5", CStats::TotalNumberKillFrenzies == 5),
        DOES("SET_PAMPHLET_MISSION_PASSED 1", CStats::PamphletMissionPassed == 1),
        DOES("REGISTER_MISSION_GIVEN\nREGISTER_MISSION_GIVEN", CStats::MissionsGiven == 2),
        DOES("REGISTER_MISSION_PASSED FIRST",
             CStats::MissionsPassed == 1 && strcmp(CStats::LastMissionPassedName, "FIRST") == 0),
        DOES("REGISTER_JUMP_DISTANCE 30.0\nREGISTER_JUMP_DISTANCE 20.0", CStats::MaximumJumpDistance == 30.0f),
        DOES("REGISTER_JUMP_HEIGHT 4.0\nREGISTER_JUMP_HEIGHT 3.0", CStats::MaximumJumpHeight == 4.0f),
        DOES("REGISTER_JUMP_FLIPS 2\nREGISTER_JUMP_FLIPS 1", CStats::MaximumJumpFlips == 2),
        DOES("REGISTER_JUMP_SPINS 360\nREGISTER_JUMP_SPINS 90", CStats::MaximumJumpSpins == 360),
        DOES("REGISTER_JUMP_STUNT 5\nREGISTER_JUMP_STUNT 4", CStats::BestStuntJump == 5),
        DOES("REGISTER_UNIQUE_JUMP_FOUND", CStats::NumberOfUniqueJumpsFound == 1),
        DOES("SET_UNIQUE_JUMPS_TOTAL 36", CStats::TotalNumberOfUniqueJumps == 36),
        DOES("REGISTER_PASSENGER_DROPPED_OFF_TAXI", CStats::PassengersDroppedOffWithTaxi == 1),
        DOES("REGISTER_MONEY_MADE_TAXI 20\nREGISTER_MONEY_MADE_TAXI 5", CStats::MoneyMadeWithTaxi == 25),
        DOES("REGISTER_LIFE_SAVED", CStats::LivesSavedWithAmbulance == 1),
        DOES("REGISTER_CRIMINAL_CAUGHT", CStats::CriminalsCaught == 1),
        DOES("REGISTER_FIRE_EXTINGUISHED", CStats::FiresExtinguished == 1),
        DOES("REGISTER_AMBULANCE_LEVEL 7\nREGISTER_AMBULANCE_LEVEL 6", CStats::HighestLevelAmbulanceMission == 7),
        DOES("REGISTER_POLICE_LEVEL 5\nREGISTER_POLICE_LEVEL 4", CStats::HighestLevelVigilanteMission == 5),
        DOES("REGISTER_FIRE_LEVEL 6\nREGISTER_FIRE_LEVEL 3", CStats::HighestLevelFireMission == 6),
        DOES("ADD_STORES_KNOCKED_OFF 2", CStats::StoresKnockedOff == 2),
        DOES("ADD_ASSASSINATIONS 3", CStats::Assassinations == 3),
        DOES("ADD_PIZZAS_DELIVERED 4", CStats::PizzasDelivered == 4),
        DOES("ADD_ICE_CREAM_SOLD 5", CStats::IceCreamSold == 5),
        DOES("ADD_BLOOD_RING_KILLS 6", CStats::BloodRingKills == 6),
        DOES("SET_LONGEST_TIME_IN_BLOOD_RING 70", CStats::BloodRingTime == 70),
        DOES("REGISTER_FASTEST_TIME 2 80\nREGISTER_FASTEST_TIME 2 90", CStats::FastestTimes[2] == 80),
        DOES("REGISTER_HIGHEST_SCORE 1 80\nREGISTER_HIGHEST_SCORE 1 70", CStats::HighestScores[1] == 80),
        DOES("ADD_MONEY_SPENT_ON_CLOTHES 10", CStats::FashionBudget == 10.0f),
        DOES("ADD_MONEY_SPENT_ON_WEAPONS 11", CStats::WeaponBudget == 11.0f),
        DOES("ADD_MONEY_SPENT_ON_PROPERTY 12", CStats::PropertyBudget == 12.0f),
        DOES("ADD_PROPERTY_AS_OWNED 3", CStats::PropertyOwned[3] && CStats::NumPropertyOwned == 1),
        DOES("SET_STATS_FLAG_INVERTED 0", CStats::abBonusCDs == 1),
        DOES("SET_STATS_FLAG_INVERTED 1", CStats::abBonusCDs == 0),

        // --- numbers
        DOES("SIN 30.0 $a\nCOS 60.0 $b", IsNear(Float('a'), 0.5f) && IsNear(Float('b'), 0.5f)),
        DOES("GET_DISTANCE_BETWEEN_COORDS_2D 0.0 0.0 3.0 4.0 $a\n"
             "GET_DISTANCE_BETWEEN_COORDS_3D 0.0 0.0 0.0 2.0 3.0 6.0 $b",
             Float('a') == 5.0f && Float('b') == 7.0f),
        DOES("CONVERT_METRES_TO_FEET_FLOAT 3.048 $a\nCONVERT_METRES_TO_FEET_INT 10 $b",
             IsNear(Float('a'), 10.0f) && Int('b') == 32),
        DOES("SET_GLOBAL_VAR_TO_INT_PARAM $a 12\nSET_LOCAL_VAR_TO_INT_PARAM @1 13\nSET_GLOBAL_VAR_TO_INT_PARAM $b @1",
             Int('a') == 12 && Int('b') == 13),

        // --- both variables are 5
        COMPARES("IS_INT_EQUAL_TO_GLOBAL_VAR $a 5", "IS_INT_EQUAL_TO_GLOBAL_VAR $a 6"),
        COMPARES("IS_INT_EQUAL_TO_LOCAL_VAR @1 5", "IS_INT_EQUAL_TO_LOCAL_VAR @1 6"),
        COMPARES("IS_INT_LESS_THAN_GLOBAL_VAR $a 4", "IS_INT_LESS_THAN_GLOBAL_VAR $a 5"),
        COMPARES("IS_INT_LESS_THAN_LOCAL_VAR @1 4", "IS_INT_LESS_THAN_LOCAL_VAR @1 5"),
        COMPARES("IS_GLOBAL_VAR_LESS_THAN_INT 6 $a", "IS_GLOBAL_VAR_LESS_THAN_INT 5 $a"),
        COMPARES("IS_LOCAL_VAR_LESS_THAN_INT 6 @1", "IS_LOCAL_VAR_LESS_THAN_INT 5 @1"),
        COMPARES("IS_GLOBAL_VAR_AT_LEAST_INT $a 5", "IS_GLOBAL_VAR_AT_LEAST_INT $a 6"),
        COMPARES("IS_LOCAL_VAR_AT_LEAST_INT @1 5", "IS_LOCAL_VAR_AT_LEAST_INT @1 6"),
        COMPARES("IS_INT_AT_LEAST_GLOBAL_VAR 5 $a", "IS_INT_AT_LEAST_GLOBAL_VAR 4 $a"),
        COMPARES("IS_INT_AT_LEAST_LOCAL_VAR 5 @1", "IS_INT_AT_LEAST_LOCAL_VAR 4 @1"),

        // --- the course of scripts
        DOES("ALWAYS_TRUE_1060\nGOTO_IF_FALSE end\nALWAYS_TRUE_1157\nGOTO_IF_FALSE end\nREAD_AND_IGNORE_INT 1\n"
             "READ_AND_IGNORE_INT_936 1\nSET_ALL_CARS_FLAG 1\nSET_GAME_FLAG_125 "
             "1\nNO_OP_937\nNOP_1046\nNOP_1117\nNO_OP_1301\nNOP_1453\nNOP_1454\nNOP_1455\n"
             "NOP_1456\nSET_GLOBAL_INT $a 1",
             Int('a') == 1),
        DOES("SCRIPT_NAME HERO", CTheScripts::pActiveScripts->m_abScriptName == CTextKey("hero")),
        DOES("SCRIPT_NAME HERO\nTERMINATE_ALL_SCRIPTS_NAMED HERO", !CTheScripts::pActiveScripts),
        DOES("SET_PLAYER_HAS_MET_VELMORA 1", CTheScripts::bPlayerHasMetVelmora),
        DOES("SET_RIOT_INTENSITY 9", CTheScripts::RiotIntensity == 9),
        DOES("FAIL_CURRENT_MISSION", CTheScripts::FailCurrentMission > 0),
        DOES("LOAD_AND_LAUNCH_MISSION 0", CTheScripts::MissionScriptBytes > 0),
        DOES("ACTIVATE_SAVE_MENU", FrontEndMenuManager.m_bSaveMenuRequested &&CStats::SafeHouseVisits == 1),
    },
    {
        ASKS("HAS_SAVE_GAME_FINISHED", FrontEndMenuManager.m_bSaveMenuRequested = false),
    });

TEST_F(CommandStage, BooksKeepWhatCommandsSay) {
    CStats::Init();
    Check(books);
    CStats::Init();
}
