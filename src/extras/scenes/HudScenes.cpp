#include "extras/scenes/HudScenes.h"

#include "core/debug/Debug.h"
#include "core/files/SharedBuffers.h"
#include "core/player/PlayerInfo.h"
#include "core/player/Stats.h"
#include "core/pools/Pools.h"
#include "extras/debugmenu/debugmenu.h"
#include "peds/player/PlayerPed.h"
#include "renderer/hud/Credits.h"
#include "renderer/hud/Radar.h"
#include "text/Text.h"
#include "vehicles/base/Vehicle.h"

#include <cstdio>

static void GiveArmourAndMoney() {
    CPlayerPed *player = FindPlayerPed();
    if(!player)
        return;
    player->m_fArmour = FindPlayerInfo().m_nMaxArmour;
    FindPlayerInfo().m_nMoney += 12345;
}

// A sign near, one far away, marks above and below, somebody, a vehicle, and the player's own.
static void AddBlips() {
    const CVector place = FindPlayerCoors();
    const auto mark = [&](float x, float y, float z) {
        const CVector target = place + CVector(x, y, z);
        const int32_t blip = CRadar::SetCoordBlip(BLIP_COORD, target, 0, BLIP_DISPLAY_BLIP_ONLY);
        CRadar::ChangeBlipScale(blip, 3);
        return blip;
    };
    CRadar::SetBlipSprite(mark(-50.0f, -40.0f, 0.0f), 16);
    CRadar::SetBlipSprite(mark(900.0f, 0.0f, 0.0f), 27);
    mark(40.0f, 30.0f, 0.0f);
    CRadar::ChangeBlipColour(mark(60.0f, -30.0f, 20.0f), 6);
    CRadar::ChangeBlipColour(mark(-60.0f, 30.0f, -20.0f), 1);
    for(CVehicle *vehicle : *CPools::ms_pVehiclePool) {
        const int32_t handle = CPools::GetVehicleRef(vehicle);
        CRadar::ChangeBlipScale(CRadar::SetEntityBlip(BLIP_CAR, handle, 0, BLIP_DISPLAY_BOTH), 3);
        break;
    }
    if(CRadar::TargetMarkerId == -1)
        CRadar::ToggleTargetMarker(place.x - 20.0f, place.y - 70.0f);
}

// The whole page, for logs.
static void PrintStatistics() {
    for(int32_t i = 0; CStats::ConstructStatLine(i) == 0; i++) {
        char label[256];
        snprintf(label, sizeof(label), "%s", UnicodeToAscii(gUString));
        kx7_debug("%-40s %s\n", label, UnicodeToAscii(gUString2));
    }
    if(const CPlayerPed *player = FindPlayerPed())
        kx7_debug("%d stars, %d points\n", player->m_pWanted->m_nWantedLevel, player->m_pWanted->m_nPoints);
}

void CHudScenes::Init() {
    DebugMenuAddCmd("HUD", "Print the statistics", PrintStatistics);
    DebugMenuAddCmd("HUD", "Armour and money", GiveArmourAndMoney);
    DebugMenuAddCmd("HUD", "A blip of each kind", AddBlips);
    DebugMenuAddCmd("HUD", "Credits", CCredits::Start);
    DebugMenuAddVarBool("HUD", "Lines round what is marked", &CRadar::m_showsMarkerLines, nullptr);
}
