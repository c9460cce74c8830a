#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

// Reads binary data that came from outside: it knows how many bytes are left and never passes them. After the first
// failure every further read fails too and leaves zeros, so a reader of many fields may ask once, at the end.
class CByteReader {
public:
    CByteReader(const void *data, size_t size, const char *name); // name: for messages, must outlive the reader

    size_t GetOffset() const { return m_start + m_pos; } // from the start of the whole file, also in a chunk
    size_t BytesLeft() const { return m_size - m_pos; }
    const char *GetName() const { return m_name; }
    bool HasFailed() const { return m_failed; }

    // Do so many elements fit into what is left? Ask before taking memory for them.
    bool Holds(size_t count, size_t elementSize) const {
        return elementSize == 0 || count <= BytesLeft() / elementSize;
    }

    bool ReadBytes(void *out, size_t size);
    bool Skip(size_t size);
    bool Seek(size_t pos); // from the start of this reader's data

    template <class T>
    bool Read(T &out) {
        static_assert(std::is_trivially_copyable_v<T> && !std::is_pointer_v<T>);
        return ReadBytes(&out, sizeof(T));
    }
    template <class T>
    T Get() {
        T value{};
        Read(value);
        return value;
    }
    // A text field of fixed width. The copy always ends with a zero, also where the field does not.
    template <size_t N>
    bool ReadText(char (&out)[N], size_t fieldSize) {
        return ReadText(out, N, fieldSize);
    }

    // The next bytes as a reader of their own, whose end is the end of the chunk; this reader moves behind them.
    CByteReader Chunk(size_t size);

    // Says what is wrong and where, and makes the reader fail. Always answers false.
    bool Fail(const char *format, ...) __attribute__((format(printf, 2, 3)));

private:
    bool ReadText(char *out, size_t outSize, size_t fieldSize);

    const uint8_t *m_data;
    size_t m_size;
    size_t m_pos = 0;
    size_t m_start = 0; // offset of m_data in the file
    const char *m_name;
    bool m_failed = false;
};
