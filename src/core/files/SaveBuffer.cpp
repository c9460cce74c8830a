#include "core/files/SaveBuffer.h"

#include "core/debug/Debug.h"

int32_t _saveBufCount;

CSaveWriter::CSaveWriter(uint8_t *buffer, uint32_t capacity) : m_buffer(buffer), m_capacity(capacity) {
    _saveBufCount = 0;
}

void CSaveWriter::WriteBytes(const void *data, uint32_t size) {
    if(m_failed || size > m_capacity - m_count) {
        m_failed = true;
        return;
    }
    memcpy(m_buffer + m_count, data, size);
    m_count += size;
    _saveBufCount += static_cast<int32_t>(size);
}

void CSaveWriter::WriteZeros(uint32_t size) {
    const uint8_t zero = 0;
    while(size-- > 0 && !m_failed)
        WriteBytes(&zero, 1);
}

void CSaveWriter::WriteHeader(const char (&tag)[4], uint32_t blockSize) {
    Write(tag);
    Write(blockSize - SAVE_HEADER_SIZE);
}

bool CSaveWriter::Finish(uint32_t expectedSize, const char *check) {
    if(!m_failed && m_count == expectedSize)
        return true;
    kx7_assert(check, __FILE__, __LINE__, __func__);
    return false;
}

CSaveReader::CSaveReader(const uint8_t *buffer, uint32_t size) : m_buffer(buffer), m_size(size) { _saveBufCount = 0; }

void CSaveReader::ReadBytes(void *out, uint32_t size) {
    if(m_failed || size > BytesLeft()) {
        m_failed = true;
        memset(out, 0, size);
        return;
    }
    memcpy(out, m_buffer + m_count, size);
    m_count += size;
    _saveBufCount += static_cast<int32_t>(size);
}

void CSaveReader::Skip(uint32_t size) {
    if(m_failed || size > BytesLeft()) {
        m_failed = true;
        return;
    }
    m_count += size;
    _saveBufCount += static_cast<int32_t>(size);
}

bool CSaveReader::ReadHeader(const char (&tag)[4]) {
    bool good = true;
    for(char expected : tag) {
        if(Get<char>() == expected)
            continue;
        char text[16] = "_c == '\\0'";
        if(expected != '\0') {
            text[7] = expected;
            text[8] = '\'';
            text[9] = '\0';
        }
        kx7_assert(text, __FILE__, __LINE__, __func__);
        good = false;
    }
    if(Get<uint32_t>() != m_size - SAVE_HEADER_SIZE) {
        kx7_assert("_size == size - (4*sizeof(char)+sizeof(uint32))", __FILE__, __LINE__, __func__);
        good = false;
    }
    return good && !m_failed;
}

bool CSaveReader::Finish(const char *check) {
    if(!m_failed && m_count == m_size)
        return true;
    kx7_assert(check, __FILE__, __LINE__, __func__);
    return false;
}
