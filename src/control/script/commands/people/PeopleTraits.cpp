// What people are like: how they look, whom they follow, what they put up with.
#include "audio/RzAudio.h"
#include "control/script/MissionCleanup.h"
#include "control/script/commands/people/People.h"
#include "control/script/commands/world/Entities.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "peds/player/PlayerPed.h"
#include "peds/population/Population.h"
#include "rw/TxdStore.h"

#include <algorithm>

// ---------------------------------------------------------------- looks

COMMAND(bool, DOES_CHAR_EXIST, CPed *ped) { return ped; }
// Only this one model number counts; a ped dressed in another model answers false.
COMMAND(bool, IS_CHAR_MODEL, CPed &ped, int model) { return ped.m_modelIndex == model; }
// He counts as male when IsWoman does not name his ped type, so the answer comes from the type and
// not from the model.
COMMAND(bool, IS_CHAR_MALE, CPed &ped) { return !IsWoman(ped.m_nPedType); }
COMMAND(bool, IS_CHAR_ON_SCREEN, CPed &ped) { return ped.GetIsOnScreen(); }
COMMAND(void, SET_CHAR_VISIBLE, CPed &ped, bool on) { ped.bIsVisible = on; }
// Two marks change together: bIsVisible on his body and the script-wide bPlayerIsHidden, which
// holds the opposite. If only one were set, code that reads the other would disagree about him.
COMMAND(void, SET_PLAYER_VISIBLE, CPlayerPed &player, bool on) {
    player.bIsVisible = on;
    CTheScripts::bPlayerIsHidden = !on;
}

// Other clothes: he is out of the world until their model is loaded.
COMMAND(void, UNDRESS_CHAR, CPed &ped, CTextKey clothes) {
    // Lowered before Undress gets the name. The key is a copy, so the change stays in this
    // command.
    clothes.ToLower();
    ped.Undress(clothes);
}
// Second half of a change of clothes: UNDRESS_CHAR names them, this puts them on. Call it after
// the model is loaded.
COMMAND(void, DRESS_CHAR, CPed &ped) { ped.Dress(); }
// His clothes are known by the name of his model's texture dictionary, compared without regard to
// case. With no model or no dictionary slot the answer is false.
COMMAND(bool, IS_PLAYER_WEARING, CPlayerPed &player, CTextKey clothes) {
    const CBaseModelInfo *model = CModelInfo::GetModelInfo(player.m_modelIndex);
    const char *own = model && model->m_txdSlot >= 0 ? CTxdStore::GetTxdName(model->m_txdSlot) : nullptr;
    return own && clothes.EqualsIgnoringCase(own);
}

// Once for each picture.
COMMAND(bool, HAS_CHAR_BEEN_PHOTOGRAPHED, CPed &ped) {
    // Read before the flag is cleared, or the answer would be false each time.
    const bool was = ped.bPhotographed;
    ped.bPhotographed = false;
    return was;
}

COMMAND(CVector, GET_OFFSET_FROM_CHAR_IN_WORLD_COORDS, CPed &ped, CVector offset) { return ped.GetMatrix() * offset; }
// Without a ped the command gives the origin (0, 0, 0), so a script can't tell that from a real
// place there.
COMMAND(CVector, GET_DEAD_CHAR_PICKUP_COORDS, CPed *ped) {
    CVector place(0.0f, 0.0f, 0.0f);
    if(ped)
        ped->CreateDeadPedPickupCoors(place.x, place.y, place.z);
    return place;
}

// ---------------------------------------------------------------- states

COMMAND(int32_t, GET_CHAR_STATE, CPed &ped) { return ped.m_nPedState; }
// Looks at the wait state, not at m_nPedState, which GET_CHAR_STATE returns.
COMMAND(bool, IS_CHAR_IN_STATE_12, CPed &ped) { return ped.m_nWaitState == WAITSTATE_PED_STUCK; }
COMMAND(bool, IS_CHAR_IN_WATER, CPed *ped) { return ped && ped->bIsInWater; }
COMMAND(bool, IS_CHAR_WAITING_FOR_WORLD_COLLISION, CPed &ped) { return ped.bTreatAsStatic; }
COMMAND(bool, IS_CHAR_WANDER_PATH_CLEAR, CPed &ped, CVector to, float maxHeightChange) {
    const int STEPS = 4;
    return CWorld::IsWanderPathClear(ped.GetPosition(), to, maxHeightChange, STEPS);
}

// ---------------------------------------------------------------- company

static bool IsFollowing(const CPed &ped, const CPed &leader) { return ped.m_leader == &leader && !ped.bLeaderTooFar; }
// Both group commands ask IsFollowing, so a ped with the right leader still answers false while
// bLeaderTooFar is set.
COMMAND(bool, IS_CHAR_IN_CHARS_GROUP, CPed &ped, Leader leader) { return IsFollowing(ped, leader); }
COMMAND(bool, IS_CHAR_IN_PLAYERS_GROUP, CPed &ped, Expected<CPlayerPed, "pLeader"> player) {
    return IsFollowing(ped, player);
}
// Walks the whole ped pool, as the link goes only from follower to leader. Unlike the group
// commands it leaves bLeaderTooFar out of account, so somebody who lags behind is still counted.
COMMAND(int32_t, GET_NUMBER_OF_FOLLOWERS, Leader leader) {
    int followers = 0;
    for(const CPed *ped : *CPools::ms_pPedPool) {
        followers += ped->m_leader == &*leader;
    }
    return followers;
}

// Searches only the peds near him, so a body outside m_nearPeds goes unseen whatever the view.
COMMAND(bool, CAN_CHAR_SEE_DEAD_CHAR, CPed &ped, int type) {
    return std::ranges::any_of(ped.m_nearPeds, [&](CPed *other) {
        // Empty places in the list are passed over first. Health of 0 or less means dead, and the
        // look itself comes last, only for a body of the right type.
        return other && other->m_fHealth <= 0.0f && other->m_nPedType == type && ped.OurPedCanSeeThisOne(other, false);
    });
}

// ---------------------------------------------------------------- what he puts up with

COMMAND(void, SET_CHAR_REACTS_TO_ATTACK, CPed &ped, bool on) { ped.bReactsToThreatsOnObjective = on; }
COMMAND(void, SET_PLAYER_REACTS_TO_ATTACK, CPlayerPed &player, bool on) { player.bReactsToThreatsOnObjective = on; }
COMMAND(void, SET_CHAR_PED_FLAG_42, CPed &ped, bool staysInCar) { ped.bMayNotBeDraggedOut = staysInCar; }
COMMAND(void, SET_CHAR_PED_FLAG_26, CPed &ped, bool on) { ped.bBleeding = on; }
COMMAND(void, SET_CHAR_COUNTS_AS_CRIMINAL_KILL, CPed &ped, bool on) { ped.bCountsAsCriminalKill = on; }
// The sense is turned round: when he can talk, the audio is given false.
COMMAND(void, SET_CHAR_CAN_TALK, CPed *ped, bool on) { RzAudio.SetPedTalkingStatus(ped, !on); }
COMMAND(void, SET_CHAR_MONEY, CPed &ped, int money) {
    // Held within 16 bits before the cast: 70000 becomes 65535 instead of wrapping to 4464, and -5
    // becomes 0.
    ped.m_nPedMoney = static_cast<uint16_t>(std::clamp(money, 0, 65535));
    ped.bMoneySetByScript = true;
}

// Of `flags` the lowest bit counts.
COMMAND(void, SET_CHAR_SCRIPT_FLAG_17, CPed &ped, int flags) { ped.bDrownsInWater = flags & 1; }
// The first number is read from the script but not used; the lowest bit of the second decides, so
// 3 sets the flag and 2 clears it.
COMMAND(void, SET_CHAR_SCRIPT_FLAG_20, CPed &ped, int, int flags) { ped.bReactsToPlayerThreats = flags & 1; }
// Turned round: on makes him not passive.
COMMAND(void, SET_CHAR_SCRIPT_FLAG_24, CPed &ped, bool on) { ped.bPassiveFollower = !on; }
COMMAND(void, SET_CHAR_SCRIPT_FLAG_W0, CPed &ped, int flags) { ped.bCannotBeLockedOn = flags & 1; }
// Reads back what SET_CHAR_SCRIPT_FLAG_W0 wrote. No ped gives false.
COMMAND(bool, IS_CHAR_SCRIPT_FLAG_SET, CPed *ped) { return ped && ped->bCannotBeLockedOn; }
// Sets the flag whatever the number is; even 0 does not clear it.
COMMAND(void, SET_CHAR_SCRIPT_FLAG_W1, CPed &ped, int) { ped.bDuckWhenThreatened = true; }

// Missions give these too, but they change nobody.
COMMAND(void, SET_CHAR_SCRIPT_FLAG_23, CPed &, int) {}
COMMAND(void, SET_PLAYER_PED_SCRIPT_FLAG_25, CPlayerPed &, int) {}
COMMAND(void, SET_CHAR_SCRIPT_FLAG_26, CPed &, int) {}
COMMAND(void, SET_CHAR_SCRIPT_FLAG_31, CPed &, int) {}

// ---------------------------------------------------------------- back to the streets

// He goes his own ways, and vanishes when nobody looks. In a vehicle nobody would see him go.
COMMAND(void, REMOVE_CHAR_ELEGANTLY, CRunningScript &script, ScriptHandle<CPed> handle) {
    CPed *ped = handle.entity;
    // Only a ped who still belongs to a mission passes. After the first call he is the
    // population's, so a second one does not lower the count again.
    if(ped && ped->m_nCreatedBy == PED_CREATED_BY_MISSION && !ped->IsPlayer()) {
        CWorld::RemoveReferencesToDeletedObject(ped);
        if(ped->m_bInVehicle)
            CTheScripts::RemoveThisPed(ped);
        else {
            // From here he counts as one of the street, so his mission marks go too: he reacts to
            // threats again, has no leader, and may fade out.
            ped->m_nCreatedBy = PED_CREATED_BY_POPULATION;
            ped->bObjectiveDoneForScript = false;
            ped->bReactsToThreatsOnObjective = true;
            ped->ClearLeader();
            ped->bFadeOut = true;
            // He stays in the world with a new owner, so the mission total has to be lowered by
            // hand.
            CPopulation::ms_nTotalMissionPeds--;
        }
    }
    // Done even if the ped is gone or was not the mission's. It works on the raw handle, so no
    // stale entry is left in the list.
    TakeOffCleanUpList(script, handle.handle, CLEANUP_CHAR);
}
