#pragma once

// Saved games of other builds of this game: the same blocks, in other layouts.

enum eSaveType {             // bits
    SAVETYPE_CRANES = 1,     // the size of the block of cranes is ours
    SAVETYPE_WIDE = 2,       // pointers of 8 bytes
    SAVETYPE_CARS_OF_40 = 4, // bytes of a car in a garage
    SAVETYPE_CARS_OF_36 = 8,
    SAVETYPE_EXTRA_WORD = 16, // in the simple variables
    SAVETYPE_OURS = SAVETYPE_CRANES | SAVETYPE_CARS_OF_40,
};

int GetSaveType(const char *fileName);

// Rewrites the file in our own layout, unless it has that already, and keeps the old one beside it. False when it
// cannot; the file is untouched then.
bool FixSave(int slot, int type);
