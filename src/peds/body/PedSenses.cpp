// Whom a ped has near him, and what he fears.

#include "collision/ColPoint.h"
#include "core/debug/Debug.h"
#include "core/events/EventList.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "objects/Object.h"
#include "peds/body/Ped.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <array>
#include <cmath>

uint16_t CPed::nThreatReactionRangeMultiplier = 1;

static const float SIGHT = 40.0f; // m

static float DistanceSqr2D(const CEntity &a, const CEntity &b) {
    return (a.GetPosition() - b.GetPosition()).MagnitudeSqr2D();
}

// ---------------------------------------------------------------- near peds

static CPed *gapTempPedList[50];
static int32_t gnNumTempPedList;

void CPed::SortPeds(CPed **list, int first, int last) {
    std::sort(list + first, list + last + 1, [this](const CPed *a, const CPed *b) {
        return (a->GetPosition() - GetPosition()).MagnitudeSqr() < (b->GetPosition() - GetPosition()).MagnitudeSqr();
    });
}

static float GetNearRange() { return 30.0f * CPed::nThreatReactionRangeMultiplier; }

void CPed::CollectNearPeds() {
    const int MAX_DEAD = 4; // a heap of them must not hide the living
    const float range = GetNearRange(), halfSize = 20.0f * nThreatReactionRangeMultiplier;
    const CVector centre = GetBoundCentre();
    gnNumTempPedList = 0;
    int numDead = 0;
    CSectorWalk walk(CRect(centre.x - halfSize, centre.y - halfSize, centre.x + halfSize, centre.y + halfSize));
    while(CSector *sector = walk.Next())
        for(const CPtrNode *node = sector->m_lists[SECTORLIST_PEDS].first; node; node = node->next) {
            CPed *ped = static_cast<CPed *>(node->item);
            const bool isSeated = ped->m_bInVehicle && (!ped->m_pMyVehicle || !ped->m_pMyVehicle->IsBike());
            if(ped == this || isSeated || DistanceSqr2D(*ped, *this) >= range * range)
                continue;
            if(ped->m_nPedState == PED_DEAD && ++numDead > MAX_DEAD)
                continue;
            if(gnNumTempPedList == std::ssize(gapTempPedList) - 1) { // only the nearest count
                SortPeds(gapTempPedList, 0, gnNumTempPedList - 1);
                gnNumTempPedList = NUM_NEAR_PEDS;
            }
            if(kx7_check(gnNumTempPedList < std::ssize(gapTempPedList), "gnNumTempPedList < ARRAY_SIZE(gapTempPedList)",
                         "src/peds/Ped", __LINE__, "BuildPedLists"))
                gapTempPedList[gnNumTempPedList++] = ped;
        }
    SortPeds(gapTempPedList, 0, gnNumTempPedList - 1);
    m_numNearPeds = static_cast<uint16_t>(std::min(gnNumTempPedList, NUM_NEAR_PEDS));
    CPed **end = std::copy_n(gapTempPedList, m_numNearPeds, m_nearPeds);
    std::fill(end, std::end(m_nearPeds), nullptr);
}

void CPed::BuildPedLists() {
    if(CTimer::IsTurn(m_randomSeed, 16))
        CollectNearPeds();
    for(int i = 0; i < NUM_NEAR_PEDS - 1; i++)
        kx7_check(m_nearPeds[i] || !m_nearPeds[i + 1],
                  "i == ARRAY_SIZE(m_nearPeds) - 1 || m_nearPeds[i] || !m_nearPeds[i+1]", "src/peds/Ped", __LINE__,
                  __func__);
    const float range = GetNearRange();
    CPed **end = std::remove_if(std::begin(m_nearPeds), std::begin(m_nearPeds) + m_numNearPeds, [&](CPed *ped) {
        return !ped || !ped->IsPointerValid() || DistanceSqr2D(*ped, *this) > range * range;
    });
    m_numNearPeds = static_cast<uint16_t>(end - std::begin(m_nearPeds));
    std::fill(end, std::end(m_nearPeds), nullptr);
}

// ---------------------------------------------------------------- seeing

bool CPed::OurPedCanSeeThisOne(CEntity *other, bool shootThroughStuff) {
    const CVector2D way = other->GetPosition() - GetPosition();
    if(DotProduct2D(GetForward(), way) < 0.0f || way.MagnitudeSqr() >= SIGHT * SIGHT)
        return false;
    const CVector EYES(0.0f, 0.0f, 1.0f);
    CColPoint point;
    CEntity *hit;
    return !CWorld::ProcessLineOfSight(GetPosition() + EYES, other->GetPosition() + EYES, point, hit, BUILDINGS,
                                       { .seeThrough = shootThroughStuff });
}

bool CPed::CanSeeEntity(CEntity *entity, float halfAngle) {
    const CVector way = entity->GetPosition() - GetPosition();
    return std::abs(CGeneral::LimitRadianAngle(way.Heading() - m_fRotationCur)) < halfAngle;
}

static uint32_t GetTypeFlag(const CPed &ped) {
    const CPedType *type = CPedType::ms_apPedType[ped.m_nPedType];
    return type ? type->flag : 0;
}

// ---------------------------------------------------------------- events

static CEntity *GetEntity(const CEvent &event) {
    switch(event.m_entityType) {
    case EVENT_ENTITY_PED: return CPools::GetPed(event.m_entityRef);
    case EVENT_ENTITY_VEHICLE: return CPools::GetVehicle(event.m_entityRef);
    case EVENT_ENTITY_OBJECT: return CPools::GetObject(event.m_entityRef);
    case EVENT_ENTITY_NONE: break;
    }
    return nullptr;
}

bool CPed::CheckForExplosions(CVector2D &pos) {
    int index = 0;
    bSpottedEvent = false;
    if(CEventList::FindClosestEvent(EVENT_EXPLOSION, GetPosition(), &index)) {
        const CEvent &event = CEventList::ms_aEvents[index];
        SetReference(m_pEventEntity, GetEntity(event));
        bSpottedEvent = m_pEventEntity != nullptr;
    } else if(!CEventList::FindClosestEvent(EVENT_FIRE, GetPosition(), &index))
        return false;
    pos = CEventList::ms_aEvents[index].m_position;
    CEventList::ClearEvent(index); // one of them notices is enough
    return true;
}

static CPed *FindPedOfEvent(eEventType type, const CVector &position) {
    int index = 0;
    if(!CEventList::FindClosestEvent(type, position, &index))
        return nullptr;
    const CEvent &event = CEventList::ms_aEvents[index];
    return event.m_entityType == EVENT_ENTITY_PED ? CPools::GetPed(event.m_entityRef) : nullptr;
}

CPed *CPed::CheckForGunShots() {
    bSpottedEvent = false;
    return FindPedOfEvent(EVENT_GUNSHOT, GetPosition());
}

CPed *CPed::CheckForDeadPeds() {
    CPed *body = FindPedOfEvent(EVENT_DEAD_PED, GetPosition());
    bSpottedEvent = body != nullptr;
    return body;
}

// ---------------------------------------------------------------- threats

uint32_t CPed::ScanForShooter() {
    CPed *shooter = CheckForGunShots();
    if(!shooter || shooter == this)
        return 0;
    if(shooter->m_nPedType == m_nPedType && !IsCivilian(m_nPedType))
        return 0; // one of ours
    const uint32_t flag = GetTypeFlag(*shooter);
    if(IsGangMember() && !(m_fearFlags & flag) && m_nPedType != PEDTYPE_GANG5)
        return 0;
    SetReference(m_threatEntity, shooter);
    return IsGangMember() ? flag : static_cast<uint32_t>(PED_FLAG_GUN);
}

uint32_t CPed::ScanForBody() {
    const float NEAR = 20.0f; // m
    CPed *body = CheckForDeadPeds();
    if(!body || (body->GetPosition() - GetPosition()).MagnitudeSqr() >= NEAR * NEAR || body->bIsInWater) {
        bSpottedEvent = false;
        return 0;
    }
    SetReference(m_pEventEntity, body);
    return PED_FLAG_DEADPEDS;
}

// Who attacks this one comes before all others; behind his back he notices only those who attack.
CPed *CPed::ScanNearPeds(float &bestDistance) {
    CPed *threat = nullptr, *attacker = nullptr;
    float attackerDistance = bestDistance;
    for(int i = 0; i < m_numNearPeds; i++) {
        CPed *ped = m_nearPeds[i];
        const bool isOfMission = m_nCreatedBy == PED_CREATED_BY_POPULATION && !ped->IsPlayer() &&
                                 ped->m_nCreatedBy == PED_CREATED_BY_MISSION;
        if(isOfMission || !(m_fearFlags & GetTypeFlag(*ped)) || ped->m_fHealth <= 0.0f)
            continue;
        const float distance = std::sqrt(DistanceSqr2D(*ped, *this));
        const bool attacks = ped->m_nPedState == PED_ATTACK, attacksMe = attacks && ped->m_pedInObjective == this;
        const bool isSeen = OurPedCanSeeThisOne(ped, false);
        const bool isHeard = !isSeen && !attacker && attacks &&
                             CWorld::GetIsLineOfSightClear(GetPosition(), ped->GetPosition(), BUILDINGS);
        if(!isSeen && !isHeard)
            continue;
        if(attacksMe && distance < attackerDistance) {
            attacker = ped;
            attackerDistance = distance;
        } else if(!attacksMe && !attacker && distance < bestDistance && (isSeen || !ped->GetWeapon().IsTypeMelee())) {
            threat = ped;
            bestDistance = distance;
        }
    }
    if(!attacker)
        return threat;
    bestDistance = attackerDistance;
    return attacker;
}

CPed *CPed::ScanDrivers(float bestDistance) {
    const int MAX_VEHICLES = 6;
    const float RANGE = 20.0f; // m
    CEntity *vehicles[MAX_VEHICLES];
    int16_t count = 0;
    CWorld::FindObjectsInRange(GetPosition(), RANGE, true, &count, MAX_VEHICLES, vehicles, VEHICLES);
    CPed *threat = nullptr;
    for(int i = 0; i < count; i++) {
        CPed *driver = static_cast<CVehicle *>(vehicles[i])->pDriver;
        if(!driver || driver == this || !(m_fearFlags & GetTypeFlag(*driver)) || driver->m_fHealth <= 0.0f)
            continue;
        const float distance = std::sqrt(DistanceSqr2D(*driver, *this));
        if(distance < bestDistance && OurPedCanSeeThisOne(driver, false)) {
            threat = driver;
            bestDistance = distance;
        }
    }
    return threat;
}

uint32_t CPed::ScanForThreats() {
    CVector2D place;
    if((m_fearFlags & PED_FLAG_EXPLOSION) && CheckForExplosions(place)) {
        m_eventOrThreat = place;
        return PED_FLAG_EXPLOSION;
    }
    if(m_fearFlags & PED_FLAG_GUN)
        if(const uint32_t flag = ScanForShooter())
            return flag;
    if((m_fearFlags & PED_FLAG_DEADPEDS) && m_nCreatedBy != PED_CREATED_BY_MISSION)
        if(const uint32_t flag = ScanForBody())
            return flag;

    float distance = 60.0f; // m
    CPed *threat = nullptr;
    const bool looksRound = (Now() / 133 + m_randomSeed) & 1; // half of the time
    if(looksRound && m_numNearPeds > 0)
        threat = ScanNearPeds(distance);
    if(CPed *driver = ScanDrivers(distance))
        threat = driver;
    SetReference(m_threatEntity, threat);
    return threat ? GetTypeFlag(*threat) : 0;
}

void CPed::ScanForDelayedResponseThreats() {
    if(m_delayedThreatFlag != 0)
        return;
    SetReference(m_threatEntity, nullptr);
    SetReference(m_pEventEntity, nullptr);
    m_delayedThreatFlag = ScanForThreats();
    // An explosion or a fire is often at a place only: m_eventOrThreat has it.
    if(m_delayedThreatFlag != PED_FLAG_EXPLOSION && !m_threatEntity && !m_pEventEntity)
        m_delayedThreatFlag = 0;
    m_delayedResponseTimer = m_delayedThreatFlag ? Now() + m_delayedResponseTime : 0;
}

void CPed::CheckThreatValidity() {
    for(CEntity **entity : { &m_threatEntity, &m_pEventEntity })
        if(*entity && !IsEntityPointerValid(*entity)) {
            *entity = nullptr;
            if(m_delayedThreatFlag != PED_FLAG_EXPLOSION)
                m_delayedThreatFlag = 0;
        }
    if(!m_threatEntity && !m_pEventEntity && m_delayedThreatFlag != PED_FLAG_EXPLOSION)
        m_delayedThreatFlag = 0;
}
