#include "anims/FightMoves.h"
#include "base/Format.h"

namespace democity {

// Frames of 1/30 s; the motions are made to these times. The place of a row is what the game knows it by.
struct FightMove {
    const char *name, *motion; // "default": none, or one of the weapon in the hand
    int start, end, chain;     // it strikes between the first two; after the third the next blow may follow
    float radius, reach;       // of the strike; its way is stretched by the second for who stands further off
    char height;               // Ground, Low, Middle, High, None
    int damage;
};

// clang-format off
static const FightMove moves[] = {
    //name         motion           start end chain radius reach height damage
    { "NONE",       "default",       0,  0,  0,     0,     1,    'N',   0 },
    { "PUNCH",      "punchR",        6,  8,  0,     0.3f,  1,    'H',   1 },
    { "GUARD",      "FIGHTIDLE",     0,  0,  0,     0,     1,    'N',   0 },
    { "SHUFFLE",    "FIGHTsh_F",     0,  0,  0,     0,     1,    'N',   0 },
    { "KNEE",       "FIGHTknee",     4,  6,  0,     0.6f,  1,    'L',   2 },
    { "HOOK",       "FIGHTLhook",    8, 10,  0,     0.4f,  1,    'H',   3 },
    { "JAB",        "FIGHTjab",      4,  6,  0,     0.7f,  1,    'H',   3 },
    { "STRAIGHT",   "FIGHTpunch",    4,  7, 10,     0.4f,  1.2f, 'H',   1 },
    { "LONGKICK",   "FIGHTlngkck",   8, 10,  0,     0.5f,  1.35f,'M',   4 },
    { "ROUNDKICK",  "FIGHTrndhse",   8, 10,  0,     0.6f,  1.5f, 'M',   4 },
    { "FRONTLEFT",  "FIGHTkick",     8, 10,  0,     0.5f,  1.4f, 'H',   2 },
    { "FRONTRIGHT", "FIGHThead",     8, 10,  0,     0.5f,  1.7f, 'M',   2 },
    { "BEHIND",     "FIGHTbkickL",   8, 10,  0,     0.5f,  1.5f, 'L',   2 },
    { "SPARE",      "FIGHTbkickL",   8, 10,  0,     0.5f,  1,    'L',   2 },
    { "BACKLEFT",   "FIGHTelbowL",   8, 10,  0,     0.5f,  2,    'M',   2 },
    { "BACKRIGHT",  "FIGHTbkickR",   8, 10,  0,     0.5f,  1.4f, 'M',   2 },
    { "SPARE",      "FIGHTelbowR",   8, 10,  0,     0.5f,  1,    'H',   2 },
    { "GROUNDKICK", "KICK_floor",   10, 14,  0,     0.4f,  1,    'G',   1 },
    { "HITFRONT",   "HIT_front",     0,  0,  0,     0,     1,    'N',   0 },
    { "HITBACK",    "HIT_back",      0,  0,  0,     0,     1,    'N',   0 },
    { "HITRIGHT",   "HIT_R",         0,  0,  0,     0,     1,    'N',   0 },
    { "HITLEFT",    "HIT_L",         0,  0,  0,     0,     1,    'N',   0 },
    { "HITLOW",     "HIT_bodyblow",  0,  0,  0,     0,     1,    'N',   0 },
    { "HITCHEST",   "HIT_chest",     0,  0,  0,     0,     1,    'N',   0 },
    { "HITHEAD",    "HIT_head",      0,  0,  0,     0,     1,    'N',   0 },
    { "HITHARD",    "HIT_walk",      0,  0,  0,     0,     1,    'N',   0 },
    { "HITFLOOR",   "FLOOR_hit",     0,  0,  0,     0,     1,    'N',   0 },
    { "HITBEHIND",  "HIT_behind",    0,  0,  0,     0,     1,    'N',   0 },
    { "WEAPON1",    "default",       4,  7, 10,     0.4f,  1,    'H',   1 },
    { "WEAPON2",    "default",       4,  7, 10,     0.4f,  1,    'H',   1 },
    { "WEAPON3",    "default",       4,  7, 10,     0.4f,  1,    'H',   1 },
    { "LEAVE",      "FIGHT2IDLE",    0,  0,  0,     0,     1,    'N',   0 },
};
// clang-format on

std::string MakeFightMoves() {
    std::string text = "# name, frames it strikes from and to, frame to go on from, radius, reach, height, motion, "
                       "damage, flags\n";
    for(const FightMove &m : moves)
        text += Format("%-10s %2d %2d %2d %.2f %.2f %c %-12s %d 0\n", m.name, m.start, m.end, m.chain, double(m.radius),
                       double(m.reach), m.height, m.motion, m.damage);
    return text + "ENDWEAPONDATA\n";
}

} // namespace democity
