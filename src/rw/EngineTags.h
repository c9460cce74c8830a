#pragma once

#include "fakerw/RwTypes.h"

#include <cstdint>

class CClumpModelInfo;
class CSimpleModelInfo;

// Bits of an atomic's id word: what part of a vehicle it is, and so from where it can be seen.
enum eAtomicFlag : uint32_t {
    ATOMIC_FLAG_OK = 0x1,      // the whole look
    ATOMIC_FLAG_DAMAGED = 0x2, // the dented one
    ATOMIC_FLAG_LEFT = 0x4,
    ATOMIC_FLAG_RIGHT = 0x8,
    ATOMIC_FLAG_FRONT = 0x10,
    ATOMIC_FLAG_REAR = 0x20,
    ATOMIC_FLAG_DRAW_LAST = 0x40, // glass behind which something is seen
    ATOMIC_FLAG_WINDSCREEN = 0x80,
    ATOMIC_FLAG_ANGLE_CULL = 0x100, // not drawn as soon as it faces away
    ATOMIC_FLAG_REAR_DOOR = 0x200,
    ATOMIC_FLAG_FRONT_DOOR = 0x400,
    ATOMIC_FLAG_NO_CULL = 0x800, // open doors
    ATOMIC_FLAG_IN_BODY = 0x1000 // a car that is drawn in one piece has it already
};

// What the game keeps with the engine's atomics, frames and clumps.
class CEngineTags {
public:
    static bool PluginAttach(); // before the engine is opened

    // --- Atomics carry their model, or in clumps an id word
    static void SetAtomicModelInfo(RpAtomic *atomic, CSimpleModelInfo *info);
    static CSimpleModelInfo *GetAtomicModelInfo(RpAtomic *atomic);
    static void SetAtomicId(RpAtomic *atomic, uint32_t id);
    static uint32_t GetAtomicId(RpAtomic *atomic);
    static void SetAtomicFlag(RpAtomic *atomic, uint32_t flags);
    static void ClearAtomicFlag(RpAtomic *atomic, uint32_t flags);

    // --- Frames carry the number by which the game asks for them, 0 for none. The root carries the clump's model
    static void SetFrameHierarchyId(RwFrame *frame, intptr_t id);
    static intptr_t GetFrameHierarchyId(RwFrame *frame);
    static void SetClumpModelInfo(RpClump *clump, CClumpModelInfo *info);
    static CClumpModelInfo *GetClumpModelInfo(RpClump *clump); // null for a clump of no model

    static void SetClumpAlpha(RpClump *clump, int alpha); // 0 to 255; a clone starts with 255
    static int GetClumpAlpha(RpClump *clump);

    // Where in the engine's objects these lie; -1 before PluginAttach().
    static int32_t ms_atomicPluginOffset;
    static int32_t ms_framePluginOffset;
    static int32_t ms_clumpPluginOffset;
};
