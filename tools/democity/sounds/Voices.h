#pragma once

#include "audio/Samples.h"
#include "sounds/Synth.h"

namespace democity {

// People here speak no language that anybody knows: melody and speed tell how they mean it, and every translation of
// the game can use the same voices.
Wave Speak(eSpeaker voice, eMood mood, uint64_t line, int numSyllables);

} // namespace democity
