#pragma once

class CExplosion;

// What one sees of an explosion.
namespace ExplosionEffects {

void Begin(const CExplosion &explosion); // smoke and jets of flame
void Shine(const CExplosion &explosion); // each frame
void Emit(CExplosion &explosion);        // flames, smoke and debris of 1/30 s

} // namespace ExplosionEffects
