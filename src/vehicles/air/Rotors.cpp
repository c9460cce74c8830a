#include "vehicles/air/Rotors.h"

#include "core/game/Timer.h"
#include "core/math/General.h"
#include "vehicles/base/TurnPart.h"

#include <cmath>

void PoseRotors(rw::Frame *top, rw::Frame *back, float angle) {
    TurnPart(top, 0.0f, 0.0f, angle);
    TurnPart(back, angle, 0.0f, 0.0f);
}

float SpinRotors(float angle) {
    const float SPEED = 0.48307693f; // in a frame of 1/30 s
    return std::fmod(angle + SPEED * CTimer::GetTunedFrames(), TWOPI);
}
