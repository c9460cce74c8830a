#pragma once

#include "animation/RpAnimBlend.h"
#include "fakerw/Rp.h"
#include "modelinfo/BaseModelInfo.h"
#include "rw/RwHelper.h"

// A clump that is made to bind animations to its bones, and goes again.
struct AnimatedInstance {
    RpClump *clump; // null when the model is not loaded

    explicit AnimatedInstance(CBaseModelInfo *model)
        : clump(model ? static_cast<RpClump *>(model->CreateInstance()) : nullptr) {
        if(clump)
            RpAnimBlendClumpInit(clump);
    }
    ~AnimatedInstance() {
        if(!clump)
            return;
        if(IsClumpSkinned(clump))
            RpClumpForAllAtomics(clump, AtomicRemoveAnimFromSkinCB, nullptr);
        RpClumpDestroy(clump);
    }
    AnimatedInstance(const AnimatedInstance &) = delete;
};
