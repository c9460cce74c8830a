// How passers-by take what frightens them: they run, hide, fight back, go and look, or call the police.

#include "control/places/Phones.h"
#include "core/events/EventList.h"
#include "core/player/PlayerInfo.h"
#include "peds/kinds/CivilianPed.h"
#include "peds/kinds/PedAttractor.h"
#include "peds/kinds/PedStats.h"
#include "peds/objectives/ObjectiveSteps.h"
#include "peds/player/PlayerPed.h"

#include <cmath>

static const int LOOKS = 500, HIDES = 10000; // ms

// ---------------------------------------------------------------- ways out

static void WalkAwayAlongPaths(CPed &ped, bool walk) {
    ped.bMoveAlongPathNodes = true;
    ped.m_pNextPathNode = nullptr;
    if(walk)
        ped.SetMoveState(PEDMOVE_WALK);
}

void CPed::SetFindPathAndFlee(CEntity *from, int ms, bool walk) {
    SetFlee(from, ms);
    WalkAwayAlongPaths(*this, walk);
}

void CPed::SetFindPathAndFlee(const CVector2D &from, int ms, bool walk) {
    SetFlee(from, ms);
    WalkAwayAlongPaths(*this, walk);
}

bool CPed::RunToReportCrime(eCrimeType crime) {
    if(m_nPedState == PED_SEEK_POS)
        return false;
    const int phone = gPhoneInfo.FindNearestFreePhone(&GetPosition());
    if(phone < 0 || phone >= NUM_PHONES || gPhoneInfo.m_aPhones[phone].m_nState != PHONE_STATE_FREE)
        return false;
    m_bRunningToPhone = true;
    SetSeek(gPhoneInfo.m_aPhones[phone].m_vecPos, 0.3f);
    SetMoveState(PEDMOVE_RUN);
    m_phoneId = static_cast<int16_t>(phone);
    m_nReportedCrime = crime;
    return true;
}

namespace {

void Flee(CPed &ped, CEntity *from, int ms, eMoveState pace) {
    ped.SetFindPathAndFlee(from, ms, false);
    ped.SetMoveState(pace);
}

void LookAt(CPed &ped, CEntity *who) {
    ped.SetLookFlag(who, false);
    ped.SetLookTimer(LOOKS);
}

void LookAt(CPed &ped, const CVector2D &place) {
    const CVector2D way = place - CVector2D(ped.GetPosition());
    ped.SetLookFlag(way.Heading(), false);
    ped.SetLookTimer(LOOKS);
}

float DistanceTo(const CPed &ped, const CVector2D &place) { return (place - CVector2D(ped.GetPosition())).Magnitude(); }

bool Ducks(const CPed &ped) { return ped.m_nCreatedBy == PED_CREATED_BY_MISSION && ped.bDuckWhenThreatened; }

// With the police after the player nobody else needs to bother, except those who help them.
bool MayAttack(const CPed &ped, const CPed &threat) {
    if(!threat.IsPlayer())
        return true;
    const bool isChased = static_cast<const CPlayerPed &>(threat).m_pWanted->m_nCopsInPursuit > 0;
    return !isChased || (ped.IsGangMember() && ped.bGangAttacksPlayerWithCops);
}

CPed *GetThreat(const CPed &ped) {
    CEntity *threat = ped.m_threatEntity;
    return As<CPed>(threat);
}

// ---------------------------------------------------------------- a body

void ReactToBody(CPed &ped) {
    const float NEAR = 5.0f, STILL_THERE = 10.0f; // m
    if(!ped.m_pEventEntity || !ped.m_pEventEntity->IsPed())
        return;
    CPed &dead = static_cast<CPed &>(*ped.m_pEventEntity);
    const bool isNear = DistanceTo(ped, dead.GetPosition()) < NEAR;
    if(Ducks(ped)) {
        if(isNear)
            ped.SetDuck(HIDES, true);
        return;
    }
    const bool isMate = ped.IsGangMember() && ped.m_nPedType == dead.m_nPedType;
    if(dead.bIsInWaterThisFrame || isMate) {
        if(isNear)
            Flee(ped, &dead, 2000, PEDMOVE_RUN);
    } else if(isNear && !ped.IsGangMember())
        Flee(ped, &dead, 5000, PEDMOVE_RUN);
    else {
        const CPed *killer = GetThreat(dead);
        if(!killer || (killer->GetPosition() - dead.GetPosition()).Magnitude() > STILL_THERE)
            ped.SetInvestigateEvent(EVENT_DEAD_PED, dead.GetPosition(), 1.0f, 20000, 0.0f);
    }
}

// ---------------------------------------------------------------- an explosion

void ReactToExplosion(CPed &ped) {
    const float NEAR = 20.0f, HEARD = 40.0f; // m
    const CVector2D place = ped.m_eventOrThreat;
    const float distance = DistanceTo(ped, place);
    if(distance < NEAR) {
        if(Ducks(ped)) {
            ped.SetDuck(HIDES, true);
            return;
        }
        ped.bFleesInPanic = true;
        ped.SetFlee(place, 2000);
        LookAt(ped, place);
    } else if(distance < HEARD) {
        const bool isCurious = ped.m_nCreatedBy != PED_CREATED_BY_MISSION && !ped.IsGangMember();
        const CVector2D away = CVector2D(ped.GetPosition()) - place;
        if(!ped.bSpottedEvent)
            ped.SetWanderPath(static_cast<int8_t>(CGeneral::GetNodeHeadingFromVector(away.x, away.y)));
        else if(isCurious)
            ped.SetInvestigateEvent(EVENT_EXPLOSION, place, 6.0f, 30000, 0.0f);
    }
}

// ---------------------------------------------------------------- a shot

void StandUpTo(CPed &ped, CPed &gunman, float distance) {
    const float CLOSE = 20.0f, NEAR = 30.0f; // m
    if(ped.m_nObjective != OBJECTIVE_NONE || ped.GetWeapon().IsTypeMelee()) {
        ped.bFleesInPanic |= distance < CLOSE;
        Flee(ped, &gunman, 5000, distance < CLOSE ? PEDMOVE_RUN : PEDMOVE_WALK);
    } else if(MayAttack(ped, gunman))
        ped.SetObjective(OBJECTIVE_KILL_CHAR_ON_FOOT, &gunman);
    else
        Flee(ped, &gunman, 5000, distance < NEAR ? PEDMOVE_RUN : PEDMOVE_WALK);
}

void ReactToGun(CPed &ped) {
    const float NEAR = 30.0f; // m
    CPed *gunman = GetThreat(ped);
    if(!gunman)
        return;
    const CPedStats &stats = *ped.m_pedStats;
    const float distance = DistanceTo(ped, gunman->GetPosition());
    const bool isNear = distance < NEAR;
    if(Ducks(ped))
        ped.SetDuck(HIDES, true);
    else if(stats.fear > stats.lawfulness) {
        ped.bFleesInPanic = isNear;
        Flee(ped, gunman, isNear ? 10000 : 5000, isNear ? PEDMOVE_SPRINT : PEDMOVE_RUN);
    } else if(stats.temper > stats.fear)
        StandUpTo(ped, *gunman, distance);
    else if(!gunman->IsPlayer() || !ped.RunToReportCrime(CRIME_FIRE_WEAPON)) {
        if(isNear) {
            ped.bFleesInPanic = true;
            Flee(ped, gunman, 10000, PEDMOVE_RUN);
        } else
            ped.SetFindPathAndFlee(CVector2D(gunman->GetPosition()), 5000, true);
    }
    LookAt(ped, gunman);
}

// ---------------------------------------------------------------- somebody he does not like

void ReactToEnemy(CPed &ped) {
    CPed *enemy = GetThreat(ped);
    if(!enemy)
        return;
    if(ped.m_pedStats->fear > 100 - enemy->m_pedStats->temper || enemy->m_nPedType == PEDTYPE_COP) {
        ped.SetFindPathAndFlee(enemy, 10000, true);
        return;
    }
    if(!enemy->GetWeapon().IsTypeMelee() && ped.GetWeapon().IsTypeMelee())
        return;
    if(MayAttack(ped, *enemy))
        ped.SetObjective(OBJECTIVE_KILL_CHAR_ON_FOOT, enemy);
    else if(KILL_OBJECTIVES.Has(ped.m_nObjective))
        Flee(ped, enemy, 10000, PEDMOVE_RUN);
}

// What he has understood by now: an ePedFlag, 0 for nothing.
uint32_t TakeThreat(CPed &ped) {
    ped.ScanForDelayedResponseThreats();
    if(ped.m_delayedThreatFlag == 0 || !HasPassed(ped.m_delayedResponseTimer))
        return 0;
    ped.CheckThreatValidity();
    const uint32_t threat = ped.m_delayedThreatFlag;
    ped.m_delayedThreatFlag = 0;
    ped.m_delayedResponseTimer = 0;
    return threat;
}

// He has other worries, but he turns his head.
void Notice(CPed &ped) {
    const bool huntsPlayer =
        KILL_OBJECTIVES.Has(ped.m_nObjective) && ped.m_pedInObjective && ped.m_pedInObjective->IsPlayer();
    if(huntsPlayer || ped.m_nObjective == OBJECTIVE_GUARD_SPOT || !HasPassed(ped.m_lookTimer))
        return;
    const uint32_t threat = TakeThreat(ped);
    if(threat == PED_FLAG_GUN && ped.m_threatEntity) {
        ped.SetLookFlag(ped.m_threatEntity, true);
        ped.SetLookTimer(LOOKS);
    } else if(threat == PED_FLAG_EXPLOSION)
        LookAt(ped, ped.m_eventOrThreat);
}

} // namespace

void CCivilianPed::CivilianAI() {
    // Those waits keep an eye on the street themselves: one gets up first, and then runs.
    if(m_nWaitState >= WAITSTATE_SIT_DOWN && m_nWaitState <= WAITSTATE_SUNBATHE_IDLE)
        return;
    const bool isBusy = !HasPassed(m_fleeTimer) || (m_nObjective != OBJECTIVE_NONE && !bReactsToThreatsOnObjective) ||
                        !IsPedInControl();
    if(isBusy) {
        Notice(*this);
        return;
    }
    const uint32_t threat = TakeThreat(*this);
    if(threat != 0 && m_attractor)
        GetPedAttractorManager()->DeRegisterPed(this, m_attractor); // others may have his place
    switch(threat) {
    case 0: return;
    case PED_FLAG_DEADPEDS: ReactToBody(*this); return;
    case PED_FLAG_EXPLOSION: ReactToExplosion(*this); return;
    case PED_FLAG_GUN: ReactToGun(*this); return;
    default: ReactToEnemy(*this);
    }
}
