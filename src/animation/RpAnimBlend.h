#pragma once

#include "animation/AnimBlendClumpData.h"

#include <cstdint>

// Animations of clumps. A clump keeps what plays on it in a plugin of its own; whoever owns the clump calls
// RpAnimBlendClumpInit() once, starts animations through CAnimManager, and updates them once a frame.
//
// Main thread only. Questions walk a short list: the latest animation comes first.

namespace rw {
struct Clump;
}

const int MAX_ANIMATED_BONES = 64;     // further ones stay at rest
const int MAX_POSED_ASSOCIATIONS = 11; // that pose a clump at once; further ones only let their time pass

bool RpAnimBlendPluginAttach(); // before the engine is opened

void RpAnimBlendAllocateData(rw::Clump *clump); // empty; what an earlier call made goes
void RpAnimBlendClumpInit(rw::Clump *clump);
bool RpAnimBlendClumpIsInitialized(rw::Clump *clump);
CAnimBlendClumpData *RpAnimBlendClumpGetData(rw::Clump *clump); // null before that

// Advances everything and poses the clump. Off screen only its way over the ground is worked out. Callbacks of the
// animations run in here; they may start and delete animations, but not the clump.
void RpAnimBlendClumpUpdateAnimations(rw::Clump *clump, float timeDelta, bool onScreen); // seconds

// --- Parts of the clump; null when there is none
AnimBlendFrameData *RpAnimBlendClumpFindFrame(rw::Clump *clump, const char *name); // in any letter case
AnimBlendFrameData *RpAnimBlendClumpFindBone(rw::Clump *clump, int tag);
// By ePedNode, or by the ids that the model info gave to the frames. A ped's missing bone is its root.
void RpAnimBlendClumpFillFrameArray(rw::Clump *clump, AnimBlendFrameData **frames);

// --- What plays; null when nothing does. Flags: any of them will do.
CAnimBlendAssociation *RpAnimBlendClumpGetAssociation(rw::Clump *clump, int animId);
CAnimBlendAssociation *RpAnimBlendClumpGetFirstAssociation(rw::Clump *clump);
CAnimBlendAssociation *RpAnimBlendClumpGetFirstAssociation(rw::Clump *clump, uint32_t flags);
CAnimBlendAssociation *RpAnimBlendGetNextAssociation(CAnimBlendAssociation *association);
CAnimBlendAssociation *RpAnimBlendGetNextAssociation(CAnimBlendAssociation *association, uint32_t flags);
// Those that count most: for the whole body, with the one behind it, and of the partial ones.
CAnimBlendAssociation *RpAnimBlendClumpGetMainAssociation(rw::Clump *clump, CAnimBlendAssociation **second = nullptr,
                                                          float *secondBlend = nullptr);
CAnimBlendAssociation *RpAnimBlendClumpGetMainPartialAssociation(rw::Clump *clump);
CAnimBlendAssociation *RpAnimBlendClumpGetMainAssociation_N(rw::Clump *clump, int n);
CAnimBlendAssociation *RpAnimBlendClumpGetMainPartialAssociation_N(rw::Clump *clump, int n);

// --- Flags: those that have any of them, 0 all. Removed ones call nobody back.
void RpAnimBlendClumpSetBlendDeltas(rw::Clump *clump, uint32_t flags, float delta);
void RpAnimBlendClumpRemoveAssociations(rw::Clump *clump, uint32_t flags);
void RpAnimBlendClumpRemoveAllAssociations(rw::Clump *clump);
