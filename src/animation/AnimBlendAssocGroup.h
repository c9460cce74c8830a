#pragma once

#include <cstdint>

class CAnimBlendAssociation;
class CBaseModelInfo;
struct CAnimBlock;
namespace rw {
struct Clump;
}

// The animations of one group, bound to bones and ready to be copied onto a clump. Empty while their file is not
// loaded.
class CAnimBlendAssocGroup {
public:
    CAnimBlock *animBlock = nullptr;
    CAnimBlendAssociation *assocList = nullptr;
    int32_t numAssociations = 0;
    int32_t firstAnimId = 0; // of the first one; the others follow
    int32_t groupId = -1;

    CAnimBlendAssocGroup() = default;
    ~CAnimBlendAssocGroup() { DestroyAssociations(); }
    CAnimBlendAssocGroup(const CAnimBlendAssocGroup &) = delete;
    CAnimBlendAssocGroup &operator=(const CAnimBlendAssocGroup &) = delete;

    // Null when the group lacks the animation, or its file is not loaded.
    CAnimBlendAssociation *GetAnimation(int animId);
    CAnimBlendAssociation *GetAnimation(const char *name);
    CAnimBlendAssociation *CopyAnimation(int animId);
    CAnimBlendAssociation *CopyAnimation(const char *name);

    void CreateAssociations(const char *blockName, rw::Clump *clump, const char *const *names, int count);
    // All animations of the block, each bound to the model of its name.
    void CreateAssociations(const char *blockName);
    void DestroyAssociations();
};

// Whether two names are the same but for their letter case and the values of their digits. One may go on behind the end
// of the other.
bool strcmpIgnoringDigits(const char *a, const char *b);

// The first loaded clump model that is called like an animation, in this way.
CBaseModelInfo *GetModelFromName(const char *name);
