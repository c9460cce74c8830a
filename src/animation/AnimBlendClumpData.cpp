#include "animation/AnimBlendClumpData.h"

#include "rw/MemoryMgr.h"

#include <cstring>

CAnimBlendClumpData::~CAnimBlendClumpData() {
    link.Remove();
    if(frames)
        RwFreeAlign(frames);
}

void CAnimBlendClumpData::SetNumberOfFrames(int count) {
    const size_t size = count * sizeof(AnimBlendFrameData);
    if(frames)
        RwFreeAlign(frames);
    frames = static_cast<AnimBlendFrameData *>(RwMallocAlign(size, 64));
    memset(static_cast<void *>(frames), 0, size);
    numFrames = count;
}

void CAnimBlendClumpData::ForAllFrames(void (*function)(AnimBlendFrameData *frame, void *data), void *data) {
    for(int i = 0; i < numFrames; i++)
        function(&frames[i], data);
}
