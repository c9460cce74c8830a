#pragma once

#include <cstdint>

class CPed;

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

    explicit CPedIK(CPed *ped) : m_ped(ped) {}
};
