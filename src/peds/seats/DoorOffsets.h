#pragma once

#include "core/math/Vector.h"

class CVehicle;

// How far the animations carry a ped from beside a door to the seat, or out of it, as he sees it. Measured once, by
// CPed::SetAnimOffsetForEnterOrExitVehicle().
extern CVector vecPedCarDoorAnimOffset;
extern CVector vecPedCarDoorLoAnimOffset;
extern CVector vecPedQuickDraggedOutCarAnimOffset;
extern CVector vecPedDraggedOutCarAnimOffset;
extern CVector vecPedVanRearDoorAnimOffset;
extern CVector vecPedTrainDoorAnimOffset;
extern CVector vecPedStdBikeJumpRhsAnimOffset;
extern CVector vecPedScooterBikeJumpRhsAnimOffset;
extern CVector vecPedCruiserBikeJumpRhsAnimOffset;
extern CVector vecPedDirtBikeJumpRhsAnimOffset;
extern CVector vecPedBikeKickAnimOffset;

const CVector &GetBikeJumpOffset(const CVehicle &bike); // that of its kind
