#pragma once

#include "TempFolder.h"
#include "TestData.h"
#include "TestWorld.h"
#include "audio/AudioManager.h"
#include "audio/WaveFile.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <string>
#include <vector>

// A recording, and what one would say about it. Times are seconds, channel 0 is the left one.
class Recording {
public:
    explicit Recording(const std::string &path) { EXPECT_TRUE(ReadWave(path.c_str(), m_wave)) << path; }

    float GetLength() const { return static_cast<float>(m_wave.samples.size() / 2) / static_cast<float>(m_wave.rate); }

    float Loudness(float from, float to, int channel) const {
        double power = 0.0;
        size_t count = 0;
        for(size_t i = At(from); i < At(to); i++, count++)
            power += std::pow(Get(i, channel), 2.0);
        return count ? static_cast<float>(std::sqrt(power / static_cast<double>(count))) : 0.0f;
    }
    float Loudness(float from, float to) const { return std::max(Loudness(from, to, 0), Loudness(from, to, 1)); }

    // Of both ears: 1 when all of it comes from the middle.
    float Likeness(float from, float to) const {
        double both = 0.0, left = 0.0, right = 0.0;
        for(size_t i = At(from); i < At(to); i++) {
            both += Get(i, 0) * Get(i, 1);
            left += std::pow(Get(i, 0), 2.0);
            right += std::pow(Get(i, 1), 2.0);
        }
        return static_cast<float>(both / std::sqrt(std::max(left * right, 1e-12)));
    }

    // Hz: how often the sound repeats itself, between the two limits.
    float Pitch(float from, float to, float lowest, float highest) const {
        const size_t start = At(from), end = At(to), shortest = size_t(m_wave.rate / highest);
        std::vector<double> likeness;
        for(size_t lag = shortest; lag <= size_t(m_wave.rate / lowest); lag++) {
            double sum = 0.0;
            for(size_t i = start; i + lag < end; i += 2)
                sum += Get(i, 0) * Get(i + lag, 0);
            likeness.push_back(sum / static_cast<double>(end - start - lag));
        }
        // Two turns are as much alike as one: the first summit counts that is nearly the highest.
        const double highestSummit = *std::max_element(likeness.begin(), likeness.end());
        for(size_t i = 1; i + 1 < likeness.size(); i++)
            if(likeness[i] > 0.85 * highestSummit && likeness[i] >= likeness[i - 1] && likeness[i] >= likeness[i + 1])
                return static_cast<float>(m_wave.rate) / static_cast<float>(shortest + i);
        return 0.0f;
    }

    // The sharpest bend of the curve: a sound that is cut off has one that none of its own comes near.
    float SharpestBend(float from, float to) const {
        double sharpest = 0.0;
        for(size_t i = std::max<size_t>(At(from), 2); i < At(to); i++)
            sharpest = std::max(sharpest, std::abs(Get(i, 0) - 2.0 * Get(i - 1, 0) + Get(i - 2, 0)));
        return static_cast<float>(sharpest);
    }

private:
    size_t At(float seconds) const {
        return std::min(size_t(seconds * static_cast<float>(m_wave.rate)), m_wave.samples.size() / 2);
    }
    double Get(size_t i, int channel) const { return m_wave.samples[2 * i + size_t(channel)] / 32768.0; }

    cWave m_wave;
};

// The game's sound in an empty world, with the sounds of the demo city. The camera stands at the origin and looks
// north.
class CHearing {
public:
    CHearing() : m_before(std::filesystem::current_path()) {
        std::filesystem::current_path(TestData());
        setenv("PELTO_WAV", GetPath().c_str(), 1);
        RzAudio.Initialise();
        RzAudio.SetEffectsMasterVolume(64);
        RzAudio.SetMusicMasterVolume(64);
        TheCamera.m_matrix.SetTranslate(0.0f, -5.0f, 0.0f); // the ears are in front of it
    }
    ~CHearing() {
        RzAudio.Terminate();
        unsetenv("PELTO_WAV");
        std::filesystem::current_path(m_before);
    }

    template <class Each>
    void Run(float seconds, const Each &each) {
        for(int i = 0; i < static_cast<int>(seconds * 50.0f); i++) {
            CTimer::Update();
            each();
            RzAudio.Service();
        }
    }
    void Run(float seconds) {
        Run(seconds, [] {});
    }
    Recording Listen() { // to all of it; nothing sounds afterwards
        RzAudio.Terminate();
        return Recording(GetPath());
    }

private:
    std::string GetPath() const { return (m_folder.Path() / "heard.wav").string(); }

    CTestWorld m_world;
    TempFolder m_folder;
    std::filesystem::path m_before;
};
