#pragma once

#include "audio/WaveFile.h"

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <vector>

struct mpg123_handle_struct;

// A music or speech file that is read piece by piece: WAV or MP3, whatever its name says. One that breaks off ends
// there. Any thread, one at a time.
class cStreamDecoder {
public:
    cStreamDecoder() = default;
    ~cStreamDecoder() { Close(); }
    cStreamDecoder(const cStreamDecoder &) = delete;

    bool Open(const char *path);
    void Close();

    uint32_t GetRate() const { return m_rate; }
    uint32_t GetNumChannels() const { return m_numChannels; }
    uint32_t GetLength() const; // ms

    void Seek(uint32_t ms);                    // behind its end it goes on from the start, as often as needed
    size_t Read(int16_t *samples, size_t max); // numbers read; 0 at the end

private:
    bool OpenWave(const char *path);
    bool OpenMp3(const char *path);

    FILE *m_wave = nullptr;
    mpg123_handle_struct *m_mp3 = nullptr;
    uint32_t m_rate = 0, m_numChannels = 0;
    uint64_t m_numMoments = 0;
    cWaveLayout m_layout; // of the WAV file
    uint64_t m_numMomentsLeft = 0;
    std::vector<uint8_t> m_piece;
};
