// Who comes near takes them: what each kind asks of him, and what it gives.
#include "audio/RzAudio.h"
#include "collision/ColModel.h"
#include "control/places/KillFrenzy.h"
#include "control/places/Pickups.h"
#include "control/replay/Replay.h"
#include "control/script/Script.h"
#include "core/camera/Camera.h"
#include "core/game/GameInfo.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "modelinfo/ModelIndices.h"
#include "objects/Object.h"
#include "peds/body/PedSpeech.h"
#include "peds/player/PlayerPed.h"
#include "renderer/hud/Hud.h"
#include "renderer/water/WaterLevel.h"
#include "text/Messages.h"
#include "text/Text.h"
#include "vehicles/base/Vehicle.h"
#include "weapons/shots/Explosion.h"

#include <algorithm>

static void PlaySound(uint16_t sound) { RzAudio.PlayFrontEndSound(sound, 0); }

static void ShowHelp(const char *key, int32_t number = -1) {
    wchar text[CMessages::STRING_SIZE];
    CMessages::InsertNumberInString(TheText.Get(key), number, -1, -1, -1, -1, -1, text);
    CHud::SetHelpMessage(text, false, false);
}

// ---------------------------------------------------------------- mines and packages

static bool IsVehicleAt(const CVector &place, float radius) {
    for(const CVehicle *vehicle : *CPools::ms_pVehiclePool) {
        if(vehicle->IsSphereTouchingVehicle(place.x, place.y, place.z, radius))
            return true;
    }
    return false;
}

void CPickup::MoveTo(const CVector &position) {
    m_position = position;
    if(CObject *object = GetObject())
        object->Teleport(position);
    if(CObject *object = GetExtraObject())
        object->Teleport(position);
}

void CPickup::Explode() {
    const CVector place = m_position;
    Free();
    CExplosion::AddExplosion(nullptr, nullptr, EXPLOSION_MINE, place, 0, true);
}

void CPickup::ProcessGunShot(const CVector &start, const CVector &end) {
    const float RADIUS = 4.0f; // m
    const CVector way = end - start, toMine = m_position - start;
    const float t = std::clamp(DotProduct(toMine, way) / std::max(way.MagnitudeSqr(), 0.0001f), 0.0f, 1.0f);
    if(GetObject() && (toMine - way * t).MagnitudeSqr() < RADIUS * RADIUS)
        Explode();
}

// Armed as soon as whoever laid it is away.
bool CPickup::UpdateMine() {
    const uint32_t LIFE = 10000; // ms
    const bool isNautical = m_type >= PICKUP_NAUTICAL_MINE_INACTIVE;
    float level;
    if(isNautical && CWaterLevel::GetWaterLevel(m_position.x, m_position.y, m_position.z, &level, true))
        MoveTo({ m_position.x, m_position.y, level + 0.6f });
    if(m_type == PICKUP_MINE_INACTIVE || m_type == PICKUP_NAUTICAL_MINE_INACTIVE) {
        if(Now() > m_timer && !IsVehicleAt(m_position, isNautical ? 1.5f : 2.0f)) {
            m_type++;
            m_timer = Now() + LIFE;
        }
    } else if(Now() > m_timer || IsVehicleAt(m_position, 1.5f))
        Explode();
    return false;
}

// Falls until it swims, or lies on the ground.
bool CPickup::UpdatePackage(CVehicle *vehicle) {
    float level = 0.0f;
    const bool hasWater = CWaterLevel::GetWaterLevel(m_position.x, m_position.y, m_position.z, &level, true);
    if(m_type == PICKUP_PACKAGE_FALLING) {
        CObject *object = GetObject();
        if(!object)
            return false;
        object->m_vecMoveSpeed.z -= 0.01f * CTimer::ms_fTimeStep;
        CVector next = m_position + object->m_vecMoveSpeed * CTimer::ms_fTimeStep;
        bool hasGround = false;
        const float ground = CWorld::FindGroundZFor3DCoord(m_position.x, m_position.y, m_position.z, &hasGround) + 0.5f;
        const bool landed = hasGround && next.z <= ground;
        if(landed)
            next.z = ground;
        if(landed || (hasWater && level >= next.z)) {
            m_type = PICKUP_PACKAGE_FLOATING;
            object->m_vecMoveSpeed = ZERO_VECTOR;
        }
        MoveTo(next);
        return false;
    }
    if(hasWater && level > m_position.z - 2.0f) // else it lies on land above the sea
        MoveTo({ m_position.x, m_position.y, level });
    if(!vehicle || !vehicle->IsSphereTouchingVehicle(m_position.x, m_position.y, m_position.z, 2.0f))
        return false;
    PlaySound(SOUND_PICKUP_FLOATING);
    Free();
    return true;
}

// ---------------------------------------------------------------- may he?

void CPickup::UpdateRevenue(float distance) {
    const float DAY = 1440000.0f, AWAY = 10.0f; // ms, m
    if(distance > AWAY)
        m_revenue = std::min(m_revenue + static_cast<float>(Now() - m_timer) * m_revenueRate / DAY,
                             static_cast<float>(m_quantity));
    m_timer = Now();
    if(CObject *object = GetObject())
        object->pickupValue = m_revenue < 10.0f ? 0 : static_cast<uint16_t>(std::min(m_revenue, 65535.0f));
}

bool CPickup::IsTouched(const CPlayerPed &player, const CVehicle *vehicle) const {
    if(IsModel(m_model, MI_PICKUP_BRIBE, MI_PICKUP_CAMERA))
        return vehicle && vehicle->IsSphereTouchingVehicle(m_position.x, m_position.y, m_position.z, 2.0f);
    const CVector way = player.GetPosition() - m_position;
    return !vehicle && std::fabs(way.z) < 2.0f && way.MagnitudeSqr2D() < 1.8f;
}

bool CPickup::IsRefused(const CPlayerPed &player) const {
    const CPlayerInfo &info = FindPlayerInfo();
    if(IsModel(m_model, MI_PICKUP_BODYARMOUR))
        return player.m_fArmour > static_cast<float>(info.m_nMaxArmour) - 0.2f;
    if(IsModel(m_model, MI_PICKUP_HEALTH))
        return player.m_fHealth > static_cast<float>(info.m_nMaxHealth) - 0.2f;
    if(IsModel(m_model, MI_PICKUP_BRIBE))
        return player.m_pWanted->m_nWantedLevel == 0;
    if(IsModel(m_model, MI_PICKUP_KILLFRENZY))
        return CTheScripts::IsPlayerOnAMission() || CKillFrenzy::FrenzyOnGoing() || !CGameInfo::nastyGame;
    return m_type == PICKUP_REVENUE && m_revenue < 10.0f;
}

void CPickup::ExtractAmmoFromPickup(CPlayerPed &player) {
    const eWeaponType weapon = static_cast<eWeaponType>(CPickups::WeaponForModel(m_model));
    const int slot = CPed::GetWeaponSlot(weapon);
    const uint32_t rounds = GetRounds(CPickups::GetStreetAmmo(weapon));
    if(m_type == PICKUP_IN_SHOP || !SharesAmmo(slot) || rounds == 0)
        return;
    const eWeaponType held = player.GetWeapon(slot).m_eWeaponType;
    player.GrantAmmo(held == WEAPONTYPE_UNARMED ? weapon : held, rounds);
    PlaySound(SOUND_RELOAD);
    m_quantity = 0;
    m_isEmpty = true;
    for(CObject *object : { GetObject(), GetExtraObject() })
        if(object)
            object->bPickupIsEmpty = true;
}

// Another one in its place is only given up on purpose.
bool CPickup::MayTakeWeapon(CPlayerPed &player, eWeaponType weapon) {
    static const char *const help[] = { "PU_CF1", "PU_CF1", "PU_CF3", "PU_CF4" };
    const uint32_t PAUSE = 1500; // ms
    if(CKillFrenzy::FrenzyOnGoing())
        return false;
    const int slot = CPed::GetWeaponSlot(weapon);
    const bool isPaused = CPickups::LastWeaponTime != 0 && Now() - CPickups::LastWeaponTime < PAUSE;
    if(slot < 0 || player.DoesPlayerWantNewWeapon(weapon, true))
        return !isPaused;
    CPickups::PlayerOnWeaponPickup = 6;
    if(SharesAmmo(slot) && m_type >= PICKUP_ON_STREET && m_type <= PICKUP_ONCE_TIMEOUT && !m_isEmpty) {
        ExtractAmmoFromPickup(player);
        player.GetWeapon(slot).Reload();
    }
    if(!m_isHelpShown) {
        ShowHelp(help[CPad::GetPad(0)->Mode & 3]);
        m_isHelpShown = true;
    }
    return CPickups::CollectPickupBuffer > 0 && !isPaused;
}

// ---------------------------------------------------------------- what he gets

bool CPickups::GivePlayerGoodiesWithPickUpMI(int model, CPlayerPed &player) {
    const CPlayerInfo &info = FindPlayerInfo();
    if(IsModel(model, MI_PICKUP_ADRENALINE)) {
        player.m_bAdrenalineActive = true;
        player.m_nAdrenalineEndTime = Now() + 20000;
        player.m_fSprintEnergy = player.m_fMaxSprintEnergy;
        PlaySound(SOUND_PICKUP_ADRENALINE);
    } else if(IsModel(model, MI_PICKUP_BODYARMOUR)) {
        player.m_fArmour = info.m_nMaxArmour;
        PlaySound(SOUND_PICKUP_ARMOUR);
    } else if(IsModel(model, MI_PICKUP_HEALTH)) {
        player.m_fHealth = info.m_nMaxHealth;
        PlaySound(SOUND_PICKUP_HEALTH);
    } else if(IsModel(model, MI_PICKUP_BRIBE)) {
        player.SetWantedLevel(std::max(static_cast<int32_t>(player.m_pWanted->m_nWantedLevel) - 1, 0));
        PlaySound(SOUND_PICKUP_BONUS);
    } else if(IsModel(model, MI_PICKUP_INFO, MI_PICKUP_BONUS, MI_PICKUP_KILLFRENZY))
        PlaySound(SOUND_PICKUP_BONUS);
    else
        return false;
    return true;
}

static void GiveWeapon(CPlayerPed &player, eWeaponType weapon, uint32_t rounds) {
    const bool heldNothing = player.GetWeapon().m_eWeaponType == WEAPONTYPE_UNARMED;
    const int slot = player.GiveWeapon(weapon, rounds);
    if(heldNothing && slot >= 0 && !player.m_bInVehicle) {
        player.SetCurrentWeapon(slot);
        player.MakeChangesForNewWeapon(slot);
    }
    CPickups::LastWeaponTime = Now();
}

static bool IsWeapon(int weapon) { return weapon > WEAPONTYPE_UNARMED && IsWeaponType(weapon); }

bool CPickup::Buy(CPlayerPed &player) {
    const CObject *object = GetObject();
    const int32_t price = object ? object->pickupValue : 0;
    const int weapon = CPickups::WeaponForModel(m_model);
    if(FindPlayerInfo().m_nMoney < price) {
        CMessages::AddMessageJumpQ(TheText.Get("PU_MONY"), 6000, 0);
        return false;
    }
    if(IsWeapon(weapon)) {
        if(!player.DoesPlayerWantNewWeapon(static_cast<eWeaponType>(weapon), false))
            return false; // and he keeps his money
        GiveWeapon(player, static_cast<eWeaponType>(weapon), CPickups::GetOnceAmmo(weapon));
    } else
        CPickups::GivePlayerGoodiesWithPickUpMI(m_model, player);
    FindPlayerInfo().m_nMoney -= price;
    PlaySound(SOUND_PICKUP_BOUGHT);
    DeleteObjects();
    m_isRemoved = true;
    m_timer = Now();
    return true;
}

bool CPickup::TakeFromStreet(CPlayerPed &player, CVehicle *vehicle) {
    const int weapon = CPickups::WeaponForModel(m_model);
    if(IsWeapon(weapon)) {
        GiveWeapon(player, static_cast<eWeaponType>(weapon), GetRounds(CPickups::GetStreetAmmo(weapon)));
        PlaySound(SOUND_PICKUP_WEAPON);
    } else if(IsModel(m_model, MI_PICKUP_CAMERA) && vehicle) {
        CPickups::StartCamera(m_position, vehicle);
        PlaySound(SOUND_PICKUP_BONUS);
    } else
        CPickups::GivePlayerGoodiesWithPickUpMI(m_model, player);
    const uint32_t away = m_type == PICKUP_ON_STREET ? 30000 : IsModel(m_model, MI_PICKUP_BRIBE) ? 300000 : 720000;
    DeleteObjects();
    m_isRemoved = true;
    m_timer = Now() + away;
    return true;
}

bool CPickup::TakeOnce(CPlayerPed &player) {
    const int weapon = CPickups::WeaponForModel(m_model);
    if(IsWeapon(weapon)) {
        if(!player.DoesPlayerWantNewWeapon(static_cast<eWeaponType>(weapon), false)) {
            ExtractAmmoFromPickup(player);
            return false;
        }
        GiveWeapon(player, static_cast<eWeaponType>(weapon), GetRounds(CPickups::GetOnceAmmo(weapon)));
        PlaySound(SOUND_PICKUP_WEAPON);
    } else if(!CPickups::GivePlayerGoodiesWithPickUpMI(m_model, player) && !IsModel(m_model, MI_PICKUP_SAVEGAME))
        PlaySound(SOUND_PICKUP_WEAPON);
    Free();
    return true;
}

bool CPickup::BuyProperty() {
    CPlayerInfo &info = FindPlayerInfo();
    const int32_t price = static_cast<int32_t>(std::min<uint32_t>(m_quantity, 0x7FFFFFFF));
    if(CPickups::CollectPickupBuffer == 0) {
        CTextKey key = m_textKey;
        CPickups::ModifyStringLabelForControlSetting(key.text);
        if(!CHud::IsHelpMessageBeingDisplayed())
            ShowHelp(key, price);
        return false;
    }
    if(CTheScripts::IsPlayerOnAMission() || info.m_nMoney < price) {
        ShowHelp(CTheScripts::IsPlayerOnAMission() ? "PROP_2" : "PROP_1");
        return false;
    }
    info.m_nMoney -= price;
    CHud::SetHelpMessage(nullptr, false, false);
    Free();
    return true;
}

static void CountCollectable() {
    CPlayerInfo &info = FindPlayerInfo();
    info.m_nMoney += 100;
    info.m_nCollectedPackages++;
    if(info.m_nCollectedPackages == info.m_nTotalPackages) {
        kx7_debug("All collectables have been picked up\n");
        CMessages::AddMessageJumpQ(TheText.Get("CO_ALL"), 5000, 0);
        info.m_nMoney += 100000;
    } else
        CMessages::AddMessageJumpQWithNumber(TheText.Get("CO_ONE"), 5000, 0, info.m_nCollectedPackages,
                                             info.m_nTotalPackages, -1, -1, -1, -1);
    PlaySound(SOUND_PICKUP_PACKAGE);
}

bool CPickup::Take(CPlayerPed &player, CVehicle *vehicle) {
    switch(m_type) {
    case PICKUP_IN_SHOP: return Buy(player);
    case PICKUP_ON_STREET:
    case PICKUP_ON_STREET_SLOW: return TakeFromStreet(player, vehicle);
    case PICKUP_ONCE:
    case PICKUP_ONCE_TIMEOUT:
    case PICKUP_ONCE_TIMEOUT_SLOW: return TakeOnce(player);
    case PICKUP_COLLECTABLE:
        CountCollectable();
        Free();
        return true;
    case PICKUP_MONEY:
        FindPlayerInfo().m_nMoney += static_cast<int32_t>(m_quantity);
        PlaySound(SOUND_PICKUP_MONEY);
        player.Say(SPEECH_TAKES_MONEY);
        Free();
        return true;
    case PICKUP_REVENUE:
        FindPlayerInfo().m_nMoney += static_cast<int32_t>(m_revenue);
        m_revenue = 0.0f;
        PlaySound(SOUND_PICKUP_MONEY);
        return true;
    case PICKUP_PROPERTY_LOCKED:
        if(!m_isHelpShown)
            ShowHelp(m_textKey);
        m_isHelpShown = true;
        return false;
    case PICKUP_PROPERTY_FOR_SALE: return BuyProperty();
    default: return false;
    }
}

// ---------------------------------------------------------------- each frame

bool CPickup::Update(CPlayerPed &player, CVehicle *vehicle) {
    const CVector way = FindPlayerCoors() - m_position;
    if(m_type == PICKUP_REVENUE)
        UpdateRevenue(way.Magnitude());
    if(m_isRemoved) {
        const float away = m_type == PICKUP_IN_SHOP ? 2.4f : 100.0f; // m2
        if(Now() <= m_timer || way.MagnitudeSqr2D() <= away)
            return false;
        m_isRemoved = m_isEmpty = false;
    }
    GiveUsAPickUpObject(); // back again, or there was no room before
    if(IsMine())
        return UpdateMine();
    if(m_type == PICKUP_PACKAGE_FALLING || m_type == PICKUP_PACKAGE_FLOATING)
        return UpdatePackage(vehicle);

    const int weapon = CPickups::WeaponForModel(m_model);
    if(m_type != PICKUP_OUT_OF_STOCK && !player.IsDyingOrDead() && IsTouched(player, vehicle) && !IsRefused(player) &&
       (!IsWeapon(weapon) || MayTakeWeapon(player, static_cast<eWeaponType>(weapon)))) {
        const bool shakes = m_type != PICKUP_PROPERTY_LOCKED && m_type != PICKUP_PROPERTY_FOR_SALE;
        if(Take(player, vehicle)) {
            if(shakes)
                CPad::GetPad(0)->StartShake(120, 100);
            return true;
        }
    }
    if(GetLife() > 0 && Now() > m_timer)
        Free();
    return false;
}

void CPickups::Update() {
    CPlayerPed *player = FindPlayerPed();
    if(CReplay::IsPlayingBack() || !player)
        return;
    UpdateCamera();
    const int frames = static_cast<int>(CTimer::GetEffectFrames());
    CollectPickupBuffer = CPad::GetPad(0)->CollectPickupJustDown() ? 6 : std::max(CollectPickupBuffer - frames, 0);
    PlayerOnWeaponPickup = std::max(PlayerOnWeaponPickup - frames, 0);
    // All of them in each frame: a fast car would pass between two looks.
    for(int i = 0; i < NUM_PICKUPS; i++)
        if(aPickUps[i].m_type != PICKUP_NONE && aPickUps[i].Update(*player, FindPlayerVehicle()))
            AddToCollectedPickupsArray(i);
}

// ---------------------------------------------------------------- a camera that watches his car

static bool bPickUpcamActivated, hasControl;
static CVehicle *pPlayerVehicle; // registered
static CVector StaticCamCoors;
static uint32_t StaticCamStartTime;

void CPickups::StartCamera(const CVector &position, CVehicle *vehicle) {
    bPickUpcamActivated = true;
    hasControl = false;
    SetReference(pPlayerVehicle, vehicle);
    StaticCamCoors = position;
    StaticCamStartTime = Now();
}

void CPickups::UpdateCamera() {
    if(!bPickUpcamActivated)
        return;
    CVehicle *vehicle = FindPlayerVehicle();
    const float distance = (FindPlayerCoors() - StaticCamCoors).Magnitude2D();
    const uint32_t age = Now() - StaticCamStartTime;
    if(!vehicle || vehicle != pPlayerVehicle || distance > 40.0f || age > 60000) {
        if(hasControl)
            TheCamera.RestoreWithJumpCut();
        bPickUpcamActivated = false;
        SetReference(pPlayerVehicle, nullptr);
        return;
    }
    CVector source = StaticCamCoors;
    const CColModel *model = vehicle->GetColModel();
    if(distance < 10.0f && model) // over the roof while he is below
        source.z += (model->boundingBox.max.z - model->boundingBox.min.z + 2.0f) * (1.0f - distance / 10.0f);
    if(age <= 750)
        return;
    TheCamera.SetCamPositionForFixedMode(source, ZERO_VECTOR);
    if(!hasControl)
        TheCamera.TakeControl(vehicle, MODE_FIXED, JUMP_CUT, CAMCONTROL_SCRIPT);
    hasControl = true;
}
