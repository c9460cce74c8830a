#pragma once

#include "core/files/TextKey.h"
#include "core/files/WideChar.h"

#include <cstddef>
#include <cstdint>
#include <vector>

// Everything that the player reads, looked up by short keys. One language file is open to the game: its main block from
// the start to the end, and beside it the block of one mission. A text stays where it is until the next Load, Unload or
// LoadMissionText, which first take back every message on the screen.

struct CKeyEntry {
    uint32_t valueOffset; // bytes from the start of the texts
    char key[CTextKey::LENGTH];
};

// One block: keys in the order of their bytes, and the texts that they name.
class CTextBlock {
public:
    void Unload() { *this = CTextBlock(); }
    wchar *Search(const char *key); // null when it is not there

    std::vector<CKeyEntry> keys;
    std::vector<wchar> chars; // never without a zero at the end
};

class CText {
public:
    CText();
    CText(const CText &) = delete;
    CText &operator=(const CText &) = delete;

    void Load(); // in the language of the menus; in English when that file is missing
    void Unload();
    // Never null: an unknown key gives "KEY missing", which is good until the next unknown key.
    wchar *Get(const char *key);
    void LoadMissionText(const char *name);
    void GetNameOfLoadedMissionText(char *outName) const; // CTextKey::LENGTH + 1 characters

    // For tools, which show a file as a whole.
    const CTextBlock &GetMainBlock() const { return m_main; }
    int GetNumBlocks() const { return m_numOffsets; }
    CTextKey GetBlockName(int i) const { return CTextKey(m_offsets[i].name, sizeof(m_offsets[i].name)); }
    bool LoadFile(const char *path); // the main block of any language file; false when it is damaged

    static const int MAX_BLOCKS = 90;

private:
    struct BlockOffset {
        char name[CTextKey::LENGTH];
        uint32_t offset; // in the file, of the name that stands before the block
    };
    bool ReadBlock(int file, CTextBlock &block, bool takeTable);
    void ReadTable(int file, int32_t size);
    void UnloadMission();

    CTextBlock m_main;
    CTextBlock m_mission;
    bool m_isTableLoaded = false;
    bool m_isMissionLoaded = false;
    CTextKey m_missionName;
    BlockOffset m_offsets[MAX_BLOCKS];
    int16_t m_numOffsets = 0;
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
