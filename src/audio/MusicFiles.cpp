#include "audio/MusicFiles.h"

#include "core/debug/Debug.h"
#include "skel/CrossPlatform.h"
#include "skel/PlatformShell.h"

#include <map>
#include <string>
#include <vector>

static std::map<std::string, std::string> files; // lower case and without its ending, to the path on disk
static std::vector<std::string> userFiles;

static void List(const std::string &folder, std::map<std::string, std::string> &out) {
    for(const char *ending : { "*.wav", "*.mp3" }) {
        WIN32_FIND_DATA file;
        DIR *listing = FindFirstFile((folder + "/" + ending).c_str(), &file);
        if(!listing)
            continue;
        do {
            std::string name = file.cFileName;
            name.erase(name.rfind('.'));
            strlwr(name.data());
            out[name] = std::string(file.folder) + "/" + file.cFileName;
        } while(FindNextFile(listing, &file));
        closedir(listing);
    }
}

void cMusicFiles::Find() {
    files.clear();
    userFiles.clear();
    List("audio", files);
    std::map<std::string, std::string> own;
    List(std::string(_psGetUserFilesFolder()) + "/music", own);
    for(const auto &[name, path] : own)
        userFiles.push_back(path);
}

const char *cMusicFiles::Get(const char *name) {
    std::string wanted = name;
    strlwr(wanted.data());
    const auto [file, isMissing] = files.emplace(wanted, "");
    if(isMissing)
        kx7_debug("[DBG]: audio\\%s is silent: there is no such file\n", name);
    return file->second.c_str();
}

int cMusicFiles::GetNumUserFiles() { return static_cast<int>(userFiles.size()); }

const char *cMusicFiles::GetUserFile(int number) {
    return userFiles.empty() ? "" : userFiles[static_cast<size_t>(number) % userFiles.size()].c_str();
}
