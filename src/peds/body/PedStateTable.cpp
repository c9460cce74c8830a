// What somebody can do after what.

#include "peds/body/PedStates.h"

namespace {

enum StateKind {
    STANDS, // free: nothing yet, or nothing any more
    ACTS,   // walks, fights, talks ...
    DOWN,   // jumps, lies, gets up, or hangs on a rope
    GETS_IN,
    SITS, // in a vehicle
    GETS_OUT,
    ARRESTS, // the player, or lays spikes before him
    IS_HELD,
    DIES,
    DEAD,
    NUM_STATE_KINDS
};

} // namespace

static StateKind GetKind(ePedState state) {
    switch(state) {
    case PED_NONE:
    case PED_IDLE: return STANDS;
    case PED_ABSEIL:
    case PED_SIT:
    case PED_JUMP:
    case PED_FALL:
    case PED_GETUP:
    case PED_STAGGER:
    case PED_DIVE_AWAY: return DOWN;
    case PED_ENTER_TRAIN:
    case PED_OPEN_DOOR:
    case PED_CARJACK:
    case PED_ENTER_CAR:
    case PED_STEAL_CAR: return GETS_IN;
    case PED_DRIVING:
    case PED_PASSENGER:
    case PED_TAXI_PASSENGER: return SITS;
    case PED_EXIT_TRAIN:
    case PED_DRAG_FROM_CAR:
    case PED_EXIT_CAR: return GETS_OUT;
    case PED_ARREST_PLAYER:
    case PED_DEPLOY_STINGER: return ARRESTS;
    case PED_HANDS_UP:
    case PED_ARRESTED: return IS_HELD;
    case PED_DIE: return DIES;
    case PED_DEAD: return DEAD;
    default: return ACTS;
    }
}

bool CanFollow(ePedState next, ePedState last) {
    const bool X = true, o = false;
    // clang-format off
    static const bool canFollow[NUM_STATE_KINDS][NUM_STATE_KINDS] = {
        // stands acts down gets in sits gets out arrests held dies dead
        {  X,     X,   X,   X,      X,   o,       X,      X,   X,   X }, // who stands
        {  X,     X,   X,   X,      X,   o,       X,      X,   X,   X }, // acts
        {  X,     X,   X,   o,      X,   o,       o,      X,   X,   X }, // is down
        {  X,     o,   o,   o,      X,   o,       o,      o,   X,   X }, // gets in: whoever gives up stands first
        {  X,     o,   o,   X,      X,   X,       o,      X,   X,   X }, // sits: gets in once more, over to the wheel
        {  X,     X,   X,   o,      X,   X,       o,      X,   X,   X }, // gets out
        {  X,     X,   X,   o,      X,   o,       X,      o,   X,   X }, // arrests
        {  X,     o,   X,   o,      o,   X,       o,      X,   X,   X }, // is held
        {  X,     o,   o,   o,      o,   o,       o,      o,   o,   X }, // dies: unless a medic comes, or a new life
        {  X,     o,   o,   o,      o,   o,       o,      o,   o,   X }, // is dead
    };
    // clang-format on
    if(next == PED_IDLE && (last == PED_DIE || last == PED_DEAD))
        return false; // nobody gets up by standing about: a new life begins with PED_NONE
    if(next == PED_CHAT && GetKind(last) == SITS)
        return true; // whoever sells ice cream talks to his customers out of the van
    return canFollow[GetKind(last)][GetKind(next)];
}
