#pragma once

#include <cstdint>

class CAnimBlendAssociation;
class CAnimBlendSequence;
class CQuaternion;
class CVector;

// Where one playing animation is on one bone: between two keys.
class CAnimBlendNode {
public:
    float theta = 0.0f;                           // angle between the rotations of the two keys, radians
    float invSin = 0.0f;                          // 1 / sin(theta), 0 for 0
    int32_t frameA = -1;                          // the key that is coming
    int32_t frameB = -1;                          // the one that was
    float remainingTime = 0.0f;                   // s until frameA
    CAnimBlendSequence *sequence = nullptr;       // null: the animation does not move the bone
    CAnimBlendAssociation *association = nullptr; // that it belongs to

    void Init() { *this = {}; }

    bool FindKeyFrame(float time); // seconds, up to the animation's length. False: there is no key, or none to come

    // A step of the association. The results are scaled by its blend, and by the weight unless it is partial. True when
    // the animation began again.
    bool Update(CVector &translation, CQuaternion &rotation, float weight);

    void GetCurrentTranslation(CVector &translation, float weight) const;
    void GetEndTranslation(CVector &translation, float weight) const;

    float GetBlend(float weight) const; // how much it counts on this bone

private:
    bool NextKeyFrame();
    void CalcDeltas();
    void HoldLastKey();
    float GetPartBetweenKeys() const;
    CVector InterpolateTranslation() const;
};
