#include "animation/AnimManager.h"

#include "animation/AnimTables.h"
#include "core/Debug.h"
#include "core/Streaming.h"

#include <cstdio>
#include <iterator>

#include <strings.h>

CAnimBlock CAnimManager::ms_aAnimBlocks[NUM_ANIM_BLOCKS];
int32_t CAnimManager::ms_numAnimBlocks;

void CAnimManager::Initialise() { ms_numAnimBlocks = 0; }

// ---------------------------------------------------------------- animation blocks

CAnimBlock *CAnimManager::GetBlock(int block) {
    return KX7_CHECK(block >= 0 && block < ms_numAnimBlocks) ? &ms_aAnimBlocks[block] : nullptr;
}

int CAnimManager::GetAnimationBlockIndex(const char *name) {
    for(int i = 0; i < ms_numAnimBlocks; i++)
        if(strcasecmp(ms_aAnimBlocks[i].name, name) == 0)
            return i;
    return -1;
}

CAnimBlock *CAnimManager::GetAnimationBlock(const char *name) {
    const int block = GetAnimationBlockIndex(name);
    return block == -1 ? nullptr : &ms_aAnimBlocks[block];
}

int CAnimManager::RegisterAnimBlock(const char *name) {
    const int known = GetAnimationBlockIndex(name);
    if(known != -1)
        return known;
    if(!KX7_CHECK(ms_numAnimBlocks < NUM_ANIM_BLOCKS))
        return -1;
    CAnimBlock &block = ms_aAnimBlocks[ms_numAnimBlocks];
    block = {};
    snprintf(block.name, sizeof(block.name), "%s", name);
    return ms_numAnimBlocks++;
}

int CAnimManager::GetNumRefsToAnimBlock(int block) {
    const CAnimBlock *found = GetBlock(block);
    return found ? found->refCount : 0;
}

void CAnimManager::AddAnimBlockRef(int block) {
    if(CAnimBlock *found = GetBlock(block))
        found->refCount++;
}

void CAnimManager::RemoveAnimBlockRefWithoutDelete(int block) {
    if(CAnimBlock *found = GetBlock(block))
        found->refCount--;
}

void CAnimManager::RemoveAnimBlockRef(int block) {
    CAnimBlock *found = GetBlock(block);
    if(found && --found->refCount == 0)
        CStreaming::RemoveModel(block + STREAM_OFFSET_ANIM);
}

// ---------------------------------------------------------------- names

const char *CAnimManager::GetAnimGroupName(AssocGroupId group) {
    return KX7_CHECK(group >= 0 && group < NUM_ANIMGROUPS) ? animAssocDefinitions[group].name : "";
}

int ConvertPedNode2BoneTag(int node) {
    static const int tags[] = { 3, 5, 32, 22, 34, 24, 41, 51, 43, 53, 52, 42, 33, 23, 31, 21, 4 };
    static_assert(std::size(tags) == NUM_PED_NODES - 1);
    const bool hasBone = node >= PED_NODE_MID && node < NUM_PED_NODES;
    return KX7_CHECK(hasBone && "this node has no bone") ? tags[node - PED_NODE_MID] : -1;
}

const char *ConvertBoneTag2BoneName(int tag) {
    switch(tag) {
    case 0: return "Root";
    case 1: return "Pelvis";
    case 2: return "Spine";
    case 3: return "Spine1";
    case 4: return "Neck";
    case 5: return "Head";
    case 21: return "Bip01 R Clavicle";
    case 22: return "R UpperArm";
    case 23: return "R Forearm";
    case 24: return "R Hand";
    case 25: return "R Fingers";
    case 31: return "Bip01 L Clavicle";
    case 32: return "L UpperArm";
    case 33: return "L Forearm";
    case 34: return "L Hand";
    case 35: return "L Fingers";
    case 41: return "L Thigh";
    case 42: return "L Calf";
    case 43: return "L Foot";
    case 51: return "R Thigh";
    case 52: return "R Calf";
    case 53: return "R Foot";
    }
    return nullptr;
}
