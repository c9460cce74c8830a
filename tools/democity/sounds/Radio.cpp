#include "sounds/Radio.h"

#include "base/Vector.h"
#include "sounds/Voices.h"

#include <algorithm>
#include <array>
#include <map>

namespace democity {

enum Instrument { NOBODY, STRING, MUTED_STRING, ORGAN, PAD, BARS, REED, BASS, SYNTH_BASS, GLASS };

// One writer of songs, and what each station likes. Patterns are the sixteenths of a bar.
struct Style {
    float tempo; // quarters a minute
    int key;     // half tones from a'
    bool isMinor;
    std::array<int, 4> chords; // steps of the scale, one bar each
    Instrument bass, comp, lead;
    const char *bassBeats, *compBeats;
    const char *kick, *snare, *hat;
    float swing; // share of a sixteenth that every second one comes late
    float room;
    float leadiness; // share of the lead's places that it takes
};
static const Style styles[NUM_SONGS] = {
    { 104,
      -9,
      false,
      { 0, 4, 5, 3 },
      BASS,
      STRING,
      BARS,
      "x..x..x.x..x..x.",
      "..x...x...x...x.",
      "x.......x.x.....",
      "....x.......x...",
      "x.x.x.x.x.x.x.x.",
      0.0f,
      0.2f,
      0.6f },
    { 84,
      -4,
      false,
      { 0, 3, 0, 4 },
      BASS,
      MUTED_STRING,
      ORGAN,
      "x.....x.x...x...",
      "..x...x...x...x.",
      "........x.......",
      "........x.......",
      "x.x.x.x.x.x.x.x.",
      0.12f,
      0.25f,
      0.45f },
    { 92,
      -7,
      true,
      { 0, 3, 5, 4 },
      BASS,
      ORGAN,
      REED,
      "x..x....x.x.....",
      "x.....x...x.....",
      "x..x....x.......",
      "....x.......x..x",
      "x.xxx.x.x.xxx.x.",
      0.3f,
      0.2f,
      0.5f },
    { 132,
      -5,
      true,
      { 0, 5, 2, 6 },
      SYNTH_BASS,
      STRING,
      REED,
      "x.x.x.x.x.x.x.x.",
      "x..x..x.x..x..x.",
      "x.....x.x.......",
      "....x.......x...",
      "x.x.x.x.x.x.x.x.",
      0.0f,
      0.1f,
      0.55f },
    { 76,
      -9,
      false,
      { 0, 5, 3, 4 },
      BASS,
      STRING,
      BARS,
      "x.......x.......",
      "x.x.x.x.x.x.x.x.",
      "................",
      "................",
      "................",
      0.0f,
      0.5f,
      0.5f },
    { 122,
      -12,
      true,
      { 0, 0, 5, 6 },
      SYNTH_BASS,
      GLASS,
      BARS,
      "..x...x...x...x.",
      "x..x..x...x..x..",
      "x...x...x...x...",
      "....x.......x...",
      "..x...x...x...x.",
      0.0f,
      0.25f,
      0.4f },
    { 96,
      -9,
      false,
      { 0, 3, 0, 4 },
      NOBODY,
      NOBODY,
      NOBODY,
      "................",
      "................",
      "................",
      "................",
      "................",
      0.0f,
      0.1f,
      0.0f }, // they talk
    { 66,
      -11,
      true,
      { 0, 5, 3, 4 },
      BASS,
      PAD,
      GLASS,
      "x.......x.....x.",
      "x...............",
      "x.........x.....",
      "........x.......",
      "x...x...x...x.x.",
      0.25f,
      0.5f,
      0.35f },
    { 112,
      -2,
      false,
      { 0, 3, 4, 0 },
      BASS,
      STRING,
      REED,
      "x.......x.......",
      "....x.x.....x.x.",
      "x.......x.......",
      "....x.......x...",
      "..x...x...x...x.",
      0.15f,
      0.15f,
      0.6f },
    { 72,
      -9,
      false,
      { 0, 5, 3, 4 },
      BASS,
      PAD,
      BARS,
      "x...............",
      "x...............",
      "................",
      "................",
      "................",
      0.0f,
      0.6f,
      0.3f },
    { 63,
      -12,
      true,
      { 0, 5, 3, 6 },
      BASS,
      PAD,
      GLASS,
      "x...............",
      "x...............",
      "................",
      "................",
      "................",
      0.0f,
      0.7f,
      0.4f },
    { 88,
      -7,
      true,
      { 0, 3, 4, 0 },
      MUTED_STRING,
      PAD,
      STRING,
      "x...x...x...x.x.",
      "x...............",
      "................",
      "................",
      "................",
      0.0f,
      0.5f,
      0.3f },
};

static int HalfTones(const Style &style, int step) {
    static const int major[] = { 0, 2, 4, 5, 7, 9, 11 }, minor[] = { 0, 2, 3, 5, 7, 8, 10 };
    const int octave = step >= 0 ? step / 7 : -((6 - step) / 7);
    return style.key + 12 * octave + (style.isMinor ? minor : major)[step - 7 * octave];
}

static float Hz(int halfTones) { return 440.0f * std::pow(2.0f, float(halfTones) / 12.0f); }

static Wave PlayNote(Instrument instrument, float hz, float seconds) {
    switch(instrument) {
    case STRING: return Shape(Pluck(seconds + 0.3f, hz, 0.4f), 0.001f, seconds + 0.2f);
    case MUTED_STRING: return Shape(Pluck(0.25f, hz, 0.7f), 0.001f, 0.06f);
    case ORGAN:
        return Shape(Tone(seconds, hz) + Tone(seconds, hz * 2.0f) * 0.5f + Tone(seconds, hz * 3.0f) * 0.3f, 0.02f,
                     4.0f) *
               0.5f;
    case PAD:
        return Shape(LowPass(Buzz(seconds + 0.6f, hz, 6) + Buzz(seconds + 0.6f, hz * 1.004f, 6), 900.0f), 0.5f,
                     seconds) *
               0.5f;
    case BARS: return Shape(Tone(0.9f, hz), 0.002f, 0.22f) + Shape(Tone(0.08f, hz * 3.9f), 0.001f, 0.015f) * 0.3f;
    case REED: return Shape(LowPass(Buzz(seconds, hz, 9), 2200.0f), 0.03f, seconds + 0.3f) * 0.7f;
    case GLASS: return Shape(Tone(1.6f, hz) + Tone(1.6f, hz * 2.76f) * 0.25f, 0.004f, 0.4f);
    case BASS: return Shape(LowPass(Buzz(seconds, hz, 5), 500.0f), 0.006f, 0.35f) * 1.6f;
    case SYNTH_BASS: return Shape(LowPass(Buzz(seconds, hz, 12), 800.0f), 0.003f, 0.2f) * 1.3f;
    case NOBODY: break;
    }
    return {};
}

// Two who never run out of things to say about birds.
static Wave MakeTalk(float length) {
    Wave loop = Silence(length);
    Random random("talk");
    bool isHer = false;
    float at = 0.3f;
    while(at < length - 2.0f) {
        const Wave line = Speak(isHer ? SPEAKER_WOMAN : SPEAKER_MAN, random.Chance(0.15f) ? MOOD_ANGER : MOOD_CALM,
                                500 + random.Next() % 500, 5 + random.Below(14));
        const float duration = float(line.size()) / SOUND_RATE;
        if(at + duration > length - 0.5f)
            break;
        Add(loop, line, at);
        at += duration + random.Between(0.15f, 0.7f);
        isHer = !isHer;
    }
    return loop;
}

// The second one is a fourth higher, and begins with another chord.
static Style ChooseStyle(int number, int version) {
    Style style = styles[number];
    style.key += version * (style.key < -6 ? 5 : -7);
    std::rotate(style.chords.begin(), style.chords.begin() + version, style.chords.end());
    return style;
}

Wave MakeSong(int number, int version) {
    const Style style = ChooseStyle(number, version);
    Random random("song", uint64_t(number + NUM_SONGS * version));
    const float bar = 240.0f / style.tempo, sixteenth = bar / 16.0f;
    const int numBars = std::max(int(40.0f / (bar * 8.0f) + 0.5f), 1) * 8;
    Wave loop = Silence(bar * float(numBars));

    // The same note comes again and again: it is played once.
    std::map<std::pair<int, int>, Wave> played;
    const auto play = [&](Instrument instrument, int note, float seconds, float at, float volume) {
        Wave &wave = played[{ int(instrument) * 16 + int(seconds / sixteenth), note }];
        if(wave.empty())
            wave = PlayNote(instrument, Hz(note), seconds);
        AddRound(loop, wave, at, volume);
    };
    const Wave kick = Shape(Tone(0.25f, 120.0f, 45.0f), 0.002f, 0.08f);
    const Wave snare = Shape(Band(Noise(0.2f, 601), 1800.0f, 0.5f), 0.001f, 0.05f) * 1.3f +
                       Shape(Tone(0.1f, 190.0f), 0.001f, 0.03f) * 0.6f;
    const Wave hat = Shape(HighPass(Noise(0.06f, 602), 6000.0f), 0.0005f, 0.012f);

    // A tune of two bars, its answer, and both again: people remember that.
    int tune[4][16];
    for(auto &part : tune) {
        int step = 7 + random.Below(3);
        for(int i = 0; i < 16; i++) {
            step = std::clamp(step + random.Below(5) - 2, 4, 13);
            const bool isOnBeat = i % 4 == 0;
            part[i] = random.Chance(style.leadiness * (isOnBeat ? 1.0f : i % 2 ? 0.15f : 0.6f)) ? step : -1;
        }
    }
    for(int b = 0; b < numBars; b++) {
        const int chord = style.chords[size_t(b) % 4];
        const bool isQuiet = b % 16 >= 12 && numBars > 8; // a breath before it begins again
        for(int i = 0; i < 16; i++) {
            const size_t beat = size_t(i);
            const float at = bar * float(b) + sixteenth * (float(i) + (i % 2 ? style.swing : 0.0f));
            if(style.kick[beat] == 'x' && !isQuiet)
                AddRound(loop, kick, at, 0.9f);
            if(style.snare[beat] == 'x')
                AddRound(loop, snare, at, isQuiet ? 0.2f : 0.4f);
            if(style.hat[beat] == 'x')
                AddRound(loop, hat, at, i % 4 ? 0.12f : 0.2f);
            if(style.bassBeats[beat] == 'x')
                play(style.bass, HalfTones(style, chord + (i >= 8 && b % 2 ? 4 : 0)) - 24, sixteenth * 3.0f, at, 0.6f);
            if(style.compBeats[beat] == 'x') {
                const float length = style.comp == PAD ? bar : sixteenth * 3.0f;
                for(const int third : { 0, 2, 4 })
                    play(style.comp, HalfTones(style, chord + third), length, at + 0.006f * float(third), 0.22f);
            }
            // On the beat the tune keeps to the chord.
            int step = isQuiet ? -1 : tune[b % 2 + (b / 4 % 2) * 2][i];
            if(step >= 0 && i % 8 == 0)
                step += ((chord - step) % 2 + 2) % 2;
            if(step >= 0)
                play(style.lead, HalfTones(style, step), sixteenth * 3.0f, at, 0.35f);
        }
    }
    const size_t length = loop.size();
    loop = Round(loop, [&style](Wave wave) { return Room(std::move(wave), style.room, 0.9f); });
    loop.resize(length);
    return Drive(loop, 0.7f);
}

static void FadeOut(Wave &wave, float seconds) {
    const size_t length = std::min(Samples(seconds), wave.size());
    for(size_t i = 0; i < length; i++)
        wave[wave.size() - 1 - i] *= float(i) / float(length);
}

static Wave Announce(int station, int song) {
    const eSpeaker who = station % 2 ? SPEAKER_WOMAN : SPEAKER_MAN;
    const uint64_t line = uint64_t(700 + station * 4 + song);
    Wave words = Speak(who, MOOD_CALM, line, 7 + station % 4);
    Add(words, Speak(who, MOOD_CALM, line + 50, 4 + song * 3), float(words.size()) / SOUND_RATE + 0.25f);
    return words * 1.6f;
}

Wave MakeTape(int station) {
    if(styles[station].comp == NOBODY)
        return MakeTalk(80.0f);
    Wave tape;
    for(const int song : { 0, 1 }) {
        Wave music = MakeSong(station, song);
        FadeOut(music, 2.5f);
        Add(tape, music, float(tape.size()) / SOUND_RATE);
        Add(tape, Announce(station, song), float(tape.size()) / SOUND_RATE - 1.0f); // into its last notes
        tape.resize(tape.size() + Samples(0.3f), 0.0f);
    }
    return tape;
}

} // namespace democity
