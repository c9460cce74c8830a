#pragma once

#include "core/files/TextKey.h"
#include "core/math/Vector.h"
#include "weapons/WeaponType.h"

#include <cstdint>

class CEntity;
class CObject;
class CPlayerPed;
class CVehicle;

enum ePickupType : uint8_t {
    PICKUP_NONE,
    PICKUP_IN_SHOP,
    PICKUP_ON_STREET, // comes back after half a minute
    PICKUP_ONCE,
    PICKUP_ONCE_TIMEOUT,
    PICKUP_ONCE_TIMEOUT_SLOW,
    PICKUP_COLLECTABLE,
    PICKUP_OUT_OF_STOCK,
    PICKUP_MONEY,
    PICKUP_MINE_INACTIVE,
    PICKUP_MINE_ARMED,
    PICKUP_NAUTICAL_MINE_INACTIVE,
    PICKUP_NAUTICAL_MINE_ARMED,
    PICKUP_PACKAGE_FALLING,
    PICKUP_PACKAGE_FLOATING,
    PICKUP_ON_STREET_SLOW,
    PICKUP_REVENUE, // grows while the player is away
    PICKUP_PROPERTY_LOCKED,
    PICKUP_PROPERTY_FOR_SALE,
    NUM_PICKUP_TYPES
};

const int NUM_GENERAL_PICKUPS = 320;
const int NUM_PICKUPS = 336; // the last ones are for what must not be refused
const int NUM_COLLECTED_PICKUPS = 20;
const int WEAPONTYPE_HEALTH = NUM_WEAPON_TYPES, WEAPONTYPE_ARMOUR = WEAPONTYPE_HEALTH + 1; // among pickups

// One thing that lies there. Its objects are pool handles, -1 for none. Times are ms.
class CPickup {
public:
    CVector m_position = { 0.0f, 0.0f, 0.0f };
    float m_revenue = 0.0f;
    int32_t m_object = -1;
    int32_t m_extraObject = -1; // the other model of the weapon
    uint32_t m_quantity = 0;    // rounds, money, price or most revenue
    uint32_t m_timer = 0;
    uint16_t m_revenueRate = 0; // in a day of the game
    int16_t m_model = -1;
    uint16_t m_counter = 1; // of the uses of this place
    CTextKey m_textKey;
    uint8_t m_type = PICKUP_NONE;
    bool m_isRemoved = false; // out of sight until its time
    bool m_isEmpty = false;
    bool m_isHelpShown = false;

    // --- Pickups.cpp, PickupUpdate.cpp
    CObject *GetObject() const;
    CObject *GetExtraObject() const;
    void GiveUsAPickUpObject();
    void DeleteObjects();
    void Free();
    bool Update(CPlayerPed &player, CVehicle *vehicle); // true when he took it
    void ProcessGunShot(const CVector &start, const CVector &end);
    void ExtractAmmoFromPickup(CPlayerPed &player);
    bool IsMine() const { return m_type >= PICKUP_MINE_INACTIVE && m_type <= PICKUP_NAUTICAL_MINE_ARMED; }
    uint32_t GetLife() const; // how long it lies there; 0: until it is taken

private:
    // --- PickupUpdate.cpp
    void MoveTo(const CVector &position);
    void Explode();
    bool UpdateMine();
    bool UpdatePackage(CVehicle *vehicle);
    void UpdateRevenue(float distance);
    bool IsRefused(const CPlayerPed &player) const;
    bool IsTouched(const CPlayerPed &player, const CVehicle *vehicle) const;
    bool MayTakeWeapon(CPlayerPed &player, eWeaponType weapon);
    bool Take(CPlayerPed &player, CVehicle *vehicle);
    bool Buy(CPlayerPed &player);
    bool TakeFromStreet(CPlayerPed &player, CVehicle *vehicle);
    bool TakeOnce(CPlayerPed &player);
    bool BuyProperty();
    uint32_t GetRounds(uint32_t usual) const { return m_quantity ? m_quantity : m_isEmpty ? 0 : usual; }
};

// Things that lie about and are taken by walking over them. Scripts know them by a handle, -1 for none.
class CPickups {
public:
    static inline CPickup aPickUps[NUM_PICKUPS];
    static inline int32_t aPickUpsCollected[NUM_COLLECTED_PICKUPS] = {}; // a ring of handles
    static inline int16_t CollectedPickUpIndex = 0;
    static inline int32_t NumMessages = 0;
    static inline int32_t CollectPickupBuffer = 0;  // frames for which a press of the button counts
    static inline int32_t PlayerOnWeaponPickup = 0; // frames left in which a button takes it
    static inline uint32_t LastWeaponTime = 0;      // ms, when he took the last one; 0: never

    // --- Pickups.cpp, PickupUpdate.cpp
    static void Init();
    static void Update(); // once a frame

    // The text key may be null.
    static int32_t GenerateNewOne(CVector position, int32_t model, uint8_t type, uint32_t quantity, uint32_t rate,
                                  bool forced, const char *textKey);
    static int32_t GenerateNewOne_WeaponType(const CVector &position, eWeaponType weapon, uint8_t type,
                                             uint32_t quantity);
    static bool TryToMerge_WeaponType(const CVector &position, eWeaponType weapon, uint8_t type, uint32_t ammo);
    static void CreateSomeMoney(CVector position, int32_t amount);

    static int32_t GetNewUniquePickupIndex(int32_t slot);
    static int32_t GetActualPickupIndex(int32_t pickup); // the slot, -1 when it is gone
    static void AddToCollectedPickupsArray(int32_t slot);
    static bool IsPickUpPickedUp(int32_t pickup); // true once for each time
    static void RemovePickUp(int32_t pickup);
    static void PassTime(uint32_t ms); // those that are taken come back so much earlier
    static bool TestForPickupsInBubble(const CVector &centre, float radius);
    static void RemoveAllPickupsOfACertainWeaponGroupWithNoAmmo(eWeaponType weapon);
    static void RemoveUnnecessaryPickups(const CVector &centre, float radius);
    static void DetonateMinesHitByGunShot(const CVector &start, const CVector &end);
    static CPickup &FindPickUpForThisObject(const CEntity *entity); // the first one when it belongs to none

    static int WeaponForModel(int model); // also WEAPONTYPE_HEALTH and WEAPONTYPE_ARMOUR
    static int ModelForWeapon(eWeaponType weapon);
    static uint32_t GetOnceAmmo(int weapon);
    static uint32_t GetStreetAmmo(int weapon);
    static uint16_t GetPrice(int weapon);
    static bool GivePlayerGoodiesWithPickUpMI(int model, CPlayerPed &player); // false when it is something else
    static void ModifyStringLabelForControlSetting(char *key);

    static void StartCamera(const CVector &position, CVehicle *vehicle); // it watches his car for a while

    // --- How they look, before each is drawn: PickupEffects.cpp
    static void DoPickUpEffects(CObject &object);
    static void DoMineEffects(CObject &object);
    static void DoMoneyEffects(CObject &object);
    static void DoCollectableEffects(CObject &object);
    static void RenderPickUpText();

    // --- Pickups.cpp
    static void Save(uint8_t *buffer, uint32_t *size);
    static void Load(uint8_t *buffer, uint32_t size);
    static void KeepHiddenOnes(); // of those that were loaded, for a script that lays out the others anew

private:
    // --- PickupUpdate.cpp
    static void UpdateCamera();
};

// Things to collect in a maze. No city has one.
class CMazePickups {
public:
    static void Update() {}
};
