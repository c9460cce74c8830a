#pragma once

#include "modelinfo/BaseModelInfo.h"

namespace rw {
struct Clump;
}

// A frame of a model and the number by which the game asks for it.
struct RwObjectNameIdAssocation {
    const char *name; // a list ends with null
    int32_t id;
    uint32_t flags;
};

// A model of many parts.
class CClumpModelInfo : public CBaseModelInfo {
public:
    rw::Clump *m_clump = nullptr;
    char *m_animFileName = nullptr; // until it is a number
    int32_t m_animFileIndex = -1;

    explicit CClumpModelInfo(ModelInfoType type = MITYPE_CLUMP) : CBaseModelInfo(type) {}

    int GetAnimFileIndex() override { return m_animFileIndex; }
    virtual void SetClump(rw::Clump *clump) = 0; // takes a loaded one over
};
