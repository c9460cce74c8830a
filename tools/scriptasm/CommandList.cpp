#include "ScriptText.h"

#include "control/script/ScriptCommands.h"

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <string_view>

static const char *Describe(char kind) {
    switch(kind) {
    case 'i': return " int";
    case 'f': return " float";
    case 'm': return " model";
    case 'j': return " label";
    case 'v': return " any";
    case 'G': return " $global";
    case 'L': return " @local";
    case 'k': return " key";
    case '*': return " values...";
    case 'h': return " handle";
    case '>': return " ->";
    case '?': return " -> yes or no";
    default: return " ?";
    }
}

// What those do whose names don't say it. He is the first operand.
static const struct {
    std::string_view name, meaning;
} meanings[] = {
    { "SET_CHAR_OBJ_NO_OBJ", "he does as he likes" },
    { "SET_CHAR_OBJ_1", "he waits where he stands" },
    { "SET_CHAR_OBJ_4_AT_POINT", "he guards a place" },
    { "SET_CHAR_OBJ_8_WITH_CHAR", "he attacks somebody on foot, until one of them is dead" },
    { "SET_CHAR_OBJ_8_WITH_PLAYER", "he attacks the player on foot, until one of them is dead" },
    { "SET_CHAR_OBJ_9_WITH_CHAR", "he attacks somebody, by car if need be" },
    { "SET_CHAR_OBJ_9_WITH_PLAYER", "he attacks the player, by car if need be" },
    { "SET_CHAR_OBJ_10", "he flees until he feels safe" },
    { "SET_CHAR_OBJ_10_WITH_PLAYER", "he flees from the player until he feels safe" },
    { "SET_CHAR_OBJ_11_WITH_CHAR", "he flees from somebody for ever" },
    { "SET_CHAR_OBJ_11_WITH_PLAYER", "he flees from the player for ever" },
    { "SET_CHAR_OBJ_12_WITH_CHAR", "he goes to somebody" },
    { "SET_CHAR_OBJ_12_WITH_PLAYER", "he goes to the player" },
    { "SET_CHAR_OBJ_FLEE_ON_FOOT_TILL_SAFE", "he takes a taxi" },
    { "SET_CHAR_OBJ_16_WITH_CAR", "he gets out of this vehicle" },
    { "SET_CHAR_OBJ_17_WITH_CAR", "he gets in as a passenger" },
    { "SET_CHAR_OBJ_18_WITH_CAR", "he gets in to drive, and throws others out" },
    { "SET_CHAR_OBJ_21_WITH_OBJECT", "he destroys an object" },
    { "SET_CHAR_OBJ_22_WITH_CAR", "he destroys a vehicle" },
    { "SET_CHAR_OBJ_24_AT_POINT", "he walks to a place" },
    { "SET_CHAR_OBJ_25_AT_POINT", "he runs to a place" },
    { "SET_CHAR_OBJ_29_WITH_CHAR", "he follows somebody and fights beside him" },
    { "SET_CHAR_OBJ_29_WITH_PLAYER", "he follows the player and fights beside him" },
    { "SET_CHAR_OBJ_30_WITH_ROUTE", "he walks along a route of ADD_ROUTE_POINT" },
    { "IS_CHAR_FLAG_31_SET", "has he done what he was last told?" },
    { "IS_CHAR_IN_STATE_12", "is he stuck?" },
    { "SET_CHAR_PED_FLAG_26", "he bleeds" },
    { "SET_CHAR_PED_FLAG_32", "he fights from where he stands" },
    { "SET_CHAR_PED_FLAG_42", "nobody drags him out of a car" },
    { "SET_CHAR_SEEK_FLAG", "he runs to where he is sent" },
    { "SET_CHAR_NODE_SEEK_FLAG", "he keeps to pavements on his way" },
    { "SET_CHAR_SCRIPT_FLAG_17", "he drowns in water" },
    { "SET_CHAR_SCRIPT_FLAG_20", "he minds when the player threatens him; by the last operand" },
    { "SET_CHAR_SCRIPT_FLAG_24", "he fights for whom he follows" },
    { "SET_CHAR_SCRIPT_FLAG_W0", "nobody can take aim at him by key" },
    { "SET_CHAR_SCRIPT_FLAG_W1", "he ducks when he is threatened" },
    { "SET_CHAR_DAMAGE_RULE_FLAG", "shots can take off his limbs" },
    { "SET_CHAR_SCRIPT_FLAG_23", "does nothing" },
    { "SET_CHAR_SCRIPT_FLAG_26", "does nothing" },
    { "SET_CHAR_SCRIPT_FLAG_31", "does nothing" },
    { "SET_PLAYER_PED_SCRIPT_FLAG_25", "does nothing" },
    { "DONT_REMOVE_CHAR", "he stays as he is when the mission ends" },
    { "DONT_REMOVE_CAR", "it stays as it is when the mission ends" },
    { "DONT_REMOVE_OBJECT", "it stays when the mission ends" },
    { "SET_CAR_ENGINE_FLAG_16", "it takes less damage" },
    { "SET_CAR_SCRIPT_FLAG_1", "its tyres can burst" },
    { "SET_CAR_SCRIPT_FLAG_30", "the player cannot get out" },
    { "SET_CAR_SCRIPT_FLAG_B", "a tank: cars burst below it" },
    { "SET_CAR_FLAG_PAIR", "nothing moves it" },
    { "SET_AUTOMOBILE_SPECIAL_FLAG", "it does not burn on its roof" },
    { "ADD_SPRITE_BLIP_FOR_COORD_KIND4", "a sign on the radar" },
    { "ADD_SPRITE_BLIP_FOR_COORD_KIND5", "a sign on the radar for who has work" },
    { "ADD_SHORT_RANGE_SPRITE_BLIP", "a sign on the radar for who is near" },
    { "CREATE_COLLECTABLE1", "a hidden package" },
    { "SET_PLAYER_INFO_FLOAT", "so many packages are hidden" },
    { "GET_PLAYER_INFO_FLOAT", "so many packages are found" },
    { "CREATE_PROTECTION_PICKUP", "a till that fills: the most, and the money of a day" },
    { "LAUNCH_MISSION", "a side job of the main part: ended by death, never saved before" },
    { "LOAD_AND_LAUNCH_MISSION", "a mission, once the one that runs has ended" },
    { "PROCESS_MISSION_CLEANUP", "whoever and whatever the mission made belongs to the town" },
    { "LOCATE_PLAYER_ANY_MEANS_2D", "half the width and depth of the area; 1: it is shown" },
    { "DISPLAY_ONSCREEN_TIMER", "ms, which it counts: down to 0 with 1, up with 0" },
};

std::string ListScriptCommands() {
    std::string list;
    for(const ScriptCommand &command : scriptCommands) {
        char start[80];
        snprintf(start, sizeof(start), "%4u %s", command.number, command.name);
        list += start;
        for(const char *kind = command.operands; *kind; kind++)
            list += Describe(*kind);
        if(const auto found = std::ranges::find(meanings, command.name, [](const auto &m) { return m.name; });
           found != std::end(meanings))
            list.append("    // ").append(found->meaning);
        list += "\n";
    }
    return list;
}
