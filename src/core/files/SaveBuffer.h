#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <type_traits>

// Bytes written to or read from the save block at hand. CSaveWriter and CSaveReader start it at 0 and count every byte;
// modules compare it with the size of their block at the end.
extern int32_t _saveBufCount;

// What a module's block may hold, unless the module says otherwise.
const uint32_t MAX_SAVE_BLOCK = 55000 - 232;

// A block often begins with a tag of three letters and a zero byte, and the number of bytes that follow.
const uint32_t SAVE_HEADER_SIZE = 8;

// Writes a module's save block. Numbers are stored without alignment, lowest byte first.
class CSaveWriter {
public:
    explicit CSaveWriter(uint8_t *buffer, uint32_t capacity = MAX_SAVE_BLOCK);

    template <class T>
    void Write(const T &value) {
        static_assert(std::is_trivially_copyable_v<T> && !std::is_pointer_v<T>);
        WriteBytes(&value, sizeof(T));
    }
    void WriteBytes(const void *data, uint32_t size);
    void WriteZeros(uint32_t size);
    void WriteHeader(const char (&tag)[4], uint32_t blockSize); // blockSize: the whole block, this header included

    uint32_t GetCount() const { return m_count; }
    bool HasFailed() const { return m_failed; } // something did not fit and was left out

    // The usual end of Save(): true when exactly so many bytes were written, else a report with these words.
    bool Finish(uint32_t expectedSize, const char *check = "_saveBufCount == *size");

private:
    uint8_t *m_buffer;
    uint32_t m_capacity;
    uint32_t m_count = 0;
    bool m_failed = false;
};

// What a file says when it can be right, else `otherwise`. A float that is no number never can.
template <class T>
T TakeBetween(T saved, T least, T most, T otherwise) {
    return saved >= least && saved <= most ? saved : otherwise;
}

// Of what the game counts on: far enough from the last number that nobody gets there.
inline int32_t TakeCount(int32_t saved) { return std::clamp(saved, -2'000'000'000, 2'000'000'000); }

// Reads it back and never passes the end; what is missing reads as zeros and makes the reader fail.
class CSaveReader {
public:
    CSaveReader(const uint8_t *buffer, uint32_t size);

    template <class T>
    void Read(T &value) {
        static_assert(std::is_trivially_copyable_v<T> && !std::is_pointer_v<T>);
        if constexpr(std::is_same_v<T, bool>)
            value = Get<uint8_t>() != 0; // a file may hold any byte there
        else
            ReadBytes(&value, sizeof(T));
    }
    template <class T>
    T Get() {
        T value{};
        Read(value);
        return value;
    }
    void ReadBytes(void *out, uint32_t size);
    void Skip(uint32_t size);

    // Reports each letter and the size when they are not the expected ones, and answers whether all were.
    bool ReadHeader(const char (&tag)[4]);

    uint32_t GetCount() const { return m_count; }
    uint32_t BytesLeft() const { return m_size - m_count; }
    bool HasFailed() const { return m_failed; }

    // The usual end of Load(): true when the block was read to its last byte, else a report with these words.
    bool Finish(const char *check = "_saveBufCount == size");

private:
    const uint8_t *m_buffer;
    uint32_t m_size;
    uint32_t m_count = 0;
    bool m_failed = false;
};
