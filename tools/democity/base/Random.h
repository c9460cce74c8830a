#pragma once

#include <cstdint>
#include <string_view>

namespace democity {

// A stream of its own for each thing that varies: adding a house on one street changes no other street.
class Random {
public:
    explicit Random(uint64_t seed) : m_state(seed * 0x9E3779B97F4A7C15ull + 0x1234567) {}
    explicit Random(std::string_view name, uint64_t number = 0) : Random(Hash(name) + number * 0x51ED27ull) {}

    uint32_t Next() {
        m_state += 0x9E3779B97F4A7C15ull;
        uint64_t z = m_state;
        z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9ull;
        z = (z ^ (z >> 27)) * 0x94D049BB133111EBull;
        return uint32_t((z ^ (z >> 31)) >> 16);
    }
    int Below(int count) { return int(uint64_t(Next()) * uint64_t(count) >> 32); }
    float Unit() { return float(Next() >> 8) / 16777216.0f; } // 0 to below 1
    float Between(float low, float high) { return low + (high - low) * Unit(); }
    bool Chance(float probability) { return Unit() < probability; }

    static uint64_t Hash(std::string_view text) {
        uint64_t h = 0xCBF29CE484222325ull;
        for(char c : text)
            h = (h ^ uint8_t(c)) * 0x100000001B3ull;
        return h;
    }

private:
    uint64_t m_state;
};

} // namespace democity
