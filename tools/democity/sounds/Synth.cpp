/*
 * The tools that instruments and effects are built from: sources make a Wave, filters take one by
 * value and give it back changed, Add lays one over another, and WriteWave turns the result into
 * the bytes of a 16-bit WAV file. Times are in seconds and become samples through Samples.
 * Loudness is free on the way, since WriteChannels measures the finished sound and scales it.
 */
#include "sounds/Synth.h"

#include "base/Problem.h"
#include "base/Vector.h"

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
    // The pitch grows by the same factor with each sample, so a glide from 200 to 100 Hz is at 141
    // halfway. Without a toHz above 0 it stays.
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
    // Partials stop below half the sound rate; above it they would come back as false, lower
    // tones.
    for(int i = 1; i <= numPartials && hz * float(i) < SOUND_RATE * 0.45f; i++)
        Add(wave, Tone(seconds, hz * float(i)), 0.0f, 1.0f / float(i));
    return wave;
}

// A burst of noise runs round a loop as long as the string; each time it loses some of its sharpness.
Wave Pluck(float seconds, float hz, float softness) {
    const float HALF = 0.5f; // samples that the loss of sharpness takes
    const float exact = SOUND_RATE / hz - HALF;
    // The 0.2 keeps the rest between 0.2 and 1.2 samples, where the filter behaves well. An exact
    // length of 100.5 gives a period of 100, a rest of 0.5 and a turn of 0.333.
    const size_t period = std::max<size_t>(size_t(exact - 0.2f), 2);
    // The rest of the way, less than a sample and a half, is made by a filter: a string that is cut to whole samples is
    // out of tune.
    const float rest = exact - float(period), turn = (1.0f - rest) / (1.0f + rest);
    Wave string = LowPass(Noise(float(period + 1) / SOUND_RATE, uint64_t(hz)), 9000.0f - 7500.0f * softness);
    string.resize(period);
    Wave wave(Samples(seconds));
    float before = 0.0f, in = 0.0f, out = 0.0f;
    for(size_t i = 0, at = 0; i < wave.size(); i++) {
        float &here = string[at];
        wave[i] = here;
        // The mean of two neighbours dulls the string and 0.996 lets it die away.
        const float soft = 0.996f * 0.5f * (here + before);
        before = here;
        // `in` must still be the soft value of the sample before, so it is replaced only
        // afterwards.
        out = turn * soft + in - turn * out;
        in = soft;
        here = out;
        at = at + 1 < period ? at + 1 : 0;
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
    // The copy is filtered and taken away from the original, which leaves what LowPass would
    // remove.
    const Wave low = LowPass(wave, hz);
    for(size_t i = 0; i < wave.size(); i++)
        wave[i] -= low[i];
    return wave;
}

float BandFilter::Next(float in, float hz, float q) {
    // The tangent grows without limit towards half the sound rate, hence the bound. The filter's
    // state stays between calls, so hz and q may change from sample to sample.
    const float g = std::tan(PI * std::min(hz / SOUND_RATE, 0.45f));
    const float band = (m_first + g * (in - m_second)) / (1.0f + g * (g + 1.0f / q));
    const float low = m_second + g * band;
    m_first = 2.0f * band - m_first;
    m_second = 2.0f * low - m_second;
    // The band is q times as loud at its centre; this brings it back to 1.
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
        // After the attack the sound falls to 37 percent in each `decay` seconds.
        wave[i] *= rise * std::exp(-std::max(t - attack, 0.0f) / decay) * std::min(left / END, 1.0f);
    }
    return wave;
}

// Four echoes that feed themselves, at lengths without a common measure, then two that blur them: else one would hear
// the lengths as tones.
Wave Room(Wave wave, float share, float seconds) {
    const float delays[] = { 0.0297f, 0.0371f, 0.0411f, 0.0437f }, blurs[] = { 0.0051f, 0.0017f };
    // Room for the echo to die away: the wave comes back longer than it went in.
    wave.resize(wave.size() + Samples(seconds), 0.0f);
    Wave echo(wave.size(), 0.0f);
    for(const float delay : delays) {
        // Each round keeps so much that a thousandth is left after `seconds`: for a delay of
        // 0.0297 and 1.3 seconds, 0.854.
        const float kept = std::pow(0.001f, delay / seconds);
        Wave line(Samples(delay), 0.0f);
        float dull = 0.0f;
        for(size_t i = 0, at = 0; i < wave.size(); i++) {
            float &here = line[at];
            // High tones are lost faster than low ones, as between real walls.
            dull += 0.6f * (here - dull);
            echo[i] += here * 0.25f;
            here = wave[i] + dull * kept;
            at = at + 1 < line.size() ? at + 1 : 0;
        }
    }
    for(const float blur : blurs) {
        Wave line(Samples(blur), 0.0f);
        for(size_t i = 0, at = 0; i < wave.size(); i++) {
            const float before = line[at];
            // Fed back and forward by the same 0.6, this spreads the echo in time without making
            // any pitch louder.
            line[at] = echo[i] + 0.6f * before;
            echo[i] = before - 0.6f * line[at];
            at = at + 1 < line.size() ? at + 1 : 0;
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
    // Unlike Add, this never makes the loop longer: what passes the end goes on at the beginning.
    // The loop must not be empty.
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

static Bytes WriteChannels(std::initializer_list<const Wave *> channels, bool isLoop) {
    const float LOUDEST = 0.9f, AVERAGE = 0.2f;
    const size_t length = (*channels.begin())->size();
    // Not 0, so that silence can be divided by it.
    float peak = 1e-6f;
    double power = 1e-12;
    for(const Wave *wave : channels) {
        Require(wave->size() == length, "both sides of a sound are equally long");
        for(const float v : *wave) {
            peak = std::max(peak, std::abs(v));
            power += double(v) * double(v);
        }
    }
    // One sample that is infinite or not a number spoils the sum; the peak alone could miss the
    // latter.
    Require(std::isfinite(power), "a sound has no end to its loudness");
    // With a peak of 0.2 and an average of 0.1 in one channel, the peak allows 4.5 but the average
    // only 2, so a levelled sound gets 2.
    float scale = LOUDEST / peak;
    if(isLoop)
        scale = std::min(scale, AVERAGE / float(std::sqrt(power / double(length))));

    ByteWriter file;
    const uint32_t moment = uint32_t(channels.size()) * 2, size = uint32_t(length) * moment;
    file.Letters("RIFF"), file.U32(36 + size), file.Letters("WAVEfmt ");
    file.U32(16), file.U16(1), file.U16(uint32_t(channels.size())), file.U32(SOUND_RATE), file.U32(SOUND_RATE * moment);
    file.U16(moment), file.U16(16);
    file.Letters("data"), file.U32(size);
    Bytes bytes = file.Take();
    size_t at = bytes.size();
    bytes.resize(at + size);
    for(size_t i = 0; i < length; i++)
        for(const Wave *wave : channels) {
            const float value = (*wave)[i] * scale * 32767.0f;
            // Rounded away from zero at the half, then through a signed number, so that negative
            // samples keep their low 16 bits. The peak of 0.9 leaves no overflow.
            const uint32_t sample = uint32_t(int32_t(value + std::copysign(0.5f, value)));
            bytes[at++] = uint8_t(sample);
            bytes[at++] = uint8_t(sample >> 8);
        }
    return bytes;
}

Bytes WriteWave(const Wave &wave, bool isLoop) { return WriteChannels({ &wave }, isLoop); }
Bytes WriteWave(const Stereo &sound) { return WriteChannels({ &sound.left, &sound.right }, true); }

} // namespace democity
