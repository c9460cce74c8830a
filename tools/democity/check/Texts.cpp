#include "check/Texts.h"
#include "check/Mistakes.h"
#include <algorithm>
#include <set>

namespace democity {

static ByteReader Section(ByteReader &in, const char *letters) {
    if(in.Field(4) != letters)
        in.Error("another section was expected");
    const size_t size = in.U32();
    const ByteReader content = in.Part(size);
    in.Skip(size);
    return content;
}

// The keys of the main block. The game searches them by halves, so they must be in order.
static std::set<std::string> ReadKeys(const Bytes &data, const std::string &path) {
    ByteReader file(data, path);
    Section(file, "TABL");
    ByteReader keys = Section(file, "TKEY"), texts = Section(file, "TDAT");
    std::set<std::string> found;
    std::string last;
    while(keys.Left() > 0) {
        const uint32_t offset = keys.U32();
        const std::string key = keys.Field(8);
        if(key <= last || offset + 2 > texts.Left() || offset % 2 != 0)
            keys.Error("a key is out of order, or its text is not there");
        found.insert(last = key);
    }
    return found;
}

void CheckTexts(const ReadFolder &folder) {
    std::map<std::string, std::set<std::string>> languages;
    for(const auto &[path, data] : folder.files)
        if(path.ends_with(".gxt"))
            languages[path] = ReadKeys(data, path);
    std::set<std::string> all;
    for(const auto &[path, keys] : languages)
        all.insert(keys.begin(), keys.end());
    for(const auto &[path, keys] : languages) {
        for(const std::string &key : all)
            if(!keys.contains(key))
                Wrong("%s: %s is missing, another language has it", path.c_str(), key.c_str());
        for(const auto &[id, definition] : folder.definitions)
            if(definition.section == "cars") {
                std::string key = definition.words.at(5);
                std::replace(key.begin(), key.end(), '_', ' ');
                if(!keys.contains(key))
                    Wrong("%s: vehicle %s has no name", path.c_str(), definition.name.c_str());
            }
        for(const auto &[section, words] : folder.mapLines)
            if(section == "zone" && !keys.contains(words.at(0)))
                Wrong("%s: zone %s has no name", path.c_str(), words[0].c_str());
    }
    std::printf("%zu texts in %zu languages\n", all.size(), languages.size());
}

} // namespace democity
