// Driving on two wheels. A run goes on over short contacts; the longest ones go into the statistics.

#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/player/Stats.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/bikes/Bike.h"
#include "vehicles/cars/Automobile.h"

#include <algorithm>

static const int32_t GRACE = 500; // ms of contact that end a run

// One kind of run: as it goes on, the last that counted, and the best ever.
struct CPlayerInfo::Stunt {
    uint32_t &time;
    float &distance;
    uint32_t &lastTime;
    float &lastDistance;
    int32_t &longest; // s
    float &longestDistance;
    uint32_t shortest; // ms; what is shorter does not count
};

void CPlayerInfo::GrowStunt(Stunt &stunt, uint32_t ms, float distance, float graceFactor) {
    stunt.time += ms;
    stunt.distance += distance;
    m_nStuntGraceTime = static_cast<int32_t>(std::max(0.0f, m_nStuntGraceTime - graceFactor * static_cast<float>(ms)));
}

void CPlayerInfo::EndStunt(Stunt &stunt) {
    if(stunt.time >= stunt.shortest) {
        stunt.lastTime = stunt.time;
        stunt.lastDistance = stunt.distance;
        stunt.longest = std::max(stunt.longest, static_cast<int32_t>(stunt.time / 1000));
        stunt.longestDistance = std::max(stunt.longestDistance, stunt.distance);
    }
    stunt.time = 0;
    stunt.distance = 0.0f;
    m_nStuntGraceTime = 0;
}

void CPlayerInfo::EndStuntAfterGrace(Stunt &stunt, uint32_t ms) {
    if(stunt.time == 0)
        return;
    if(m_nStuntGraceTime < GRACE)
        m_nStuntGraceTime += static_cast<int32_t>(ms);
    else
        EndStunt(stunt);
}

void CPlayerInfo::ProcessBikeStunts(const CBike &bike, uint32_t ms) {
    Stunt wheelie = { m_nTimeOnWheelie,
                      m_fDistanceOnWheelie,
                      m_nLastTimeOnWheelie,
                      m_fLastDistanceOnWheelie,
                      CStats::LongestWheelie,
                      CStats::LongestWheelieDist,
                      5000 };
    Stunt stoppie = { m_nTimeOnStoppie,
                      m_fDistanceOnStoppie,
                      m_nLastTimeOnStoppie,
                      m_fLastDistanceOnStoppie,
                      CStats::LongestStoppie,
                      CStats::LongestStoppieDist,
                      2000 };
    const auto hangs = [&bike](int line) { return bike.m_suspensionRatio[line] >= 1.0f; };
    const bool touchesNothing = bike.m_fDamageImpulse == 0.0f;
    const float distance = bike.m_fDistanceTravelled, FACTOR = 0.2f;
    if(hangs(0) && hangs(1)) {
        if(!hangs(2) || (!hangs(3) && touchesNothing))
            GrowStunt(wheelie, ms, distance, FACTOR);
        else
            EndStuntAfterGrace(wheelie, ms);
    } else if(wheelie.time > 0)
        EndStunt(wheelie);
    else if(hangs(2) && hangs(3) && touchesNothing)
        GrowStunt(stoppie, ms, distance, FACTOR);
    else
        EndStuntAfterGrace(stoppie, ms);
    m_nTimeOnTwoWheels = m_nTimeNotFullyOnGround = 0;
    m_fDistanceOnTwoWheels = 0.0f;
}

void CPlayerInfo::ProcessCarStunts(const CAutomobile &car, uint32_t ms) {
    Stunt twoWheels = { m_nTimeOnTwoWheels,
                        m_fDistanceOnTwoWheels,
                        m_nLastTimeOnTwoWheels,
                        m_fLastDistanceOnTwoWheels,
                        CStats::Longest2Wheel,
                        CStats::Longest2WheelDist,
                        2000 };
    const auto hangs = [&car](int wheel) { return car.m_suspensionRatio[wheel] >= 1.0f; };
    const int numTouching = !hangs(0) + !hangs(1) + !hangs(2) + !hangs(3);
    m_nTimeNotFullyOnGround = numTouching < 3 ? m_nTimeNotFullyOnGround + ms : 0;
    const bool touchesNothing = car.m_fDamageImpulse == 0.0f;
    if(hangs(2) && hangs(3) && !hangs(0) && !hangs(1) && touchesNothing)
        GrowStunt(twoWheels, ms, car.m_fDistanceTravelled, 0.5f);
    else if(hangs(0) && hangs(1) && !hangs(2) && !hangs(3) && touchesNothing)
        GrowStunt(twoWheels, ms, car.m_fDistanceTravelled, 0.2f);
    else
        EndStuntAfterGrace(twoWheels, ms);
    m_nTimeOnWheelie = m_nTimeOnStoppie = 0;
    m_fDistanceOnWheelie = m_fDistanceOnStoppie = 0.0f;
}

void CPlayerInfo::ProcessStunts() {
    const uint32_t ms = CTimer::GetPassedMs();
    const CVehicle *vehicle = m_pPed->GetVehicle();
    if(const CBike *bike = As<CBike>(vehicle))
        return ProcessBikeStunts(*bike, ms);
    if(const CAutomobile *car = As<CAutomobile>(vehicle))
        return ProcessCarStunts(*car, ms);
    m_nTimeOnTwoWheels = m_nTimeOnWheelie = m_nTimeOnStoppie = m_nTimeNotFullyOnGround = 0;
    m_fDistanceOnTwoWheels = m_fDistanceOnWheelie = m_fDistanceOnStoppie = 0.0f;
    m_nStuntGraceTime = 0;
}
