#include "control/places/Pickups.h"

#include "audio/RzAudio.h"
#include "core/files/SaveBuffer.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "core/math/Random.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/WeaponModelInfo.h"
#include "objects/Object.h"
#include "peds/player/PlayerPed.h"
#include "weapons/WeaponInfo.h"
#include "weapons/WeaponTraits.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

// ---------------------------------------------------------------- what is in them

uint32_t CPickups::GetOnceAmmo(int weapon) { return GetWeaponTraits(weapon).pickup.once; }
uint32_t CPickups::GetStreetAmmo(int weapon) { return GetWeaponTraits(weapon).pickup.street; }
uint16_t CPickups::GetPrice(int weapon) {
    const uint16_t HEALTH = 20, ARMOUR = 10;
    return weapon == WEAPONTYPE_HEALTH   ? HEALTH
           : weapon == WEAPONTYPE_ARMOUR ? ARMOUR
                                         : GetWeaponTraits(weapon).pickup.price;
}

int CPickups::WeaponForModel(int model) {
    if(IsModel(model, MI_PICKUP_BODYARMOUR, MI_PICKUP_ADRENALINE))
        return WEAPONTYPE_ARMOUR;
    if(IsModel(model, MI_PICKUP_HEALTH))
        return WEAPONTYPE_HEALTH;
    const CBaseModelInfo *info = CModelInfo::GetModelInfo(model);
    return info && info->m_type == MITYPE_WEAPON ? static_cast<const CWeaponModelInfo *>(info)->GetWeaponInfo() : 0;
}

int CPickups::ModelForWeapon(eWeaponType weapon) {
    return IsWeaponType(weapon) ? CWeaponInfo::GetWeaponInfo(weapon)->m_nModelId : -1;
}

// ---------------------------------------------------------------- their objects

// The flag guards against a stranger in the place of an object that went with its world.
static CObject *FindObject(int32_t handle) {
    CObject *object = handle >= 0 && CPools::ms_pObjectPool ? CPools::ms_pObjectPool->GetAt(handle) : nullptr;
    return object && object->bIsPickup ? object : nullptr;
}
CObject *CPickup::GetObject() const { return FindObject(m_object); }
CObject *CPickup::GetExtraObject() const { return FindObject(m_extraObject); }

static void Delete(int32_t &handle) {
    if(CObject *object = FindObject(handle))
        CWorld::RemoveAndDelete(object);
    handle = -1;
}

static int32_t MakeObject(const CPickup &pickup, int model) {
    CObject *object = CModelInfo::GetModelInfo(model) ? new CObject(model, false) : nullptr;
    if(!object)
        return -1;
    object->creatorKind = OBJECT_CREATED_BY_MISSION;
    object->SetPosition(pickup.m_position);
    object->bUsesGravity = object->bRespondsToCollision = false; // one walks through it
    object->bUnmovable = object->bIsAtRest = true;
    object->bExplosionProof = true;
    object->bIsPickup = object->bHasPreRenderEffects = true;
    object->bFullAmbientLighting = true; // else it would be black at night
    object->bPickupIsEmpty = pickup.m_isEmpty;
    if(IsModel(model, MI_PICKUP_BONUS, MI_PICKUP_REVENUE, MI_PICKUP_CLOTHES))
        object->pickupValue = IsModel(model, MI_PICKUP_REVENUE) ? 0 : static_cast<uint16_t>(pickup.m_quantity);
    if(pickup.m_type == PICKUP_IN_SHOP) {
        const bool isFree = IsModel(model, MI_PICKUP_BRIBE, MI_PICKUP_INFO);
        object->bPickupInShop = true;
        object->pickupValue = isFree ? 0 : CPickups::GetPrice(CPickups::WeaponForModel(pickup.m_model));
    }
    object->bPickupOutOfStock = pickup.m_type == PICKUP_OUT_OF_STOCK;
    CWorld::Add(object);
    return CPools::ms_pObjectPool->GetHandle(object);
}

void CPickup::GiveUsAPickUpObject() {
    if(!GetObject())
        m_object = MakeObject(*this, m_model);
    const int weapon = CPickups::WeaponForModel(m_model);
    if(weapon <= 0 || !IsWeaponType(weapon) || GetExtraObject())
        return;
    const CWeaponInfo &info = *CWeaponInfo::GetWeaponInfo(static_cast<eWeaponType>(weapon));
    const int other = info.m_nModelId == m_model ? info.m_nModel2Id : info.m_nModelId;
    m_extraObject = other > 0 ? MakeObject(*this, other) : -1;
}

void CPickup::DeleteObjects() {
    Delete(m_object);
    Delete(m_extraObject);
}

void CPickup::Free() {
    DeleteObjects();
    m_type = PICKUP_NONE;
    m_isRemoved = true;
}

uint32_t CPickup::GetLife() const {
    switch(m_type) {
    case PICKUP_ONCE_TIMEOUT: return 20000;
    case PICKUP_MONEY: return 30000;
    case PICKUP_ONCE_TIMEOUT_SLOW: return 120000;
    default: return 0;
    }
}

// ---------------------------------------------------------------- made and removed

void CPickups::Init() {
    NumMessages = 0;
    std::fill(std::begin(aPickUps), std::end(aPickUps), CPickup());
    std::fill(std::begin(aPickUpsCollected), std::end(aPickUpsCollected), 0);
    CollectedPickUpIndex = 0;
    CollectPickupBuffer = PlayerOnWeaponPickup = 0;
    LastWeaponTime = 0;
}

static int FindSlot(bool isForced) {
    const auto find = [](auto condition) {
        for(int i = 0; i < NUM_GENERAL_PICKUPS; i++)
            if(condition(CPickups::aPickUps[i].m_type))
                return i;
        return -1;
    };
    if(isForced) {
        int i = NUM_PICKUPS - 1;
        while(i >= 0 && CPickups::aPickUps[i].m_type != PICKUP_NONE)
            i--;
        return i;
    }
    int slot = find([](int type) { return type == PICKUP_NONE; });
    if(slot < 0)
        slot = find([](int type) { return type == PICKUP_MONEY; });
    if(slot < 0)
        slot = find([](int type) { return type == PICKUP_ONCE_TIMEOUT || type == PICKUP_ONCE_TIMEOUT_SLOW; });
    return slot;
}

int32_t CPickups::GenerateNewOne(CVector position, int32_t model, uint8_t type, uint32_t quantity, uint32_t rate,
                                 bool forced, const char *textKey) {
    if(type == PICKUP_NONE || type >= NUM_PICKUP_TYPES || !CModelInfo::GetModelInfo(model))
        return -1;
    const int slot = FindSlot(forced || type == PICKUP_PACKAGE_FALLING || type == PICKUP_NAUTICAL_MINE_INACTIVE);
    if(slot < 0)
        return -1;
    CPickup &pickup = aPickUps[slot];
    const uint16_t counter = pickup.m_counter;
    pickup.DeleteObjects();
    pickup = CPickup();
    pickup.m_counter = counter;
    pickup.m_type = type;
    pickup.m_position = position;
    pickup.m_model = static_cast<int16_t>(model);
    pickup.m_quantity = quantity;
    pickup.m_revenueRate = static_cast<uint16_t>(std::min<uint32_t>(rate, 0xFFFF));
    pickup.m_isEmpty = forced;
    if(textKey)
        pickup.m_textKey = CTextKey(textKey);
    if(type == PICKUP_MINE_ARMED || type == PICKUP_NAUTICAL_MINE_ARMED)
        pickup.m_type--; // whoever lays it gets away first
    pickup.m_timer = Now() + (pickup.IsMine() ? 1500 : pickup.GetLife());
    pickup.GiveUsAPickUpObject();
    return GetNewUniquePickupIndex(slot);
}

int32_t CPickups::GenerateNewOne_WeaponType(const CVector &position, eWeaponType weapon, uint8_t type,
                                            uint32_t quantity) {
    return GenerateNewOne(position, ModelForWeapon(weapon), type, quantity, 0, false, nullptr);
}

bool CPickups::TryToMerge_WeaponType(const CVector &position, eWeaponType weapon, uint8_t type, uint32_t ammo) {
    const float NEAR = 7.5f; // m
    const int model = ModelForWeapon(weapon);
    for(CPickup &pickup : aPickUps)
        if(pickup.m_type == type && pickup.m_model == model &&
           (pickup.m_position - position).MagnitudeSqr() < NEAR * NEAR) {
            pickup.m_quantity += ammo;
            return true;
        }
    return false;
}

void CPickups::CreateSomeMoney(CVector position, int32_t amount) {
    if(amount < -19)
        return;
    const int32_t count = amount > 119 ? 7 : amount / 20 + 1, share = std::max(amount / count, 0);
    const auto angle = [] { return static_cast<float>(myrand() & 255) * TWOPI / 256.0f; };
    for(int32_t i = 0; i < count; i++) {
        position.x += 1.5f * std::sin(angle());
        position.y += 1.5f * std::cos(angle());
        bool found = false;
        const float ground = CWorld::FindGroundZFor3DCoord(position.x, position.y, position.z, &found);
        if(found)
            GenerateNewOne({ position.x, position.y, ground + 0.5f }, MI_MONEY, PICKUP_MONEY,
                           static_cast<uint32_t>(share + (myrand() & 3)), 0, false, nullptr);
    }
}

// ---------------------------------------------------------------- handles

static int32_t GetHandle(int32_t slot) {
    const uint32_t counter = CPickups::aPickUps[slot].m_counter;
    return static_cast<int32_t>(static_cast<uint32_t>(slot) | counter << 16);
}

int32_t CPickups::GetNewUniquePickupIndex(int32_t slot) {
    uint16_t &counter = aPickUps[slot].m_counter;
    counter = counter >= 0xFFFD ? 1 : counter + 1; // neither 0 nor 0xFFFF: those handles mean none
    return GetHandle(slot);
}

int32_t CPickups::GetActualPickupIndex(int32_t pickup) {
    const int slot = pickup & 0xFFFF;
    return pickup != -1 && slot < NUM_PICKUPS && aPickUps[slot].m_counter == static_cast<uint32_t>(pickup) >> 16 ? slot
                                                                                                                 : -1;
}

void CPickups::AddToCollectedPickupsArray(int32_t slot) {
    aPickUpsCollected[CollectedPickUpIndex] = GetHandle(slot);
    CollectedPickUpIndex = static_cast<int16_t>((CollectedPickUpIndex + 1) % NUM_COLLECTED_PICKUPS);
}

bool CPickups::IsPickUpPickedUp(int32_t pickup) {
    int32_t *entry = std::find(std::begin(aPickUpsCollected), std::end(aPickUpsCollected), pickup);
    if(pickup == 0 || entry == std::end(aPickUpsCollected))
        return false;
    *entry = 0;
    return true;
}

void CPickups::RemovePickUp(int32_t pickup) {
    const int32_t slot = GetActualPickupIndex(pickup);
    if(slot >= 0)
        aPickUps[slot].Free();
}

CPickup &CPickups::FindPickUpForThisObject(const CEntity *entity) {
    for(CPickup &pickup : aPickUps)
        if(pickup.m_type != PICKUP_NONE && entity &&
           (pickup.GetObject() == entity || pickup.GetExtraObject() == entity))
            return pickup;
    return aPickUps[0];
}

// ---------------------------------------------------------------- all of them

void CPickups::PassTime(uint32_t ms) {
    for(CPickup &pickup : aPickUps)
        if(pickup.m_type != PICKUP_NONE && pickup.m_type != PICKUP_REVENUE)
            pickup.m_timer -= std::min(pickup.m_timer, ms);
}

bool CPickups::TestForPickupsInBubble(const CVector &centre, float radius) {
    return std::any_of(std::begin(aPickUps), std::end(aPickUps), [&](const CPickup &pickup) {
        return (pickup.m_position - centre).MagnitudeSqr() < radius * radius;
    });
}

// Only what was emptied: a number of 0 alone means the usual load.
void CPickups::RemoveAllPickupsOfACertainWeaponGroupWithNoAmmo(eWeaponType weapon) {
    const int group = CPed::GetWeaponSlot(weapon);
    if(!SharesAmmo(group))
        return;
    for(CPickup &pickup : aPickUps)
        if(pickup.m_type >= PICKUP_ONCE && pickup.m_type <= PICKUP_ONCE_TIMEOUT_SLOW && pickup.m_isEmpty &&
           pickup.m_quantity == 0 && pickup.GetObject() &&
           CPed::GetWeaponSlot(static_cast<eWeaponType>(WeaponForModel(pickup.m_model))) == group)
            pickup.Free();
}

void CPickups::RemoveUnnecessaryPickups(const CVector &centre, float radius) {
    for(CPickup &pickup : aPickUps)
        if((pickup.m_type == PICKUP_ONCE_TIMEOUT || pickup.m_type == PICKUP_MONEY) &&
           (pickup.m_position - centre).MagnitudeSqr() < radius * radius)
            pickup.Free();
}

void CPickups::DetonateMinesHitByGunShot(const CVector &start, const CVector &end) {
    for(CPickup &pickup : aPickUps)
        if(pickup.m_type == PICKUP_NAUTICAL_MINE_ARMED)
            pickup.ProcessGunShot(start, end);
}

void CPickups::ModifyStringLabelForControlSetting(char *key) {
    const size_t length = strlen(key);
    if(length > 2 && key[length - 2] == '_')
        key[length - 1] = "LLTC"[CPad::GetPad(0)->Mode & 3];
}

// ---------------------------------------------------------------- saved games

// 336 * { f32 x, y, z, revenue; s32 object, extra object; u32 quantity, timer; u16 rate; s16 model; u16 counter;
//         char key[8]; u8 type, removed, flags, 0, 0, 0 }, s16 place in the ring, u16 0, 20 * s32
static const uint32_t SAVE_SIZE = 17556;

static int32_t GetSavedSlot(const CPickup &pickup, int32_t handle) {
    return pickup.m_type != PICKUP_NONE && FindObject(handle) ? (handle >> 8) + 1 : 0;
}
static int32_t FindSavedObject(int32_t number) {
    const bool isSlot = CPools::ms_pObjectPool && number > 0 && number <= CPools::ms_pObjectPool->GetSize();
    CObject *object = isSlot ? CPools::ms_pObjectPool->GetSlot(number - 1) : nullptr;
    return object ? CPools::ms_pObjectPool->GetHandle(object) : -1;
}

void CPickups::Save(uint8_t *buffer, uint32_t *size) {
    *size = SAVE_SIZE;
    CSaveWriter writer(buffer);
    for(const CPickup &pickup : aPickUps) {
        writer.Write(pickup.m_position);
        writer.Write(pickup.m_revenue);
        writer.Write(GetSavedSlot(pickup, pickup.m_object));
        writer.Write(GetSavedSlot(pickup, pickup.m_extraObject));
        writer.Write(pickup.m_quantity);
        writer.Write(pickup.m_timer);
        writer.Write(pickup.m_revenueRate);
        writer.Write(pickup.m_model);
        writer.Write(pickup.m_counter);
        writer.WriteBytes(pickup.m_textKey.text, CTextKey::LENGTH);
        writer.Write(pickup.m_type);
        writer.Write(static_cast<uint8_t>(pickup.m_isRemoved));
        writer.Write(static_cast<uint8_t>(pickup.m_isEmpty | pickup.m_isHelpShown << 1));
        writer.WriteZeros(3);
    }
    writer.Write(CollectedPickUpIndex);
    writer.WriteZeros(2);
    writer.Write(aPickUpsCollected);
    writer.Finish(SAVE_SIZE);
}

void CPickups::Load(uint8_t *buffer, uint32_t size) {
    if(!KX7_CHECK(size == SAVE_SIZE))
        return;
    CSaveReader reader(buffer, size);
    for(CPickup &pickup : aPickUps) {
        reader.Read(pickup.m_position);
        reader.Read(pickup.m_revenue);
        pickup.m_object = FindSavedObject(reader.Get<int32_t>());
        pickup.m_extraObject = FindSavedObject(reader.Get<int32_t>());
        reader.Read(pickup.m_quantity);
        reader.Read(pickup.m_timer);
        reader.Read(pickup.m_revenueRate);
        reader.Read(pickup.m_model);
        reader.Read(pickup.m_counter);
        reader.ReadBytes(pickup.m_textKey.text, CTextKey::LENGTH);
        reader.Read(pickup.m_type);
        pickup.m_isRemoved = reader.Get<uint8_t>() != 0;
        const uint8_t flags = reader.Get<uint8_t>();
        pickup.m_isEmpty = flags & 1;
        pickup.m_isHelpShown = flags & 2;
        reader.Skip(3);
        if(pickup.m_type >= NUM_PICKUP_TYPES || !CModelInfo::GetModelInfo(pickup.m_model) ||
           !CWorld::CanBePlace(pickup.m_position))
            pickup.m_type = PICKUP_NONE;
    }
    const int16_t place = reader.Get<int16_t>();
    CollectedPickUpIndex = place >= 0 && place < NUM_COLLECTED_PICKUPS ? place : 0;
    reader.Skip(2);
    reader.Read(aPickUpsCollected);
    reader.Finish();
    NumMessages = 0;
}

void CPickups::KeepHiddenOnes() {
    for(CPickup &pickup : aPickUps) {
        pickup.m_object = pickup.m_extraObject = -1; // what stood for it was not loaded
        if(pickup.m_type != PICKUP_COLLECTABLE)
            pickup.m_type = PICKUP_NONE;
    }
}
