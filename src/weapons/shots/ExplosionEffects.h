#pragma once

class CExplosion;

// What one sees of an explosion.
namespace ExplosionEffects {

void Begin(const CExplosion &explosion); // smoke and jets of flame
void Continue(CExplosion &explosion);    // each frame: light, flames, debris

} // namespace ExplosionEffects
