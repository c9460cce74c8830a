#pragma once

#include "audio/Samples.h"
#include "sounds/Synth.h"

namespace democity {

// People here speak no language that anybody knows: melody and speed tell how they mean it, and every translation of
// the game can use the same voices.
Wave Speak(eSpeaker voice, eMood mood, uint64_t line, int numSyllables);

struct Throat {
    float pitch;     // Hz
    float size;      // of the vowels' frequencies
    float trembling; // share of the pitch
};
Wave Speak(const Throat &throat, eMood mood, uint64_t line, int numSyllables);

} // namespace democity
