#pragma once

#include "modelinfo/AnimFile.h"
#include "modelinfo/BaseModelInfo.h"

namespace rw {
struct Atomic;
struct Clump;
struct Frame;
} // namespace rw

// A frame of a model and the number by which the game asks for it.
struct RwObjectNameIdAssocation {
    const char *name; // a list ends with null
    int32_t id;
    uint32_t flags;
};
const uint32_t FRAME_FLAG_NO_HIERARCHY_ID = 0x1;

// A model of many parts.
class CClumpModelInfo : public CBaseModelInfo {
public:
    rw::Clump *m_clump = nullptr;
    CAnimFile m_animFile;

    explicit CClumpModelInfo(ModelInfoType type = MITYPE_CLUMP) : CBaseModelInfo(type) {}

    void DeleteRwObject() override;
    rw::Object *CreateInstance() override;
    rw::Object *CreateInstance(rw::Matrix *matrix) override;
    rw::Object *GetRwObject() override;
    virtual void SetClump(rw::Clump *clump); // takes a loaded one over

    void SetAnimFile(const char *name) override { m_animFile.SetName(name); }
    void ConvertAnimFileIndex() override { m_animFile.ConvertToIndex(m_clump ? 1 : 0); }
    int GetAnimFileIndex() override { return m_animFile.GetIndex(); }

    // Gives the frames their numbers; in any letter case, and none gets two.
    void SetFrameIds(const RwObjectNameIdAssocation *list);

    // Frames of an instance by number.
    static rw::Frame *GetFrameFromId(rw::Clump *clump, int id);       // null when there is none
    static void FillFrameArray(rw::Clump *clump, rw::Frame **frames); // room for the largest id of the list

    // For RpClumpForAllAtomics(); the data is the callback.
    static rw::Atomic *SetAtomicRendererCB(rw::Atomic *atomic, void *callback);

protected:
    rw::Frame *FindFrameWithoutId(const char *name) const; // in any letter case
};
