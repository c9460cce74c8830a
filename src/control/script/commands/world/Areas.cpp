// Whether somebody is in an area, or near a point or somebody else: on foot, in a vehicle or however, moving or not.
#include "control/script/commands/world/Areas.h"
#include "animation/RpAnimBlend.h"
#include "control/script/commands/people/Seats.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "objects/Object.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"
#include "weapons/shots/BulletInfo.h"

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

Angled2D::Angled2D(CRunningScript &script, bool is3D) : TestedArea(script, is3D) {
    const CVector a = CollectPoint(script), b = CollectPoint(script);
    m_start = a;
    m_way = CVector2D(b) - m_start;
    m_left = CVector2D(-m_way.y, m_way.x);
    m_left.Normalise();
    m_low.z = std::min(a.z, b.z);
    m_high.z = std::max(a.z, b.z);
    m_width = script.CollectParameter().f;
    m_isHighlighted = script.CollectParameter().i != 0;
}

bool Angled2D::Contains(const CVector &p) const {
    const CVector2D side = m_left * m_width;
    const CVector2D corners[4] = { m_start, m_start + m_way, m_start + m_way + side, m_start + side };
    if(m_isHighlighted)
        CTheScripts::HighlightImportantAngledArea(m_id, corners,
                                                  m_is3D ? (m_low.z + m_high.z) * 0.5f : MAP_Z_LOW_LIMIT);
    if(CTheScripts::DbgFlag && m_is3D)
        CTheScripts::DrawDebugAngledCube(corners, m_low.z, m_high.z);
    else if(CTheScripts::DbgFlag)
        CTheScripts::DrawDebugAngledSquare(corners);
    const CVector2D there = CVector2D(p) - m_start;
    const float along = DotProduct2D(there, m_way), aside = DotProduct2D(there, m_left);
    const bool isInPlan = along >= 0.0f && along <= m_way.MagnitudeSqr() && aside >= std::min(m_width, 0.0f) &&
                          aside <= std::max(m_width, 0.0f);
    return isInPlan && (!m_is3D || (p.z >= m_low.z && p.z <= m_high.z));
}

// ---------------------------------------------------------------- who

enum eMeans { ANY_MEANS, ON_FOOT, IN_CAR };

// Who sits in something is where that is.
template <class Area>
static bool IsIn(const CPed &ped, const Area &area, eMeans means = ANY_MEANS) {
    const bool isInside = area.Contains(GetCarrier(ped).GetPosition());
    return isInside && (means == ANY_MEANS || (means == IN_CAR) == ped.m_bInVehicle);
}

template <class Area>
static bool IsIn(const CPlayerInfo &player, const Area &area, eMeans means = ANY_MEANS) {
    return player.m_pPed && IsIn(*player.m_pPed, area, means);
}

static bool IsIn(const CEntity &entity, const TestedArea &area) { return area.Contains(entity.GetPosition()); }

static bool IsStopped(const CPed &ped) { return CTheScripts::IsPedStopped(ped); }
static bool IsStopped(const CPlayerInfo &player) { return CTheScripts::IsPlayerStopped(player); }
static bool IsStopped(const CVehicle &vehicle) { return CTheScripts::IsVehicleStopped(vehicle); }

bool CTheScripts::IsVehicleStopped(const CVehicle &vehicle) {
    return vehicle.m_fDistanceTravelled <= 0.01f * CTimer::ms_fTimeStep;
}

bool CTheScripts::IsPedStopped(const CPed &ped) {
    if(const CVehicle *vehicle = ped.GetVehicle())
        return IsVehicleStopped(*vehicle);
    const bool isOnHisFeet = ped.bIsStanding && !ped.bIsInTheAir && !ped.bIsLanding;
    return isOnHisFeet && ped.m_nMoveState < PEDMOVE_WALK && ped.m_vecMoveAnimDisplacement.MagnitudeSqr() == 0.0f;
}

bool CTheScripts::IsPlayerStopped(const CPlayerInfo &player) {
    const CPlayerPed *ped = player.m_pPed;
    if(!ped || !IsPedStopped(*ped))
        return false;
    if(ped->m_bInVehicle || !ped->GetClump())
        return true;
    for(const AnimationId stopping : { ANIM_RUN_STOP, ANIM_RUN_STOPR, ANIM_JUMP_LAUNCH, ANIM_JUMP_GLIDE })
        if(RpAnimBlendClumpGetAssociation(ped->GetClump(), stopping))
            return false;
    return true;
}

// ---------------------------------------------------------------- between two corners

COMMAND(bool, IS_PLAYER_IN_AREA_2D, CPlayerInfo &player, Corners2D area) { return IsIn(player, area); }
COMMAND(bool, IS_PLAYER_IN_AREA_3D, CPlayerInfo &player, Corners3D area) { return IsIn(player, area); }
COMMAND(bool, IS_PLAYER_IN_AREA_ON_FOOT_2D, CPlayerInfo &player, Corners2D area) { return IsIn(player, area, ON_FOOT); }
COMMAND(bool, IS_PLAYER_IN_AREA_IN_CAR_2D, CPlayerInfo &player, Corners2D area) { return IsIn(player, area, IN_CAR); }
COMMAND(bool, IS_PLAYER_STOPPED_IN_AREA_2D, CPlayerInfo &player, Corners2D area) {
    return IsIn(player, area) && IsStopped(player);
}
COMMAND(bool, IS_PLAYER_STOPPED_IN_AREA_ON_FOOT_2D, CPlayerInfo &player, Corners2D area) {
    return IsIn(player, area, ON_FOOT) && IsStopped(player);
}
COMMAND(bool, IS_PLAYER_STOPPED_IN_AREA_IN_CAR_2D, CPlayerInfo &player, Corners2D area) {
    return IsIn(player, area, IN_CAR) && IsStopped(player);
}
COMMAND(bool, IS_PLAYER_IN_AREA_ON_FOOT_3D, CPlayerInfo &player, Corners3D area) { return IsIn(player, area, ON_FOOT); }
COMMAND(bool, IS_PLAYER_IN_AREA_IN_CAR_3D, CPlayerInfo &player, Corners3D area) { return IsIn(player, area, IN_CAR); }
COMMAND(bool, IS_PLAYER_STOPPED_IN_AREA_3D, CPlayerInfo &player, Corners3D area) {
    return IsIn(player, area) && IsStopped(player);
}
COMMAND(bool, IS_PLAYER_STOPPED_IN_AREA_ON_FOOT_3D, CPlayerInfo &player, Corners3D area) {
    return IsIn(player, area, ON_FOOT) && IsStopped(player);
}
COMMAND(bool, IS_PLAYER_STOPPED_IN_AREA_IN_CAR_3D, CPlayerInfo &player, Corners3D area) {
    return IsIn(player, area, IN_CAR) && IsStopped(player);
}
COMMAND(bool, IS_CHAR_IN_AREA_2D, CPed &ped, Corners2D area) { return IsIn(ped, area); }
COMMAND(bool, IS_CHAR_IN_AREA_3D, CPed &ped, Corners3D area) { return IsIn(ped, area); }
COMMAND(bool, IS_CHAR_IN_AREA_ON_FOOT_2D, CPed &ped, Corners2D area) { return IsIn(ped, area, ON_FOOT); }
COMMAND(bool, IS_CHAR_IN_AREA_IN_CAR_2D, CPed &ped, Corners2D area) { return IsIn(ped, area, IN_CAR); }
COMMAND(bool, IS_CHAR_STOPPED_IN_AREA_2D, CPed &ped, Corners2D area) { return IsIn(ped, area) && IsStopped(ped); }
COMMAND(bool, IS_CHAR_STOPPED_IN_AREA_ON_FOOT_2D, CPed &ped, Corners2D area) {
    return IsIn(ped, area, ON_FOOT) && IsStopped(ped);
}
COMMAND(bool, IS_CHAR_STOPPED_IN_AREA_IN_CAR_2D, CPed &ped, Corners2D area) {
    return IsIn(ped, area, IN_CAR) && IsStopped(ped);
}
COMMAND(bool, IS_CHAR_IN_AREA_ON_FOOT_3D, CPed &ped, Corners3D area) { return IsIn(ped, area, ON_FOOT); }
COMMAND(bool, IS_CHAR_IN_AREA_IN_CAR_3D, CPed &ped, Corners3D area) { return IsIn(ped, area, IN_CAR); }
COMMAND(bool, IS_CHAR_STOPPED_IN_AREA_3D, CPed &ped, Corners3D area) { return IsIn(ped, area) && IsStopped(ped); }
COMMAND(bool, IS_CHAR_STOPPED_IN_AREA_ON_FOOT_3D, CPed &ped, Corners3D area) {
    return IsIn(ped, area, ON_FOOT) && IsStopped(ped);
}
COMMAND(bool, IS_CHAR_STOPPED_IN_AREA_IN_CAR_3D, CPed &ped, Corners3D area) {
    return IsIn(ped, area, IN_CAR) && IsStopped(ped);
}
COMMAND(bool, IS_CAR_IN_AREA_2D, CVehicle &vehicle, Corners2D area) { return IsIn(vehicle, area); }
COMMAND(bool, IS_CAR_IN_AREA_3D, CVehicle &vehicle, Corners3D area) { return IsIn(vehicle, area); }
COMMAND(bool, IS_CAR_STOPPED_IN_AREA_2D, CVehicle &vehicle, Corners2D area) {
    return IsIn(vehicle, area) && IsStopped(vehicle);
}
COMMAND(bool, IS_CAR_STOPPED_IN_AREA_3D, CVehicle &vehicle, Corners3D area) {
    return IsIn(vehicle, area) && IsStopped(vehicle);
}
COMMAND(bool, IS_OBJECT_IN_AREA_2D, CObject &object, Corners2D area) { return IsIn(object, area); }
COMMAND(bool, IS_OBJECT_IN_AREA_3D, CObject &object, Corners3D area) { return IsIn(object, area); }

COMMAND(bool, IS_PLAYER_STOPPED, CPlayerInfo &player) { return IsStopped(player); }

static bool IsShootingIn(const CPed &ped, const Corners2D &area) {
    return area.Contains(ped.GetPosition()) && ped.bFiredWeaponThisFrame;
}
COMMAND(bool, IS_PLAYER_SHOOTING_IN_AREA, CPlayerPed &player, Corners2D area) { return IsShootingIn(player, area); }
COMMAND(bool, IS_CHAR_SHOOTING_IN_AREA, CPed &ped, Corners2D area) { return IsShootingIn(ped, area); }
COMMAND(bool, IS_SNIPER_BULLET_IN_AREA, Box area) {
    return CBulletInfo::TestForSniperBullet(area.low.x, area.high.x, area.low.y, area.high.y, area.low.z, area.high.z);
}

COMMAND(bool, ARE_PEDS_OF_MODEL_NEAR_PLAYER, CPlayerInfo &player, CVector reach, int model1, int model2) {
    const CVector low = player.GetPos() - reach, high = player.GetPos() + reach;
    for(const CPed *ped : *CPools::ms_pPedPool) {
        if((ped->m_modelIndex == model1 || ped->m_modelIndex == model2) &&
           ped->IsWithinArea(low.x, low.y, low.z, high.x, high.y, high.z))
            return true;
    }
    return false;
}

// ---------------------------------------------------------------- in an area that lies askew

COMMAND(bool, IS_PLAYER_IN_ANGLED_AREA_2D, CPlayerInfo &player, Angled2D area) { return IsIn(player, area); }
COMMAND(bool, IS_PLAYER_IN_ANGLED_AREA_ON_FOOT_2D, CPlayerInfo &player, Angled2D area) {
    return IsIn(player, area, ON_FOOT);
}
COMMAND(bool, IS_PLAYER_IN_ANGLED_AREA_IN_CAR_2D, CPlayerInfo &player, Angled2D area) {
    return IsIn(player, area, IN_CAR);
}
COMMAND(bool, IS_PLAYER_STOPPED_IN_ANGLED_AREA_2D, CPlayerInfo &player, Angled2D area) {
    return IsIn(player, area) && IsStopped(player);
}
COMMAND(bool, IS_PLAYER_STOPPED_IN_ANGLED_AREA_ON_FOOT_2D, CPlayerInfo &player, Angled2D area) {
    return IsIn(player, area, ON_FOOT) && IsStopped(player);
}
COMMAND(bool, IS_PLAYER_STOPPED_IN_ANGLED_AREA_IN_CAR_2D, CPlayerInfo &player, Angled2D area) {
    return IsIn(player, area, IN_CAR) && IsStopped(player);
}
COMMAND(bool, IS_PLAYER_IN_ANGLED_AREA_3D, CPlayerInfo &player, Angled3D area) { return IsIn(player, area); }
COMMAND(bool, IS_PLAYER_IN_ANGLED_AREA_ON_FOOT_3D, CPlayerInfo &player, Angled3D area) {
    return IsIn(player, area, ON_FOOT);
}
COMMAND(bool, IS_PLAYER_IN_ANGLED_AREA_IN_CAR_3D, CPlayerInfo &player, Angled3D area) {
    return IsIn(player, area, IN_CAR);
}
COMMAND(bool, IS_PLAYER_STOPPED_IN_ANGLED_AREA_3D, CPlayerInfo &player, Angled3D area) {
    return IsIn(player, area) && IsStopped(player);
}
COMMAND(bool, IS_PLAYER_STOPPED_IN_ANGLED_AREA_ON_FOOT_3D, CPlayerInfo &player, Angled3D area) {
    return IsIn(player, area, ON_FOOT) && IsStopped(player);
}
COMMAND(bool, IS_PLAYER_STOPPED_IN_ANGLED_AREA_IN_CAR_3D, CPlayerInfo &player, Angled3D area) {
    return IsIn(player, area, IN_CAR) && IsStopped(player);
}

// ---------------------------------------------------------------- around a point

COMMAND(bool, LOCATE_PLAYER_ANY_MEANS_2D, CPlayerInfo &player, Around2D area) { return IsIn(player, area); }
COMMAND(bool, LOCATE_PLAYER_ON_FOOT_2D, CPlayerInfo &player, Around2D area) { return IsIn(player, area, ON_FOOT); }
COMMAND(bool, LOCATE_PLAYER_IN_CAR_2D, CPlayerInfo &player, Around2D area) { return IsIn(player, area, IN_CAR); }
COMMAND(bool, LOCATE_STOPPED_PLAYER_ANY_MEANS_2D, CPlayerInfo &player, Around2D area) {
    return IsIn(player, area) && IsStopped(player);
}
COMMAND(bool, LOCATE_STOPPED_PLAYER_ON_FOOT_2D, CPlayerInfo &player, Around2D area) {
    return IsIn(player, area, ON_FOOT) && IsStopped(player);
}
COMMAND(bool, LOCATE_STOPPED_PLAYER_IN_CAR_2D, CPlayerInfo &player, Around2D area) {
    return IsIn(player, area, IN_CAR) && IsStopped(player);
}
COMMAND(bool, LOCATE_PLAYER_ANY_MEANS_3D, CPlayerInfo &player, Around3D area) { return IsIn(player, area); }
COMMAND(bool, LOCATE_PLAYER_ON_FOOT_3D, CPlayerInfo &player, Around3D area) { return IsIn(player, area, ON_FOOT); }
COMMAND(bool, LOCATE_PLAYER_IN_CAR_3D, CPlayerInfo &player, Around3D area) { return IsIn(player, area, IN_CAR); }
COMMAND(bool, LOCATE_STOPPED_PLAYER_ANY_MEANS_3D, CPlayerInfo &player, Around3D area) {
    return IsIn(player, area) && IsStopped(player);
}
COMMAND(bool, LOCATE_STOPPED_PLAYER_ON_FOOT_3D, CPlayerInfo &player, Around3D area) {
    return IsIn(player, area, ON_FOOT) && IsStopped(player);
}
COMMAND(bool, LOCATE_STOPPED_PLAYER_IN_CAR_3D, CPlayerInfo &player, Around3D area) {
    return IsIn(player, area, IN_CAR) && IsStopped(player);
}
COMMAND(bool, LOCATE_CHAR_ANY_MEANS_2D, CPed &ped, Around2D area) { return IsIn(ped, area); }
COMMAND(bool, LOCATE_CHAR_ON_FOOT_2D, CPed &ped, Around2D area) { return IsIn(ped, area, ON_FOOT); }
COMMAND(bool, LOCATE_CHAR_IN_CAR_2D, CPed &ped, Around2D area) { return IsIn(ped, area, IN_CAR); }
COMMAND(bool, LOCATE_STOPPED_CHAR_ANY_MEANS_2D, CPed &ped, Around2D area) { return IsIn(ped, area) && IsStopped(ped); }
COMMAND(bool, LOCATE_STOPPED_CHAR_ON_FOOT_2D, CPed &ped, Around2D area) {
    return IsIn(ped, area, ON_FOOT) && IsStopped(ped);
}
COMMAND(bool, LOCATE_STOPPED_CHAR_IN_CAR_2D, CPed &ped, Around2D area) {
    return IsIn(ped, area, IN_CAR) && IsStopped(ped);
}
COMMAND(bool, LOCATE_CHAR_ANY_MEANS_3D, CPed &ped, Around3D area) { return IsIn(ped, area); }
COMMAND(bool, LOCATE_CHAR_ON_FOOT_3D, CPed &ped, Around3D area) { return IsIn(ped, area, ON_FOOT); }
COMMAND(bool, LOCATE_CHAR_IN_CAR_3D, CPed &ped, Around3D area) { return IsIn(ped, area, IN_CAR); }
COMMAND(bool, LOCATE_STOPPED_CHAR_ANY_MEANS_3D, CPed &ped, Around3D area) { return IsIn(ped, area) && IsStopped(ped); }
COMMAND(bool, LOCATE_STOPPED_CHAR_ON_FOOT_3D, CPed &ped, Around3D area) {
    return IsIn(ped, area, ON_FOOT) && IsStopped(ped);
}
COMMAND(bool, LOCATE_STOPPED_CHAR_IN_CAR_3D, CPed &ped, Around3D area) {
    return IsIn(ped, area, IN_CAR) && IsStopped(ped);
}
COMMAND(bool, LOCATE_CAR_2D, CVehicle &vehicle, Around2D area) { return IsIn(vehicle, area); }
COMMAND(bool, LOCATE_STOPPED_CAR_2D, CVehicle &vehicle, Around2D area) {
    return IsIn(vehicle, area) && IsStopped(vehicle);
}
COMMAND(bool, LOCATE_CAR_3D, CVehicle &vehicle, Around3D area) { return IsIn(vehicle, area); }
COMMAND(bool, LOCATE_STOPPED_CAR_3D, CVehicle &vehicle, Around3D area) {
    return IsIn(vehicle, area) && IsStopped(vehicle);
}

COMMAND(bool, LOCATE_OBJECT_2D, CObject &object, Around2D area) { return IsIn(object, area); }
COMMAND(bool, LOCATE_OBJECT_3D, CObject &object, Around3D area) { return IsIn(object, area); }

// ---------------------------------------------------------------- around somebody or something

COMMAND(bool, LOCATE_PLAYER_ANY_MEANS_CHAR_2D, CPlayerInfo &player, CPed &other, Reach2D reach) {
    return IsIn(player, reach.Around(other));
}
COMMAND(bool, LOCATE_PLAYER_ON_FOOT_CHAR_2D, CPlayerInfo &player, CPed &other, Reach2D reach) {
    return IsIn(player, reach.Around(other), ON_FOOT);
}
COMMAND(bool, LOCATE_PLAYER_IN_CAR_CHAR_2D, CPlayerInfo &player, CPed &other, Reach2D reach) {
    return IsIn(player, reach.Around(other), IN_CAR);
}
COMMAND(bool, LOCATE_PLAYER_ANY_MEANS_CHAR_3D, CPlayerInfo &player, CPed &other, Reach3D reach) {
    return IsIn(player, reach.Around(other));
}
COMMAND(bool, LOCATE_PLAYER_ON_FOOT_CHAR_3D, CPlayerInfo &player, CPed &other, Reach3D reach) {
    return IsIn(player, reach.Around(other), ON_FOOT);
}
COMMAND(bool, LOCATE_PLAYER_IN_CAR_CHAR_3D, CPlayerInfo &player, CPed &other, Reach3D reach) {
    return IsIn(player, reach.Around(other), IN_CAR);
}
COMMAND(bool, LOCATE_PLAYER_ANY_MEANS_CAR_2D, CPlayerInfo &player, CVehicle &vehicle, Reach2D reach) {
    return IsIn(player, reach.Around(vehicle));
}
COMMAND(bool, LOCATE_PLAYER_ON_FOOT_CAR_2D, CPlayerInfo &player, CVehicle &vehicle, Reach2D reach) {
    return IsIn(player, reach.Around(vehicle), ON_FOOT);
}
COMMAND(bool, LOCATE_PLAYER_IN_CAR_CAR_2D, CPlayerInfo &player, CVehicle &vehicle, Reach2D reach) {
    return IsIn(player, reach.Around(vehicle), IN_CAR);
}
COMMAND(bool, LOCATE_PLAYER_ANY_MEANS_CAR_3D, CPlayerInfo &player, CVehicle &vehicle, Reach3D reach) {
    return IsIn(player, reach.Around(vehicle));
}
COMMAND(bool, LOCATE_PLAYER_ON_FOOT_CAR_3D, CPlayerInfo &player, CVehicle &vehicle, Reach3D reach) {
    return IsIn(player, reach.Around(vehicle), ON_FOOT);
}
COMMAND(bool, LOCATE_PLAYER_IN_CAR_CAR_3D, CPlayerInfo &player, CVehicle &vehicle, Reach3D reach) {
    return IsIn(player, reach.Around(vehicle), IN_CAR);
}
COMMAND(bool, LOCATE_CHAR_ANY_MEANS_CHAR_2D, CPed &ped, CPed &other, Reach2D reach) {
    return IsIn(ped, reach.Around(other));
}
COMMAND(bool, LOCATE_CHAR_ON_FOOT_CHAR_2D, CPed &ped, CPed &other, Reach2D reach) {
    return IsIn(ped, reach.Around(other), ON_FOOT);
}
COMMAND(bool, LOCATE_CHAR_IN_CAR_CHAR_2D, CPed &ped, CPed &other, Reach2D reach) {
    return IsIn(ped, reach.Around(other), IN_CAR);
}
COMMAND(bool, LOCATE_CHAR_ANY_MEANS_CHAR_3D, CPed &ped, CPed &other, Reach3D reach) {
    return IsIn(ped, reach.Around(other));
}
COMMAND(bool, LOCATE_CHAR_ON_FOOT_CHAR_3D, CPed &ped, CPed &other, Reach3D reach) {
    return IsIn(ped, reach.Around(other), ON_FOOT);
}
COMMAND(bool, LOCATE_CHAR_IN_CAR_CHAR_3D, CPed &ped, CPed &other, Reach3D reach) {
    return IsIn(ped, reach.Around(other), IN_CAR);
}
COMMAND(bool, LOCATE_CHAR_ANY_MEANS_CAR_2D, CPed &ped, CVehicle &vehicle, Reach2D reach) {
    return IsIn(ped, reach.Around(vehicle));
}
COMMAND(bool, LOCATE_CHAR_ON_FOOT_CAR_2D, CPed &ped, CVehicle &vehicle, Reach2D reach) {
    return IsIn(ped, reach.Around(vehicle), ON_FOOT);
}
COMMAND(bool, LOCATE_CHAR_IN_CAR_CAR_2D, CPed &ped, CVehicle &vehicle, Reach2D reach) {
    return IsIn(ped, reach.Around(vehicle), IN_CAR);
}
COMMAND(bool, LOCATE_CHAR_ANY_MEANS_CAR_3D, CPed &ped, CVehicle &vehicle, Reach3D reach) {
    return IsIn(ped, reach.Around(vehicle));
}
COMMAND(bool, LOCATE_CHAR_ON_FOOT_CAR_3D, CPed &ped, CVehicle &vehicle, Reach3D reach) {
    return IsIn(ped, reach.Around(vehicle), ON_FOOT);
}
COMMAND(bool, LOCATE_CHAR_IN_CAR_CAR_3D, CPed &ped, CVehicle &vehicle, Reach3D reach) {
    return IsIn(ped, reach.Around(vehicle), IN_CAR);
}
COMMAND(bool, LOCATE_CHAR_ANY_MEANS_OBJECT_2D, CPed &ped, CObject &object, Reach2D reach) {
    return IsIn(ped, reach.Around(object));
}
COMMAND(bool, LOCATE_CHAR_ON_FOOT_OBJECT_2D, CPed &ped, CObject &object, Reach2D reach) {
    return IsIn(ped, reach.Around(object), ON_FOOT);
}
COMMAND(bool, LOCATE_CHAR_IN_CAR_OBJECT_2D, CPed &ped, CObject &object, Reach2D reach) {
    return IsIn(ped, reach.Around(object), IN_CAR);
}
COMMAND(bool, LOCATE_CHAR_ANY_MEANS_OBJECT_3D, CPed &ped, CObject &object, Reach3D reach) {
    return IsIn(ped, reach.Around(object));
}
COMMAND(bool, LOCATE_CHAR_ON_FOOT_OBJECT_3D, CPed &ped, CObject &object, Reach3D reach) {
    return IsIn(ped, reach.Around(object), ON_FOOT);
}
COMMAND(bool, LOCATE_CHAR_IN_CAR_OBJECT_3D, CPed &ped, CObject &object, Reach3D reach) {
    return IsIn(ped, reach.Around(object), IN_CAR);
}
