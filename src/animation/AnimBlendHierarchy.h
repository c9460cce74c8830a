#pragma once

#include "animation/AnimBlendSequence.h"

#include <cstdint>

class CAnimBlendHierarchy;
template <class T>
struct CLink;

// One animation: how each of the bones moves that it knows. Lives in the store of CAnimManager, and is empty while its
// file is not loaded.
class CAnimBlendHierarchy {
public:
    char name[MAX_ANIM_NAME] = "";
    CAnimBlendSequence *sequences = nullptr;
    int16_t numSequences = 0;
    uint32_t numLoads = 0; // tells one set of sequences from the next
    bool compressed = false;
    bool keepCompressed = false;                     // is played from compressed keys
    float totalLength = 0.0f;                        // seconds
    CLink<CAnimBlendHierarchy *> *linkPtr = nullptr; // in the list of those that were uncompressed last

    CAnimBlendHierarchy() = default;
    ~CAnimBlendHierarchy() { RemoveAnimSequences(); }
    CAnimBlendHierarchy(const CAnimBlendHierarchy &) = delete;
    CAnimBlendHierarchy &operator=(const CAnimBlendHierarchy &) = delete;

    void Shutdown(); // back to empty, but for the name
    void SetName(const char *name);
    void RemoveAnimSequences();
    void RemoveQuaternionFlips();
    void CalcTotalTime(); // of keys as they are read: with their times since the start

    void Uncompress();
    void RemoveUncompressedData();
};
