#include "formats/DataFolder.h"

#include "base/Problem.h"

#include <algorithm>
#include <array>
#include <cstdarg>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <set>

namespace fs = std::filesystem;

namespace democity {

constexpr size_t SECTOR = 2048;
static const char *const MARKER = "democity.txt"; // tells a folder of ours from anybody else's

void SectionFile::Add(const std::string &section, const char *format, ...) {
    char line[256]; // the reader's line buffer has the same size
    va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(line, sizeof line, format, arguments);
    va_end(arguments);
    Require(length < int(sizeof line) - 2, "a line is too long: %s", line);
    auto found =
        std::find_if(m_sections.begin(), m_sections.end(), [&](const Section &s) { return s.name == section; });
    if(found == m_sections.end())
        found = m_sections.insert(m_sections.end(), { section, {} });
    found->lines.push_back(line);
}

std::string SectionFile::Text() const {
    std::string text;
    for(const Section &section : m_sections) {
        text += section.name + "\r\n";
        for(const std::string &line : section.lines)
            text += line + "\r\n";
        text += "end\r\n";
    }
    return text;
}

void Archive::Add(const std::string &name, Bytes data) {
    Require(name.size() <= 23 && name.find('.') <= 19, "archive name %s is too long", name.c_str());
    data.resize((data.size() + SECTOR - 1) / SECTOR * SECTOR);
    m_files.push_back({ name, std::move(data) });
}

Bytes Archive::Directory() const {
    ByteWriter directory;
    size_t sector = 0;
    std::set<std::string> names;
    for(const File &file : m_files) {
        Require(names.insert(file.name).second, "%s is in the archive twice", file.name.c_str());
        const size_t size = file.data.size() / SECTOR;
        directory.U32(uint32_t(sector)), directory.U32(uint32_t(size));
        directory.Field(file.name, 24);
        sector += size;
    }
    return directory.Take();
}

Bytes Archive::Image() const {
    size_t size = 0;
    for(const File &file : m_files)
        size += file.data.size();
    Bytes image;
    image.reserve(size);
    for(const File &file : m_files)
        image.insert(image.end(), file.data.begin(), file.data.end());
    return image;
}

void DataFolder::AddFile(const std::string &path, Bytes data) {
    const bool isNew = m_files.emplace(path, std::move(data)).second;
    Require(isNew, "%s is made twice", path.c_str());
}

void DataFolder::AddText(const std::string &path, const std::string &text) {
    AddFile(path, Bytes(text.begin(), text.end()));
}

void DataFolder::UseInLevel(LevelList list, const std::string &keyword, const std::string &path) {
    std::string written = path;
    std::replace(written.begin(), written.end(), '/', '\\');
    m_levelLines[list].push_back({ keyword, written });
}

void DataFolder::Finish() {
    for(const auto &[path, sections] : m_sectionFiles)
        AddText(path, sections.Text());

    // The loader looks each model up at once, so what defines it comes first.
    const std::array<std::string, 7> order{ "IDE", "CDIMAGE", "TEXDICTION", "COLFILE", "MODELFILE", "HIERFILE", "IPL" };
    for(int list : { LEVEL_RESIDENT, LEVEL_MAP }) {
        std::string text;
        size_t written = 0;
        for(const std::string &keyword : order)
            for(const LevelLine &line : m_levelLines[list])
                if(line.keyword == keyword) {
                    text += keyword + (keyword == "COLFILE" ? " 0 " : " ") + line.path + "\r\n";
                    written++;
                }
        Require(written == m_levelLines[list].size(), "a level list uses an unknown keyword");
        AddText(list == LEVEL_RESIDENT ? "DATA/DEFAULT.DAT" : "DATA/QOR_QX.DAT", text);
    }

    AddFile("models/qor3.dir", m_archive.Directory());
    AddFile("models/qor3.img", m_archive.Image());
}

void DataFolder::Write(const std::string &folder) const {
    const fs::path root = folder, marker = root / MARKER;
    fs::create_directories(root);
    Require(fs::is_empty(root) || fs::exists(marker), "%s holds other files: name an empty folder", folder.c_str());
    std::ofstream(marker) << "Made by democity. The next run replaces every file in this folder.\n";
    // Leftovers would be found by name: stale models, or the water cache of another coast.
    std::vector<fs::path> old;
    for(const fs::directory_entry &entry : fs::recursive_directory_iterator(root))
        if(entry.is_regular_file() && entry.path() != marker &&
           !m_files.contains(entry.path().lexically_relative(root).generic_string()))
            old.push_back(entry.path());
    for(const fs::path &path : old)
        fs::remove(path);
    for(const auto &[path, data] : m_files) {
        const fs::path target = root / path;
        fs::create_directories(target.parent_path());
        std::ofstream file(target, std::ios::binary);
        file.write(reinterpret_cast<const char *>(data.data()), std::streamsize(data.size()));
        file.close();
        Require(bool(file), "cannot write %s", target.c_str());
    }
}

bool DataFolder::IsSameAs(const std::string &folder) const {
    for(const auto &[path, data] : m_files) {
        std::ifstream file(fs::path(folder) / path, std::ios::binary);
        const Bytes written(std::istreambuf_iterator<char>(file), {});
        if(written == data)
            continue;
        const auto [a, b] = std::mismatch(written.begin(), written.end(), data.begin(), data.end());
        std::printf("%s differs at byte %td\n", path.c_str(), a - written.begin());
        return false;
    }
    return true;
}

} // namespace democity
