// People: made, moved, armed, looked at.
#include "control/script/commands/people/People.h"
#include "control/script/MissionCleanup.h"
#include "control/script/commands/people/Seats.h"
#include "control/script/commands/world/Entities.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "core/world/Zones.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/PedModelInfo.h"
#include "peds/kinds/CivilianPed.h"
#include "peds/kinds/CopPed.h"
#include "peds/kinds/EmergencyPed.h"
#include "peds/player/PlayerPed.h"
#include "peds/population/Population.h"
#include "vehicles/base/Vehicle.h"
#include "weapons/WeaponInfo.h"

#include <algorithm>

// ---------------------------------------------------------------- made and removed

NewPedType::NewPedType(CRunningScript &script)
    : type(script.ArgIndex(script.CollectParameter().i, NUM_PED_TYPES, "ped type")) {
    // Types from 0 to PEDTYPE_PLAYER4 belong to players and fall through to the report. A negative
    // type already makes IsGood false and needs nothing more here.
    if(type < 0 || type > PEDTYPE_PLAYER4)
        return;
    script.Report("ped type of no player");
    // A refused type becomes -1, so that IsGood has a single test for both kinds of bad operand.
    type = -1;
}

// The model decides which kind of cop is built. Whatever is not one of the four named models
// counts as special and is numbered from MODEL_FIRST_SPECIAL_COP: that model gives 0, the next one
// 1.
static CPed *MakeCop(int model) {
    switch(model) {
    case MODEL_COP: return new CCopPed(COPTYPE_PATROL);
    case MODEL_SWAT: return new CCopPed(COPTYPE_SWAT);
    case MODEL_AGENT: return new CCopPed(COPTYPE_AGENT);
    case MODEL_SOLDIER: return new CCopPed(COPTYPE_SOLDIER);
    default: return new CCopPed(COPTYPE_SPECIAL, model - MODEL_FIRST_SPECIAL_COP);
    }
}

CPed *MakeMissionPed(CRunningScript &script, ePedType type, int model) {
    // The model has to be ready before anybody is built from it. On failure nothing has been made
    // yet, so there is nothing to undo.
    if(!PrepareModel(script, model, MITYPE_PED))
        return nullptr;
    CPed *ped;
    // The type picks the class: cops are split further by model, emergency people are built from
    // the type alone, and everybody else is a civilian with the model given.
    if(type == PEDTYPE_COP)
        ped = MakeCop(model);
    else if(type == PEDTYPE_EMERGENCY || type == PEDTYPE_FIREMAN)
        ped = new CEmergencyPed(type);
    else
        ped = new CCivilianPed(type, model);
    // People come from a pool, and its new gives null when there is no room; the settings below
    // must not be reached then.
    if(!ped)
        return nullptr;
    ped->m_nCreatedBy = PED_CREATED_BY_MISSION;
    ped->bReactsToThreatsOnObjective = false; // he does what he is told
    ped->bReactsToPlayerThreats = false;
    ped->bMayBeReportedAsAccident = false; // no ambulance drives into the mission
    ped->SetOrientation(0.0f, 0.0f, 0.0f);
    return ped;
}

// He needs his final position before this call, because TakeForMission reads the level from it.
// The caller gets the same pointer back.
CPed *AddMissionPed(CRunningScript &script, CPed *ped) {
    CWorld::Add(ped);
    return TakeForMission(script, ped);
}

// Marks somebody as the mission's: the count goes up and his pool reference goes on the clean-up
// list. Each call counts once more, so it should run once for each person. The list holds a
// reference and not the pointer.
CPed *TakeForMission(CRunningScript &script, CPed *ped) {
    ped->m_nCreatedBy = PED_CREATED_BY_MISSION;
    ped->m_level = static_cast<int8_t>(CTheZones::GetLevelFromPosition(&ped->GetPosition()));
    CPopulation::ms_nTotalMissionPeds++;
    AddToCleanUpList(script, CPools::GetPedRef(ped), CLEANUP_CHAR);
    return ped;
}

static CPed *CreateChar(CRunningScript &script, ePedType type, int model, CVector place) {
    CPed *ped = MakeMissionPed(script, type, model);
    if(!ped)
        return nullptr;
    place.z += 1.0f; // from his feet to his middle
    // The position is set while he is still outside the world; clearing the space and finding his
    // level both depend on it.
    ped->SetPosition(place);
    CTheScripts::ClearSpaceForMissionEntity(place, ped);
    ped->bTreatAsStatic = script.m_bIsMissionScript; // until the ground is loaded
    return AddMissionPed(script, ped);
}
COMMAND(CPed *, CREATE_CHAR, CRunningScript &script, NewPedType type, Model model, Place place) {
    return CreateChar(script, type, model, place);
}

// Somebody who lives here, and whose model is there already.
COMMAND(CPed *, CREATE_RANDOM_CHAR, CRunningScript &script, Place place) {
    const int DRAWS = 5;
    // The zone is looked up where the player is, not at the place given. The choice therefore
    // follows the player's surroundings and the time of day, even for somebody made far away.
    const CVector player = FindPlayerCoors();
    CZoneInfo zone;
    CTheZones::GetZoneInfoForTimeOfDay(&player, &zone);
    for(int i = 0; i < DRAWS; i++) {
        const int model = CPopulation::ChooseCivilianOccupation(zone.pedGroup);
        // A model that is not loaded uses up one of the five draws. Nothing is loaded from here.
        if(!CStreaming::IsLoaded(model))
            continue;
        const ePedType type = CPedModelInfo::Find(model)->m_pedType;
        // The zone's group can also yield people who are no civilians; such a draw is passed over.
        if(IsCivilian(type))
            return CreateChar(script, type, model, place);
    }
    return CreateChar(script, PEDTYPE_CIVMALE, MODEL_STAND_IN_PED, place);
}

COMMAND(void, DELETE_CHAR, CRunningScript &script, ScriptHandle<CPed> ped) {
    CTheScripts::RemoveThisPed(ped.entity);
    // The handle is a plain number taken from the script beforehand, so it can still be used once
    // the person himself has been removed.
    TakeOffCleanUpList(script, ped.handle, CLEANUP_CHAR);
}
COMMAND(void, MARK_CHAR_AS_NO_LONGER_NEEDED, CRunningScript &script, ScriptHandle<CPed> ped) {
    CTheScripts::CleanUpThisPed(ped.entity);
    TakeOffCleanUpList(script, ped.handle, CLEANUP_CHAR);
}
// Takes the bare number instead of a person, as the list is searched by reference. He stays in the
// world; the mission's clean-up just no longer finds him there.
COMMAND(void, DONT_REMOVE_CHAR, int ped) { CTheScripts::MissionCleanUp.RemoveEntityFromList(ped, CLEANUP_CHAR); }

// Somebody who no longer exists counts as dead. Scripts can thus go on asking after his body has
// been removed.
COMMAND(bool, IS_CHAR_DEAD, CPed *ped) { return !ped || ped->IsDyingOrDead(); }

// ---------------------------------------------------------------- where he is

COMMAND(CVector, GET_CHAR_COORDINATES, CPed &ped) { return GetCarrier(ped).GetPosition(); }

COMMAND(void, SET_CHAR_COORDINATES, CPed &ped, Place place) {
    // Inside a vehicle it is the vehicle that moves, with him in it, and the followers are left
    // where they are.
    if(CVehicle *vehicle = ped.GetVehicle())
        return TeleportTo(*vehicle, RaiseToStand(*vehicle, place));
    const CVector position = RaiseToStand(ped, place);
    TeleportTo(ped, position);
    // Followers come along if they are among his near people and have him as leader. All land on
    // the very same point, hence the call that moves each out of collision.
    for(CPed *follower : ped.m_nearPeds)
        if(follower && follower->m_leader == &ped) {
            follower->Teleport(position);
            follower->PositionAnyPedOutOfCollision();
        }
}

COMMAND(float, GET_CHAR_HEADING, CPed &ped) { return GetDegrees(GetCarrier(ped)); }

// The angle is in radians; in a vehicle the call does nothing. Current and wanted rotation are set
// together, since he would otherwise start turning back towards the old one.
void SetHeading(CPed &ped, float radians) {
    if(ped.m_bInVehicle)
        return;
    ped.m_fRotationCur = ped.m_fRotationDest = radians;
    ped.SetHeading(radians);
}
COMMAND(void, SET_CHAR_HEADING, CPed &ped, float degrees) { SetHeading(ped, DegToRad(degrees)); }

// The heading is that of the line from him to the point, so he has to be in his final place before
// he is turned.
void TurnToFace(CPed &ped, const CVector &point) { SetHeading(ped, (point - ped.GetPosition()).Heading()); }
COMMAND(void, TURN_CHAR_TO_FACE_COORD, CPed &ped, CVector point) { TurnToFace(ped, point); }
COMMAND(void, TURN_CHAR_TO_FACE_CHAR, SourcePed ped, TargetPed other) { TurnToFace(ped, other->GetPosition()); }
COMMAND(void, TURN_CHAR_TO_FACE_PLAYER, SourcePed ped, CPlayerPed &player) { TurnToFace(ped, player.GetPosition()); }

COMMAND(bool, IS_CHAR_IN_ZONE, CPed &ped, CTextKey zone) {
    const int16_t index = CTheZones::FindZoneByLabelAndReturnIndex(zone, ZONE_NAVIGATION_0);
    // An unknown label gives a negative index. The test comes first so that the array is not read
    // with it, and the answer is then false.
    return index >= 0 &&
           CTheZones::PointLiesWithinZone(&GetCarrier(ped).GetPosition(), &CTheZones::NavigationZoneArray[index]);
}

// ---------------------------------------------------------------- health and weapons

COMMAND(bool, IS_CHAR_HEALTH_GREATER, CPed &ped, int health) { return ped.m_fHealth > static_cast<float>(health); }
// Health has fractions and the script gets a whole number. At 50.5 it reads 50, while
// IS_CHAR_HEALTH_GREATER with 50 is true.
COMMAND(int32_t, GET_CHAR_HEALTH, CPed &ped) { return truncToInt(ped.m_fHealth); }

COMMAND(void, SET_CHAR_HEALTH, CPed &ped, int health) {
    // Zero is not stored but means death. On foot he falls with an animation; in a vehicle he is
    // dead at once and is flagged for removal, unless he is a player.
    if(health != 0) {
        ped.m_fHealth = static_cast<float>(health);
    } else if(!ped.m_bInVehicle) {
        ped.SetDie(ANIM_KO_SHOT_FRONT, 4.0f, 0.0f);
    } else {
        ped.SetDead();
        if(!ped.IsPlayer())
            ped.FlagToDestroyWhenNextProcessed();
    }
}

// Scripts may name what is no weapon.
struct WeaponOperand {
    static constexpr std::string_view KINDS = "i";
    explicit WeaponOperand(CRunningScript &script)
        : type(script.ArgIndex(script.CollectParameter().i, NUM_WEAPON_TYPES, "weapon type")) {}
    bool IsGood() const { return type >= 0; }
    operator eWeaponType() const { return static_cast<eWeaponType>(type); }

    int type;
};

// The clamp comes before the cast: -1 becomes 0, where a bare cast would make 4294967295 of it.
uint32_t Rounds(int ammo) { return static_cast<uint32_t>(std::clamp(ammo, 0, MAX_AMMO)); }

COMMAND(void, GIVE_WEAPON_TO_CHAR, CPed &ped, WeaponOperand weapon, int ammo) {
    const int slot = ped.GiveWeapon(weapon, Rounds(ammo));
    if(slot < 0)
        return;
    // The new weapon is taken in hand first; in a vehicle its model is then removed again, so he
    // has the weapon without showing it.
    ped.SetCurrentWeapon(slot);
    if(ped.m_bInVehicle)
        ped.RemoveWeaponModel(CWeaponInfo::GetWeaponInfo(ped.GetWeapon().m_eWeaponType)->m_nModelId);
}
COMMAND(void, GIVE_WEAPON_TO_PLAYER, CPlayerPed &player, WeaponOperand weapon, int ammo) {
    const int slot = player.GiveWeapon(weapon, Rounds(ammo));
    // A player merely gets the slot selected, where other people have the weapon put in their
    // hands by SetCurrentWeapon.
    if(slot >= 0)
        player.m_nSelectedWepSlot = static_cast<int8_t>(slot);
}

COMMAND(void, ADD_AMMO_TO_CHAR, CPed &ped, WeaponOperand weapon, int ammo) { ped.GrantAmmo(weapon, Rounds(ammo)); }
COMMAND(void, SET_PLAYER_AMMO, CPlayerPed &player, WeaponOperand weapon, int ammo) {
    player.SetAmmo(weapon, Rounds(ammo));
}

// Looks for the slot that holds this type. If he does not have the weapon, no slot matches and he
// keeps what he holds.
COMMAND(void, SET_CURRENT_CHAR_WEAPON, CPed &ped, WeaponOperand weapon) {
    for(int slot = 0; slot < NUM_WEAPON_SLOTS; slot++)
        if(ped.GetWeapon(slot).m_eWeaponType == weapon)
            ped.SetCurrentWeapon(slot);
}
COMMAND(void, SET_CURRENT_PLAYER_WEAPON, CPlayerPed &player, WeaponOperand weapon) {
    for(int8_t slot = 0; slot < NUM_WEAPON_SLOTS; slot++)
        if(player.GetWeapon(slot).m_eWeaponType == weapon)
            player.m_nSelectedWepSlot = slot;
}

// ---------------------------------------------------------------- what he looks at and how he moves

static void LookAtAlways(CPed &ped, CPed &target) {
    ped.SetLookFlag(&target, true, false);
    ped.SetLookTimer(60000);
}
static void StopLooking(CPed &ped) {
    ped.ClearLookFlag();
    ped.bKeepTryingToLook = false;
    // The previous state is restored only if looking is his present state. In any other state this
    // would break off what he is doing.
    if(ped.m_nPedState == PED_LOOK_ENTITY || ped.m_nPedState == PED_LOOK_HEADING)
        ped.RestorePreviousState();
}
COMMAND(void, CHAR_LOOK_AT_CHAR_ALWAYS, SourcePed ped, TargetPed target) { LookAtAlways(ped, target); }
COMMAND(void, CHAR_LOOK_AT_PLAYER_ALWAYS, SourcePed ped, CPlayerPed &player) { LookAtAlways(ped, player); }
COMMAND(void, PLAYER_LOOK_AT_CHAR_ALWAYS, CPlayerPed &player, TargetPed target) { LookAtAlways(player, target); }
COMMAND(void, STOP_CHAR_LOOKING, CPed &ped) { StopLooking(ped); }
COMMAND(void, STOP_PLAYER_LOOKING, CPlayerPed &player) { StopLooking(player); }

COMMAND(void, SET_CHAR_PED_STATS, CPed &ped, int stats) { ped.SetPedStats(stats); }
COMMAND(void, SET_ANIM_GROUP_FOR_CHAR, CPed &ped, Index<NUM_ANIMGROUPS> group) {
    ped.m_animGroup = static_cast<AssocGroupId>(static_cast<int>(group));
}
