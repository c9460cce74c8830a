#include "core/menu/SettingsFile.h"

#include "core/debug/Debug.h"
#include "skel/System.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>

inifile::INIStructure cfg;

// Asked for when it is needed: the folder's name is not known before main.
static std::string FileName() {
    const char *folder = _psGetUserFilesFolder();
    return folder && *folder ? std::string(folder) + "/Pelto.ini" : "";
}

bool ReadSettingsFile() {
    cfg.clear();
    const std::string name = FileName();
    return !name.empty() && inifile::INIFile(name).read(cfg);
}

static bool areLost;

bool WriteSettingsFile() {
    const std::string name = FileName();
    const bool isWritten = !name.empty() && inifile::INIWriter(name) << cfg;
    if(!isWritten && !areLost)
        kx7_usererror("%s cannot be written: settings last until the game ends", name.c_str());
    areLost = !isWritten;
    return isWritten;
}

bool AreSettingsLost() { return areLost; }

// ---------------------------------------------------------------- one value

static const char *Find(const char *section, const char *key) {
    const inifile::INISection *keys = cfg.find(section);
    const std::string *text = keys ? keys->find(key) : nullptr;
    return text ? text->c_str() : nullptr;
}

template <class T>
static bool ReadNumber(const char *section, const char *key, T *value) {
    const char *text = Find(section, key);
    if(text)
        *value = static_cast<T>(std::is_signed_v<T> ? strtol(text, nullptr, 0) : strtoul(text, nullptr, 0));
    return text != nullptr;
}

bool ReadIniIfExists(const char *section, const char *key, uint32_t *value) { return ReadNumber(section, key, value); }
bool ReadIniIfExists(const char *section, const char *key, int32_t *value) { return ReadNumber(section, key, value); }
bool ReadIniIfExists(const char *section, const char *key, uint8_t *value) { return ReadNumber(section, key, value); }
bool ReadIniIfExists(const char *section, const char *key, int8_t *value) { return ReadNumber(section, key, value); }

bool ReadIniIfExists(const char *section, const char *key, bool *value) {
    uint32_t number;
    const bool exists = ReadNumber(section, key, &number);
    if(exists)
        *value = number != 0;
    return exists;
}

bool ReadIniIfExists(const char *section, const char *key, float *value) {
    const char *text = Find(section, key);
    if(!text)
        return false;
    const float number = strtof(text, nullptr);
    if(std::isfinite(number))
        *value = number;
    return true;
}

bool ReadIniIfExists(const char *section, const char *key, char *buffer, size_t size) {
    const char *text = Find(section, key);
    if(text)
        snprintf(buffer, size, "%s", text);
    return text != nullptr;
}

void StoreIni(const char *section, const char *key, const char *text) { cfg[section][key] = text; }

void StoreIni(const char *section, const char *key, uint32_t value) {
    StoreIni(section, key, std::to_string(value).c_str());
}
void StoreIni(const char *section, const char *key, int32_t value) {
    StoreIni(section, key, std::to_string(value).c_str());
}
void StoreIni(const char *section, const char *key, uint8_t value) { StoreIni(section, key, uint32_t(value)); }
void StoreIni(const char *section, const char *key, int8_t value) { StoreIni(section, key, int32_t(value)); }
void StoreIni(const char *section, const char *key, bool value) { StoreIni(section, key, int32_t(value)); }

void StoreIni(const char *section, const char *key, float value) {
    char text[64]; // the largest has 39 digits before the point
    snprintf(text, sizeof(text), "%f", static_cast<double>(value));
    StoreIni(section, key, text);
}
