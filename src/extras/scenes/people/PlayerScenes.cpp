#include "extras/scenes/people/PlayerScenes.h"

#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "extras/debugmenu/debugmenu.h"
#include "peds/player/PlayerPed.h"

#include <array>

static void GiveWeapons() {
    CPlayerPed *player = FindPlayerPed();
    if(!player)
        return;
    for(const eWeaponType type :
        { WEAPONTYPE_BASEBALLBAT, WEAPONTYPE_GRENADE, WEAPONTYPE_COLT45, WEAPONTYPE_SHOTGUN, WEAPONTYPE_UZI,
          WEAPONTYPE_M4, WEAPONTYPE_ROCKETLAUNCHER, WEAPONTYPE_SNIPERRIFLE, WEAPONTYPE_CAMERA })
        player->GiveWeaponNow(type, 200);
}

static void AnswerOrHangUp() {
    CPlayerPed *player = FindPlayerPed();
    if(!player)
        return;
    if(player->m_nPedState == PED_ANSWER_MOBILE)
        player->ClearAnswerMobile();
    else
        player->SetAnswerMobile();
}

static void StartAdrenaline() {
    const uint32_t DURATION = 20000; // ms of the slow game clock
    CPlayerPed *player = FindPlayerPed();
    if(!player)
        return;
    player->m_bAdrenalineActive = true;
    player->m_nAdrenalineEndTime = Now() + DURATION;
}

static void ChangeClothes() {
    static const char *const skins[] = { "red_jacket", "sea_jacket", "moss_jacket", "" }; // the last: his own
    static int next;
    FindPlayerInfo().SetPlayerSkin(skins[next]);
    next = (next + 1) % static_cast<int>(std::size(skins));
}

static void AddStar() {
    if(CPlayerPed *player = FindPlayerPed())
        player->SetWantedLevel(player->m_pWanted->m_nWantedLevel + 1);
}

static void Die() {
    if(CPlayerPed *player = FindPlayerPed())
        player->SetDie();
}

static void IsArrested() {
    CPlayerPed *player = FindPlayerPed();
    if(player && player->CanSetPedState())
        player->SetPedState(PED_ARRESTED);
}

static void SwitchPolice() {
    if(CPlayerPed *player = FindPlayerPed())
        player->m_pWanted->m_bIgnoredByCops = !player->m_pWanted->m_bIgnoredByCops;
}

void CPlayerScenes::Init() {
    DebugMenuAddCmd("Player", "One more star", AddStar);
    DebugMenuAddCmd("Player", "The police looks away, or here again", SwitchPolice);
    DebugMenuAddCmd("Player", "Dies", Die);
    DebugMenuAddCmd("Player", "Is arrested", IsArrested);
    DebugMenuAddCmd("Player", "A weapon of each kind", GiveWeapons);
    DebugMenuAddCmd("Player", "Answer the phone, or hang up", AnswerOrHangUp);
    DebugMenuAddCmd("Player", "Adrenaline", StartAdrenaline);
    DebugMenuAddCmd("Player", "Other clothes", ChangeClothes);
    DebugMenuAddCmd("Player", "Never tired, or as ever",
                    [] { FindPlayerInfo().m_bInfiniteSprint = !FindPlayerInfo().m_bInfiniteSprint; });
}
