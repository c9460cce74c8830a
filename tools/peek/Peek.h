#pragma once

#include "core/math/Vector.h"

#include <charconv>
#include <cstdint>
#include <cstdio>
#include <functional>
#include <initializer_list>
#include <string>
#include <type_traits>
#include <vector>

// peek prints what is in a data file, as the game's own readers see it. A new format is a source file in this folder:
// see settings.cpp.

// What the game's models need of the engine; before it is opened.
void AttachGamePlugins();

struct PeekFile {
    std::string path;
    std::vector<uint8_t> bytes;

    bool BeginsWith(const std::string &magic) const {
        return bytes.size() >= magic.size() && std::string(bytes.begin(), bytes.begin() + magic.size()) == magic;
    }
};

// Definition and placement files: each line of a section, with commas as blanks.
using TakeRecord = std::function<void(const std::string &section, const std::string &line)>;
void ForEachRecord(const PeekFile &file, const TakeRecord &take);

// Prints one fact a line, each with its whole path, so that a search finds it:
//     for(int i = 0; i < numFrames; i++)
//         facts.At("frames", i).Say("name", frame[i].name);      frames[3].name: wheel_lf_dummy
class Facts {
public:
    explicit Facts(FILE *out) : m_out(out) {}

    Facts At(const std::string &name) const { return Facts(m_out, Path(name)); }
    Facts At(const std::string &name, size_t index) const { return At(name + "[" + std::to_string(index) + "]"); }

    void Say(const std::string &name, const std::string &value) const;
    void Say(const std::string &name, const char *value) const { Say(name, std::string(value)); }
    void Say(const std::string &name, bool value) const { Say(name, value ? "yes" : "no"); }
    template <class Number>
    requires std::is_arithmetic_v<Number>
    void Say(const std::string &name, Number value) const {
        char text[64]; // the shortest text that reads back as the same number
        Say(name, std::string(text, std::to_chars(text, text + sizeof(text), value).ptr));
    }
    // Say("position", { x, y, z })
    void Say(const std::string &name, std::initializer_list<float> values) const;

private:
    Facts(FILE *out, const std::string &path) : m_out(out), m_path(path) {}
    std::string Path(const std::string &name) const { return m_path.empty() ? name : m_path + "." + name; }

    FILE *m_out;
    std::string m_path;
};

struct Picture {
    uint32_t width = 0;
    uint32_t height = 0;
    std::vector<uint8_t> rgba; // rows from the top
};

// A file that holds pictures gives each of them to this, with a name that may hold anything.
using TakePicture = std::function<void(const std::string &name, const Picture &picture)>;
// And one that holds files.
using TakeFile = std::function<void(const std::string &name, const std::vector<uint8_t> &bytes)>;

struct PeekFormat {
    const char *name;
    std::vector<const char *> endings; // ".dff"; any letter case
    // False, after saying why on standard error, when the file is damaged. What was read before that is printed.
    bool (*print)(const PeekFile &file, const Facts &facts);
    bool (*recognise)(const PeekFile &file) = nullptr; // by content; goes before the ending
    bool (*draw)(const PeekFile &file, Picture &picture) = nullptr;
    bool (*printAt)(const PeekFile &file, const Facts &facts, const CVector &point) = nullptr; // what holds there
    bool (*extract)(const PeekFile &file, const TakePicture &take) = nullptr;
    bool (*unpack)(const PeekFile &file, const TakeFile &take) = nullptr;
};

// A global of this type adds its format.
struct RegisterPeekFormat {
    explicit RegisterPeekFormat(const PeekFormat &format);
};

// --- archives.cpp
bool ReadFile(const std::string &path, PeekFile &file); // "models/qor3.img/bin1.dff" is one in an archive
std::string FindDataFolder(const std::string &file);    // in which a file lies; empty when it lies in none
