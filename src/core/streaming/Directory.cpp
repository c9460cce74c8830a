#include "core/streaming/Directory.h"

#include "core/debug/Debug.h"
#include "core/files/FileMgr.h"

#include <strings.h>

CDirectory::CDirectory(int capacity) : entries(new DirectoryInfo[capacity]), maxEntries(capacity) {}

CDirectory::~CDirectory() { delete[] entries; }

void CDirectory::AddItem(const DirectoryInfo &entry) {
    uint32_t offset, size;
    if(FindItem(entry.name, offset, size) || !KX7_CHECK(numEntries < maxEntries))
        return;
    entries[numEntries++] = entry;
}

void CDirectory::AddItem(const DirectoryInfo &entry, int archive) {
    DirectoryInfo inArchive = entry;
    inArchive.offset |= static_cast<uint32_t>(archive) << 24;
    AddItem(inArchive);
}

void CDirectory::ReadDirFile(const char *path) {
    const int fd = CFileMgr::OpenFile(path, "rb");
    if(fd <= 0)
        return;
    DirectoryInfo entry{};
    while(CFileMgr::Read(fd, &entry, sizeof(entry)) > 0) {
        AddItem(entry);
        entry = {}; // a last entry that is cut off ends in zeros
    }
    CFileMgr::CloseFile(fd);
}

bool CDirectory::WriteDirFile(const char *path) {
    const int fd = CFileMgr::OpenFileForWriting(path);
    if(fd <= 0)
        return false;
    const int size = numEntries * static_cast<int>(sizeof(DirectoryInfo));
    const bool isWritten = CFileMgr::Write(fd, entries, size) == size;
    return CFileMgr::CloseFile(fd) == 0 && isWritten;
}

bool CDirectory::FindItem(const char *name, uint32_t &offset, uint32_t &size) const {
    for(int i = 0; i < numEntries; i++) {
        if(strncasecmp(entries[i].name, name, sizeof(entries[i].name)) != 0)
            continue;
        offset = entries[i].offset;
        size = entries[i].size;
        return true;
    }
    return false;
}
