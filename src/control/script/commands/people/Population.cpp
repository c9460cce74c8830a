// Who is in the streets: by zone, gangs, and areas that are emptied for a mission.
#include "peds/population/Population.h"
#include "control/script/MissionCleanup.h"
#include "control/script/commands/people/People.h"
#include "control/script/commands/world/Entities.h"
#include "control/traffic/CarCtrl.h"
#include "core/debug/Debug.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "core/world/Zones.h"
#include "modelinfo/ModelIndices.h"
#include "peds/body/Ped.h"
#include "peds/kinds/Gangs.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <array>
#include <cmath>

// Sets who and what fills the streets, and hands some of it over to missions. Scripts give gangs
// their models and weapons, and zones their densities and shares; the zone setters go through
// ChangeZones, which applies one change to each zone with the label. Other commands test or empty
// areas and set what ped types fear. The GET_RANDOM commands search a pool, filter out what does
// not fit and make the finds the mission's. The two for peds share LastRandomPedId, so neither
// gives the ped that was handed out last by either of them.
COMMAND(void, SET_GANG_PED_MODELS, Index<NUM_GANGS> gang, ModelId model1, ModelId model2) {
    CGangs::SetGangPedModels(static_cast<int16_t>(gang), model1, model2);
}
COMMAND(void, SET_GANG_CAR_MODEL, Index<NUM_GANGS> gang, ModelId model) {
    CGangs::SetGangVehicleModel(static_cast<int16_t>(gang), model);
}
COMMAND(void, SET_GANG_WEAPONS, Index<NUM_GANGS> gang, int weapon1, int weapon2) {
    CGangs::SetGangWeapons(static_cast<int16_t>(gang), weapon1, weapon2);
}

COMMAND(bool, IS_AREA_OCCUPIED, Box area, bool buildings, bool vehicles, bool peds, bool objects, bool dummies) {
    // Each kind asked for adds its bit and the others add nothing; with all five off nothing is
    // searched for.
    const eKinds kinds = (buildings ? BUILDINGS : NOTHING) | (vehicles ? VEHICLES : NOTHING) | (peds ? PEDS : NOTHING) |
                         (objects ? OBJECTS : NOTHING) | (dummies ? DUMMIES : NOTHING);
    int16_t count = 0;
    // Only the count is wanted, so no list is given, and the search may stop at 2: one find
    // settles the answer.
    CWorld::FindObjectsIntersectingCube(area.low, area.high, &count, 2, nullptr, kinds);
    return count > 0;
}
COMMAND(bool, IS_AREA_OCCUPIED_BY_MISSION_ENTITY, CVector centre, CVector halfSize) {
    int16_t count = 0;
    // This command gets a middle and half a size, where IS_AREA_OCCUPIED gets two corners: 10 with
    // a half of 5 reaches from 5 to 15 on each axis.
    CWorld::FindMissionEntitiesIntersectingCube(centre - halfSize, centre + halfSize, &count, 2, nullptr, true, true,
                                                true);
    return count > 0;
}

COMMAND(void, CLEAR_AREA_OF_EXCITING_STUFF, Place centre, float radius, bool removeProjectiles) {
    CWorld::ClearExcitingStuffFromArea(centre, radius, removeProjectiles);
}
COMMAND(void, CLEAR_AREA_OF_CARS, Box area) {
    CWorld::ClearCarsFromArea(area.low.x, area.low.y, area.low.z, area.high.x, area.high.y, area.high.z);
}
COMMAND(void, CLEAR_AREA_OF_CHARS, Box area) {
    CWorld::ClearPedsFromArea(area.low.x, area.low.y, area.low.z, area.high.x, area.high.y, area.high.z);
}

// Turned round: off leaves only cutscenes running, on lets the whole world go on.
COMMAND(void, SWITCH_WORLD_PROCESSING, bool on) { CWorld::bProcessCutsceneOnly = !on; }

// ---------------------------------------------------------------- zones

// By day or by night: the density, the shares of the nine gangs, the share of the police.
template <class Change>
static void ChangeZones(const CTextKey &label, Change change) {
    // Several zones may carry one label, so this finds just the first. Below 0 there is none: a
    // line goes to the debug output and the loop below does not run.
    int16_t zone = CTheZones::FindZoneByLabelAndReturnIndex(label, ZONE_INFO);
    if(zone < 0)
        kx7_debug("[DBG]: Couldn't find zone - %s\n", label.text);
    // The next search gets only the label, so CTheZones itself keeps the place where it stopped.
    // `change` must therefore not start a search of its own.
    for(; zone >= 0; zone = CTheZones::FindNextZoneByLabelAndReturnIndex(label, ZONE_INFO))
        change(static_cast<uint16_t>(zone));
}

COMMAND(void, SET_ZONE_CAR_INFO, CTextKey label, int day, int density, int gang1, int gang2, int gang3, int gang4,
        int gang5, int gang6, int gang7, int gang8, int gang9, int cops) {
    // Filled once, before the zones are gone through, as each of them gets the same shares.
    int16_t gangs[NUM_GANGS];
    // The list must name as many gangs as NUM_GANGS; a longer one would write past the array.
    std::ranges::copy(std::array{ gang1, gang2, gang3, gang4, gang5, gang6, gang7, gang8, gang9 }, gangs);
    // A gang without a car model should have no share of the cars. This only tells of it, counting
    // gangs from 1, and the numbers are set all the same.
    for(int gang = 0; gang < NUM_GANGS; gang++)
        if(gangs[gang] != 0 && CGangs::Gang[gang].m_nVehicleModel == -1)
            kx7_debug("[DBG]: SET_ZONE_CAR_INFO - Gang %d car ratio should be 0 in %s zone\n", gang + 1, label.text);
    ChangeZones(label, [&](uint16_t zone) {
        // Here the share of the police comes before the gangs, though the script gives it last.
        CTheZones::SetZoneCarInfo(zone, day != 0, static_cast<int16_t>(density), static_cast<int16_t>(cops), gangs);
    });
}

COMMAND(void, SET_ZONE_PED_INFO, CTextKey label, int day, int density, int gang1, int gang2, int gang3, int gang4,
        int gang5, int gang6, int gang7, int gang8, int gang9, int cops) {
    const auto share = [](int value) { return static_cast<int16_t>(value); };
    ChangeZones(label, [&](uint16_t zone) {
        // Unlike the cars, the shares go one by one and the police come last, in the script's own
        // order.
        CTheZones::SetZonePedInfo(zone, day != 0, share(density), share(gang1), share(gang2), share(gang3),
                                  share(gang4), share(gang5), share(gang6), share(gang7), share(gang8), share(gang9),
                                  share(cops));
    });
}

COMMAND(void, SET_ZONE_PED_GROUP, CTextKey label, int group, int day) {
    // The script gives the group before the day, SetPedGroup wants the day first.
    ChangeZones(label, [&](uint16_t zone) { CTheZones::SetPedGroup(zone, day != 0, static_cast<uint16_t>(group)); });
}

// The classes of cars, then those of boats.
COMMAND(void, SET_ZONE_CAR_INFO_1260, CTextKey label, int day, int cars1, int cars2, int cars3, int cars4, int cars5,
        int cars6, int cars7, int cars8, int cars9, int boats1, int boats2) {
    const auto share = [](int value) { return static_cast<int16_t>(value); };
    // The order of the parameters is the order of the classes, so a share given in the wrong place
    // goes to another class.
    const int16_t cars[NUM_ZONE_CAR_CLASSES] = { share(cars1), share(cars2), share(cars3), share(cars4), share(cars5),
                                                 share(cars6), share(cars7), share(cars8), share(cars9) };
    const int16_t boats[NUM_ZONE_BOAT_CLASSES] = { share(boats1), share(boats2) };
    ChangeZones(label, [&](uint16_t zone) { CTheZones::SetZoneCivilianCarInfo(zone, day != 0, cars, boats); });
}

COMMAND(void, SET_PED_DENSITY_MULTIPLIER, float density) {
    // Below 0 it becomes 0, which means nobody; there is no upper limit.
    CPopulation::PedDensityMultiplier = std::max(density, 0.0f);
}
COMMAND(void, SET_CAR_DENSITY_MULTIPLIER_991, float density) {
    CCarCtrl::CarDensityMultiplier = std::max(density, 0.0f);
}
COMMAND(void, SET_CARS_GENERATED_AROUND_CAMERA, bool on) { CCarCtrl::bCarsGeneratedAroundCamera = on; }

// ---------------------------------------------------------------- what people fear, and from how far

COMMAND(void, ADD_PED_TYPE_THREAT, Index<NUM_PED_TYPES> type, int flags) {
    // Adds to the fears already there: 5 with 2 added becomes 7, and adding 2 again changes
    // nothing. A type without an entry is passed over.
    if(CPedType *own = CPedType::ms_apPedType[type])
        own->threats |= static_cast<uint32_t>(flags);
}
COMMAND(void, REMOVE_PED_TYPE_THREAT, Index<NUM_PED_TYPES> type, int flags) {
    // Takes away only the bits named: 7 without 2 is 5. Bits that were not set do no harm.
    if(CPedType *own = CPedType::ms_apPedType[type])
        own->threats &= ~static_cast<uint32_t>(flags);
}
COMMAND(void, SET_THREAT_REACTION_RANGE_MULTIPLIER, float multiplier) {
    // The range is stored as a whole number, so 2.7 becomes 2 and 0.5 becomes 0. It is limited
    // first, because casting a float that does not fit into 16 bits is undefined.
    CPed::nThreatReactionRangeMultiplier = static_cast<uint16_t>(std::clamp(multiplier, 0.0f, 65535.0f));
}
COMMAND(void, SET_ENTER_CAR_RANGE_MULTIPLIER, float multiplier) {
    CPed::nEnterCarRangeMultiplier = static_cast<uint16_t>(std::clamp(multiplier, 0.0f, 65535.0f));
}

// ---------------------------------------------------------------- somebody of the streets, for a mission

// A part of the map between two corners, given in any order.
struct MapArea {
    // One letter for each parameter that the constructor takes; the two must be changed together.
    static constexpr std::string_view KINDS = "ffff";
    explicit MapArea(CRunningScript &script) {
        // Each call takes the next parameter of the script, so the order of this list is the order
        // in which scripts write the corners.
        for(float *value : { &x1, &y1, &x2, &y2 })
            *value = script.CollectParameter().f;
    }
    bool Contains(const CEntity &entity) const {
        const CVector &place = entity.GetPosition();
        // The smaller and the larger are picked out here, so corners 20 and 10 still mean 10 to
        // 20. The edges belong to the area; height is not looked at.
        return place.x >= std::min(x1, x2) && place.x <= std::max(x1, x2) && place.y >= std::min(y1, y2) &&
               place.y <= std::max(y1, y2);
    }

    float x1, y1, x2, y2;
};

// Types with no case of their own, cops among them, can pass only as gang members, by lying in the
// range from the first gang to the ninth.
bool CRunningScript::ThisIsAValidRandomPed(uint32_t pedType, bool civilians, bool gangs, bool criminals) {
    switch(pedType) {
    case PEDTYPE_CIVMALE:
    case PEDTYPE_CIVFEMALE: return civilians;
    case PEDTYPE_CRIMINAL:
    case PEDTYPE_PROSTITUTE: return criminals;
    default: return gangs && pedType >= PEDTYPE_GANG1 && pedType <= PEDTYPE_GANG9;
    }
}

// Goes by the model, as the ped type alone does not tell a cop from a soldier. The last case takes
// a whole range of models, so these must stay next to each other.
bool CRunningScript::ThisIsAValidRandomCop(uint32_t model, bool cops, bool swat, bool fbi, bool army, bool squad) {
    switch(model) {
    case MODEL_COP: return cops;
    case MODEL_SWAT: return swat;
    case MODEL_AGENT: return fbi;
    case MODEL_SOLDIER: return army;
    default: return squad && model >= MODEL_FIRST_SPECIAL_COP && model <= MODEL_LAST_SPECIAL_COP;
    }
}

// Free means: made by the population, in control of himself, not on the way out of the world, not
// waiting, and neither leading nor led. Taking such a ped breaks up no group.
static bool IsFree(const CPed &ped) {
    return ped.m_nCreatedBy == PED_CREATED_BY_POPULATION && ped.IsPedInControl() && !ped.bRemoveFromWorld &&
           !ped.bFadeOut && ped.m_nWaitState == WAITSTATE_NONE && !ped.bIsLeader && !ped.m_leader;
}

// A district may consist of several boxes.
static bool IsInDistrict(const CTextKey &label, const CVector &point) {
    int16_t zone = CTheZones::FindZoneByLabelAndReturnIndex(label, ZONE_NAVIGATION_0);
    // Goes on to the next box until one holds the point. The index is tested first, since below 0
    // there is no array entry to read.
    while(zone >= 0 && !CTheZones::PointLiesWithinZone(&point, &CTheZones::NavigationZoneArray[zone]))
        zone = CTheZones::FindNextZoneByLabelAndReturnIndex(label, ZONE_NAVIGATION_0);
    // Still at a valid index means that a box held the point; below 0 the boxes ran out, or the
    // label is unknown.
    return zone >= 0;
}

// Under the open sky, on the player's level, and not the same one twice running.
COMMAND(CPed *, GET_RANDOM_CHAR_IN_ZONE, CRunningScript &script, CTextKey label, bool civilians, bool gangs,
        bool criminals) {
    // Counted both up and down: with the player at 12, people from 7 to 17 will do.
    const float SAME_LEVEL = 5.0f; // m
    const CVector player = FindPlayerCoors();
    bool hasRoof = false;
    // Only the flag is used, not the height. With a roof over the player nobody is chosen,
    // wherever the others stand.
    CWorld::FindRoofZFor3DCoord(player.x, player.y, player.z, &hasRoof);
    if(hasRoof)
        return nullptr;
    for(int i = CPools::ms_pPedPool->GetSize() - 1; i > 0; i--) {
        CPed *ped = CPools::ms_pPedPool->GetSlot(i);
        // The test for an empty slot must stay first. The district comes late, because it means a
        // search through the zones.
        if(!ped || CPools::GetPedRef(ped) == CTheScripts::LastRandomPedId || !IsFree(*ped) ||
           !CRunningScript::ThisIsAValidRandomPed(ped->m_nPedType, civilians, gangs, criminals) ||
           !IsInDistrict(label, ped->GetPosition()) || std::abs(ped->GetPosition().z - player.z) > SAME_LEVEL)
            continue;
        // Remembered by reference rather than by pointer, for the next call of this command or of
        // GET_RANDOM_COP_IN_AREA.
        CTheScripts::LastRandomPedId = CPools::GetPedRef(ped);
        // From now on the script leads him, so he should not run from threats by himself.
        // REMOVE_CHAR_ELEGANTLY turns this on again.
        ped->bReactsToThreatsOnObjective = false;
        return TakeForMission(script, ped);
    }
    return nullptr;
}

COMMAND(CPed *, GET_RANDOM_COP_IN_AREA, CRunningScript &script, MapArea area, bool cops, bool swat, bool fbi, bool army,
        bool squad) {
    const float SAME_LEVEL = 10.0f; // m
    for(int i = CPools::ms_pPedPool->GetSize() - 1; i > 0; i--) {
        CPed *ped = CPools::ms_pPedPool->GetSlot(i);
        if(!ped || CPools::GetPedRef(ped) == CTheScripts::LastRandomPedId || ped->m_nPedType != PEDTYPE_COP ||
           !CRunningScript::ThisIsAValidRandomCop(ped->m_modelIndex, cops, swat, fbi, army, squad) ||
           ped->m_nCreatedBy != PED_CREATED_BY_POPULATION)
            continue;
        // Wider than IsFree: a cop at the wheel or on a rope will do as well.
        const bool canWork = ped->IsPedInControl() || ped->m_nPedState == PED_DRIVING || ped->m_nPedState == PED_ABSEIL;
        // bFadeOut is not among the tests, so a cop who is already fading can be taken.
        if(!canWork || ped->bRemoveFromWorld || ped->m_leader || !area.Contains(*ped) ||
           std::abs(ped->GetPosition().z - FindPlayerCoors().z) > SAME_LEVEL)
            continue;
        CTheScripts::LastRandomPedId = CPools::GetPedRef(ped);
        // He may have been on his way out; without this he could vanish in the middle of the
        // mission.
        ped->bFadeOut = false;
        return TakeForMission(script, ped);
    }
    return nullptr;
}

// ---------------------------------------------------------------- vehicles of the streets

static bool IsOfTheStreets(const CVehicle &vehicle, int model) { // below 0: any
    const eVehicleAppearance appearance = vehicle.GetVehicleAppearance();
    // Cars and bikes only, so a boat does not match even with its own model number. What a mission
    // owns fails the first test.
    return vehicle.m_createdBy == VEHICLE_CREATED_RANDOM && (model < 0 || vehicle.m_modelIndex == model) &&
           (appearance == VEHICLE_APPEARANCE_CAR || appearance == VEHICLE_APPEARANCE_BIKE);
}

// All of them belong to the mission then; it is told the last.
COMMAND(CVehicle *, GET_RANDOM_CAR_OF_TYPE_IN_AREA, CRunningScript &script, MapArea area, int model) {
    CVehicle *last = nullptr;
    for(CVehicle *vehicle : CPools::ms_pVehiclePool->Backwards()) {
        // Vehicles that do not respond to collisions are left out here, a test that
        // FIND_CAR_IN_AREA does not make.
        if(!vehicle->bRespondsToCollision || !IsOfTheStreets(*vehicle, model) || !area.Contains(*vehicle))
            continue;
        // With a new creator it is no longer of the streets, so a second call finds only those
        // that have come since.
        CTheScripts::ChangeCreator(*vehicle, VEHICLE_CREATED_BY_MISSION);
        // Each one goes into the script's list, not only the one returned; the script never learns
        // of the others and could not let them go itself.
        AddToCleanUpList(script, CPools::GetVehicleRef(vehicle), CLEANUP_CAR);
        last = vehicle;
    }
    return last;
}

// This one only looks.
COMMAND(CVehicle *, FIND_CAR_IN_AREA, MapArea area, int model) {
    // Gives the first that fits and changes nothing: the car stays the street's, is on no cleanup
    // list, and may be found again by the next call.
    for(CVehicle *vehicle : *CPools::ms_pVehiclePool) {
        if(IsOfTheStreets(*vehicle, model) && area.Contains(*vehicle))
            return vehicle;
    }
    return nullptr;
}
