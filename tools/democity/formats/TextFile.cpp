/*
 * Writes texts as a table of blocks, then the main block, then one block for each mission. A block
 * lists its keys with the place of each text, followed by the texts as 16-bit letters. Places and
 * sizes stand ahead of what they describe, so the later parts are gathered in writers of their own
 * first.
 */
#include "formats/TextFile.h"

#include "base/Problem.h"

namespace democity {

// The game's letters behind ASCII are Latin-1 with gaps, numbered without them from 128 on.
static uint32_t GameCode(uint32_t letter) {
    // The place in this list is the code: Æ is at 4 and becomes 132. A letter put in between would
    // shift all that follow.
    static const char32_t letters[] = U"ÀÁÂÃÆÇÈÉÊËÌÍÎÏÒÓÔÕÙÚÛÜßàáâãæçèéêëìíîïòóôõùúûüÑñ¿";
    if(letter < 128)
        return letter;
    for(uint32_t i = 0; letters[i]; i++)
        if(letters[i] == letter)
            return 128 + i;
    Require(false, "the fonts have no letter U+%04X", letter);
    return 0;
}

static void WriteText(ByteWriter &out, const std::string &text) {
    for(size_t i = 0; i < text.size();) {
        const uint32_t first = uint8_t(text[i++]);
        uint32_t letter = first;
        // The first byte tells how many follow and keeps its low bits. É is C3 89: 3 shifted by
        // six, plus 9, is 0xC9, which GameCode() turns into 135.
        if(first >= 0xC0) {
            int more = first >= 0xE0 ? 2 : 1;
            letter = first & (0x3F >> more);
            while(more-- > 0 && i < text.size())
                letter = letter << 6 | (uint8_t(text[i++]) & 0x3F);
        }
        out.U16(GameCode(letter));
    }
    out.U16(0);
}

static void WriteBlock(ByteWriter &out, const TextBlock &block) {
    ByteWriter texts;
    out.Letters("TKEY");
    out.U32(uint32_t(block.size() * 12));
    for(const auto &[key, text] : block) { // sorted as the game searches them
        Require(key.size() <= 7, "the text key %s is too long", key.c_str());
        // Counted in bytes from the first text. A first text of three letters takes 8 with its
        // closing zero, so the second starts at 8.
        out.U32(uint32_t(texts.Data().size()));
        out.Field(key, 8);
        WriteText(texts, text);
    }
    out.Letters("TDAT");
    out.U32(uint32_t(texts.Data().size()));
    out.Raw(texts.Data());
}

Bytes WriteTextFile(const TextBlock &main, const std::map<std::string, TextBlock> &missions) {
    ByteWriter mainBlock, missionBlocks, file;
    WriteBlock(mainBlock, main);
    // An entry is 8 bytes of name and 4 of offset. Two missions make 36 bytes, and the main block
    // starts at 44.
    const size_t tableSize = 12 * (missions.size() + 1), mainStart = 8 + tableSize;
    file.Letters("TABL");
    file.U32(uint32_t(tableSize));
    file.Field("MAIN", 8);
    file.U32(uint32_t(mainStart));
    for(const auto &[name, block] : missions) {
        file.Field(name, 8);
        // Taken before the block is added, so it points at the mission's name, which the main
        // block does not have.
        file.U32(uint32_t(mainStart + mainBlock.Data().size() + missionBlocks.Data().size()));
        missionBlocks.Field(name, 8);
        WriteBlock(missionBlocks, block);
    }
    file.Raw(mainBlock.Data());
    file.Raw(missionBlocks.Data());
    return file.Take();
}

} // namespace democity
