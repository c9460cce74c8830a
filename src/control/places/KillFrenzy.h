#pragma once

#include "core/files/WideChar.h"
#include "weapons/WeaponType.h"

#include <cstdint>

class CPed;
class CVehicle;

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

    static bool FrenzyOnGoing() { return Status == FRENZY_RUNNING; }
    static uint16_t ReadStatus() { return Status; }
    static uint16_t QueryModelsKilledByPlayer(int model);
    static void ResetModelsKilledByPlayer();

private:
    static void End(eFrenzyStatus status);
    static void DealWithWeaponChangeAtEndOfFrenzy(); // his own weapon comes back
};
