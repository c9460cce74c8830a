#pragma once

#include <cstdint>

class CColPoint;

// What a collision volume is made of. The numbers stand in the collision files; those without a name here are further
// materials, which differ in grip and sound only.
enum eSurfaceType : uint8_t {
    SURFACE_DEFAULT = 0,
    SURFACE_TARMAC = 1,
    SURFACE_GRASS = 2,
    SURFACE_GRAVEL = 3,
    SURFACE_DIRT = 4,
    SURFACE_PAVEMENT = 5,
    SURFACE_GLASS = 7,
    SURFACE_CAR_PANEL = 10,
    SURFACE_METAL = 11,
    SURFACE_PED = 17,
    SURFACE_SAND = 18,
    SURFACE_WATER = 19,
    SURFACE_WOOD = 20,
    SURFACE_FENDER = 22, // boats bounce off it, and take no harm
    SURFACE_TYRE = 23,
    SURFACE_STEEP = 26, // nobody walks up here
    SURFACE_LOOSE_WHEEL = 29,
    SURFACE_BEACH = 33,
    SURFACE_FINE_SAND = 34,
    NUM_SURFACES
};
constexpr bool IsStreet(uint8_t surface) { return surface == SURFACE_TARMAC || surface == SURFACE_PAVEMENT; }
constexpr bool IsSand(uint8_t surface) { return surface == SURFACE_SAND || surface == SURFACE_BEACH; }

// Surfaces that grip alike.
enum eAdhesionGroup {
    ADHESIVE_RUBBER, // tyres and people
    ADHESIVE_HARD,
    ADHESIVE_ROAD,
    ADHESIVE_LOOSE,
    ADHESIVE_SAND,
    ADHESIVE_WATER,
    NUM_ADHESION_GROUPS
};

class CSurfaceTable {
public:
    static float ms_aAdhesiveLimitTable[NUM_ADHESION_GROUPS][NUM_ADHESION_GROUPS]; // symmetric

    static void Initialise(const char *fileName); // from the data files; 0 where the file gives nothing

    // Any byte may come as a surface.
    static int GetAdhesionGroup(uint8_t surface);
    static float GetAdhesiveLimit(const CColPoint &point);
    static float GetWetMultiplier(uint8_t surface, float wetness); // what the grip is then; 0 to 1: how wet it is
    static bool IsSoftLanding(uint8_t surface);
};
