#include "core/files/ByteReader.h"

#include "core/debug/Debug.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstring>

CByteReader::CByteReader(const void *data, size_t size, const char *name)
    : m_data(static_cast<const uint8_t *>(data)), m_size(data ? size : 0), m_name(name) {}

bool CByteReader::ReadBytes(void *out, size_t size) {
    if(m_failed || size > BytesLeft()) {
        if(size > 0)
            memset(out, 0, size);
        return m_failed ? false : Fail("%zu bytes wanted, %zu left", size, BytesLeft());
    }
    if(size > 0)
        memcpy(out, m_data + m_pos, size);
    m_pos += size;
    return true;
}

bool CByteReader::Skip(size_t size) {
    if(m_failed)
        return false;
    if(size > BytesLeft())
        return Fail("%zu bytes to skip, %zu left", size, BytesLeft());
    m_pos += size;
    return true;
}

bool CByteReader::Seek(size_t pos) {
    if(m_failed)
        return false;
    if(pos > m_size)
        return Fail("position %zu lies behind the end", pos);
    m_pos = pos;
    return true;
}

bool CByteReader::ReadText(char *out, size_t outSize, size_t fieldSize) {
    memset(out, 0, outSize);
    const size_t start = m_pos;
    if(!Skip(fieldSize))
        return false;
    memcpy(out, m_data + start, std::min(outSize - 1, fieldSize));
    return true;
}

CByteReader CByteReader::Chunk(size_t size) {
    CByteReader chunk(m_data + m_pos, size, m_name);
    chunk.m_start = GetOffset();
    if(!Skip(size)) {
        chunk.m_size = 0;
        chunk.m_failed = true;
    }
    return chunk;
}

bool CByteReader::Fail(const char *format, ...) {
    char text[256];
    va_list args;
    va_start(args, format);
    vsnprintf(text, sizeof(text), format, args);
    va_end(args);
    kx7_debug("[DBG]: %s at 0x%zx: %s\n", m_name, GetOffset(), text);
    m_failed = true;
    return false;
}
