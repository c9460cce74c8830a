// peds/kinds: types of people, their characters, gangs, police and helpers.
#pragma once

#include <cstdint>

enum ePedType : int32_t {
    PEDTYPE_PLAYER1,
    PEDTYPE_PLAYER2,
    PEDTYPE_PLAYER3,
    PEDTYPE_PLAYER4,
    PEDTYPE_CIVMALE,
    PEDTYPE_CIVFEMALE,
    PEDTYPE_COP,
    PEDTYPE_GANG1,
    PEDTYPE_GANG2,
    PEDTYPE_GANG3,
    PEDTYPE_GANG4,
    PEDTYPE_GANG5,
    PEDTYPE_GANG6,
    PEDTYPE_GANG7,
    PEDTYPE_GANG8,
    PEDTYPE_GANG9,
    PEDTYPE_EMERGENCY, // medics
    PEDTYPE_FIREMAN,
    PEDTYPE_CRIMINAL,
    PEDTYPE_UNNAMED_19,
    PEDTYPE_PROSTITUTE,
    PEDTYPE_SPECIAL,
    PEDTYPE_UNNAMED_22,
    NUM_PED_TYPES
};
constexpr bool IsCivilian(int type) { return type == PEDTYPE_CIVMALE || type == PEDTYPE_CIVFEMALE; }
constexpr bool IsWoman(int type) { return type == PEDTYPE_CIVFEMALE || type == PEDTYPE_PROSTITUTE; }
constexpr bool IsGang(int type) { return type >= PEDTYPE_GANG1 && type <= PEDTYPE_GANG9; }

// Bits of the masks by which peds know whom they fear and whom they walk around.
enum ePedFlag : uint32_t {
    PED_FLAG_PLAYER1 = 0x1,
    PED_FLAG_PLAYER2 = 0x2,
    PED_FLAG_PLAYER3 = 0x4,
    PED_FLAG_PLAYER4 = 0x8,
    PED_FLAG_CIVMALE = 0x10,
    PED_FLAG_CIVFEMALE = 0x20,
    PED_FLAG_COP = 0x40,
    PED_FLAG_GANG1 = 0x80, // one bit for each of the nine gangs
    PED_FLAG_EMERGENCY = 0x10000,
    PED_FLAG_PROSTITUTE = 0x20000,
    PED_FLAG_CRIMINAL = 0x40000,
    PED_FLAG_SPECIAL = 0x80000,
    PED_FLAG_GUN = 0x100000,
    PED_FLAG_COP_CAR = 0x200000,
    PED_FLAG_FAST_CAR = 0x400000,
    PED_FLAG_EXPLOSION = 0x800000,
    PED_FLAG_FIREMAN = 0x1000000,
    PED_FLAG_DEADPEDS = 0x2000000
};

// What peds of one type are afraid of. Scripts and cheats change it, so it is saved; every new game reads it again.
class CPedType {
public:
    uint32_t flag;    // its own bit
    float numbers[5]; // kept for the saved game
    uint32_t threats; // ePedFlag bits
    uint32_t avoids;  // whom it walks around

    static CPedType *ms_apPedType[NUM_PED_TYPES];

    static void Initialise();
    static void LoadPedData();
    static void Shutdown();

    static ePedType FindPedType(const char *name); // NUM_PED_TYPES, after a message, for an unknown one
    static uint32_t FindPedFlag(const char *name); // also of threats that are no peds; 0 for an unknown one

    static void Save(uint8_t *buffer, uint32_t *size);
    static void Load(uint8_t *buffer, uint32_t size); // a block that does not fit changes nothing
};
