// Commands 0 to 199: the core of the language.
#include "control/script/Script.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/game/Clock.h"
#include "core/game/Timer.h"
#include "core/math/Numbers.h"
#include "core/math/Random.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

// The variable family: the same few operations for each mixture of global and local variables and constants. Operands
// are taken in the order of the instruction.
#define VARIABLE(kind) *GetPointerToScriptVariable(&m_nIp, VAR_##kind)

// The variable is decoded before the number because it comes first in the instruction, and both
// calls move m_nIp. The expression sees the old value as a and the number as b, and the field
// picks the integer or float view of the slot. With a variable of 5 and a number of 3, case 8
// stores 8. The return inside the block is why the cases that use it need no break.
#define VAR_WITH_NUMBER(kind, field, expression)                                                                       \
    {                                                                                                                  \
        tScriptParam &var = VARIABLE(kind);                                                                            \
        CollectParameters(&m_nIp, 1);                                                                                  \
        const auto a = var.field, b = ScriptParams[0].field;                                                           \
        var.field = expression;                                                                                        \
        return SCRIPT_CONTINUE;                                                                                        \
    }
// The first operand is both target and left value. The two initialisers of one declaration run
// from left to right, so m_nIp passes over operand A before B; folded into a single a + b, the
// order of the two decodes would be open. Both values are copied before the write, so adding a
// variable holding 7 to itself gives 14.
#define VAR_WITH_VAR(kindA, kindB, field, expression)                                                                  \
    {                                                                                                                  \
        tScriptParam &var = VARIABLE(kindA);                                                                           \
        const auto a = var.field, b = (VARIABLE(kindB)).field;                                                         \
        var.field = expression;                                                                                        \
        return SCRIPT_CONTINUE;                                                                                        \
    }
// The left value gets a statement of its own so that m_nIp has passed the variable before
// CollectParameters reads the number behind it. The variable stays as it is; the outcome goes to
// UpdateCompareFlag.
#define COMPARE_VAR_NUMBER(kind, field, op)                                                                            \
    {                                                                                                                  \
        const auto a = (VARIABLE(kind)).field;                                                                         \
        CollectParameters(&m_nIp, 1);                                                                                  \
        UpdateCompareFlag(a op ScriptParams[0].field);                                                                 \
        return SCRIPT_CONTINUE;                                                                                        \
    }
// With the number on the left, this form gives the scripts their "less than": a number of 10
// against a variable of 4 asks 10 > 4, that is, whether the variable is below 10. The number lies
// first in the instruction, hence the swapped order of reading.
#define COMPARE_NUMBER_VAR(kind, field, op)                                                                            \
    {                                                                                                                  \
        CollectParameters(&m_nIp, 1);                                                                                  \
        const auto a = ScriptParams[0].field;                                                                          \
        UpdateCompareFlag(a op(VARIABLE(kind)).field);                                                                 \
        return SCRIPT_CONTINUE;                                                                                        \
    }
// Copying a first fixes the order of the two decodes. Mixed kinds need two commands for > and >=,
// global first and local first, but equality reads the same both ways, so global with local is
// enough there.
#define COMPARE_VAR_VAR(kindA, kindB, field, op)                                                                       \
    {                                                                                                                  \
        const auto a = (VARIABLE(kindA)).field;                                                                        \
        UpdateCompareFlag(a op(VARIABLE(kindB)).field);                                                                \
        return SCRIPT_CONTINUE;                                                                                        \
    }

// Runs one command whose operands begin at m_nIp. A case has to read exactly the operands of its
// command, even when it has no use for them, or the next command number would be taken from the
// middle of this instruction. The result tells the caller whether to go on with the script; WAIT
// is the case here that yields.
eScriptResult CRunningScript::ProcessCommands0To99(int32_t command) {
    switch(command) {
    case 0: return SCRIPT_CONTINUE;
    case 1: // WAIT
        CollectParameters(&m_nIp, 1);
        // The wake time is a point on the game timer, not a duration: at 10000 ms a WAIT of 250
        // gives 10250. A WAIT of 0 still yields.
        m_nWakeTime = CTimer::m_snTimeInMilliseconds + ScriptParams[0].u;
        // Cleared at each WAIT, so that a value set earlier does not carry over into the new wait.
        m_bSkipWakeTime = false;
        return SCRIPT_YIELD;
    case 2: // GOTO
        CollectParameters(&m_nIp, 1);
        // m_nIp already stands behind the operand, and that position is dropped here; GOSUB is the
        // jump that keeps it.
        m_nIp = FindTarget(ScriptParams[0].i);
        return SCRIPT_CONTINUE;
    case 3: // SHAKE_CAMERA
        CollectParameters(&m_nIp, 1);
        // The script gives the strength in thousandths, so 350 becomes 0.35.
        CamShakeNoPos(&TheCamera, static_cast<float>(ScriptParams[0].i) / 1000.0f);
        return SCRIPT_CONTINUE;

    // Integer and float constants share a body because a plain set needs no arithmetic. The cast
    // to void marks a as deliberately unused, and the outer parentheses keep the comma from
    // splitting the macro's arguments.
    case 4:
    case 5: VAR_WITH_NUMBER(GLOBAL, i, ((void)a, b))
    case 6:
    case 7: VAR_WITH_NUMBER(LOCAL, i, ((void)a, b))
    case 8: VAR_WITH_NUMBER(GLOBAL, i, scriptAdd(a, b))
    case 9: VAR_WITH_NUMBER(GLOBAL, f, a + b)
    case 10: VAR_WITH_NUMBER(LOCAL, i, scriptAdd(a, b))
    case 11: VAR_WITH_NUMBER(LOCAL, f, a + b)
    case 12: VAR_WITH_NUMBER(GLOBAL, i, scriptSub(a, b))
    case 13: VAR_WITH_NUMBER(GLOBAL, f, a - b)
    case 14: VAR_WITH_NUMBER(LOCAL, i, scriptSub(a, b))
    case 15: VAR_WITH_NUMBER(LOCAL, f, a - b)
    case 16: VAR_WITH_NUMBER(GLOBAL, i, scriptMul(a, b))
    case 17: VAR_WITH_NUMBER(GLOBAL, f, a * b)
    case 18: VAR_WITH_NUMBER(LOCAL, i, scriptMul(a, b))
    case 19: VAR_WITH_NUMBER(LOCAL, f, a * b)
    case 20: VAR_WITH_NUMBER(GLOBAL, i, scriptDiv(a, b))
    case 21: VAR_WITH_NUMBER(GLOBAL, f, a / b)
    case 22: VAR_WITH_NUMBER(LOCAL, i, scriptDiv(a, b))
    case 23: VAR_WITH_NUMBER(LOCAL, f, a / b)

    case 24: COMPARE_VAR_NUMBER(GLOBAL, i, >)
    case 25: COMPARE_VAR_NUMBER(LOCAL, i, >)
    case 26: COMPARE_NUMBER_VAR(GLOBAL, i, >)
    case 27: COMPARE_NUMBER_VAR(LOCAL, i, >)
    case 28: COMPARE_VAR_VAR(GLOBAL, GLOBAL, i, >)
    case 29: COMPARE_VAR_VAR(LOCAL, LOCAL, i, >)
    case 30: COMPARE_VAR_VAR(GLOBAL, LOCAL, i, >)
    case 31: COMPARE_VAR_VAR(LOCAL, GLOBAL, i, >)
    case 32: COMPARE_VAR_NUMBER(GLOBAL, f, >)
    case 33: COMPARE_VAR_NUMBER(LOCAL, f, >)
    case 34: COMPARE_NUMBER_VAR(GLOBAL, f, >)
    case 35: COMPARE_NUMBER_VAR(LOCAL, f, >)
    case 36: COMPARE_VAR_VAR(GLOBAL, GLOBAL, f, >)
    case 37: COMPARE_VAR_VAR(LOCAL, LOCAL, f, >)
    case 38: COMPARE_VAR_VAR(GLOBAL, LOCAL, f, >)
    case 39: COMPARE_VAR_VAR(LOCAL, GLOBAL, f, >)
    case 40: COMPARE_VAR_NUMBER(GLOBAL, i, >=)
    case 41: COMPARE_VAR_NUMBER(LOCAL, i, >=)
    case 42: COMPARE_NUMBER_VAR(GLOBAL, i, >=)
    case 43: COMPARE_NUMBER_VAR(LOCAL, i, >=)
    case 44: COMPARE_VAR_VAR(GLOBAL, GLOBAL, i, >=)
    case 45: COMPARE_VAR_VAR(LOCAL, LOCAL, i, >=)
    case 46: COMPARE_VAR_VAR(GLOBAL, LOCAL, i, >=)
    case 47: COMPARE_VAR_VAR(LOCAL, GLOBAL, i, >=)
    case 48: COMPARE_VAR_NUMBER(GLOBAL, f, >=)
    case 49: COMPARE_VAR_NUMBER(LOCAL, f, >=)
    case 50: COMPARE_NUMBER_VAR(GLOBAL, f, >=)
    case 51: COMPARE_NUMBER_VAR(LOCAL, f, >=)
    case 52: COMPARE_VAR_VAR(GLOBAL, GLOBAL, f, >=)
    case 53: COMPARE_VAR_VAR(LOCAL, LOCAL, f, >=)
    case 54: COMPARE_VAR_VAR(GLOBAL, LOCAL, f, >=)
    case 55: COMPARE_VAR_VAR(LOCAL, GLOBAL, f, >=)
    case 56: COMPARE_VAR_NUMBER(GLOBAL, i, ==)
    case 57: COMPARE_VAR_NUMBER(LOCAL, i, ==)
    case 58: COMPARE_VAR_VAR(GLOBAL, GLOBAL, i, ==)
    case 59: COMPARE_VAR_VAR(LOCAL, LOCAL, i, ==)
    case 60: COMPARE_VAR_VAR(GLOBAL, LOCAL, i, ==)
    case 66: COMPARE_VAR_NUMBER(GLOBAL, f, ==)
    case 67: COMPARE_VAR_NUMBER(LOCAL, f, ==)
    case 68: COMPARE_VAR_VAR(GLOBAL, GLOBAL, f, ==)
    case 69: COMPARE_VAR_VAR(LOCAL, LOCAL, f, ==)
    case 70: COMPARE_VAR_VAR(GLOBAL, LOCAL, f, ==)

    case 77: // GOTO_IF_FALSE
        // The target is read before the condition is tested. If it were read only for the jump, a
        // true condition would leave m_nIp on the operand instead of on the next command.
        CollectParameters(&m_nIp, 1);
        if(!m_bCondResult)
            m_nIp = FindTarget(ScriptParams[0].i);
        return SCRIPT_CONTINUE;
    case 78: return Terminate(); // TERMINATE_THIS_SCRIPT
    case 79: {                   // START_NEW_SCRIPT
        CollectParameters(&m_nIp, 1);
        const int32_t start = ScriptParams[0].i;
        // The list is collected even when the start is negative and there is no new script, since
        // its operands still lie ahead of m_nIp. The new script is started before CollectList
        // runs, as its pointer is an argument of that call.
        CollectList(&m_nIp,
                    KX7_CHECK(start >= 0) ? CTheScripts::StartNewScript(static_cast<uint32_t>(start)) : nullptr);
        return SCRIPT_CONTINUE;
    }
    case 80: // GOSUB
        CollectParameters(&m_nIp, 1);
        // A full stack ends the script before anything is written past the last slot.
        if(!KX7_CHECK(m_nStackPointer < MAX_STACK_DEPTH))
            return Terminate();
        // Saved after the operand has been read and before the jump, so RETURN goes on with the
        // command behind the GOSUB. m_nStackPointer is the next free slot: the first call fills
        // slot 0 and leaves the pointer at 1.
        m_anStack[m_nStackPointer++] = m_nIp;
        m_nIp = FindTarget(ScriptParams[0].i);
        return SCRIPT_CONTINUE;
    case 81: // RETURN
        // A RETURN without a matching GOSUB has no position to go back to and ends the script.
        if(!KX7_CHECK(m_nStackPointer > 0))
            return Terminate();
        m_nIp = m_anStack[--m_nStackPointer];
        return SCRIPT_CONTINUE;
    // The six operands are read and dropped; the command does nothing but move m_nIp past them.
    case 82: CollectParameters(&m_nIp, 6); return SCRIPT_CONTINUE;

    case 84: { // GET_PLAYER_COORDINATES
        CollectParameters(&m_nIp, 1);
        // A negative index from ArgIndex falls back to player 0, so there is a position to answer
        // with. The area commands below treat it as having no ped instead.
        const int player = ArgIndex(ScriptParams[0].i, NUM_PLAYERS, "index < NUMPLAYERS");
        return Answer(CWorld::Players[std::max(player, 0)].GetPos());
    }
    case 86:   // IS_PLAYER_IN_AREA_2D
    case 87: { // IS_PLAYER_IN_AREA_3D
        CollectParameters(&m_nIp, 1);
        const int player = ArgIndex(ScriptParams[0].i, NUM_PLAYERS, "index < NUMPLAYERS");
        // Without a ped the call below is still made, because the corners and the highlight flag
        // have yet to be read.
        const CPlayerPed *ped = player >= 0 ? CWorld::Players[player].m_pPed : nullptr;
        const CEntity *entity = ped;
        // A player in a vehicle is tested by the vehicle, which takes both the flag and a pointer
        // that is set.
        if(ped && ped->m_bInVehicle && ped->m_pMyVehicle)
            entity = ped->m_pMyVehicle;
        return IsEntityInArea(entity, command == 87);
    }

    case 88: VAR_WITH_VAR(GLOBAL, GLOBAL, i, scriptAdd(a, b))
    case 89: VAR_WITH_VAR(GLOBAL, GLOBAL, f, a + b)
    case 90: VAR_WITH_VAR(LOCAL, LOCAL, i, scriptAdd(a, b))
    case 91: VAR_WITH_VAR(LOCAL, LOCAL, f, a + b)
    case 92: VAR_WITH_VAR(LOCAL, GLOBAL, i, scriptAdd(a, b))
    case 93: VAR_WITH_VAR(LOCAL, GLOBAL, f, a + b)
    case 94: VAR_WITH_VAR(GLOBAL, LOCAL, i, scriptAdd(a, b))
    case 95: VAR_WITH_VAR(GLOBAL, LOCAL, f, a + b)
    case 96: VAR_WITH_VAR(GLOBAL, GLOBAL, i, scriptSub(a, b))
    case 97: VAR_WITH_VAR(GLOBAL, GLOBAL, f, a - b)
    case 98: VAR_WITH_VAR(LOCAL, LOCAL, i, scriptSub(a, b))
    case 99: VAR_WITH_VAR(LOCAL, LOCAL, f, a - b)
    default: return ReportUnknownCommand(command);
    }
}

// Shared by the flat and the box test. The entity may be null: the answer is then "not inside",
// but the operands are read and the area is marked and drawn all the same.
eScriptResult CRunningScript::IsEntityInArea(const CEntity *entity, bool is3D) {
    // Two corners of two or three coordinates, then the highlight flag: 2 * 2 + 1 = 5 or 2 * 3 + 1
    // = 7.
    CollectParameters(&m_nIp, is3D ? 7 : 5);
    const tScriptParam *corners = ScriptParams;
    // Coordinates per corner, which is also where the second corner starts. The flag follows both
    // corners, at index 4 for the flat test and 6 for the box.
    const int n = is3D ? 3 : 2;
    const float x1 = corners[0].f, y1 = corners[1].f, x2 = corners[n].f, y2 = corners[n + 1].f;
    const float z1 = is3D ? corners[2].f : 0.0f, z2 = is3D ? corners[5].f : 0.0f;
    const bool isHighlighted = corners[n * 2].i != 0;
    const bool isInside =
        entity && (is3D ? entity->IsWithinArea(x1, y1, z1, x2, y2, z2) : entity->IsWithinArea(x1, y1, x2, y2));
    // A box is marked at half its height, so z from 10 to 14 gives 12. A flat area has no height
    // of its own and passes MAP_Z_LOW_LIMIT.
    if(isHighlighted)
        CTheScripts::HighlightImportantArea(GetCommandId(), x1, y1, x2, y2, is3D ? (z1 + z2) * 0.5f : MAP_Z_LOW_LIMIT);
    if(CTheScripts::DbgFlag && is3D)
        CTheScripts::DrawDebugCube(x1, y1, z1, x2, y2, z2);
    else if(CTheScripts::DbgFlag)
        CTheScripts::DrawDebugSquare(x1, y1, x2, y2);
    return Answer(isInside);
}

// Works like ProcessCommands0To99 and keeps the same rule that a command reads its own operands in
// full. Numbers without a case end in ReportUnknownCommand.
eScriptResult CRunningScript::ProcessCommands100To199(int32_t command) {
    // Used by the rates, 120 to 131. With a step of 1.5, a rate of 2 takes a variable from 10 to
    // 13, or down to 7 in the commands that pass -step.
    const float step = CTimer::ms_fTimeStep;
    switch(command) {
    // No operand has been read yet, so ProcessTextCommand finds m_nIp at the first one.
    case 186:
    case 187:
    case 188:
    case 190: return ProcessTextCommand(command);
    case 100: VAR_WITH_VAR(LOCAL, GLOBAL, i, scriptSub(a, b))
    case 101: VAR_WITH_VAR(LOCAL, GLOBAL, f, a - b)
    case 102: VAR_WITH_VAR(GLOBAL, LOCAL, i, scriptSub(a, b))
    case 103: VAR_WITH_VAR(GLOBAL, LOCAL, f, a - b)
    case 104: VAR_WITH_VAR(GLOBAL, GLOBAL, i, scriptMul(a, b))
    case 105: VAR_WITH_VAR(GLOBAL, GLOBAL, f, a * b)
    case 106: VAR_WITH_VAR(LOCAL, LOCAL, i, scriptMul(a, b))
    case 107: VAR_WITH_VAR(LOCAL, LOCAL, f, a * b)
    case 108: VAR_WITH_VAR(GLOBAL, LOCAL, i, scriptMul(a, b))
    case 109: VAR_WITH_VAR(GLOBAL, LOCAL, f, a * b)
    case 110: VAR_WITH_VAR(LOCAL, GLOBAL, i, scriptMul(a, b))
    case 111: VAR_WITH_VAR(LOCAL, GLOBAL, f, a * b)
    case 112: VAR_WITH_VAR(GLOBAL, GLOBAL, i, scriptDiv(a, b))
    case 113: VAR_WITH_VAR(GLOBAL, GLOBAL, f, a / b)
    case 114: VAR_WITH_VAR(LOCAL, LOCAL, i, scriptDiv(a, b))
    case 115: VAR_WITH_VAR(LOCAL, LOCAL, f, a / b)
    case 116: VAR_WITH_VAR(GLOBAL, LOCAL, i, scriptDiv(a, b))
    case 117: VAR_WITH_VAR(GLOBAL, LOCAL, f, a / b)
    case 118: VAR_WITH_VAR(LOCAL, GLOBAL, i, scriptDiv(a, b))
    case 119: VAR_WITH_VAR(LOCAL, GLOBAL, f, a / b)

    // Rates: so much in a time step of 20 ms.
    case 120: VAR_WITH_NUMBER(GLOBAL, f, std::fma(step, b, a))
    case 121: VAR_WITH_NUMBER(LOCAL, f, std::fma(step, b, a))
    case 122: VAR_WITH_VAR(GLOBAL, GLOBAL, f, std::fma(step, b, a))
    case 123: VAR_WITH_VAR(LOCAL, LOCAL, f, std::fma(step, b, a))
    case 124: VAR_WITH_VAR(LOCAL, GLOBAL, f, std::fma(step, b, a))
    case 125: VAR_WITH_VAR(GLOBAL, LOCAL, f, std::fma(step, b, a))
    case 126: VAR_WITH_NUMBER(GLOBAL, f, std::fma(-step, b, a))
    case 127: VAR_WITH_NUMBER(LOCAL, f, std::fma(-step, b, a))
    case 128: VAR_WITH_VAR(GLOBAL, GLOBAL, f, std::fma(-step, b, a))
    case 129: VAR_WITH_VAR(LOCAL, LOCAL, f, std::fma(-step, b, a))
    case 130: VAR_WITH_VAR(LOCAL, GLOBAL, f, std::fma(-step, b, a))
    case 131: VAR_WITH_VAR(GLOBAL, LOCAL, f, std::fma(-step, b, a))

    // Copies move the bits, whatever they mean.
    case 132:
    case 134: VAR_WITH_VAR(GLOBAL, GLOBAL, i, ((void)a, b))
    case 133:
    case 135: VAR_WITH_VAR(LOCAL, LOCAL, i, ((void)a, b))
    case 136:
    // The first kind is the target: 136 and 138 copy a local into a global, 137 and 139 a global
    // into a local.
    case 138: VAR_WITH_VAR(GLOBAL, LOCAL, i, ((void)a, b))
    case 137:
    case 139: VAR_WITH_VAR(LOCAL, GLOBAL, i, ((void)a, b))

    case 140: return ConvertToInt(VAR_GLOBAL, VAR_GLOBAL);
    case 141: return ConvertToFloat(VAR_GLOBAL, VAR_GLOBAL);
    case 142: return ConvertToInt(VAR_LOCAL, VAR_GLOBAL);
    case 143: return ConvertToFloat(VAR_LOCAL, VAR_GLOBAL);
    case 144: return ConvertToInt(VAR_GLOBAL, VAR_LOCAL);
    case 145: return ConvertToFloat(VAR_GLOBAL, VAR_LOCAL);
    case 146: return ConvertToInt(VAR_LOCAL, VAR_LOCAL);
    case 147: return ConvertToFloat(VAR_LOCAL, VAR_LOCAL);

    case 148:
    case 149: {
        tScriptParam &var = *GetPointerToScriptVariable(&m_nIp, command == 148 ? VAR_GLOBAL : VAR_LOCAL);
        // Plain negation of the lowest 32-bit integer would overflow, which C++ leaves undefined,
        // so this goes through scriptSub like the other integer subtractions. -7 becomes 7.
        var.i = var.i < 0 ? scriptSub(0, var.i) : var.i;
        return SCRIPT_CONTINUE;
    }
    case 150:
    case 151: {
        tScriptParam &var = *GetPointerToScriptVariable(&m_nIp, command == 150 ? VAR_GLOBAL : VAR_LOCAL);
        var.f = std::fabs(var.f);
        return SCRIPT_CONTINUE;
    }
    case 152: { // GENERATE_RANDOM_FLOAT: only the last of four draws counts
        // The dropped draws still move the generator on; without them, later draws would come out
        // differently.
        myrand();
        myrand();
        myrand();
        const int32_t draw = myrand();
        // The low 16 bits are divided by 65536, so the result runs from 0 to just below 1 and does
        // not reach it: 32768 gives 0.5.
        GetPointerToScriptVariable(&m_nIp, VAR_GLOBAL)->f = static_cast<float>(draw & 0xFFFF) / 65536.0f;
        return SCRIPT_CONTINUE;
    }
    case 153: { // GENERATE_RANDOM_INT
        const int32_t draw = myrand();
        // The mask gives 0 to 65535 and also rules out a negative result, whatever the sign of the
        // draw.
        GetPointerToScriptVariable(&m_nIp, VAR_GLOBAL)->i = draw & 0xFFFF;
        return SCRIPT_CONTINUE;
    }

    case 178:
    case 179:
    case 180:
    case 181:
    case 182:
    case 183:
    case 184:
    case 185: Report("0", __func__); return SCRIPT_CONTINUE;

    case 191: // GET_TIME_OF_DAY
        // Nothing is collected first, because the operands are the variables that receive the
        // results: hours, then minutes.
        ScriptParams[0].i = CClock::ms_nGameClockHours;
        ScriptParams[1].i = CClock::ms_nGameClockMinutes;
        StoreParameters(&m_nIp, 2);
        return SCRIPT_CONTINUE;
    case 192: // SET_TIME_OF_DAY
        CollectParameters(&m_nIp, 2);
        CClock::SetGameClock(static_cast<uint8_t>(ScriptParams[0].i), static_cast<uint8_t>(ScriptParams[1].i));
        return SCRIPT_CONTINUE;
    case 193: // GET_MINUTES_TO_TIME_OF_DAY
        CollectParameters(&m_nIp, 2);
        // Slot 0 is first an input and then the result. Both arguments are evaluated before the
        // assignment, so the hour is not lost too early. The variable for the result follows the
        // two inputs in the instruction.
        ScriptParams[0].i = CClock::GetGameClockMinutesUntil(static_cast<uint8_t>(ScriptParams[0].i),
                                                             static_cast<uint8_t>(ScriptParams[1].i));
        StoreParameters(&m_nIp, 1);
        return SCRIPT_CONTINUE;
    case 194: // IS_POINT_ON_SCREEN
        CollectParameters(&m_nIp, 4);
        // The fourth operand is a radius, so the test is for a sphere around the point.
        return Answer(TheCamera.IsSphereVisible(FindPoint(0), ScriptParams[3].f));
    // The flag belongs to CTheScripts, not to this script: it stays on for the area tests of other
    // scripts too, until a command 196 clears it.
    case 195: CTheScripts::DbgFlag = true; return SCRIPT_CONTINUE;
    case 196: CTheScripts::DbgFlag = false; return SCRIPT_CONTINUE;
    default: return ReportUnknownCommand(command);
    }
}

// The target is bound in its own statement because it comes first in the instruction. Written as
// one assignment, C++17 would evaluate the right side first and decode the operands in the wrong
// order. The conversion is left to truncToInt, as a plain cast of NaN or of a float beyond the
// integer range is undefined.
eScriptResult CRunningScript::ConvertToInt(eScriptVariableKind to, eScriptVariableKind from) {
    tScriptParam &var = *GetPointerToScriptVariable(&m_nIp, to);
    var.i = truncToInt(GetPointerToScriptVariable(&m_nIp, from)->f);
    return SCRIPT_CONTINUE;
}

// Decodes in the same order as ConvertToInt. The source is read before the write, so a variable
// can be converted in place. Above 16777216 a float cannot hold every integer: 16777217 becomes
// 16777216.
eScriptResult CRunningScript::ConvertToFloat(eScriptVariableKind to, eScriptVariableKind from) {
    tScriptParam &var = *GetPointerToScriptVariable(&m_nIp, to);
    var.f = static_cast<float>(GetPointerToScriptVariable(&m_nIp, from)->i);
    return SCRIPT_CONTINUE;
}
