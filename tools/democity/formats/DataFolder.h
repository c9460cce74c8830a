#pragma once

#include "formats/Bytes.h"

#include <map>
#include <string>
#include <vector>

namespace democity {

// A definition or placement file: named sections of lines, written in the order in which they were first used.
class SectionFile {
public:
    void Add(const std::string &section, const char *format, ...) __attribute__((format(printf, 3, 4)));
    std::string Text() const;

private:
    struct Section {
        std::string name;
        std::vector<std::string> lines;
    };
    std::vector<Section> m_sections;
};

// Files one after the other, each from the beginning of a sector on, and a directory that tells where.
class Archive {
public:
    void Add(const std::string &name, Bytes data); // "harbour.txd"
    Bytes Directory() const;
    Bytes Image() const;

private:
    struct File {
        std::string name;
        Bytes data;
    };
    std::vector<File> m_files;
};

// Everything that the game opens. Each part of the generator adds its own; Write() puts it on disk.
class DataFolder {
public:
    // A file outside the archive, named as the program opens it: "models/particle.txd".
    void AddFile(const std::string &path, Bytes data);
    void AddText(const std::string &path, const std::string &text);

    // A streamed file: "harbour.txd". Files of one district follow each other, so that one read can take several.
    void AddToArchive(const std::string &name, Bytes data) { m_archive.Add(name, std::move(data)); }

    // Definitions and placements: "DATA/MAPS/CITY.IDE". Named in a level list by UseInLevel().
    SectionFile &Sections(const std::string &path) { return m_sectionFiles[path]; }

    enum LevelList { LEVEL_RESIDENT, LEVEL_MAP };
    // A line of a level list, such as "IDE DATA\MAPS\CITY.IDE". The lists keep their lines in the order that the
    // loader needs: definitions, archives, resident files, placements.
    void UseInLevel(LevelList list, const std::string &keyword, const std::string &path);

    const std::map<std::string, Bytes> &Files() const { return m_files; }

    // Adds the archive, the section files and the level lists to Files(). Afterwards only AddFile() may follow.
    void Finish();
    // Writes into an empty or older output folder; files that are no longer made are removed.
    void Write(const std::string &folder) const;
    // Prints the first difference. Files that others added to the folder do not count.
    bool IsSameAs(const std::string &folder) const;

private:
    struct LevelLine {
        std::string keyword, path;
    };
    std::map<std::string, Bytes> m_files;
    std::map<std::string, SectionFile> m_sectionFiles;
    Archive m_archive;
    std::vector<LevelLine> m_levelLines[2];
};

} // namespace democity
