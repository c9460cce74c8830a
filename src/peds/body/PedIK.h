#pragma once

#include "core/math/Vector.h"

#include <cstdint>

class CPed;
struct AnimBlendFrameData;

// Radians, relative to the rest of the body.
struct LimbOrientation {
    float yaw = 0.0f;
    float pitch = 0.0f;
};

// How far a limb goes, and how far in one frame. Radians.
struct LimbMovementInfo {
    float maxYaw, minYaw, yawStep;
    float maxPitch, minPitch, pitchStep;
};

// Turns a ped's head, torso and right arm towards something, after the animations have posed him.
class CPedIK {
public:
    CPed *m_ped;
    LimbOrientation m_head;
    LimbOrientation m_torso;
    LimbOrientation m_upperArm;
    LimbOrientation m_lowerArm;

    bool bIsLooking : 1 = false;      // the head has left its rest
    bool bTorsoNotUsable : 1 = false; // only the head turns
    bool bUseArm : 1 = false;         // aim with the arm as well as the torso

    static LimbMovementInfo ms_torsoInfo;
    static LimbMovementInfo ms_headInfo;
    static LimbMovementInfo ms_headRestoreInfo;
    static LimbMovementInfo ms_upperArmInfo;
    static LimbMovementInfo ms_lowerArmInfo;

    explicit CPedIK(CPed *ped) : m_ped(ped) {}

    void GetComponentPosition(CVector &pos, int node); // ePedNode, where it is in the world

    // One frame of each; true when the goal is reached, or the rest. Headings are the world's.
    bool LookInDirection(float heading, float pitch);
    bool LookAtPosition(const CVector &pos);
    bool RestoreLookAt();
    bool PointGunInDirection(float heading, float pitch);
    bool PointGunInDirectionUsingArm(float heading, float pitch);
    bool PointGunAtPosition(const CVector &pos);
    bool RestoreGunPosn();

    // 2 is there, 1 on its way, 0 at a limit.
    int MoveLimb(LimbOrientation &limb, float yaw, float pitch, LimbMovementInfo &info);
    void RotateTorso(AnimBlendFrameData *frame, LimbOrientation *limb, bool changeRoll);
};
