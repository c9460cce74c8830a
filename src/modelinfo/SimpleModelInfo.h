#pragma once

#include "modelinfo/BaseModelInfo.h"

namespace rw {
struct Atomic;
struct Geometry;
} // namespace rw

const int MAX_MODEL_ATOMICS = 3;

// A model of one to three atomics, one for each level of detail. The damaged look may follow the whole one.
// Distances that it answers and takes are those of the camera, whose factor stretches all of them.
class CSimpleModelInfo : public CBaseModelInfo {
public:
    // m; what is seen from further away stands for a whole part of the map
    static constexpr float BIG_BUILDING_DISTANCE = 300.0f;

    rw::Atomic *m_atomics[MAX_MODEL_ATOMICS] = {};
    CSimpleModelInfo *m_relatedModel = nullptr;   // of a big building: the detailed model that takes its place nearby
    float m_lodDistances[MAX_MODEL_ATOMICS] = {}; // m, before the camera's factor; of big buildings the last is the
                                                  // near one
    float m_prelitCaps[MAX_MODEL_ATOMICS] = { 1.0f, 1.0f, 1.0f }; // median brightness of the vertices
    uint8_t m_numAtomics = 0;
    uint8_t m_alpha = 0; // fades in

    union {
        uint16_t m_modelFlags = 0;
        struct {
            uint16_t m_firstDamaged : 2; // atomic; 0: no damaged look
            bool bIsRoad : 1;            // bit 2: shines when wet
            bool bShowDamaged : 1;
            bool bIsBigBuilding : 1;
            bool bNoFade : 1; // appears at once
            bool bDrawLast : 1;
            bool bAdditive : 1;
            bool bIsSubway : 1; // bit 8
            bool bIgnoresLight : 1;
            bool bNoDepthWrite : 1;
            bool bModelFlag11 : 1;
            bool bSeenFromAllLevels : 1;
            bool bIsWindow : 1;      // bit 13: the glass code draws it and breaks it
            bool bIsOpaqueGlass : 1; // breaks too, and is drawn like any other
            bool bKeptFlag15 : 1;
        };
    };

    explicit CSimpleModelInfo(ModelInfoType type = MITYPE_SIMPLE) : CBaseModelInfo(type) {}

    void DeleteRwObject() override;
    rw::Object *CreateInstance() override;
    rw::Object *CreateInstance(rw::Matrix *matrix) override;
    rw::Object *GetRwObject() override;
    virtual void SetAtomic(int i, rw::Atomic *atomic);      // takes a loaded one over
    float GetPrelitCap(const rw::Geometry *geometry) const; // 1 for a geometry of another model
    void IncreaseAlpha();

    // --- renderer/scene/LevelsOfDetail.cpp
    void SetLodDistances(const float *distances); // as many as there can be atomics
    float GetLodDistance(int i) const;
    float GetNearDistance() const;
    float GetLargestLodDistance() const;                    // of the whole look, unless the damaged one is shown
    rw::Atomic *GetAtomicFromDistance(float distance);      // null where none is shown any more
    rw::Atomic *GetFirstAtomicFromDistance(float distance); // the finest, or null
    // What is seen from afar is a big building. Its detailed model is looked for among these ids, ends included; their
    // names are alike from the fourth letter on.
    void SetupBigBuilding(int first, int last);
    void FindRelatedModel(int first, int last);

private:
    void DeleteAtomic(int i);
    float GetUnscaledLargestLodDistance() const;
};
