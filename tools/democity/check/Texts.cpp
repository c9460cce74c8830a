/*
 * Reads the text tables of all languages into letter counts by key and checks them against the
 * data and the mission script. CheckTexts loads each .gxt through ReadLanguage, ReadBlock and
 * CountLetters, then compares the main blocks with one another and with the names of vehicles and
 * zones. CheckScript goes through the disassembled script line by line, keeps track of the mission
 * whose texts are loaded, and gives printed lines to CheckLine. The languages must all be loaded
 * before either step, since both look across them.
 */
#include "check/Texts.h"
#include "ScriptText.h"
#include "check/Mistakes.h"
#include <algorithm>
#include <set>
#include <sstream>

namespace democity {

using TextLengths = std::map<std::string, int>;      // by key: letters
using Language = std::map<std::string, TextLengths>; // by mission; the first is MAIN
static const std::string MAIN = "MAIN";

// Expects four letters, a size and then the content. The reader passed in is left behind the
// section, so one call after another reads neighbouring sections.
static ByteReader Section(ByteReader &in, const char *letters) {
    if(in.Field(4) != letters)
        in.Error("another section was expected");
    const size_t size = in.U32();
    const ByteReader content = in.Part(size);
    in.Skip(size);
    return content;
}

// What stands between two "~" is a colour, a key or a number: two letters on average.
static int CountLetters(ByteReader text) {
    // Each "~" counts as one and what stands between a pair as nothing, so "~r~Go" makes 2 + 2 =
    // 4. A zero ends the text.
    int count = 0;
    bool isCode = false;
    while(const uint32_t letter = text.U16()) {
        if(letter == '~') {
            isCode = !isCode;
            count++;
        } else
            count += !isCode;
    }
    return count;
}

// The game searches keys by halves, so they must be in order.
static TextLengths ReadBlock(ByteReader &file) {
    // Both advance the same file, and declarators run from left to right, so TKEY has to be named
    // before TDAT.
    ByteReader keys = Section(file, "TKEY"), texts = Section(file, "TDAT");
    TextLengths found;
    std::string last;
    while(keys.Left() > 0) {
        const uint32_t offset = keys.U32();
        const std::string key = keys.Field(8);
        // last starts empty, so this also refuses an empty key, and a key that comes twice. The
        // offset must be even and leave room for one letter of two bytes.
        if(key <= last || offset + 2 > texts.Left() || offset % 2 != 0)
            keys.Error("a key is out of order, or its text is not there");
        // A fresh copy for each key, because offsets count from the start of the section.
        ByteReader text = texts;
        text.Skip(offset);
        found[last = key] = CountLetters(text);
    }
    return found;
}

static Language ReadLanguage(const Bytes &data, const std::string &path) {
    const size_t ENTRY = 12;
    ByteReader file(data, path);
    Language language;
    // The table serves just to tell how many blocks follow, at 12 bytes an entry; the blocks
    // themselves are read in the order in which they stand.
    for(size_t blocks = Section(file, "TABL").Left() / ENTRY; blocks > 0; blocks--) {
        // The first block has no name in front of it, the later ones have eight letters.
        const std::string name = language.empty() ? MAIN : file.Field(8);
        language[name] = ReadBlock(file);
    }
    return language;
}

// A second to find the line, then fifteen letters a second; the slowest language decides. What is said for less than a
// second is said again and again.
static void CheckLine(const std::string &line, const std::string &mission, const std::map<std::string, Language> &all) {
    // 60 letters need 1000 + 60 * 1000 / 15 = 5000 ms. Ten would come to 1666 ms and are raised to
    // the shortest, 2000.
    const int SHORTEST = 2000, FIND_IT = 1000, LETTERS_A_SECOND = 15, SAID_AGAIN = 1000; // ms
    const int MOST_LETTERS = 84;                                                         // two lines on the screen
    const std::vector<std::string> words = SplitWords(line);
    // The key is the second word and the time the last but one, so a shorter line has nothing to
    // check.
    if(words.size() < 4 || words[0].find("HELP") != std::string::npos || words[0].find("BIG") != std::string::npos)
        return;
    int letters = -1;
    // The mission's own block is searched before MAIN, and the break leaves that inner loop alone,
    // so every language adds its count. letters stays -1 if none has the key.
    for(const auto &[path, language] : all)
        for(const std::string &block : { mission, MAIN })
            if(const auto texts = language.find(block); texts != language.end())
                if(const auto text = texts->second.find(words[1]); text != texts->second.end()) {
                    letters = std::max(letters, text->second);
                    break;
                }
    // atoi gives 0 for a word that is not a number, which lies below SAID_AGAIN and so skips the
    // check of time.
    const int time = std::atoi(words[words.size() - 2].c_str()); // 0: a variable
    const int needed = std::max(SHORTEST, FIND_IT + letters * 1000 / LETTERS_A_SECOND);
    if(letters < 0)
        Wrong("%s: nobody wrote the text of \"%s\"", mission.c_str(), line.c_str());
    else if(letters > MOST_LETTERS)
        Wrong("%s: %s has %d letters, two lines hold %d", mission.c_str(), words[1].c_str(), letters, MOST_LETTERS);
    else if(time >= SAID_AGAIN && time < needed)
        Wrong("%s: it takes %d ms to read \"%s\"", mission.c_str(), needed, line.c_str());
}

static void CheckScript(const ReadFolder &folder, const std::map<std::string, Language> &languages) {
    const Bytes *script = folder.Find("data/main.scm");
    if(!script)
        return; // it is made later
    std::string errors, mission = MAIN;
    std::istringstream text(DisassembleScript(*script, errors));
    if(!errors.empty())
        Wrong("main.scm: %s", errors.c_str());
    for(std::string line; std::getline(text, line);) {
        // A line of blanks alone becomes empty, since nothing is found and the whole of it is
        // erased.
        line.erase(0, line.find_first_not_of(' '));
        // A new mission begins with the common texts until it loads its own, so the block of the
        // one before must not linger.
        if(line == "mission")
            mission = MAIN;
        else if(line.starts_with("LOAD_MISSION_TEXT "))
            mission = line.substr(line.find(' ') + 1);
        else if(line.starts_with("PRINT"))
            CheckLine(line, mission, languages);
    }
}

void CheckTexts(const ReadFolder &folder) {
    std::map<std::string, Language> languages;
    for(const auto &[path, data] : folder.files)
        if(path.ends_with(".gxt"))
            languages[path] = ReadLanguage(data, path);
    // The union of the main keys of all languages, so that a key missing from any one of them is
    // noticed, whichever it is. Blocks of missions are not compared here.
    std::set<std::string> all;
    for(const auto &[path, language] : languages)
        for(const auto &[key, letters] : language.at(MAIN))
            all.insert(key);
    for(const auto &[path, language] : languages) {
        // ReadLanguage files its first block under MAIN; for a table without entries, at() would
        // throw.
        const TextLengths &keys = language.at(MAIN);
        for(const std::string &key : all)
            if(!keys.contains(key))
                Wrong("%s: %s is missing, another language has it", path.c_str(), key.c_str());
        for(const auto &[id, definition] : folder.definitions)
            if(definition.section == "cars") {
                // The sixth word of the definition is the key of the name, with "_" where the
                // table has a blank.
                std::string key = definition.words.at(5);
                std::replace(key.begin(), key.end(), '_', ' ');
                if(!keys.contains(key))
                    Wrong("%s: vehicle %s has no name", path.c_str(), definition.name.c_str());
            }
        for(const auto &[section, words] : folder.mapLines)
            if(section == "zone" && !keys.contains(words.at(0)))
                Wrong("%s: zone %s has no name", path.c_str(), words[0].c_str());
    }
    CheckScript(folder, languages);
    std::printf("%zu texts in %zu languages\n", all.size(), languages.size());
}

} // namespace democity
