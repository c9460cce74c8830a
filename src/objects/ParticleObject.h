#pragma once

#include "core/math/Rgba.h"
#include "entities/Placeable.h"
#include "renderer/effects/Particle.h"

#include <cstdint>

const int NUM_PARTICLE_OBJECTS = 70;

// Scripts and saved games know them by number.
enum eParticleObjectType : int32_t {
    POBJECT_PARTICLE = -1, // a plain emitter of one type of particle
    POBJECT_GAS,
    POBJECT_STEAM,
    POBJECT_GAS_2, // the same again
    POBJECT_STEAM_2,
    POBJECT_DARK_SMOKE,
    POBJECT_FIRE_HYDRANT, // runs dry after 5 s
    POBJECT_SPLASHES,
    POBJECT_BIG_SPLASHES,
    POBJECT_RAIN_SPLASHES,
    POBJECT_FIRE,
    POBJECT_STEADY_FIRE,
    POBJECT_SMOKE,
    POBJECT_SMOKE_2,
    POBJECT_SPRAY,
    POBJECT_MIST,
    POBJECT_FIRE_TRAIL,
    POBJECT_EMBERS,
    POBJECT_WIDE_FIRE, // with embers
    POBJECT_SLOW_WIDE_FIRE,
    POBJECT_ONE_BURST,
    NUM_POBJECT_TYPES
};
static_assert(POBJECT_DARK_SMOKE == 4 && POBJECT_FIRE == 9 && POBJECT_ONE_BURST == 19);

enum eParticleObjectState : int16_t {
    PARTICLE_OBJECT_CLOSE = 1, // updated each frame
    PARTICLE_OBJECT_FAR = 2,   // looked at once in 32 frames
    PARTICLE_OBJECT_FREE = 3
};

// What one emitter has of its own. Some kinds have a direction or a colour that nobody changes.
struct EmitterTraits {
    CVector direction = { 0.0f, 0.0f, 0.0f };
    float size = 0.0f;             // 0: as its particles have it
    uint32_t lifeTime = 0;         // ms; 0 for ever
    CRGBA colour = { 0, 0, 0, 0 }; // alpha 0: the particle type's own
    bool removable = true;         // goes when the camera is far, instead of waiting for it
};

// How often a plain emitter of one type of particle has its turn; the others know it themselves.
struct EmitterPace {
    uint8_t cycles = 1;     // particles in one go
    uint8_t skipFrames = 1; // one go in so many thirtieths of a second
    int8_t chance = 0;      // n > 0: all but one go in n; n < 0: one in -n; 0: always
};

// Emits particles from one place: a fountain, a hydrant's jet, steam, fire, a splash. There are 70; who asks for one
// more goes without. The particles run them: CParticle::Initialise() and Update().
class CParticleObject : public CPlaceable {
public:
    static CParticleObject *pCloseListHead;
    static CParticleObject *pFarListHead;
    static CParticleObject *pUnusedListHead;

    CParticleObject *nextEmitter = nullptr;
    CParticleObject *prevEmitter = nullptr;
    void *lastParticle = nullptr;
    uint32_t expiryTime = 0; // ms; 0 for never
    int32_t objectType = POBJECT_PARTICLE;
    int32_t particleType = 0;
    uint8_t effectCycles = 1; // particles in one go
    uint8_t skipFrames = 1;   // one go in so many thirtieths of a second
    uint16_t frameCounter = 0;
    eParticleObjectState state = PARTICLE_OBJECT_FREE;
    CVector direction = { 0.0f, 0.0f, 0.0f };
    float randomValue = 0.0f; // spread
    float size = 0.0f;
    CRGBA colour = { 0, 0, 0, 0 }; // alpha 0: the particle type's own colour
    uint8_t removable = 0;         // goes when the camera is far, instead of waiting for it
    int8_t creationChance = 0;     // n > 0: all but one go in n; n < 0: one in -n; 0: always

    static void Initialise() { RemoveAllParticleObjects(); }
    static void RemoveAllParticleObjects();
    static void RemoveAllExpireableParticleObjects(); // those that would go by themselves one day
    static void UpdateAll();

    // Null when all are in use.
    static CParticleObject *AddObject(uint16_t type, const CVector &pos, const EmitterTraits &own = {});
    static CParticleObject *AddObject(tParticleType type, const CVector &pos, const EmitterTraits &own = {},
                                      const EmitterPace &pace = {});
    void RemoveObject();

    // Block of the saved game.
    static void SaveParticle(uint8_t *buffer, uint32_t *size);
    static bool LoadParticle(const uint8_t *buffer, uint32_t size);

private:
    static CParticleObject *Take(const CVector &pos, const EmitterTraits &own);
    static void MoveToList(CParticleObject *&from, CParticleObject *&to, CParticleObject *emitter);
    CParticleObject *&GetList();
    void MoveTo(eParticleObjectState newState); // only writer of `state`, after the reset
    void Free();
    bool IsExpired() const;
    bool IsNearCamera() const;
    void UpdateClose();
    void UpdateFar();
    void Emit();
    void EmitPlain();
    void AddParticle(int type, const CVector &dir, float size, int lifeSpan = 0) const;
};

extern CParticleObject gPObjectArray[NUM_PARTICLE_OBJECTS];

// The sound of running hydrants.
class CAudioHydrant {
public:
    static const int NUM_HYDRANTS = 8;

    int32_t audioEntity;
    CParticleObject *emitter; // null when the place is free

    static bool Add(CParticleObject *emitter);
    static void Remove(CParticleObject *emitter);
    static CAudioHydrant *Get(int i) { return &List[i]; }

private:
    static CAudioHydrant List[NUM_HYDRANTS];
};
