#pragma once

#include <array>
#include <cstdint>
#include <string_view>

// The commands and the numbers of the mission scripts, for the machine that runs them and for the assembler.

struct ScriptCommand {
    uint16_t number;
    const char *name;
    const char *operands; // one letter each, see ScriptCommands.inc
};

inline constexpr ScriptCommand scriptCommands[] = {
#define ROW(number, name, operands) { number, #name, operands },
#include "control/script/ScriptCommands.inc"
#undef ROW
};

const int NUM_SCRIPT_COMMANDS = 1500; // the numbers end there; many are unused

// Row of each number, -1 where there is no command.
inline constexpr auto scriptCommandRows = [] {
    std::array<int16_t, NUM_SCRIPT_COMMANDS> rows{};
    for(int16_t &row : rows)
        row = -1;
    for(size_t i = 0; i < std::size(scriptCommands); i++)
        rows[scriptCommands[i].number] = static_cast<int16_t>(i);
    return rows;
}();

inline const ScriptCommand *FindScriptCommand(int number) {
    const bool exists = number >= 0 && number < NUM_SCRIPT_COMMANDS && scriptCommandRows[number] >= 0;
    return exists ? &scriptCommands[scriptCommandRows[number]] : nullptr;
}

inline const ScriptCommand *FindScriptCommand(std::string_view name) {
    for(const ScriptCommand &command : scriptCommands)
        if(name == command.name)
            return &command;
    return nullptr;
}

// How operands lie in an instruction: a type byte, then the value. Numbers are stored lowest byte first.
enum ScriptArgument : uint8_t {
    ARGUMENT_END,
    ARGUMENT_INT32,
    ARGUMENT_GLOBALVAR, // 16-bit offset into script space
    ARGUMENT_LOCALVAR,  // 16-bit index
    ARGUMENT_INT8,
    ARGUMENT_INT16,
    ARGUMENT_FLOAT
};

// The first globals of a story that goes on when its script has changed. Those right behind them hold how far the
// player has come: they keep their places from version to version, and new ones come last.
struct StoryGlobals {
    char mark[4]; // STORY_MARK
    char name[8]; // of the story
    uint32_t numKept;
    uint32_t isTakenUp; // 1: the script starts anew in a saved game, and finds what another version has kept
    uint32_t codeSum;   // tells versions of the same size apart
};
inline constexpr std::string_view STORY_MARK = "KEPT";

const uint16_t SCRIPT_NOT = 0x8000;  // in the command's number: the opposite of the answer counts
const int SCRIPT_KEY_LENGTH = 8;     // of a text key
const int SCRIPT_NAME_LENGTH = 24;   // of an object's name
const int SIZE_MAIN_SCRIPT = 225512; // the most that the main part of a script file may have
const int SIZE_MISSION_SCRIPT = 35000;
const int NUM_USED_OBJECTS = 220;
const int NUM_MISSION_SCRIPTS = 120;
const int NUM_LOCAL_VARS = 16; // two timers follow them
const int NUM_SCRIPT_TIMERS = 2;
