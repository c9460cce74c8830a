#include "Peek.h"

#include "core/files/FileMgr.h"
#include "text/Text.h"

#include <set>

// The game's own letters, in UTF-8.
static std::string ToUtf8(const wchar *text) {
    std::string result;
    for(const char *s = UnicodeToAscii(text); *s; s++) {
        const uint8_t c = static_cast<uint8_t>(*s);
        if(c < 128)
            result += *s;
        else {
            result += static_cast<char>(0xC0 | c >> 6);
            result += static_cast<char>(0x80 | (c & 0x3F));
        }
    }
    return result;
}

static bool Print(const PeekFile &file, const Facts &facts) {
    CFileMgr::Initialise();
    const bool isWhole = TheText.LoadFile(file.path.c_str());
    for(int i = 0; i < TheText.GetNumBlocks(); i++)
        facts.At("blocks", i).Say("name", TheText.GetBlockName(i));
    for(const CKeyEntry &entry : TheText.GetMainKeys().entries) {
        const CTextKey key(entry.key, sizeof(entry.key));
        facts.Say(key.text, ToUtf8(TheText.Get(key)));
    }
    return isWhole;
}

static const RegisterPeekFormat texts({ "texts", { ".gxt" }, Print });
