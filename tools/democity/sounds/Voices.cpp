/*
 * Makes wordless speech out of a buzzing source and a few moving filters. The Speak that takes a
 * speaker looks up a throat, mixes the speaker into the line number and hands over to the other
 * one, which draws vowel, pitch and length for each syllable and then builds the sound sample by
 * sample. The three voice filters, the shape of the mouth and the phase live on from one syllable
 * to the next, so that the syllables run into each other.
 */
#include "sounds/Voices.h"

#include "base/Vector.h"

#include <algorithm>

namespace democity {

struct Vowel {
    float low, high; // Hz; where mouth and throat ring
};
static const Vowel vowels[] = { { 730, 1090 }, { 530, 1840 }, { 270, 2290 }, { 570, 840 }, { 300, 870 } };

static const Throat throats[NUM_SPEAKERS] = {
    { 112, 1.0f, 0.01f }, { 205, 1.15f, 0.01f }, { 128, 1.03f, 0.05f }, { 122, 0.97f, 0.005f }
};

struct Manner {
    float pitch;     // times the usual one
    float melody;    // how far it moves, as a share
    float fall;      // from the first syllable to the last
    float syllable;  // seconds
    float roughness; // breath in the voice
};
static const Manner manners[NUM_MOODS] = {
    { 1.0f, 0.12f, 0.85f, 0.17f, 0.03f }, // calm
    { 1.55f, 0.25f, 1.1f, 0.13f, 0.10f }, // fear
    { 1.25f, 0.2f, 0.75f, 0.15f, 0.08f }, // anger
    { 1.6f, 0.1f, 0.6f, 0.30f, 0.15f },   // pain
    { 1.1f, 0.08f, 0.9f, 0.18f, 0.04f },  // an order
};

Wave Speak(eSpeaker voice, eMood mood, uint64_t line, int numSyllables) {
    return Speak(throats[voice], mood, line * 8 + uint64_t(voice), numSyllables);
}

Wave Speak(const Throat &throat, eMood mood, uint64_t line, int numSyllables) {
    const Manner &manner = manners[mood];
    Random random("voice", line * 8 + uint64_t(mood));
    Wave wave;
    BandFilter first, second, third;
    Vowel mouth = vowels[0];
    float phase = 0.0f, time = 0.0f;
    for(int syllable = 0; syllable < numSyllables; syllable++) {
        const Vowel &vowel = vowels[mood == MOOD_PAIN ? 0 : random.Below(5)];
        // A single syllable would divide by zero here, so it takes the middle of the fall instead.
        const float progress = numSyllables > 1 ? float(syllable) / float(numSyllables - 1) : 0.5f;
        const float pitch = throat.pitch * manner.pitch * (1.0f + (manner.fall - 1.0f) * progress) *
                            (1.0f + random.Between(-manner.melody, manner.melody));
        const bool isLast = syllable == numSyllables - 1;
        const float length = manner.syllable * random.Between(0.8f, 1.25f) * (isLast ? 1.5f : 1.0f);
        const float consonant = mood == MOOD_PAIN ? 0.0f : random.Between(0.02f, 0.06f);
        const float hiss = random.Between(1500.0f, 5000.0f);
        BandFilter teeth;
        for(size_t i = 0; i < Samples(length); i++) {
            const float t = float(i) / SOUND_RATE, left = length - t;
            const float glide = 0.004f;
            // Each sample goes 0.4% of the way that is left, about 63% of it in 11 ms, so vowels
            // slide instead of jumping.
            mouth.low += glide * (vowel.low - mouth.low);
            mouth.high += glide * (vowel.high - mouth.high);
            time += 1.0f / SOUND_RATE;
            const float bend = mood == MOOD_PAIN ? 1.0f - 0.35f * t / length : 1.0f + 0.05f * std::sin(PI * t / length);
            phase += pitch * bend * (1.0f + throat.trembling * std::sin(2.0f * PI * 6.0f * time)) / SOUND_RATE;
            phase -= std::floor(phase);
            // The folds open slowly and shut at once.
            const float breath = random.Between(-1.0f, 1.0f);
            // Climbs from -0.34 to about 0.67 at phase 0.6, then drops back in one step; that edge
            // holds many of the overtones that the filters pick out.
            const float folds = (phase < 0.6f ? phase * phase * 2.8f - 0.34f : -0.34f) + breath * manner.roughness;
            const float loud = std::min({ std::max(t - consonant, 0.0f) / 0.025f, left / 0.05f, 1.0f });
            const float voiced = first.Next(folds, mouth.low * throat.size, 6.0f) +
                                 0.7f * second.Next(folds, mouth.high * throat.size, 9.0f) +
                                 0.35f * third.Next(folds, 2600.0f * throat.size, 9.0f) + 0.12f * folds;
            // Half an arch of hiss, silent at both ends. In pain the consonant has length 0, and
            // the comparison keeps the division by it from being reached.
            const float spoken =
                t < consonant ? teeth.Next(breath, hiss, 2.0f) * 0.35f * std::sin(PI * t / consonant) : 0.0f;
            wave.push_back(voiced * loud + spoken);
        }
        if(!isLast && random.Chance(0.2f) && mood != MOOD_PAIN) // between two words
            wave.resize(wave.size() + Samples(0.06f), 0.0f);
    }
    return HighPass(LowPass(std::move(wave), 4200.0f), 90.0f); // the folds alone buzz like a reed
}

} // namespace democity
