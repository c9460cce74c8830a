#pragma once

#include "animation/AnimIds.h"

#include <cstdint>

const int NUM_FIGHT_MOVES = 32;

enum eFightHitLevel : uint8_t { HITLEVEL_NONE, HITLEVEL_GROUND, HITLEVEL_LOW, HITLEVEL_MEDIUM, HITLEVEL_HIGH };

// A blow, or how somebody takes one. "fistfite.dat" tunes them; their places in the table are fixed.
struct FightMove {
    AnimationId anim;
    float hitStart, hitEnd; // s of the animation
    float comboTime;        // s, from which the next row may follow; 0 never
    float strikeRadius;
    float reachFactor;
    eFightHitLevel hitLevel;
    uint8_t damage;
    uint8_t flags;
};

extern FightMove tFightMoves[NUM_FIGHT_MOVES];
