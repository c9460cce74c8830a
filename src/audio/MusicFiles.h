#pragma once

#include <cstdint>

// The long sound files: those of the data folder by name, and the player's own, which make one tape that runs round and
// round in the order of their names.
class cMusicFiles {
public:
    static void Find(); // main thread, from the root of the data

    static const char *Get(const char *name); // its path on disk; "" for a missing one, which is named once

    // How long the player's files are has to be measured once, and is kept beside them. Until that is done a usual
    // length is taken. Those that cannot be played have none, and are passed over.
    static bool MeasureOne(); // any thread; false when all of them are known
    static bool HasTape();
    struct Place {
        int file;       // -1: there is none
        uint32_t start; // ms in it
    };
    static Place FindOnTape(uint32_t position); // ms
    static uint32_t GetStartOnTape(int file);   // also of the one behind the last
    static const char *GetTapeFile(int file);
};
