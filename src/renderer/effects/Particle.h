// renderer/effects: smoke, sparks, glass, markers, skid marks, what the wind carries.
#pragma once

#include "core/math/Rgba.h"
#include "core/math/Vector.h"

#include <array>
#include <cstdint>

class CParticle;

// The number of a particle type is its line in the particle configuration. Types without a name here are reached by
// number only.
enum tParticleType : int32_t { // scripts and data may name numbers that do not exist
    PARTICLE_SPARK = 0,
    PARTICLE_CONTACT_SPARK = 1,
    PARTICLE_WHEEL_DIRT = 3,
    PARTICLE_WHEEL_SAND = 4,
    PARTICLE_BLOOD_DROP = 6,
    PARTICLE_BLOOD = 7,
    PARTICLE_BLOOD_SPRAY = 8,
    PARTICLE_SMOKE_PUFF = 9,
    PARTICLE_BLOOD_SPURT = 10,
    PARTICLE_FIRE = 13,
    PARTICLE_BACKFIRE = 14,
    PARTICLE_ROCKET_SMOKE = 15,
    PARTICLE_GUN_FIRE = 18,
    PARTICLE_SMOKE = 20,
    PARTICLE_SMOKE_2 = 21,
    PARTICLE_PAINT_MIST = 24,
    PARTICLE_WATER_JET = 26,
    PARTICLE_FLAME = 27,
    PARTICLE_GAS = 30,
    PARTICLE_STEAM = 31,
    PARTICLE_GROUND_STEAM = 32,
    PARTICLE_BLACK_SMOKE = 33,
    PARTICLE_RAIN_SPLASH = 36,
    PARTICLE_BUBBLE = 37,
    PARTICLE_RAIN_DRIP = 38,
    PARTICLE_ROAD_SPRAY = 39,
    PARTICLE_FIREBALL = 42,
    PARTICLE_EARTH = 43, // thrown up by shells
    PARTICLE_BIG_FLAME = 44,
    PARTICLE_BIG_SMOKE = 45,
    PARTICLE_BOAT_SPRAY = 46,
    PARTICLE_HYDRANT_JET = 49,
    PARTICLE_FOAM = 52,
    PARTICLE_GRAINS = 53, // of a dry street, from under shoes
    PARTICLE_DUST = 55,
    PARTICLE_ENGINE_SMOKE = 57,
    PARTICLE_CAR_SMOKE = 58,
    PARTICLE_FIRE_SMOKE = 59,
    PARTICLE_EMBER = 60,
    PARTICLE_CAR_DUST = 63,
    PARTICLE_OBJECT_DEBRIS = 64,
    PARTICLE_DEBRIS = 66,
    PARTICLE_EXHAUST = 67,
    PARTICLE_TYRE_SMOKE = 68,
    PARTICLE_BURNOUT_SMOKE = 69,
    PARTICLE_TYRE = 70,
    PARTICLE_BLOOD_BURST = 76,
    PARTICLE_INSECT = 79,
    PARTICLE_SCREEN_DROP = 80,
    PARTICLE_EXHAUST_STEAM = 81,
    PARTICLE_HEAT_HAZE = 82,
    NUM_PARTICLE_TYPES
};

// What one particle has of its own. What is zero is as its type has it.
struct ParticleLook {
    float size = 0.0f; // m, half the width; of solid pieces all of it
    CRGBA colour = { 0, 0, 0, 0 };
    int rotation = 0;      // degrees
    int rotationSpeed = 0; // degrees in a time step
    int lifeSpan = 0;      // ms
};

// A small picture that flies through the air for a moment. There are 1,000; the game asks for more than that in a
// storm, and the youngest are then left out.
class CParticle {
public:
    static constexpr int MAX_PARTICLES = 1000;

    // One full turn in 1024 steps; the camera reads them too.
    static const std::array<float, 1024> m_SinTable;
    static const std::array<float, 1024> m_CosTable;

    static void Initialise();
    static void Update(); // once a frame; runs the emitters too
    static void ReloadConfig();
    static void RemovePSystem(tParticleType type); // every particle of the type
    static void RemoveAll() { ms_numParticles = 0; }
    static void Render();
    static int GetNumParticles();
    static void HandleShipsAtHorizonStuff();

    // Null when there is no room: callers go without. A type outside the table is refused, since types also come from
    // saved games and replay files. The direction is the way in m that it flies in a time step of 20 ms. Screen drops
    // stand at a place of the picture, in pixels.
    static CParticle *AddParticle(tParticleType type, const CVector &pos, const CVector &dir,
                                  const ParticleLook &own = {});

    static void AddJetExplosion(const CVector &pos, float size, float duration); // seconds
    static void AddParticlesAlongLine(tParticleType type, const CVector &start, const CVector &end, const CVector &dir,
                                      int count, const ParticleLook &own);

    CVector m_vecPosition;
    CVector m_vecVelocity;
    CRGBA m_colour;
    float m_fSize;                       // half the width in m
    float m_fAge;                        // time steps
    float m_fLife;                       // time steps
    float m_fRotation, m_fRotationSpeed; // radians, and in a time step
    tParticleType m_type;

    // The living ones first. A replay puts them aside.
    static CParticle ms_particles[MAX_PARTICLES];
    static int ms_numParticles;

private:
    bool Move(float timeStep); // false at the end of its life
    void Draw() const;
};
