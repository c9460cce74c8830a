#pragma once

#include "extras/settings/IniLibrary.h"

#include <cstddef>
#include <cstdint>

// The player's settings as they stand in Pelto.ini in his folder, for those who load and save a part of them. What
// nobody here knows, and his comments, stay as he wrote them.
//
// A read leaves the value alone when the file has no such key; its owner has set the default before. Whole numbers may
// be written in hexadecimal (0x) and octal (0).

extern inifile::INIStructure cfg;

bool ReadSettingsFile(); // fills cfg; false, and an empty cfg, when there is no file
bool WriteSettingsFile();
bool AreSettingsLost(); // the last time it could not write them: the disk is full, or the folder not the player's own

bool ReadIniIfExists(const char *section, const char *key, uint32_t *value);
bool ReadIniIfExists(const char *section, const char *key, int32_t *value);
bool ReadIniIfExists(const char *section, const char *key, uint8_t *value);
bool ReadIniIfExists(const char *section, const char *key, int8_t *value);
bool ReadIniIfExists(const char *section, const char *key, bool *value);
bool ReadIniIfExists(const char *section, const char *key, float *value); // a finite number, or nothing happens
bool ReadIniIfExists(const char *section, const char *key, char *text, size_t size);

void StoreIni(const char *section, const char *key, uint32_t value);
void StoreIni(const char *section, const char *key, int32_t value);
void StoreIni(const char *section, const char *key, uint8_t value);
void StoreIni(const char *section, const char *key, int8_t value);
void StoreIni(const char *section, const char *key, bool value);
void StoreIni(const char *section, const char *key, float value);
void StoreIni(const char *section, const char *key, const char *text);
