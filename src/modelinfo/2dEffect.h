#pragma once

#include "core/math/Rgba.h"
#include "core/math/Vector.h"

#include <cstdint>

namespace rw {
struct Texture;
}

enum e2dEffectType : uint8_t {
    EFFECT_LIGHT,
    EFFECT_PARTICLE,
    EFFECT_ATTRACTOR, // makes peds look
    EFFECT_PED_ATTRACTOR
};

// When a lamp burns, and how.
enum eLightFlash : uint8_t {
    LIGHTFLASH_ALWAYS,
    LIGHTFLASH_NIGHT,
    LIGHTFLASH_FLICKER, // a bad tube
    LIGHTFLASH_FLICKER_NIGHT,
    LIGHTFLASH_BLINK, // once a second
    LIGHTFLASH_BLINK_NIGHT
};

enum ePedAttractorType : uint8_t {
    ATTRACTOR_ATM,
    ATTRACTOR_SEAT,
    ATTRACTOR_STOP,
    ATTRACTOR_PIZZA,
    ATTRACTOR_SHELTER,
    ATTRACTOR_ICECREAM
};

// Something at a point of a model: a lamp, steam, a place where peds queue. Positions and directions are the model's.
struct C2dEffect {
    struct Light {
        float coronaFarClip; // m
        float range;         // m, of the light that it casts
        float size;          // of the corona
        float shadowSize;
        uint8_t flash; // eLightFlash; from a file, so it may be anything
        uint8_t wet;   // mirrored by wet roads
        uint8_t flare;
        uint8_t shadowIntensity;
        uint8_t flags;
        rw::Texture *corona;
        rw::Texture *shadow;
    };
    struct Particle {
        int32_t type;
        CVector dir;
        float scale;
    };
    struct Attractor {
        CVector dir;
        uint8_t type;
        uint8_t probability;
    };
    struct PedAttractor {
        CVector queueDir;
        CVector useDir;
        ePedAttractorType type;
    };

    CVector pos;
    CRGBA col;
    e2dEffectType type;
    union {
        Light light;
        Particle particle;
        Attractor attractor;
        PedAttractor pedattr;
    };
};
