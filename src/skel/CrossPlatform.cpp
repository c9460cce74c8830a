#include "skel/CrossPlatform.h"

#include "core/debug/Debug.h"

#include <cctype>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <string>

#include <langinfo.h>
#include <strings.h>
#include <sys/stat.h>
#include <unistd.h>

static std::string CutBlanksAtEnd(std::string text) {
    text.erase(text.find_last_not_of(" \t\n\v\f\r") + 1);
    return text;
}

// The name in this folder that is the wanted one in some letter case; empty when there is none. A name exactly as
// wanted wins: a folder may hold both "Save" and "save".
static std::string FindName(DIR *folder, const std::string &wanted) {
    std::string found;
    while(const dirent *entry = readdir(folder)) {
        if(wanted == entry->d_name)
            return wanted;
        if(found.empty() && strcasecmp(entry->d_name, wanted.c_str()) == 0)
            found = entry->d_name;
    }
    return found;
}

char *casepath(const char *path, bool checkPathFirst) {
    if(checkPathFirst && access(path, F_OK) == 0)
        return nullptr;

    const std::string rest = CutBlanksAtEnd(path); // arguments in data files end in blanks
    const bool isAbsolute = !rest.empty() && (rest[0] == '/' || rest[0] == '\\');
    std::string result = isAbsolute ? "" : ".";
    bool isKnown = true; // so far every part of the path was found
    size_t begin = 0;
    for(;;) {
        const size_t end = rest.find_first_of("/\\", begin);
        std::string component = rest.substr(begin, end - begin);
        if(!component.empty()) {
            DIR *folder = isKnown ? opendir(result.empty() ? "/" : result.c_str()) : nullptr;
            if(!folder) // one may enter some folders without being shown what is in them
                isKnown = isKnown && access((result + "/" + component).c_str(), F_OK) == 0;
            else {
                const std::string found = FindName(folder, component);
                closedir(folder);
                isKnown = !found.empty();
                if(isKnown)
                    component = found;
                else
                    kx7_debug("[DBG]: casepath couldn't find dir/file \"%s\", full path was %s\n", component.c_str(),
                              path);
            }
            result += "/" + component;
        }
        if(end == std::string::npos) {
            if(component.empty()) // the path ended in a separator
                result += "/";
            return strdup(result.c_str());
        }
        begin = end + 1;
    }
}

// The path to open: as written when that exists, else as spelled on disk.
static std::string CorrectedPath(const char *path) {
    char *corrected = casepath(path, true);
    const std::string result = corrected ? corrected : path;
    free(corrected);
    return result;
}

FILE *_fcaseopen(const char *path, const char *mode) {
    FILE *file = fopen(CorrectedPath(path).c_str(), mode);
    struct stat status;
    if(file && fstat(fileno(file), &status) == 0 && S_ISDIR(status.st_mode)) {
        fclose(file); // an empty name in a data file stands for the folder, which opens and cannot be read
        errno = EISDIR;
        return nullptr;
    }
    return file;
}

int _caserename(const char *from, const char *to) {
    const std::string target = CorrectedPath(to);
    if(access(target.c_str(), F_OK) == 0) {
        errno = EEXIST;
        return -1;
    }
    return rename(CorrectedPath(from).c_str(), target.c_str());
}

// Copies a text that must arrive whole: half a folder's name is another folder.
template <size_t N>
static bool CopyWhole(char (&out)[N], const std::string &text) {
    if(text.size() >= N)
        return false;
    memcpy(out, text.c_str(), text.size() + 1);
    return true;
}

DIR *FindFirstFile(const char *pattern, WIN32_FIND_DATA *data) {
    const std::string text = pattern;
    const size_t star = text.find('*');
    const std::string folder = text.substr(0, star);
    const std::string suffix =
        star == std::string::npos ? "" : text.substr(star + 1, text.find('*', star + 1) - star - 1);
    if(!CopyWhole(data->folder, CorrectedPath(folder.c_str())) || !CopyWhole(data->extension, suffix))
        return nullptr;
    DIR *listing = opendir(data->folder);
    if(listing && !FindNextFile(listing, data)) {
        closedir(listing);
        return nullptr;
    }
    return listing;
}

static bool EndsWith(const char *name, const char *suffix) {
    const size_t nameLength = strlen(name);
    const size_t suffixLength = strlen(suffix);
    return nameLength >= suffixLength && strcasecmp(name + nameLength - suffixLength, suffix) == 0;
}

int FindNextFile(DIR *listing, WIN32_FIND_DATA *data) {
    while(const dirent *entry = readdir(listing)) {
        const bool canBeFile = entry->d_type == DT_REG || entry->d_type == DT_LNK || entry->d_type == DT_UNKNOWN;
        if(!canBeFile || !EndsWith(entry->d_name, data->extension))
            continue;
        struct stat status;
        const bool isThere = fstatat(dirfd(listing), entry->d_name, &status, 0) == 0; // false for a link to nothing
        if(!isThere || S_ISDIR(status.st_mode) || !CopyWhole(data->cFileName, entry->d_name))
            continue;
        data->ftLastWriteTime = status.st_mtime;
        return 1;
    }
    return 0;
}

void tmToSystemTime(const tm *time, SYSTEMTIME *out) {
    out->wYear = time->tm_year + 1900;
    out->wMonth = time->tm_mon + 1;
    out->wDayOfWeek = time->tm_wday;
    out->wDay = time->tm_mday;
    out->wHour = time->tm_hour;
    out->wMinute = time->tm_min;
    out->wSecond = time->tm_sec;
}

void GetLocalTime_CP(SYSTEMTIME *out) {
    const time_t now = time(nullptr);
    tmToSystemTime(localtime(&now), out);
}

void FileTimeToSystemTime(const int64_t *seconds, SYSTEMTIME *out) {
    const time_t when = *seconds;
    const time_t epoch = 0;
    const tm *fields = gmtime(&when);
    tmToSystemTime(fields ? fields : gmtime(&epoch), out); // a year that fits in no int comes from a damaged disk
}

int GetDateFormat(int, int, const SYSTEMTIME *time, const char *, char *out, int size) {
    if(size <= 0)
        return 0;
    tm fields = {};
    fields.tm_year = time->wYear - 1900;
    fields.tm_mon = time->wMonth - 1;
    fields.tm_wday = time->wDayOfWeek;
    fields.tm_mday = time->wDay;
    fields.tm_hour = time->wHour;
    fields.tm_min = time->wMinute;
    fields.tm_sec = time->wSecond;
    const size_t length = strftime(out, size, nl_langinfo(D_FMT), &fields);
    out[length] = '\0'; // what did not fit leaves anything behind
    return static_cast<int>(length);
}

char *strdate(char *out) {
    const time_t now = time(nullptr);
    strftime(out, 10, "%m/%d/%y", localtime(&now));
    return out;
}

char *_strdate(char *out) { return strdate(out); }

char *strupr(char *text) {
    for(char *c = text; *c; c++)
        *c = static_cast<char>(toupper(static_cast<unsigned char>(*c)));
    return text;
}

char *strlwr(char *text) {
    for(char *c = text; *c; c++)
        *c = static_cast<char>(tolower(static_cast<unsigned char>(*c)));
    return text;
}

char *trim(char *text) {
    if(text) {
        size_t length = strlen(text);
        while(length > 0 && isspace(static_cast<unsigned char>(text[length - 1])))
            text[--length] = '\0';
    }
    return text;
}

wchar *AllocUnicode(const char *text) {
    const size_t size = strlen(text) + 1;
    wchar *wide = static_cast<wchar *>(malloc(size * sizeof(wchar)));
    for(size_t i = 0; i < size; i++)
        wide[i] = static_cast<unsigned char>(text[i]);
    return wide;
}
