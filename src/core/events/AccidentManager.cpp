#include "core/events/AccidentManager.h"

#include "collision/ColPoint.h"
#include "core/events/EventList.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "peds/body/Ped.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <array>

CAccidentManager gAccidentManager;

static bool IsActive(const CAccident &accident) { return accident.m_pVictim != nullptr; }

void CAccidentManager::Update() {
    // All of them: several may die at once, and the list of events forgets them within a quarter of a second.
    for(int i = 0; i < NUM_EVENTS; i++) {
        const CEvent &event = CEventList::ms_aEvents[i];
        if(event.m_eventType != EVENT_PED_DIED || event.m_state != EVENT_STATE_LIVE)
            continue;
        if(CPed *victim = CPools::GetPed(event.m_entityRef))
            ReportAccident(victim);
        CEventList::ClearEvent(i);
    }
}

// On a bridge or a roof, where no ambulance stops: there is something else below.
static bool IsAboveSomething(const CPed &ped) {
    // Only just below: further down lies the sea bed, under every quay and beach.
    const float FROM = 2.0f, DOWN_TO = 8.0f; // m below the ped
    CColPoint point;
    CEntity *entity = nullptr;
    const CVector from = ped.GetPosition() - CVector(0.0f, 0.0f, FROM);
    return CWorld::ProcessVerticalLine(from, ped.GetPosition().z - DOWN_TO, point, entity, BUILDINGS);
}

void CAccidentManager::ReportAccident(CPed *victim) {
    const bool isForMedics = !victim->IsPlayer() && victim->m_nCreatedBy != PED_CREATED_BY_MISSION &&
                             !victim->bIsScorched && !victim->bHasBodyPartMissing && victim->bMayBeReportedAsAccident;
    const bool isLockedIn = victim->m_pMyVehicle && victim->m_pMyVehicle->bPlayerMayNotLeave;
    if(!isForMedics || isLockedIn || victim->m_pCurrentPhysSurface ||
       std::ranges::find(m_aAccidents, victim, &CAccident::m_pVictim) != std::end(m_aAccidents) ||
       IsAboveSomething(*victim))
        return;
    if(CAccident *accident = GetNextFreeAccident()) {
        *accident = {}; // whoever was busy with the last victim here is not with this one
        SetReference(accident->m_pVictim, victim);
    }
}

CAccident *CAccidentManager::GetNextFreeAccident() {
    CAccident *accident = std::ranges::find_if_not(m_aAccidents, IsActive);
    return accident == std::end(m_aAccidents) ? nullptr : accident;
}

bool CAccidentManager::WorkToDoForMedics() const {
    return std::ranges::any_of(m_aAccidents, [](const CAccident &accident) {
        return IsActive(accident) && accident.m_nMedicsAttending <= 1; // two make a crew
    });
}

bool CAccidentManager::UnattendedAccidents() const {
    return std::ranges::any_of(
        m_aAccidents, [](const CAccident &accident) { return IsActive(accident) && accident.m_nMedicsAttending == 0; });
}

int CAccidentManager::CountActiveAccidents() const {
    return static_cast<int>(std::ranges::count_if(m_aAccidents, IsActive));
}

CAccident *CAccidentManager::FindNearestAccident(const CVector &position, float *distance) {
    CAccident *nearest = nullptr;
    *distance = 999999.0f;
    // Those whom nobody revives yet go first, however far they are.
    for(bool isTreated : { false, true }) {
        for(CAccident &accident : m_aAccidents) {
            const CPed *victim = accident.m_pVictim;
            if(!victim || victim->m_nCreatedBy == PED_CREATED_BY_MISSION || victim->m_fHealth > 0.0f ||
               (accident.m_nMedicsReviving > 0) != isTreated)
                continue;
            const CVector way = victim->GetPosition() - position;
            if(way.Magnitude2D() >= *distance || way.z >= way.Magnitude2D() / 2.0f)
                continue;
            *distance = way.Magnitude2D();
            nearest = &accident;
        }
        if(nearest)
            break;
    }
    return nearest;
}
