#pragma once

#include "core/game/Timer.h"

// For what is only seen. The game has a chance of its own, and goes on alike whether somebody looks or not.
float LookChance(float low, float high);

// Particles come thirty times a second, however fast the pictures do.
inline bool IsParticleFrame() { return CTimer::m_LogicalFramesPassed > 0; }
