#include "skel/System.h"

#include <cstdlib>
#include <filesystem>
#include <vector>

#include <time.h>
#include <unistd.h>

uint64_t _dwMemAvailPhys;

double psTimer() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC_RAW, &now);
    return now.tv_sec * 1000.0 + now.tv_nsec / 1000000.0;
}

std::string _psGetResourceFolder() {
    std::error_code error;
    const std::string program = std::filesystem::canonical("/proc/self/exe", error);
    const size_t end = program.find("/Contents/MacOS/");
    return error || end == std::string::npos ? "" : program.substr(0, end) + "/Contents/Resources";
}

std::string _psGetStandInFolder() { return _psGetResourceFolder() + "/StandIn"; }

int _psCreateFolder(const char *path) {
    std::error_code error;
    if(std::filesystem::is_directory(path, error))
        return 0;
    return std::filesystem::create_directories(path, error) ? 0 : -1;
}

// Only the files that lie in it directly; a folder that holds anything else stays.
static void RemoveFlatDirectory(const std::filesystem::path &folder) {
    std::error_code error;
    std::vector<std::filesystem::path> files;
    for(const auto &entry : std::filesystem::directory_iterator(folder, error))
        if(entry.path().filename().string()[0] != '.')
            files.push_back(entry.path());
    for(const auto &file : files)
        unlink(file.c_str());
    rmdir(folder.c_str());
}

// Copies the files of the older folder, the settings under their new name. All of them or nothing.
static void takeOverFolder(const std::filesystem::path &older, const std::filesystem::path &folder) {
    namespace fs = std::filesystem;
    std::error_code error;
    if(!fs::is_directory(older, error))
        return;
    const fs::path unfinished = folder.string() + ".migrating";
    RemoveFlatDirectory(unfinished);
    bool copied = fs::create_directories(unfinished, error);
    for(fs::directory_iterator entry(older, error), end; copied && entry != end; entry.increment(error)) {
        const std::string name = entry->path().filename();
        if(name[0] == '.' || name == "sound.cache" || !entry->is_regular_file(error))
            continue;
        copied = fs::copy_file(entry->path(), unfinished / (name == "Dunx.ini" ? "Pelto.ini" : name), error);
    }
    if(copied && !error)
        fs::rename(unfinished, folder, error);
    RemoveFlatDirectory(unfinished);
}

const char *_psGetUserFilesFolder() {
    static std::string folder;
    static bool migrationTried;
    const char *home = getenv("HOME");
    if(home && *home) {
        const std::string support = std::string(home) + "/Library/Application Support/";
        folder = support + "Pelto";
        std::error_code error;
        if(!migrationTried && !std::filesystem::exists(folder, error))
            takeOverFolder(support + "Dunx", folder);
        migrationTried = true;
    } else if(folder.empty())
        folder = std::filesystem::absolute("userfiles"); // once: the working directory changes all the time
    _psCreateFolder(folder.c_str());
    return folder.c_str();
}
