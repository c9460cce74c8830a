// Whether somebody is in an area, or near a point or somebody else.
#include "control/script/commands/Areas.h"
#include "core/player/PlayerInfo.h"
#include "objects/Object.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>

CVector TestedArea::CollectPoint(CRunningScript &script) const {
    const float x = script.CollectParameter().f, y = script.CollectParameter().f;
    return CVector(x, y, m_is3D ? script.CollectParameter().f : 0.0f);
}

Corners2D::Corners2D(CRunningScript &script, bool is3D) : TestedArea(script, is3D) {
    const CVector a = CollectPoint(script), b = CollectPoint(script);
    m_low = CVector(std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z));
    m_high = CVector(std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z));
    m_isHighlighted = script.CollectParameter().i != 0;
}

Around2D::Around2D(CRunningScript &script, bool is3D) : TestedArea(script, is3D) {
    const CVector centre = CollectPoint(script), reach = CollectPoint(script);
    m_low = centre - reach;
    m_high = centre + reach;
    m_isHighlighted = script.CollectParameter().i != 0;
}

Reach2D::Reach2D(CRunningScript &script, bool is3D) : TestedArea(script, is3D) {
    m_high = CollectPoint(script);
    m_low = -m_high;
    m_isHighlighted = script.CollectParameter().i != 0;
}

TestedArea Reach2D::Around(const CEntity &centre) const {
    TestedArea area = *this;
    area.m_low += centre.GetPosition();
    area.m_high += centre.GetPosition();
    return area;
}

bool TestedArea::Contains(const CVector &p) const {
    const float height = m_is3D ? (m_low.z + m_high.z) * 0.5f : MAP_Z_LOW_LIMIT;
    if(m_isHighlighted)
        CTheScripts::HighlightImportantArea(m_id, m_low.x, m_low.y, m_high.x, m_high.y, height);
    if(CTheScripts::DbgFlag && m_is3D)
        CTheScripts::DrawDebugCube(m_low.x, m_low.y, m_low.z, m_high.x, m_high.y, m_high.z);
    else if(CTheScripts::DbgFlag)
        CTheScripts::DrawDebugSquare(m_low.x, m_low.y, m_high.x, m_high.y);
    const bool isInPlan = p.x >= m_low.x && p.x <= m_high.x && p.y >= m_low.y && p.y <= m_high.y;
    return isInPlan && (!m_is3D || (p.z >= m_low.z && p.z <= m_high.z));
}

COMMAND(bool, IS_PLAYER_IN_AREA_2D, CPlayerInfo &player, Corners2D area) { return area.Contains(player.GetPos()); }
COMMAND(bool, IS_PLAYER_IN_AREA_3D, CPlayerInfo &player, Corners3D area) { return area.Contains(player.GetPos()); }

COMMAND(bool, IS_OBJECT_IN_AREA_2D, CObject &object, Corners2D area) { return area.Contains(object.GetPosition()); }
COMMAND(bool, IS_OBJECT_IN_AREA_3D, CObject &object, Corners3D area) { return area.Contains(object.GetPosition()); }
