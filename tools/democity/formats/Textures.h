#pragma once

#include "base/Image.h"
#include "formats/Bytes.h"

#include <string>
#include <vector>

// Texture dictionaries: pixels as the game stores them, block-compressed or 32-bit, with mip levels.
namespace democity {

enum TextureFormat {
    TEXTURE_PLAIN,      // 32 bits a pixel: small pictures with sharp edges, sprites
    TEXTURE_BLOCKS,     // 4 bits a pixel; alpha is on or off, decided by the picture
    TEXTURE_BLOCKS_SOFT // 8 bits a pixel, with soft alpha
};

struct Texture {
    std::string name; // at most 31 letters
    Image image;      // sides are powers of two
    TextureFormat format = TEXTURE_BLOCKS;
    bool mipLevels = true;
};

Bytes WriteTextureDictionary(const std::vector<Texture> &textures);

} // namespace democity
