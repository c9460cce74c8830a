// What a script is about to do, in the words of the assembler: for those who look for its mistake.
#include "control/script/Script.h"
#include "control/script/ScriptCommands.h"
#include "core/debug/Debug.h"
#include "core/game/Timer.h"

#include <cstdio>
#include <cstring>

// Variables do not say what they hold; but whole numbers of scripts are small, and as such the bits of a float are
// huge.
static std::string Describe(tScriptParam value) {
    const bool isInt = value.i > -100000000 && value.i < 100000000;
    char text[32];
    isInt ? snprintf(text, sizeof(text), "%d", value.i) : snprintf(text, sizeof(text), "%g", value.f);
    return text;
}

std::string CRunningScript::DescribeOperand(uint32_t *ip) const {
    static const uint32_t sizes[] = { 1, 5, 3, 3, 2, 3, 5 };
    const uint8_t type = CTheScripts::Read<uint8_t>(*ip);
    const uint32_t place = *ip + 1;
    const uint16_t index = CTheScripts::Read<uint16_t>(place);
    *ip += type < std::size(sizes) ? sizes[type] : 1;
    switch(type) {
    case ARGUMENT_INT32: return std::to_string(CTheScripts::Read<int32_t>(place));
    case ARGUMENT_INT16: return std::to_string(CTheScripts::Read<int16_t>(place));
    case ARGUMENT_INT8: return std::to_string(CTheScripts::Read<int8_t>(place));
    case ARGUMENT_FLOAT: return Describe(CTheScripts::Read<tScriptParam>(place));
    case ARGUMENT_GLOBALVAR:
        return "$" + std::to_string(index) + "=" + Describe(CTheScripts::Read<tScriptParam>(index));
    case ARGUMENT_LOCALVAR:
        return "@" + std::to_string(index) + "=" +
               (index < std::size(m_anLocalVariables) ? Describe(m_anLocalVariables[index]) : "?");
    default: return "?";
    }
}

std::string CRunningScript::DescribeCommand(uint32_t ip) const {
    const uint16_t opcode = CTheScripts::Read<uint16_t>(ip);
    const ScriptCommand *command = FindScriptCommand(opcode & ~SCRIPT_NOT);
    std::string text = (opcode & SCRIPT_NOT ? "not " : "") +
                       (command ? command->name : "command " + std::to_string(opcode & ~SCRIPT_NOT));
    ip += sizeof(opcode);
    for(const char *kind = command ? command->operands : ""; *kind; kind++) {
        if(*kind == 'k') {
            const char *key = reinterpret_cast<const char *>(CTheScripts::ScriptSpace) + ip;
            text += " " + std::string(key, strnlen(key, SCRIPT_KEY_LENGTH));
            ip += SCRIPT_KEY_LENGTH;
        } else if(*kind == '*') {
            while(ip < SIZE_SCRIPT_SPACE && CTheScripts::Read<uint8_t>(ip) != ARGUMENT_END)
                text += " " + DescribeOperand(&ip);
        } else if(*kind != '>' && *kind != '?') {
            text += " " + DescribeOperand(&ip);
        }
    }
    return text;
}

static void PrintNextCommand(const CRunningScript &script) {
    kx7_debug("[DBG]: %u ms, %s at %u: %s\n", Now(), script.m_abScriptName.text, script.m_nIp,
              script.DescribeCommand(script.m_nIp).c_str());
}

void (*CTheScripts::BeforeCommand)(const CRunningScript &script);

void CTheScripts::SwitchTrace() { BeforeCommand = BeforeCommand ? nullptr : PrintNextCommand; }
