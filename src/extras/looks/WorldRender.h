#pragma once

#include "fakerw/RwTypes.h"

#include <cstdint>

// Buildings of the new renderer: what is solid is drawn at once, and what can be seen through waits on a list until
// everything solid stands. Buildings have no sun: only the ambient light.
//     ClearForFrame(); AtomicFirstPass() or AtomicFullyTransparent() for each building; RenderBlendPass() for each list
class WorldRender {
public:
    enum BlendList { BLEND_SOLID, BLEND_ADDITIVE, BLEND_OVER, NUM_BLEND_LISTS }; // of those drawn with the solid ones
    static const int MAX_BLEND_INSTS = 2000;

    static bool IsSolid(RpAtomic *atomic); // nothing of it needs blending
    static void ClearForFrame();
    static void AtomicFirstPass(RpAtomic *atomic, int list);
    static void AtomicFullyTransparent(RpAtomic *atomic, int list, int alpha);
    static void RenderBlendPass(int list);

    struct BlendInst {
        RwMatrix matrix; // to the world
        const rw::mtl::InstanceDataHeader *header;
        uint8_t alpha;
        bool isLit;
    };
    static BlendInst blendInsts[NUM_BLEND_LISTS][MAX_BLEND_INSTS];
    static int32_t numBlendInsts[NUM_BLEND_LISTS];
};
