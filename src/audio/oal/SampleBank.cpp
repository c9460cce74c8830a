/*
 * Finds the WAV files of the sounds and hands them over, take by take, with one channel. The
 * constructor lists the folders into a map from lower-case name to path. Read looks up the takes
 * there, decodes them, mixes them down and passes on those that could be read, keeping none
 * itself.
 */
#include "audio/oal/SampleBank.h"

#include "audio/SampleFiles.h"
#include "core/debug/Debug.h"
#include "skel/CrossPlatform.h"
#include "skel/System.h"

#include <filesystem>

#include <strings.h>

static const size_t MAX_BANK_SIZE = 24 << 20; // bytes

// A voice has a place, so its sound has one channel.
static void MixDown(cWave &wave) {
    if(wave.numChannels != 2)
        return;
    // Works in place, as the write at i never overtakes the read at 2 * i. The sum is an int and
    // cannot overflow.
    for(size_t i = 0; i < wave.samples.size() / 2; i++)
        wave.samples[i] = static_cast<int16_t>((wave.samples[2 * i] + wave.samples[2 * i + 1]) / 2);
    wave.samples.resize(wave.samples.size() / 2);
    wave.numChannels = 1;
}

// The folder is listed once: asking it for each take of each sound would list it hundreds of times.
static void ListFiles(const char *pattern, std::map<std::string, std::string> &files) {
    WIN32_FIND_DATA file;
    if(DIR *listing = FindFirstFile(pattern, &file)) {
        do {
            std::string name = file.cFileName;
            strlwr(name.data());
            files[name] = std::filesystem::absolute(file.folder) / file.cFileName;
        } while(FindNextFile(listing, &file));
        closedir(listing);
    }
}

cSampleBank::cSampleBank() {
    // The second folder is tried only when the first gave no file at all; the two are not mixed.
    for(const std::string &folder : { std::string("audio"), _psGetStandInFolder() + "/audio" })
        if(m_files.empty()) {
            ListFiles((folder + "/sfx/*.wav").c_str(), m_files);
            ListFiles((folder + "/voice/*.wav").c_str(), m_files);
        }
}

void cSampleBank::Read(const std::function<void(eSample, const cWave &)> &take) const {
    size_t size = 0;
    int numMissing = 0;
    std::string missing;
    for(int i = 0; i < NUM_SAMPLES; i++) {
        const eSample sample = static_cast<eSample>(i);
        bool isMissing = true;
        for(int number = 0; number < MAX_TAKES; number++) {
            const auto file = m_files.find(GetSampleFile(sample, number));
            cWave wave;
            // A gap does not end the search: take 2 is still found when take 1 is missing or
            // unreadable.
            if(file == m_files.end() || !ReadWave(file->second.c_str(), wave))
                continue;
            MixDown(wave);
            size += wave.samples.size() * sizeof(int16_t);
            // Checked before handing over, so the take that crosses the limit is left out with all
            // that follow.
            if(size > MAX_BANK_SIZE) {
                kx7_debug("[DBG]: the sounds take more than %zu MB: the rest is silent\n", MAX_BANK_SIZE >> 20);
                return;
            }
            take(sample, wave);
            isMissing = false;
        }
        // Counts all the missing sounds but names only the first five.
        if(isMissing && numMissing++ < 5)
            missing += " " + GetSampleFile(sample, 0);
    }
    if(numMissing > 0)
        kx7_debug("[DBG]: %d sounds are silent, there is no%s%s\n", numMissing, missing.c_str(),
                  numMissing > 5 ? " ..." : "");
}
