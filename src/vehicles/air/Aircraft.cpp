#include "vehicles/air/Aircraft.h"

#include "core/game/Timer.h"
#include "core/math/General.h"
#include "renderer/effects/Particle.h"
#include "vehicles/base/TurnPart.h"

#include <cmath>

void AddAircraftDebris(const CVector &place) {
    const int NUM_PIECES = 40;
    const uint8_t greys[] = { 0, 15, 30, 45, 60, 75, 90, 105 };
    const auto random = [](float low, float high) { return CGeneral::GetRandomNumberInRange(low, high); };
    for(int i = 0; i < NUM_PIECES; i++) {
        const float aside = random(-2.0f, 2.0f), along = random(-2.0f, 2.0f), up = random(0.0f, 2.0f);
        const int spin = CGeneral::GetRandomNumberInRange(10, 31) * (myrand() & 1 ? 1 : -1);
        const uint8_t grey = greys[i % 8];
        CParticle::AddParticle(
            PARTICLE_DEBRIS, place, CVector(aside, along, up),
            { .size = random(0.1f, 1.0f), .colour = CRGBA(grey, grey, grey, 255), .rotationSpeed = spin });
    }
}

void PoseRotors(rw::Frame *top, rw::Frame *back, float angle) {
    TurnPart(top, 0.0f, 0.0f, angle);
    TurnPart(back, angle, 0.0f, 0.0f);
}

float SpinRotors(float angle) {
    const float SPEED = 0.48307693f; // in a frame of 1/30 s
    return std::fmod(angle + SPEED * CTimer::GetTunedFrames(), TWOPI);
}
