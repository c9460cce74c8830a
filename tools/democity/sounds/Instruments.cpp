#include "sounds/Instruments.h"

#include "base/Vector.h"

#include <algorithm>
#include <array>

namespace democity {

namespace {
// What is blown, bowed, struck or switched on: overtones that fall off with their number, at first slowly, later
// faster.
struct Voice {
    float slope, laterSlope; // the nth one is as loud as n to the power of minus this
    float shine;             // seconds from the first to the later
    float even;              // loudness of the even ones
    float attack, decay;     // seconds; without a decay it goes on until it ends
    float vibrato;           // share of the pitch
    float width;             // see GetWidth
    float knock, knockAt;    // a short ringing of its own when it begins, and how many times as high
    float breath;
};
} // namespace

// A table to be read down its columns.
// clang-format off
static const Voice voices[] = {
    //slope later shine  even  attack  decay  vibrato width    knock  at     breath
    {}, // NOBODY
    {}, // STEEL_STRING: plucked
    {}, // MUTED_STRING: plucked
    { 0.9f, 2.4f, 0.12f, 0.9f, 0.003f, 0.9f,  0,      0,       0,     1,     0     }, // BASS
    { 1.5f, 3,    0.08f, 0.7f, 0.008f, 0.45f, 0,      0,       0,     1,     0     }, // UPRIGHT
    { 0.7f, 1.9f, 0.09f, 0.8f, 0.003f, 0.5f,  0,      0,       0,     1,     0     }, // SYNTH_BASS
    { 1,    1.3f, 0.4f,  1,    0.003f, 2,     0,      0,       0,     1,     0     }, // POWER_CHORD
    { 1.9f, 3.4f, 0.35f, 0.6f, 0.002f, 1.1f,  0,      0.0015f, 0.22f, 7,     0     }, // ELECTRIC_PIANO
    { 1.1f, 1.3f, 0.1f,  0.8f, 0.008f, 0,     0,      0.003f,  0.1f,  4,     0     }, // ORGAN
    { 1.5f, 1.2f, 0.8f,  1,    0.25f,  0,     0,      0.005f,  0,     1,     0     }, // PAD
    { 1.1f, 1,    0.4f,  0.9f, 0.12f,  0,     0.003f, 0.004f,  0,     1,     0     }, // BOWS
    { 0.8f, 0.8f, 1,     0.9f, 0.03f,  0,     0,      0.005f,  0,     1,     0     }, // ACCORDION
    { 0.9f, 1.7f, 0.25f, 1,    0.003f, 0.5f,  0,      0.006f,  0,     1,     0     }, // SYNTH
    { 4,    5,    0.1f,  0.3f, 0.002f, 0.28f, 0,      0,       0.4f,  3.93f, 0     }, // BARS
    { 3.5f, 5,    0.4f,  0.3f, 0.002f, 1.3f,  0,      0.002f,  0.25f, 4,     0     }, // VIBES
    { 2.6f, 4,    0.2f,  0.5f, 0.002f, 0.6f,  0,      0.002f,  0.4f,  5.4f,  0     }, // GLASS
    { 2.2f, 2,    0.3f,  0.7f, 0.04f,  0,     0.006f, 0,       0,     1,     0.05f }, // FLUTE
    { 1.3f, 1.1f, 0.3f,  0.8f, 0.03f,  0,     0.007f, 0,       0,     1,     0.04f }, // SAXOPHONE
    { 1.4f, 0.9f, 0.06f, 1,    0.025f, 0,     0.003f, 0.003f,  0,     1,     0     }, // BRASS
    { 0.9f, 1.1f, 0.5f,  0.8f, 0.005f, 3,     0.008f, 0,       0,     1,     0     }, // SOLO_GUITAR
    { 1,    0.9f, 0.3f,  0.9f, 0.05f,  0,     0.007f, 0,       0,     1,     0     }, // FIDDLE
};
// clang-format on
static_assert(std::size(voices) == NUM_INSTRUMENTS, "one row for each instrument, in that order");

float GetWidth(Instrument instrument) { return voices[instrument].width; }

static constexpr size_t TURN = 1024; // samples of one wave of a sound

static const std::array<float, TURN> &GetSine() {
    static const std::array<float, TURN> sine = [] {
        std::array<float, TURN> turn;
        for(size_t i = 0; i < TURN; i++)
            turn[i] = std::sin(2.0f * PI * float(i) / float(TURN));
        return turn;
    }();
    return sine;
}

// One wave with all its overtones that the file can hold. The last value is the first one again.
static std::array<float, TURN + 1> MixOvertones(float hz, float slope, float even) {
    const size_t number = std::clamp<size_t>(size_t(SOUND_RATE * 0.47f / hz), 1, 48);
    std::array<float, TURN + 1> wave = {};
    float power = 0.0f;
    for(size_t n = 1; n <= number; n++) {
        const float loudness = std::pow(float(n), -slope) * (n % 2 ? 1.0f : even);
        power += loudness * loudness;
        for(size_t i = 0; i < TURN; i++)
            wave[i] += loudness * GetSine()[n * i % TURN];
    }
    for(float &v : wave)
        v /= std::sqrt(power);
    wave[TURN] = wave[0];
    return wave;
}

static Wave Sound(const Voice &voice, float hz, float seconds) {
    const float RELEASE = 0.07f;
    const auto early = MixOvertones(hz, voice.slope, voice.even), late = MixOvertones(hz, voice.laterSlope, voice.even);
    const float length = seconds + RELEASE;
    Wave wave(Samples(length));
    float phase = 0.0f, left = 1.0f, shine = 1.0f, swing = 0.0f;
    const float fades = voice.decay > 0.0f ? std::exp(-1.0f / (voice.decay * SOUND_RATE)) : 1.0f;
    const float dulls = std::exp(-1.0f / (voice.shine * SOUND_RATE));
    for(size_t i = 0; i < wave.size(); i++) {
        const float t = float(i) / SOUND_RATE;
        if(i % 64 == 0 && voice.vibrato > 0.0f) // nobody begins with it
            swing = voice.vibrato * std::clamp((t - 0.15f) * 4.0f, 0.0f, 1.0f) * std::sin(2.0f * PI * 5.4f * t);
        phase += hz * (1.0f + swing) / SOUND_RATE;
        phase -= float(int(phase));
        const float place = phase * float(TURN);
        const size_t at = std::min(size_t(place), TURN - 1);
        const float part = place - float(at);
        const float first = early[at] + part * (early[at + 1] - early[at]);
        const float later = late[at] + part * (late[at + 1] - late[at]);
        left *= fades;
        shine *= dulls;
        wave[i] =
            (later + shine * (first - later)) * left * std::min({ t / voice.attack, (length - t) / RELEASE, 1.0f });
    }
    if(voice.knock > 0.0f && hz * voice.knockAt < SOUND_RATE * 0.45f)
        Add(wave, Shape(Tone(0.12f, hz * voice.knockAt), 0.001f, 0.02f), 0.0f, voice.knock);
    if(voice.breath > 0.0f)
        Add(wave, Shape(Band(Noise(length, uint64_t(hz)), hz * 2.0f, 1.0f), voice.attack, length), 0.0f,
            voice.breath * 3.0f);
    return wave;
}

static Wave Sound(Instrument instrument, float hz, float seconds) {
    switch(instrument) {
    case NOBODY: return {};
    case STEEL_STRING: return Shape(Pluck(seconds + 0.5f, hz, 0.35f), 0.001f, seconds + 0.25f) * 2.0f;
    case MUTED_STRING: return Shape(Pluck(0.2f, hz, 0.25f), 0.001f, 0.05f) * 2.5f;
    case POWER_CHORD: {
        const Voice &voice = voices[instrument];
        const Wave both =
            Sound(voice, hz, seconds) + Sound(voice, hz * 1.4983f, seconds) + Sound(voice, hz * 2.0f, seconds);
        return LowPass(Drive(both, 2.5f), 4200.0f);
    }
    case SOLO_GUITAR: return LowPass(Drive(Sound(voices[instrument], hz, seconds), 3.0f), 4500.0f);
    default: return Sound(voices[instrument], hz, seconds);
    }
}

// All of them are equally loud, at their loudest: so the volumes of a song say who stands in front.
Wave PlayNote(Instrument instrument, float hz, float seconds) {
    const float LOUDNESS = 0.5f;
    Wave wave = Sound(instrument, hz, seconds);
    const size_t moment = Samples(0.08f);
    float loudest = 1e-6f, power = 0.0f;
    for(size_t i = 0; i < wave.size(); i++) {
        power += wave[i] * wave[i];
        if((i + 1) % moment == 0 || i + 1 == wave.size()) {
            loudest = std::max(loudest, power / float(moment));
            power = 0.0f;
        }
    }
    return std::move(wave) * (LOUDNESS / std::sqrt(loudest));
}

Wave PlayDrum(Drum drum) {
    switch(drum) {
    case KICK:
        return Drive(Shape(Tone(0.3f, 150.0f, 44.0f), 0.001f, 0.1f), 1.6f) +
               Shape(Band(Noise(0.02f, 601), 3000.0f, 0.7f), 0.0f, 0.003f);
    case SNARE:
        return Shape(HighPass(Noise(0.25f, 602), 900.0f), 0.0005f, 0.06f) * 0.8f +
               Shape(Tone(0.15f, 230.0f, 180.0f), 0.0005f, 0.035f) * 0.8f;
    case BRUSH: return Shape(Band(Noise(0.3f, 603), 2600.0f, 0.5f), 0.03f, 0.06f) * 1.2f;
    case CLAP: {
        const Wave hand = Shape(Band(Noise(0.03f, 604), 1300.0f, 0.9f), 0.0003f, 0.006f) * 2.0f;
        Wave wave = Shape(Band(Noise(0.25f, 605), 1500.0f, 0.8f), 0.0005f, 0.06f) * 1.4f;
        Add(wave, hand, 0.0f);
        Add(wave, hand, 0.011f);
        Add(wave, hand, 0.021f);
        return wave;
    }
    case RIM: return Shape(Tone(0.06f, 1650.0f), 0.0003f, 0.007f) + Shape(Tone(0.08f, 520.0f), 0.0003f, 0.012f) * 0.7f;
    case TOM:
        return Shape(Tone(0.35f, 150.0f, 95.0f), 0.001f, 0.1f) +
               Shape(HighPass(Noise(0.05f, 606), 1500.0f), 0.0f, 0.01f) * 0.3f;
    case HAT: return Shape(HighPass(Noise(0.08f, 607), 7000.0f), 0.0003f, 0.017f) * 1.2f;
    case OPEN_HAT: return Shape(HighPass(Noise(0.35f, 608), 6500.0f), 0.0005f, 0.1f);
    case RIDE:
        return Shape(HighPass(Noise(0.8f, 609), 6000.0f), 0.0003f, 0.18f) * 0.4f +
               Shape(Tone(0.5f, 3140.0f) + Tone(0.5f, 4730.0f), 0.0003f, 0.09f) * 0.1f;
    case CRASH: return Shape(HighPass(Noise(2.0f, 610), 3500.0f), 0.001f, 0.5f) * 0.9f;
    case SHAKER: return Shape(HighPass(Noise(0.1f, 611), 5000.0f), 0.018f, 0.018f);
    case TAMBOURINE: {
        Wave wave = Shape(HighPass(Noise(0.2f, 612), 5500.0f), 0.001f, 0.04f);
        for(const float hz : { 5200.0f, 6900.0f, 8300.0f })
            Add(wave, Shape(Tone(0.2f, hz), 0.001f, 0.05f), 0.0f, 0.15f);
        return wave;
    }
    case CONGA:
        return Shape(Tone(0.25f, 235.0f, 205.0f), 0.0005f, 0.06f) +
               Shape(Band(Noise(0.03f, 613), 1100.0f, 1.0f), 0.0f, 0.006f);
    case NO_DRUM:
    case NUM_DRUMS: break;
    }
    return {};
}

} // namespace democity
