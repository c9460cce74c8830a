#pragma once

#include "sounds/Synth.h"

namespace democity {

enum VoiceKind { VOICE_MAN, VOICE_WOMAN, VOICE_OLD, VOICE_POLICE, NUM_VOICE_KINDS };
enum Mood { MOOD_CALM, MOOD_FEAR, MOOD_ANGER, MOOD_PAIN, MOOD_ORDER, NUM_MOODS };

// People here speak no language that anybody knows: melody and speed tell how they mean it, and every translation of
// the game can use the same voices.
Wave Speak(VoiceKind voice, Mood mood, uint64_t line, int numSyllables);

} // namespace democity
