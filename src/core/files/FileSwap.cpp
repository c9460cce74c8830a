#include "core/files/FileSwap.h"

#include <cstdio>
#include <cstdlib>
#include <string>

#include <sys/stat.h>
#include <unistd.h>

static bool WriteWhole(const std::string &name, const void *data, size_t size, const struct stat *old) {
    FILE *file = fopen(name.c_str(), "wb");
    if(!file)
        return false;
    if(old && fchmod(fileno(file), old->st_mode & 0777) != 0) {
        // Some disks know no rights; then there are none to keep.
    }
    const bool isWritten = fwrite(data, 1, size, file) == size && fflush(file) == 0 && fsync(fileno(file)) == 0;
    return fclose(file) == 0 && isWritten;
}

bool ReplaceFile(const char *name, const void *data, size_t size) {
    // Where the name is a link, the file behind it is the one to replace.
    char *resolved = realpath(name, nullptr);
    const std::string target = resolved ? resolved : name;
    free(resolved);

    struct stat old;
    const bool hasOld = stat(target.c_str(), &old) == 0;
    const std::string beside = target + ".new" + std::to_string(getpid()); // two games may save at once
    if(WriteWhole(beside, data, size, hasOld ? &old : nullptr) && rename(beside.c_str(), target.c_str()) == 0)
        return true;
    unlink(beside.c_str());
    return false;
}
