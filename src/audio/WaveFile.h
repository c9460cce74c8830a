#pragma once

#include <cstdint>
#include <cstdio>
#include <vector>

// A sound in memory: 16 bits, its channels alternate.
struct cWave {
    std::vector<int16_t> samples;
    uint32_t rate = 0;
    uint32_t numChannels = 0;
};

// Where the sound lies in an uncompressed WAV file, for who reads it piece by piece. The first part of the file is
// enough.
struct cWaveLayout {
    uint32_t rate = 0, numChannels = 0;
    uint32_t width = 0;         // bytes of a number, 1 to 4
    bool isFloat = false;       // those of four bytes may be
    size_t start = 0, size = 0; // bytes; the file may end before

    size_t GetMomentSize() const { return static_cast<size_t>(width) * numChannels; }
    void Convert(const uint8_t *data, size_t count, int16_t *out) const; // count: of numbers
};
bool FindWaveLayout(const uint8_t *data, size_t size, const char *name, cWaveLayout &out);

// Reads an uncompressed WAV file. False, after a message, when it is none; one that breaks off ends there.
bool ReadWave(const char *path, cWave &out);
bool ReadWave(const uint8_t *data, size_t size, const char *name, cWave &out);

// Writes a WAV file piece by piece. It can be played at any moment, also when the program ended badly.
class cWaveWriter {
public:
    ~cWaveWriter() { Close(); }
    bool Open(const char *path, uint32_t rate, uint32_t numChannels);
    void Write(const int16_t *samples, uint32_t count); // count: of numbers, not of moments
    void Close();
    bool IsOpen() const { return m_file != nullptr; }

private:
    void WriteHeader();

    FILE *m_file = nullptr;
    uint32_t m_rate = 0, m_numChannels = 0;
    uint32_t m_numBytes = 0, m_numBytesInHeader = 0;
};
