#include "animation/AnimBlendHierarchy.h"

#include "animation/AnimManager.h"

#include <algorithm>
#include <cstdio>

void CAnimBlendHierarchy::Shutdown() {
    CAnimManager::RemoveFromUncompressedCache(this);
    RemoveAnimSequences();
    totalLength = 0.0f;
    compressed = false;
}

void CAnimBlendHierarchy::SetName(const char *newName) { snprintf(name, sizeof(name), "%s", newName); }

void CAnimBlendHierarchy::RemoveAnimSequences() {
    delete[] sequences;
    sequences = nullptr;
    numSequences = 0;
    numLoads++;
}

void CAnimBlendHierarchy::RemoveQuaternionFlips() {
    for(int i = 0; i < numSequences; i++)
        sequences[i].RemoveQuaternionFlips();
}

void CAnimBlendHierarchy::CalcTotalTime() {
    totalLength = 0.0f;
    for(int i = 0; i < numSequences; i++)
        totalLength = std::max(totalLength, sequences[i].MakeTimesRelative());
}

void CAnimBlendHierarchy::Uncompress() {
    for(int i = 0; i < numSequences; i++)
        sequences[i].Uncompress();
    compressed = false;
    if(totalLength == 0.0f) {
        RemoveQuaternionFlips();
        CalcTotalTime();
    }
}

void CAnimBlendHierarchy::RemoveUncompressedData() {
    for(int i = 0; i < numSequences; i++)
        sequences[i].RemoveUncompressedData();
    compressed = true;
}
