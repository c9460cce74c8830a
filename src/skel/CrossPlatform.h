#pragma once

#include "core/files/WideChar.h"

#include <cstdint>
#include <cstdio>
#include <ctime>

#include <dirent.h>

// Data files name each other in any letter case and with backslashes. These functions find what is meant on a disk
// that tells letter cases apart, and stand in for the few other calls of the platform that the game was written for.
// Main thread only.

// The path as it is spelled on disk, with '/' between its parts; free() it. A name that nothing on disk matches stays
// as it was written. Null only when checkPathFirst is true and the path exists exactly as written: then use that.
char *casepath(const char *path, bool checkPathFirst = true);

FILE *_fcaseopen(const char *path, const char *mode);
int _caserename(const char *from, const char *to); // -1 when there is a file `to` already, in any letter case

struct WIN32_FIND_DATA {
    char extension[32];      // wanted end of the name, in any letter case; empty takes every file
    char folder[1024];       // as spelled on disk
    char cFileName[256];     // the file last found, without its folder
    int64_t ftLastWriteTime; // seconds since 1970, UTC
};

// Lists the files of "folder\*.ending". Null when there are none; else closedir() the result when done.
DIR *FindFirstFile(const char *pattern, WIN32_FIND_DATA *data);
int FindNextFile(DIR *listing, WIN32_FIND_DATA *data); // 1 when another file was found

struct SYSTEMTIME {
    uint16_t wYear;
    uint16_t wMonth;     // 1 to 12
    uint16_t wDayOfWeek; // 0 is Sunday
    uint16_t wDay;
    uint16_t wHour;
    uint16_t wMinute;
    uint16_t wSecond;
    uint16_t wMilliseconds; // written by nobody
};

void GetLocalTime_CP(SYSTEMTIME *out);
void FileTimeToSystemTime(const int64_t *seconds, SYSTEMTIME *out); // UTC
void tmToSystemTime(const tm *time, SYSTEMTIME *out);

// The date as the user's language writes it. The locale, the flags and the format are not looked at.
int GetDateFormat(int locale, int flags, const SYSTEMTIME *time, const char *format, char *out, int size);
char *strdate(char *out); // today as "03/05/04", 9 bytes
char *_strdate(char *out);

char *strupr(char *text);
char *strlwr(char *text);
char *trim(char *text);                // cuts white space from the end; null stays null
wchar *AllocUnicode(const char *text); // free() it
