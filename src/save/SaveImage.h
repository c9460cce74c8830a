#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// The bytes of a saved game, as they stand in its file: chunks, each behind its length, then empty ones up to a size
// that is always the same, then the sum of every byte before it.
//     u32 length, data       up to 40 times
//     u32 sum
class CSaveImage {
public:
    static constexpr uint32_t MAX_CHUNK = 55000;
    static constexpr uint32_t DATA_SIZE = 201728; // of all chunks together; 4 less where no empty one fits between
    static constexpr int MAX_CHUNKS = 40;
    static constexpr size_t MAX_FILE = DATA_SIZE + MAX_CHUNKS * sizeof(uint32_t) + sizeof(uint32_t);

    struct Block {
        const uint8_t *data;
        uint32_t size;
    };

    // --- Writing. False when it does not fit; the image is good for nothing then.
    bool AddChunk(const uint8_t *data, uint32_t size);
    bool AddBlock(const uint8_t *data, uint32_t size); // a chunk that begins with the size of its block
    void Finish();

    // --- Reading. False when the lengths, the sum or the sizes of the blocks are wrong; there are no chunks then.
    bool Take(std::vector<uint8_t> bytes);
    int GetNumChunks() const { return static_cast<int>(m_chunks.size()); }
    Block GetChunk(int i) const { return { m_bytes.data() + m_chunks[i].offset, m_chunks[i].size }; }
    Block GetBlock(int i) const; // of a chunk that holds one

    const std::vector<uint8_t> &GetBytes() const { return m_bytes; }

private:
    struct Chunk {
        uint32_t offset, size;
    };
    void Append(const void *data, uint32_t size);
    uint32_t CheckSum(size_t end) const;
    bool FindChunks();

    std::vector<uint8_t> m_bytes;
    std::vector<Chunk> m_chunks;
    uint32_t m_dataSize = 0;
};

const int SAVE_CHUNK_SIMPLE_VARIABLES = 0; // the only one that holds no block
const int SAVE_CHUNK_STREAMING = 21;
const int NUM_SAVE_CHUNKS = 23;
const int SAVE_CHUNK_BRIEFS = NUM_SAVE_CHUNKS; // only ours have it: others fill their files up from here on

inline uint32_t align4bytes(uint32_t size) { return (size + 3) & ~3u; }
