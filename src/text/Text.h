#pragma once

#include "core/files/TextKey.h"
#include "core/files/WideChar.h"

#include <cstddef>
#include <cstdint>
#include <vector>

// Everything that the player reads, looked up by short keys. One language file is open to the game: its main block from
// the start to the end, and beside it the block of one mission. A text stays where it is until the next Load, Unload or
// LoadMissionText: whoever calls one of them while a game runs first takes back all messages, which point to texts.

struct CKeyEntry {
    uint32_t valueOffset; // bytes from the start of the texts
    char key[CTextKey::LENGTH];
};

// The texts of one block, and the keys that name them, in the order of their bytes.
using CData = std::vector<wchar>; // never without a zero at the end

class CKeyArray {
public:
    wchar *Search(const char *key, CData &data) const; // null when it is not there
    const CKeyEntry *BinarySearch(const char *key) const;

    std::vector<CKeyEntry> entries;
};

// Where the blocks stand in the file.
class CMissionTextOffsets {
public:
    static const int MAX_MISSION_TEXTS = 90;
    struct Entry {
        char name[CTextKey::LENGTH];
        uint32_t offset; // of the name that stands before the block
    };
    Entry data[MAX_MISSION_TEXTS];
    int16_t size = 0;
};

class CText {
public:
    CText();
    CText(const CText &) = delete;
    CText &operator=(const CText &) = delete;

    static bool HasLanguage(int32_t language); // eLanguage: its file is there; English always is
    void Load();                               // in the language of the menus; in English when that file is missing
    void Unload();
    // Never null: an unknown key gives "KEY missing", which is good until the next unknown key.
    wchar *Get(const char *key);
    wchar *Find(const char *key);              // null for an unknown key
    CTextKey FindKey(const wchar *text) const; // by where it lies; empty for what is no text of the file
    void LoadMissionText(const char *name);
    void GetNameOfLoadedMissionText(char *outName) const; // CTextKey::LENGTH + 1 characters

    // For tools, which show a file as a whole.
    const CKeyArray &GetMainKeys() const { return m_mainKeys; }
    int GetNumBlocks() const { return m_missionOffsets.size; }
    CTextKey GetBlockName(int i) const { return CTextKey(m_missionOffsets.data[i].name, CTextKey::LENGTH); }
    bool LoadFile(const char *path); // the main block of any language file; false when it is damaged

private:
    bool ReadBlock(int file, CKeyArray &keys, CData &data, bool takeTable);
    void ReadTable(int file, int32_t size);
    void UnloadMission();
    void LoadStandIns(const char *fileName);

    CKeyArray m_mainKeys, m_missionKeys, m_standInKeys; // what stands in for missing ones
    CData m_mainData, m_missionData, m_standInData;
    bool m_isTableLoaded = false;
    bool m_isMissionLoaded = false;
    CTextKey m_missionName;
    CMissionTextOffsets m_missionOffsets;
    const char *m_fileName = nullptr; // of the language in use, in the folder of texts
};

extern CText TheText;

// ---------------------------------------------------------------- strings of the game's characters

// Codes up to 127 are ASCII, the others number the further letters of the fonts.

void AsciiToUnicode(const char *src, wchar *dst);
void UnicodeStrcpy(wchar *dst, const wchar *src);
void TextCopy(wchar *dst, const wchar *src);
void UnicodeStrcat(wchar *dst, const wchar *src);
int UnicodeStrlen(const wchar *s);
void UnicodeMakeUpperCase(wchar *dst, const wchar *src); // 'a' to 'z' only

// Each has its own buffer, which the next call overwrites. At most 255 characters; '#' stands for what has no place.
char *UnicodeToAscii(const wchar *s);
char *UnicodeToAsciiForSaveLoad(const wchar *s);
