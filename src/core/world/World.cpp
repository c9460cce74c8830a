#include "core/world/World.h"

#include "core/debug/Debug.h"
#include "core/math/Numbers.h"

#include <algorithm>

CSector CWorld::ms_aSectors[NUMSECTORS_Y][NUMSECTORS_X];
CPtrList CWorld::ms_bigBuildingsList[NUM_LEVELS];
CPtrList CWorld::ms_listMovingEntityPtrs;
uint16_t CWorld::ms_nCurrentScanCode;

CEntity *CWorld::pIgnoreEntity;
bool CWorld::bIncludeDeadPeds;
bool CWorld::bIncludeBikers;
bool CWorld::bIncludeCarTyres;
bool CWorld::bNoMoreCollisionTorque;
bool CWorld::bSecondShift;
bool CWorld::bForceProcessControl;
bool CWorld::bProcessCutsceneOnly;
bool CWorld::bDoingCarCollisions;

void CWorld::Initialise() {
    pIgnoreEntity = nullptr;
    bDoingCarCollisions = bSecondShift = bNoMoreCollisionTorque = bProcessCutsceneOnly = bForceProcessControl = false;
    bIncludeDeadPeds = bIncludeCarTyres = bIncludeBikers = false;
}

// Never so far off that callers who count on from there pass the largest int.
static int GetSectorIndex(float metres) {
    const int FAR_OFF = 10000;
    return std::clamp(truncToInt(metres / SECTOR_SIZE), -FAR_OFF, FAR_OFF);
}
int CWorld::GetSectorIndexX(float x) { return GetSectorIndex(x - WORLD_MIN_X); }
int CWorld::GetSectorIndexY(float y) { return GetSectorIndex(y - WORLD_MIN_Y); }

bool CWorld::CanBePlace(const CVector &point) {
    const float REACH = 10000.0f; // m, from the middle of the map
    return std::abs(point.x) < REACH && std::abs(point.y) < REACH && std::abs(point.z) < REACH;
}

CSector &CWorld::GetSector(int x, int y) {
    const bool isOnMap = x >= 0 && x < NUMSECTORS_X && y >= 0 && y < NUMSECTORS_Y;
    return isOnMap ? ms_aSectors[y][x] : ms_aSectors[0][0];
}

void CWorld::AdvanceCurrentScanCode() {
    if(++ms_nCurrentScanCode == 0) {
        ClearScanCodes();
        ms_nCurrentScanCode = 1;
    }
}

static int ClampToEdge(int index, int size) { return std::clamp(index, -1, size); }

CSectorWalk::CSectorWalk(const CRect &bounds) {
    const int xStart = ClampToEdge(CWorld::GetSectorIndexX(bounds.left), NUMSECTORS_X);
    const int xEnd = ClampToEdge(CWorld::GetSectorIndexX(bounds.right), NUMSECTORS_X);
    const int yStart = ClampToEdge(CWorld::GetSectorIndexY(bounds.top), NUMSECTORS_Y);
    const int yEnd = ClampToEdge(CWorld::GetSectorIndexY(bounds.bottom), NUMSECTORS_Y);
    kx7_check(xStart <= xEnd, "xstart <= xend", __FILE__, __LINE__, __func__);
    kx7_check(yStart <= yEnd, "ystart <= yend", __FILE__, __LINE__, __func__);
    m_leavesMap = xStart < 0 || xEnd >= NUMSECTORS_X || yStart < 0 || yEnd >= NUMSECTORS_Y;

    m_xStart = std::max(xStart, 0);
    m_xEnd = std::min(xEnd, NUMSECTORS_X - 1);
    m_yEnd = std::min(yEnd, NUMSECTORS_Y - 1);
    m_x = m_xStart - 1;
    m_y = m_xStart <= m_xEnd ? std::max(yStart, 0) : NUMSECTORS_Y;

    const CVector2D centre = bounds.GetCenter();
    m_middle = &CWorld::GetSector(CWorld::GetSectorIndexX(centre.x), CWorld::GetSectorIndexY(centre.y));
    if(m_x < 0 && m_y == 0 && m_yEnd >= 0)
        m_leavesMap = false; // the first sector is part of the rectangle itself
}

CSector *CSectorWalk::Next() {
    if(++m_x > m_xEnd) {
        m_x = m_xStart;
        m_y++;
    }
    if(m_y <= m_yEnd)
        return m_current = &CWorld::ms_aSectors[m_y][m_x];
    m_y = NUMSECTORS_Y; // stays at the end
    if(!m_leavesMap)
        return m_current = nullptr;
    m_leavesMap = false;
    return m_current = &CWorld::ms_aSectors[0][0];
}
