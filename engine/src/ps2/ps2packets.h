#pragma once

// The words that packets are made of.

#include "rwbase.h"

namespace rw {
namespace ps2 {

// First word of a tag, with the number of quadwords in its lower half.
enum DMATag : uint32 {
    DMA_CNT = 0x10000000, // the data follows, then the next tag
    DMA_REF = 0x30000000, // the data lies where the second word says; the next tag follows
    DMA_RET = 0x60000000, // the data follows, then nothing
    DMA_TYPE = 0x70000000 // mask
};

// Codes for the interface of the vector unit; the uppermost byte says which.
enum VIFCode : uint32 {
    VIF_NOP = 0x00,
    VIF_STCYCL = 0x01,
    VIF_OFFSET = 0x02,
    VIF_BASE = 0x03,
    VIF_ITOP = 0x04,
    VIF_STMOD = 0x05,
    VIF_MSKPATH3 = 0x06,
    VIF_MARK = 0x07,
    VIF_FLUSHE = 0x10,
    VIF_FLUSH = 0x11,
    VIF_FLUSHA = 0x13,
    VIF_MSCAL = 0x14,
    VIF_MSCALF = 0x15,
    VIF_MSCNT = 0x17,
    VIF_STMASK = 0x20,
    VIF_STROW = 0x30,
    VIF_STCOL = 0x31,
    VIF_MPG = 0x4A,
    VIF_DIRECT = 0x50,
    VIF_DIRECTHL = 0x51,
    VIF_UNPACK = 0x60, // to 0x7F: with the number and the width of the components
};
constexpr uint32 vifCode(VIFCode code, uint32 rest = 0) { return code << 24 | rest; }

inline uint32 toQuadwords(uint32 bytes) { return (bytes + 15) / 16; }

} // namespace ps2
} // namespace rw
