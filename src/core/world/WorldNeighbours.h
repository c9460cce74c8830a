#pragma once

#include "core/math/Vector.h"
#include "core/math/Vector2D.h"

class CEntity;
class CParticleObject;
class CPed;
class CPhysical;
class CVehicle;

// What the moving world asks of modules that are not there yet. Each call stands at its place already; its body joins
// the module named beside it when that lands.
namespace WorldNeighbours {

// --- Effects
inline void RegisterSplash(CParticleObject *emitter) {} // ScreenDroplets
inline void ClearScreenDroplets() {}                    // ScreenDroplets::Initialise

} // namespace WorldNeighbours
