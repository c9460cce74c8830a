#include "skel/PlatformShell.h"

#include <cstdlib>
#include <filesystem>
#include <string>

#include <time.h>

double psTimer() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC_RAW, &now);
    return now.tv_sec * 1000.0 + now.tv_nsec / 1000000.0;
}

int _psCreateFolder(const char *path) {
    std::error_code error;
    if(std::filesystem::is_directory(path, error))
        return 0;
    return std::filesystem::create_directories(path, error) ? 0 : -1;
}

const char *_psGetUserFilesFolder() {
    static std::string folder;
    const char *home = getenv("HOME");
    if(home && *home)
        folder = std::string(home) + "/Library/Application Support/Pelto";
    else if(folder.empty())
        folder = std::filesystem::absolute("userfiles"); // once: the working directory changes all the time
    _psCreateFolder(folder.c_str());
    return folder.c_str();
}
