#include "extras/settings/IniLibrary.h"

#include "core/files/FileSwap.h"

#include <algorithm>
#include <cstdio>

#include <sys/stat.h>

namespace inifile {

const char *const INIStringUtil::WHITESPACE = "\t\n\v\f\r ";

std::string INIStringUtil::trim(const std::string &text) {
    const size_t begin = text.find_first_not_of(WHITESPACE);
    return begin == std::string::npos ? "" : text.substr(begin, text.find_last_not_of(WHITESPACE) + 1 - begin);
}

std::string INIStringUtil::replace(std::string text, const std::string &from, const std::string &to) {
    if(!from.empty())
        for(size_t at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size()))
            text.replace(at, from.size(), to);
    return text;
}

using INIStringUtil::replace;
using INIStringUtil::trim;

namespace {

namespace INIParser {

enum LineKind { LINE_NONE, LINE_COMMENT, LINE_SECTION, LINE_KEYVALUE, LINE_UNKNOWN };

struct Line {
    LineKind kind;
    std::string name; // of the section or the key
    std::string value;
};

// The '=' behind a key. One with a backslash before it belongs to the key.
size_t FindEquals(const std::string &line) { return replace(line, "\\=", "  ").find('='); }

std::string EscapedKey(const std::string &key) { return replace(key, "=", "\\="); }

Line parseLine(const std::string &raw) {
    const std::string line = trim(raw);
    if(line.empty())
        return { LINE_NONE, "", "" };
    if(line[0] == ';')
        return { LINE_COMMENT, "", "" };
    if(line[0] == '[') {
        const size_t end = line.substr(0, line.find(';')).rfind(']');
        if(end != std::string::npos)
            return { LINE_SECTION, trim(line.substr(1, end - 1)), "" };
    }
    const size_t equals = FindEquals(line);
    if(equals == std::string::npos)
        return { LINE_UNKNOWN, "", "" };
    return { LINE_KEYVALUE, replace(trim(line.substr(0, equals)), "\\=", "="), trim(line.substr(equals + 1)) };
}

} // namespace INIParser
using namespace INIParser;

bool ReadLines(const std::string &name, std::vector<std::string> &lines) {
    FILE *file = fopen(name.c_str(), "rb");
    if(!file)
        return false;
    bool isEmpty = true;
    std::string line;
    for(int c = getc(file); c != EOF; c = getc(file)) {
        isEmpty = false;
        if(c == '\n') {
            lines.push_back(line);
            line.clear();
        } else if(c != '\0' && c != '\r') {
            line += static_cast<char>(c);
        }
    }
    if(!isEmpty)
        lines.push_back(line);
    const bool isWhole = !ferror(file); // half a file must not be written back as the whole
    fclose(file);
    return isWhole;
}

bool WriteText(const std::string &name, const std::string &text) {
    return ReplaceFile(name.c_str(), text.data(), text.size());
}

// Puts the new structure into the lines of the old file.
class LazyOutput {
public:
    LazyOutput(const INIStructure &structure, const INIStructure &original, bool prettyPrint)
        : m_new(structure), m_original(original), m_equals(prettyPrint ? " = " : "="), m_prettyPrint(prettyPrint) {}

    std::vector<std::string> Build(const std::vector<std::string> &lines) {
        for(const std::string &raw : lines) {
            const Line line = parseLine(raw);
            switch(line.kind) {
            case LINE_SECTION: BeginSection(raw, line); break;
            case LINE_KEYVALUE: AddKeyValue(raw, line); break;
            case LINE_NONE:
            case LINE_COMMENT:
                if(m_dropBlank && raw.empty())
                    m_dropBlank = false;
                else
                    m_output.push_back(raw);
                break;
            case LINE_UNKNOWN: break;
            }
        }
        EndSection();
        AddNewSections();
        return std::move(m_output);
    }

private:
    void BeginSection(const std::string &raw, const Line &line) {
        EndSection();
        m_name = line.name;
        m_section = m_new.find(m_name);
        m_dropBlank = !m_section;
        if(m_section) {
            m_output.push_back(raw);
            m_insertAt = m_output.size();
        }
    }

    // New keys land behind the last one that the section has in the file. They come once, also when the file has the
    // section twice.
    void EndSection() {
        if(!m_section || m_finished.has(m_name))
            return;
        m_finished[m_name] = true;
        const INISection *original = m_original.find(m_name);
        for(const auto &[key, value] : *m_section)
            if(!original->has(key))
                m_output.insert(m_output.begin() + m_insertAt++, EscapedKey(key) + m_equals + trim(value));
    }

    void AddKeyValue(const std::string &raw, const Line &line) {
        const std::string *value = m_section ? m_section->find(line.name) : nullptr;
        if(!value)
            return;
        m_output.push_back(trim(*value) == line.value ? raw : WithValue(raw, trim(*value)));
        m_insertAt = m_output.size();
    }

    std::string WithValue(const std::string &raw, const std::string &value) const {
        const size_t behindEquals = FindEquals(raw) + 1;
        const size_t oldValue = std::min(raw.find_first_not_of(INIStringUtil::WHITESPACE, behindEquals), raw.size());
        const bool needsBlank = m_prettyPrint && oldValue == behindEquals;
        return raw.substr(0, oldValue) + (needsBlank ? " " : "") + value;
    }

    void AddNewSections() {
        for(const auto &[name, section] : m_new) {
            if(m_original.has(name))
                continue;
            if(m_prettyPrint && !m_output.empty() && !m_output.back().empty())
                m_output.push_back("");
            m_output.push_back("[" + name + "]");
            for(const auto &[key, value] : section)
                m_output.push_back(EscapedKey(key) + m_equals + trim(value));
        }
    }

    const INIStructure &m_new;
    const INIStructure &m_original;
    const std::string m_equals;
    const bool m_prettyPrint;

    std::vector<std::string> m_output;
    std::string m_name;                    // of the section that the lines belong to
    const INISection *m_section = nullptr; // its new values; null when it is removed
    size_t m_insertAt = 0;                 // in m_output: where its new keys go
    bool m_dropBlank = false;              // the empty line behind a removed section's header goes with it
    INIMap<bool> m_finished;               // sections that have their new keys
};

} // namespace

INIReader::INIReader(const std::string &name, bool keepLines)
    : m_isReadable(ReadLines(name, m_lines)), m_keepLines(keepLines) {}

bool INIReader::operator>>(INIStructure &structure) {
    if(!m_isReadable)
        return false;
    INISection *section = nullptr;
    for(const std::string &raw : m_lines) {
        const Line line = parseLine(raw);
        if(line.kind == LINE_SECTION) {
            section = &structure[line.name];
        } else if(line.kind == LINE_KEYVALUE && section) {
            (*section)[line.name] = line.value;
        }
        const bool isLost = line.kind == LINE_UNKNOWN || (line.kind == LINE_KEYVALUE && !section);
        if(m_keepLines && !isLost)
            m_keptLines.push_back(raw);
    }
    return true;
}

bool INIFile::read(INIStructure &structure) const {
    structure.clear();
    return !m_name.empty() && INIReader(m_name) >> structure;
}

bool INIGenerator::operator<<(const INIStructure &structure) const {
    std::string text;
    for(const auto &[name, section] : structure) {
        if(!text.empty())
            text += prettyPrint ? "\n\n" : "\n";
        text += "[" + name + "]";
        for(const auto &[key, value] : section)
            text += "\n" + EscapedKey(key) + (prettyPrint ? " = " : "=") + trim(value);
    }
    return WriteText(m_name, text);
}

bool INIWriter::operator<<(const INIStructure &structure) const {
    struct stat status;
    if(stat(m_name.c_str(), &status) != 0) {
        INIGenerator generator(m_name);
        generator.prettyPrint = prettyPrint;
        return generator << structure;
    }
    INIStructure original;
    INIReader reader(m_name, true);
    if(!(reader >> original))
        return false;
    std::string text;
    for(const std::string &line : LazyOutput(structure, original, prettyPrint).Build(reader.getLines()))
        text += line + "\n";
    if(!text.empty())
        text.pop_back(); // line feeds stand between the lines
    return WriteText(m_name, text);
}

} // namespace inifile
