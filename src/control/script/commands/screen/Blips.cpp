// Marks on the radar, and over what they mark.
#include "control/places/Pickups.h"
#include "control/script/Command.h"
#include "objects/Object.h"
#include "peds/body/Ped.h"
#include "renderer/hud/Radar.h"
#include "vehicles/base/Vehicle.h"

static const int16_t BLIP_SCALE = 3;

static eBlipDisplay Display(int display) { return static_cast<eBlipDisplay>(static_cast<uint16_t>(display)); }

static Handle Enlarge(int32_t blip) {
    CRadar::ChangeBlipScale(blip, BLIP_SCALE);
    return { blip };
}

COMMAND(Handle, ADD_BLIP_FOR_CAR, CVehicle &vehicle) {
    return Enlarge(CRadar::SetEntityBlip(BLIP_CAR, GetScriptHandle(&vehicle), 0, BLIP_DISPLAY_BOTH));
}
COMMAND(Handle, ADD_BLIP_FOR_CHAR, CPed &ped) {
    return Enlarge(CRadar::SetEntityBlip(BLIP_CHAR, GetScriptHandle(&ped), 1, BLIP_DISPLAY_BOTH));
}
COMMAND(Handle, ADD_BLIP_FOR_OBJECT, CObject &object) {
    return Enlarge(CRadar::SetEntityBlip(BLIP_OBJECT, GetScriptHandle(&object), 6, BLIP_DISPLAY_BOTH));
}
COMMAND(Handle, ADD_BLIP_FOR_PICKUP, int pickup) {
    const int32_t slot = CPickups::GetActualPickupIndex(pickup);
    CObject *object = slot >= 0 ? CPickups::aPickUps[slot].GetObject() : nullptr;
    return object ? Enlarge(CRadar::SetEntityBlip(BLIP_OBJECT, GetScriptHandle(object), 6, BLIP_DISPLAY_BOTH))
                  : Handle{ -1 };
}
COMMAND(Handle, ADD_BLIP_FOR_COORD, Place place) {
    return Enlarge(CRadar::SetCoordBlip(BLIP_COORD, place, 5, BLIP_DISPLAY_BOTH));
}
COMMAND(Handle, ADD_BLIP_FOR_CONTACT_POINT, Place place) {
    return Enlarge(CRadar::SetCoordBlip(BLIP_CONTACT_POINT, place, 2, BLIP_DISPLAY_BOTH));
}

COMMAND(Handle, ADD_BLIP_FOR_CAR_OLD, CVehicle &vehicle, int colour, int display) {
    return { CRadar::SetEntityBlip(BLIP_CAR, GetScriptHandle(&vehicle), static_cast<uint32_t>(colour),
                                   Display(display)) };
}
COMMAND(Handle, ADD_BLIP_FOR_CHAR_OLD, CPed &ped, int colour, int display) {
    return { CRadar::SetEntityBlip(BLIP_CHAR, GetScriptHandle(&ped), static_cast<uint32_t>(colour), Display(display)) };
}
COMMAND(Handle, ADD_BLIP_FOR_COORD_OLD, Place place, int colour, int display) {
    return { CRadar::SetCoordBlip(BLIP_COORD, place, static_cast<uint32_t>(colour), Display(display)) };
}

COMMAND(void, REMOVE_BLIP, int blip) { CRadar::ClearBlip(blip); }
COMMAND(void, CHANGE_BLIP_COLOUR, int blip, int colour) {
    CRadar::ChangeBlipColour(blip, static_cast<uint32_t>(colour));
}
COMMAND(void, DIM_BLIP, int blip, int isDim) { CRadar::ChangeBlipBrightness(blip, isDim); }
COMMAND(void, CHANGE_BLIP_SCALE, int blip, int scale) { CRadar::ChangeBlipScale(blip, static_cast<int16_t>(scale)); }
COMMAND(void, CHANGE_BLIP_DISPLAY, int blip, int display) { CRadar::ChangeBlipDisplay(blip, Display(display)); }

// With a picture; some are seen only when they are near.
static Handle WithSprite(int32_t blip, int sprite) {
    CRadar::SetBlipSprite(blip, static_cast<uint16_t>(sprite));
    return { blip };
}
COMMAND(Handle, ADD_SPRITE_BLIP_FOR_COORD_KIND5, Place place, Index<NUM_RADAR_SPRITES> sprite) {
    return WithSprite(CRadar::SetCoordBlip(BLIP_CONTACT_POINT, place, 2, BLIP_DISPLAY_BOTH), sprite);
}
COMMAND(Handle, ADD_SPRITE_BLIP_FOR_COORD_KIND4, Place place, Index<NUM_RADAR_SPRITES> sprite) {
    return WithSprite(CRadar::SetCoordBlip(BLIP_COORD, place, 5, BLIP_DISPLAY_BOTH), sprite);
}
COMMAND(Handle, ADD_SHORT_RANGE_SPRITE_BLIP, Place place, Index<NUM_RADAR_SPRITES> sprite) {
    return WithSprite(CRadar::SetShortRangeCoordBlip(BLIP_COORD, place, 5, BLIP_DISPLAY_BOTH), sprite);
}
COMMAND(Handle, ADD_SHORT_RANGE_SPRITE_BLIP_2, Place place, Index<NUM_RADAR_SPRITES> sprite) {
    return WithSprite(CRadar::SetShortRangeCoordBlip(BLIP_COORD, place, 2, BLIP_DISPLAY_BOTH), sprite);
}
