/*
 * Records copies between textures and buffers, and the making of mipmap levels, into a Vulkan
 * command buffer. A copy first checks that both sides hold its region, and records nothing when
 * they do not. Textures then pass through use(), which brings them into the layout that the copy
 * needs and notes it in m_away; end() takes them all back to their home layout. An upload that
 * covers level 0 is also remembered in m_filled, so that generateMipmaps() can compute the levels
 * from the caller's bytes while encoding. Where that is not possible, the device blits each level
 * from the one before.
 */
#include "gpu/vulkan/EncodersVk.h"
#include <algorithm>
#include <cstring>

namespace gpu {

const VkImageLayout READING = VK_IMAGE_LAYOUT_TRANSFER_SRC_OPTIMAL;
const VkImageLayout WRITING = VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL;

// The cast is not checked: the encoder has to be a BlitEncoderVk.
static BlitEncoderVk &vk(BlitEncoder &encoder) { return static_cast<BlitEncoderVk &>(encoder); }

// Must come before the command that touches the texture, as it records the barrier for it. The
// layout noted here counts for the whole texture, so whoever changes single levels in between has
// to restore it, as generateMipmaps() does.
void BlitEncoderVk::use(Texture &texture, VkImageLayout layout) {
    TextureVk &image = gpu::vk(texture);
    m_commands->keep(&texture);
    // Found by address. That is enough, since the command buffer now owns the texture and no other
    // can take its place in memory.
    const auto away = std::find_if(m_away.begin(), m_away.end(), [&](const Away &a) { return a.texture == &image; });
    // A texture that this encoder has not touched yet is in its home layout.
    const VkImageLayout from = away == m_away.end() ? image.home : away->layout;
    // Also from writing to writing: two copies into the same place must come in their order.
    if(from != READING || layout != READING) {
        // Only reading after reading gets here without a barrier: two reads may run in either
        // order.
        const VkImageMemoryBarrier2 change = layoutChange(image, from, layout);
        barrier(vkCommands(), &change, 1);
    }
    if(away == m_away.end())
        m_away.push_back({ &image, layout });
    else
        away->layout = layout;
}

void BlitEncoderVk::end() {
    if(!leave())
        return;
    // One barrier for all textures together. Later users expect them at home, whatever the last
    // copy left them in.
    std::vector<VkImageMemoryBarrier2> changes;
    for(const Away &away : m_away)
        changes.push_back(layoutChange(*away.texture, away.layout, away.texture->home));
    barrier(vkCommands(), changes.data(), uint32_t(changes.size()));
    m_commands->ended(this);
}

// A side never gets smaller than 1: level 7 of a texture of 256 x 64 is 2 x 1, as 64 >> 7 would be
// 0.
static VkExtent3D levelSize(const Texture &texture, uint32_t level) {
    return { std::max(texture.width() >> level, 1u), std::max(texture.height() >> level, 1u), 1 };
}

static bool isInside(const Rect &region, const Texture &texture, uint32_t level) {
    // Subtracts instead of adding, because x + width can wrap around: x = 0xFFFFFFFF and width = 2
    // would give 1 and seem to fit. Comparing x with the side first keeps the subtraction from
    // wrapping as well. Empty regions are refused, which lets describe() take 1 from the number of
    // rows.
    const VkExtent3D size = levelSize(texture, level);
    return level < texture.levels() && region.width && region.height && region.x <= size.width &&
           region.width <= size.width - region.x && region.y <= size.height && region.height <= size.height - region.y;
}

void BlitEncoder::copy(Texture *from, uint32_t fromLevel, const Rect &region, Texture *to, uint32_t toLevel,
                       uint32_t toX, uint32_t toY) {
    const bool fits = from->format() == to->format() && from->samples() == to->samples() &&
                      isInside(region, *from, fromLevel) &&
                      isInside({ toX, toY, region.width, region.height }, *to, toLevel);
    // One texture cannot be both sides, not even with different levels: use() gives a texture a
    // single layout, and the copy needs two.
    if(!expect(fits && from != to, "textures that are copied differ, have one format, and hold the region"))
        return;
    // The target may be the texture that m_filled speaks of, and its pixels would then no longer
    // be those in the buffer.
    vk(*this).m_filled = {};
    vk(*this).use(*from, READING);
    vk(*this).use(*to, WRITING);
    VkImageCopy copy = {};
    copy.srcSubresource = { aspects(from->format()), fromLevel, 0, 1 };
    copy.srcOffset = { int32_t(region.x), int32_t(region.y), 0 };
    copy.dstSubresource = { aspects(to->format()), toLevel, 0, 1 };
    copy.dstOffset = { int32_t(toX), int32_t(toY), 0 };
    copy.extent = { region.width, region.height, 1 };
    vkCmdCopyImage(vk(*this).vkCommands(), gpu::vk(*from).image, READING, gpu::vk(*to).image, WRITING, 1, &copy);
}

// False when a copy between them would leave the texture or the buffer.
static bool describe(const Buffer &buffer, size_t offset, size_t rowBytes, const Texture &texture, uint32_t level,
                     const Rect &region, VkBufferImageCopy &outCopy) {
    const FormatInfo &format = formatInfo(texture.format());
    // Vulkan counts rows in pixels, so a row that ends within a pixel or block could not be
    // expressed below.
    if(!isInside(region, texture, level) || rowBytes % format.blockBytes || offset % format.blockBytes)
        return false;
    // The last row needs no padding behind it. For 100 x 10 pixels of RGBA8 with 512 bytes a row
    // that is 9 x 512 + 400 = 5008 bytes, not 5120, so a buffer may end right after the last
    // pixel.
    const size_t length =
        (numRows(texture.format(), region.height) - 1) * rowBytes + bytesPerRow(texture.format(), region.width);
    if(rowBytes < bytesPerRow(texture.format(), region.width) || offset > buffer.length() ||
       length > buffer.length() - offset)
        return false;
    outCopy = {};
    outCopy.bufferOffset = offset;
    // From bytes to pixels by way of blocks. BC1 has 8 bytes for a block of 4 x 4, so 512 bytes a
    // row are 64 blocks, or 256 pixels.
    outCopy.bufferRowLength = uint32_t(rowBytes / format.blockBytes * format.blockSide);
    // Vulkan copies one aspect at a time between buffer and image. With a depth format that is the
    // depth; stencil bits are not copied.
    outCopy.imageSubresource = { format.depth ? VK_IMAGE_ASPECT_DEPTH_BIT : VK_IMAGE_ASPECT_COLOR_BIT, level, 0, 1 };
    outCopy.imageOffset = { int32_t(region.x), int32_t(region.y), 0 };
    outCopy.imageExtent = { region.width, region.height, 1 };
    return true;
}

void BlitEncoder::copy(Buffer *from, size_t offset, size_t fromBytesPerRow, Texture *to, uint32_t level,
                       const Rect &region) {
    VkBufferImageCopy copy;
    const bool fits = describe(*from, offset, fromBytesPerRow, *to, level, region, copy);
    if(!expect(fits, "texture and buffer hold the copied region, in whole pixels or blocks"))
        return;
    vk(*this).m_commands->keep(from);
    vk(*this).use(*to, WRITING);
    vkCmdCopyBufferToImage(vk(*this).vkCommands(), gpu::vk(*from).buffer, gpu::vk(*to).image, WRITING, 1, &copy);
    // Whatever was remembered before is given up, also when this upload goes to another level or
    // covers just a part.
    vk(*this).m_filled = {};
    // The region lies inside the level, so one of full size must start at (0, 0). The bare pointer
    // stays good because the command buffer owns the buffer.
    if(level == 0 && region.width == to->width() && region.height == to->height())
        vk(*this).m_filled = { to, static_cast<const uint8_t *>(from->contents()) + offset, fromBytesPerRow };
}

void BlitEncoder::copy(Texture *from, uint32_t level, const Rect &region, Buffer *to, size_t offset,
                       size_t toBytesPerRow) {
    VkBufferImageCopy copy;
    const bool fits = describe(*to, offset, toBytesPerRow, *from, level, region, copy);
    if(!expect(fits, "texture and buffer hold the copied region, in whole pixels or blocks"))
        return;
    // m_filled stays as it is here, since the texture is only read.
    vk(*this).m_commands->keep(to);
    vk(*this).use(*from, READING);
    vkCmdCopyImageToBuffer(vk(*this).vkCommands(), gpu::vk(*from).image, READING, gpu::vk(*to).buffer, 1, &copy);
}

void BlitEncoder::copy(Buffer *from, size_t fromOffset, Buffer *to, size_t toOffset, size_t length) {
    // Written with subtractions, as in isInside(), so that huge offsets and lengths cannot wrap
    // around.
    const bool fits = fromOffset <= from->length() && length <= from->length() - fromOffset &&
                      toOffset <= to->length() && length <= to->length() - toOffset;
    // Copying nothing is no wrong call, but Vulkan does not allow a region of length 0, so nothing
    // is recorded.
    if(!expect(fits, "both buffers hold the copied bytes") || !length)
        return;
    vk(*this).m_commands->keep(from);
    vk(*this).m_commands->keep(to);
    // Buffers have no layout and do not pass through use(), so the copy asks for its barrier
    // itself.
    barrier(vk(*this).vkCommands());
    const VkBufferCopy copy = { fromOffset, toOffset, length };
    vkCmdCopyBuffer(vk(*this).vkCommands(), gpu::vk(*from).buffer, gpu::vk(*to).buffer, 1, &copy);
}

// Averages of two by two pixels of four bytes; along a side of one pixel, of two.
static void halve(const uint8_t *from, size_t fromBytesPerRow, uint32_t width, uint32_t height, uint32_t *to) {
    // Along a side of one pixel the step is 0: the same pixel is read twice and counts twice, so
    // dividing by four is still right.
    const size_t right = width > 1 ? 4 : 0, below = height > 1 ? fromBytesPerRow : 0;
    const uint32_t toWidth = std::max(width / 2, 1u), toHeight = std::max(height / 2, 1u);
    for(uint32_t y = 0; y < toHeight; y++) {
        const uint8_t *row = from + size_t(y) * 2 * fromBytesPerRow;
        for(uint32_t x = 0; x < toWidth; x++, row += 8) {
            uint32_t pixels[4];
            memcpy(&pixels[0], row, 4);
            memcpy(&pixels[1], row + right, 4);
            memcpy(&pixels[2], row + below, 4);
            memcpy(&pixels[3], row + right + below, 4);
            // Each sum has 16 bits for a channel and reaches at most 4 x 255 + 2 = 1022, so
            // nothing spills into its neighbour. The 2 rounds to nearest: 1, 2, 2, 2 add up to 7,
            // and (7 + 2) >> 2 is 2. For the odd channels, shifting left by 6 is the division by 4
            // and the way back up by 8 in one.
            uint32_t even = 0x00020002, odd = 0x00020002; // two channels each, rounded
            for(uint32_t pixel : pixels) {
                even += pixel & 0x00FF00FF;
                odd += pixel >> 8 & 0x00FF00FF;
            }
            *to++ = (even >> 2 & 0x00FF00FF) | (odd << 6 & 0xFF00FF00);
        }
    }
}

// Where the processor draws, each level made by the device costs as much as thousands of pixels. The pixels are at
// hand, so that the levels can as well be made here, in a fraction of the time.
bool BlitEncoderVk::fillLevelsFromBuffer(Texture &texture) {
    const bool hasFourBytes = texture.format() == PixelFormat::RGBA8 || texture.format() == PixelFormat::BGRA8;
    const auto isPowerOfTwo = [](uint32_t side) { return (side & (side - 1)) == 0; };
    // With powers of two, two by two pixels cover a level exactly. A side of 5 would become 2, and
    // halve() would leave out the last column.
    if(m_filled.texture != &texture || !hasFourBytes || !isPowerOfTwo(texture.width()) ||
       !isPowerOfTwo(texture.height()))
        return false;

    // The levels lie one behind the other without padding, which is what a bufferRowLength of 0
    // means. For 256 x 256 pixels, level 1 takes bytes 0 to 65535 and level 2 starts at 65536.
    // There is at least one, as generateMipmaps() turns away textures with a single level.
    std::vector<VkBufferImageCopy> copies;
    size_t length = 0;
    for(uint32_t level = 1; level < texture.levels(); level++) {
        VkBufferImageCopy copy = {};
        copy.bufferOffset = length;
        copy.imageSubresource = { VK_IMAGE_ASPECT_COLOR_BIT, level, 0, 1 };
        copy.imageExtent = levelSize(texture, level);
        copies.push_back(copy);
        length += size_t(copy.imageExtent.width) * copy.imageExtent.height * 4;
    }
    VkResult result;
    const Ref<BufferVk> buffer = BufferVk::create(m_commands->device(), length, "mipmaps", result);
    // No memory is no failure: the caller goes on with blits.
    if(!buffer)
        return false;
    // The pixels are read now, not when the command buffer runs. The caller's bytes must therefore
    // be in place when generateMipmaps() is called.
    const uint8_t *from = m_filled.pixels;
    size_t fromBytesPerRow = m_filled.bytesPerRow;
    for(const VkBufferImageCopy &copy : copies) {
        uint8_t *to = static_cast<uint8_t *>(buffer->contents()) + copy.bufferOffset;
        // The size of the level that is read, one above the one that is written. From the second
        // round on, its pixels are those that the round before left in this buffer.
        const VkExtent3D size = levelSize(texture, copy.imageSubresource.mipLevel - 1);
        halve(from, fromBytesPerRow, size.width, size.height, reinterpret_cast<uint32_t *>(to));
        from = to;
        fromBytesPerRow = size_t(copy.imageExtent.width) * 4;
    }
    m_commands->keep(buffer.get());
    use(texture, WRITING);
    vkCmdCopyBufferToImage(vkCommands(), buffer->buffer, gpu::vk(texture).image, WRITING, uint32_t(copies.size()),
                           copies.data());
    return true;
}

void BlitEncoder::generateMipmaps(Texture *texture) {
    const bool canBeAveraged = !isBlockCompressed(texture->format()) && !hasDepth(texture->format());
    // The order matters: fillLevelsFromBuffer() counts on at least two levels, and when it returns
    // true all is recorded.
    if(!expect(canBeAveraged, "levels are made of colours that are not compressed") || texture->levels() < 2 ||
       vk(*this).fillLevelsFromBuffer(*texture))
        return;
    vk(*this).use(*texture, WRITING);
    const VkImage image = gpu::vk(*texture).image;
    // Changes some levels only, behind the back of m_away, which still has the whole texture as
    // WRITING.
    const auto change = [&](uint32_t level, uint32_t numLevels, VkImageLayout from, VkImageLayout to) {
        VkImageMemoryBarrier2 one = layoutChange(gpu::vk(*texture), from, to);
        one.subresourceRange.baseMipLevel = level;
        one.subresourceRange.levelCount = numLevels;
        barrier(vk(*this).vkCommands(), &one, 1);
    };
    for(uint32_t level = 1; level < texture->levels(); level++) {
        // The level above is finished. The barrier makes the next blit wait for it and lets it be
        // read; level 0 may come from an earlier copy.
        change(level - 1, 1, WRITING, READING);
        VkImageBlit blit = {};
        const VkExtent3D from = levelSize(*texture, level - 1), to = levelSize(*texture, level);
        blit.srcSubresource = { VK_IMAGE_ASPECT_COLOR_BIT, level - 1, 0, 1 };
        blit.srcOffsets[1] = { int32_t(from.width), int32_t(from.height), 1 };
        blit.dstSubresource = { VK_IMAGE_ASPECT_COLOR_BIT, level, 0, 1 };
        blit.dstOffsets[1] = { int32_t(to.width), int32_t(to.height), 1 };
        vkCmdBlitImage(vk(*this).vkCommands(), image, READING, image, WRITING, 1, &blit, VK_FILTER_LINEAR);
    }
    // The last level was never read and is still WRITING, so it is left out. With 4 levels, 0 to 2
    // go back. Otherwise the next barrier for this texture would name a wrong old layout.
    change(0, texture->levels() - 1, READING, WRITING); // as use() left it
}

} // namespace gpu
