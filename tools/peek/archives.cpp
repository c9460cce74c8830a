#include "Peek.h"

#include "core/streaming/CdStream.h"
#include "core/streaming/Directory.h"
#include "skel/CrossPlatform.h"

#include <cstdlib>
#include <cstring>
#include <filesystem>

#include <strings.h>

// An archive and its directory lie side by side; either stands for both.
static FILE *Open(const std::string &path, const char *ending) {
    char *onDisk = casepath(std::filesystem::path(path).replace_extension(ending).c_str(), false);
    FILE *file = fopen(onDisk, "rb");
    free(onDisk);
    return file;
}

struct Entry {
    std::string name;
    uint32_t sector, numSectors;
};

static std::vector<Entry> ReadDirectory(const std::string &path) {
    std::vector<Entry> entries;
    FILE *directory = Open(path, "dir");
    CDirectory::DirectoryInfo entry;
    while(directory && fread(&entry, sizeof(entry), 1, directory) == 1)
        entries.push_back(
            { std::string(entry.name, strnlen(entry.name, sizeof(entry.name))), entry.offset, entry.size });
    if(directory)
        fclose(directory);
    return entries;
}

// With the padding behind it: nobody knows where the file itself ends. False when the archive does.
static bool ReadEntry(FILE *archive, const Entry &entry, std::vector<uint8_t> &bytes) {
    std::error_code error;
    const off_t start = static_cast<off_t>(entry.sector) * CDSTREAM_SECTOR_SIZE;
    const size_t size = static_cast<size_t>(entry.numSectors) * CDSTREAM_SECTOR_SIZE;
    fseeko(archive, 0, SEEK_END);
    if(start + size > static_cast<size_t>(ftello(archive)))
        return false;
    bytes.resize(size);
    fseeko(archive, start, SEEK_SET);
    return fread(bytes.data(), 1, size, archive) == size;
}

static bool ReadLooseFile(const std::string &path, PeekFile &file) {
    char *onDisk = casepath(path.c_str());
    file.path = onDisk ? onDisk : path;
    free(onDisk);
    FILE *stream = fopen(file.path.c_str(), "rb");
    if(!stream)
        return false;
    uint8_t block[0x10000];
    while(const size_t length = fread(block, 1, sizeof(block), stream))
        file.bytes.insert(file.bytes.end(), block, block + length);
    const bool isWhole = !ferror(stream);
    fclose(stream);
    return isWhole;
}

static bool ReadFromArchive(const std::string &path, PeekFile &file) {
    const std::filesystem::path inArchive = path;
    FILE *archive = Open(inArchive.parent_path(), "img");
    bool isRead = false;
    for(const Entry &entry : ReadDirectory(inArchive.parent_path()))
        if(archive && !isRead && strcasecmp(entry.name.c_str(), inArchive.filename().c_str()) == 0)
            isRead = ReadEntry(archive, entry, file.bytes);
    if(archive)
        fclose(archive);
    file.path = path;
    return isRead;
}

bool ReadFile(const std::string &path, PeekFile &file) {
    return ReadLooseFile(path, file) || ReadFromArchive(path, file);
}

std::string FindDataFolder(const std::string &file) {
    for(std::filesystem::path folder = std::filesystem::absolute(file); folder != folder.parent_path();) {
        folder = folder.parent_path();
        if(FILE *archive = Open(folder / "models/qor3", "img")) {
            fclose(archive);
            return folder;
        }
    }
    return {};
}

static bool Print(const PeekFile &file, const Facts &facts) {
    const std::vector<Entry> entries = ReadDirectory(file.path);
    for(size_t i = 0; i < entries.size(); i++) {
        const Facts at = facts.At("files", i);
        at.Say("name", entries[i].name);
        at.Say("sector", entries[i].sector);
        at.Say("sectors", entries[i].numSectors);
    }
    return !entries.empty();
}

static bool Unpack(const PeekFile &file, const TakeFile &take) {
    FILE *archive = Open(file.path, "img");
    bool isSound = archive;
    for(const Entry &entry : ReadDirectory(file.path)) {
        std::vector<uint8_t> bytes;
        if(archive && ReadEntry(archive, entry, bytes))
            take(entry.name, bytes);
        else
            isSound = false;
    }
    if(archive)
        fclose(archive);
    return isSound;
}

static const RegisterPeekFormat
    archives({ .name = "archives", .endings = { ".img", ".dir" }, .print = Print, .unpack = Unpack });
