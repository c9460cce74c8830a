/*
 * Writes a texture dictionary: a count, then a chunk for each texture with its description and all
 * its mip levels. The format that the caller asks for and the alpha found in the picture together
 * decide how the pixels are described. The same choice between blocks and plain pixels then
 * applies to every level.
 */
#include "formats/Textures.h"

#include "base/Problem.h"
#include "formats/Blocks.h"

#include <bit>

namespace democity {

enum RasterFormat : uint32_t {
    RASTER_1555 = 0x0100,
    RASTER_565 = 0x0200,
    RASTER_4444 = 0x0300,
    RASTER_8888 = 0x0500,
    RASTER_888 = 0x0600,
    RASTER_MIP_LEVELS = 0x8000
};

// Four bytes for each pixel, blue first. Alpha is written for opaque pictures too, which is why
// both plain formats have a depth of 32.
static Bytes WritePlain(const Image &image) {
    ByteWriter out;
    for(Rgba p : image.pixels)
        out.U8(p.b), out.U8(p.g), out.U8(p.r), out.U8(p.a);
    return out.Take();
}

static void WriteTexture(ByteWriter &out, const Texture &texture) {
    const Image &image = texture.image;
    // Zero has no bit set and fails as well.
    Require(std::has_single_bit(unsigned(image.width)) && std::has_single_bit(unsigned(image.height)) &&
                image.width <= 4096 && image.height <= 4096,
            "texture %s is %d x %d", texture.name.c_str(), image.width, image.height);
    Require(texture.name.size() <= 31, "texture name %s is too long", texture.name.c_str());

    const bool alpha = image.HasAlpha();
    const bool blocks = texture.format != TEXTURE_PLAIN;
    uint32_t format = 0, depth = 16, compression = 0;
    // Alpha changes the format of plain and ordinary block textures, while soft blocks keep theirs
    // even for an opaque picture.
    switch(texture.format) {
    case TEXTURE_PLAIN:
        format = alpha ? RASTER_8888 : RASTER_888;
        depth = 32;
        break;
    case TEXTURE_BLOCKS:
        format = alpha ? RASTER_1555 : RASTER_565;
        compression = 1;
        break;
    case TEXTURE_BLOCKS_SOFT:
        format = RASTER_4444;
        compression = 5;
        break;
    }
    // Each level is made from the one before, until neither side is longer than 1. A picture of 8
    // by 2 gets four levels, since the longer side has to be halved three times.
    std::vector<Image> levels{ image };
    while(texture.mipLevels && (levels.back().width > 1 || levels.back().height > 1))
        levels.push_back(levels.back().HalfSize());
    // Goes by the levels made and not by the setting: a picture of 1 by 1 has a single level even
    // when mip levels were asked for.
    if(levels.size() > 1)
        format |= RASTER_MIP_LEVELS;

    out.Begin(CHUNK_NATIVE_TEXTURE);
    out.Begin(CHUNK_STRUCT);
    out.U32(8); // platform
    out.U32(levels.size() > 1 ? 0x1106 : 0x1102);
    out.Field(texture.name, 32);
    out.Field("", 32);
    out.U32(format);
    out.U32(alpha ? 1 : 0);
    out.U16(uint32_t(image.width)), out.U16(uint32_t(image.height));
    out.U8(depth);
    out.U8(uint32_t(levels.size()));
    out.U8(4); // an ordinary texture
    out.U8(compression);
    for(const Image &level : levels) {
        const Bytes data = blocks ? CompressBlocks(level, texture.format == TEXTURE_BLOCKS_SOFT) : WritePlain(level);
        // Levels differ in size, so each has its length in front.
        out.U32(uint32_t(data.size()));
        out.Raw(data);
    }
    out.End();
    out.Begin(CHUNK_EXTENSION);
    out.End();
    out.End();
}

Bytes WriteTextureDictionary(const std::vector<Texture> &textures) {
    ByteWriter out;
    out.Begin(CHUNK_TEXTURE_DICTIONARY);
    out.Begin(CHUNK_STRUCT);
    // The count has 16 bits, so a dictionary can hold at most 65535 textures.
    out.U16(uint32_t(textures.size()));
    out.U16(0);
    out.End();
    for(const Texture &texture : textures)
        WriteTexture(out, texture);
    out.Begin(CHUNK_EXTENSION);
    out.End();
    out.End();
    return out.Take();
}

} // namespace democity
