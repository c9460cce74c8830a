/*
 * Reads uncompressed WAV data into 16-bit numbers and writes 16-bit WAV files. ReadWave with a
 * path loads the file and passes the bytes to the ReadWave for memory, which lets FindWaveLayout
 * walk the chunks, cuts the claimed size to what is there and has Convert turn the numbers into 16
 * bits. The writer goes from Open through Write to Close and keeps the byte count that its header
 * must repeat. Numbers are copied as they lie in memory, so the machine has to be little-endian.
 */
#include "audio/WaveFile.h"

#include "core/files/ByteReader.h"

#include <algorithm>
#include <cstring>

// A longer file is not refused: ReadWave loads this much, and the sound breaks off there.
static const long MAX_WAVE_SIZE = 32 << 20; // bytes; far more than any effect needs

// "RIFF", u32 size, "WAVE", then chunks: a tag of four letters, u32 size, data, padded to an even size.
// "fmt ": u16 format, u16 channels, u32 rate, u32 bytes a second, u16 bytes a moment, u16 bits. Some programs say in a
// longer chunk what the format is: behind these u16 rest, u16 bits that count, u32 speakers, u16 format
static const uint32_t TAG_RIFF = 0x46464952, TAG_WAVE = 0x45564157, TAG_FORMAT = 0x20746D66, TAG_DATA = 0x61746164;

enum eWaveFormat : uint16_t { WAVE_WHOLE = 1, WAVE_FLOAT = 3, WAVE_SAID_BELOW = 0xFFFE };

static bool ReadFormat(CByteReader chunk, cWaveLayout &out) {
    uint16_t format = chunk.Get<uint16_t>();
    out.numChannels = chunk.Get<uint16_t>();
    out.rate = chunk.Get<uint32_t>();
    // Bytes a second and bytes a moment: both follow from the other fields, so they are not read.
    chunk.Skip(6);
    const uint16_t bits = chunk.Get<uint16_t>();
    if(format == WAVE_SAID_BELOW && chunk.Skip(8))
        format = chunk.Get<uint16_t>();
    // One check after all the reads is enough, before any of the values is trusted.
    if(chunk.HasFailed())
        return false;
    out.width = bits / 8;
    out.isFloat = format == WAVE_FLOAT;
    // Lets through 8, 16, 24 and 32 bits, but not 12. With at least one channel, checked below,
    // GetMomentSize cannot be zero, and ReadWave divides by it.
    const bool isPlain = format == WAVE_WHOLE && bits % 8 == 0 && out.width >= 1 && out.width <= 4;
    if(!isPlain && !(out.isFloat && bits == 32))
        return chunk.Fail("sounds of format %u with %u bits are not played", format, bits);
    if(out.numChannels < 1 || out.numChannels > 2 || out.rate < 8000 || out.rate > 192000)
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
            // ReadFormat accepts no rate below 8000, so zero means that no format has been read
            // yet.
            if(out.rate == 0)
                return file.Fail("the sound comes before its format");
            out.start = file.GetOffset();
            // Left as claimed, even beyond the bytes at hand, because the caller may have passed
            // only the beginning of the file.
            out.size = claimed;
            return claimed >= out.GetMomentSize() || file.Fail("there is no sound in it");
        }
        const size_t length = std::min(claimed, file.BytesLeft());
        if(tag == TAG_FORMAT && !ReadFormat(file.Chunk(length), out))
            return false;
        else if(tag != TAG_FORMAT)
            file.Skip(length);
        // The size in a chunk leaves out the padding: one of 5 bytes takes up 6.
        if(length & 1 && file.BytesLeft() > 0)
            file.Skip(1);
    }
    return file.Fail("there is no sound in it");
}

// Of wide numbers the two highest bytes count. Those of one byte have no sign.
void cWaveLayout::Convert(const uint8_t *data, size_t count, int16_t *out) const {
    for(size_t i = 0; i < count; i++, data += width) {
        if(isFloat) {
            float value;
            memcpy(&value, data, sizeof(value));
            // A value that is not a number fails the comparison and becomes -32767, so the cast
            // gets nothing out of range.
            out[i] = static_cast<int16_t>(value > -1.0f ? std::min(value, 1.0f) * 32767.0f : -32767.0f);
        } else if(width == 1)
            out[i] = static_cast<int16_t>((data[0] - 128) * 256);
        else
            memcpy(&out[i], data + width - sizeof(int16_t), sizeof(int16_t));
    }
}

bool ReadWave(const uint8_t *data, size_t size, const char *name, cWave &out) {
    cWaveLayout layout;
    if(!FindWaveLayout(data, size, name, layout))
        return false;
    // Only whole moments count: of 1001 bytes in stereo with 16 bits, 250 moments remain and the
    // odd byte is dropped.
    const size_t numMoments = std::min(layout.size, size - layout.start) / layout.GetMomentSize();
    out.rate = layout.rate;
    out.numChannels = layout.numChannels;
    out.samples.resize(numMoments * layout.numChannels);
    layout.Convert(data + layout.start, out.samples.size(), out.samples.data());
    return numMoments > 0;
}

bool ReadWave(const char *path, cWave &out) {
    FILE *file = fopen(path, "rb");
    if(!file)
        return false;
    fseek(file, 0, SEEK_END);
    // When ftell fails it gives -1, which becomes an empty buffer that FindWaveLayout turns down.
    const long size = std::clamp(ftell(file), 0L, MAX_WAVE_SIZE);
    fseek(file, 0, SEEK_SET);
    std::vector<uint8_t> data(static_cast<size_t>(size));
    data.resize(fread(data.data(), 1, data.size(), file));
    fclose(file);
    return ReadWave(data.data(), data.size(), path, out);
}

// ---------------------------------------------------------------- writing

bool cWaveWriter::Open(const char *path, uint32_t rate, uint32_t numChannels) {
    // Finishes the header of a file that is still open before its handle is replaced.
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
    // The struct goes to the file as it is, so padding would spoil it. The size field holds 36
    // more than the sound, as it leaves out the first 8 of these 44 bytes.
    static_assert(sizeof(header) == 44);
    fseek(m_file, 0, SEEK_SET);
    fwrite(&header, sizeof(header), 1, m_file);
    // Back to the end, or the next Write would go over the sound just behind the header.
    fseek(m_file, 0, SEEK_END);
    m_numBytesInHeader = m_numBytes;
}

void cWaveWriter::Write(const int16_t *samples, uint32_t count) {
    if(!m_file)
        return;
    m_numBytes += static_cast<uint32_t>(fwrite(samples, sizeof(int16_t), count, m_file) * sizeof(int16_t));
    // At 44100 Hz in stereo this is 176400 bytes. The header is renewed after at least that much
    // new sound, not at each Write.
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
