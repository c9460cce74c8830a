#include "audio/WaveFile.h"

#include "core/files/ByteReader.h"

#include <algorithm>
#include <cstring>

static const long MAX_WAVE_SIZE = 32 << 20; // bytes; far more than any effect needs

// "RIFF", u32 size, "WAVE", then chunks: a tag of four letters, u32 size, data, padded to an even size.
// "fmt ": u16 format (1 is plain numbers), u16 channels, u32 rate, u32 bytes a second, u16 bytes a moment, u16 bits
static const uint32_t TAG_RIFF = 0x46464952, TAG_WAVE = 0x45564157, TAG_FORMAT = 0x20746D66, TAG_DATA = 0x61746164;

static bool ReadFormat(CByteReader chunk, cWaveLayout &out) {
    const uint16_t format = chunk.Get<uint16_t>();
    out.numChannels = chunk.Get<uint16_t>();
    out.rate = chunk.Get<uint32_t>();
    chunk.Skip(6);
    const uint16_t bits = chunk.Get<uint16_t>();
    if(chunk.HasFailed())
        return false;
    if(format != 1 || bits != 16)
        return chunk.Fail("only plain 16-bit sounds are played");
    if(out.numChannels < 1 || out.numChannels > 2 || out.rate < 8000 || out.rate > 48000)
        return chunk.Fail("%u channels at %u Hz are not played", out.numChannels, out.rate);
    return true;
}

bool FindWaveLayout(const uint8_t *data, size_t size, const char *name, cWaveLayout &out) {
    CByteReader file(data, size, name);
    if(file.Get<uint32_t>() != TAG_RIFF || !file.Skip(4) || file.Get<uint32_t>() != TAG_WAVE)
        return file.Fail("this is no WAV file");
    out = {};
    while(file.BytesLeft() >= 8) {
        const uint32_t tag = file.Get<uint32_t>();
        const size_t claimed = file.Get<uint32_t>();
        if(tag == TAG_DATA) {
            if(out.rate == 0)
                return file.Fail("the sound comes before its format");
            out.start = file.GetOffset();
            out.size = claimed;
            return claimed >= sizeof(int16_t) * out.numChannels || file.Fail("there is no sound in it");
        }
        const size_t length = std::min(claimed, file.BytesLeft());
        if(tag == TAG_FORMAT && !ReadFormat(file.Chunk(length), out))
            return false;
        else if(tag != TAG_FORMAT)
            file.Skip(length);
        if(length & 1 && file.BytesLeft() > 0)
            file.Skip(1);
    }
    return file.Fail("there is no sound in it");
}

bool ReadWave(const uint8_t *data, size_t size, const char *name, cWave &out) {
    cWaveLayout layout;
    if(!FindWaveLayout(data, size, name, layout))
        return false;
    const size_t moment = sizeof(int16_t) * layout.numChannels;
    const size_t length = std::min(layout.size, size - layout.start) / moment * moment;
    out.rate = layout.rate;
    out.numChannels = layout.numChannels;
    out.samples.resize(length / sizeof(int16_t));
    memcpy(out.samples.data(), data + layout.start, length);
    return length > 0;
}

bool ReadWave(const char *path, cWave &out) {
    FILE *file = fopen(path, "rb");
    if(!file)
        return false;
    fseek(file, 0, SEEK_END);
    const long size = std::clamp(ftell(file), 0L, MAX_WAVE_SIZE);
    fseek(file, 0, SEEK_SET);
    std::vector<uint8_t> data(static_cast<size_t>(size));
    data.resize(fread(data.data(), 1, data.size(), file));
    fclose(file);
    return ReadWave(data.data(), data.size(), path, out);
}

// ---------------------------------------------------------------- writing

bool cWaveWriter::Open(const char *path, uint32_t rate, uint32_t numChannels) {
    Close();
    m_file = fopen(path, "wb");
    m_rate = rate;
    m_numChannels = numChannels;
    m_numBytes = 0;
    if(m_file)
        WriteHeader();
    return m_file != nullptr;
}

void cWaveWriter::WriteHeader() {
    const uint16_t moment = static_cast<uint16_t>(m_numChannels * sizeof(int16_t));
    const struct {
        uint32_t riff, size, wave, format, formatSize;
        uint16_t kind, numChannels;
        uint32_t rate, bytesPerSecond;
        uint16_t moment, bits;
        uint32_t data, dataSize;
    } header = {
        TAG_RIFF, 36 + m_numBytes, TAG_WAVE, TAG_FORMAT, 16,       1,         static_cast<uint16_t>(m_numChannels),
        m_rate,   m_rate * moment, moment,   16,         TAG_DATA, m_numBytes
    };
    static_assert(sizeof(header) == 44);
    fseek(m_file, 0, SEEK_SET);
    fwrite(&header, sizeof(header), 1, m_file);
    fseek(m_file, 0, SEEK_END);
    m_numBytesInHeader = m_numBytes;
}

void cWaveWriter::Write(const int16_t *samples, uint32_t count) {
    if(!m_file)
        return;
    m_numBytes += static_cast<uint32_t>(fwrite(samples, sizeof(int16_t), count, m_file) * sizeof(int16_t));
    const uint32_t second = m_rate * m_numChannels * static_cast<uint32_t>(sizeof(int16_t));
    if(m_numBytes - m_numBytesInHeader >= second)
        WriteHeader();
}

void cWaveWriter::Close() {
    if(!m_file)
        return;
    WriteHeader();
    fclose(m_file);
    m_file = nullptr;
}
