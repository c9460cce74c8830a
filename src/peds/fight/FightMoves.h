// peds/fight: blows, aiming, fights between people, and cars that hit them.
#pragma once

#include "animation/AnimIds.h"

#include <cstdint>

const int NUM_FIGHT_MOVES = 32;

enum eFightHitLevel : uint8_t { HITLEVEL_NONE, HITLEVEL_GROUND, HITLEVEL_LOW, HITLEVEL_MEDIUM, HITLEVEL_HIGH };

// Places in the table of moves.
enum eFightMove : int32_t {
    FIGHTMOVE_NONE,
    FIGHTMOVE_PUNCH,
    FIGHTMOVE_GUARD,
    FIGHTMOVE_SHUFFLE, // a step towards him
    FIGHTMOVE_KNEE,
    FIGHTMOVE_HOOK,
    FIGHTMOVE_JAB,
    FIGHTMOVE_STRAIGHT,
    FIGHTMOVE_LONG_KICK,
    FIGHTMOVE_ROUND_KICK,
    FIGHTMOVE_FRONT_LEFT, // these at somebody who stands there
    FIGHTMOVE_FRONT_RIGHT,
    FIGHTMOVE_BEHIND,
    FIGHTMOVE_BEHIND_2, // nobody chooses it, nor PUNCH, HOOK and ELBOW
    FIGHTMOVE_BACK_LEFT,
    FIGHTMOVE_BACK_RIGHT,
    FIGHTMOVE_ELBOW,
    FIGHTMOVE_GROUND_KICK,
    FIGHTMOVE_HIT_FRONT, // how one takes a blow
    FIGHTMOVE_HIT_BACK,
    FIGHTMOVE_HIT_RIGHT,
    FIGHTMOVE_HIT_LEFT,
    FIGHTMOVE_HIT_LOW,
    FIGHTMOVE_HIT_CHEST,
    FIGHTMOVE_HIT_HEAD,
    FIGHTMOVE_HIT_HARD,
    FIGHTMOVE_HIT_FLOOR,
    FIGHTMOVE_HIT_BEHIND,
    FIGHTMOVE_WEAPON_1, // with what he holds
    FIGHTMOVE_WEAPON_2,
    FIGHTMOVE_WEAPON_3,
    FIGHTMOVE_LEAVE
};
static_assert(FIGHTMOVE_LEAVE == NUM_FIGHT_MOVES - 1);

inline bool IsMoveOfWeapon(int move) { return move >= FIGHTMOVE_WEAPON_1 && move <= FIGHTMOVE_WEAPON_3; }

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
extern int nPlayerInComboMove; // 1 while his blow has followed from the one before
