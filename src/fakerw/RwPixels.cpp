/*
 * Adapts a C-style interface for images, rasters, textures, dictionaries and a debug font to the
 * classes of the rw library. The Rw and Rt types are aliases of the library's own, so objects pass
 * through without wrapping or conversion. Many functions use a comma expression: the library call
 * runs first, then the argument or a constant true is the answer, which lets callers chain calls
 * or test the result. Apart from a pair of mipmap flags, the state lives in the library and its
 * objects.
 */
#include "fakerw/Rt.h"
#include "fakerw/Rw.h"

#include "rwplatforms.h"
#include "skel/CrossPlatform.h"

#include <cstdlib>
#include <cstring>

using namespace rw;

// ---------------------------------------------------------------- images

RwImage *RwImageCreate(int32_t width, int32_t height, int32_t depth) { return Image::create(width, height, depth); }
// The answer is a constant and says nothing about the image, whose pointer must not be used
// afterwards.
RwBool RwImageDestroy(RwImage *image) { return image->destroy(), true; }
RwImage *RwImageAllocatePixels(RwImage *image) { return image->allocate(), image; }
RwImage *RwImageFreePixels(RwImage *image) { return image->free(), image; }
// Answers the caller's own pointer, not a string held by the library.
const char *RwImageSetPath(const char *path) { return Image::setSearchPath(path), path; }
RwImage *RwImageSetStride(RwImage *image, int32_t stride) { return image->stride = stride, image; }
// Only the pointer is replaced: pixels that the image had before are not freed here.
RwImage *RwImageSetPixels(RwImage *image, uint8_t *pixels) { return image->pixels = pixels, image; }
// The image keeps its palette as bytes, so the colours are reinterpreted in place and not copied.
// The array has to live as long as the image uses it.
RwImage *RwImageSetPalette(RwImage *image, RwRGBA *palette) {
    return image->palette = reinterpret_cast<uint8_t *>(palette), image;
}
// The four results come back through the pointers. Rely on them only when the answer is not null.
RwImage *RwImageFindRasterFormat(RwImage *image, int32_t rasterType, int32_t *width, int32_t *height, int32_t *depth,
                                 int32_t *format) {
    return Raster::imageFindRasterFormat(image, rasterType, width, height, depth, format) ? image : nullptr;
}

// The file as it is spelled on disk, or as it was asked for.
template <class Function>
static auto withRealPath(const char *path, Function function) {
    // A null answer means that no spelling was found; the path is then used as given, which also
    // lets a writer create a new file.
    char *found = casepath(path, true);
    const auto result = function(found ? found : path);
    // Freed only after the call, because the function reads the string. For the fallback this is
    // free(nullptr), which does nothing, so no branch is needed. The function must not keep the
    // pointer.
    free(found);
    return result;
}

RwImage *RtBMPImageRead(const char *path) { return withRealPath(path, readBMP); }
RwImage *RtPNGImageRead(const char *path) { return withRealPath(path, readPNG); }
RwImage *RtBMPImageWrite(RwImage *image, const char *path) {
    // The lambda ends in the image because withRealPath() stores and returns whatever its function
    // answers.
    return withRealPath(path, [image](const char *real) { return writeBMP(image, real), image; });
}
RwImage *RtPNGImageWrite(RwImage *image, const char *path) {
    return withRealPath(path, [image](const char *real) { return writePNG(image, real), image; });
}

// ---------------------------------------------------------------- rasters

RwRaster *RwRasterCreate(int32_t width, int32_t height, int32_t depth, int32_t format) {
    return Raster::create(width, height, depth, format);
}
RwBool RwRasterDestroy(RwRaster *raster) { return raster->destroy(), true; }
int32_t RwRasterGetNumLevels(RwRaster *raster) { return raster->getNumLevels(); }
RwRaster *RwRasterPushContext(RwRaster *raster) { return Raster::pushContext(raster); }
RwRaster *RwRasterPopContext() { return Raster::popContext(); }
RwRaster *RwRasterGetCurrentContext() { return Raster::getCurrentContext(); }
// Turns the library's yes or no into the raster or null.
RwRaster *RwRasterRenderFast(RwRaster *raster, int32_t x, int32_t y) {
    return raster->renderFast(x, y) ? raster : nullptr;
}
uint8_t *RwRasterLock(RwRaster *raster, uint8_t level, int32_t lockMode) { return raster->lock(level, lockMode); }
RwRaster *RwRasterUnlock(RwRaster *raster) { return raster->unlock(0), raster; }
RwRaster *RwRasterSetFromImage(RwRaster *raster, RwImage *image) { return raster->setFromImage(image); }

// ---------------------------------------------------------------- textures

RwTexture *RwTextureCreate(RwRaster *raster) { return Texture::create(raster); }
RwBool RwTextureDestroy(RwTexture *texture) { return texture->destroy(), true; }
RwTexture *RwTextureRead(const char *name, const char *mask) { return Texture::read(name, mask); }
RwTexture *RwTextureAddRef(RwTexture *texture) { return texture->addRef(), texture; }
RwTexture *RwTextureSetName(RwTexture *texture, const char *name) {
    // At most NAME_SIZE - 1 characters are taken, so a longer name is cut.
    strncpy(texture->name, name, Texture::NAME_SIZE - 1); // fills the rest with zeros
    // strncpy() writes no end when the name fills all the characters it may copy, so the last byte
    // is set by hand.
    texture->name[Texture::NAME_SIZE - 1] = '\0';
    return texture;
}
// The former raster is neither destroyed nor returned. A caller that still needs it must fetch it
// before this call.
RwTexture *RwTextureSetRaster(RwTexture *texture, RwRaster *raster) { return texture->raster = raster, texture; }
RwTexture *RwTextureSetFilterMode(RwTexture *texture, RwTextureFilterMode mode) {
    return texture->setFilter(mode), texture;
}
RwTexture *RwTextureSetAddressingU(RwTexture *texture, RwTextureAddressMode mode) {
    return texture->setAddressU(mode), texture;
}
RwTexture *RwTextureSetAddressingV(RwTexture *texture, RwTextureAddressMode mode) {
    return texture->setAddressV(mode), texture;
}
RwTexture *RwTextureSetAddressing(RwTexture *texture, RwTextureAddressMode mode) {
    return RwTextureSetAddressingV(RwTextureSetAddressingU(texture, mode), mode);
}

// Two switches for the single one that the library has. Both start as off, and mipmaps are built
// on conversion only while both are on.
static RwBool wantsMipmaps, wantsAutoMipmaps;
RwBool RwTextureSetMipmapping(RwBool on) {
    wantsMipmaps = on;
    // Worked out anew from both flags in either setter, so the order of the calls does not matter:
    // on here with automatic off gives off, and a later RwTextureSetAutoMipmapping(true) turns it
    // on.
    buildMipmapsOnConvert = wantsMipmaps && wantsAutoMipmaps;
    return true;
}
RwBool RwTextureSetAutoMipmapping(RwBool on) {
    wantsAutoMipmaps = on;
    buildMipmapsOnConvert = wantsMipmaps && wantsAutoMipmaps;
    return true;
}

// A plugin of the library adds its data to the texture type, so it has to be registered before the
// first texture is created.
void RpAnisotPluginAttach() { registerAnisotropyPlugin(); }
// The cast narrows to the signed byte of this interface, which holds up to 127.
int8_t RpAnisotGetMaxSupportedMaxAnisotropy() { return int8_t(getMaxSupportedMaxAnisotropy()); }
RwTexture *RpAnisotTextureSetMaxAnisotropy(RwTexture *texture, int8_t value) {
    return texture->setMaxAnisotropy(value), texture;
}
int8_t RpAnisotTextureGetMaxAnisotropy(RwTexture *texture) { return int8_t(texture->getMaxAnisotropy()); }

// ---------------------------------------------------------------- dictionaries

RwTexDictionary *RwTexDictionaryCreate() { return TexDictionary::create(); }
RwBool RwTexDictionaryDestroy(RwTexDictionary *dictionary) { return dictionary->destroy(), true; }
// New textures go to the front: after adding A and then B, B stands before A.
RwTexture *RwTexDictionaryAddTexture(RwTexDictionary *dictionary, RwTexture *texture) {
    return dictionary->addFront(texture), texture;
}
RwTexture *RwTexDictionaryFindNamedTexture(RwTexDictionary *dictionary, const char *name) {
    return dictionary->find(name);
}
RwTexDictionary *RwTexDictionaryGetCurrent() { return TexDictionary::getCurrent(); }
RwTexDictionary *RwTexDictionarySetCurrent(RwTexDictionary *dictionary) {
    return TexDictionary::setCurrent(dictionary), dictionary;
}
// The dictionary is the answer even when the callback ended the walk early, so the caller has to
// learn through data whether that happened.
const RwTexDictionary *RwTexDictionaryForAllTextures(RwTexDictionary *dictionary, RwTextureCallBack callback,
                                                     void *data) {
    for(Texture *texture : each(dictionary->textures, &Texture::inDict))
        if(!callback(texture, data))
            break;
    return dictionary;
}
RwTexDictionary *RwTexDictionaryStreamWrite(RwTexDictionary *dictionary, RwStream *stream) {
    return dictionary->streamWrite(stream), dictionary;
}

void RwTexDictionaryUnpackAhead(const void *bytes, size_t size, size_t alignment) {
    d3d8::unpackAhead(static_cast<const uint8 *>(bytes), size, alignment);
}

// The last parameter is unnamed because nothing here depends on it. On failure *texture is null
// and the answer is false.
RwBool rwNativeTextureHackRead(RwStream *stream, RwTexture **texture, int32_t) {
    *texture = Texture::streamReadNative(stream);
    if(!*texture)
        return false;
    // The converter's answer is written back, since it may be another raster than the one passed
    // in.
    if((*texture)->raster) // a texture whose pixels could not be used keeps its place without them
        (*texture)->raster = Raster::convertTexToCurrentPlatform((*texture)->raster);
    return true;
}
// Accepts the switch and ignores it: rwNativeTextureHackRead() passes each raster it reads to the
// converter regardless.
void _rwD3D8TexDictionaryEnableRasterFormatConversion(bool) {}

// ---------------------------------------------------------------- debug font

RwBool RtCharsetOpen() { return Charset::open(); }
void RtCharsetClose() { Charset::close(); }
RtCharset *RtCharsetCreate(const RwRGBA *foreground, const RwRGBA *background) {
    return Charset::create(foreground, background);
}
RwBool RtCharsetDestroy(RtCharset *charset) { return charset->destroy(), true; }
RtCharset *RtCharsetSetColors(RtCharset *charset, const RwRGBA *foreground, const RwRGBA *background) {
    return charset->setColors(foreground, background);
}
RtCharset *RtCharsetPrint(RtCharset *charset, const char *text, int32_t x, int32_t y) {
    // The fixed true stands where RtCharsetPrintBuffered() passes its hideSpaces.
    return charset->print(text, x, y, true), charset;
}
// Text gathers in a buffer, so RtCharsetBufferFlush() has to follow before it can be relied on to
// appear.
RtCharset *RtCharsetPrintBuffered(RtCharset *charset, const char *text, int32_t x, int32_t y, bool hideSpaces) {
    return charset->printBuffered(text, x, y, hideSpaces), charset;
}
void RtCharsetBufferFlush() { Charset::flushBuffer(); }
// Copies the description into the caller's struct, so later changes to that copy do not reach the
// charset. The pointer desc must not be null.
RtCharset *RtCharsetGetDesc(RtCharset *charset, RtCharsetDesc *desc) { return *desc = charset->desc, charset; }
