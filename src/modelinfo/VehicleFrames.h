#pragma once

#include "modelinfo/ClumpModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"

// What the frames of vehicle models are: the flags of the lists below.
enum eVehicleFrameFlag : uint32_t {
    VEHICLE_FRAME_NO_ID = FRAME_FLAG_NO_HIERARCHY_ID,
    VEHICLE_FRAME_COLLAPSE = 0x2, // what hangs below it moves into it
    VEHICLE_FRAME_WHEEL = 0x4,
    VEHICLE_FRAME_POSITION = 0x8, // only tells a place; the id is an index of m_positions
    VEHICLE_FRAME_DOOR = 0x10,
    VEHICLE_FRAME_LEFT = 0x20,
    VEHICLE_FRAME_RIGHT = 0x40,
    VEHICLE_FRAME_FRONT = 0x80,
    VEHICLE_FRAME_REAR = 0x100,
    VEHICLE_FRAME_EXTRA = 0x200,
    VEHICLE_FRAME_DRAW_LAST = 0x400,
    VEHICLE_FRAME_WINDSCREEN = 0x800,
    VEHICLE_FRAME_ANGLE_CULL = 0x1000,
    VEHICLE_FRAME_REAR_DOOR = 0x2000,
    VEHICLE_FRAME_FRONT_DOOR = 0x4000
};

const RwObjectNameIdAssocation *GetVehicleFrames(eVehicleKind kind); // null for no kind
