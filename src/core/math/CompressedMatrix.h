#pragma once

#include "core/math/Matrix.h"

#pragma pack(push, 1)
// A matrix in 18 bytes, as replays and saved objects keep it. Angles are good to half a degree.
class CCompressedMatrixNotAligned {
    float m_posX, m_posY, m_posZ;
    int8_t m_rightX, m_rightY, m_rightZ; // times 127
    int8_t m_forwardX, m_forwardY, m_forwardZ;

public:
    void CompressFromFullMatrix(const CMatrix &m);
    void DecompressIntoFullMatrix(CMatrix &m) const; // does not write through to an attached engine matrix
};
#pragma pack(pop)
static_assert(sizeof(CCompressedMatrixNotAligned) == 18);
