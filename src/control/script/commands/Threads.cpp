// The course of a script: waits, jumps, subroutines, other threads, missions, and how answers are joined.
#include "control/script/Command.h"
#include "control/script/MissionCleanup.h"
#include "control/script/MissionRetry.h"
#include "core/game/Timer.h"
#include "core/menu/MenuState.h"
#include "core/player/PlayerInfo.h"
#include "core/player/Stats.h"
#include "peds/player/PlayerPed.h"
#include "save/GenericGameStorage.h"

#include <algorithm>

COMMAND(void, NOP) {}
COMMAND(void, EMPTY_COMMAND) {}
COMMAND(void, NO_OP_937) {}
COMMAND(void, NOP_1046) {}
COMMAND(void, NOP_1117) {}
COMMAND(void, NO_OP_1301) {}
COMMAND(void, NOP_1453) {}
COMMAND(void, NOP_1454) {}
COMMAND(void, NOP_1455) {}
COMMAND(void, NOP_1456) {}

COMMAND(void, READ_AND_IGNORE_INT, int) {}
COMMAND(void, READ_AND_IGNORE_INT_936, int) {}

struct AnyValue {
    static constexpr std::string_view KINDS = "v";
    explicit AnyValue(CRunningScript &script) { script.CollectParameter(); }
};
COMMAND(void, SKIP_SIX_PARAMETERS, AnyValue, AnyValue, AnyValue, AnyValue, AnyValue, AnyValue) {}

COMMAND(void, RESERVED_COMMAND_178, CRunningScript &script) { script.Report("0"); }
COMMAND(void, RESERVED_COMMAND_179, CRunningScript &script) { script.Report("0"); }
COMMAND(void, RESERVED_COMMAND_180, CRunningScript &script) { script.Report("0"); }
COMMAND(void, RESERVED_COMMAND_181, CRunningScript &script) { script.Report("0"); }
COMMAND(void, RESERVED_COMMAND_182, CRunningScript &script) { script.Report("0"); }
COMMAND(void, RESERVED_COMMAND_183, CRunningScript &script) { script.Report("0"); }
COMMAND(void, RESERVED_COMMAND_184, CRunningScript &script) { script.Report("0"); }
COMMAND(void, RESERVED_COMMAND_185, CRunningScript &script) { script.Report("0"); }

COMMAND(bool, ALWAYS_TRUE_1060) { return true; }
COMMAND(bool, ALWAYS_TRUE_1157) { return true; }

// ---------------------------------------------------------------- where it goes on

COMMAND(eScriptResult, WAIT, CRunningScript &script, int ms) {
    script.m_nWakeTime = Now() + static_cast<uint32_t>(ms);
    script.m_bSkipWakeTime = false;
    return SCRIPT_YIELD;
}

COMMAND(void, GOTO, CRunningScript &script, JumpTarget target) { script.m_nIp = target.Find(); }

COMMAND(void, GOTO_IF_FALSE, CRunningScript &script, JumpTarget target) {
    if(!script.m_bCondResult)
        script.m_nIp = target.Find();
}

COMMAND(eScriptResult, GOSUB, CRunningScript &script, JumpTarget target) {
    if(script.m_nStackPointer >= MAX_STACK_DEPTH) {
        script.Report("m_nStackPointer < MAX_STACK_DEPTH");
        return script.Terminate();
    }
    script.m_anStack[script.m_nStackPointer++] = script.m_nIp;
    script.m_nIp = target.Find();
    return SCRIPT_CONTINUE;
}

COMMAND(eScriptResult, RETURN, CRunningScript &script) {
    if(script.m_nStackPointer == 0) {
        script.Report("m_nStackPointer > 0");
        return script.Terminate();
    }
    script.m_nIp = script.m_anStack[--script.m_nStackPointer];
    return SCRIPT_CONTINUE;
}

// How many more answers the next ones are joined with, and how: 1 to 8 with "and", 21 to 28 with "or".
COMMAND(void, ANDOR, CRunningScript &script, int state) {
    const bool isAnd = state >= 1 && state <= 8, isOr = state >= 21 && state <= 28;
    script.m_nAndOrState = static_cast<uint16_t>(isAnd || isOr ? state + 1 : state);
    if(state == 0 || isAnd || isOr)
        script.m_bCondResult = isAnd;
    else
        script.Report("0 && \"COMMAND_ANDOR: invalid ANDOR state\"");
}

// ---------------------------------------------------------------- threads

struct StartValues {
    static constexpr std::string_view KINDS = "*";
    explicit StartValues(CRunningScript &script) : count(script.CollectList(values, std::size(values))) {}

    tScriptParam values[NUM_LOCAL_VARS + NUM_SCRIPT_TIMERS];
    int count;
};

COMMAND(void, START_NEW_SCRIPT, CRunningScript &script, JumpTarget start, StartValues locals) {
    if(start.value < 0)
        return script.Report("ScriptParams[0] >= 0");
    if(CRunningScript *started = CTheScripts::StartNewScript(start.Find()))
        std::copy_n(locals.values, locals.count, started->m_anLocalVariables);
}

COMMAND(eScriptResult, TERMINATE_THIS_SCRIPT, CRunningScript &script) { return script.Terminate(); }

COMMAND(eScriptResult, TERMINATE_ALL_SCRIPTS_NAMED, CRunningScript &script, CTextKey name) {
    name.ToLower();
    eScriptResult result = SCRIPT_CONTINUE;
    CRunningScript *next;
    for(CRunningScript *other = CTheScripts::pActiveScripts; other; other = next) {
        next = other->m_pNext;
        if(!(other->m_abScriptName == name))
            continue;
        other->Terminate();
        if(other == &script)
            result = SCRIPT_YIELD;
    }
    return result;
}

COMMAND(void, SCRIPT_NAME, CRunningScript &script, CTextKey name) {
    name.ToLower();
    script.m_abScriptName = name;
}

// The areas that conditions test are drawn.
COMMAND(void, DEBUG_ON) { CTheScripts::DbgFlag = true; }
COMMAND(void, DEBUG_OFF) { CTheScripts::DbgFlag = false; }

// ---------------------------------------------------------------- missions

COMMAND(void, DECLARE_MISSION_FLAG, GlobalOffset flag) { CTheScripts::OnAMissionFlag = flag; }

COMMAND(void, LAUNCH_MISSION, JumpTarget start) {
    if(CRunningScript *mission = CTheScripts::StartNewScript(start.Find()))
        mission->m_bIsMissionScript = true;
}

// The game is saved before a mission of the story; then the command runs a second time and starts it.
COMMAND(void, LOAD_AND_LAUNCH_MISSION, CRunningScript &script, int mission) {
    if(CTheScripts::NumberOfExclusiveMissionScripts > 0 && mission < 65534)
        return;
    if(CTheScripts::bAlreadyRunningAMissionScript) { // who fails the next one tries both again
        CTheScripts::LoadMission(mission);
        return;
    }
    missionRetryScriptIndex = mission;
    if(!UsingMobileScript && IsSavedBeforeMission(mission)) {
        AlreadySavedGame = !AlreadySavedGame;
        if(AlreadySavedGame) {
            script.m_nIp = CTheScripts::CommandStart;
            SaveGameForPause(SAVEKIND_BEFORE_MISSION);
            return;
        }
    }
    CTheScripts::LoadMission(mission);
}

// The player goes to bed: he is asked where to save.
COMMAND(void, ACTIVATE_SAVE_MENU) {
    CStats::SafeHouseVisits++;
    MenuState.m_bSaveMenuRequested = true;
    if(CPlayerPed *player = FindPlayerPed())
        player->m_vecMoveSpeed = player->m_vecTurnSpeed = ZERO_VECTOR;
}
COMMAND(bool, HAS_SAVE_GAME_FINISHED) { return !MenuState.m_bSaveMenuRequested && !MenuState.m_bSaveMenuOnly; }

COMMAND(void, FAIL_CURRENT_MISSION) {
    CTheScripts::FailCurrentMission = 2;
    MissionSkipLevel = 0;
}

COMMAND(void, PROCESS_MISSION_CLEANUP, CRunningScript &script) {
    if(script.m_bIsMissionScript)
        CTheScripts::MissionCleanUp.Process();
}

// Whether the player's death or arrest sends the mission to its end, and whether it has.
COMMAND(void, SET_DEATHARREST_STATE, CRunningScript &script, int state) { script.m_bDeatharrestEnabled = state == 1; }
COMMAND(bool, HAS_DEATHARREST_BEEN_EXECUTED, CRunningScript &script) { return script.m_bDeatharrestExecuted; }

COMMAND(void, SET_PLAYER_HAS_MET_VELMORA, bool hasMet) { CTheScripts::bPlayerHasMetVelmora = hasMet; }
COMMAND(void, SET_RIOT_INTENSITY, int intensity) { CTheScripts::RiotIntensity = static_cast<uint8_t>(intensity); }
