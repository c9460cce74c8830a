// What the player has and how he is: money, weapon, health, armour, stars; and the radar's place on the screen.
#include "control/places/KillFrenzy.h"
#include "control/script/Script.h"
#include "core/menu/MenuState.h"
#include "core/player/PlayerInfo.h"
#include "core/player/Stats.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "peds/player/PlayerPed.h"
#include "renderer/hud/Hud.h"
#include "renderer/hud/HudLayout.h"
#include "renderer/hud/HudSprites.h"
#include "renderer/hud/Radar.h"
#include "renderer/scene/EffectStates.h"
#include "rw/TxdStore.h"
#include "text/Messages.h"
#include "weapons/WeaponInfo.h"
#include "weapons/WeaponTraits.h"

#include <cstdio>

static const CRGBA MONEY_COLOR(0, 207, 133), AMMO_COLOR(255, 150, 225), HEALTH_COLOR(255, 150, 225),
    ARMOUR_COLOR(185, 185, 185), WANTED_COLOR(97, 193, 247), WANTED_COLOR_FLASH(62, 141, 181),
    NOTWANTED_COLOR(27, 89, 130), CHASE_COLOR(178, 0, 162, 180), CHASE_COLOR_2(204, 0, 185, 180),
    RADARDISC_COLOR(255, 255, 255);

static bool IsFlashOn() { return CTimer::m_LogicalFrameCounter & 8; }
static bool IsBlinkOn() { return CTimer::m_LogicalFrameCounter & 4; }
static bool IsFlashedAway(eHudItem item) { return CHud::m_ItemToFlash == item && !IsFlashOn(); }

// What has changed blinks for a while.
static bool IsShownAfterChange(uint32_t changeTime) {
    const uint32_t BLINK_TIME = 2000; // ms
    return changeTime == 0 || Now() - changeTime > BLINK_TIME || IsBlinkOn();
}

// Digits of one width, ending at the right.
static void SetNumberFont(const CRGBA &color) {
    SetFont(2, 0.7f, 1.25f, color);
    CFont::SetPropOff();
    SetRightJustified();
}

static void DrawMoney(const CPlayerInfo &info) {
    char text[16];
    snprintf(text, sizeof(text), "$%08d", info.m_nShownMoney);
    SetNumberFont(MONEY_COLOR);
    Print(text, Right(110.0f), ScreenY(43.0f));
}

// ---------------------------------------------------------------- the weapon

static void DrawWeaponIcon(eWeaponType type, const CWeaponInfo &weapon) {
    const CRect place(Right(99.0f), ScreenY(27.0f), Right(35.0f), ScreenY(91.0f));
    const CRGBA white(255, 255, 255);
    const auto draw = [&](CSprite2d &sprite) {
        const CEffectStates states(CEffectStates::BLEND_OVER, false);
        if(sprite.m_pTexture)
            sprite.Draw(place, white, 0.015f, 0.015f, 1.0f, 0.0f, 0.015f, 1.0f, 1.0f, 1.0f);
    };
    if(weapon.m_nModelId < 1) {
        draw(CHudSprites::Get(type));
        return;
    }
    const CBaseModelInfo *model = CModelInfo::GetModelInfo(weapon.m_nModelId);
    const TxdDef *txd = model && model->m_txdSlot != -1 ? CTxdStore::GetSlot(model->m_txdSlot) : nullptr;
    if(!txd || !txd->texDict)
        return;
    CSprite2d icon; // the dictionary keeps the texture
    icon.m_pTexture = RwTexDictionaryFindNamedTexture(txd->texDict, model->GetName());
    draw(icon);
    icon.m_pTexture = nullptr;
}

static void DrawAmmo(const CPed &player, const CWeapon &weapon, const CWeaponInfo &info) {
    const int MOST_SHOWN = 9998;
    // Gas is counted in tenths of what a moment burns.
    const int unit = GetWeaponTraits(weapon).shot == SHOT_FLAME ? 10 : 1;
    const int reserve = (weapon.m_nAmmoTotal - weapon.m_nAmmoInClip) / unit;
    const bool needsNone = player.m_currentWeapon <= WEAPON_SLOT_MELEE || weapon.m_eWeaponType == WEAPONTYPE_DETONATOR;
    if(needsNone || reserve > MOST_SHOWN || CKillFrenzy::FrenzyOnGoing())
        return;
    char text[32];
    if(info.m_nAmountofAmmunition > 1 && info.m_nAmountofAmmunition < 1000)
        snprintf(text, sizeof(text), "%d-%d", reserve, weapon.m_nAmmoInClip / unit);
    else
        snprintf(text, sizeof(text), "%d", weapon.m_nAmmoTotal);
    SetFont(1, 0.5f, 0.8f, AMMO_COLOR);
    SetCentred(static_cast<float>(RsGlobal.width));
    Print(text, Right(66.0f), ScreenY(90.0f));
}

// ---------------------------------------------------------------- body and law

static void DrawLevel(float level, const char *symbol, float numberX, float symbolX, uint32_t lossTime,
                      const CRGBA &color) {
    char text[16];
    snprintf(text, sizeof(text), "%03d", static_cast<int>(level + 0.5f));
    SetNumberFont(color);
    Print(text, Right(numberX), ScreenY(65.0f));
    if(IsShownAfterChange(lossTime))
        Print(symbol, Right(symbolX), ScreenY(65.0f));
}

static void DrawHealthAndArmour(const CPed &player, const CPlayerInfo &info) {
    const float NEARLY_DEAD = 10.0f;
    if(!IsFlashedAway(HUD_ITEM_HEALTH) && (player.m_fHealth >= NEARLY_DEAD || IsFlashOn()))
        DrawLevel(player.m_fHealth, "{", 110.0f, 164.0f, info.m_nLastHealthLossTime, HEALTH_COLOR);
    if(!IsFlashedAway(HUD_ITEM_ARMOUR) && player.m_fArmour > 1.0f)
        DrawLevel(player.m_fArmour, "<", 182.0f, 234.0f, info.m_nLastArmourLossTime, ARMOUR_COLOR);
}

static void DrawStars(const CWanted &wanted) {
    const int NUM_STARS = 6;
    SetFont(1, 0.7f, 1.25f, NOTWANTED_COLOR);
    SetRightJustified();
    const bool isShown = IsShownAfterChange(wanted.m_nLastLevelChangeTime);
    for(int i = 0; i < NUM_STARS; i++) {
        const bool isWanted = i < wanted.m_nWantedLevel;
        if(isWanted && isShown)
            CFont::SetColor(WANTED_COLOR);
        else if(i < wanted.m_nMinWantedLevel && IsBlinkOn())
            CFont::SetColor(WANTED_COLOR_FLASH); // a new crime would bring it back
        else if(isWanted)
            continue;
        else
            CFont::SetColor(NOTWANTED_COLOR);
        Print(">", Right(110.0f + 23.0f * static_cast<float>(i)), ScreenY(87.0f));
    }
}

static void DrawChase(const CPlayerInfo &info) {
    const uint32_t NAME_FRAMES = 100; // of 1/30 s
    static const wchar *lastName;
    static uint32_t framesShown;
    const bool isWorthIt = info.m_fChaseValue > 40.0f && info.m_fChaseValue >= 0.7f * CStats::HighestChaseValue;
    if(!CStats::ShowChaseStatOnScreen || !isWorthIt || CTheScripts::IsPlayerOnAMission()) {
        framesShown = 0;
        return;
    }
    const int value = static_cast<int>(info.m_fChaseValue), highest = static_cast<int>(CStats::HighestChaseValue);
    char text[128];
    const char *title = UnicodeToAscii(TheText.Get("CHSE"));
    if(info.m_fChaseValue == CStats::HighestChaseValue)
        snprintf(text, sizeof(text), "%.80s %d", title, value);
    else
        snprintf(text, sizeof(text), "%.80s %d-%d-", title, value, highest);
    SetNumberFont(Now() & 512 ? CHASE_COLOR : CHASE_COLOR_2);
    Print(text, Right(110.0f), ScreenY(113.0f));

    const wchar *name = CStats::FindChaseString(info.m_fChaseValue);
    if(name != lastName)
        framesShown = 0;
    lastName = name;
    if(framesShown >= NAME_FRAMES)
        return;
    framesShown += CTimer::m_LogicalFramesPassed;
    wchar upper[128];
    CMessages::WideStringCopy(upper, name, 128);
    UnicodeMakeUpperCase(upper, upper);
    CFont::PrintString(Right(110.0f), ScreenY(138.0f), upper);
}

void CHud::DrawPlayerState() {
    const CPlayerPed *player = FindPlayerPed();
    if(!player)
        return;
    const CPlayerInfo &info = FindPlayerInfo();
    DrawChase(info); // who asked for it sees it without the rest too
    if(!MenuState.m_PrefsShowHud)
        return;
    const CWeapon &weapon = player->m_weapons[player->m_currentWeapon];
    const CWeaponInfo &weaponInfo = *CWeaponInfo::GetWeaponInfo(weapon.m_eWeaponType);
    DrawMoney(info);
    DrawWeaponIcon(weapon.m_eWeaponType, weaponInfo);
    DrawAmmo(*player, weapon, weaponInfo);
    DrawHealthAndArmour(*player, info);
    DrawStars(*player->m_pWanted);
}

// ---------------------------------------------------------------- the radar

CRect CHud::GetRadarPlace() {
    const float width = CDraw::ms_bFixRadar ? 82.0f : 94.0f, height = CDraw::ms_bFixRadar ? 82.0f : 76.0f;
    const float left = ScreenX(40.0f), top = Bottom(CDraw::ms_bFixRadar ? 122.0f : 116.0f);
    return CRect(left, top, left + ScreenX(width), top + ScreenY(height));
}

void CHud::DrawRadar() {
    const int32_t mode = MenuState.m_PrefsRadarMode;
    if(!FindPlayerPed() || mode == RADAR_MODE_OFF || m_HideRadar || IsFlashedAway(HUD_ITEM_RADAR))
        return;
    CRadar::DrawMap();
    CSprite2d &disc = CHudSprites::Get(HUD_SPRITE_RADAR_DISC);
    if(mode == RADAR_MODE_WHOLE && disc.m_pTexture) {
        const CEffectStates states(CEffectStates::BLEND_OVER, false);
        const float RIM = 6.0f, SHADOW = 2.0f;
        const CRect place = GetRadarPlace();
        CRect ring(place.left - ScreenX(RIM), place.top - ScreenY(RIM), place.right + ScreenX(RIM),
                   place.bottom + ScreenY(RIM));
        const CRect shadow(ring.left, ring.top + ScreenY(SHADOW), ring.right, ring.bottom + ScreenY(SHADOW));
        disc.Draw(shadow, CRGBA(0, 0, 0));
        disc.Draw(ring, RADARDISC_COLOR);
    }
    CRadar::DrawBlips();
}
