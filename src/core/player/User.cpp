#include "core/player/User.h"

#include "control/places/GameLogic.h"
#include "control/replay/Replay.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/world/Zones.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "renderer/hud/Hud.h"
#include "text/Text.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>

CPlaceName CUserDisplay::PlaceName;
COnscreenTimer CUserDisplay::OnscnTimer;
CPager CUserDisplay::Pager;
CCurrentVehicle CUserDisplay::CurrentVehicle;

void CUserDisplay::Init() {
    PlaceName.Init();
    OnscnTimer.Init();
    Pager.Init();
    CurrentVehicle.Init();
}

void CUserDisplay::Process() {
    if(CReplay::IsPlayingBack())
        return;
    PlaceName.Process();
    OnscnTimer.Process();
    Pager.Process();
    CurrentVehicle.Process();
}

// ---------------------------------------------------------------- places

static const int16_t NAME_COUNTDOWN = 250; // frames of 1/30 s

static wchar *FindName(const CZone *zone) { return zone ? zone->GetTranslatedName() : nullptr; }

void CPlaceName::Process() {
    const CVector position = FindPlayerCoors();
    CZone *const inner = CTheZones::FindSmallestNavigationZoneForPosition(&position, false, true);
    CZone *const outer = CTheZones::FindSmallestNavigationZoneForPosition(&position, true, false);
    if(!inner)
        m_pInnerZone = nullptr;
    if(!outer)
        m_pOuterZone = nullptr;
    if(inner != m_pInnerZone) {
        m_pInnerZone = inner;
        m_nCountdown = NAME_COUNTDOWN;
    } else if(outer != m_pOuterZone && !inner) {
        m_pOuterZone = outer;
        m_nCountdown = NAME_COUNTDOWN;
    } else if(!inner && !outer)
        m_nCountdown = 0;
    else
        m_nCountdown -= std::min<int>(m_nCountdown, CTimer::GetEffectFrames());
    Display();
}

void CPlaceName::Display() const { CHud::SetZoneName(FindName(m_pInnerZone ? m_pInnerZone : m_pOuterZone)); }

void CPlaceName::ProcessAfterFrontEndShutDown() {
    CHud::m_pLastZoneName = nullptr;
    CHud::m_ZoneState = NAME_HIDDEN;
    m_nCountdown = NAME_COUNTDOWN;
}

// ---------------------------------------------------------------- vehicles

void CCurrentVehicle::Process() {
    m_pVehicle = FindPlayerVehicle();
    Display();
}

void CCurrentVehicle::Display() const {
    wchar *name = nullptr;
    if(m_pVehicle && m_pVehicle != CGameLogic::pShortCutTaxi)
        if(const CBaseModelInfo *info = CModelInfo::GetModelInfo(m_pVehicle->m_modelIndex))
            name = TheText.Get(static_cast<const CVehicleModelInfo *>(info)->m_gameName);
    CHud::SetVehicleName(name);
}
