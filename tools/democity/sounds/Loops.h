#pragma once

#include "audio/Samples.h"
#include "sounds/Synth.h"

// Sounds that go on. Each ends where it begins.
namespace democity {

struct Exhaust {
    float firing;    // Hz: ignitions a second in the middle of the engine's range
    int cylinders;   // no two of them sound the same
    float low, high; // Hz: where the pipe rings
    float rattle;
    float dullest; // Hz; nothing above it
};
Wave MakeEngine(const Exhaust &exhaust);
Wave MakeHum(float hz);                // electric
Wave MakeBlades(float hz, float tone); // so many pass in a second
Wave MakeWhine(float hz);              // of a turbine: small speakers have no blades
Wave MakeJet();
Wave MakeSiren();
Wave MakeHorn(float low, float high);
Wave MakeRolling(); // tyres on tar
Wave MakeSkid(bool isLoose);
Wave MakeScrape();

Wave MakeRain(bool isOnRoof);
Wave MakeWind();
Wave MakeLeaves();
Wave MakeSea();
Wave MakeFire();
Wave MakeWater(float brightness); // from a pipe
Wave MakeCrickets();
Wave MakeCrowd(int numVoices, eMood mood, bool hasCups);
Wave MakeCloth();
Wave MakeFlame();

} // namespace democity
