// Places of the city that do something: where one comes back to life, parked cars, garages, pickups, phones.
#include "control/places/GameLogic.h"
#include "control/places/Garages.h"
#include "control/places/KillFrenzy.h"
#include "control/places/Phones.h"
#include "control/places/Pickups.h"
#include "control/places/Remote.h"
#include "control/places/Restart.h"
#include "control/script/Command.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "modelinfo/ModelIndices.h"
#include "text/Text.h"
#include "vehicles/base/Vehicle.h"
#include "vehicles/places/CarGen.h"
#include "weapons/shots/Explosion.h"

#include <algorithm>

// Headings are degrees.
COMMAND(void, ADD_HOSPITAL_RESTART, Place place, float heading) { CRestart::AddHospitalRestartPoint(place, heading); }
COMMAND(void, ADD_POLICE_RESTART, Place place, float heading) { CRestart::AddPoliceRestartPoint(place, heading); }
COMMAND(void, OVERRIDE_NEXT_RESTART, Place place, float heading) { CRestart::OverrideNextRestart(place, heading); }
COMMAND(void, CANCEL_OVERRIDE_RESTART) { CRestart::CancelOverrideRestart(); }

// A cab waits at the first place and takes him to the second.
COMMAND(void, SET_UP_SHORTCUT, Place kerb, float heading, Place destination, float headingThere) {
    CGameLogic::SetUpShortCut(kerb, heading, destination, headingThere);
}
COMMAND(void, CLEAR_SHORTCUT) { CGameLogic::ClearShortCut(); }

// The same after his death or arrest: where cabs may wait, and where the mission wants him.
COMMAND(void, ADD_SHORTCUT_POINT_AFTER_DEATH, Place kerb, float heading) {
    CGameLogic::AddShortCutPointAfterDeath(kerb, heading);
}
COMMAND(void, ADD_SHORTCUT_DROPOFF_POINT_FOR_MISSION, Place destination, float heading) {
    CGameLogic::AddShortCutDropOffPointForMission(destination, heading);
}

// ---------------------------------------------------------------- parked cars

// Model -1 is any of the district.
COMMAND(Handle, CREATE_CAR_GENERATOR, CVector place, float heading, ModelId model, int colour1, int colour2,
        bool anywhereInRange, int alarmChance, int lockChance, int minDelay, int maxDelay) {
    // A height the script gave is lifted slightly, so 10.0 becomes 10.015. A z at or below
    // MAP_Z_LOW_LIMIT goes on exactly as written.
    if(place.z > MAP_Z_LOW_LIMIT)
        place.z += 0.015f;
    // The casts set the ranges a script has to keep to. Colours are signed, so -1 survives; the
    // chances fit in 0 to 255 and the delays in 0 to 65535. Larger values wrap: a delay of 70000
    // arrives as 4464.
    return { CTheCarGenerators::CreateCarGenerator(
        place.x, place.y, place.z, heading, model, static_cast<int16_t>(colour1), static_cast<int16_t>(colour2),
        anywhereInRange, static_cast<uint8_t>(alarmChance), static_cast<uint8_t>(lockChance),
        static_cast<uint16_t>(minDelay), static_cast<uint16_t>(maxDelay)) };
}

// 0 switches it off, more than 100 is no limit.
COMMAND(void, SWITCH_CAR_GENERATOR, Index<NUM_CARGENS> generator, int numCars) {
    // A reference, so that the changes reach the generator in the array and not a copy.
    CCarGenerator &place = CTheCarGenerators::CarGeneratorArray[generator];
    if(numCars == 0)
        return place.SwitchOff();
    place.SwitchOn();
    // Written after SwitchOn, so the number from the script is the one that stays. 5 leaves five
    // uses, 101 keeps whatever SwitchOn left there, and a negative number gives 0 uses on a
    // generator that is switched on.
    if(numCars <= 100)
        place.m_usesLeft = static_cast<int16_t>(std::max(numCars, 0));
}

// ---------------------------------------------------------------- garages

// Its base corner with the height of the floor, the two corners beside it, the height of the ceiling.
COMMAND(Handle, CREATE_GARAGE, CVector corner, CVector2D corner2, CVector2D corner3, float ceiling, int type) {
    return { CGarages::AddOne(corner.x, corner.y, corner.z, corner2.x, corner2.y, corner3.x, corner3.y, ceiling,
                              static_cast<uint8_t>(type), 0) };
}
COMMAND(void, SET_TARGET_CAR_FOR_MISSION_GARAGE, CRunningScript &script, Index<NUM_GARAGES> garage,
        ScriptHandle<CVehicle> target) {
    // A missing car is accepted only with the handle -1, and then null is passed on as the target.
    // Any other handle without a car is reported, and the garage keeps the target it had.
    if(!target.entity && target.handle != -1)
        return script.Report("pTarget");
    CGarages::SetTargetCarForMissonGarage(static_cast<int16_t>(garage), target.entity);
}
COMMAND(bool, HAS_CAR_BEEN_DROPPED_OFF, Index<NUM_GARAGES> garage) {
    return CGarages::HasCarBeenDroppedOffYet(static_cast<int16_t>(garage));
}
COMMAND(void, CHANGE_GARAGE_TYPE, Index<NUM_GARAGES> garage, int type) {
    CGarages::ChangeGarageType(garage, static_cast<uint8_t>(type), 0);
}
COMMAND(bool, HAS_RESPRAY_HAPPENED, Index<NUM_GARAGES> garage) { return CGarages::HasResprayHappened(garage); }
// This belongs to CGarages as a whole, so unlike the commands around it, it takes no garage.
COMMAND(void, SET_RESPRAYS_FREE, bool on) { CGarages::RespraysAreFree = on; }
COMMAND(void, OPEN_GARAGE, Index<NUM_GARAGES> garage) { CGarages::aGarages[garage].OpenThisGarage(); }
COMMAND(void, CLOSE_GARAGE, Index<NUM_GARAGES> garage) { CGarages::aGarages[garage].CloseThisGarage(); }
COMMAND(bool, IS_GARAGE_OPEN, Index<NUM_GARAGES> garage) { return CGarages::IsGarageOpen(garage); }
COMMAND(bool, IS_GARAGE_CLOSED, Index<NUM_GARAGES> garage) { return CGarages::IsGarageClosed(garage); }
COMMAND(void, SET_GARAGE_DOOR_TO_ROTATE, Index<NUM_GARAGES> garage) { CGarages::SetGarageDoorToRotate(garage); }
COMMAND(bool, HAS_IMPORT_GARAGE_SLOT_BEEN_FILLED, Index<NUM_GARAGES> garage, Index<6, 1> car) {
    return CGarages::HasImportExportGarageCollectedThisCar(garage, car);
}
COMMAND(void, NO_SPECIAL_CAMERA_FOR_THIS_GARAGE, Index<NUM_GARAGES> garage) {
    CGarages::SetLeaveCameraForThisGarage(garage);
}

// ---------------------------------------------------------------- pickups, phones, frenzies, toys

// As a place, but half a metre over the ground when the height is left to it.
struct ThingPlace : Place {
    // A type of its own lets a command ask for the raised height simply by the type of its
    // parameter; MakePickup then takes it as a plain vector.
    explicit ThingPlace(CRunningScript &script) : Place(script, 0.5f) {}
};

// The commands that create pickups end here. What quantity means depends on the type: ammunition,
// an amount of money, the most a protection pickup holds, a price or the number of an outfit. A
// type outside 1 to NUM_PICKUP_TYPES - 1 becomes 0.
static Handle MakePickup(const CVector &place, int model, int type, int quantity = 0, int rate = 0,
                         const char *text = nullptr) {
    // Negative numbers are raised to 0 before the cast to unsigned; otherwise a quantity of -5
    // would turn into 4294967291.
    return { CPickups::GenerateNewOne(
        place, model, type > 0 && type < NUM_PICKUP_TYPES ? static_cast<uint8_t>(type) : 0,
        static_cast<uint32_t>(std::max(quantity, 0)), static_cast<uint32_t>(std::max(rate, 0)), false, text) };
}
// Quantity and rate keep their defaults of 0 here, and there is no text.
COMMAND(Handle, CREATE_PICKUP, Model model, int type, ThingPlace place) { return MakePickup(place, model, type); }
COMMAND(Handle, CREATE_PICKUP_WITH_AMMO, Model model, int type, int ammo, ThingPlace place) {
    return MakePickup(place, model, type, ammo);
}
COMMAND(Handle, CREATE_MONEY_PICKUP, ThingPlace place, int amount) {
    return MakePickup(place, MI_MONEY, PICKUP_MONEY, amount);
}
// What is hidden in the city: one of them, how many there are, and how many the player has found. A saved game knows
// which are left.
COMMAND(void, CREATE_COLLECTABLE1, ThingPlace place) {
    // The place is read from the script either way, but with bStartedAnew set no pickup is made,
    // so packages already found do not come back.
    if(!CTheScripts::bStartedAnew)
        MakePickup(place, MI_COLLECTABLE1, PICKUP_COLLECTABLE);
}
// In spite of their names this command and the next work with whole numbers, and on two different
// fields: this one sets the total, the next reads how many were collected. A value set here does
// not come back there.
COMMAND(void, SET_PLAYER_INFO_FLOAT, int total) { FindPlayerInfo().m_nTotalPackages = total; }
COMMAND(int32_t, GET_PLAYER_INFO_FLOAT) { return FindPlayerInfo().m_nCollectedPackages; }
COMMAND(Handle, CREATE_PROTECTION_PICKUP, ThingPlace place, int most, int rate) {
    // The one command here that passes a rate as well as a quantity.
    return MakePickup(place, MI_PICKUP_REVENUE, PICKUP_REVENUE, most, rate);
}
COMMAND(Handle, CREATE_PROPERTY_PICKUP, ThingPlace place, CTextKey text) {
    // The two zeros only fill the places before the text. The key itself is handed over, whereas
    // START_KILL_FRENZY looks its text up at once.
    return MakePickup(place, MI_PICKUP_PROPERTY, PICKUP_PROPERTY_LOCKED, 0, 0, text);
}
COMMAND(Handle, CREATE_PROPERTY_FOR_SALE_PICKUP, ThingPlace place, int price, CTextKey text) {
    return MakePickup(place, MI_PICKUP_PROPERTY_FORSALE, PICKUP_PROPERTY_FOR_SALE, price, 0, text);
}
COMMAND(Handle, CREATE_CLOTHES_PICKUP, ThingPlace place, int outfit) {
    // The number of the outfit travels as the quantity of an ordinary street pickup, so a negative
    // one becomes 0.
    return MakePickup(place, MI_PICKUP_CLOTHES, PICKUP_ON_STREET, outfit);
}
COMMAND(bool, IS_PICKUP_IN_ZONE_BUBBLE, CVector place) { return CPickups::TestForPickupsInBubble(place, 0.5f); }
// The number is the handle that a create command returned and not a position in an array, which is
// why it is a plain int and has no Index bound.
COMMAND(bool, HAS_PICKUP_BEEN_COLLECTED, int pickup) { return CPickups::IsPickUpPickedUp(pickup); }
COMMAND(void, REMOVE_PICKUP, int pickup) { CPickups::RemovePickUp(pickup); }

COMMAND(Handle, GRAB_PHONE, CVector2D near) { return { gPhoneInfo.GrabPhone(near.x, near.y) }; }
COMMAND(void, TURN_PHONE_OFF, Index<NUM_PHONES> phone) {
    // Turning a phone off means giving it a one-time message in which all six texts are null.
    gPhoneInfo.SetPhoneMessage_JustOnce(phone, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr);
}
// Nobody can answer it: the script sees who comes.
COMMAND(void, SET_PHONE_RINGING, Index<NUM_PHONES> phone) { gPhoneInfo.m_aPhones[phone].m_nState = PHONE_STATE_RINGS; }

COMMAND(void, START_KILL_FRENZY, CTextKey text, int weapon, int ms, int kills, ModelId model1, ModelId model2,
        ModelId model3, ModelId model4, bool headshotsOnly) {
    // The first model goes before the text and the other three after it, so the order differs from
    // that of the script. The number of kills is cut to 16 bits: 65535 is the most, and 65536
    // would arrive as 0.
    CKillFrenzy::StartFrenzy(static_cast<eWeaponType>(weapon), ms, static_cast<uint16_t>(kills), model1,
                             TheText.Get(text), model2, model3, model4, true, headshotsOnly);
}
COMMAND(int32_t, READ_KILL_FRENZY_STATUS) { return CKillFrenzy::ReadStatus(); }

COMMAND(void, RESET_MODELS_KILLED_BY_PLAYER) { CKillFrenzy::ResetModelsKilledByPlayer(); }
COMMAND(int32_t, QUERY_MODELS_KILLED_BY_PLAYER, int model) { return CKillFrenzy::QueryModelsKilledByPlayer(model); }

COMMAND(void, GIVE_REMOTE_CONTROLLED_CAR_TO_PLAYER, int player, Place place, float heading) {
    // Scripts give degrees, the callee is given radians. The next command does the same with a
    // model of the script's choice.
    CRemote::GivePlayerRemoteControlledCar(place.x, place.y, place.z, DegToRad(heading), MODEL_RC_CAR);
}
COMMAND(void, GIVE_REMOTE_CONTROLLED_MODEL_TO_PLAYER, int player, Place place, float heading, int model) {
    CRemote::GivePlayerRemoteControlledCar(place.x, place.y, place.z, DegToRad(heading), model);
}

COMMAND(void, ADD_EXPLOSION, CVector place, Index<NUM_EXPLOSION_TYPES> type) {
    // Index is turned into an int first and then into the enum. The last argument is all that sets
    // this apart from ADD_EXPLOSION_NO_SOUND.
    CExplosion::AddExplosion(nullptr, nullptr, static_cast<eExplosionType>(static_cast<int>(type)), place, 0, true);
}
COMMAND(void, ADD_EXPLOSION_NO_SOUND, CVector place, Index<NUM_EXPLOSION_TYPES> type) {
    CExplosion::AddExplosion(nullptr, nullptr, static_cast<eExplosionType>(static_cast<int>(type)), place, 0, false);
}
