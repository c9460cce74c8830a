#pragma once

// The long sound files: those of the data folder by name, the player's own by number.
class cMusicFiles {
public:
    static void Find(); // main thread, from the root of the data

    static const char *Get(const char *name); // its path on disk; "" for a missing one, which is named once
    static int GetNumUserFiles();
    static const char *GetUserFile(int number); // in order of their names, round and round
};
