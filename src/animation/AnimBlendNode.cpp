#include "animation/AnimBlendNode.h"

#include "animation/AnimBlendAssociation.h"
#include "animation/AnimBlendSequence.h"

#include <algorithm>

void CAnimBlendNode::CalcDeltas() {
    const CQuaternion a = sequence->GetRotation(frameA), b = sequence->GetRotation(frameB);
    theta = std::acos(std::clamp(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w, -1.0f, 1.0f));
    invSin = theta == 0.0f ? 0.0f : 1.0f / std::sin(theta);
}

void CAnimBlendNode::HoldLastKey() {
    frameA = frameB = sequence->numFrames - 1;
    remainingTime = 0.0f;
    theta = invSin = 0.0f;
}

// The keys of a bone can span less time than the animation; a repeating one then starts them again by itself. Keys that
// span no time at all never would let go.

bool CAnimBlendNode::FindKeyFrame(float time) {
    const int numFrames = sequence->numFrames;
    if(numFrames < 2) {
        HoldLastKey();
        return numFrames == 1;
    }
    frameA = 1;
    while(time > sequence->GetDeltaTime(frameA)) {
        time -= sequence->GetDeltaTime(frameA);
        if(++frameA < numFrames)
            continue;
        const float span = association->IsRepeating() ? sequence->GetSpan() : 0.0f;
        if(span <= 0.0f) {
            HoldLastKey();
            return false;
        }
        frameA = 1;
        time = std::fmod(time, span);
    }
    frameB = frameA - 1;
    remainingTime = sequence->GetDeltaTime(frameA) - time;
    CalcDeltas();
    return true;
}

// True when the animation began again.
bool CAnimBlendNode::NextKeyFrame() {
    const int numFrames = sequence->numFrames;
    if(numFrames < 2)
        return false;
    bool hasLooped = false;
    while(remainingTime <= 0.0f) {
        if(++frameA == numFrames) {
            const float span = association->IsRepeating() ? sequence->GetDeltaTime(0) + sequence->GetSpan() : 0.0f;
            if(span <= 0.0f) {
                HoldLastKey();
                return false;
            }
            if(hasLooped)
                remainingTime = std::fmod(remainingTime, span);
            frameA = 0;
            hasLooped = true;
        }
        remainingTime += sequence->GetDeltaTime(frameA);
    }
    frameB = frameA == 0 ? numFrames - 1 : frameA - 1;
    CalcDeltas();
    return hasLooped;
}

float CAnimBlendNode::GetBlend(float weight) const {
    return association->IsPartial() ? association->blendAmount : weight * association->blendAmount;
}

float CAnimBlendNode::GetPartBetweenKeys() const {
    const float deltaTime = sequence->GetDeltaTime(frameA);
    return deltaTime == 0.0f ? 0.0f : (deltaTime - remainingTime) / deltaTime;
}

CVector CAnimBlendNode::InterpolateTranslation() const {
    const CVector from = sequence->GetTranslation(frameB);
    return from + GetPartBetweenKeys() * (sequence->GetTranslation(frameA) - from);
}

bool CAnimBlendNode::Update(CVector &translation, CQuaternion &rotation, float weight) {
    translation = ZERO_VECTOR;
    rotation = CQuaternion(0.0f, 0.0f, 0.0f, 0.0f);
    bool hasLooped = false;
    if(association->IsRunning()) {
        remainingTime -= association->timeStep;
        if(remainingTime <= 0.0f)
            hasLooped = NextKeyFrame();
    }
    const float blend = GetBlend(weight);
    if(blend <= 0.0f)
        return hasLooped;
    if(sequence->HasTranslation())
        translation = InterpolateTranslation() * blend;
    rotation.Slerp(sequence->GetRotation(frameB), sequence->GetRotation(frameA), theta, invSin, GetPartBetweenKeys());
    rotation.Scale(blend);
    return hasLooped;
}

void CAnimBlendNode::GetCurrentTranslation(CVector &translation, float weight) const {
    const float blend = GetBlend(weight);
    translation = blend > 0.0f && sequence->HasTranslation() ? InterpolateTranslation() * blend : ZERO_VECTOR;
}

void CAnimBlendNode::GetEndTranslation(CVector &translation, float weight) const {
    const float blend = GetBlend(weight);
    translation = blend > 0.0f && sequence->HasTranslation() ? sequence->GetTranslation(sequence->numFrames - 1) * blend
                                                             : ZERO_VECTOR;
}
