#pragma once

#include "animation/AnimIds.h"
#include "core/pools/LinkList.h"
#include "core/streaming/StreamIds.h"

#include <cstdint>

class CAnimBlendAssocGroup;
class CAnimBlendAssociation;
class CAnimBlendHierarchy;
namespace rw {
struct Clump;
class Stream;
} // namespace rw

const int NUM_ANIMATIONS = 450;

// An animation file of the archive; block n is stream id STREAM_OFFSET_ANIM + n.
struct CAnimBlock {
    char name[21]; // as long as names in archives are, and its end
    bool isLoaded;
    int16_t refCount;  // models and peds that need it
    int32_t animIndex; // of its first animation
    int32_t numAnims;
};

// Holds all animations and starts them on clumps. What a ped does goes by group and id: the group says in which manner
// ("oldman"), the id what (ANIM_WALK).
class CAnimManager {
public:
    static CAnimBlendHierarchy ms_aAnimations[NUM_ANIMATIONS]; // those of a block follow each other
    static int32_t ms_numAnimations;
    static CAnimBlock ms_aAnimBlocks[NUM_ANIM_BLOCKS];
    static int32_t ms_numAnimBlocks;

    static void Initialise();
    static void Shutdown();
    static void LoadAnimFiles(); // the animations that stay, and the groups; a ped model must be loaded

    // --- Starting an animation. Null, and nothing happens, when the group lacks it or its file is not loaded.
    // At once and in full; movements walk in step with those that play already.
    static CAnimBlendAssociation *AddAnimation(rw::Clump *clump, AssocGroupId group, AnimationId anim);
    static CAnimBlendAssociation *AddAnimationAndSync(rw::Clump *clump, CAnimBlendAssociation *sync, AssocGroupId group,
                                                      AnimationId anim);
    // Fades it in by `delta` a second, and out what it takes the place of: partial animations each other, and those of
    // the whole body each other.
    static CAnimBlendAssociation *BlendAnimation(rw::Clump *clump, AssocGroupId group, AnimationId anim, float delta);

    // --- The templates of the groups, and copies that play nowhere yet
    static CAnimBlendAssociation *GetAnimAssociation(AssocGroupId group, AnimationId anim);
    static CAnimBlendAssociation *GetAnimAssociation(AssocGroupId group, const char *name);
    static CAnimBlendAssociation *CreateAnimAssociation(AssocGroupId group, AnimationId anim);
    static CAnimBlendHierarchy *GetAnimation(const char *name, const CAnimBlock *block);

    // --- Animation files. A damaged one is named and left out.
    static bool LoadAnimFile(const char *path);
    static bool LoadAnimFile(rw::Stream *stream, bool, const char (*uncompressedNames)[32]);
    static void CreateAnimAssocGroups(); // of the blocks that came since the last time
    static void RemoveAnimBlock(int block);
    static void RemoveLastAnimFile();

    // --- The last of the compressed animations that were played are held uncompressed.
    static void UncompressAnimation(CAnimBlendHierarchy *animation);
    static void RemoveFromUncompressedCache(CAnimBlendHierarchy *animation);

    static CAnimBlock *GetAnimationBlock(const char *name); // in any letter case; null when there is none
    static int GetAnimationBlockIndex(const char *name);    // -1 when there is none
    static int RegisterAnimBlock(const char *name);         // the old one of that name, or a new one; -1 when full

    static int GetNumRefsToAnimBlock(int block);
    static void AddAnimBlockRef(int block);
    static void RemoveAnimBlockRefWithoutDelete(int block);
    static void RemoveAnimBlockRef(int block); // the last one unloads it

    static const char *GetAnimGroupName(AssocGroupId group);

private:
    static const int NUM_UNCOMPRESSED = 25;
    static CAnimBlendAssocGroup *ms_aAnimAssocGroups;
    static CLinkList<CAnimBlendHierarchy *> ms_uncompressed; // the last one used comes first

    static CAnimBlock *GetBlock(int block); // null, after a report, for a number that names none
    static CAnimBlendAssocGroup *GetGroup(AssocGroupId group);
};

// The parts of a ped by which the game asks for them.
enum ePedNode : int32_t {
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
