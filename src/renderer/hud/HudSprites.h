#pragma once

#include "renderer/hud/Sprite2d.h"

// The pictures of the HUD, from its own dictionary. Those of weapons without a model come first, by weapon type.
enum eHudSprite {
    HUD_SPRITE_ROCKET_SIGHT = 41,
    HUD_SPRITE_RADAR_DISC = 50,
    HUD_SPRITE_SNIPER_SIGHT = 63,
    HUD_SPRITE_CROSSHAIR,
    HUD_SPRITE_LASER_SIGHT,
    HUD_SPRITE_LASER_DOT,
    HUD_SPRITE_VIEWFINDER,
    NUM_HUD_SPRITES
};

class CHudSprites {
public:
    static void Load(); // from the current dictionary
    static void Delete();
    static CSprite2d &Get(int sprite); // without a texture when there is none
};
