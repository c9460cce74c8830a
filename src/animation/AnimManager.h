#pragma once

#include "animation/AnimIds.h"
#include "core/StreamIds.h"

#include <cstdint>

// An animation file of the archive; block n is stream id STREAM_OFFSET_ANIM + n.
struct CAnimBlock {
    char name[20];
    bool isLoaded;
    int16_t refCount;  // models and peds that need it
    int32_t animIndex; // of its first animation
    int32_t numAnims;
};

class CAnimManager {
public:
    static CAnimBlock ms_aAnimBlocks[NUM_ANIM_BLOCKS];
    static int32_t ms_numAnimBlocks;

    static void Initialise();

    static CAnimBlock *GetAnimationBlock(const char *name); // in any letter case; null when there is none
    static int GetAnimationBlockIndex(const char *name);    // -1 when there is none
    static int RegisterAnimBlock(const char *name);         // the old one of that name, or a new one; -1 when full

    static int GetNumRefsToAnimBlock(int block);
    static void AddAnimBlockRef(int block);
    static void RemoveAnimBlockRefWithoutDelete(int block);
    static void RemoveAnimBlockRef(int block); // the last one unloads it

    static const char *GetAnimGroupName(AssocGroupId group);

private:
    static CAnimBlock *GetBlock(int block); // null, after a report, for a number that names none
};

// The parts of a ped by which the game asks for them.
enum ePedNode {
    PED_NODE_MID = 1,
    PED_NODE_HEAD,
    PED_NODE_UPPERARM_L,
    PED_NODE_UPPERARM_R,
    PED_NODE_HAND_L,
    PED_NODE_HAND_R,
    PED_NODE_UPPERLEG_L,
    PED_NODE_UPPERLEG_R,
    PED_NODE_FOOT_L,
    PED_NODE_FOOT_R,
    PED_NODE_LOWERLEG_R,
    PED_NODE_LOWERLEG_L,
    PED_NODE_FOREARM_L,
    PED_NODE_FOREARM_R,
    PED_NODE_CLAVICLE_L,
    PED_NODE_CLAVICLE_R,
    PED_NODE_NECK,
    NUM_PED_NODES
};

int ConvertPedNode2BoneTag(int node);         // -1, after a report, for anything else
const char *ConvertBoneTag2BoneName(int tag); // null when no bone has it
