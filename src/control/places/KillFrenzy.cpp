#include "control/places/KillFrenzy.h"

#include "audio/RzAudio.h"
#include "control/places/GameLogic.h"
#include "control/replay/Replay.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/player/Stats.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "peds/player/PlayerPed.h"
#include "peds/population/Population.h"
#include "renderer/hud/HudLayout.h"
#include "text/Messages.h"
#include "vehicles/base/Vehicle.h"
#include "weapons/WeaponInfo.h"

#include <algorithm>
#include <cstdio>

eFrenzyStatus CKillFrenzy::Status;
uint16_t CKillFrenzy::RegisteredKills[NUM_REGISTERED_KILLS];

static const int32_t ANY_PED = -1, ANY_VEHICLE = -2;
static const uint32_t FRENZY_AMMO = 30000;

void CKillFrenzy::Init() { Status = FRENZY_NONE; }

// ---------------------------------------------------------------- the weapon

eWeaponType CKillFrenzy::GetHandedWeapon() { return WeaponType == WEAPONTYPE_DRIVE_BY ? WEAPONTYPE_UZI : WeaponType; }

static CBaseModelInfo *FindModel(eWeaponType weapon) {
    const int model = weapon == WEAPONTYPE_UNARMED ? -1 : CWeaponInfo::GetWeaponInfo(weapon)->m_nModelId;
    return model > 0 ? CModelInfo::GetModelInfo(model) : nullptr;
}

void CKillFrenzy::HandWeapon(CPlayerPed &player) {
    const eWeaponType weapon = GetHandedWeapon();
    const int slot = weapon < NUM_WEAPON_TYPES ? CPed::GetWeaponSlot(weapon) : -1;
    InterruptedWeaponType = InterruptedWeaponSelected = WEAPONTYPE_UNARMED;
    if(slot < 0)
        return;
    CWeaponInfo::GetWeaponInfo(weapon)->LoadModels(); // a script may have forgotten them
    if(player.m_bInVehicle)
        player.ReplaceWeaponWhenExitingVehicle();
    InterruptedWeaponSelected = player.GetWeapon().m_eWeaponType;
    player.RemoveWeaponAnims(InterruptedWeaponSelected, -1000.0f);
    InterruptedWeaponType = player.GetWeapon(slot).m_eWeaponType;
    AmmoInterruptedWeapon = player.GetWeapon(slot).m_nAmmoTotal;
    if(CBaseModelInfo *model = FindModel(InterruptedWeaponType))
        model->AddRef(); // it stays in memory for his return
    player.GiveWeapon(weapon, FRENZY_AMMO);
    player.SetCurrentWeapon(slot);
    player.MakeChangesForNewWeapon(slot);
    if(player.m_bInVehicle) {
        player.ClearWeaponTarget();
        player.RemoveWeaponWhenEnteringVehicle(); // as if he had got in with it
    }
}

CWeapon CKillFrenzy::FindOwnWeapon(const CWeapon &held) {
    if(Status != FRENZY_RUNNING || held.m_eWeaponType == WEAPONTYPE_UNARMED || held.m_eWeaponType != GetHandedWeapon())
        return held;
    CWeapon own;
    own.m_eWeaponType = InterruptedWeaponType;
    own.m_nAmmoTotal = InterruptedWeaponType == WEAPONTYPE_UNARMED ? 0 : AmmoInterruptedWeapon;
    return own;
}

void CKillFrenzy::DealWithWeaponChangeAtEndOfFrenzy() {
    CPlayerPed *player = FindPlayerPed();
    const eWeaponType weapon = GetHandedWeapon();
    const int slot = weapon < NUM_WEAPON_TYPES ? CPed::GetWeaponSlot(weapon) : -1;
    if(!player || slot < 0)
        return;
    player->RemoveWeaponModel(player->GetWeapon(slot).GetInfo()->m_nModelId);
    player->GetWeapon(slot).Shutdown();
    player->RemoveWeaponAnims(weapon, -1000.0f);
    if(InterruptedWeaponType != WEAPONTYPE_UNARMED)
        player->GiveWeapon(InterruptedWeaponType, std::max(AmmoInterruptedWeapon, 0));
    if(CBaseModelInfo *model = FindModel(InterruptedWeaponType))
        model->RemoveRef();
    player->SetCurrentWeapon(CPed::GetWeaponSlot(InterruptedWeaponSelected));
    if(player->m_bInVehicle) {
        player->RemoveWeaponModel(-1);
        const bool hasOne = player->GetWeapon(WEAPON_SLOT_DRIVE_BY).m_eWeaponType != WEAPONTYPE_UNARMED;
        player->SetCurrentWeapon(hasOne ? WEAPON_SLOT_DRIVE_BY : 0);
        player->MakeChangesForNewWeapon(player->m_currentWeapon);
        player->m_storedWeapon = hasOne ? InterruptedWeaponSelected : WEAPONTYPE_NONE;
        player->RemoveDrivebyAnims();
    }
}

// ---------------------------------------------------------------- its course

void CKillFrenzy::StartFrenzy(eWeaponType weapon, int32_t timeLimit, uint16_t kills, int32_t model, const wchar *text,
                              int32_t model2, int32_t model3, int32_t model4, bool standardSound, bool needHeadShot) {
    CPlayerPed *player = FindPlayerPed();
    if(!player)
        return;
    if(Status == FRENZY_RUNNING)
        DealWithWeaponChangeAtEndOfFrenzy(); // or that weapon would be taken for his own
    CGameLogic::ClearShortCut();
    CGameLogic::RemoveShortCutDropOffPointForMission();
    WeaponType = weapon;
    TimeLimit = timeLimit;
    TimeOfFrenzyStart = Now();
    PreviousTime = timeLimit / 1000;
    KillsNeeded = kills;
    ModelToKill = model;
    ModelToKill2 = model2;
    ModelToKill3 = model3;
    ModelToKill4 = model4;
    bStandardSoundAndMessages = standardSound;
    bNeedHeadShot = needHeadShot;
    bProperKillFrenzy = text == TheText.Get("PAGE_00");
    pStartMessage[0] = 0;
    if(text && !bProperKillFrenzy)
        CMessages::WideStringCopy(pStartMessage, text, std::size(pStartMessage));
    Status = FRENZY_RUNNING;
    HandWeapon(*player);
    if(standardSound)
        RzAudio.PlayFrontEndSound(SOUND_FRENZY_START, 0);
}

void CKillFrenzy::End(eFrenzyStatus status) {
    CPopulation::m_AllRandomPedsThisType = -1;
    const bool isFirstEnd = Status == FRENZY_RUNNING;
    Status = status;
    TimeOfFrenzyStart = Now();
    if(isFirstEnd)
        DealWithWeaponChangeAtEndOfFrenzy();
}

void CKillFrenzy::Update() {
    const int32_t FIRST_BEEP = 11; // s
    if(CReplay::IsPlayingBack() || Status != FRENZY_RUNNING)
        return;
    const int32_t left = static_cast<int32_t>(TimeOfFrenzyStart + TimeLimit - Now());
    const bool hasLimit = TimeLimit >= 0;
    if(!hasLimit || left > 0) {
        RzAudio.PlayFrontEndSound(SOUND_FRENZY_RUNNING, left);
        const int32_t seconds = left / 1000;
        if(hasLimit && seconds != PreviousTime && PreviousTime <= FIRST_BEEP)
            RzAudio.PlayFrontEndSound(SOUND_COUNTDOWN, seconds);
        PreviousTime = seconds;
    } else {
        End(FRENZY_FAILED);
        if(bStandardSoundAndMessages)
            RzAudio.PlayFrontEndSound(SOUND_FRENZY_FAILED, 0);
    }
    if(KillsNeeded > 0) // the last one in the last moment counts
        return;
    End(FRENZY_PASSED);
    if(bProperKillFrenzy)
        CStats::AnotherKillFrenzyPassed();
    if(CPlayerPed *player = FindPlayerPed())
        player->SetWantedLevel(0);
    if(bStandardSoundAndMessages)
        RzAudio.PlayFrontEndSound(SOUND_FRENZY_PASSED, 0);
}

void CKillFrenzy::ResetOnPlayerDeath() {
    if(Status == FRENZY_RUNNING)
        End(FRENZY_FAILED);
}

// ---------------------------------------------------------------- victims

bool CKillFrenzy::IsRightWeapon(eWeaponType weapon) {
    switch(weapon) {
    case WEAPONTYPE_EXPLOSION: return true;
    case WEAPONTYPE_DRIVE_BY:
        if(WeaponType == WEAPONTYPE_UZI)
            return true;
        break;
    case WEAPONTYPE_RAMMED_BY_CAR:
    case WEAPONTYPE_RUN_OVER_BY_CAR:
        return WeaponType == WEAPONTYPE_RAMMED_BY_CAR || WeaponType == WEAPONTYPE_RUN_OVER_BY_CAR;
    case WEAPONTYPE_FLAMETHROWER:
        if(WeaponType == WEAPONTYPE_MOLOTOV)
            return true;
        break;
    default: break;
    }
    return weapon == WeaponType;
}

bool CKillFrenzy::IsWanted(int32_t model, int32_t anyOfKind) {
    return ModelToKill == anyOfKind || ModelToKill == model || ModelToKill2 == model || ModelToKill3 == model ||
           ModelToKill4 == model;
}

static void CountModel(int32_t model) {
    if(model >= 0 && model < NUM_REGISTERED_KILLS)
        CKillFrenzy::RegisteredKills[model]++;
}

void CKillFrenzy::RegisterKillByPlayer(CPed *ped, eWeaponType weapon, bool headShot) {
    if(CReplay::IsPlayingBack())
        return;
    if(FrenzyOnGoing() && IsRightWeapon(weapon) && IsWanted(ped->m_modelIndex, ANY_PED) &&
       (headShot || !bNeedHeadShot)) {
        KillsNeeded--;
        RzAudio.PlayFrontEndSound(SOUND_FRENZY_PED, 0);
    }
    CountModel(ped->m_modelIndex);
    CStats::PeopleKilledByPlayer++;
    CStats::PedsKilledOfThisType[ped->bCountsAsCriminalKill ? PEDTYPE_CRIMINAL : ped->m_nPedType]++;
    CStats::HeadsPopped += headShot;
    CStats::KillsSinceLastCheckpoint++;
}

void CKillFrenzy::RegisterKillNotByPlayer(CPed *, eWeaponType) {
    if(!CReplay::IsPlayingBack())
        CStats::PeopleKilledByOthers++;
}

void CKillFrenzy::RegisterCarBlownUpByPlayer(CVehicle *vehicle) {
    if(CReplay::IsPlayingBack())
        return;
    if(FrenzyOnGoing() && IsWanted(vehicle->m_modelIndex, ANY_VEHICLE)) {
        KillsNeeded--;
        RzAudio.PlayFrontEndSound(SOUND_FRENZY_CAR, 0);
    }
    CountModel(vehicle->m_modelIndex);
    switch(vehicle->GetVehicleAppearance()) {
    case VEHICLE_APPEARANCE_NONE: break;
    case VEHICLE_APPEARANCE_CAR:
    case VEHICLE_APPEARANCE_BIKE: CStats::CarsExploded++; break;
    case VEHICLE_APPEARANCE_HELI:
    case VEHICLE_APPEARANCE_PLANE: CStats::HelisDestroyed++; break;
    case VEHICLE_APPEARANCE_BOAT: CStats::BoatsExploded++; break;
    }
}

uint16_t CKillFrenzy::QueryModelsKilledByPlayer(int model) {
    return model >= 0 && model < NUM_REGISTERED_KILLS ? RegisteredKills[model] : 0;
}

void CKillFrenzy::ResetModelsKilledByPlayer() { std::ranges::fill(RegisteredKills, 0); }

// ---------------------------------------------------------------- on the screen

// 0 to 255: comes and goes in half a second each.
static float CalcFade(uint32_t now, uint32_t start, uint32_t end) {
    const float FADE = 500.0f; // ms
    if(now < start || now > end)
        return 0.0f;
    return std::min(static_cast<float>(std::min(now - start, end - now)) / FADE, 1.0f) * 255.0f;
}

static void PrintCentred(const wchar *text, float scale, float width, float y, const CRGBA &color) {
    wchar copy[128]; // the printing changes it
    CMessages::WideStringCopy(copy, text, std::size(copy));
    SetFont(1, scale, scale, color);
    SetCentred(ScreenX(width));
    CFont::PrintString(static_cast<float>(RsGlobal.width) / 2.0f, y, copy);
}

static void PrintNumber(const char *text, float y, const CRGBA &color) {
    SetFont(2, 0.75f, 1.5f, CRGBA(0, 0, 0));
    CFont::SetDropShadowPosition(0);
    SetRightJustified();
    Print(text, Right(35.0f), ScreenY(y + 1.0f));
    CFont::SetColor(color);
    Print(text, Right(34.0f), ScreenY(y));
}

void CKillFrenzy::DrawRunning(uint32_t age) {
    const float alpha = bStandardSoundAndMessages ? CalcFade(age, 3000, 11000) : CalcFade(age, 0, 8000);
    if(pStartMessage[0] && alpha > 0.0f)
        PrintCentred(pStartMessage, 1.3f, 610.0f, static_cast<float>(RsGlobal.height) / 2.0f,
                     WithAlpha(CRGBA(255, 255, 128), alpha));
    char text[16];
    const int32_t left = std::max(TimeLimit - static_cast<int32_t>(age), 0);
    if(TimeLimit >= 0 && (left > 4000 || CTimer::m_LogicalFrameCounter & 1)) {
        snprintf(text, sizeof(text), "%d:%02d", left / 60000, left / 1000 % 60);
        PrintNumber(text, 108.0f, CRGBA(0, 207, 133));
    }
    snprintf(text, sizeof(text), "%d", std::max(KillsNeeded, 0));
    PrintNumber(text, 143.0f, CRGBA(156, 91, 40));
}

static const uint32_t PRAISE_TIME = 5000; // ms

bool CKillFrenzy::IsPraised() {
    return Status == FRENZY_PASSED && bStandardSoundAndMessages && Now() - TimeOfFrenzyStart < PRAISE_TIME;
}

void CKillFrenzy::DrawMessages() {
    if(CReplay::IsPlayingBack())
        return;
    const uint32_t age = Now() - TimeOfFrenzyStart;
    if(Status == FRENZY_RUNNING)
        DrawRunning(age);
    else if(IsPraised()) {
        const float y = static_cast<float>(RsGlobal.height) / 2.0f + ScreenY(25.0f - static_cast<float>(age) * 0.01f);
        PrintCentred(TheText.Get("KF_3"), 1.5f, 620.0f, y,
                     WithAlpha(CRGBA(128, 255, 128), CalcFade(age, 0, PRAISE_TIME)));
    }
}
