#pragma once

#include <cstdint>

// Component frames of a car's model. Whoever gets in, gets out or is in the way of a door names it by its frame.
enum eCarNode : int32_t {
    CAR_NODE_NONE,
    CAR_WHEEL_RF,
    CAR_WHEEL_RM,
    CAR_WHEEL_RB,
    CAR_WHEEL_LF,
    CAR_WHEEL_LM,
    CAR_WHEEL_LB,
    CAR_BUMP_FRONT,
    CAR_BUMP_REAR,
    CAR_WING_RF,
    CAR_WING_RR,
    CAR_DOOR_RF,
    CAR_DOOR_RR,
    CAR_WING_LF,
    CAR_WING_LR,
    CAR_DOOR_LF, // the driver's
    CAR_DOOR_LR,
    CAR_BONNET,
    CAR_BOOT,
    CAR_WINDSCREEN,
    NUM_CAR_NODES,

    // Of a bike the left doors are its sides, and there are more ways.
    BIKE_DOOR_JUMP_PILLION = 8, // off, while it moves
    BIKE_DOOR_JUMP = 18,
    BIKE_DOOR_FRONT = 19 // its rider is kicked off
};
