#pragma once

#include "core/Rgba.h"
#include "entities/Placeable.h"

#include <cstdint>

const int NUM_PARTICLE_OBJECTS = 70;

enum eParticleObjectState : int16_t {
    PARTICLE_OBJECT_CLOSE = 1, // updated each frame
    PARTICLE_OBJECT_FAR = 2,   // looked at once in 32 frames
    PARTICLE_OBJECT_FREE = 3
};

// Emits particles from one place: a fountain, a hydrant's jet, steam, fire, a splash. Types are the numbers that
// scripts and callers use, 0 to 19; a plain emitter of one particle type is -1.
class CParticleObject : public CPlaceable {
public:
    CParticleObject *nextEmitter = nullptr;
    CParticleObject *prevEmitter = nullptr;
    void *lastParticle = nullptr;
    uint32_t expiryTime = 0; // ms; 0 for never
    int32_t objectType = -1;
    int32_t particleType = 0;
    uint8_t effectCycles = 1; // particles in one go
    uint8_t skipFrames = 1;   // one go in so many updates
    uint16_t frameCounter = 0;
    eParticleObjectState state = PARTICLE_OBJECT_FREE;
    CVector direction = { 0.0f, 0.0f, 0.0f };
    float randomValue = 0.0f; // spread
    float size = 0.0f;
    CRGBA colour = { 0, 0, 0, 0 }; // alpha 0: the particle type's own colour
    uint8_t removable = 0;         // goes when the camera is far, instead of waiting for it
    int8_t creationChance = 0;     // n > 0: all but one go in n; n < 0: one in -n; 0: always
};
