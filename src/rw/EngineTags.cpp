#include "rw/EngineTags.h"

#include "fakerw/Rp.h"

int32_t CEngineTags::ms_atomicPluginOffset = -1;
int32_t CEngineTags::ms_framePluginOffset = -1;
int32_t CEngineTags::ms_clumpPluginOffset = -1;

namespace {

union AtomicData {
    CSimpleModelInfo *model;
    uint32_t id; // of a part of a clump
};

union FrameData {
    intptr_t id;
    CClumpModelInfo *model; // at the root of a clump
};

const uint32_t ID_ATOMIC_DATA = 0x253F200;
const uint32_t ID_CLUMP_DATA = 0x253F201;
const uint32_t ID_FRAME_DATA = 0x253F202;

template <class Data>
Data &DataOf(void *object, int32_t offset) {
    return *reinterpret_cast<Data *>(static_cast<uint8_t *>(object) + offset);
}
AtomicData &DataOf(RpAtomic *atomic) { return DataOf<AtomicData>(atomic, CEngineTags::ms_atomicPluginOffset); }
FrameData &DataOf(RwFrame *frame) { return DataOf<FrameData>(frame, CEngineTags::ms_framePluginOffset); }
int32_t &AlphaOf(RpClump *clump) { return DataOf<int32_t>(clump, CEngineTags::ms_clumpPluginOffset); }

template <class Data>
void *ClearData(void *object, int32_t offset, int32_t) {
    DataOf<Data>(object, offset) = {};
    return object;
}

template <class Data>
void *CopyData(void *dst, void *src, int32_t offset, int32_t) {
    DataOf<Data>(dst, offset) = DataOf<Data>(src, offset);
    return dst;
}

void *StartVisible(void *clump, int32_t offset, int32_t) {
    DataOf<int32_t>(clump, offset) = 255;
    return clump;
}

} // namespace

bool CEngineTags::PluginAttach() {
    ms_atomicPluginOffset = RpAtomicRegisterPlugin(sizeof(AtomicData), ID_ATOMIC_DATA, ClearData<AtomicData>, nullptr,
                                                   CopyData<AtomicData>);
    ms_framePluginOffset =
        RwFrameRegisterPlugin(sizeof(FrameData), ID_FRAME_DATA, ClearData<FrameData>, nullptr, CopyData<FrameData>);
    ms_clumpPluginOffset = RpClumpRegisterPlugin(sizeof(int32_t), ID_CLUMP_DATA, StartVisible, nullptr, nullptr);
    return ms_atomicPluginOffset != -1 && ms_clumpPluginOffset != -1;
}

void CEngineTags::SetAtomicModelInfo(RpAtomic *atomic, CSimpleModelInfo *info) { DataOf(atomic).model = info; }
CSimpleModelInfo *CEngineTags::GetAtomicModelInfo(RpAtomic *atomic) { return DataOf(atomic).model; }
void CEngineTags::SetAtomicId(RpAtomic *atomic, uint32_t id) { DataOf(atomic).id = id; }
uint32_t CEngineTags::GetAtomicId(RpAtomic *atomic) { return DataOf(atomic).id; }
void CEngineTags::SetAtomicFlag(RpAtomic *atomic, uint32_t flags) { DataOf(atomic).id |= flags; }
void CEngineTags::ClearAtomicFlag(RpAtomic *atomic, uint32_t flags) { DataOf(atomic).id &= ~flags; }

void CEngineTags::SetFrameHierarchyId(RwFrame *frame, intptr_t id) { DataOf(frame).id = id; }
intptr_t CEngineTags::GetFrameHierarchyId(RwFrame *frame) { return DataOf(frame).id; }

void CEngineTags::SetClumpModelInfo(RpClump *clump, CClumpModelInfo *info) {
    DataOf(RpClumpGetFrame(clump)).model = info;
}
CClumpModelInfo *CEngineTags::GetClumpModelInfo(RpClump *clump) { return DataOf(RpClumpGetFrame(clump)).model; }
void CEngineTags::SetClumpAlpha(RpClump *clump, int alpha) { AlphaOf(clump) = alpha; }
int CEngineTags::GetClumpAlpha(RpClump *clump) { return clump ? AlphaOf(clump) : 255; }
