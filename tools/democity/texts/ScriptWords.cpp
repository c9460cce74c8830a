#include "texts/ScriptWords.h"

#include "base/Problem.h"

#include <filesystem>
#include <fstream>
#include <set>

namespace democity {

// The next word, or what stands in quotes.
static std::string TakeWord(const std::string &line, size_t &at) {
    at = line.find_first_not_of(" \t", at);
    if(at == std::string::npos)
        return "";
    const bool isQuoted = line[at] == '"';
    const size_t start = at + isQuoted, end = std::min(line.find_first_of(isQuoted ? "\"" : " \t", start), line.size());
    at = end + isQuoted;
    return line.substr(start, end - start);
}

std::map<std::string, std::vector<ScriptWords>> ReadScriptWords() {
    std::set<std::filesystem::path> files; // in order
    for(const std::filesystem::directory_entry &entry : std::filesystem::recursive_directory_iterator(DEMOCITY_SCRIPT))
        if(entry.path().extension() == ".txt")
            files.insert(entry.path());
    std::map<std::string, std::vector<ScriptWords>> blocks;
    for(const std::filesystem::path &path : files) {
        std::ifstream file(path);
        std::string mission;
        for(std::string line; std::getline(file, line);) {
            size_t at = 0;
            const std::string verb = TakeWord(line, at);
            if(verb == "mission")
                mission = TakeWord(line, at);
            if(verb != "text")
                continue;
            ScriptWords words;
            for(std::string *word : { &words.key, &words.english, &words.french })
                *word = TakeWord(line, at);
            Require(!words.french.empty(), "%s: text KEY \"English\" \"French\", not: %s", path.filename().c_str(),
                    line.c_str());
            Require(words.key.size() <= 7, "%s: %s: a text's key has at most 7 letters", path.filename().c_str(),
                    words.key.c_str());
            blocks[mission].push_back(words);
        }
    }
    return blocks;
}

} // namespace democity
