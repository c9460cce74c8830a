#pragma once

#include <cstdint>

namespace rw {
struct RGBA;
}

// An 8-bit colour, laid out like the engine's. Not initialised by default.
class CRGBA {
public:
    uint8_t r, g, b, a;

    CRGBA() = default;
    constexpr CRGBA(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
    CRGBA(const rw::RGBA &c) : CRGBA(reinterpret_cast<const CRGBA &>(c)) {}
    operator rw::RGBA &() { return reinterpret_cast<rw::RGBA &>(*this); }
    operator const rw::RGBA &() const { return reinterpret_cast<const rw::RGBA &>(*this); }

    bool operator==(const CRGBA &) const = default;
};

static_assert(sizeof(CRGBA) == 4);
