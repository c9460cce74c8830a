#include "core/files/FileSwap.h"

#include <cstdio>
#include <cstdlib>
#include <string>

#include <sys/stat.h>
#include <unistd.h>

static eFileSwap WriteWhole(const std::string &name, const void *data, size_t size, const struct stat *old) {
    FILE *file = fopen(name.c_str(), "wb");
    if(!file)
        return FILESWAP_NOT_CREATED;
    if(old && fchmod(fileno(file), old->st_mode & 0777) != 0) {
        // Some disks know no rights; then there are none to keep.
    }
    const bool isWritten = fwrite(data, 1, size, file) == size && fflush(file) == 0 && fsync(fileno(file)) == 0;
    const bool isClosed = fclose(file) == 0;
    return !isWritten ? FILESWAP_NOT_WRITTEN : !isClosed ? FILESWAP_NOT_CLOSED : FILESWAP_DONE;
}

bool ReplaceFile(const char *name, const void *data, size_t size) {
    return SwapFile(name, data, size) == FILESWAP_DONE;
}

eFileSwap SwapFile(const char *name, const void *data, size_t size) {
    // Where the name is a link, the file behind it is the one to replace.
    char *resolved = realpath(name, nullptr);
    const std::string target = resolved ? resolved : name;
    free(resolved);

    struct stat old;
    const bool hasOld = stat(target.c_str(), &old) == 0;
    const std::string beside = target + ".new" + std::to_string(getpid()); // two games may save at once
    eFileSwap result = WriteWhole(beside, data, size, hasOld ? &old : nullptr);
    if(result == FILESWAP_DONE && rename(beside.c_str(), target.c_str()) != 0)
        result = FILESWAP_NOT_CREATED;
    if(result != FILESWAP_DONE)
        unlink(beside.c_str());
    return result;
}
