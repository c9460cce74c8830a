#pragma once

#include <cstdint>

// Every sound effect of the game: a file that the data folder may bring, in up to MAX_TAKES takes that are played in
// turn ("step_hard.wav", "step_hard_2.wav" ...). The demo city's tool reads this list too, and makes them all.
enum eSample : int16_t {
    NO_SAMPLE = -1,
#define SAMPLE(id, ...) SAMPLE_##id,
#include "audio/Samples.inc"
#undef SAMPLE
    NUM_SAMPLES
};

const int MAX_TAKES = 20;

struct SampleInfo {
    enum Kind : uint8_t {
        ONCE,
        SIGNAL, // once too, but made by a machine: never higher or lower than the last time
        LOOP,
        SPEECH
    };
    const char *name;
    float reach, volume, priority; // see Samples.inc
    Kind kind;
};

inline constexpr SampleInfo sampleInfo[] = {
#define SAMPLE(id, reach, volume, priority, kind) { #id, reach, volume, priority, SampleInfo::kind },
#include "audio/Samples.inc"
#undef SAMPLE
};
static_assert(sizeof(sampleInfo) / sizeof(sampleInfo[0]) == NUM_SAMPLES);

enum eSpeaker { SPEAKER_MAN, SPEAKER_WOMAN, SPEAKER_OLD, SPEAKER_POLICE, NUM_SPEAKERS };
enum eMood { MOOD_CALM, MOOD_FEAR, MOOD_ANGER, MOOD_PAIN, MOOD_ORDER, NUM_MOODS };

inline eSample GetSpeech(eSpeaker speaker, eMood mood) {
    return static_cast<eSample>(SAMPLE_MAN_CALM + int(speaker) * NUM_MOODS + int(mood));
}
static_assert(SAMPLE_POLICE_ORDER == SAMPLE_MAN_CALM + int(SPEAKER_POLICE) * NUM_MOODS + int(MOOD_ORDER));
