#include "core/player/Wanted.h"

#include "core/game/Timer.h"
#include "core/player/Stats.h"

#include <algorithm>
#include <array>

int32_t CWanted::MaximumWantedLevel = MOST_STARS;
int32_t CWanted::nMaximumWantedLevel = 9600;

static const uint32_t NEVER = UINT32_MAX;
static const uint16_t FROM_2 = BRINGS_PARTNERS | BRINGS_BOAT_ATTACKS;
static const uint16_t FROM_3 = FROM_2 | BRINGS_FOOT_PATROLS | BRINGS_HELI | BRINGS_SPECIAL_COPS;
static const uint16_t FROM_4 = FROM_3 | ENDS_RESCUE;

// All that a star brings; CCarAI::MellowOutChaseSpeed() slows the cars of the first two down near him.
// Points (3), cops, cars and their pause, road blocks, rammers, speeds of cars (2) and boats, fine, who else comes.
static const StarInfo stars[] = {
    { 0, 0, 0, 0, 0, NEVER, 0, 0, 12, 0.0f, 8, 100, 0 },
    { 50, 70, 115, 1, 1, NEVER, 0, 0, 25, 0.0f, 10, 100, 0 },
    { 180, 200, 365, 3, 2, 3000, 0, 1, 34, 0.0f, 15, 200, FROM_2 },
    { 550, 570, 875, 4, 2, 3000, 12, 2, 0, 0.9f, 20, 400, FROM_3 },
    { 1200, 1220, 1800, 6, 2, 0, 18, 3, 0, 1.2f, 25, 600, FROM_4 | BRINGS_SWAT },
    { 2400, 2420, 3600, 8, 3, 0, 24, 3, 0, 1.25f, 30, 900, FROM_4 | BRINGS_AGENTS },
    { 4800, 4820, 7200, 10, 3, 0, 30, 3, 0, 1.3f, 40, 1500, FROM_4 | BRINGS_ARMY },
};

const StarInfo &CWanted::GetStarInfo() const { return stars[std::clamp<int>(m_nWantedLevel, 0, std::size(stars) - 1)]; }

void CWanted::Initialise() { *this = CWanted(); }

void CWanted::Reset() {
    ResetPolicePursuit();
    Initialise();
}

void CWanted::UpdateWantedLevel() {
    m_nPoints = std::min(m_nPoints, nMaximumWantedLevel);
    if(m_nPoints < 0)
        return;
    const StarInfo *info = std::end(stars) - 1;
    while(m_nPoints < info->leastPoints)
        info--;
    const int32_t before = m_nWantedLevel;
    m_nWantedLevel = static_cast<int32_t>(info - stars);
    m_nMaxCopsInPursuit = info->maxCops;
    m_nMaxCopCars = info->maxCars;
    m_nRoadBlockDensity = info->roadBlocks;
    if(m_nWantedLevel == before)
        return;
    m_nLastLevelChangeTime = Now();
    if(m_nWantedLevel > 0)
        CStats::WantedStarsAttained += m_nWantedLevel - before;
    else if(before == 1)
        CStats::WantedStarsEvaded++;
}

void CWanted::SetWantedLevel(int32_t level) {
    ClearQdCrimes();
    level = std::min(level, MaximumWantedLevel);
    if(level >= 0)
        m_nPoints = stars[level].pointsWhenSet;
    UpdateWantedLevel();
}

void CWanted::CheatWantedLevel(int32_t level) { SetWantedLevel(level); }

void CWanted::SetWantedLevelNoDrop(int32_t level) {
    if(m_nWantedLevel < m_nMinWantedLevel)
        SetWantedLevel(m_nMinWantedLevel);
    if(m_nWantedLevel < level)
        SetWantedLevel(level);
}

void CWanted::SetMaximumWantedLevel(int32_t level) {
    if(level < 0 || level >= static_cast<int32_t>(std::size(stars)))
        return;
    MaximumWantedLevel = level;
    nMaximumWantedLevel = stars[level].mostPoints;
}

void CWanted::Suspend() {
    CStats::WantedStarsEvaded += m_nWantedLevel;
    m_nSuspendTime = Now();
    m_nMinPoints = m_nPoints;
    m_nPoints = 0;
    m_nMinWantedLevel = m_nWantedLevel;
    m_nWantedLevel = 0;
    ClearQdCrimes(); // what he did before must not count as the new crime
    ResetPolicePursuit();
}
