#pragma once

#include "base/Random.h"
#include "formats/Bytes.h"

#include <algorithm>
#include <cmath>
#include <vector>

// A small studio: every sound of the town is put together from these. Values go from about -1 to 1; how loud a file
// becomes is decided when it is written.
namespace democity {

constexpr int SOUND_RATE = 22050;
using Wave = std::vector<float>;
struct Stereo {
    Wave left, right;
};

// Lets a band of frequencies pass; the band may move while it works.
class BandFilter {
public:
    float Next(float in, float hz, float q);

private:
    float m_first = 0.0f, m_second = 0.0f;
};

inline size_t Samples(float seconds) { return size_t(seconds * SOUND_RATE); }
inline float GetPitch(int halfTones) { return 440.0f * std::pow(2.0f, float(halfTones) / 12.0f); } // Hz, from a'
inline float GetLength(const Wave &wave) { return float(wave.size()) / SOUND_RATE; }               // seconds

// ---- sources
Wave Silence(float seconds);
Wave Noise(float seconds, uint64_t seed);
Wave Tone(float seconds, float hz, float toHz = 0.0f);    // a sine; glides when it has an end
Wave Buzz(float seconds, float hz, int numPartials = 10); // a reed or a horn
Wave Pluck(float seconds, float hz, float softness);      // a string

// ---- what is done to them
Wave LowPass(Wave wave, float hz);
Wave HighPass(Wave wave, float hz);
Wave Band(Wave wave, float hz, float q);
Wave Shape(Wave wave, float attack, float decay); // seconds: until it is full, and until a third of it is left
Wave Room(Wave wave, float share, float seconds); // with the walls around it; longer by that
Wave Drive(Wave wave, float amount);              // rounds off what is too loud

// ---- putting together
void Add(Wave &to, const Wave &what, float at = 0.0f, float volume = 1.0f); // makes it longer where needed
void AddRound(Wave &loop, const Wave &what, float at, float volume = 1.0f); // what passes the end goes on at the start
Wave operator+(Wave a, const Wave &b);
Wave operator*(Wave wave, float volume);

// A filter for a loop: it hears the end before the start, so that nothing clicks where they meet.
template <class Filter>
Wave Round(const Wave &loop, const Filter &filter) {
    const long before = long(std::min(loop.size(), Samples(2.0f)));
    Wave longer(loop.end() - before, loop.end());
    longer.insert(longer.end(), loop.begin(), loop.end());
    longer = filter(std::move(longer));
    return Wave(longer.begin() + before, longer.begin() + before + long(loop.size()));
}

// 16 bits. What happens once is as loud as its loudest moment, what goes on as loud as it is on average,
// both sides together.
Bytes WriteWave(const Wave &wave, bool isLoop);
Bytes WriteWave(const Stereo &sound);

} // namespace democity
