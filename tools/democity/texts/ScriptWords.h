#pragma once

#include <map>
#include <string>
#include <vector>

namespace democity {

struct ScriptWords {
    std::string key, english, french;
};

// What the mission script says: the lines "text KEY "English" "French"" of its files. Those of a mission are loaded
// with it, under its name; the others, under "", are always there.
std::map<std::string, std::vector<ScriptWords>> ReadScriptWords();

} // namespace democity
