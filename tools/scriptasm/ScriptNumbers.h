/*
 * Turns whole words into numbers, or gives nothing if even one character is left over. Since
 * ParseFloat demands a point or an exponent, no text passes both ParseInt and ParseFloat: 7 is an
 * integer, 7.0 a float.
 */
#pragma once

#include <charconv>
#include <cstdint>
#include <cstring>
#include <optional>
#include <string_view>

// Numbers as scripts write them. Nothing: the text is no such number.

template <class T>
std::optional<T> ParseNumber(std::string_view text, int base = 10) {
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, base);
    return error == std::errc() && end == text.data() + text.size() ? std::optional<T>(value) : std::nullopt;
}

inline std::optional<int64_t> ParseInt(std::string_view text) {
    const bool negative = text.starts_with('-');
    if(negative)
        text.remove_prefix(1);
    const bool hex = text.starts_with("0x") || text.starts_with("0X");
    // The sign and 0x are cut off first because from_chars takes neither for an unsigned type. So
    // --5 fails, and -0xFFFFFFFF gives -4294967295, which needs the 64 bits.
    const std::optional<uint32_t> value = ParseNumber<uint32_t>(hex ? text.substr(2) : text, hex ? 16 : 10);
    if(!value)
        return std::nullopt;
    return negative ? -static_cast<int64_t>(*value) : static_cast<int64_t>(*value);
}

inline std::optional<float> ParseFloat(std::string_view text) {
    std::optional<float> value;
    // Keeps out inf and nan, which from_chars would accept.
    if(text.find_first_not_of("0123456789.-+eE") == std::string_view::npos &&
       text.find_first_of(".eE") != std::string_view::npos) {
        float number;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        if(error == std::errc() && end == text.data() + text.size())
            value = number;
    }
    return value;
}

inline uint32_t FloatBits(float value) {
    uint32_t bits;
    memcpy(&bits, &value, sizeof(bits));
    return bits;
}
