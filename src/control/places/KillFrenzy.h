#pragma once

#include "core/files/WideChar.h"
#include "weapons/WeaponType.h"

#include <cstdint>

class CPed;
class CPlayerPed;
class CVehicle;
class CWeapon;

const int NUM_REGISTERED_KILLS = 300; // models

enum eFrenzyStatus : uint16_t { FRENZY_NONE, FRENZY_RUNNING, FRENZY_PASSED, FRENZY_FAILED };

// So many victims in a short time with one weapon. Also the book of whom the player has killed.
class CKillFrenzy {
public:
    static eFrenzyStatus Status;
    static uint16_t RegisteredKills[NUM_REGISTERED_KILLS]; // by the player, by model

    static void Init();
    static void Update();       // once a frame
    static void DrawMessages(); // over the picture

    // Model -1: any ped; -2: any vehicle. Without a time limit it is below 0.
    static void StartFrenzy(eWeaponType weapon, int32_t timeLimit, uint16_t kills, int32_t model, const wchar *text,
                            int32_t model2, int32_t model3, int32_t model4, bool standardSound, bool needHeadShot);
    static void ResetOnPlayerDeath();

    static void RegisterKillByPlayer(CPed *ped, eWeaponType weapon, bool headShot);
    static void RegisterKillNotByPlayer(CPed *ped, eWeaponType weapon);
    static void RegisterCarBlownUpByPlayer(CVehicle *vehicle);

    static CWeapon FindOwnWeapon(const CWeapon &held); // what the player carried there before one was lent to him
    static bool FrenzyOnGoing() { return Status == FRENZY_RUNNING; }
    static bool IsPraised(); // while the screen says that he has won
    static uint16_t ReadStatus() { return Status; }
    static uint16_t QueryModelsKilledByPlayer(int model);
    static void ResetModelsKilledByPlayer();

private:
    // The frenzy that runs, or the last one. Times are ms.
    static inline eWeaponType WeaponType = WEAPONTYPE_UNARMED;
    static inline int32_t TimeLimit = 0;          // below 0: none
    static inline uint32_t TimeOfFrenzyStart = 0; // once it is over: when it ended
    static inline int32_t PreviousTime = 0;       // s left in the frame before
    static inline int32_t KillsNeeded = 0;
    static inline int32_t ModelToKill = 0, ModelToKill2 = 0, ModelToKill3 = 0, ModelToKill4 = 0;
    static inline bool bStandardSoundAndMessages = false, bNeedHeadShot = false;
    static inline bool bProperKillFrenzy = false; // one for the book
    static inline wchar pStartMessage[128] = {};  // a copy: the texts may be loaded anew meanwhile

    // What he carried before.
    static inline eWeaponType InterruptedWeaponType = WEAPONTYPE_UNARMED;
    static inline int32_t AmmoInterruptedWeapon = 0;
    static inline eWeaponType InterruptedWeaponSelected = WEAPONTYPE_UNARMED;

    static void End(eFrenzyStatus status);
    static eWeaponType GetHandedWeapon();
    static void HandWeapon(CPlayerPed &player);
    static void DealWithWeaponChangeAtEndOfFrenzy(); // his own weapon comes back
    static bool IsRightWeapon(eWeaponType weapon);
    static bool IsWanted(int32_t model, int32_t anyOfKind);
    static void DrawRunning(uint32_t age);
};
