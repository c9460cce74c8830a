#pragma once
#include "animation/AnimIds.h"
#include <cstddef>
#include <cstdint>

// The animation groups: from which animation file each one takes which animations, under which ids and with which
// flags. Plain data that needs nothing else, so that tools can include it as well.

struct AnimAssocDesc {
    int32_t animId;
    int32_t flags; // what a new CAnimBlendAssociation starts with
};

struct AnimAssocDefinition {
    const char *name;
    const char *blockName; // the animation file
    int32_t modelIndex;    // an instance of this model binds the animations to bones
    int32_t numAnims;
    const char *const *animNames;
    const AnimAssocDesc *animDescs;
};

namespace AnimTables {

struct Row {
    const char *name;
    AnimationId id;
    int32_t flags;
};

// The rows of a group as the two lists that CAnimManager works with.
template <size_t numRows>
struct Lists {
    const char *names[numRows] = {};
    AnimAssocDesc descs[numRows] = {};

    constexpr Lists(const Row (&rows)[numRows]) {
        for(size_t i = 0; i < numRows; i++) {
            names[i] = rows[i].name;
            descs[i] = { rows[i].id, rows[i].flags };
        }
    }
};

template <size_t numRows>
constexpr AnimAssocDefinition Group(const char *name, const char *blockName, const Lists<numRows> &lists) {
    return { name, blockName, 1, static_cast<int32_t>(numRows), lists.names, lists.descs };
}

// clang-format off: one row for each animation
inline constexpr Lists man({
    { "walk_civi", ANIM_WALK, 0x162 },
    { "run_civi", ANIM_RUN, 0x162 },
    { "sprint_panic", ANIM_SPRINT, 0x162 },
    { "idle_stance", ANIM_IDLE_STANCE, 0x2 },
    { "walk_start", ANIM_WALK_START, 0x40 },
    { "run_stop", ANIM_RUN_STOP, 0x44 },
    { "run_stopR", ANIM_RUN_STOPR, 0x44 },
    { "idle_hbhb", ANIM_IDLE_HBHB, 0x12 },
    { "idle_hbhb", ANIM_IDLE_HBHB_2, 0x12 },
    { "idle_tired", ANIM_IDLE_TIRED, 0x2 },
    { "idle_armed", ANIM_IDLE_ARMED, 0x12 },
    { "idle_chat", ANIM_IDLE_CHAT, 0x12 },
    { "idle_taxi", ANIM_IDLE_TAXI, 0x18 },
    { "KO_shot_front", ANIM_KO_SHOT_FRONT, 0x1050 },
    { "KO_shot_front", ANIM_KO_SHOT_FRONT_2, 0x1050 },
    { "KO_shot_front", ANIM_KO_SHOT_FRONT_3, 0x1050 },
    { "KO_shot_front", ANIM_KO_SHOT_FRONT_4, 0x1050 },
    { "KO_shot_face", ANIM_KO_SHOT_FACE, 0x1050 },
    { "KO_shot_stom", ANIM_KO_SHOT_STOM, 0x50 },
    { "KO_shot_arml", ANIM_KO_SHOT_ARML, 0x1010 },
    { "KO_shot_armR", ANIM_KO_SHOT_ARMR, 0x1010 },
    { "KO_shot_legl", ANIM_KO_SHOT_LEGL, 0x50 },
    { "KO_shot_legR", ANIM_KO_SHOT_LEGR, 0x50 },
    { "KD_left", ANIM_KD_LEFT, 0x1010 },
    { "KD_right", ANIM_KD_RIGHT, 0x1010 },
    { "KO_skid_front", ANIM_KO_SKID_FRONT, 0x10 },
    { "KO_spin_R", ANIM_KO_SPIN_R, 0x10 },
    { "KO_skid_back", ANIM_KO_SKID_BACK, 0x1010 },
    { "KO_spin_L", ANIM_KO_SPIN_L, 0x10 },
    { "SHOT_partial", ANIM_SHOT_PARTIAL, 0x418 },
    { "SHOT_leftP", ANIM_SHOT_LEFTP, 0x418 },
    { "SHOT_partial", ANIM_SHOT_PARTIAL_2, 0x418 },
    { "SHOT_rightP", ANIM_SHOT_RIGHTP, 0x418 },
    { "HIT_front", ANIM_HIT_FRONT, 0x58 },
    { "HIT_L", ANIM_HIT_L, 0x18 },
    { "HIT_back", ANIM_HIT_BACK, 0x58 },
    { "HIT_R", ANIM_HIT_R, 0x18 },
    { "FLOOR_hit", ANIM_FLOOR_HIT, 0x14 },
    { "HIT_bodyblow", ANIM_HIT_BODYBLOW, 0x58 },
    { "HIT_chest", ANIM_HIT_CHEST, 0x58 },
    { "HIT_head", ANIM_HIT_HEAD, 0x58 },
    { "HIT_walk", ANIM_HIT_WALK, 0x58 },
    { "HIT_wall", ANIM_HIT_WALL, 0x58 },
    { "FLOOR_hit_f", ANIM_FLOOR_HIT_F, 0x1014 },
    { "HIT_behind", ANIM_HIT_BEHIND, 0x18 },
    { "FIGHTIDLE", ANIM_FIGHTIDLE, 0x2 },
    { "FIGHT2IDLE", ANIM_FIGHT2IDLE, 0x18 },
    { "FIGHTsh_F", ANIM_FIGHTSH_F, 0x58 },
    { "FIGHTbodyblow", ANIM_FIGHTBODYBLOW, 0x18 },
    { "FIGHThead", ANIM_FIGHTHEAD, 0x18 },
    { "FIGHTkick", ANIM_FIGHTKICK, 0x18 },
    { "FIGHTknee", ANIM_FIGHTKNEE, 0x18 },
    { "FIGHTLhook", ANIM_FIGHTLHOOK, 0x18 },
    { "FIGHTpunch", ANIM_FIGHTPUNCH, 0x18 },
    { "FIGHTrndhse", ANIM_FIGHTRNDHSE, 0x58 },
    { "FIGHTlngkck", ANIM_FIGHTLNGKCK, 0x58 },
    { "FIGHTppunch", ANIM_FIGHTPPUNCH, 0x414 },
    { "FIGHTjab", ANIM_FIGHTJAB, 0x18 },
    { "FIGHTelbowL", ANIM_FIGHTELBOWL, 0x18 },
    { "FIGHTelbowR", ANIM_FIGHTELBOWR, 0x18 },
    { "FIGHTbkickL", ANIM_FIGHTBKICKL, 0x18 },
    { "FIGHTbkickR", ANIM_FIGHTBKICKR, 0x18 },
    { "bomber", ANIM_BOMBER, 0x18 },
    { "punchR", ANIM_PUNCHR, 0x18 },
    { "FIGHTppunch", ANIM_FIGHTPPUNCH_2, 0x18 },
    { "KICK_floor", ANIM_KICK_FLOOR, 0x18 },
    { "WEAPON_throwu", ANIM_WEAPON_THROWU, 0x18 },
    { "FIGHTsh_back", ANIM_FIGHTSH_BACK, 0x58 },
    { "car_jackedRHS", ANIM_CAR_JACKEDRHS, 0x14 },
    { "car_LjackedRHS", ANIM_CAR_LJACKEDRHS, 0x14 },
    { "car_jackedLHS", ANIM_CAR_JACKEDLHS, 0x14 },
    { "car_LjackedLHS", ANIM_CAR_LJACKEDLHS, 0x14 },
    { "CAR_Qjack", ANIM_CAR_QJACK, 0x18 },
    { "CAR_Qjacked", ANIM_CAR_QJACKED, 0x14 },
    { "CAR_align_LHS", ANIM_CAR_ALIGN_LHS, 0x18 },
    { "CAR_alignHI_LHS", ANIM_CAR_ALIGNHI_LHS, 0x18 },
    { "CAR_open_LHS", ANIM_CAR_OPEN_LHS, 0x18 },
    { "CAR_doorlocked_LHS", ANIM_CAR_DOORLOCKED_LHS, 0x18 },
    { "CAR_pullout_LHS", ANIM_CAR_PULLOUT_LHS, 0x18 },
    { "CAR_pulloutL_LHS", ANIM_CAR_PULLOUTL_LHS, 0x18 },
    { "CAR_getin_LHS", ANIM_CAR_GETIN_LHS, 0x18 },
    { "CAR_getinL_LHS", ANIM_CAR_GETINL_LHS, 0x18 },
    { "CAR_closedoor_LHS", ANIM_CAR_CLOSEDOOR_LHS, 0x18 },
    { "CAR_closedoorL_LHS", ANIM_CAR_CLOSEDOORL_LHS, 0x18 },
    { "CAR_rolldoor", ANIM_CAR_ROLLDOOR, 0x18 },
    { "CAR_rolldoorLO", ANIM_CAR_ROLLDOORLO, 0x18 },
    { "CAR_jumpin_LHS", ANIM_CAR_JUMPIN_LHS, 0x18 },
    { "CAR_getout_LHS", ANIM_CAR_GETOUT_LHS, 0x18 },
    { "CAR_getoutL_LHS", ANIM_CAR_GETOUTL_LHS, 0x18 },
    { "CAR_close_LHS", ANIM_CAR_CLOSE_LHS, 0x18 },
    { "CAR_align_RHS", ANIM_CAR_ALIGN_RHS, 0x18 },
    { "CAR_alignHI_RHS", ANIM_CAR_ALIGNHI_RHS, 0x18 },
    { "CAR_open_RHS", ANIM_CAR_OPEN_RHS, 0x18 },
    { "CAR_doorlocked_RHS", ANIM_CAR_DOORLOCKED_RHS, 0x18 },
    { "CAR_pullout_RHS", ANIM_CAR_PULLOUT_RHS, 0x18 },
    { "CAR_pulloutL_RHS", ANIM_CAR_PULLOUTL_RHS, 0x18 },
    { "CAR_getin_RHS", ANIM_CAR_GETIN_RHS, 0x18 },
    { "CAR_getinL_RHS", ANIM_CAR_GETINL_RHS, 0x18 },
    { "CAR_closedoor_RHS", ANIM_CAR_CLOSEDOOR_RHS, 0x18 },
    { "CAR_closedoorL_RHS", ANIM_CAR_CLOSEDOORL_RHS, 0x18 },
    { "CAR_shuffle_RHS", ANIM_CAR_SHUFFLE_RHS, 0x18 },
    { "CAR_Lshuffle_RHS", ANIM_CAR_LSHUFFLE_RHS, 0x18 },
    { "CAR_sit", ANIM_CAR_SIT, 0x4 },
    { "CAR_Lsit", ANIM_CAR_LSIT, 0x4 },
    { "CAR_sitp", ANIM_CAR_SITP, 0x4 },
    { "CAR_sitpLO", ANIM_CAR_SITPLO, 0x4 },
    { "DRIVE_L", ANIM_DRIVE_L, 0x2014 },
    { "Drive_R", ANIM_DRIVE_R, 0x2014 },
    { "Drive_LO_l", ANIM_DRIVE_LO_L, 0x2014 },
    { "Drive_LO_R", ANIM_DRIVE_LO_R, 0x2014 },
    { "Driveby_L", ANIM_DRIVEBY_L, 0x2014 },
    { "Driveby_R", ANIM_DRIVEBY_R, 0x2014 },
    { "DrivebyL_L", ANIM_DRIVEBYL_L, 0x2014 },
    { "DrivebyL_R", ANIM_DRIVEBYL_R, 0x2014 },
    { "CAR_LB", ANIM_CAR_LB, 0x2014 },
    { "DRIVE_BOAT", ANIM_DRIVE_BOAT, 0x2004 },
    { "DRIVE_BOAT_L", ANIM_DRIVE_BOAT_L, 0x2014 },
    { "DRIVE_BOAT_R", ANIM_DRIVE_BOAT_R, 0x2014 },
    { "DRIVE_BOAT_back", ANIM_DRIVE_BOAT_BACK, 0x2014 },
    { "BIKE_pickupR", ANIM_BIKE_PICKUPR, 0x18 },
    { "BIKE_pickupL", ANIM_BIKE_PICKUPL, 0x18 },
    { "BIKE_pullupR", ANIM_BIKE_PULLUPR, 0x18 },
    { "BIKE_pullupL", ANIM_BIKE_PULLUPL, 0x18 },
    { "BIKE_elbowR", ANIM_BIKE_ELBOWR, 0x18 },
    { "BIKE_elbowL", ANIM_BIKE_ELBOWL, 0x18 },
    { "BIKE_fall_off", ANIM_BIKE_FALL_OFF, 0x54 },
    { "BIKE_fallR", ANIM_BIKE_FALLR, 0x54 },
    { "CAR_getout_RHS", ANIM_CAR_GETOUT_RHS, 0x18 },
    { "CAR_getoutL_RHS", ANIM_CAR_GETOUTL_RHS, 0x18 },
    { "CAR_close_RHS", ANIM_CAR_CLOSE_RHS, 0x18 },
    { "car_hookertalk", ANIM_CAR_HOOKERTALK, 0x12 },
    { "idle_stance", ANIM_IDLE_STANCE_2, 0x10 },
    { "idle_stance", ANIM_IDLE_STANCE_3, 0x18 },
    { "CAR_crawloutRHS", ANIM_CAR_CRAWLOUTRHS, 0x18 },
    { "CAR_crawloutRHS", ANIM_CAR_CRAWLOUTRHS_2, 0x18 },
    { "CAR_rollout_LHS", ANIM_CAR_ROLLOUT_LHS, 0xd4 },
    { "CAR_rollout_LHS", ANIM_CAR_ROLLOUT_LHS_2, 0xd4 },
    { "Getup", ANIM_GETUP, 0x58 },
    { "Getup", ANIM_GETUP_2, 0x58 },
    { "Getup", ANIM_GETUP_3, 0x58 },
    { "Getup_front", ANIM_GETUP_FRONT, 0x58 },
    { "JUMP_launch", ANIM_JUMP_LAUNCH, 0x18 },
    { "JUMP_glide", ANIM_JUMP_GLIDE, 0x14 },
    { "JUMP_land", ANIM_JUMP_LAND, 0x58 },
    { "FALL_fall", ANIM_FALL_FALL, 0x16 },
    { "FALL_glide", ANIM_FALL_GLIDE, 0x14 },
    { "FALL_land", ANIM_FALL_LAND, 0x58 },
    { "FALL_collapse", ANIM_FALL_COLLAPSE, 0x58 },
    { "FALL_back", ANIM_FALL_BACK, 0x14 },
    { "FALL_front", ANIM_FALL_FRONT, 0x1014 },
    { "EV_step", ANIM_EV_STEP, 0x58 },
    { "EV_dive", ANIM_EV_DIVE, 0x1050 },
    { "XPRESSscratch", ANIM_XPRESSSCRATCH, 0x218 },
    { "roadcross", ANIM_ROADCROSS, 0x12 },
    { "TURN_180", ANIM_TURN_180, 0x18 },
    { "ARRESTgun", ANIM_ARRESTGUN, 0x50 },
    { "DROWN", ANIM_DROWN, 0x10 },
    { "DUCK_down", ANIM_DUCK_DOWN, 0x14 },
    { "DUCK_low", ANIM_DUCK_LOW, 0x14 },
    { "WEAPON_crouch", ANIM_WEAPON_CROUCH, 0x14 },
    { "RBLOCK_Cshoot", ANIM_RBLOCK_CSHOOT, 0x14 },
    { "handsup", ANIM_HANDSUP, 0x50 },
    { "handsCOWER", ANIM_HANDSCOWER, 0x58 },
    { "FUCKU", ANIM_FUCKU, 0x41c },
    { "PHONE_in", ANIM_PHONE_IN, 0x18 },
    { "PHONE_out", ANIM_PHONE_OUT, 0x18 },
    { "PHONE_talk", ANIM_PHONE_TALK, 0x16 },
    { "SEAT_down", ANIM_SEAT_DOWN, 0x1c },
    { "SEAT_up", ANIM_SEAT_UP, 0x1c },
    { "SEAT_idle", ANIM_SEAT_IDLE, 0x1e },
    { "SEAT_down", ANIM_SEAT_DOWN_2, 0x1c },
    { "ATM", ANIM_ATM, 0x1c },
    { "abseil", ANIM_ABSEIL, 0x14 },
});

inline constexpr Lists van({
    { "VAN_openL", ANIM_VAN_OPENL, 0x18 },
    { "VAN_getinL", ANIM_VAN_GETINL, 0x18 },
    { "VAN_closeL", ANIM_VAN_CLOSEL, 0x18 },
    { "VAN_getoutL", ANIM_VAN_GETOUTL, 0x18 },
    { "VAN_open", ANIM_VAN_OPEN, 0x18 },
    { "VAN_getin", ANIM_VAN_GETIN, 0x18 },
    { "VAN_close", ANIM_VAN_CLOSE, 0x18 },
    { "VAN_getout", ANIM_VAN_GETOUT, 0x18 },
});

inline constexpr Lists coach({
    { "COACH_opnL", ANIM_COACH_OPNL, 0x18 },
    { "COACH_opnL", ANIM_COACH_OPNL_2, 0x18 },
    { "COACH_inL", ANIM_COACH_INL, 0x18 },
    { "COACH_inL", ANIM_COACH_INL_2, 0x18 },
    { "COACH_outL", ANIM_COACH_OUTL, 0x18 },
});

inline constexpr Lists bikes({
    { "BIKEs_Ride", ANIM_BIKE_RIDE, 0x4 },
    { "BIKEs_Still", ANIM_BIKE_STILL, 0x2014 },
    { "BIKEs_Left", ANIM_BIKE_LEFT, 0x2010 },
    { "BIKEs_Right", ANIM_BIKE_RIGHT, 0x2010 },
    { "BIKEs_Back", ANIM_BIKE_BACK, 0x2010 },
    { "BIKEs_Fwd", ANIM_BIKE_FWD, 0x2010 },
    { "BIKEs_pushes", ANIM_BIKE_PUSHES, 0x2016 },
    { "BIKEs_jumponR", ANIM_BIKE_JUMPONR, 0x18 },
    { "BIKEs_jumponL", ANIM_BIKE_JUMPONL, 0x18 },
    { "BIKEs_kick", ANIM_BIKE_KICK, 0x18 },
    { "BIKEs_hit", ANIM_BIKE_HIT, 0x18 },
    { "BIKEs_getoffRHS", ANIM_BIKE_GETOFFRHS, 0x18 },
    { "BIKEs_getoffLHS", ANIM_BIKE_GETOFFLHS, 0x18 },
    { "BIKEs_getoffBACK", ANIM_BIKE_GETOFFBACK, 0x58 },
    { "BIKEs_drivebyLHS", ANIM_BIKE_DRIVEBYLHS, 0x2014 },
    { "BIKEs_drivebyRHS", ANIM_BIKE_DRIVEBYRHS, 0x2014 },
    { "BIKEs_drivebyFT", ANIM_BIKE_DRIVEBYFT, 0x2014 },
    { "BIKEs_passenger", ANIM_BIKE_PASSENGER, 0x2004 },
});

inline constexpr Lists bikev({
    { "BIKEv_Ride", ANIM_BIKE_RIDE, 0x4 },
    { "BIKEv_Still", ANIM_BIKE_STILL, 0x2014 },
    { "BIKEv_Left", ANIM_BIKE_LEFT, 0x2010 },
    { "BIKEv_Right", ANIM_BIKE_RIGHT, 0x2010 },
    { "BIKEv_Back", ANIM_BIKE_BACK, 0x2010 },
    { "BIKEv_Fwd", ANIM_BIKE_FWD, 0x2010 },
    { "BIKEv_pushes", ANIM_BIKE_PUSHES, 0x2016 },
    { "BIKEv_jumponR", ANIM_BIKE_JUMPONR, 0x18 },
    { "BIKEv_jumponL", ANIM_BIKE_JUMPONL, 0x18 },
    { "BIKEv_kick", ANIM_BIKE_KICK, 0x18 },
    { "BIKEv_hit", ANIM_BIKE_HIT, 0x18 },
    { "BIKEv_getoffRHS", ANIM_BIKE_GETOFFRHS, 0x18 },
    { "BIKEv_getoffLHS", ANIM_BIKE_GETOFFLHS, 0x18 },
    { "BIKEv_getoffBACK", ANIM_BIKE_GETOFFBACK, 0x58 },
    { "BIKEv_drivebyLHS", ANIM_BIKE_DRIVEBYLHS, 0x2014 },
    { "BIKEv_drivebyRHS", ANIM_BIKE_DRIVEBYRHS, 0x2014 },
    { "BIKEv_drivebyFT", ANIM_BIKE_DRIVEBYFT, 0x2014 },
    { "BIKEv_passenger", ANIM_BIKE_PASSENGER, 0x2004 },
});

inline constexpr Lists bikeh({
    { "BIKEh_Ride", ANIM_BIKE_RIDE, 0x4 },
    { "BIKEh_Still", ANIM_BIKE_STILL, 0x2014 },
    { "BIKEh_Left", ANIM_BIKE_LEFT, 0x2010 },
    { "BIKEh_Right", ANIM_BIKE_RIGHT, 0x2010 },
    { "BIKEh_Back", ANIM_BIKE_BACK, 0x2010 },
    { "BIKEh_Fwd", ANIM_BIKE_FWD, 0x2010 },
    { "BIKEh_pushes", ANIM_BIKE_PUSHES, 0x2016 },
    { "BIKEh_jumponR", ANIM_BIKE_JUMPONR, 0x18 },
    { "BIKEh_jumponL", ANIM_BIKE_JUMPONL, 0x18 },
    { "BIKEh_kick", ANIM_BIKE_KICK, 0x18 },
    { "BIKEh_hit", ANIM_BIKE_HIT, 0x18 },
    { "BIKEh_getoffRHS", ANIM_BIKE_GETOFFRHS, 0x18 },
    { "BIKEh_getoffLHS", ANIM_BIKE_GETOFFLHS, 0x18 },
    { "BIKEh_getoffBACK", ANIM_BIKE_GETOFFBACK, 0x58 },
    { "BIKEh_drivebyLHS", ANIM_BIKE_DRIVEBYLHS, 0x2014 },
    { "BIKEh_drivebyRHS", ANIM_BIKE_DRIVEBYRHS, 0x2014 },
    { "BIKEh_drivebyFT", ANIM_BIKE_DRIVEBYFT, 0x2014 },
    { "BIKEh_passenger", ANIM_BIKE_PASSENGER, 0x2004 },
});

inline constexpr Lists biked({
    { "BIKEd_Ride", ANIM_BIKE_RIDE, 0x4 },
    { "BIKEd_Still", ANIM_BIKE_STILL, 0x2014 },
    { "BIKEd_Left", ANIM_BIKE_LEFT, 0x2010 },
    { "BIKEd_Right", ANIM_BIKE_RIGHT, 0x2010 },
    { "BIKEd_Back", ANIM_BIKE_BACK, 0x2010 },
    { "BIKEd_Fwd", ANIM_BIKE_FWD, 0x2010 },
    { "BIKEd_pushes", ANIM_BIKE_PUSHES, 0x2016 },
    { "BIKEd_jumponR", ANIM_BIKE_JUMPONR, 0x18 },
    { "BIKEd_jumponL", ANIM_BIKE_JUMPONL, 0x18 },
    { "BIKEd_kick", ANIM_BIKE_KICK, 0x18 },
    { "BIKEd_hit", ANIM_BIKE_HIT, 0x18 },
    { "BIKEd_getoffRHS", ANIM_BIKE_GETOFFRHS, 0x18 },
    { "BIKEd_getoffLHS", ANIM_BIKE_GETOFFLHS, 0x18 },
    { "BIKEd_getoffBACK", ANIM_BIKE_GETOFFBACK, 0x58 },
    { "BIKEd_drivebyLHS", ANIM_BIKE_DRIVEBYLHS, 0x2014 },
    { "BIKEd_drivebyRHS", ANIM_BIKE_DRIVEBYRHS, 0x2014 },
    { "BIKEd_drivebyFT", ANIM_BIKE_DRIVEBYFT, 0x2014 },
    { "BIKEd_passenger", ANIM_BIKE_PASSENGER, 0x2004 },
});

inline constexpr Lists unarmed({
    { "punchR", ANIM_ATTACK_1, 0x18 },
    { "KICK_floor", ANIM_ATTACK_2, 0x18 },
    { "FIGHTppunch", ANIM_ATTACK_EXTRA_1, 0x418 },
});

inline constexpr Lists screwdrv({
    { "FIGHTbodyblow", ANIM_ATTACK_1, 0x18 },
    { "FIGHTbodyblow", ANIM_ATTACK_2, 0x18 },
    { "FIGHTppunch", ANIM_ATTACK_EXTRA_1, 0x418 },
    { "FIGHTIDLE", ANIM_ATTACK_EXTRA_2, 0x2 },
    { "FIGHTbodyblow", ANIM_ATTACK_3, 0x58 },
});

inline constexpr Lists knife({
    { "WEAPON_knife_1", ANIM_ATTACK_1, 0x18 },
    { "WEAPON_knife_2", ANIM_ATTACK_2, 0x18 },
    { "knife_part", ANIM_ATTACK_EXTRA_1, 0x418 },
    { "WEAPON_knifeidle", ANIM_ATTACK_EXTRA_2, 0x2 },
    { "WEAPON_knife_3", ANIM_ATTACK_3, 0x58 },
});

inline constexpr Lists baseball({
    { "WEAPON_bat_h", ANIM_ATTACK_1, 0x18 },
    { "WEAPON_bat_v", ANIM_ATTACK_2, 0x18 },
    { "BAT_PART", ANIM_ATTACK_EXTRA_1, 0x18 },
    { "WEAPON_bat_h", ANIM_ATTACK_EXTRA_2, 0x2 },
    { "WEAPON_golfclub", ANIM_ATTACK_3, 0x18 },
});

inline constexpr Lists golfclub({
    { "WEAPON_bat_h", ANIM_ATTACK_1, 0x18 },
    { "WEAPON_golfclub", ANIM_ATTACK_2, 0x18 },
    { "BAT_PART", ANIM_ATTACK_EXTRA_1, 0x18 },
    { "WEAPON_bat_h", ANIM_ATTACK_EXTRA_2, 0x2 },
    { "WEAPON_bat_v", ANIM_ATTACK_3, 0x18 },
});

inline constexpr Lists chainsaw({
    { "WEAPON_csaw", ANIM_ATTACK_1, 0x18 },
    { "WEAPON_csawlo", ANIM_ATTACK_2, 0x18 },
    { "csaw_part", ANIM_ATTACK_EXTRA_1, 0x418 },
});

inline constexpr Lists python({
    { "python_fire", ANIM_ATTACK_1, 0x18 },
    { "python_crouchfire", ANIM_ATTACK_2, 0x18 },
    { "python_reload", ANIM_ATTACK_EXTRA_1, 0x18 },
    { "python_crouchreload", ANIM_ATTACK_EXTRA_2, 0x18 },
});

inline constexpr Lists colt45({
    { "colt45_fire", ANIM_ATTACK_1, 0x18 },
    { "colt45_crouchfire", ANIM_ATTACK_2, 0x18 },
    { "colt45_reload", ANIM_ATTACK_EXTRA_1, 0x18 },
    { "colt45_crouchreload", ANIM_ATTACK_EXTRA_2, 0x18 },
    { "colt45_cop", ANIM_ATTACK_3, 0x18 },
});

inline constexpr Lists shotgun({
    { "shotgun_fire", ANIM_ATTACK_1, 0x18 },
    { "shotgun_crouchfire", ANIM_ATTACK_2, 0x18 },
});

inline constexpr Lists buddy({
    { "buddy_fire", ANIM_ATTACK_1, 0x18 },
    { "buddy_crouchfire", ANIM_ATTACK_2, 0x18 },
});

inline constexpr Lists tec({
    { "TEC_fire", ANIM_ATTACK_1, 0x18 },
    { "TEC_crouchfire", ANIM_ATTACK_2, 0x18 },
    { "TEC_reload", ANIM_ATTACK_EXTRA_1, 0x18 },
    { "TEC_crouchreload", ANIM_ATTACK_EXTRA_2, 0x18 },
});

inline constexpr Lists uzi({
    { "UZI_fire", ANIM_ATTACK_1, 0x18 },
    { "UZI_crouchfire", ANIM_ATTACK_2, 0x18 },
    { "UZI_reload", ANIM_ATTACK_EXTRA_1, 0x18 },
    { "UZI_crouchreload", ANIM_ATTACK_EXTRA_2, 0x18 },
});

inline constexpr Lists rifle({
    { "RIFLE_fire", ANIM_ATTACK_1, 0x18 },
    { "RIFLE_crouchfire", ANIM_ATTACK_2, 0x18 },
    { "RIFLE_load", ANIM_ATTACK_EXTRA_1, 0x18 },
    { "RIFLE_crouchload", ANIM_ATTACK_EXTRA_2, 0x18 },
});

inline constexpr Lists m60({
    { "M60_fire", ANIM_ATTACK_1, 0x18 },
    { "M60_fire", ANIM_ATTACK_2, 0x18 },
    { "M60_reload", ANIM_ATTACK_EXTRA_1, 0x18 },
});

inline constexpr Lists sniper({
    { "WEAPON_sniper", ANIM_ATTACK_1, 0x18 },
});

inline constexpr Lists grenade({
    { "WEAPON_throw", ANIM_ATTACK_1, 0x18 },
    { "WEAPON_throwu", ANIM_ATTACK_2, 0x18 },
    { "WEAPON_start_throw", ANIM_ATTACK_EXTRA_1, 0x18 },
});

inline constexpr Lists flame({
    { "FLAME_fire", ANIM_ATTACK_1, 0x18 },
});

inline constexpr Lists medic({
    { "CPR", ANIM_CPR, 0x18 },
});

inline constexpr Lists sunbathe({
    { "bather", ANIM_BATHER, 0x12 },
});

inline constexpr Lists playidles({
    { "stretch", ANIM_STRETCH, 0x1c },
    { "time", ANIM_TIME, 0x1c },
    { "shldr", ANIM_SHLDR, 0x1c },
    { "strleg", ANIM_STRLEG, 0x1c },
});

inline constexpr Lists riot({
    { "riot_angry", ANIM_RIOT_ANGRY, 0x1a },
    { "riot_angry_b", ANIM_RIOT_ANGRY_B, 0x1a },
    { "riot_chant", ANIM_RIOT_CHANT, 0x1a },
    { "riot_punches", ANIM_RIOT_PUNCHES, 0x1a },
    { "riot_shout", ANIM_RIOT_SHOUT, 0x1a },
    { "riot_challenge", ANIM_RIOT_CHALLENGE, 0x18 },
    { "riot_fuku", ANIM_RIOT_FUKU, 0x18 },
});

inline constexpr Lists strip({
    { "strip_A", ANIM_STRIP_A, 0x1a },
    { "strip_B", ANIM_STRIP_B, 0x1a },
    { "strip_C", ANIM_STRIP_C, 0x1a },
    { "strip_D", ANIM_STRIP_D, 0x1a },
    { "strip_E", ANIM_STRIP_E, 0x18 },
    { "strip_F", ANIM_STRIP_F, 0x1a },
    { "strip_G", ANIM_STRIP_G, 0x18 },
});

inline constexpr Lists lance({
    { "lance", ANIM_LANCE, 0x12 },
});

inline constexpr Lists player({
    { "walk_player", ANIM_WALK, 0x162 },
    { "run_player", ANIM_RUN, 0x162 },
    { "SPRINT_civi", ANIM_SPRINT, 0x162 },
    { "IDLE_STANCE", ANIM_IDLE_STANCE, 0x2 },
    { "walk_start", ANIM_WALK_START, 0x40 },
});

inline constexpr Lists playerrocket({
    { "walk_rocket", ANIM_WALK, 0x162 },
    { "run_rocket", ANIM_RUN, 0x162 },
    { "run_rocket", ANIM_SPRINT, 0x162 },
    { "idle_rocket", ANIM_IDLE_STANCE, 0x2 },
    { "walk_start_rocket", ANIM_WALK_START, 0x40 },
});

inline constexpr Lists player1armed({
    { "walk_player", ANIM_WALK, 0x162 },
    { "run_1armed", ANIM_RUN, 0x162 },
    { "SPRINT_civi", ANIM_SPRINT, 0x162 },
    { "IDLE_STANCE", ANIM_IDLE_STANCE, 0x2 },
    { "walk_start", ANIM_WALK_START, 0x40 },
});

inline constexpr Lists player2armed({
    { "walk_armed", ANIM_WALK, 0x162 },
    { "run_armed", ANIM_RUN, 0x162 },
    { "run_armed", ANIM_SPRINT, 0x162 },
    { "idle_armed", ANIM_IDLE_STANCE, 0x2 },
    { "walk_start_armed", ANIM_WALK_START, 0x40 },
});

inline constexpr Lists playerBBBat({
    { "walk_player", ANIM_WALK, 0x162 },
    { "run_player", ANIM_RUN, 0x162 },
    { "run_player", ANIM_SPRINT, 0x162 },
    { "IDLE_STANCE", ANIM_IDLE_STANCE, 0x2 },
    { "walk_start", ANIM_WALK_START, 0x40 },
});

inline constexpr Lists playercsaw({
    { "walk_csaw", ANIM_WALK, 0x162 },
    { "run_csaw", ANIM_RUN, 0x162 },
    { "run_csaw", ANIM_SPRINT, 0x162 },
    { "IDLE_csaw", ANIM_IDLE_STANCE, 0x2 },
    { "walk_start_csaw", ANIM_WALK_START, 0x40 },
});

inline constexpr Lists shuffle({
    { "WALK_shuffle", ANIM_WALK, 0x162 },
    { "RUN_civi", ANIM_RUN, 0x162 },
    { "SPRINT_civi", ANIM_SPRINT, 0x162 },
    { "IDLE_STANCE", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists oldman({
    { "walk_old", ANIM_WALK, 0x162 },
    { "run_civi", ANIM_RUN, 0x162 },
    { "sprint_civi", ANIM_SPRINT, 0x162 },
    { "idle_stance", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists gang1({
    { "walk_gang1", ANIM_WALK, 0x162 },
    { "run_gang1", ANIM_RUN, 0x162 },
    { "sprint_civi", ANIM_SPRINT, 0x162 },
    { "idle_stance", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists gang2({
    { "walk_gang2", ANIM_WALK, 0x162 },
    { "run_gang1", ANIM_RUN, 0x162 },
    { "sprint_civi", ANIM_SPRINT, 0x162 },
    { "idle_stance", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists fatman({
    { "walk_fat", ANIM_WALK, 0x162 },
    { "run_civi", ANIM_RUN, 0x162 },
    { "woman_runpanic", ANIM_SPRINT, 0x162 },
    { "idle_stance", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists oldfatman({
    { "walk_fatold", ANIM_WALK, 0x162 },
    { "run_fatold", ANIM_RUN, 0x162 },
    { "woman_runpanic", ANIM_SPRINT, 0x162 },
    { "idle_stance", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists jogger({
    { "JOG_maleA", ANIM_WALK, 0x162 },
    { "run_civi", ANIM_RUN, 0x162 },
    { "sprint_civi", ANIM_SPRINT, 0x162 },
    { "idle_stance", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists woman({
    { "woman_walknorm", ANIM_WALK, 0x162 },
    { "woman_run", ANIM_RUN, 0x162 },
    { "woman_runpanic", ANIM_SPRINT, 0x162 },
    { "woman_idlestance", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists shopping({
    { "woman_walkshop", ANIM_WALK, 0x162 },
    { "woman_run", ANIM_RUN, 0x162 },
    { "woman_run", ANIM_SPRINT, 0x162 },
    { "woman_idlestance", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists busywoman({
    { "woman_walkbusy", ANIM_WALK, 0x162 },
    { "woman_run", ANIM_RUN, 0x162 },
    { "woman_runpanic", ANIM_SPRINT, 0x162 },
    { "woman_idlestance", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists sexywoman({
    { "woman_walksexy", ANIM_WALK, 0x162 },
    { "woman_run", ANIM_RUN, 0x162 },
    { "woman_runpanic", ANIM_SPRINT, 0x162 },
    { "woman_idlestance", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists fatwoman({
    { "walk_fat", ANIM_WALK, 0x162 },
    { "woman_run", ANIM_RUN, 0x162 },
    { "woman_runpanic", ANIM_SPRINT, 0x162 },
    { "woman_idlestance", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists oldwoman({
    { "woman_walkold", ANIM_WALK, 0x162 },
    { "woman_run", ANIM_RUN, 0x162 },
    { "woman_runpanic", ANIM_SPRINT, 0x162 },
    { "woman_idlestance", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists jogwoman({
    { "JOG_maleB", ANIM_WALK, 0x162 },
    { "woman_run", ANIM_RUN, 0x162 },
    { "woman_runpanic", ANIM_SPRINT, 0x162 },
    { "woman_idlestance", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists panicchunky({
    { "run_fatold", ANIM_WALK, 0x162 },
    { "woman_runpanic", ANIM_RUN, 0x162 },
    { "woman_runpanic", ANIM_SPRINT, 0x162 },
    { "idle_stance", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists skate({
    { "skate_run", ANIM_WALK, 0x162 },
    { "skate_sprint", ANIM_RUN, 0x162 },
    { "skate_sprint", ANIM_SPRINT, 0x162 },
    { "skate_idle", ANIM_IDLE_STANCE, 0x2 },
});

inline constexpr Lists playerback({
    { "walk_back", ANIM_WALK, 0x162 },
    { "run_back", ANIM_RUN, 0x162 },
    { "run_back", ANIM_SPRINT, 0x162 },
    { "IDLE_STANCE", ANIM_IDLE_STANCE, 0x2 },
    { "walk_start_back", ANIM_WALK_START, 0x40 },
});

inline constexpr Lists playerleft({
    { "walk_left", ANIM_WALK, 0x1e2 },
    { "run_left", ANIM_RUN, 0x1e2 },
    { "run_left", ANIM_SPRINT, 0x1e2 },
    { "IDLE_STANCE", ANIM_IDLE_STANCE, 0x2 },
    { "walk_start_left", ANIM_WALK_START, 0xc0 },
});

inline constexpr Lists playerright({
    { "walk_right", ANIM_WALK, 0x1e2 },
    { "run_right", ANIM_RUN, 0x1e2 },
    { "run_right", ANIM_SPRINT, 0x1e2 },
    { "IDLE_STANCE", ANIM_IDLE_STANCE, 0x2 },
    { "walk_start_right", ANIM_WALK_START, 0xc0 },
});

inline constexpr Lists rocketback({
    { "walk_rocket_back", ANIM_WALK, 0x162 },
    { "run_rocket_back", ANIM_RUN, 0x162 },
    { "run_rocket_back", ANIM_SPRINT, 0x162 },
    { "idle_rocket", ANIM_IDLE_STANCE, 0x2 },
    { "walkst_rocket_back", ANIM_WALK_START, 0x40 },
});

inline constexpr Lists rocketleft({
    { "walk_rocket_left", ANIM_WALK, 0x1e2 },
    { "run_rocket_left", ANIM_RUN, 0x1e2 },
    { "run_rocket_left", ANIM_SPRINT, 0x1e2 },
    { "idle_rocket", ANIM_IDLE_STANCE, 0x2 },
    { "walkst_rocket_left", ANIM_WALK_START, 0xc0 },
});

inline constexpr Lists rocketright({
    { "walk_rocket_right", ANIM_WALK, 0x1e2 },
    { "run_rocket_right", ANIM_RUN, 0x1e2 },
    { "run_rocket_right", ANIM_SPRINT, 0x1e2 },
    { "idle_rocket", ANIM_IDLE_STANCE, 0x2 },
    { "walkst_rocket_right", ANIM_WALK_START, 0xc0 },
});

inline constexpr Lists csawback({
    { "walk_csaw_back", ANIM_WALK, 0x162 },
    { "run_csaw_back", ANIM_RUN, 0x162 },
    { "run_csaw_back", ANIM_SPRINT, 0x162 },
    { "idle_csaw", ANIM_IDLE_STANCE, 0x2 },
    { "walkst_csaw_back", ANIM_WALK_START, 0x40 },
});

inline constexpr Lists csawleft({
    { "walk_csaw_left", ANIM_WALK, 0x1e2 },
    { "run_csaw_left", ANIM_RUN, 0x1e2 },
    { "run_csaw_left", ANIM_SPRINT, 0x1e2 },
    { "idle_csaw", ANIM_IDLE_STANCE, 0x2 },
    { "walkst_csaw_left", ANIM_WALK_START, 0xc0 },
});

inline constexpr Lists csawright({
    { "walk_csaw_right", ANIM_WALK, 0x1e2 },
    { "run_csaw_right", ANIM_RUN, 0x1e2 },
    { "run_csaw_right", ANIM_SPRINT, 0x1e2 },
    { "idle_csaw", ANIM_IDLE_STANCE, 0x2 },
    { "walkst_csaw_right", ANIM_WALK_START, 0xc0 },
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
static_assert(sizeof(ms_aAnimAssocDefinitions) / sizeof(ms_aAnimAssocDefinitions[0]) == NUM_ANIMGROUPS);
