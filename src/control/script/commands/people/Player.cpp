// The player: made, moved, paid, wanted by the law.
#include "control/script/commands/people/People.h"
#include "control/script/commands/people/Seats.h"
#include "control/script/commands/world/Entities.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "core/world/Zones.h"
#include "peds/player/PlayerPed.h"
#include "renderer/effects/MBlur.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <utility>

// Lets scripts make the player, move and turn him, and read or set his health, money and wanted
// level. Commands that take a CPlayerPed work on his body, those with a CPlayerInfo on his record,
// which may have no body; so those that reach through it test m_pPed first. CREATE_PLAYER gives
// him the body, under this model index. A move goes through RaiseToStand and TeleportTo: in a
// vehicle the vehicle is moved, on foot his followers are brought after him. Some readings, such
// as bus fares and stunts, empty what they read.
static const int PLAYER_MODEL = 0;

// Order matters: the model is loaded, the ped set up, then deactivated while he is placed and the
// space round him cleared, and only then made active again.
COMMAND(int32_t, CREATE_PLAYER, Index<NUM_PLAYERS> player, Place place) {
    // After a load the script may run its opening again. A body that exists already is left alone,
    // so the place given here does not override the saved one.
    if(CTheScripts::bStartedAnew && CWorld::Players[player].m_pPed)
        return player; // he stands where he saved
    printf("&&&&&&&&&&&&&Creating player: %d\n", static_cast<int>(player));
    if(!CStreaming::IsLoaded(PLAYER_MODEL)) {
        CStreaming::RequestSpecialModel(PLAYER_MODEL, "player", STREAMFLAGS_KEEP | STREAMFLAGS_DEPENDENCY);
        // Waits for the model here, because SetupPlayerPed needs it in the very next step.
        CStreaming::LoadAllRequestedModels(false);
    }
    CPlayerPed::SetupPlayerPed(player);
    CPlayerPed *ped = CWorld::Players[player].m_pPed;
    if(!ped)
        return player; // his number all the same: later commands ask for him
    ped->m_nCreatedBy = PED_CREATED_BY_MISSION;
    CPlayerPed::DeactivatePlayerPed(player);
    const CVector position = RaiseToStand(*ped, place);
    ped->SetPosition(position);
    // Uses the raised position, the one he really has, and names him so that he is not cleared
    // away himself.
    CTheScripts::ClearSpaceForMissionEntity(position, ped);
    CPlayerPed::ReactivatePlayerPed(player);
    return player;
}

COMMAND(CPed *, GET_PLAYER_CHAR, CPlayerPed &player) { return &player; }

// Not the opposite of IS_PLAYER_DEAD: in a restart state other than these two both answer false.
COMMAND(bool, IS_PLAYER_PLAYING, CPlayerInfo &player) { return player.m_nRestartState == RESTART_STATE_PLAYING; }
COMMAND(bool, IS_PLAYER_DEAD, CPlayerInfo &player) { return player.m_nRestartState == RESTART_STATE_WASTED; }
COMMAND(bool, IS_PLAYER_IN_REMOTE_MODE, CPlayerInfo &player) { return player.IsPlayerInRemoteMode(); }

COMMAND(void, SET_PLAYER_CONTROL, CRunningScript &script, CPlayerInfo &player, bool on) {
    // Control and safety are opposites here: taking control away makes him safe, giving it back
    // ends that.
    player.MakePlayerSafe(!on);
    // Holds for the script of this one name only, and only when control is given back to a player
    // with a body.
    if(on && player.m_pPed && script.m_abScriptName == CTextKey("serg1"))
        player.m_pPed->ClearFollowPath(); // that mission leaves him on one
}

COMMAND(bool, IS_PLAYER_PRESSING_HORN, CPlayerPed &player) {
    // The button alone is not enough: on foot the same press gives false. The pad is the first
    // one, whichever player is asked about.
    return player.m_nPedState == PED_DRIVING && CPad::GetPad(0)->GetHorn();
}

// ---------------------------------------------------------------- where he is

COMMAND(CVector, GET_PLAYER_COORDINATES, CPlayerInfo &player) { return player.GetPos(); }

// Where a follower goes when the player is moved: his place in the formation, else as far from him as before.
static bool FindPlaceOfFollower(CPed &follower, const CPlayerPed &player, const CVector &before, CVector &place) {
    // Both must hold: the objective is to follow in formation, and the one followed is this
    // player.
    const bool isInFormation =
        follower.m_nObjective == OBJECTIVE_FOLLOW_CHAR_IN_FORMATION && follower.m_pedInObjective == &player;
    // Neither in formation round him nor led by him: no follower, and `place` is left unset.
    if(!isInFormation && follower.m_leader != &player)
        return false;
    // A follower with a formation gets his place there. Otherwise the old distance is kept: if the
    // player went from x 10 to x 110 and the follower stood at 12, he goes to 110 + (12 - 10) =
    // 112.
    if(isInFormation || follower.m_nPedFormation != FORMATION_UNDEFINED)
        place = follower.GetFormationPosition();
    else
        place = player.GetPosition() + (follower.GetPosition() - before);
    return true;
}

// Call it after the player has moved, with his old position in `before`. Only peds in his near
// list are looked at, so a follower farther off stays behind.
static void BringFollowers(CPlayerPed &player, const CVector &before) {
    for(CPed *follower : player.m_nearPeds) {
        CVector place;
        // The pointer is checked before the follower is touched, as the list can hold empty
        // places. `place` is filled only when the last test succeeds.
        if(!follower || !IsPedPointerValid(follower) || !FindPlaceOfFollower(*follower, player, before, place))
            continue;
        CTheScripts::ClearSpaceForMissionEntity(place, &player);
        bool found;
        // The search for ground starts 1 above the place, and he is set 1 above what it finds:
        // from z 10 it starts at 11, and ground at 9.5 puts him at 10.5.
        place.z = CWorld::FindGroundZFor3DCoord(place.x, place.y, place.z + 1.0f, &found) + 1.0f;
        // Without ground, or with a building or object between him and the player, he stays where
        // he was. So nobody ends up behind a wall.
        if(found && CWorld::GetIsLineOfSightClear(place, player.GetPosition(), BUILDINGS | OBJECTS))
            follower->Teleport(place);
    }
}

COMMAND(void, SET_PLAYER_COORDINATES, CPlayerPed &player, Place place) {
    // In a vehicle the vehicle is moved with him in it, and the command ends here: followers are
    // not brought.
    if(CVehicle *vehicle = player.GetVehicle())
        return TeleportTo(*vehicle, RaiseToStand(*vehicle, place));
    // Must be read before the teleport; BringFollowers measures the old distances from it.
    const CVector before = player.GetPosition();
    TeleportTo(player, RaiseToStand(player, place));
    BringFollowers(player, before);
}

COMMAND(float, GET_PLAYER_HEADING, CPlayerPed &player) { return GetDegrees(GetCarrier(player)); }
// Scripts count in degrees, SetHeading in radians: 180 is passed on as about 3.14.
COMMAND(void, SET_PLAYER_HEADING, CPlayerPed &player, float degrees) { SetHeading(player, DegToRad(degrees)); }
COMMAND(void, TURN_PLAYER_TO_FACE_COORD, CPlayerPed &player, CVector point) { TurnToFace(player, point); }
COMMAND(void, TURN_PLAYER_TO_FACE_CHAR, CPlayerPed &player, TargetPed other) {
    TurnToFace(player, other->GetPosition());
}

COMMAND(bool, IS_PLAYER_IN_ZONE, CPlayerInfo &player, CTextKey zone) {
    const int16_t index = CTheZones::FindZoneByLabelAndReturnIndex(zone, ZONE_NAVIGATION_0);
    const CVector position = player.GetPos();
    // An unknown label gives an index below 0, which has to be ruled out before the array is read.
    return index >= 0 && CTheZones::PointLiesWithinZone(&position, &CTheZones::NavigationZoneArray[index]);
}

// ---------------------------------------------------------------- health and money

COMMAND(bool, IS_PLAYER_HEALTH_GREATER, CPlayerPed &player, int health) {
    // Compares with the fraction: at 100.5 he has more than 100, though GET_PLAYER_HEALTH cuts
    // that down to 100.
    return player.m_fHealth > static_cast<float>(health);
}
COMMAND(int32_t, GET_PLAYER_HEALTH, CPlayerPed &player) { return truncToInt(player.m_fHealth); }
COMMAND(void, SET_PLAYER_HEALTH, CPlayerInfo &player, int health) {
    // Held down to his own maximum: 150 with a maximum of 100 gives 100. There is no lower limit
    // here.
    if(player.m_pPed)
        player.m_pPed->m_fHealth = static_cast<float>(std::min<int>(health, player.m_nMaxHealth));
}

COMMAND(void, ADD_SCORE, CPlayerInfo &player, int money) {
    // A negative amount takes money away, but he can't owe any: 50 and -80 leave 0.
    player.m_nMoney = std::max(scriptAdd(player.m_nMoney, money), 0);
}
// With the meter on, each second with a passenger in a taxi pays.
COMMAND(void, SET_TAXI_METER, CPlayerInfo &player, bool on) { player.m_bTaxiPays = on; }
// Strictly more: with exactly 500 he does not have more than 500.
COMMAND(bool, IS_SCORE_GREATER, CPlayerInfo &player, int money) { return player.m_nMoney > money; }
COMMAND(int32_t, STORE_SCORE, CPlayerInfo &player) { return player.m_nMoney; }

// ---------------------------------------------------------------- the law

COMMAND(void, ALTER_WANTED_LEVEL, CPlayerPed &player, int level) { player.SetWantedLevel(level); }
COMMAND(void, ALTER_WANTED_LEVEL_NO_DROP, CPlayerPed &player, int level) { player.SetWantedLevelNoDrop(level); }
COMMAND(void, CLEAR_WANTED_LEVEL, CPlayerPed &player) { player.SetWantedLevel(0); }
COMMAND(bool, IS_WANTED_LEVEL_GREATER, CPlayerPed &player, int level) {
    return player.m_pWanted->m_nWantedLevel > level;
}
COMMAND(int32_t, STORE_WANTED_LEVEL, CPlayerPed &player) { return player.m_pWanted->m_nWantedLevel; }
COMMAND(void, SET_MAX_WANTED_LEVEL, int level) { CWanted::SetMaximumWantedLevel(level); }

COMMAND(void, SET_POLICE_IGNORE_PLAYER, CPlayerPed &player, bool ignore) {
    // The mark stays until a script takes it back. Stopping the law is a single act for those
    // already at work, so it is done only when the mark is set.
    player.m_pWanted->m_bIgnoredByCops = ignore;
    if(ignore)
        CWorld::StopAllLawEnforcersInTheirTracks();
}
// Sets a mark of its own, apart from the one for cops: clearing one leaves the other as it was.
COMMAND(void, SET_EVERYONE_IGNORE_PLAYER, CPlayerPed &player, bool ignore) {
    player.m_pWanted->m_bIgnoredByEveryone = ignore;
    if(ignore)
        CWorld::StopAllLawEnforcersInTheirTracks();
}
// How closely the law looks. The number is stored as it stands in the script.
COMMAND(void, SET_PLAYER_WANTED_FIELD, int sensitivity) {
    // Takes no player from the script but finds him itself, and does nothing if there is none.
    if(CPlayerPed *player = FindPlayerPed())
        player->m_pWanted->m_fCrimeSensitivity = std::bit_cast<float>(sensitivity);
}

// ---------------------------------------------------------------- what he is allowed, what he has done

COMMAND(bool, IS_PLAYER_IN_CONTROL_OR_DRIVING, Expected<CPlayerPed, "pPlayerPed"> player) {
    // Somebody at the wheel is asked for by his state, so that he counts even where IsPedInControl
    // says no.
    return player->IsPedInControl() || player->m_nPedState == PED_DRIVING;
}
COMMAND(void, SET_PLAYER_NEVER_GETS_TIRED, CPlayerInfo &player, bool on) { player.m_bInfiniteSprint = on; }
COMMAND(void, SET_PLAYER_FAST_RELOAD, CPlayerInfo &player, bool on) { player.m_bFastReload = on; }
COMMAND(void, SET_PLAYER_CAN_DO_DRIVE_BY, CPlayerInfo &player, bool on) { player.m_bCanDoDriveBy = on; }
COMMAND(void, SET_PLAYER_RESTART_FLAG, CPlayerInfo &player, bool isFree) { player.m_bFreeDeath = isFree; }

COMMAND(void, SET_PLAYER_DRUNKENNESS, CPlayerPed &player, int drunkenness) {
    player.m_nDrunkenness = static_cast<uint8_t>(drunkenness);
    // Switches the fading off, so the level set here is meant to last until a script sets another.
    player.m_bFadeDrunkenness = false;
    // Tests the stored byte rather than the argument, so the blur goes whenever the level he
    // really has is 0.
    if(player.m_nDrunkenness == 0)
        CMBlur::ClearDrunkBlur();
}

COMMAND(void, SET_PLAYER_COMPANION, CRunningScript &script, CPlayerInfo &player, ScriptHandle<CPed> companion) {
    // Handle -1 means nobody and ends the company. Another handle without a ped is an error: it is
    // reported and nothing changes.
    if(!companion.entity && companion.handle != -1)
        return script.Report("pHooker");
    const uint32_t now = Now();
    SetReference(player.m_pSolicitingPed, companion.entity);
    // Both clocks start from the same moment: at 10000 the first charge is due at 11000 and the
    // first service at 13000. Without a companion both are 0.
    player.m_nNextServiceTime = companion.entity ? now + 3000 : 0;
    player.m_nNextChargeTime = companion.entity ? now + 1000 : 0;
    if(companion.entity)
        player.m_nServiceInterval = 1000;
}

COMMAND(bool, HAS_PLAYER_COLLIDED_WITH_CAR, CPlayerPed &player, CVehicle *vehicle) {
    // Asks whatever carries him, since in a car it is the car that hits and not he. No vehicle
    // gives false.
    return vehicle && GetCarrier(player).GetHasCollidedWith(vehicle);
}

// What those paid who got into his bus since he was asked last.
COMMAND(int32_t, TAKE_BUS_FARES, CPlayerPed &player) { return std::exchange(player.m_nScriptCounter, 0); }

COMMAND(void, CLEAR_PLAYER_SCORE_ACCUMULATOR, CPlayerInfo &player) { player.m_nHavocCounter = 0; }
// Reading leaves the counter as it is, unlike TAKE_BUS_FARES; a script that wants to start from 0
// has to clear it.
COMMAND(float, GET_PLAYER_SCORE_ACCUMULATOR, CPlayerInfo &player) { return static_cast<float>(player.m_nHavocCounter); }

// His last stunts, each told once: time and distance on two wheels, on the rear wheel, on the front wheel. The times
// are whole ms.
COMMAND(Floats<6>, GET_PLAYER_RECORDED_VALUES, CPlayerInfo &player) {
    // All six results travel as floats, so a time goes as its bare bits: 1500 ms must be read by
    // the script as a whole number, not as a float. The exchange sets the field to 0.
    const auto takeTime = [](uint32_t &ms) { return std::bit_cast<float>(std::exchange(ms, 0u)); };
    const auto takeDistance = [](float &m) { return std::exchange(m, 0.0f); };
    // One call empties all six, also those the script has no use for. Calls in braces run from
    // left to right.
    return { takeTime(player.m_nLastTimeOnTwoWheels), takeDistance(player.m_fLastDistanceOnTwoWheels),
             takeTime(player.m_nLastTimeOnWheelie),   takeDistance(player.m_fLastDistanceOnWheelie),
             takeTime(player.m_nLastTimeOnStoppie),   takeDistance(player.m_fLastDistanceOnStoppie) };
}

// The toy that he drives.
COMMAND(CVehicle *, GET_REMOTE_CONTROLLED_CAR, CPlayerInfo &player) { return player.m_pRemoteVehicle; }
// Differs from the quiet command only in the flag passed on. Both take the player they find
// themselves.
COMMAND(void, BLOW_UP_RC_BUGGY) { FindPlayerInfo().BlowUpRCBuggy(true); }
COMMAND(void, BLOW_UP_RC_BUGGY_QUIETLY) { FindPlayerInfo().BlowUpRCBuggy(false); }
