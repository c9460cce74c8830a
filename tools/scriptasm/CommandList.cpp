#include "ScriptText.h"

#include "control/script/ScriptCommands.h"

#include <cstdio>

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

std::string ListScriptCommands() {
    std::string list;
    for(const ScriptCommand &command : scriptCommands) {
        char start[80];
        snprintf(start, sizeof(start), "%4u %s", command.number, command.name);
        list += start;
        for(const char *kind = command.operands; *kind; kind++)
            list += Describe(*kind);
        list += "\n";
    }
    return list;
}
