#include "rw/TexRead.h"

#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "fakerw/Rw.h"
#include "skel/RsGlobal.h"

using namespace rw;

float texLoadTime;
int32_t texNumLoaded;

// What the second stage has to do.
static uint32_t numberTextures;
static uint32_t streamPosition, bytesLeft;

static void CountLoadTime(uint32_t startTime) {
    const float time = static_cast<float>(CTimer::GetCurrentTimeInCycles() - startTime) /
                       static_cast<float>(CTimer::GetCyclesPerMillisecond());
    texLoadTime = (texNumLoaded * texLoadTime + time) / (texNumLoaded + 1);
    texNumLoaded++;
}

RwTexture *RwTextureQorStreamRead(RwStream *stream) {
    const uint32_t startTime = CTimer::GetCurrentTimeInCycles();
    RwTexture *texture;
    if(!rwNativeTextureHackRead(stream, &texture, 0))
        return nullptr;
    if(gGameState == GS_INIT_PLAYING_GAME)
        CountLoadTime(startTime);

    if(RpAnisotGetMaxSupportedMaxAnisotropy() > 1)
        RpAnisotTextureSetMaxAnisotropy(texture, RpAnisotGetMaxSupportedMaxAnisotropy());
    RwRaster *raster = RwTextureGetRaster(texture);
    if(raster && (RwRasterGetNumLevels(raster) > 1 || RwRasterGetFormat(raster) & Raster::MIPMAP))
        RwTextureSetFilterMode(texture, Texture::LINEAR_MIPLINEAR);
    return texture;
}

// u16 number of textures, u16 the platform that they were made for, which each of them says again
static uint32_t ReadCount(ChunkReader &data) { return data.readU16(); }

// Null when there cannot be so many textures.
static RwTexDictionary *CreateDictionary(ChunkReader &chunk, uint32_t count) {
    const uint32_t SMALLEST_TEXTURE = CHUNK_HEADER_SIZE;
    return chunk.fits(count, SMALLEST_TEXTURE, "textures") ? RwTexDictionaryCreate() : nullptr;
}

static bool ReadTextures(ChunkReader &chunk, RwTexDictionary *dictionary, uint32_t count) {
    for(; count > 0; count--) {
        // Some count more than they hold. One that is cut off is another thing.
        if(!chunk.open(ID_TEXTURENATIVE))
            return chunk.bytesLeft() < CHUNK_HEADER_SIZE;
        if(RwTexture *texture = RwTextureQorStreamRead(chunk.stream()))
            RwTexDictionaryAddTexture(dictionary, texture);
    }
    return true;
}

// Null in place of a dictionary that could not be read to its end.
static RwTexDictionary *KeepIf(bool isRead, RwTexDictionary *dictionary) {
    if(isRead)
        return dictionary;
    RwTexDictionaryDestroy(dictionary);
    return nullptr;
}

RwTexDictionary *RwTexDictionaryQorStreamRead(RwStream *stream) {
    ChunkReader chunk(stream, MODULE_ENGINE);
    ChunkReader data = chunk.open(ID_STRUCT);
    if(data.length() != 4)
        return nullptr;
    const uint32_t count = ReadCount(data);
    RwTexDictionary *dictionary = CreateDictionary(chunk, count);
    return dictionary ? KeepIf(ReadTextures(chunk, dictionary, count), dictionary) : nullptr;
}

RwTexDictionary *RwTexDictionaryQorStreamRead1(RwStream *stream) {
    numberTextures = 0;
    ChunkReader chunk(stream, MODULE_ENGINE);
    ChunkReader data = chunk.open(ID_STRUCT);
    const uint32_t size = data.length();
    if(!data || !KX7_CHECK(size == 4))
        return nullptr;
    const uint32_t count = ReadCount(data);
    RwTexDictionary *dictionary = CreateDictionary(chunk, count);
    if(!dictionary || !KeepIf(ReadTextures(chunk, dictionary, count - count / 2), dictionary))
        return nullptr;
    numberTextures = count / 2;
    streamPosition = chunk.position();
    bytesLeft = chunk.bytesLeft();
    return dictionary;
}

RwTexDictionary *RwTexDictionaryQorStreamRead2(RwStream *stream, RwTexDictionary *dictionary) {
    stream->seek(static_cast<int32_t>(streamPosition), 0);
    ChunkReader rest(stream, static_cast<int32_t>(bytesLeft), ID_TEXDICTIONARY, MODULE_ENGINE);
    const uint32_t count = numberTextures;
    numberTextures = 0;
    return KeepIf(ReadTextures(rest, dictionary, count), dictionary);
}
