#pragma once

#include <cstdint>

// What an archive holds. The directory file lies beside the archive and is an array of DirectoryInfo. Names are found
// by looking at one entry after the other; the streaming keeps its files by id instead.
class CDirectory {
public:
    struct DirectoryInfo {
        uint32_t offset; // sectors from the start of the archive
        uint32_t size;   // sectors
        char name[24];   // with its ending, in any letter case; no end mark when it is full
    };

    explicit CDirectory(int capacity);
    ~CDirectory();
    CDirectory(const CDirectory &) = delete;

    // The first entry of a name wins. The archive's number goes into the upper eight bits of the offset.
    void AddItem(const DirectoryInfo &entry);
    void AddItem(const DirectoryInfo &entry, int archive);

    void ReadDirFile(const char *path);  // adds its entries; nothing without such a file
    bool WriteDirFile(const char *path); // true when it is whole

    bool FindItem(const char *name, uint32_t &offset, uint32_t &size) const; // untouched when false

    DirectoryInfo *entries;
    int32_t maxEntries;
    int32_t numEntries = 0;
};

static_assert(sizeof(CDirectory::DirectoryInfo) == 32, "stored in files");
