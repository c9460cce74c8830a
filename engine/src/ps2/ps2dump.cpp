// Looks into packets, for people.

#include "ps2/ps2geometry.h"
#include "ps2/ps2packets.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>

namespace rw {
namespace ps2 {

struct Tag {
    // The first two words are the DMA tag proper, the other two are codes for the vector unit's
    // interface.
    uint32 words[4];
    uint32 type;
    uint32 count; // quadwords of data
    const uint8 *data;
};

// Calls visit(tag) for each tag up to the one that returns. Lengths come out of a file: none leads out of the block.
template <class Visit>
static void walkChain(const InstanceData *instance, Visit visit) {
    // Cuts a tag's data at the end of the block. In a block of 160 bytes, 8 quadwords from offset
    // 96 become 4. When nothing is left the count is 0 and the pointer is merely a valid one, not
    // to be read through.
    const auto limit = [instance](Tag &tag, uint32 offset) {
        const uint32 left = offset < instance->dataSize ? (instance->dataSize - offset) / QUADWORD : 0;
        tag.count = std::min(tag.count, left);
        tag.data = instance->data + (left > 0 ? offset : 0);
    };
    // `offset` never passes dataSize, because it grows by a quadword that was checked and by
    // counts already cut. The unsigned difference relies on that: it would wrap otherwise.
    for(uint32 offset = 0; instance->dataSize - offset >= uint32(QUADWORD);) {
        Tag tag;
        memcpy(tag.words, instance->data + offset, QUADWORD);
        tag.type = tag.words[0] & DMA_TYPE;
        tag.count = tag.words[0] & 0xFFFF;
        offset += QUADWORD;
        if(tag.type == DMA_REF) {
            // The address counts quadwords from the start of the block. In 32 bits 0x10000000 * 16
            // would wrap to 0 and look valid, hence the wider product. Data lies elsewhere, so the
            // next tag follows directly.
            limit(tag, std::min<uint64>(uint64(tag.words[1]) * QUADWORD, instance->dataSize));
        } else if(tag.type == DMA_CNT || tag.type == DMA_RET) {
            limit(tag, offset);
            // Data follows its tag, so the next tag comes after it.
            offset += tag.count * QUADWORD;
        } else {
            fprintf(stderr, "error: unknown DMAtag %X\n", tag.words[0]);
            return;
        }
        visit(tag);
        if(tag.type == DMA_RET)
            return;
    }
}

// Changes nothing in the packets: it only looks for a REF tag. Without any, as in an empty block,
// the result is 1, and writeNativeData() stores it with the mesh.
int32 unfixDmaOffsets(const InstanceData *instance) {
    bool refers = false;
    walkChain(instance, [&](const Tag &tag) { refers |= tag.type == DMA_REF; });
    return !refers;
}

// Shows the count as it stands in the tag, which can be greater than what walkChain() lets through
// in tag.count. Only three names are needed, as other types never reach the visitor.
void printDMA(const InstanceData *instance) {
    walkChain(instance, [](const Tag &tag) {
        const char *name = tag.type == DMA_CNT ? "CNT" : tag.type == DMA_REF ? "REF" : "RET";
        printf("%s %04x %08x\n%s", name, tag.words[0] & 0xFFFF, tag.words[1], tag.type == DMA_RET ? "\n" : "");
    });
}

// ---------------------------------------------------------------- codes of the vector unit's interface

static const struct {
    VIFCode code;
    const char *name;
} vifCodes[] = {
    { VIF_NOP, "VIF_NOP" },           { VIF_STCYCL, "VIF_STCYCL" },     { VIF_OFFSET, "VIF_OFFSET" },
    { VIF_BASE, "VIF_BASE" },         { VIF_ITOP, "VIF_ITOP" },         { VIF_STMOD, "VIF_STMOD" },
    { VIF_MSKPATH3, "VIF_MSKPATH3" }, { VIF_MARK, "VIF_MARK" },         { VIF_FLUSHE, "VIF_FLUSHE" },
    { VIF_FLUSH, "VIF_FLUSH" },       { VIF_FLUSHA, "VIF_FLUSHA" },     { VIF_MSCAL, "VIF_MSCAL" },
    { VIF_MSCALF, "VIF_MSCALF" },     { VIF_MSCNT, "VIF_MSCNT" },       { VIF_STMASK, "VIF_STMASK" },
    { VIF_STROW, "VIF_STROW" },       { VIF_STCOL, "VIF_STCOL" },       { VIF_MPG, "VIF_MPG" },
    { VIF_DIRECT, "VIF_DIRECT" },     { VIF_DIRECTHL, "VIF_DIRECTHL" }, { VIF_UNPACK, "VIF_UNPACK" },
};

// Words of data behind a code.
static uint32 getDataLength(VIFCode code, uint32 word) {
    // The count has 8 bits, and 0 in it stands for 256.
    const uint32 count = word >> 16 & 0xFF ? word >> 16 & 0xFF : 256, immediate = word & 0xFFFF;
    switch(code) {
    case VIF_STMASK: return 1;
    case VIF_STROW:
    case VIF_STCOL: return 4;
    case VIF_MPG: return 2 * count;
    case VIF_DIRECT:
    case VIF_DIRECTHL: return 4 * immediate;
    case VIF_UNPACK: {
        // Bits 26 and 27 hold the components less one, bits 24 and 25 the width. Five vertices of
        // three 8-bit components are 120 bits, rounded up to 4 words.
        const uint32 numComponents = (word >> 26 & 3) + 1, bits = 32 >> (word >> 24 & 3);
        return (count * numComponents * bits + 31) / 32;
    }
    default: return 0;
    }
}

// Returns how many words of data the caller has to skip.
static uint32 printCode(uint32 word) {
    const uint32 byte = word >> 24 & 0x7F; // the uppermost bit asks for an interrupt
    // The low bits of an unpack carry its format, so a whole range of bytes, 0x68 and 0x6E among
    // them, shares one entry of the table.
    const VIFCode code = byte >= VIF_UNPACK ? VIF_UNPACK : VIFCode(byte);
    const auto *known =
        std::find_if(std::begin(vifCodes), std::end(vifCodes), [code](const auto &c) { return c.code == code; });
    // The length is unknown too, so the next word is tried as a code.
    if(known == std::end(vifCodes)) {
        printf("\tUnknown VIFcode %08X\n", word);
        return 0;
    }
    printf("\t%08X %s\n", word, known->name);
    const uint32 length = getDataLength(code, word);
    // Data of VIF_MPG is skipped as well, only without the message.
    if(length > 0 && code != VIF_MPG)
        printf("\t...skipping...\n");
    return length;
}

void printDMAVIF(const InstanceData *instance) {
    walkChain(instance, [](const Tag &tag) {
        const char *name = tag.type == DMA_CNT ? "DMAcnt" : tag.type == DMA_REF ? "DMAref" : "DMAret";
        printf("%s %04x %08x\n", name, tag.words[0] & 0xFFFF, tag.words[1]);
        // The rest of the tag is sent before its data.
        const uint32 numWords = 2 + tag.count * 4;
        // Words 0 and 1 come from the tag, later ones from its data. That way an unpack code in a
        // REF tag meets the data that the tag refers to.
        for(uint32 i = 0; i < numWords; i++) {
            uint32 word = tag.words[2 + i % 2];
            if(i >= 2)
                memcpy(&word, tag.data + (i - 2) * 4, sizeof(word));
            // Steps over the data of the code. If it claims more than there is, the loop simply
            // ends; nothing beyond numWords is read.
            i += printCode(word);
        }
        if(tag.type == DMA_RET)
            printf("\n");
    });
}

void MatPipeline::dump() const {
    // The attributes and buffer sizes belong to pipelines of this platform only.
    if(platform != PLATFORM_PS2)
        return;
    printf("%x %x\n", pluginID, pluginData);
    for(int32 i = 0; i < MAX_ATTRIBS; i++)
        if(attribs[i])
            printf("%d %s: %x\n", i, attribs[i]->name, attribs[i]->unpack);
    // The vertex count is not stored but worked out: the default pipeline has 276 quadwords at 4 a
    // vertex, so 69, printed as 45 in hexadecimal.
    printf("stride: %x\nvertcount: %x\ntriSCount: %x\ntriLCount: %x\nvifOffset: %x\n\n", stride,
           stride ? vifOffset / stride : 0, triSCount, triLCount, vifOffset);
}

} // namespace ps2
} // namespace rw
