/*
 * Says, for each animation group, which animations it takes from which file and with which flags,
 * all worked out at compile time. Every group is written as rows of name, id and flags; Lists
 * splits these into two arrays that run side by side, and Group stores pointers to the two arrays
 * and their length in an AnimAssocDefinition. The definitions then stand in one array that is
 * indexed by group, so their order matters as much as their content. Because the definitions point
 * into the Lists objects and copy nothing, those objects have to exist as long as the program
 * does, and they are declared ahead of the array that uses them.
 */
#pragma once
#include "animation/AnimFlags.h"
#include "animation/AnimIds.h"
#include <cstddef>
#include <cstdint>

// The animation groups: from which animation file each one takes which animations, under which ids and with which
// flags. Plain data that needs nothing else, so that tools can include it as well.

struct AnimAssocDesc {
    // An AnimationId, held as a plain number. Ids are shared between groups, so one says which
    // animation is meant only together with a group: ANIM_WALK is walk_civi in "man" and walk_old
    // in "oldman".
    int32_t animId;
    int32_t flags; // of eAnimFlag: what a new CAnimBlendAssociation starts with
};

// One group. It owns nothing: both lists belong to a Lists object with static lifetime, and entry
// i of one list goes with entry i of the other.
struct AnimAssocDefinition {
    const char *name;
    // Several groups may name the same file: "baseball" and "golfclub" both take from baseball,
    // and "man", "unarmed" and "player" from ped. Such groups become usable together once that
    // file is loaded.
    const char *blockName; // the animation file
    // The bones of that instance are what the animations are matched with, so the model has to be
    // loaded before the groups are created.
    int32_t modelIndex;    // an instance of this model binds the animations to bones
    // The length of both animNames and animDescs. Neither list has an end mark, so a loop over
    // them has to stop at this number.
    int32_t numAnims;
    // The names as the animation file has them. One name may stand here more than once, each time
    // under another id, as COACH_opnL does in "coach".
    const char *const *animNames;
    // The id and the flags for the name at the same index. The flags belong to the row and not to
    // the animation, so one animation can start differently under two ids.
    const AnimAssocDesc *animDescs;
};

namespace AnimTables {

// The form in which the tables below are written. Name, id and flags stay on one line, so adding
// or removing a row cannot shift one list against the other.
struct Row {
    // Must be a name that the group's own file contains; the compiler cannot check this.
    const char *name;
    // Typed as AnimationId here, so that a bare number or an id of another enum in a table does
    // not compile. Lists turns it into the plain number of AnimAssocDesc.
    AnimationId id;
    // Eight flag constants at most are not a limit here: any values of eAnimFlag may be joined
    // with |, and naming one that a shared constant already holds changes nothing.
    int32_t flags;
};

// The rows of a group as the two lists that CAnimManager works with.
template <size_t numRows>
struct Lists {
    // The empty initialiser is needed because a constexpr constructor in C++17 may not leave a
    // member uninitialised, even one that its body fills right after.
    const char *names[numRows] = {};
    // Same length and same order as names: descs[i] belongs to names[i].
    AnimAssocDesc descs[numRows] = {};

    // Takes the rows by reference to an array, which lets the compiler deduce numRows from the
    // braces: the eight rows of van make a Lists<8>. Nobody has to keep a count by hand. The
    // constructor is deliberately usable without naming numRows, as all the tables below do.
    constexpr Lists(const Row (&rows)[numRows]) {
        for(size_t i = 0; i < numRows; i++) {
            // Copies the pointer, not the text. The names are string literals, which live as long
            // as the program, so the Row array itself may vanish after construction.
            names[i] = rows[i].name;
            // The id converts to int32_t by itself, which works because AnimationId is an unscoped
            // enum.
            descs[i] = { rows[i].id, rows[i].flags };
        }
    }
};

// Builds the definition of one group from its table, and takes the number of rows from the type of
// `lists`, so it cannot differ from the real length. For coach, a Lists<5>, numAnims becomes 5.
// Pass a table with static lifetime, never a temporary: the result keeps pointers into it.
template <size_t numRows>
constexpr AnimAssocDefinition Group(const char *name, const char *blockName, const Lists<numRows> &lists) {
    // The model index is the same for all groups, so one model serves to bind every one of them.
    // The last two values are arrays that decay to pointers to their first elements.
    return { name, blockName, 1, static_cast<int32_t>(numRows), lists.names, lists.descs };
}

// Flags that often come together.
constexpr int32_t STEPS = ASSOC_REPEAT | ASSOC_MOVEMENT | ASSOC_HAS_TRANSLATION | ASSOC_WALKS;
// Holds no ASSOC_DELETE_FADED_OUT; rows that need it as well, such as those of playidles, add it
// themselves.
constexpr int32_t PASSING = ASSOC_PARTIAL | ASSOC_FADE_OUT_WHEN_DONE; // for a moment, over what the body does otherwise
// For animations that move the ped sideways as well. STEPS already holds ASSOC_HAS_TRANSLATION, so
// a walk needs just ASSOC_HAS_X_TRANSLATION added to it, while a row that does not use STEPS takes
// this pair.
constexpr int32_t BOTH_WAYS = ASSOC_HAS_TRANSLATION | ASSOC_HAS_X_TRANSLATION;
// Unlike PASSING it lacks ASSOC_FADE_OUT_WHEN_DONE: reaching the last frame is not flagged as a
// reason to leave the pose. Once something else fades it out, ASSOC_DELETE_FADED_OUT applies.
constexpr int32_t SEATED = ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT | ASSOC_IN_VEHICLE;

// One row for each animation.
// clang-format off
inline constexpr Lists man({
    { "walk_civi", ANIM_WALK, STEPS },
    { "run_civi", ANIM_RUN, STEPS },
    { "sprint_panic", ANIM_SPRINT, STEPS },
    { "idle_stance", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walk_start", ANIM_WALK_START, ASSOC_HAS_TRANSLATION },
    { "run_stop", ANIM_RUN_STOP, ASSOC_DELETE_FADED_OUT | ASSOC_HAS_TRANSLATION },
    { "run_stopR", ANIM_RUN_STOPR, ASSOC_DELETE_FADED_OUT | ASSOC_HAS_TRANSLATION },
    { "idle_hbhb", ANIM_IDLE_HBHB, ASSOC_PARTIAL | ASSOC_REPEAT },
    { "idle_hbhb", ANIM_IDLE_HBHB_2, ASSOC_PARTIAL | ASSOC_REPEAT },
    { "idle_tired", ANIM_IDLE_TIRED, ASSOC_REPEAT },
    { "idle_armed", ANIM_IDLE_ARMED, ASSOC_PARTIAL | ASSOC_REPEAT },
    { "idle_chat", ANIM_IDLE_CHAT, ASSOC_PARTIAL | ASSOC_REPEAT },
    { "idle_taxi", ANIM_IDLE_TAXI, PASSING },
    { "KO_shot_front", ANIM_KO_SHOT_FRONT, ASSOC_PARTIAL | ASSOC_HAS_TRANSLATION | ASSOC_ON_THE_FRONT },
    { "KO_shot_front", ANIM_KO_SHOT_FRONT_2, ASSOC_PARTIAL | ASSOC_HAS_TRANSLATION | ASSOC_ON_THE_FRONT },
    { "KO_shot_front", ANIM_KO_SHOT_FRONT_3, ASSOC_PARTIAL | ASSOC_HAS_TRANSLATION | ASSOC_ON_THE_FRONT },
    { "KO_shot_front", ANIM_KO_SHOT_FRONT_4, ASSOC_PARTIAL | ASSOC_HAS_TRANSLATION | ASSOC_ON_THE_FRONT },
    { "KO_shot_face", ANIM_KO_SHOT_FACE, ASSOC_PARTIAL | ASSOC_HAS_TRANSLATION | ASSOC_ON_THE_FRONT },
    { "KO_shot_stom", ANIM_KO_SHOT_STOM, ASSOC_PARTIAL | ASSOC_HAS_TRANSLATION },
    { "KO_shot_arml", ANIM_KO_SHOT_ARML, ASSOC_PARTIAL | ASSOC_ON_THE_FRONT },
    { "KO_shot_armR", ANIM_KO_SHOT_ARMR, ASSOC_PARTIAL | ASSOC_ON_THE_FRONT },
    { "KO_shot_legl", ANIM_KO_SHOT_LEGL, ASSOC_PARTIAL | ASSOC_HAS_TRANSLATION },
    { "KO_shot_legR", ANIM_KO_SHOT_LEGR, ASSOC_PARTIAL | ASSOC_HAS_TRANSLATION },
    { "KD_left", ANIM_KD_LEFT, ASSOC_PARTIAL | ASSOC_ON_THE_FRONT },
    { "KD_right", ANIM_KD_RIGHT, ASSOC_PARTIAL | ASSOC_ON_THE_FRONT },
    { "KO_skid_front", ANIM_KO_SKID_FRONT, ASSOC_PARTIAL },
    { "KO_spin_R", ANIM_KO_SPIN_R, ASSOC_PARTIAL },
    { "KO_skid_back", ANIM_KO_SKID_BACK, ASSOC_PARTIAL | ASSOC_ON_THE_FRONT },
    { "KO_spin_L", ANIM_KO_SPIN_L, ASSOC_PARTIAL },
    { "SHOT_partial", ANIM_SHOT_PARTIAL, PASSING | ASSOC_LETS_WALK },
    { "SHOT_leftP", ANIM_SHOT_LEFTP, PASSING | ASSOC_LETS_WALK },
    { "SHOT_partial", ANIM_SHOT_PARTIAL_2, PASSING | ASSOC_LETS_WALK },
    { "SHOT_rightP", ANIM_SHOT_RIGHTP, PASSING | ASSOC_LETS_WALK },
    { "HIT_front", ANIM_HIT_FRONT, PASSING | ASSOC_HAS_TRANSLATION },
    { "HIT_L", ANIM_HIT_L, PASSING },
    { "HIT_back", ANIM_HIT_BACK, PASSING | ASSOC_HAS_TRANSLATION },
    { "HIT_R", ANIM_HIT_R, PASSING },
    { "FLOOR_hit", ANIM_FLOOR_HIT, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT },
    { "HIT_bodyblow", ANIM_HIT_BODYBLOW, PASSING | ASSOC_HAS_TRANSLATION },
    { "HIT_chest", ANIM_HIT_CHEST, PASSING | ASSOC_HAS_TRANSLATION },
    { "HIT_head", ANIM_HIT_HEAD, PASSING | ASSOC_HAS_TRANSLATION },
    { "HIT_walk", ANIM_HIT_WALK, PASSING | ASSOC_HAS_TRANSLATION },
    { "HIT_wall", ANIM_HIT_WALL, PASSING | ASSOC_HAS_TRANSLATION },
    { "FLOOR_hit_f", ANIM_FLOOR_HIT_F, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT | ASSOC_ON_THE_FRONT },
    { "HIT_behind", ANIM_HIT_BEHIND, PASSING },
    { "FIGHTIDLE", ANIM_FIGHTIDLE, ASSOC_REPEAT },
    { "FIGHT2IDLE", ANIM_FIGHT2IDLE, PASSING },
    { "FIGHTsh_F", ANIM_FIGHTSH_F, PASSING | ASSOC_HAS_TRANSLATION },
    { "FIGHTbodyblow", ANIM_FIGHTBODYBLOW, PASSING },
    { "FIGHThead", ANIM_FIGHTHEAD, PASSING },
    { "FIGHTkick", ANIM_FIGHTKICK, PASSING },
    { "FIGHTknee", ANIM_FIGHTKNEE, PASSING },
    { "FIGHTLhook", ANIM_FIGHTLHOOK, PASSING },
    { "FIGHTpunch", ANIM_FIGHTPUNCH, PASSING },
    { "FIGHTrndhse", ANIM_FIGHTRNDHSE, PASSING | ASSOC_HAS_TRANSLATION },
    { "FIGHTlngkck", ANIM_FIGHTLNGKCK, PASSING | ASSOC_HAS_TRANSLATION },
    { "FIGHTppunch", ANIM_FIGHTPPUNCH, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT | ASSOC_LETS_WALK },
    { "FIGHTjab", ANIM_FIGHTJAB, PASSING },
    { "FIGHTelbowL", ANIM_FIGHTELBOWL, PASSING },
    { "FIGHTelbowR", ANIM_FIGHTELBOWR, PASSING },
    { "FIGHTbkickL", ANIM_FIGHTBKICKL, PASSING },
    { "FIGHTbkickR", ANIM_FIGHTBKICKR, PASSING },
    { "bomber", ANIM_BOMBER, PASSING },
    { "punchR", ANIM_PUNCHR, PASSING },
    { "FIGHTppunch", ANIM_FIGHTPPUNCH_2, PASSING },
    { "KICK_floor", ANIM_KICK_FLOOR, PASSING },
    { "WEAPON_throwu", ANIM_WEAPON_THROWU, PASSING },
    { "FIGHTsh_back", ANIM_FIGHTSH_BACK, PASSING | ASSOC_HAS_TRANSLATION },
    { "car_jackedRHS", ANIM_CAR_JACKEDRHS, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT },
    { "car_LjackedRHS", ANIM_CAR_LJACKEDRHS, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT },
    { "car_jackedLHS", ANIM_CAR_JACKEDLHS, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT },
    { "car_LjackedLHS", ANIM_CAR_LJACKEDLHS, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT },
    { "CAR_Qjack", ANIM_CAR_QJACK, PASSING },
    { "CAR_Qjacked", ANIM_CAR_QJACKED, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT },
    { "CAR_align_LHS", ANIM_CAR_ALIGN_LHS, PASSING },
    { "CAR_alignHI_LHS", ANIM_CAR_ALIGNHI_LHS, PASSING },
    { "CAR_open_LHS", ANIM_CAR_OPEN_LHS, PASSING },
    { "CAR_doorlocked_LHS", ANIM_CAR_DOORLOCKED_LHS, PASSING },
    { "CAR_pullout_LHS", ANIM_CAR_PULLOUT_LHS, PASSING },
    { "CAR_pulloutL_LHS", ANIM_CAR_PULLOUTL_LHS, PASSING },
    { "CAR_getin_LHS", ANIM_CAR_GETIN_LHS, PASSING },
    { "CAR_getinL_LHS", ANIM_CAR_GETINL_LHS, PASSING },
    { "CAR_closedoor_LHS", ANIM_CAR_CLOSEDOOR_LHS, PASSING },
    { "CAR_closedoorL_LHS", ANIM_CAR_CLOSEDOORL_LHS, PASSING },
    { "CAR_rolldoor", ANIM_CAR_ROLLDOOR, PASSING },
    { "CAR_rolldoorLO", ANIM_CAR_ROLLDOORLO, PASSING },
    { "CAR_jumpin_LHS", ANIM_CAR_JUMPIN_LHS, PASSING },
    { "CAR_getout_LHS", ANIM_CAR_GETOUT_LHS, PASSING },
    { "CAR_getoutL_LHS", ANIM_CAR_GETOUTL_LHS, PASSING },
    { "CAR_close_LHS", ANIM_CAR_CLOSE_LHS, PASSING },
    { "CAR_align_RHS", ANIM_CAR_ALIGN_RHS, PASSING },
    { "CAR_alignHI_RHS", ANIM_CAR_ALIGNHI_RHS, PASSING },
    { "CAR_open_RHS", ANIM_CAR_OPEN_RHS, PASSING },
    { "CAR_doorlocked_RHS", ANIM_CAR_DOORLOCKED_RHS, PASSING },
    { "CAR_pullout_RHS", ANIM_CAR_PULLOUT_RHS, PASSING },
    { "CAR_pulloutL_RHS", ANIM_CAR_PULLOUTL_RHS, PASSING },
    { "CAR_getin_RHS", ANIM_CAR_GETIN_RHS, PASSING },
    { "CAR_getinL_RHS", ANIM_CAR_GETINL_RHS, PASSING },
    { "CAR_closedoor_RHS", ANIM_CAR_CLOSEDOOR_RHS, PASSING },
    { "CAR_closedoorL_RHS", ANIM_CAR_CLOSEDOORL_RHS, PASSING },
    { "CAR_shuffle_RHS", ANIM_CAR_SHUFFLE_RHS, PASSING },
    { "CAR_Lshuffle_RHS", ANIM_CAR_LSHUFFLE_RHS, PASSING },
    { "CAR_sit", ANIM_CAR_SIT, ASSOC_DELETE_FADED_OUT },
    { "CAR_Lsit", ANIM_CAR_LSIT, ASSOC_DELETE_FADED_OUT },
    { "CAR_sitp", ANIM_CAR_SITP, ASSOC_DELETE_FADED_OUT },
    { "CAR_sitpLO", ANIM_CAR_SITPLO, ASSOC_DELETE_FADED_OUT },
    { "DRIVE_L", ANIM_DRIVE_L, SEATED },
    { "Drive_R", ANIM_DRIVE_R, SEATED },
    { "Drive_LO_l", ANIM_DRIVE_LO_L, SEATED },
    { "Drive_LO_R", ANIM_DRIVE_LO_R, SEATED },
    { "Driveby_L", ANIM_DRIVEBY_L, SEATED },
    { "Driveby_R", ANIM_DRIVEBY_R, SEATED },
    { "DrivebyL_L", ANIM_DRIVEBYL_L, SEATED },
    { "DrivebyL_R", ANIM_DRIVEBYL_R, SEATED },
    { "CAR_LB", ANIM_CAR_LB, SEATED },
    { "DRIVE_BOAT", ANIM_DRIVE_BOAT, ASSOC_DELETE_FADED_OUT | ASSOC_IN_VEHICLE },
    { "DRIVE_BOAT_L", ANIM_DRIVE_BOAT_L, SEATED },
    { "DRIVE_BOAT_R", ANIM_DRIVE_BOAT_R, SEATED },
    { "DRIVE_BOAT_back", ANIM_DRIVE_BOAT_BACK, SEATED },
    { "BIKE_pickupR", ANIM_BIKE_PICKUPR, PASSING },
    { "BIKE_pickupL", ANIM_BIKE_PICKUPL, PASSING },
    { "BIKE_pullupR", ANIM_BIKE_PULLUPR, PASSING },
    { "BIKE_pullupL", ANIM_BIKE_PULLUPL, PASSING },
    { "BIKE_elbowR", ANIM_BIKE_ELBOWR, PASSING },
    { "BIKE_elbowL", ANIM_BIKE_ELBOWL, PASSING },
    { "BIKE_fall_off", ANIM_BIKE_FALL_OFF, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT | ASSOC_HAS_TRANSLATION },
    { "BIKE_fallR", ANIM_BIKE_FALLR, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT | ASSOC_HAS_TRANSLATION },
    { "CAR_getout_RHS", ANIM_CAR_GETOUT_RHS, PASSING },
    { "CAR_getoutL_RHS", ANIM_CAR_GETOUTL_RHS, PASSING },
    { "CAR_close_RHS", ANIM_CAR_CLOSE_RHS, PASSING },
    { "car_hookertalk", ANIM_CAR_HOOKERTALK, ASSOC_PARTIAL | ASSOC_REPEAT },
    { "idle_stance", ANIM_IDLE_STANCE_2, ASSOC_PARTIAL },
    { "idle_stance", ANIM_IDLE_STANCE_3, PASSING },
    { "CAR_crawloutRHS", ANIM_CAR_CRAWLOUTRHS, PASSING },
    { "CAR_crawloutRHS", ANIM_CAR_CRAWLOUTRHS_2, PASSING },
    { "CAR_rollout_LHS", ANIM_CAR_ROLLOUT_LHS, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT | BOTH_WAYS },
    { "CAR_rollout_LHS", ANIM_CAR_ROLLOUT_LHS_2, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT | BOTH_WAYS },
    { "Getup", ANIM_GETUP, PASSING | ASSOC_HAS_TRANSLATION },
    { "Getup", ANIM_GETUP_2, PASSING | ASSOC_HAS_TRANSLATION },
    { "Getup", ANIM_GETUP_3, PASSING | ASSOC_HAS_TRANSLATION },
    { "Getup_front", ANIM_GETUP_FRONT, PASSING | ASSOC_HAS_TRANSLATION },
    { "JUMP_launch", ANIM_JUMP_LAUNCH, PASSING },
    { "JUMP_glide", ANIM_JUMP_GLIDE, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT },
    { "JUMP_land", ANIM_JUMP_LAND, PASSING | ASSOC_HAS_TRANSLATION },
    { "FALL_fall", ANIM_FALL_FALL, ASSOC_PARTIAL | ASSOC_REPEAT | ASSOC_DELETE_FADED_OUT },
    { "FALL_glide", ANIM_FALL_GLIDE, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT },
    { "FALL_land", ANIM_FALL_LAND, PASSING | ASSOC_HAS_TRANSLATION },
    { "FALL_collapse", ANIM_FALL_COLLAPSE, PASSING | ASSOC_HAS_TRANSLATION },
    { "FALL_back", ANIM_FALL_BACK, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT },
    { "FALL_front", ANIM_FALL_FRONT, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT | ASSOC_ON_THE_FRONT },
    { "EV_step", ANIM_EV_STEP, PASSING | ASSOC_HAS_TRANSLATION },
    { "EV_dive", ANIM_EV_DIVE, ASSOC_PARTIAL | ASSOC_HAS_TRANSLATION | ASSOC_ON_THE_FRONT },
    { "XPRESSscratch", ANIM_XPRESSSCRATCH, PASSING | ASSOC_FIDGET },
    { "roadcross", ANIM_ROADCROSS, ASSOC_PARTIAL | ASSOC_REPEAT },
    { "TURN_180", ANIM_TURN_180, PASSING },
    { "ARRESTgun", ANIM_ARRESTGUN, ASSOC_PARTIAL | ASSOC_HAS_TRANSLATION },
    { "DROWN", ANIM_DROWN, ASSOC_PARTIAL },
    { "DUCK_down", ANIM_DUCK_DOWN, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT },
    { "DUCK_low", ANIM_DUCK_LOW, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT },
    { "WEAPON_crouch", ANIM_WEAPON_CROUCH, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT },
    { "RBLOCK_Cshoot", ANIM_RBLOCK_CSHOOT, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT },
    { "handsup", ANIM_HANDSUP, ASSOC_PARTIAL | ASSOC_HAS_TRANSLATION },
    { "handsCOWER", ANIM_HANDSCOWER, PASSING | ASSOC_HAS_TRANSLATION },
    { "FUCKU", ANIM_FUCKU, PASSING | ASSOC_DELETE_FADED_OUT | ASSOC_LETS_WALK },
    { "PHONE_in", ANIM_PHONE_IN, PASSING },
    { "PHONE_out", ANIM_PHONE_OUT, PASSING },
    { "PHONE_talk", ANIM_PHONE_TALK, ASSOC_PARTIAL | ASSOC_REPEAT | ASSOC_DELETE_FADED_OUT },
    { "SEAT_down", ANIM_SEAT_DOWN, PASSING | ASSOC_DELETE_FADED_OUT },
    { "SEAT_up", ANIM_SEAT_UP, PASSING | ASSOC_DELETE_FADED_OUT },
    { "SEAT_idle", ANIM_SEAT_IDLE, PASSING | ASSOC_REPEAT | ASSOC_DELETE_FADED_OUT },
    { "SEAT_down", ANIM_SEAT_DOWN_2, PASSING | ASSOC_DELETE_FADED_OUT },
    { "ATM", ANIM_ATM, PASSING | ASSOC_DELETE_FADED_OUT },
    { "abseil", ANIM_ABSEIL, ASSOC_PARTIAL | ASSOC_DELETE_FADED_OUT },
});

// Entering and leaving by the doors of a van, in the same four steps twice: first the names that
// end in L, then those without it. The ids are its own and not those of the CAR_ rows in man, so
// code has to pick both the group and the id for a van.
inline constexpr Lists van({
    { "VAN_openL", ANIM_VAN_OPENL, PASSING },
    { "VAN_getinL", ANIM_VAN_GETINL, PASSING },
    { "VAN_closeL", ANIM_VAN_CLOSEL, PASSING },
    { "VAN_getoutL", ANIM_VAN_GETOUTL, PASSING },
    { "VAN_open", ANIM_VAN_OPEN, PASSING },
    { "VAN_getin", ANIM_VAN_GETIN, PASSING },
    { "VAN_close", ANIM_VAN_CLOSE, PASSING },
    { "VAN_getout", ANIM_VAN_GETOUT, PASSING },
});

// Five rows but three animations: COACH_opnL and COACH_inL each stand under two ids, so that
// either id finds something to play.
inline constexpr Lists coach({
    { "COACH_opnL", ANIM_COACH_OPNL, PASSING },
    { "COACH_opnL", ANIM_COACH_OPNL_2, PASSING },
    { "COACH_inL", ANIM_COACH_INL, PASSING },
    { "COACH_inL", ANIM_COACH_INL_2, PASSING },
    { "COACH_outL", ANIM_COACH_OUTL, PASSING },
});

// The first of four bike groups with the same 18 ids, in the same order and with the same flags;
// the letter after BIKE in the names is what differs. Code can therefore ask for ANIM_BIKE_RIDE
// whatever the bike, and choose the style by the group alone. The leaning rows leave out
// ASSOC_DELETE_FADED_OUT and so spell out their flags in place of SEATED.
inline constexpr Lists bikes({
    { "BIKEs_Ride", ANIM_BIKE_RIDE, ASSOC_DELETE_FADED_OUT },
    { "BIKEs_Still", ANIM_BIKE_STILL, SEATED },
    { "BIKEs_Left", ANIM_BIKE_LEFT, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEs_Right", ANIM_BIKE_RIGHT, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEs_Back", ANIM_BIKE_BACK, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEs_Fwd", ANIM_BIKE_FWD, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEs_pushes", ANIM_BIKE_PUSHES, SEATED | ASSOC_REPEAT },
    { "BIKEs_jumponR", ANIM_BIKE_JUMPONR, PASSING },
    { "BIKEs_jumponL", ANIM_BIKE_JUMPONL, PASSING },
    { "BIKEs_kick", ANIM_BIKE_KICK, PASSING },
    { "BIKEs_hit", ANIM_BIKE_HIT, PASSING },
    { "BIKEs_getoffRHS", ANIM_BIKE_GETOFFRHS, PASSING },
    { "BIKEs_getoffLHS", ANIM_BIKE_GETOFFLHS, PASSING },
    { "BIKEs_getoffBACK", ANIM_BIKE_GETOFFBACK, PASSING | ASSOC_HAS_TRANSLATION },
    { "BIKEs_drivebyLHS", ANIM_BIKE_DRIVEBYLHS, SEATED },
    { "BIKEs_drivebyRHS", ANIM_BIKE_DRIVEBYRHS, SEATED },
    { "BIKEs_drivebyFT", ANIM_BIKE_DRIVEBYFT, SEATED },
    { "BIKEs_passenger", ANIM_BIKE_PASSENGER, ASSOC_DELETE_FADED_OUT | ASSOC_IN_VEHICLE },
});

// Keep the ids and flags in step with bikes: an id missing here would give null for this style and
// work for the others.
inline constexpr Lists bikev({
    { "BIKEv_Ride", ANIM_BIKE_RIDE, ASSOC_DELETE_FADED_OUT },
    { "BIKEv_Still", ANIM_BIKE_STILL, SEATED },
    { "BIKEv_Left", ANIM_BIKE_LEFT, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEv_Right", ANIM_BIKE_RIGHT, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEv_Back", ANIM_BIKE_BACK, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEv_Fwd", ANIM_BIKE_FWD, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEv_pushes", ANIM_BIKE_PUSHES, SEATED | ASSOC_REPEAT },
    { "BIKEv_jumponR", ANIM_BIKE_JUMPONR, PASSING },
    { "BIKEv_jumponL", ANIM_BIKE_JUMPONL, PASSING },
    { "BIKEv_kick", ANIM_BIKE_KICK, PASSING },
    { "BIKEv_hit", ANIM_BIKE_HIT, PASSING },
    { "BIKEv_getoffRHS", ANIM_BIKE_GETOFFRHS, PASSING },
    { "BIKEv_getoffLHS", ANIM_BIKE_GETOFFLHS, PASSING },
    { "BIKEv_getoffBACK", ANIM_BIKE_GETOFFBACK, PASSING | ASSOC_HAS_TRANSLATION },
    { "BIKEv_drivebyLHS", ANIM_BIKE_DRIVEBYLHS, SEATED },
    { "BIKEv_drivebyRHS", ANIM_BIKE_DRIVEBYRHS, SEATED },
    { "BIKEv_drivebyFT", ANIM_BIKE_DRIVEBYFT, SEATED },
    { "BIKEv_passenger", ANIM_BIKE_PASSENGER, ASSOC_DELETE_FADED_OUT | ASSOC_IN_VEHICLE },
});

// Has the rows of bikes under BIKEh names. They come from a file of their own, so this style can
// be played when the other bike files are not loaded.
inline constexpr Lists bikeh({
    { "BIKEh_Ride", ANIM_BIKE_RIDE, ASSOC_DELETE_FADED_OUT },
    { "BIKEh_Still", ANIM_BIKE_STILL, SEATED },
    { "BIKEh_Left", ANIM_BIKE_LEFT, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEh_Right", ANIM_BIKE_RIGHT, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEh_Back", ANIM_BIKE_BACK, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEh_Fwd", ANIM_BIKE_FWD, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEh_pushes", ANIM_BIKE_PUSHES, SEATED | ASSOC_REPEAT },
    { "BIKEh_jumponR", ANIM_BIKE_JUMPONR, PASSING },
    { "BIKEh_jumponL", ANIM_BIKE_JUMPONL, PASSING },
    { "BIKEh_kick", ANIM_BIKE_KICK, PASSING },
    { "BIKEh_hit", ANIM_BIKE_HIT, PASSING },
    { "BIKEh_getoffRHS", ANIM_BIKE_GETOFFRHS, PASSING },
    { "BIKEh_getoffLHS", ANIM_BIKE_GETOFFLHS, PASSING },
    { "BIKEh_getoffBACK", ANIM_BIKE_GETOFFBACK, PASSING | ASSOC_HAS_TRANSLATION },
    { "BIKEh_drivebyLHS", ANIM_BIKE_DRIVEBYLHS, SEATED },
    { "BIKEh_drivebyRHS", ANIM_BIKE_DRIVEBYRHS, SEATED },
    { "BIKEh_drivebyFT", ANIM_BIKE_DRIVEBYFT, SEATED },
    { "BIKEh_passenger", ANIM_BIKE_PASSENGER, ASSOC_DELETE_FADED_OUT | ASSOC_IN_VEHICLE },
});

// The fourth set of bike rows, again with the ids and flags of bikes. A new bike id needs a row in
// each of the four tables.
inline constexpr Lists biked({
    { "BIKEd_Ride", ANIM_BIKE_RIDE, ASSOC_DELETE_FADED_OUT },
    { "BIKEd_Still", ANIM_BIKE_STILL, SEATED },
    { "BIKEd_Left", ANIM_BIKE_LEFT, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEd_Right", ANIM_BIKE_RIGHT, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEd_Back", ANIM_BIKE_BACK, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEd_Fwd", ANIM_BIKE_FWD, ASSOC_PARTIAL | ASSOC_IN_VEHICLE },
    { "BIKEd_pushes", ANIM_BIKE_PUSHES, SEATED | ASSOC_REPEAT },
    { "BIKEd_jumponR", ANIM_BIKE_JUMPONR, PASSING },
    { "BIKEd_jumponL", ANIM_BIKE_JUMPONL, PASSING },
    { "BIKEd_kick", ANIM_BIKE_KICK, PASSING },
    { "BIKEd_hit", ANIM_BIKE_HIT, PASSING },
    { "BIKEd_getoffRHS", ANIM_BIKE_GETOFFRHS, PASSING },
    { "BIKEd_getoffLHS", ANIM_BIKE_GETOFFLHS, PASSING },
    { "BIKEd_getoffBACK", ANIM_BIKE_GETOFFBACK, PASSING | ASSOC_HAS_TRANSLATION },
    { "BIKEd_drivebyLHS", ANIM_BIKE_DRIVEBYLHS, SEATED },
    { "BIKEd_drivebyRHS", ANIM_BIKE_DRIVEBYRHS, SEATED },
    { "BIKEd_drivebyFT", ANIM_BIKE_DRIVEBYFT, SEATED },
    { "BIKEd_passenger", ANIM_BIKE_PASSENGER, ASSOC_DELETE_FADED_OUT | ASSOC_IN_VEHICLE },
});

// The first of the weapon groups. They share the ANIM_ATTACK_ ids, so the code of an attack can
// stay the same while the group decides what is seen. All three animations are also in man, from
// the same file, under ids of their own; there punchR is ANIM_PUNCHR.
inline constexpr Lists unarmed({
    { "punchR", ANIM_ATTACK_1, PASSING },
    { "KICK_floor", ANIM_ATTACK_2, PASSING },
    { "FIGHTppunch", ANIM_ATTACK_EXTRA_1, PASSING | ASSOC_LETS_WALK },
});

// Needs no file beyond ped. FIGHTbodyblow serves as all three attacks, and the third differs just
// by its flags: with ASSOC_HAS_TRANSLATION the movement within the animation counts too.
// ANIM_ATTACK_EXTRA_2 is a stance here, hence ASSOC_REPEAT and no ASSOC_PARTIAL.
inline constexpr Lists screwdrv({
    { "FIGHTbodyblow", ANIM_ATTACK_1, PASSING },
    { "FIGHTbodyblow", ANIM_ATTACK_2, PASSING },
    { "FIGHTppunch", ANIM_ATTACK_EXTRA_1, PASSING | ASSOC_LETS_WALK },
    { "FIGHTIDLE", ANIM_ATTACK_EXTRA_2, ASSOC_REPEAT },
    { "FIGHTbodyblow", ANIM_ATTACK_3, PASSING | ASSOC_HAS_TRANSLATION },
});

// Row by row the same ids and flags as screwdrv, with animations from a file of its own.
// ANIM_ATTACK_EXTRA_1 is the attack that lets the ped go on walking, as ASSOC_LETS_WALK says.
inline constexpr Lists knife({
    { "WEAPON_knife_1", ANIM_ATTACK_1, PASSING },
    { "WEAPON_knife_2", ANIM_ATTACK_2, PASSING },
    { "knife_part", ANIM_ATTACK_EXTRA_1, PASSING | ASSOC_LETS_WALK },
    { "WEAPON_knifeidle", ANIM_ATTACK_EXTRA_2, ASSOC_REPEAT },
    { "WEAPON_knife_3", ANIM_ATTACK_3, PASSING | ASSOC_HAS_TRANSLATION },
});

// WEAPON_bat_h stands here twice: as ANIM_ATTACK_1 it is a partial animation that fades out at its
// end, as ANIM_ATTACK_EXTRA_2 it repeats and takes the whole body. The id asked for decides which
// of the two happens.
inline constexpr Lists baseball({
    { "WEAPON_bat_h", ANIM_ATTACK_1, PASSING },
    { "WEAPON_bat_v", ANIM_ATTACK_2, PASSING },
    { "BAT_PART", ANIM_ATTACK_EXTRA_1, PASSING },
    { "WEAPON_bat_h", ANIM_ATTACK_EXTRA_2, ASSOC_REPEAT },
    { "WEAPON_golfclub", ANIM_ATTACK_3, PASSING },
});

// Uses the same animations as baseball, from the same file, with the second and third attack
// exchanged: WEAPON_golfclub is ANIM_ATTACK_2 here and ANIM_ATTACK_3 there.
inline constexpr Lists golfclub({
    { "WEAPON_bat_h", ANIM_ATTACK_1, PASSING },
    { "WEAPON_golfclub", ANIM_ATTACK_2, PASSING },
    { "BAT_PART", ANIM_ATTACK_EXTRA_1, PASSING },
    { "WEAPON_bat_h", ANIM_ATTACK_EXTRA_2, ASSOC_REPEAT },
    { "WEAPON_bat_v", ANIM_ATTACK_3, PASSING },
});

// Has neither ANIM_ATTACK_3 nor ANIM_ATTACK_EXTRA_2. Starting one of these from this group gives
// null, so callers that work with any weapon have to expect that.
inline constexpr Lists chainsaw({
    { "WEAPON_csaw", ANIM_ATTACK_1, PASSING },
    { "WEAPON_csawlo", ANIM_ATTACK_2, PASSING },
    { "csaw_part", ANIM_ATTACK_EXTRA_1, PASSING | ASSOC_LETS_WALK },
});

// For firearms the shared ids mean something else than for blades and clubs: ANIM_ATTACK_2 is
// firing while crouched, ANIM_ATTACK_EXTRA_1 reloading and ANIM_ATTACK_EXTRA_2 reloading while
// crouched. None of the rows repeats.
inline constexpr Lists python({
    { "python_fire", ANIM_ATTACK_1, PASSING },
    { "python_crouchfire", ANIM_ATTACK_2, PASSING },
    { "python_reload", ANIM_ATTACK_EXTRA_1, PASSING },
    { "python_crouchreload", ANIM_ATTACK_EXTRA_2, PASSING },
});

// The four rows of python and one more way to fire, colt45_cop, under ANIM_ATTACK_3, an id that
// the other firearm groups lack.
inline constexpr Lists colt45({
    { "colt45_fire", ANIM_ATTACK_1, PASSING },
    { "colt45_crouchfire", ANIM_ATTACK_2, PASSING },
    { "colt45_reload", ANIM_ATTACK_EXTRA_1, PASSING },
    { "colt45_crouchreload", ANIM_ATTACK_EXTRA_2, PASSING },
    { "colt45_cop", ANIM_ATTACK_3, PASSING },
});

// No reload rows, so ANIM_ATTACK_EXTRA_1 and ANIM_ATTACK_EXTRA_2 give null with this group.
inline constexpr Lists shotgun({
    { "shotgun_fire", ANIM_ATTACK_1, PASSING },
    { "shotgun_crouchfire", ANIM_ATTACK_2, PASSING },
});

// Like shotgun, standing and crouched fire without a reload, but from a file of its own.
inline constexpr Lists buddy({
    { "buddy_fire", ANIM_ATTACK_1, PASSING },
    { "buddy_crouchfire", ANIM_ATTACK_2, PASSING },
});

// Same ids and flags as python; whatever handles one can handle the other.
inline constexpr Lists tec({
    { "TEC_fire", ANIM_ATTACK_1, PASSING },
    { "TEC_crouchfire", ANIM_ATTACK_2, PASSING },
    { "TEC_reload", ANIM_ATTACK_EXTRA_1, PASSING },
    { "TEC_crouchreload", ANIM_ATTACK_EXTRA_2, PASSING },
});

// Once more the four ids of python. The names have to match the file, which is why they begin with
// UZI and not with the lower-case name of the group.
inline constexpr Lists uzi({
    { "UZI_fire", ANIM_ATTACK_1, PASSING },
    { "UZI_crouchfire", ANIM_ATTACK_2, PASSING },
    { "UZI_reload", ANIM_ATTACK_EXTRA_1, PASSING },
    { "UZI_crouchreload", ANIM_ATTACK_EXTRA_2, PASSING },
});

// The reload animations are called load in this file, but stand under the same ids as the reloads
// of the other firearms, so that callers need no special case.
inline constexpr Lists rifle({
    { "RIFLE_fire", ANIM_ATTACK_1, PASSING },
    { "RIFLE_crouchfire", ANIM_ATTACK_2, PASSING },
    { "RIFLE_load", ANIM_ATTACK_EXTRA_1, PASSING },
    { "RIFLE_crouchload", ANIM_ATTACK_EXTRA_2, PASSING },
});

// M60_fire fills ANIM_ATTACK_2 as well: a crouched shot gets an animation instead of null, but
// looks like a standing one. The crouched reload has no row.
inline constexpr Lists m60({
    { "M60_fire", ANIM_ATTACK_1, PASSING },
    { "M60_fire", ANIM_ATTACK_2, PASSING },
    { "M60_reload", ANIM_ATTACK_EXTRA_1, PASSING },
});

// Even a single row keeps its own inner braces: the outer pair is the array from which numRows is
// deduced, 1 in this case. Without the inner pair the three values would count as three rows and
// not compile.
inline constexpr Lists sniper({
    { "WEAPON_sniper", ANIM_ATTACK_1, PASSING },
});

// WEAPON_throwu is also a name in man, but that group looks in ped and this one in grenade. Which
// of the two is meant follows from the file of the group, so a name need not be unique across
// files.
inline constexpr Lists grenade({
    { "WEAPON_throw", ANIM_ATTACK_1, PASSING },
    { "WEAPON_throwu", ANIM_ATTACK_2, PASSING },
    { "WEAPON_start_throw", ANIM_ATTACK_EXTRA_1, PASSING },
});

// Firing is all there is; any other attack id gives null with this group.
inline constexpr Lists flame({
    { "FLAME_fire", ANIM_ATTACK_1, PASSING },
});

// A group for one animation, so that its file can be loaded apart from ped and just when it is
// needed.
inline constexpr Lists medic({
    { "CPR", ANIM_CPR, PASSING },
});

// Repeats and carries neither ASSOC_FADE_OUT_WHEN_DONE nor ASSOC_DELETE_FADED_OUT, so nothing in
// its flags brings it to an end.
inline constexpr Lists sunbathe({
    { "bather", ANIM_BATHER, ASSOC_PARTIAL | ASSOC_REPEAT },
});

// Each of them plays once, fades out at its end and is then deleted, so whoever starts one must
// not keep a pointer to it beyond that.
inline constexpr Lists playidles({
    { "stretch", ANIM_STRETCH, PASSING | ASSOC_DELETE_FADED_OUT },
    { "time", ANIM_TIME, PASSING | ASSOC_DELETE_FADED_OUT },
    { "shldr", ANIM_SHLDR, PASSING | ASSOC_DELETE_FADED_OUT },
    { "strleg", ANIM_STRLEG, PASSING | ASSOC_DELETE_FADED_OUT },
});

// The first five repeat; riot_challenge and riot_fuku are gestures that run once.
inline constexpr Lists riot({
    { "riot_angry", ANIM_RIOT_ANGRY, PASSING | ASSOC_REPEAT },
    { "riot_angry_b", ANIM_RIOT_ANGRY_B, PASSING | ASSOC_REPEAT },
    { "riot_chant", ANIM_RIOT_CHANT, PASSING | ASSOC_REPEAT },
    { "riot_punches", ANIM_RIOT_PUNCHES, PASSING | ASSOC_REPEAT },
    { "riot_shout", ANIM_RIOT_SHOUT, PASSING | ASSOC_REPEAT },
    { "riot_challenge", ANIM_RIOT_CHALLENGE, PASSING },
    { "riot_fuku", ANIM_RIOT_FUKU, PASSING },
});

// strip_E and strip_G run once, the other five repeat. Code that plays them in turn can wait for
// the end of these two, but has to cut the others short itself.
inline constexpr Lists strip({
    { "strip_A", ANIM_STRIP_A, PASSING | ASSOC_REPEAT },
    { "strip_B", ANIM_STRIP_B, PASSING | ASSOC_REPEAT },
    { "strip_C", ANIM_STRIP_C, PASSING | ASSOC_REPEAT },
    { "strip_D", ANIM_STRIP_D, PASSING | ASSOC_REPEAT },
    { "strip_E", ANIM_STRIP_E, PASSING },
    { "strip_F", ANIM_STRIP_F, PASSING | ASSOC_REPEAT },
    { "strip_G", ANIM_STRIP_G, PASSING },
});

// The same flags as bather in sunbathe: partial and repeating, with no fading of its own.
inline constexpr Lists lance({
    { "lance", ANIM_LANCE, ASSOC_PARTIAL | ASSOC_REPEAT },
});

// The first of the groups that hold a way of moving. They share the ids and flags that man has for
// walk, run, sprint and idle, so a ped changes its manner by changing its group. STEPS marks the
// three gaits as movements that play in step with each other; the idle row just repeats. The
// groups of the player also have a row for the first step from standing, ANIM_WALK_START.
inline constexpr Lists player({
    { "walk_player", ANIM_WALK, STEPS },
    { "run_player", ANIM_RUN, STEPS },
    { "SPRINT_civi", ANIM_SPRINT, STEPS },
    { "IDLE_STANCE", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walk_start", ANIM_WALK_START, ASSOC_HAS_TRANSLATION },
});

// run_rocket stands for both running and sprinting, so a sprint looks like a run here. The row is
// still needed: without it ANIM_SPRINT would give null.
inline constexpr Lists playerrocket({
    { "walk_rocket", ANIM_WALK, STEPS },
    { "run_rocket", ANIM_RUN, STEPS },
    { "run_rocket", ANIM_SPRINT, STEPS },
    { "idle_rocket", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walk_start_rocket", ANIM_WALK_START, ASSOC_HAS_TRANSLATION },
});

// Differs from player in the run alone; walk, sprint, idle and first step are the same animations.
inline constexpr Lists player1armed({
    { "walk_player", ANIM_WALK, STEPS },
    { "run_1armed", ANIM_RUN, STEPS },
    { "SPRINT_civi", ANIM_SPRINT, STEPS },
    { "IDLE_STANCE", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walk_start", ANIM_WALK_START, ASSOC_HAS_TRANSLATION },
});

// idle_armed is the idle of the whole body here, whereas man has it as ANIM_IDLE_ARMED with
// ASSOC_PARTIAL, to lie over another animation. Sprinting uses the run again.
inline constexpr Lists player2armed({
    { "walk_armed", ANIM_WALK, STEPS },
    { "run_armed", ANIM_RUN, STEPS },
    { "run_armed", ANIM_SPRINT, STEPS },
    { "idle_armed", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walk_start_armed", ANIM_WALK_START, ASSOC_HAS_TRANSLATION },
});

// Player with one change: the sprint is run_player instead of SPRINT_civi.
inline constexpr Lists playerBBBat({
    { "walk_player", ANIM_WALK, STEPS },
    { "run_player", ANIM_RUN, STEPS },
    { "run_player", ANIM_SPRINT, STEPS },
    { "IDLE_STANCE", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walk_start", ANIM_WALK_START, ASSOC_HAS_TRANSLATION },
});

// All five rows have csaw animations, yet they come from ped and not from the chainsaw file. This
// group can thus be used before the attacks of the weapon are loaded.
inline constexpr Lists playercsaw({
    { "walk_csaw", ANIM_WALK, STEPS },
    { "run_csaw", ANIM_RUN, STEPS },
    { "run_csaw", ANIM_SPRINT, STEPS },
    { "IDLE_csaw", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walk_start_csaw", ANIM_WALK_START, ASSOC_HAS_TRANSLATION },
});

// The first of the groups without ANIM_WALK_START. Starting that id from one of them gives null,
// so code that wants a first step must cope with going straight into the walk.
inline constexpr Lists shuffle({
    { "WALK_shuffle", ANIM_WALK, STEPS },
    { "RUN_civi", ANIM_RUN, STEPS },
    { "SPRINT_civi", ANIM_SPRINT, STEPS },
    { "IDLE_STANCE", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// Only the walk is special; run, sprint and idle are ones that other groups use too. A manner of
// moving can be added like this, with one new animation.
inline constexpr Lists oldman({
    { "walk_old", ANIM_WALK, STEPS },
    { "run_civi", ANIM_RUN, STEPS },
    { "sprint_civi", ANIM_SPRINT, STEPS },
    { "idle_stance", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// Has its own walk and run, and the common sprint and idle.
inline constexpr Lists gang1({
    { "walk_gang1", ANIM_WALK, STEPS },
    { "run_gang1", ANIM_RUN, STEPS },
    { "sprint_civi", ANIM_SPRINT, STEPS },
    { "idle_stance", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// Borrows run_gang1, so the two gangs differ in their walk alone.
inline constexpr Lists gang2({
    { "walk_gang2", ANIM_WALK, STEPS },
    { "run_gang1", ANIM_RUN, STEPS },
    { "sprint_civi", ANIM_SPRINT, STEPS },
    { "idle_stance", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// Borrows its sprint from the women's animations, which works because all groups of this kind in
// ped bind to the same model.
inline constexpr Lists fatman({
    { "walk_fat", ANIM_WALK, STEPS },
    { "run_civi", ANIM_RUN, STEPS },
    { "woman_runpanic", ANIM_SPRINT, STEPS },
    { "idle_stance", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// Like fatman, with a walk and a run of its own.
inline constexpr Lists oldfatman({
    { "walk_fatold", ANIM_WALK, STEPS },
    { "run_fatold", ANIM_RUN, STEPS },
    { "woman_runpanic", ANIM_SPRINT, STEPS },
    { "idle_stance", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// The jog takes the place of the walk: a ped that is told to walk jogs, and the code that moves it
// needs no separate case.
inline constexpr Lists jogger({
    { "JOG_maleA", ANIM_WALK, STEPS },
    { "run_civi", ANIM_RUN, STEPS },
    { "sprint_civi", ANIM_SPRINT, STEPS },
    { "idle_stance", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// The base of the women's groups, with none of its four animations taken from the men's. Several
// of the groups below change nothing but the walk.
inline constexpr Lists woman({
    { "woman_walknorm", ANIM_WALK, STEPS },
    { "woman_run", ANIM_RUN, STEPS },
    { "woman_runpanic", ANIM_SPRINT, STEPS },
    { "woman_idlestance", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// Changes two rows against woman: the walk, and the sprint, which is woman_run again instead of
// woman_runpanic.
inline constexpr Lists shopping({
    { "woman_walkshop", ANIM_WALK, STEPS },
    { "woman_run", ANIM_RUN, STEPS },
    { "woman_run", ANIM_SPRINT, STEPS },
    { "woman_idlestance", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// woman with another walk.
inline constexpr Lists busywoman({
    { "woman_walkbusy", ANIM_WALK, STEPS },
    { "woman_run", ANIM_RUN, STEPS },
    { "woman_runpanic", ANIM_SPRINT, STEPS },
    { "woman_idlestance", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// Again woman with just the walk replaced.
inline constexpr Lists sexywoman({
    { "woman_walksexy", ANIM_WALK, STEPS },
    { "woman_run", ANIM_RUN, STEPS },
    { "woman_runpanic", ANIM_SPRINT, STEPS },
    { "woman_idlestance", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// Takes walk_fat, the same walk as fatman, and the rest from woman.
inline constexpr Lists fatwoman({
    { "walk_fat", ANIM_WALK, STEPS },
    { "woman_run", ANIM_RUN, STEPS },
    { "woman_runpanic", ANIM_SPRINT, STEPS },
    { "woman_idlestance", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// The run and sprint are those of woman, so the slow manner shows just while walking.
inline constexpr Lists oldwoman({
    { "woman_walkold", ANIM_WALK, STEPS },
    { "woman_run", ANIM_RUN, STEPS },
    { "woman_runpanic", ANIM_SPRINT, STEPS },
    { "woman_idlestance", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// As in jogger, a jog stands under ANIM_WALK; the other rows are those of woman.
inline constexpr Lists jogwoman({
    { "JOG_maleB", ANIM_WALK, STEPS },
    { "woman_run", ANIM_RUN, STEPS },
    { "woman_runpanic", ANIM_SPRINT, STEPS },
    { "woman_idlestance", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// Every gait is moved up by one: asking for a walk plays run_fatold, and run and sprint both play
// woman_runpanic. A ped given this group hurries without any change to what it is told to do.
inline constexpr Lists panicchunky({
    { "run_fatold", ANIM_WALK, STEPS },
    { "woman_runpanic", ANIM_RUN, STEPS },
    { "woman_runpanic", ANIM_SPRINT, STEPS },
    { "idle_stance", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// The one group of this kind with a file other than ped, so it works just while skate is loaded.
// Its run stands under ANIM_WALK, and skate_sprint serves for both faster gaits.
inline constexpr Lists skate({
    { "skate_run", ANIM_WALK, STEPS },
    { "skate_sprint", ANIM_RUN, STEPS },
    { "skate_sprint", ANIM_SPRINT, STEPS },
    { "skate_idle", ANIM_IDLE_STANCE, ASSOC_REPEAT },
});

// Going backwards needs the same flags as going forwards, since the movement stays on the same
// axis. Sprint repeats the run.
inline constexpr Lists playerback({
    { "walk_back", ANIM_WALK, STEPS },
    { "run_back", ANIM_RUN, STEPS },
    { "run_back", ANIM_SPRINT, STEPS },
    { "IDLE_STANCE", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walk_start_back", ANIM_WALK_START, ASSOC_HAS_TRANSLATION },
});

// Sideways movement needs ASSOC_HAS_X_TRANSLATION on each row that moves the ped. The first step
// uses BOTH_WAYS and not STEPS, because it neither repeats nor counts as a gait. The idle goes
// nowhere and is the one of player.
inline constexpr Lists playerleft({
    { "walk_left", ANIM_WALK, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "run_left", ANIM_RUN, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "run_left", ANIM_SPRINT, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "IDLE_STANCE", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walk_start_left", ANIM_WALK_START, BOTH_WAYS },
});

// The mirror of playerleft, with the same ids and flags; change the two together.
inline constexpr Lists playerright({
    { "walk_right", ANIM_WALK, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "run_right", ANIM_RUN, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "run_right", ANIM_SPRINT, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "IDLE_STANCE", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walk_start_right", ANIM_WALK_START, BOTH_WAYS },
});

// Playerrocket going backwards. The idle is the same idle_rocket, so standing still looks alike
// whichever of the rocket groups is set.
inline constexpr Lists rocketback({
    { "walk_rocket_back", ANIM_WALK, STEPS },
    { "run_rocket_back", ANIM_RUN, STEPS },
    { "run_rocket_back", ANIM_SPRINT, STEPS },
    { "idle_rocket", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walkst_rocket_back", ANIM_WALK_START, ASSOC_HAS_TRANSLATION },
});

// Flags as in playerleft. The first step is walkst_rocket_left, not built like walk_start_left, so
// names cannot be put together from a pattern and have to be copied from the file.
inline constexpr Lists rocketleft({
    { "walk_rocket_left", ANIM_WALK, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "run_rocket_left", ANIM_RUN, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "run_rocket_left", ANIM_SPRINT, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "idle_rocket", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walkst_rocket_left", ANIM_WALK_START, BOTH_WAYS },
});

// The flags of rocketleft with the animations for the other side.
inline constexpr Lists rocketright({
    { "walk_rocket_right", ANIM_WALK, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "run_rocket_right", ANIM_RUN, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "run_rocket_right", ANIM_SPRINT, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "idle_rocket", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walkst_rocket_right", ANIM_WALK_START, BOTH_WAYS },
});

// Playercsaw going backwards. The idle is written idle_csaw here and IDLE_csaw there, for the same
// file; for both to find one animation, the search by name has to ignore letter case. The same
// goes for idle_stance and IDLE_STANCE.
inline constexpr Lists csawback({
    { "walk_csaw_back", ANIM_WALK, STEPS },
    { "run_csaw_back", ANIM_RUN, STEPS },
    { "run_csaw_back", ANIM_SPRINT, STEPS },
    { "idle_csaw", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walkst_csaw_back", ANIM_WALK_START, ASSOC_HAS_TRANSLATION },
});

// Sideways like playerleft and rocketleft: the X flag on the three gaits and on the first step,
// none on the idle.
inline constexpr Lists csawleft({
    { "walk_csaw_left", ANIM_WALK, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "run_csaw_left", ANIM_RUN, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "run_csaw_left", ANIM_SPRINT, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "idle_csaw", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walkst_csaw_left", ANIM_WALK_START, BOTH_WAYS },
});

// The last of the sideways groups; its flags have to stay equal to those of csawleft.
inline constexpr Lists csawright({
    { "walk_csaw_right", ANIM_WALK, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "run_csaw_right", ANIM_RUN, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "run_csaw_right", ANIM_SPRINT, STEPS | ASSOC_HAS_X_TRANSLATION },
    { "idle_csaw", ANIM_IDLE_STANCE, ASSOC_REPEAT },
    { "walkst_csaw_right", ANIM_WALK_START, BOTH_WAYS },
});

// clang-format on

} // namespace AnimTables

// One row for each ANIMGROUP_ value, in that order.
inline constexpr AnimAssocDefinition ms_aAnimAssocDefinitions[] = {
    AnimTables::Group("man", "ped", AnimTables::man),
    AnimTables::Group("van", "van", AnimTables::van),
    AnimTables::Group("coach", "coach", AnimTables::coach),
    AnimTables::Group("bikes", "bikes", AnimTables::bikes),
    AnimTables::Group("bikev", "bikev", AnimTables::bikev),
    AnimTables::Group("bikeh", "bikeh", AnimTables::bikeh),
    AnimTables::Group("biked", "biked", AnimTables::biked),
    AnimTables::Group("unarmed", "ped", AnimTables::unarmed),
    AnimTables::Group("screwdrv", "ped", AnimTables::screwdrv),
    AnimTables::Group("knife", "knife", AnimTables::knife),
    AnimTables::Group("baseball", "baseball", AnimTables::baseball),
    AnimTables::Group("golfclub", "baseball", AnimTables::golfclub),
    AnimTables::Group("chainsaw", "chainsaw", AnimTables::chainsaw),
    AnimTables::Group("python", "python", AnimTables::python),
    AnimTables::Group("colt45", "colt45", AnimTables::colt45),
    AnimTables::Group("shotgun", "shotgun", AnimTables::shotgun),
    AnimTables::Group("buddy", "buddy", AnimTables::buddy),
    AnimTables::Group("tec", "tec", AnimTables::tec),
    AnimTables::Group("uzi", "uzi", AnimTables::uzi),
    AnimTables::Group("rifle", "rifle", AnimTables::rifle),
    AnimTables::Group("m60", "m60", AnimTables::m60),
    AnimTables::Group("sniper", "sniper", AnimTables::sniper),
    AnimTables::Group("grenade", "grenade", AnimTables::grenade),
    AnimTables::Group("flame", "flame", AnimTables::flame),
    AnimTables::Group("medic", "medic", AnimTables::medic),
    AnimTables::Group("sunbathe", "sunbathe", AnimTables::sunbathe),
    AnimTables::Group("playidles", "playidles", AnimTables::playidles),
    AnimTables::Group("riot", "riot", AnimTables::riot),
    AnimTables::Group("strip", "strip", AnimTables::strip),
    AnimTables::Group("lance", "lance", AnimTables::lance),
    AnimTables::Group("player", "ped", AnimTables::player),
    AnimTables::Group("playerrocket", "ped", AnimTables::playerrocket),
    AnimTables::Group("player1armed", "ped", AnimTables::player1armed),
    AnimTables::Group("player2armed", "ped", AnimTables::player2armed),
    AnimTables::Group("playerBBBat", "ped", AnimTables::playerBBBat),
    AnimTables::Group("playercsaw", "ped", AnimTables::playercsaw),
    AnimTables::Group("shuffle", "ped", AnimTables::shuffle),
    AnimTables::Group("oldman", "ped", AnimTables::oldman),
    AnimTables::Group("gang1", "ped", AnimTables::gang1),
    AnimTables::Group("gang2", "ped", AnimTables::gang2),
    AnimTables::Group("fatman", "ped", AnimTables::fatman),
    AnimTables::Group("oldfatman", "ped", AnimTables::oldfatman),
    AnimTables::Group("jogger", "ped", AnimTables::jogger),
    AnimTables::Group("woman", "ped", AnimTables::woman),
    AnimTables::Group("shopping", "ped", AnimTables::shopping),
    AnimTables::Group("busywoman", "ped", AnimTables::busywoman),
    AnimTables::Group("sexywoman", "ped", AnimTables::sexywoman),
    AnimTables::Group("fatwoman", "ped", AnimTables::fatwoman),
    AnimTables::Group("oldwoman", "ped", AnimTables::oldwoman),
    AnimTables::Group("jogwoman", "ped", AnimTables::jogwoman),
    AnimTables::Group("panicchunky", "ped", AnimTables::panicchunky),
    AnimTables::Group("skate", "skate", AnimTables::skate),
    AnimTables::Group("playerback", "ped", AnimTables::playerback),
    AnimTables::Group("playerleft", "ped", AnimTables::playerleft),
    AnimTables::Group("playerright", "ped", AnimTables::playerright),
    AnimTables::Group("rocketback", "ped", AnimTables::rocketback),
    AnimTables::Group("rocketleft", "ped", AnimTables::rocketleft),
    AnimTables::Group("rocketright", "ped", AnimTables::rocketright),
    AnimTables::Group("csawback", "ped", AnimTables::csawback),
    AnimTables::Group("csawleft", "ped", AnimTables::csawleft),
    AnimTables::Group("csawright", "ped", AnimTables::csawright),
};
// Stops the build when a group is added to the enum without a row here, or the other way round. It
// compares the number alone: with the rows of van and coach exchanged it would still hold, and
// each of the two groups would play the other's animations. So put a new row at the same position
// as its ANIMGROUP_ value.
static_assert(sizeof(ms_aAnimAssocDefinitions) / sizeof(ms_aAnimAssocDefinitions[0]) == NUM_ANIMGROUPS);
