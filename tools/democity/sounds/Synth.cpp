#include "sounds/Synth.h"

#include "base/Vector.h"
#include "formats/Problem.h"

#include <algorithm>

namespace democity {

constexpr float TURN = 2.0f * PI;

Wave Silence(float seconds) { return Wave(Samples(seconds), 0.0f); }

Wave Noise(float seconds, uint64_t seed) {
    Random random("noise", seed);
    Wave wave(Samples(seconds));
    for(float &v : wave)
        v = random.Between(-1.0f, 1.0f);
    return wave;
}

Wave Tone(float seconds, float hz, float toHz) {
    Wave wave(Samples(seconds));
    const double growth = toHz > 0.0f ? std::pow(double(toHz / hz), 1.0 / double(wave.size())) : 1.0;
    double phase = 0.0, step = double(hz) / SOUND_RATE;
    for(float &v : wave) {
        v = float(std::sin(phase * 2.0 * 3.14159265358979));
        phase += step;
        step *= growth;
    }
    return wave;
}

Wave Buzz(float seconds, float hz, int numPartials) {
    Wave wave = Silence(seconds);
    for(int i = 1; i <= numPartials && hz * float(i) < SOUND_RATE * 0.45f; i++)
        Add(wave, Tone(seconds, hz * float(i)), 0.0f, 1.0f / float(i));
    return wave;
}

// A burst of noise runs round a loop as long as the string; each time it loses some of its sharpness.
Wave Pluck(float seconds, float hz, float softness) {
    const size_t period = std::max<size_t>(size_t(SOUND_RATE / hz + 0.5f), 2);
    Wave string = LowPass(Noise(float(period + 1) / SOUND_RATE, uint64_t(hz)), 6000.0f - 4500.0f * softness);
    string.resize(period);
    Wave wave(Samples(seconds));
    for(size_t i = 0; i < wave.size(); i++) {
        float &here = string[i % period];
        wave[i] = here;
        here = 0.996f * 0.5f * (here + string[(i + 1) % period]);
    }
    return wave;
}

// ---------------------------------------------------------------- filters

Wave LowPass(Wave wave, float hz) {
    const float share = 1.0f - std::exp(-TURN * hz / SOUND_RATE);
    float first = 0.0f, second = 0.0f;
    for(float &v : wave) {
        first += share * (v - first);
        second += share * (first - second);
        v = second;
    }
    return wave;
}

Wave HighPass(Wave wave, float hz) {
    const Wave low = LowPass(wave, hz);
    for(size_t i = 0; i < wave.size(); i++)
        wave[i] -= low[i];
    return wave;
}

float BandFilter::Next(float in, float hz, float q) {
    const float g = std::tan(PI * std::min(hz / SOUND_RATE, 0.45f));
    const float band = (m_first + g * (in - m_second)) / (1.0f + g * (g + 1.0f / q));
    const float low = m_second + g * band;
    m_first = 2.0f * band - m_first;
    m_second = 2.0f * low - m_second;
    return band / q;
}

Wave Band(Wave wave, float hz, float q) {
    BandFilter filter;
    for(float &v : wave)
        v = filter.Next(v, hz, q);
    return wave;
}

Wave Shape(Wave wave, float attack, float decay) {
    const float END = 0.004f; // seconds; whatever is left there would click
    for(size_t i = 0; i < wave.size(); i++) {
        const float t = float(i) / SOUND_RATE, left = float(wave.size() - i) / SOUND_RATE;
        const float rise = attack > 0.0f ? std::min(t / attack, 1.0f) : 1.0f;
        wave[i] *= rise * std::exp(-std::max(t - attack, 0.0f) / decay) * std::min(left / END, 1.0f);
    }
    return wave;
}

// Four echoes that feed themselves, at lengths without a common measure.
Wave Room(Wave wave, float share, float seconds) {
    const float delays[] = { 0.0297f, 0.0371f, 0.0411f, 0.0437f };
    Wave echo = Silence(float(wave.size()) / SOUND_RATE + seconds);
    wave.resize(echo.size(), 0.0f);
    for(const float delay : delays) {
        const size_t length = Samples(delay);
        const float kept = std::pow(0.001f, delay / seconds);
        Wave line(length, 0.0f);
        float dull = 0.0f;
        for(size_t i = 0; i < wave.size(); i++) {
            float &here = line[i % length];
            dull += 0.5f * (here - dull);
            echo[i] += here * 0.25f;
            here = wave[i] + dull * kept;
        }
    }
    for(size_t i = 0; i < wave.size(); i++)
        wave[i] += share * echo[i];
    return wave;
}

Wave Drive(Wave wave, float amount) {
    for(float &v : wave)
        v = std::tanh(v * amount);
    return wave;
}

// ---------------------------------------------------------------- mixing

void Add(Wave &to, const Wave &what, float at, float volume) {
    const size_t start = Samples(at);
    if(to.size() < start + what.size())
        to.resize(start + what.size(), 0.0f);
    for(size_t i = 0; i < what.size(); i++)
        to[start + i] += what[i] * volume;
}

void AddRound(Wave &loop, const Wave &what, float at, float volume) {
    const size_t start = Samples(at);
    for(size_t i = 0; i < what.size(); i++)
        loop[(start + i) % loop.size()] += what[i] * volume;
}

Wave operator+(Wave a, const Wave &b) {
    Add(a, b);
    return a;
}

Wave operator*(Wave wave, float volume) {
    for(float &v : wave)
        v *= volume;
    return wave;
}

Bytes WriteWave(const Wave &wave, bool isLoop) {
    const float LOUDEST = 0.9f, AVERAGE = 0.2f;
    float peak = 1e-6f;
    double power = 1e-12;
    for(const float v : wave) {
        peak = std::max(peak, std::abs(v));
        power += double(v) * double(v);
    }
    Require(std::isfinite(power), "a sound has no end to its loudness");
    float scale = LOUDEST / peak;
    if(isLoop)
        scale = std::min(scale, AVERAGE / float(std::sqrt(power / double(wave.size()))));

    ByteWriter file;
    const uint32_t size = uint32_t(wave.size() * 2);
    file.Letters("RIFF"), file.U32(36 + size), file.Letters("WAVEfmt ");
    file.U32(16), file.U16(1), file.U16(1), file.U32(SOUND_RATE), file.U32(SOUND_RATE * 2), file.U16(2), file.U16(16);
    file.Letters("data"), file.U32(size);
    for(const float v : wave)
        file.U16(uint32_t(int32_t(std::lround(v * scale * 32767.0f))) & 0xFFFF);
    return file.Take();
}

} // namespace democity
