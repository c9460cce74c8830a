#pragma once
#include "base/Problem.h"

#include <string>

namespace democity {

// When things happen in the attacks of a weapon group, in frames of 1/30 s. The motions are made to these times and
// the weapon table tells them to the game. Firing goes on from `end` back to `start`, with faster weapons of the group
// from an earlier moment; the shot falls at `fire`.
struct AttackTimes {
    const char *group;
    float start, end, fire;    // standing, first swing
    float start2, end2, fire2; // crouching, second swing
    float breakOff;            // a player may run away after this
};

inline constexpr float PLAYED_ONCE = 99; // as an `end`: it never goes back

inline constexpr AttackTimes attackTimes[] = {
    { "unarmed", 4, 8, 6, 10, 14, 11, 12 },   { "screwdrv", 6, 10, 8, 6, 10, 8, 14 },
    { "knife", 5, 10, 8, 5, 10, 8, 12 },      { "baseball", 7, 13, 10, 9, 14, 12, 16 },
    { "golfclub", 7, 13, 10, 9, 14, 12, 16 }, { "chainsaw", 8, 24, 12, 8, 24, 12, 26 },
    { "python", 8, 34, 9, 8, 34, 9, 16 },     { "colt45", 8, 16, 9, 8, 16, 9, 12 },
    { "shotgun", 8, 34, 9, 8, 34, 9, 16 },    { "buddy", 8, 21, 9, 8, 21, 9, 14 },
    { "tec", 7, 11, 8, 7, 11, 8, 11 },        { "uzi", 7, 10, 8, 7, 10, 8, 10 },
    { "rifle", 8, 12, 9, 8, 12, 9, 12 },      { "m60", 8, 12, 9, 8, 12, 9, 14 },
    { "sniper", 8, 48, 9, 8, 48, 9, 20 },     { "grenade", 0, PLAYED_ONCE, 6, 0, PLAYED_ONCE, 6, 12 },
    { "flame", 8, 14, 9, 8, 14, 9, 14 },
};

inline const AttackTimes &TimesOf(const std::string &group) {
    for(const AttackTimes &times : attackTimes)
        if(group == times.group)
            return times;
    Fail("nobody wrote when attacks of %s happen", group.c_str());
}

// Flamers and miniguns hang from the hand, which points down by so much while they point ahead. The game turns the
// barrels of the minigun by the same angle.
inline constexpr float HANGING_GUN_DEGREES = 29.7f;

} // namespace democity
