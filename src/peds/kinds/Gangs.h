#pragma once

#include "peds/kinds/PedType.h"
#include "weapons/WeaponType.h"

#include <cstdint>

const int NUM_GANGS = 9;

// What a gang drives, looks like and carries. Saved as it lies.
struct CGangInfo {
    int32_t m_nVehicleModel = -1; // -1: none
    int32_t m_nPedModel1 = -1;
    int32_t m_nPedModel2 = -1;
    int8_t m_nModelOverride = -1; // anything else: all look like the first
    int8_t m_unused[3] = {};
    eWeaponType m_nWeapon1 = WEAPONTYPE_UNARMED;
    eWeaponType m_nWeapon2 = WEAPONTYPE_UNARMED;
};
static_assert(sizeof(CGangInfo) == 24, "saved as it lies");

// The nine gangs, counted from 0; their members are the ped types from PEDTYPE_GANG1 on.
class CGangs {
public:
    static CGangInfo Gang[NUM_GANGS];
    static bool GangAttackWithCops[NUM_GANGS]; // members help the police against the player

    static void Initialise();

    static void SetGangVehicleModel(int16_t gang, int32_t model) { Gang[gang].m_nVehicleModel = model; }
    static void SetGangPedModels(int16_t gang, int32_t model1, int32_t model2);
    static void SetGangWeapons(int16_t gang, int32_t weapon1, int32_t weapon2);
    static void SetGangPedModelOverride(int16_t gang, int8_t choice) { Gang[gang].m_nModelOverride = choice; }
    static int8_t GetGangPedModelOverride(int16_t gang) { return Gang[gang].m_nModelOverride; }
    static void SetWillAttackPlayerWithCops(ePedType type, bool will); // other types than gangs are ignored
    static bool GetWillAttackPlayerWithCops(ePedType type);

    static bool HaveGangModelsLoaded(int16_t gang);
    static int32_t ChooseGangPedModel(int16_t gang); // for a new member

    static void SaveAllGangData(uint8_t *buffer, uint32_t *size);
    static void LoadAllGangData(uint8_t *buffer, uint32_t size);
};
