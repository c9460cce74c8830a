#include "save/SaveImage.h"

#include <algorithm>
#include <cstring>
#include <numeric>

// ---------------------------------------------------------------- writing

void CSaveImage::Append(const void *data, uint32_t size) {
    const uint8_t *bytes = static_cast<const uint8_t *>(data);
    m_bytes.insert(m_bytes.end(), bytes, bytes + size);
}

bool CSaveImage::AddChunk(const uint8_t *data, uint32_t size) {
    const uint32_t whole = align4bytes(size);
    if(size > MAX_CHUNK || m_dataSize + whole > DATA_SIZE || GetNumChunks() == MAX_CHUNKS)
        return false;
    Append(&whole, sizeof(whole));
    m_chunks.push_back({ static_cast<uint32_t>(m_bytes.size()), whole });
    Append(data, size);
    m_bytes.resize(m_bytes.size() + whole - size);
    m_dataSize += whole;
    return true;
}

bool CSaveImage::AddBlock(const uint8_t *data, uint32_t size) {
    if(size > MAX_CHUNK - sizeof(size))
        return false;
    std::vector<uint8_t> chunk(sizeof(size) + size);
    memcpy(chunk.data(), &size, sizeof(size));
    std::copy_n(data, size, chunk.data() + sizeof(size));
    return AddChunk(chunk.data(), static_cast<uint32_t>(chunk.size()));
}

void CSaveImage::Finish() {
    const std::vector<uint8_t> zeros(MAX_CHUNK);
    const uint32_t LEAST = 8;
    while(DATA_SIZE - m_dataSize >= LEAST)
        AddChunk(zeros.data(), std::min(DATA_SIZE - m_dataSize, MAX_CHUNK));
    const uint32_t sum = CheckSum(m_bytes.size());
    Append(&sum, sizeof(sum));
}

uint32_t CSaveImage::CheckSum(size_t end) const { return std::accumulate(m_bytes.begin(), m_bytes.begin() + end, 0u); }

// ---------------------------------------------------------------- reading

static uint32_t ReadNumber(const std::vector<uint8_t> &bytes, size_t offset) {
    uint32_t number;
    memcpy(&number, bytes.data() + offset, sizeof(number));
    return number;
}

bool CSaveImage::Take(std::vector<uint8_t> bytes) {
    m_bytes = std::move(bytes);
    m_chunks.clear();
    if(FindChunks())
        return true;
    m_chunks.clear();
    return false;
}

bool CSaveImage::FindChunks() {
    size_t place = 0;
    uint32_t total = 0;
    while(total < DATA_SIZE - sizeof(uint32_t)) {
        if(m_bytes.size() - place < sizeof(uint32_t) || GetNumChunks() == MAX_CHUNKS)
            return false;
        const uint32_t size = ReadNumber(m_bytes, place);
        place += sizeof(size);
        if(size > MAX_CHUNK || align4bytes(size) > m_bytes.size() - place)
            return false;
        m_chunks.push_back({ static_cast<uint32_t>(place), size });
        place += align4bytes(size);
        total += align4bytes(size);
    }
    if(m_bytes.size() - place < sizeof(uint32_t) || ReadNumber(m_bytes, place) != CheckSum(place))
        return false;
    if(GetNumChunks() < NUM_SAVE_CHUNKS)
        return false;
    for(int i = SAVE_CHUNK_SIMPLE_VARIABLES + 1; i < NUM_SAVE_CHUNKS; i++)
        if(m_chunks[i].size < sizeof(uint32_t) || GetBlock(i).size > m_chunks[i].size - sizeof(uint32_t))
            return false;
    return true;
}

CSaveImage::Block CSaveImage::GetBlock(int i) const {
    const uint32_t offset = m_chunks[i].offset;
    return { m_bytes.data() + offset + sizeof(uint32_t), ReadNumber(m_bytes, offset) };
}
