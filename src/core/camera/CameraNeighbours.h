#pragma once

#include "core/camera/Camera.h"
#include "peds/body/Ped.h"

// What the camera asks of peds that they do not answer themselves yet. Each goes when the function of its
// name lands there.
namespace CameraNeighbours {

inline bool CanStrafeOrMouseControl(const CPed &ped) {
    switch(ped.m_nPedState) {
    case PED_NONE:
    case PED_IDLE:
    case PED_FLEE_POS:
    case PED_FLEE_ENTITY:
    case PED_ATTACK:
    case PED_FIGHT:
    case PED_AIM_GUN:
    case PED_ANSWER_MOBILE:
    case PED_JUMP: return !CCamera::bFreeCam;
    default: return false;
    }
}
inline bool CanWeRunAndFireWithWeapon(const CPed &ped) { return true; }

} // namespace CameraNeighbours
