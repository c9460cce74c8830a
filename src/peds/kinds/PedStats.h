#pragma once

#include <cstdint>

// Rows of the characters: those that the game itself knows.
enum ePedStats : int32_t { PEDSTAT_FIREMAN = 3, PEDSTAT_TOUGH_GUY = 16, PEDSTAT_SKATER = 37, NUM_PED_STATS = 40 };

// Bits of a character's flags.
enum ePedTrait : uint16_t {
    TRAIT_PUNCHES_ONLY = 0x01,
    TRAIT_KNEES = 0x02,
    TRAIT_KICKS = 0x04,
    TRAIT_ROUND_KICKS = 0x08,
    TRAIT_NEVER_DIVES = 0x10,
    TRAIT_FALLS_EASILY = 0x20,
    TRAIT_KICKS_ONLY = 0x40,
    TRAIT_COWERS = 0x80 // before guns
};

// A character: how easily it is frightened or provoked, and how it fights. Each ped points at one for its whole life.
class CPedStats {
public:
    uint32_t statType = 0; // its own index
    char name[24] = "";
    float spareDistance = 20.0f;
    float headingChangeRate = 15.0f;
    int8_t fear = 50; // these four: 0 to 100
    int8_t temper = 50;
    int8_t lawfulness = 50;
    int8_t sexiness = 50;
    float attackStrength = 1.0f; // multiplies the damage of its blows
    float defendWeakness = 1.0f; // and of what it takes
    uint16_t flags = 0;          // ePedTrait

    static CPedStats *ms_apPedStats[NUM_PED_STATS];

    static void Initialise();
    static void LoadPedStats();
    static void Shutdown();
    static int GetPedStatType(const char *name); // NUM_PED_STATS for an unknown one
};
