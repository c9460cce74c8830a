/*
 * Keeps two lists of long sound files: a map from names to paths for the data, and the player's
 * files with their lengths, laid end to end as one tape. Find fills both and has to run before the
 * rest. MeasureOne then replaces the assumed lengths one at a time, perhaps on another thread,
 * which is why lengths are guarded by tapeMutex. FindOnTape and GetStartOnTape turn a tape
 * position into a file and back by adding up those lengths.
 */
#include "audio/MusicFiles.h"

#include "audio/oal/StreamDecoder.h"
#include "core/debug/Debug.h"
#include "skel/CrossPlatform.h"
#include "skel/System.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <string>
#include <vector>

static std::map<std::string, std::string> files; // lower case and without its ending, to the path on disk

static void List(const std::string &folder, std::map<std::string, std::string> &out) {
    // The order matters: a.wav and a.mp3 share the key "a", and the later assignment replaces the
    // earlier, so the mp3 wins.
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

const char *cMusicFiles::Get(const char *name) {
    std::string wanted = name;
    strlwr(wanted.data());
    // A missing name is entered with an empty path, so the next request finds it and prints
    // nothing. The returned pointer holds until Find clears the map, as map nodes do not move.
    const auto [file, isMissing] = files.emplace(wanted, "");
    if(isMissing)
        kx7_debug("[DBG]: audio\\%s is silent: there is no such file\n", name);
    return file->second.c_str();
}

// ---------------------------------------------------------------- the player's own

static const uint32_t USUAL_LENGTH = 180000; // ms

namespace {
struct TapeFile {
    std::string path;
    uint64_t size;   // bytes: a file of another size is another one
    uint32_t length; // ms
    bool isMeasured;
};
} // namespace
static std::mutex tapeMutex; // for lengths: the reading thread measures
static std::vector<TapeFile> tape;
static std::string cachePath;
static bool isCacheOld;

// A line for each file: length in ms, size in bytes, path.
static void ReadLengths() {
    std::ifstream cache(cachePath);
    uint32_t length;
    uint64_t size;
    std::string path;
    // get() takes the one space after the size, so getline receives the path exactly, with any
    // spaces inside it. Without a cache file the loop does not run and the usual lengths stay.
    while(cache >> length >> size && cache.get() == ' ' && std::getline(cache, path))
        for(TapeFile &file : tape)
            if(file.path == path && file.size == size) {
                file.length = length;
                file.isMeasured = true;
            }
}

static void WriteLengths() {
    std::ofstream cache(cachePath);
    for(const TapeFile &file : tape)
        cache << file.length << ' ' << file.size << ' ' << file.path << '\n';
}

void cMusicFiles::Find() {
    files.clear();
    List("audio", files);
    std::map<std::string, std::string> standIns;
    List(_psGetStandInFolder() + "/audio", standIns);
    for(const auto &[name, path] : standIns)
        if(name.starts_with("radio"))
            files.emplace(name, path);
    const std::lock_guard<std::mutex> lock(tapeMutex);
    tape.clear();
    const std::string folder = std::string(_psGetUserFilesFolder()) + "/music";
    cachePath = folder + "/sound.cache";
    // The map sorts by lower-case name, and the tape takes over that order.
    std::map<std::string, std::string> own;
    List(folder, own);
    for(const auto &[name, path] : own) {
        std::error_code error;
        const auto size = std::filesystem::file_size(path, error);
        if(!error)
            tape.push_back({ path, size, USUAL_LENGTH, false });
    }
    ReadLengths();
    isCacheOld = false;
}

// Measures the first unmeasured file and returns, so the caller repeats it until it gives false.
// That last call writes the cache if anything was measured since Find.
bool cMusicFiles::MeasureOne() {
    std::unique_lock<std::mutex> lock(tapeMutex);
    for(size_t i = 0; i < tape.size(); i++) {
        if(tape[i].isMeasured)
            continue;
        const std::string path = tape[i].path;
        // Opening a file can take long; without the lock, the other methods need not wait for it.
        lock.unlock();
        cStreamDecoder decoder;
        // A file that does not open gets length 0 but still counts as measured, or it would be
        // tried for ever.
        const uint32_t length = decoder.Open(path.c_str()) ? decoder.GetLength() : 0;
        lock.lock();
        if(i < tape.size() && tape[i].path == path) { // the list may be a new one
            tape[i].length = length;
            tape[i].isMeasured = true;
        }
        isCacheOld = true;
        return true;
    }
    if(isCacheOld)
        WriteLengths();
    isCacheOld = false;
    return false;
}

bool cMusicFiles::HasTape() {
    const std::lock_guard<std::mutex> lock(tapeMutex);
    for(const TapeFile &file : tape)
        if(file.length > 0)
            return true;
    return false;
}

// With lengths 100000, 0 and 50000, position 270000 wraps to 120000. The first file takes off
// 100000, the empty one can never match, and the result is file 2 at 20000.
cMusicFiles::Place cMusicFiles::FindOnTape(uint32_t position) {
    const std::lock_guard<std::mutex> lock(tapeMutex);
    uint64_t whole = 0;
    for(const TapeFile &file : tape)
        whole += file.length;
    uint64_t left = whole > 0 ? position % whole : 0;
    for(size_t i = 0; i < tape.size() && whole > 0; i++) {
        if(left < tape[i].length)
            return { static_cast<int>(i), static_cast<uint32_t>(left) };
        left -= tape[i].length;
    }
    return { -1, 0 };
}

// A number past the end gives the length of the whole tape, which FindOnTape wraps round to its
// beginning.
uint32_t cMusicFiles::GetStartOnTape(int number) {
    const std::lock_guard<std::mutex> lock(tapeMutex);
    uint32_t start = 0;
    for(size_t i = 0; i < tape.size() && static_cast<int>(i) < number; i++)
        start += tape[i].length;
    return start;
}

const char *cMusicFiles::GetTapeFile(int number) {
    return number >= 0 && number < static_cast<int>(tape.size()) ? tape[static_cast<size_t>(number)].path.c_str() : "";
}
