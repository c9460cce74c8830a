#pragma once

#include "GameNames.h"

#include <cstdint>
#include <string>
#include <vector>

// Texts to compiled mission scripts and back. The language is told in README.md.

struct ScriptSource {
    std::string name; // for messages
    std::string text;
};

// All texts together make one script. Errors come one to a line, each with its place; then there are no bytes. With the
// names of the game it also refuses what would build but cannot be meant, except in texts that say "plain".
std::vector<uint8_t> AssembleScript(const std::vector<ScriptSource> &sources, std::string &errors,
                                    const GameNames *names = nullptr);

// The text gives the same bytes when it is assembled again.
std::string DisassembleScript(const std::vector<uint8_t> &script, std::string &errors);

// Each command on a line: number, name, operands in words, and behind an arrow the variables that it writes.
std::string ListScriptCommands();
