#include "rw.h"

#include "metal/mtl.h"
#include "rwplatforms.h"

#include <cstdio>
#include <cstring>

namespace rw {

PluginList Texture::s_plglist(sizeof(Texture));
PluginList TexDictionary::s_plglist(sizeof(TexDictionary));
int32 Texture::numAllocated;
int32 TexDictionary::numAllocated;
Texture::Find Texture::findCB = defaultFindCB;
Texture::Read Texture::readCB = defaultReadCB;
int32 textureModuleOffset;

struct TextureModule {
    TexDictionary *initialTexDict;
    TexDictionary *currentTexDict;
    int32 loadTextures; // from image files, when no dictionary has them
    int32 makeDummies;  // for what was found nowhere
    int32 mipmapping;
    int32 autoMipmapping;
    LinkList texDicts;
    LinkList textures;
};
static TextureModule *module() { return pluginData<TextureModule>(engine, textureModuleOffset); }

static void *openModule(void *object, int32 offset, int32) {
    TextureModule *m = pluginData<TextureModule>(object, offset);
    *m = {};
    m->loadTextures = 1;
    m->texDicts.init();
    m->textures.init();
    m->initialTexDict = TexDictionary::create();
    m->currentTexDict = m->initialTexDict;
    return object;
}

static void *closeModule(void *object, int32 offset, int32) {
    TextureModule *m = pluginData<TextureModule>(object, offset);
    while(!m->texDicts.isEmpty())
        recordOf(m->texDicts.head.next, &TexDictionary::inGlobalList)->destroy();
    m->initialTexDict = m->currentTexDict = nullptr;
    for(Texture *texture : each(m->textures, &Texture::inGlobalList))
        texture->destroy();
    return object;
}

static int32 anisotropyOffset; // 0 while the plugin is not registered

void Texture::registerModule() {
    anisotropyOffset = 0;
    textureModuleOffset =
        Engine::s_plglist.registerPlugin(sizeof(TextureModule), ID_TEXTUREMODULE, openModule, closeModule, nullptr);
}

// ---------------------------------------------------------------- textures

Texture *Texture::create(Raster *raster) {
    Texture *texture = static_cast<Texture *>(RW_ALLOC(s_plglist.size, LIFE_OBJECT | ID_TEXTURE));
    if(!texture)
        return RW_ERROR(MODULE_ENGINE, ERR_ALLOC, s_plglist.size), nullptr;
    numAllocated++;
    memset(static_cast<void *>(texture), 0, s_plglist.defaultSize);
    texture->raster = raster;
    texture->setFilter(NEAREST);
    texture->setAddressU(WRAP);
    texture->setAddressV(WRAP);
    texture->refCount = 1;
    module()->textures.addFront(&texture->inGlobalList);
    s_plglist.construct(texture);
    return texture;
}

void Texture::destroy() {
    if(--refCount > 0)
        return;
    s_plglist.destruct(this);
    inDict.remove();
    if(raster)
        raster->destroy();
    inGlobalList.remove();
    RW_FREE(this);
    numAllocated--;
}

static void setNames(Texture *texture, const char *name, const char *mask) {
    snprintf(texture->name, Texture::NAME_SIZE, "%s", name);
    snprintf(texture->mask, Texture::NAME_SIZE, "%s", mask ? mask : "");
}

Texture *Texture::read(const char *name, const char *mask) {
    if(Texture *found = findCB(name, mask)) {
        found->addRef();
        return found;
    }
    const TextureModule *m = module();
    Texture *texture = m->loadTextures ? readCB(name, mask) : nullptr;
    if(!texture) {
        if(!m->makeDummies)
            return nullptr;
        texture = create(Raster::create(0, 0, 0, Raster::NO_STORAGE));
        if(!texture)
            return nullptr;
        setNames(texture, name, mask);
    }
    if(m->currentTexDict)
        m->currentTexDict->add(texture);
    return texture;
}

Texture *defaultFindCB(const char *name, const char *) {
    TexDictionary *current = TexDictionary::getCurrent();
    return current ? current->find(name) : nullptr;
}

Texture *defaultReadCB(const char *name, const char *mask) {
    Image *image = Image::readMasked(name, mask);
    if(!image)
        return nullptr;
    Raster *raster = Raster::createFromImage(image);
    image->destroy();
    Texture *texture = raster ? Texture::create(raster) : nullptr;
    if(texture)
        setNames(texture, name, mask);
    return texture;
}

void Texture::setLoadTextures(bool on) { module()->loadTextures = on; }
void Texture::setCreateDummies(bool on) { module()->makeDummies = on; }
void Texture::setMipmapping(bool on) { module()->mipmapping = on; }
void Texture::setAutoMipmapping(bool on) { module()->autoMipmapping = on; }
bool Texture::getMipmapping() { return module()->mipmapping != 0; }
bool Texture::getAutoMipmapping() { return module()->autoMipmapping != 0; }

// ---------------------------------------------------------------- textures in files: names to look up

static const uint32 NO_AUTO_MIPMAPS = 0x10000; // beside filter and addressing

static uint32 storedTextSize(const char *text) { return (uint32(strlen(text)) & ~3u) + 4; } // always with an end mark

static void writeText(Stream *stream, const char *text) {
    char padded[Texture::NAME_SIZE + 4] = {};
    memcpy(padded, text, strlen(text));
    writeChunkHeader(stream, ID_STRING, storedTextSize(text));
    stream->write8(padded, storedTextSize(text));
}

Texture *Texture::streamRead(Stream *stream) {
    ChunkReader chunk(stream, MODULE_ENGINE);
    ChunkReader data = chunk.open(ID_STRUCT);
    const uint32 sampling = data.readU32();
    char name[128], mask[128];
    ChunkReader nameText = chunk.open(ID_STRING);
    nameText.readText(name, sizeof(name));
    ChunkReader maskText = chunk.open(ID_STRING);
    maskText.readText(mask, sizeof(mask));
    if(!data || !nameText || !maskText)
        return nullptr;

    // Whoever reads an image file for it now can ask which levels the stored filter wants.
    TextureModule *m = module();
    const int32 mipmapping = m->mipmapping, autoMipmapping = m->autoMipmapping;
    const uint32 filter = sampling & 0xFF;
    m->mipmapping = filter >= NEAREST_MIPNEAREST && filter <= LINEAR_MIPLINEAR;
    m->autoMipmapping = m->mipmapping && !(sampling & NO_AUTO_MIPMAPS);
    Texture *texture = read(name, mask);
    m->mipmapping = mipmapping;
    m->autoMipmapping = autoMipmapping;
    if(!texture) {
        chunk.open(ID_EXTENSION);
        return nullptr;
    }

    if(texture->refCount == 1) { // new: others keep how their first user wanted them
        texture->filterAddressing = sampling & 0xFFFF;
        if(texture->getAddressV() == 0)
            texture->setAddressV(texture->getAddressU());
    }
    if(!s_plglist.streamRead(chunk, texture)) {
        texture->destroy();
        return nullptr;
    }
    return texture;
}

bool Texture::streamWrite(Stream *stream) {
    writeChunkHeader(stream, ID_TEXTURE, streamGetSize());
    writeChunkHeader(stream, ID_STRUCT, 4);
    const bool hasAutoMipmaps = raster && raster->format & Raster::AUTOMIPMAP;
    stream->writeU32(filterAddressing | (hasAutoMipmaps ? 0 : NO_AUTO_MIPMAPS));
    writeText(stream, name);
    writeText(stream, mask);
    s_plglist.streamWrite(stream, this);
    return true;
}

uint32 Texture::streamGetSize() {
    const uint32 headers = 4 * CHUNK_HEADER_SIZE; // struct, two texts, extension
    return headers + 4 + storedTextSize(name) + storedTextSize(mask) + s_plglist.streamGetSize(this);
}

// ---------------------------------------------------------------- textures in files: pixels of a platform

static const uint32 PS2_MARK = 0x00325350; // "PS2" in place of a number

Texture *Texture::streamReadNative(Stream *stream) {
    ChunkReader chunk(stream, MODULE_ENGINE);
    const uint32 start = chunk.position();
    ChunkReader data = chunk.open(ID_STRUCT);
    const uint32 id = data.readU32();
    if(!data)
        return nullptr;
    stream->seek(int32(start), 0); // the readers begin at the header of the struct
    switch(id) {
    case PS2_MARK: return ps2::readNativeTexture(stream);
    case PLATFORM_XBOX: return xbox::readNativeTexture(stream);
    case PLATFORM_D3D8: return d3d8::readNativeTexture(stream);
    case PLATFORM_D3D9: return d3d9::readNativeTexture(stream);
    case PLATFORM_GL3: return gl3::readNativeTexture(stream);
    case PLATFORM_MTL: return mtl::readNativeTexture(stream);
    default: return nullptr;
    }
}

// One whose pixels could not be used is written by its name alone.
static int32 storedPlatform(const Texture *texture) {
    return texture->raster ? texture->raster->platform : int32(PLATFORM_D3D8);
}

void Texture::streamWriteNative(Stream *stream) {
    switch(storedPlatform(this)) {
    case PLATFORM_PS2: ps2::writeNativeTexture(this, stream); break;
    case PLATFORM_XBOX: xbox::writeNativeTexture(this, stream); break;
    case PLATFORM_D3D8: d3d8::writeNativeTexture(this, stream); break;
    case PLATFORM_D3D9: d3d9::writeNativeTexture(this, stream); break;
    case PLATFORM_GL3: gl3::writeNativeTexture(this, stream); break;
    case PLATFORM_MTL: mtl::writeNativeTexture(this, stream); break;
    }
}

uint32 Texture::streamGetSizeNative() {
    switch(storedPlatform(this)) {
    case PLATFORM_PS2: return ps2::getSizeNativeTexture(this);
    case PLATFORM_XBOX: return xbox::getSizeNativeTexture(this);
    case PLATFORM_D3D8: return d3d8::getSizeNativeTexture(this);
    case PLATFORM_D3D9: return d3d9::getSizeNativeTexture(this);
    case PLATFORM_GL3: return gl3::getSizeNativeTexture(this);
    case PLATFORM_MTL: return mtl::getSizeNativeTexture(this);
    default: return 0;
    }
}

// ---------------------------------------------------------------- dictionaries

TexDictionary *TexDictionary::create() {
    TexDictionary *dictionary = static_cast<TexDictionary *>(RW_ALLOC(s_plglist.size, LIFE_OBJECT | ID_TEXDICTIONARY));
    if(!dictionary)
        return RW_ERROR(MODULE_ENGINE, ERR_ALLOC, s_plglist.size), nullptr;
    numAllocated++;
    dictionary->init(OBJECT_TEXDICTIONARY, 0);
    dictionary->textures.init();
    dictionary->inGlobalList.clear();
    module()->texDicts.addFront(&dictionary->inGlobalList);
    s_plglist.construct(dictionary);
    return dictionary;
}

void TexDictionary::destroy() {
    if(getCurrent() == this)
        setCurrent(nullptr);
    for(Texture *texture : each(textures, &Texture::inDict)) {
        remove(texture);
        texture->destroy();
    }
    s_plglist.destruct(this);
    inGlobalList.remove();
    RW_FREE(this);
    numAllocated--;
}

void TexDictionary::add(Texture *texture) {
    texture->inDict.remove();
    texture->dict = this;
    textures.append(&texture->inDict);
}

void TexDictionary::addFront(Texture *texture) {
    texture->inDict.remove();
    texture->dict = this;
    textures.addFront(&texture->inDict);
}

void TexDictionary::remove(Texture *texture) {
    texture->inDict.remove();
    texture->dict = nullptr;
}

Texture *TexDictionary::find(const char *name) {
    // Names were cut when they were stored, so the rest of a longer one does not count.
    for(Texture *texture : each(textures, &Texture::inDict))
        if(strncmp_ci(texture->name, name, Texture::NAME_SIZE - 1) == 0)
            return texture;
    return nullptr;
}

void TexDictionary::setCurrent(TexDictionary *dictionary) { module()->currentTexDict = dictionary; }
TexDictionary *TexDictionary::getCurrent() { return module()->currentTexDict; }

// {i16 number of textures, i16 0}, then for each its native chunk, with its plugins behind the native struct
TexDictionary *TexDictionary::streamRead(Stream *stream) {
    ChunkReader chunk(stream, MODULE_ENGINE);
    ChunkReader data = chunk.open(ID_STRUCT);
    const int16 numTextures = int16(data.readU16());
    TexDictionary *dictionary = data ? create() : nullptr;
    if(!dictionary)
        return nullptr;
    for(int32 i = 0; i < numTextures && chunk; i++) {
        ChunkReader native = chunk.open(ID_TEXTURENATIVE);
        Texture *texture = native ? Texture::streamReadNative(stream) : nullptr;
        if(!texture)
            continue; // a bad one costs only itself, as long as its end is known
        if(Texture::s_plglist.streamRead(native, texture))
            dictionary->add(texture);
        else
            texture->destroy();
    }
    if(chunk && s_plglist.streamRead(chunk, dictionary))
        return dictionary;
    dictionary->destroy();
    return nullptr;
}

void TexDictionary::streamWrite(Stream *stream) {
    writeChunkHeader(stream, ID_TEXDICTIONARY, streamGetSize());
    writeChunkHeader(stream, ID_STRUCT, 4);
    stream->writeI16(int16(count()));
    stream->writeI16(0);
    for(Texture *texture : each(textures, &Texture::inDict)) {
        writeChunkHeader(stream, ID_TEXTURENATIVE,
                         texture->streamGetSizeNative() + CHUNK_HEADER_SIZE +
                             Texture::s_plglist.streamGetSize(texture));
        texture->streamWriteNative(stream);
        Texture::s_plglist.streamWrite(stream, texture);
    }
    s_plglist.streamWrite(stream, this);
}

uint32 TexDictionary::streamGetSize() {
    uint32 size = CHUNK_HEADER_SIZE + 4;
    for(Texture *texture : each(textures, &Texture::inDict))
        size += 2 * CHUNK_HEADER_SIZE + texture->streamGetSizeNative() + Texture::s_plglist.streamGetSize(texture);
    return size + CHUNK_HEADER_SIZE + s_plglist.streamGetSize(this);
}

// ---------------------------------------------------------------- anisotropic filtering

void registerAnisotropyPlugin() {
    anisotropyOffset = Texture::s_plglist.registerPlugin(
        sizeof(int32), ID_ANISOT,
        [](void *texture, int32 offset, int32) -> void * {
            *pluginData<int32>(texture, offset) = 1;
            return texture;
        },
        nullptr,
        [](void *dst, void *src, int32 offset, int32) -> void * {
            *pluginData<int32>(dst, offset) = *pluginData<int32>(src, offset);
            return dst;
        });
    Texture::s_plglist.registerStream(
        ID_ANISOT,
        [](Stream *stream, int32, void *texture, int32 offset, int32) {
            *pluginData<int32>(texture, offset) = stream->readI32();
            return stream;
        },
        [](Stream *stream, int32, void *texture, int32 offset, int32) {
            stream->writeI32(*pluginData<int32>(texture, offset));
            return stream;
        },
        [](void *texture, int32 offset, int32) {
            return *pluginData<int32>(texture, offset) == 1 ? 0 : int32(sizeof(int32));
        });
}

void Texture::setMaxAnisotropy(int32 maxAnisotropy) {
    if(anisotropyOffset > 0)
        *pluginData<int32>(this, anisotropyOffset) = maxAnisotropy;
}
int32 Texture::getMaxAnisotropy() const {
    return anisotropyOffset > 0 ? *pluginData<int32>(this, anisotropyOffset) : 1;
}
int32 getMaxSupportedMaxAnisotropy() { return mtl::mtlCaps.maxAnisotropy; }

} // namespace rw
