#pragma once

#include <cstdint>

// What cRzAudio::PlayOneShot and PlayFrontEndSound can play. The value that goes with a sound is its volume unless the
// line says otherwise.
enum eSound : uint16_t {
    SOUND_DOOR_CLOSE = 0, // + the door, 0 to 5
    SOUND_DOOR_OPEN = 6,  // + the door, 0 to 5
    SOUND_WINDSCREEN_CRACK = 12,
    SOUND_SUSPENSION = 13,     // value: how hard
    SOUND_SUSPENSION_RIM = 14, // the same on a burst tyre
    SOUND_TYRE_BURST = 15,
    SOUND_ENGINE_START = 18,
    SOUND_LIGHT_BREAKS = 19, // value: the light, 0 to 3
    SOUND_HYDRAULICS_UP = 20,
    SOUND_HYDRAULICS_DOWN = 21,
    SOUND_CAR_BOUNCES = 23,
    SOUND_WATER_SLAM = 24,  // value: how hard
    SOUND_TURRET_TURN = 28, // value: the change of the angle
    SOUND_BOMB_TICK = 29,
    SOUND_PLANE_LANDS = 30,
    SOUND_STEP_LEFT = 33,
    SOUND_STEP_RIGHT = 34,
    SOUND_LAND_SOFT = 35,
    SOUND_LAND_HARD = 36,
    SOUND_MELEE_FIRST = 37, // 37 to 51: a hit in a fight; value: weapon type x 256 + 3
    SOUND_MELEE_LAST = 51,
    SOUND_CHAINSAW_IDLE = 52,
    SOUND_CHAINSAW_ATTACK = 53,
    SOUND_CHAINSAW_HIT = 54,
    SOUND_SHOT = 55,
    SOUND_RELOAD = 56,
    SOUND_WEAPON_END = 57, // value: the weapon type
    SOUND_FLAMETHROWER_START = 58,
    SOUND_NO_AMMO = 59,
    SOUND_NO_ROCKET = 60,
    SOUND_BULLET_HITS_PED = 61,
    SOUND_BULLET_HITS_CAR = 62,
    SOUND_GARAGE_NO_MONEY = 63,
    SOUND_GARAGE_BAD_CAR = 64,
    SOUND_GARAGE_SPRAYED = 65,
    SOUND_GARAGE_HAS_BOMB = 66,
    SOUND_GARAGE_BOMB_TIMED = 67,
    SOUND_GARAGE_BOMB_IGNITION = 68,
    SOUND_GARAGE_BOMB_REMOTE = 69,
    SOUND_GARAGE_CLOSED = 74,
    SOUND_GARAGE_OPEN = 75,
    SOUND_PICKUP_BOUGHT = 77,
    SOUND_PICKUP_WEAPON = 78,
    SOUND_PICKUP_HEALTH = 79,
    SOUND_PICKUP_ADRENALINE = 82,
    SOUND_PICKUP_ARMOUR = 83,
    SOUND_PICKUP_BONUS = 84,
    SOUND_PICKUP_MONEY = 85,
    SOUND_PICKUP_PACKAGE = 86,
    SOUND_PICKUP_FLOATING = 89,
    SOUND_BOMB_TIMED_SET = 90,
    SOUND_BOMB_IGNITION_SET = 92,
    SOUND_BOMB_IGNITION = 93,
    SOUND_FRENZY_START = 94,
    SOUND_FRENZY_RUNNING = 95, // value: ms left
    SOUND_FRENZY_PASSED = 96,
    SOUND_FRENZY_FAILED = 97,
    SOUND_FRENZY_PED = 98,
    SOUND_FRENZY_CAR = 99,
    SOUND_SPEECH_FIRST = 103, // 103 to 158: what peds say
    SOUND_SPEECH_LAST = 158,
    SOUND_JINGLE_FIRST = 159, // 159 to 162: won, lost, news, home; by scripts only
    SOUND_JINGLE_LAST = 162,
    SOUND_SPLASH = 163,
    SOUND_RUN_OVER = 165,
    SOUND_PED_HIT_BY_CAR = 166, // value: how hard
    SOUND_COUNTDOWN = 167,      // value: seconds left
    SOUND_CHIME = 168,
    SOUND_MENU_OPEN_CLOSE = 169,
    SOUND_INFO = 179,
    SOUND_THUNDER = 183, // value: how long the lightning was
    SOUND_BIKE_ELBOW = 186,
    SOUND_BIKE_KICK = 187,
    SOUND_MELEE_SWING = 188,
    SOUND_SKATES = 189,
    SOUND_MINIGUN_FIRES = 190,
    SOUND_MINIGUN_SPINS = 191, // value: how fast
    SOUND_MINIGUN_STOPS = 192,
    SOUND_BUZZER = 193,
    SOUND_MENU_RADIO_STOPS = 194,
    SOUND_MENU_MOVE = 195,
    SOUND_MENU_CHANGE = 196,
    SOUND_MENU_BACK = 197,
    SOUND_MENU_REFUSED = 198,
    SOUND_MENU_EFFECTS_VOLUME = 199,
    SOUND_CLOTHES_FLAP = 202, // value: 0 to 1
    NO_SOUND = 205,
    SOUND_WATER_JET = 206, // in each frame, as long as a cannon is on
};

// What CreateOneShotScriptObject and PlayOneShotScriptObject can play at a point of the world.
enum eScriptSound : uint8_t {
    SCRIPTSOUND_BULLET_HITS_WALL = 52, // 52 to 54
    SCRIPTSOUND_PHONE = 56,
    SCRIPTSOUND_STONE_BREAKS = 61,
    SCRIPTSOUND_WOOD_BREAKS = 62,
    SCRIPTSOUND_BOX_BREAKS = 63,
    SCRIPTSOUND_PLASTIC_BREAKS = 64,
    SCRIPTSOUND_BALL = 65, // and whatever else is hollow
    SCRIPTSOUND_FOUNTAIN = 100,
    SCRIPTSOUND_BELL = 101,
    SCRIPTSOUND_CAFE = 102,
    SCRIPTSOUND_CRANE = 103,
    SCRIPTSOUND_FOGHORN = 104,
    SCRIPTSOUND_PANE_BREAKS = 105,
    SCRIPTSOUND_SHELL_FALLS = 106,
    SCRIPTSOUND_PANE_CRACKS = 107,
    SCRIPTSOUND_GAVEL = 108, // of an auctioneer
    SCRIPTSOUND_SPLASH = 109,
};
