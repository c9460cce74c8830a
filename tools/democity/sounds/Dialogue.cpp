#include "sounds/Dialogue.h"

#include "base/Parallel.h"
#include "base/Problem.h"
#include "sounds/Voices.h"
#include "texts/ScriptWords.h"

#include <algorithm>
#include <set>

namespace democity {

static const struct {
    const char *name;
    Throat throat;
} cast[] = {
    { "NED", { 118, 1.0f, 0.01f } },      { "ORLA", { 176, 1.1f, 0.035f } },    { "TIB", { 232, 1.2f, 0.01f } },
    { "OAKUM", { 90, 0.93f, 0.04f } },    { "PELL", { 106, 0.97f, 0.01f } },    { "INES", { 196, 1.14f, 0.005f } },
    { "VANE", { 128, 1.0f, 0.015f } },    { "OWNER", { 134, 1.02f, 0.01f } },   { "TEACHER", { 186, 1.12f, 0.03f } },
    { "GARDENER", { 98, 0.98f, 0.05f } }, { "POSTMAN", { 142, 1.04f, 0.01f } }, { "KITE", { 102, 0.95f, 0.01f } },
    { "FARE", { 208, 1.15f, 0.01f } },    { "CUSTOMER", { 122, 1.0f, 0.01f } }, { "DECKHAND", { 110, 0.98f, 0.01f } },
    { "STRANGER", { 150, 0.9f, 0.02f } }, { "GUARD", { 112, 0.96f, 0.015f } },
};

// In films the picture shows who speaks, and on the phone nobody says it.
static const struct {
    const char *key, *name;
    bool isOnPhone = false;
} nameless[] = {
    { "CSA1", "DECKHAND" },
    { "CSA2", "NED" },
    { "CSA3", "DECKHAND" },
    { "CSD1", "INES" },
    { "CSD2", "NED" },
    { "CSD3", "INES" },
    { "CSD4", "NED" },
    { "CSE1", "PELL" },
    { "CSE2", "VANE" },
    { "CSE3", "PELL" },
    { "CSE4", "ORLA" },
    { "PHONE1", "STRANGER", true },
    { "PHONE2", "STRANGER", true },
    { "PHONE3", "STRANGER", true },
};

namespace {
struct Line {
    std::string who, words;
    bool isOnPhone;
};
} // namespace

// "NED: For what?   ORLA: For things." are two.
static std::vector<Line> FindLines(const ScriptWords &text) {
    for(const auto &row : nameless)
        if(text.key == row.key)
            return { { row.name, text.english, row.isOnPhone } };
    static const std::string PHONE = ", on the phone";
    std::vector<Line> lines;
    size_t end = 0;
    for(size_t colon = text.english.find(": "); colon != std::string::npos;
        colon = text.english.find(": ", colon + 1)) {
        size_t nameEnd = colon;
        const bool isOnPhone =
            colon > PHONE.size() && text.english.compare(colon - PHONE.size(), PHONE.size(), PHONE) == 0;
        if(isOnPhone)
            nameEnd -= PHONE.size();
        size_t start = nameEnd;
        while(start > 0 && text.english[start - 1] >= 'A' && text.english[start - 1] <= 'Z')
            start--;
        if(nameEnd - start < 3 || (lines.empty() && start > 0))
            continue;
        if(!lines.empty())
            lines.back().words = text.english.substr(end, start - end);
        lines.push_back({ text.english.substr(start, nameEnd - start), text.english.substr(colon + 2), isOnPhone });
        end = colon + 2;
    }
    return lines;
}

// As many as it has vowels in a row; a number is a long word.
static int CountSyllables(const std::string &words) {
    int count = 0;
    bool wasVowel = false;
    for(const char c : words) {
        const bool isVowel = std::string("aeiouyAEIOUY").find(c) != std::string::npos;
        count += (isVowel && !wasVowel) + (c == '~');
        wasVowel = isVowel;
    }
    return std::max(count, 1);
}

static Wave SpeakLine(const Line &line) {
    const auto role =
        std::find_if(std::begin(cast), std::end(cast), [&line](const auto &r) { return line.who == r.name; });
    Require(role != std::end(cast), "nobody has given %s a voice", line.who.c_str());
    Wave wave;
    for(size_t start = 0; start < line.words.size();) { // sentence by sentence
        const size_t end = std::min(line.words.find_first_of(".?!", start), line.words.size() - 1) + 1;
        const std::string sentence = line.words.substr(start, end - start);
        start = end;
        if(sentence.size() < 2) // one of three points
            continue;
        Throat throat = role->throat;
        throat.pitch *= sentence.back() == '?' ? 1.08f : 1.0f;
        const eMood mood = sentence.back() == '!' ? MOOD_ORDER : MOOD_CALM;
        const float pause = wave.empty() ? 0.0f : 0.18f;
        Add(wave, Speak(throat, mood, Random::Hash(sentence), CountSyllables(sentence)), GetLength(wave) + pause);
    }
    return line.isOnPhone ? Drive(Band(wave, 1400.0f, 0.9f), 2.0f) * 0.7f : wave;
}

void AddDialogue(DataFolder &data) {
    struct File {
        std::string name;
        std::vector<Line> lines;
        Bytes bytes;
    };
    std::vector<File> files;
    std::set<std::string> names;
    for(const auto &[mission, texts] : ReadScriptWords())
        for(const ScriptWords &text : texts) {
            const std::vector<Line> lines = FindLines(text);
            if(lines.empty())
                continue;
            Require(names.insert(text.key).second, "two spoken texts are called %s", text.key.c_str());
            files.push_back({ text.key, lines, {} });
        }
    InParallel(files.size(), [&files](size_t i) {
        Wave wave;
        for(const Line &line : files[i].lines)
            Add(wave, SpeakLine(line), wave.empty() ? 0.0f : GetLength(wave) + 0.35f);
        files[i].bytes = WriteWave(wave, true); // as loud as each other on average
    });
    for(File &file : files) {
        std::transform(file.name.begin(), file.name.end(), file.name.begin(), [](char c) { return char(tolower(c)); });
        data.AddFile("audio/" + file.name + ".wav", std::move(file.bytes));
    }
}

} // namespace democity
