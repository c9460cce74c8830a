#pragma once

#include "art/Paint.h"
#include "formats/Textures.h"

namespace democity {

// Signs on the screen: all have the same ink and paper.
inline constexpr Colour INK(0x14181C), PAPER(0xF6F2E6), CLEAR = INK.WithAlpha(0);

inline Texture MakeSprite(const char *name, const Canvas &canvas) {
    return { name, canvas.ToImage(), TEXTURE_PLAIN, false };
}

} // namespace democity
