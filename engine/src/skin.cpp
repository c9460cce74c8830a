#include "rwanim.h"
#include "rwplatforms.h"
#include "rwstream.h"

#include <cstring>

namespace rw {

SkinGlobals skinGlobals;

static const uint32 HINT = LIFE_OBJECT | ID_SKIN;
static const int32 MAX_WEIGHTS = 4;
static const int32 MAX_BONES = 255; // a file counts them with one byte

static const uint32 MATRIX_MARK = 0xDEADDEAD; // in front of each matrix of an old file

// ---------------------------------------------------------------- skins

void Skin::init(int32 numBones_, int32 numUsedBones_, int32 numVertices) {
    *this = {};
    numBones = numBones_;
    numUsedBones = numUsedBones_;
    const size_t size = numUsedBones + numBones * sizeof(Matrix) + size_t(numVertices) * (4 + 16) + 15;
    data = RW_MUST_ALLOC(size, HINT);
    memset(data, 0, size);
    uint8 *place = static_cast<uint8 *>(data);
    usedBones = numUsedBones > 0 ? place : nullptr;
    place = reinterpret_cast<uint8 *>((reinterpret_cast<uintptr_t>(place + numUsedBones) + 15) & ~uintptr_t(15));
    inverseMatrices = numBones > 0 ? reinterpret_cast<Matrix *>(place) : nullptr;
    place += numBones * sizeof(Matrix);
    indices = numVertices > 0 ? place : nullptr;
    weights = numVertices > 0 ? reinterpret_cast<float32 *>(place + 4 * numVertices) : nullptr;
}

void Skin::findNumWeights(int32 numVertices) {
    numWeights = 1;
    for(const float32 *w = weights; w && numVertices > 0 && numWeights < MAX_WEIGHTS; w += 4, numVertices--)
        while(numWeights < MAX_WEIGHTS && w[numWeights] != 0.0f)
            numWeights++;
}

void Skin::findUsedBones(int32 numVertices) {
    bool isUsed[256] = {};
    for(int32 i = 0; i < numVertices; i++)
        for(int32 k = 0; k < numWeights; k++)
            if(weights[i * 4 + k] != 0.0f)
                isUsed[indices[i * 4 + k]] = true;
    numUsedBones = 0;
    for(int32 bone = 0; bone < numBones; bone++)
        if(isUsed[bone])
            usedBones[numUsedBones++] = bone;
}

static Skin *&skinOf(void *geometry, int32 offset) { return *pluginData<Skin *>(geometry, offset); }

Skin *Skin::get(const Geometry *geometry) {
    return skinGlobals.geometryOffset > 0 ? *pluginData<Skin *>(geometry, skinGlobals.geometryOffset) : nullptr;
}

void Skin::setPipeline(Atomic *atomic, int32) { atomic->pipeline = skinGlobals.pipelines[platform]; }

// ---------------------------------------------------------------- split data

static uint32 splitBlockSize(const Skin *skin) { return skin->numBones + 2 * (skin->numMeshes + skin->rleSize); }

static void setSplitBlock(Skin *skin, uint8 *block) {
    skin->remapIndices = block;
    skin->rleCount = block + skin->numBones;
    skin->rle = skin->rleCount + 2 * skin->numMeshes;
}

void readSkinSplitData(ChunkReader &chunk, Skin *skin) {
    skin->boneLimit = chunk.readI32();
    const uint32 numMeshes = chunk.readU32(), rleSize = chunk.readU32();
    if(!chunk || numMeshes == 0)
        return;
    if(!chunk.fits(numMeshes, 2, "split meshes") || !chunk.fits(rleSize, 2, "split runs"))
        return;
    skin->numMeshes = numMeshes;
    skin->rleSize = rleSize;
    const uint32 size = splitBlockSize(skin);
    uint8 *block = chunk.fits(size, 1, "bytes of split data") ? static_cast<uint8 *>(RW_ALLOC(size, HINT)) : nullptr;
    if(!block) {
        skin->numMeshes = skin->rleSize = 0;
        return;
    }
    setSplitBlock(skin, block);
    chunk.read(block, size);
}

Stream *writeSkinSplitData(Stream *stream, Skin *skin) {
    stream->writeI32(skin->boneLimit);
    stream->writeI32(skin->numMeshes);
    stream->writeI32(skin->rleSize);
    if(skin->numMeshes > 0)
        stream->write8(skin->remapIndices, splitBlockSize(skin));
    return stream;
}

int32 skinSplitDataSize(Skin *skin) { return 12 + (skin->numMeshes > 0 ? splitBlockSize(skin) : 0); }

// ---------------------------------------------------------------- skins of geometries

static void *createSkin(void *object, int32 offset, int32) {
    skinOf(object, offset) = nullptr;
    return object;
}

static void release(Skin *skin) {
    if(!skin)
        return;
    RW_FREE(skin->remapIndices);
    RW_FREE(skin->data);
    RW_FREE(skin);
}

static void *destroySkin(void *object, int32 offset, int32) {
    release(skinOf(object, offset));
    skinOf(object, offset) = nullptr;
    return object;
}

Skin *allocateSkin(void *geometry, int32 offset) {
    Skin *&slot = skinOf(geometry, offset);
    release(slot);
    slot = static_cast<Skin *>(RW_MUST_ALLOC(sizeof(Skin), HINT));
    *slot = {};
    return slot;
}

static void *copySkin(void *dst, void *src, int32 offset, int32) {
    const Skin *source = skinOf(src, offset);
    if(!source)
        return dst;
    const int32 numVertices = static_cast<Geometry *>(src)->numVertices;
    Skin *skin = allocateSkin(dst, offset);
    skin->init(source->numBones, source->numUsedBones, numVertices);
    skin->numWeights = source->numWeights;
    if(skin->usedBones)
        memcpy(skin->usedBones, source->usedBones, skin->numUsedBones);
    if(skin->inverseMatrices)
        memcpy(skin->inverseMatrices, source->inverseMatrices, skin->numBones * sizeof(Matrix));
    if(skin->indices) {
        memcpy(skin->indices, source->indices, numVertices * 4);
        memcpy(skin->weights, source->weights, numVertices * 16);
    }
    return dst;
}

// A bone that does not exist may stand only where its weight is 0. There it becomes bone 0, so that nobody who
// multiplies by the weight reads a matrix that is not there.
static bool checkBoneIndices(ChunkReader &chunk, Skin *skin, int32 numVertices) {
    for(int32 i = 0; i < numVertices * 4; i++) {
        if(skin->indices[i] < skin->numBones)
            continue;
        if(skin->weights[i] != 0.0f)
            return RW_BAD_DATA(chunk, "vertex %d hangs at bone %u of %d", i / 4, skin->indices[i], skin->numBones);
        skin->indices[i] = 0;
    }
    return chunk.ok();
}

void readUsedBones(ChunkReader &chunk, Skin *skin) {
    chunk.read(skin->usedBones, skin->numUsedBones);
    for(int32 i = 0; i < skin->numUsedBones; i++)
        if(skin->usedBones[i] >= skin->numBones)
            RW_BAD_DATA(chunk, "bone %u of %d is used", skin->usedBones[i], skin->numBones);
}

// Tools leave anything in the word of the flags, and those choose how the engine multiplies.
void readInverseMatrix(ChunkReader &chunk, Matrix *matrix) {
    chunk.read(matrix, sizeof(Matrix));
    matrix->flags = 0;
    matrix->optimize();
    matrix->flags &= ~Matrix::IDENTITY; // close to it is not enough here
}

static bool readPlainSkin(ChunkReader &chunk, Skin *skin, int32 numVertices) {
    struct {
        uint8 numBones, numUsedBones, numWeights, zero;
    } stored;
    chunk.read(&stored, sizeof(stored));
    if(!chunk || !chunk.fits(numVertices, 4 + 16, "skinned vertices"))
        return false;
    const bool isOld = stored.numUsedBones == 0;
    skin->init(stored.numBones, isOld ? stored.numBones : stored.numUsedBones, numVertices);
    skin->numWeights = stored.numWeights;
    if(!isOld) {
        readUsedBones(chunk, skin);
        if(skin->numWeights > MAX_WEIGHTS)
            return RW_BAD_DATA(chunk, "%d weights a vertex", skin->numWeights);
    }
    if(numVertices > 0) {
        chunk.read(skin->indices, numVertices * 4);
        chunk.read(skin->weights, numVertices * 16);
        if(!checkBoneIndices(chunk, skin, numVertices))
            return false;
    }
    for(int32 i = 0; i < skin->numBones; i++) {
        if(isOld)
            chunk.readU32();
        readInverseMatrix(chunk, &skin->inverseMatrices[i]);
    }
    if(isOld || skin->numWeights == 0)
        skin->findNumWeights(numVertices);
    if(isOld)
        skin->findUsedBones(numVertices);
    else
        readSkinSplitData(chunk, skin);
    return chunk.ok();
}

// Some platforms keep the skin of native geometry in a form of their own.
struct SkinPlatform {
    int32 platform;
    Stream *(*read)(Stream *stream, int32 length, void *geometry, int32 offset);
    Stream *(*write)(Stream *stream, int32 length, void *geometry, int32 offset);
    int32 (*getSize)(void *geometry, int32 offset);
};

static const SkinPlatform skinPlatforms[] = {
    { PLATFORM_PS2, ps2::readNativeSkin, ps2::writeNativeSkin, ps2::getSizeNativeSkin },
    { PLATFORM_XBOX, xbox::readNativeSkin, xbox::writeNativeSkin, xbox::getSizeNativeSkin },
    { PLATFORM_OLDGL, oldgl::readNativeSkin, oldgl::writeNativeSkin, oldgl::getSizeNativeSkin },
};

static const SkinPlatform *findPlatform(const Geometry *geometry) {
    for(const SkinPlatform &entry : skinPlatforms)
        if(geometry->instanceData && geometry->instanceData->platform == entry.platform)
            return &entry;
    return nullptr;
}

static Stream *readSkin(Stream *stream, int32 length, void *object, int32 offset, int32 size) {
    Geometry *geometry = static_cast<Geometry *>(object);
    destroySkin(object, offset, size);
    ChunkReader chunk(stream, length, ID_SKIN, MODULE_GEOMETRY);
    if(geometry->flags & Geometry::NATIVE) {
        const SkinPlatform *entry = findPlatform(geometry);
        if(!entry)
            return RW_BAD_DATA(chunk, "native geometry of this platform cannot have a skin"), nullptr;
        return entry->read(stream, length, object, offset);
    }
    Skin *skin = allocateSkin(object, offset);
    return readPlainSkin(chunk, skin, geometry->numVertices) ? stream : nullptr;
}

static Stream *writeSkin(Stream *stream, int32 length, void *object, int32 offset, int32) {
    const Geometry *geometry = static_cast<Geometry *>(object);
    if(geometry->flags & Geometry::NATIVE) {
        const SkinPlatform *entry = findPlatform(geometry);
        return entry ? entry->write(stream, length, object, offset) : nullptr;
    }
    Skin *skin = skinOf(object, offset);
    const bool isOld = version < USEDBONES_VERSION;
    const uint8 header[4] = { uint8(skin->numBones), uint8(isOld ? 0 : skin->numUsedBones),
                              uint8(isOld ? 0 : skin->numWeights), 0 };
    stream->write8(header, sizeof(header));
    if(!isOld)
        stream->write8(skin->usedBones, skin->numUsedBones);
    stream->write8(skin->indices, geometry->numVertices * 4);
    stream->write32(skin->weights, geometry->numVertices * 16);
    for(int32 i = 0; i < skin->numBones; i++) {
        if(isOld)
            stream->writeU32(MATRIX_MARK);
        stream->write32(&skin->inverseMatrices[i], sizeof(Matrix));
    }
    if(!isOld)
        writeSkinSplitData(stream, skin);
    return stream;
}

static int32 getSizeSkin(void *object, int32 offset, int32) {
    const Geometry *geometry = static_cast<Geometry *>(object);
    if(geometry->flags & Geometry::NATIVE) {
        const SkinPlatform *entry = findPlatform(geometry);
        return entry ? entry->getSize(object, offset) : -1;
    }
    Skin *skin = skinOf(object, offset);
    if(!skin)
        return -1;
    const int32 size = 4 + geometry->numVertices * 20 + skin->numBones * sizeof(Matrix);
    return size + (version < USEDBONES_VERSION ? skin->numBones * 4 : skin->numUsedBones + skinSplitDataSize(skin));
}

// ---------------------------------------------------------------- skinned atomics

static HAnimHierarchy *&hierarchyOf(void *atomic, int32 offset) {
    return *pluginData<HAnimHierarchy *>(atomic, offset);
}

static void *createSkinAtm(void *object, int32 offset, int32) {
    hierarchyOf(object, offset) = nullptr;
    return object;
}

static void *destroySkinAtm(void *object, int32, int32) { return object; }

static void *copySkinAtm(void *dst, void *src, int32 offset, int32) {
    hierarchyOf(dst, offset) = hierarchyOf(src, offset);
    return dst;
}

static void skinRights(void *object, int32, int32, uint32) { Skin::setPipeline(static_cast<Atomic *>(object), 1); }

static void skinAlways(void *object, int32, int32) {
    Atomic *atomic = static_cast<Atomic *>(object);
    if(atomic->geometry && Skin::get(atomic->geometry))
        Skin::setPipeline(atomic, 1);
}

// The oldest files keep the skin at the atomic, and the bones with it.
static bool readLegacyBones(ChunkReader &chunk, Skin *skin, Frame *frame) {
    int32 ids[MAX_BONES], places[MAX_BONES], flags[MAX_BONES];
    for(int32 i = 0; i < skin->numBones; i++) {
        ids[i] = chunk.readI32();
        places[i] = chunk.readI32();
        flags[i] = chunk.readI32() & (HAnimHierarchy::PUSH | HAnimHierarchy::POP);
        readInverseMatrix(chunk, &skin->inverseMatrices[i]);
    }
    HAnimHierarchy *hierarchy = chunk ? HAnimHierarchy::create(skin->numBones, flags, ids, 0, 36) : nullptr;
    if(!hierarchy)
        return false;
    for(int32 i = 0; i < skin->numBones; i++)
        hierarchy->nodeInfo[i].index = places[i];
    hierarchy->parentFrame = frame;
    HAnimData::get(frame)->hierarchy = hierarchy;
    return true;
}

static Stream *readSkinLegacy(Stream *stream, int32 length, void *object, int32, int32) {
    const Atomic *atomic = static_cast<Atomic *>(object);
    Geometry *geometry = atomic->geometry;
    Frame *frame = atomic->getFrame() ? atomic->getFrame()->child : nullptr;
    ChunkReader chunk(stream, length, ID_SKIN, MODULE_GEOMETRY);
    const int32 numBones = chunk.readI32(), numVertices = chunk.readI32();
    if(!chunk)
        return nullptr;
    if(!geometry || (geometry->flags & Geometry::NATIVE) || numVertices != geometry->numVertices || numBones < 0 ||
       numBones > MAX_BONES)
        return RW_BAD_DATA(chunk, "%d bones and %d vertices do not go with the geometry", numBones, numVertices),
               nullptr;
    if(hAnimOffset <= 0 || !frame || HAnimHierarchy::get(frame))
        return RW_BAD_DATA(chunk, "there is no frame for the bones"), nullptr;
    if(!chunk.fits(numVertices, 4 + 16, "skinned vertices") || !chunk.fits(numBones, 12 + sizeof(Matrix), "bones"))
        return nullptr;

    Skin *skin = allocateSkin(geometry, skinGlobals.geometryOffset);
    skin->init(numBones, numBones, numVertices);
    skin->numWeights = MAX_WEIGHTS;
    skin->legacy = 1;
    if(numVertices > 0) {
        chunk.read(skin->indices, numVertices * 4);
        chunk.read(skin->weights, numVertices * 16);
        if(!checkBoneIndices(chunk, skin, numVertices))
            return nullptr;
    }
    skin->findUsedBones(numVertices);
    return readLegacyBones(chunk, skin, frame) ? stream : nullptr;
}

// ---------------------------------------------------------------- pipelines

static void *skinOpen(void *object, int32, int32) {
    skinGlobals.defaultPipeline = ObjPipeline::create();
    skinGlobals.defaultPipeline->pluginID = ID_SKIN;
    skinGlobals.defaultPipeline->pluginData = 1;
    for(ObjPipeline *&pipeline : skinGlobals.pipelines)
        pipeline = skinGlobals.defaultPipeline;
    return object;
}

static void *skinClose(void *object, int32, int32) {
    for(ObjPipeline *&pipeline : skinGlobals.pipelines)
        if(pipeline == skinGlobals.defaultPipeline)
            pipeline = nullptr;
    skinGlobals.defaultPipeline->destroy();
    skinGlobals.defaultPipeline = nullptr;
    return object;
}

void registerSkinPlugin() {
    // The first driver's open makes the pipeline that all have; the platforms' own come behind it.
    Driver::s_plglist[0].registerPlugin(0, ID_SKIN, skinOpen, skinClose, nullptr);
    ps2::initSkin();
    xbox::initSkin();
    d3d8::initSkin();
    d3d9::initSkin();
    oldgl::initSkin();
    gl3::initSkin();
    Engine::backend->initSkin();

    skinGlobals.geometryOffset =
        Geometry::s_plglist.registerPlugin(sizeof(Skin *), ID_SKIN, createSkin, destroySkin, copySkin);
    Geometry::s_plglist.registerStream(ID_SKIN, readSkin, writeSkin, getSizeSkin);
    skinGlobals.atomicOffset =
        Atomic::s_plglist.registerPlugin(sizeof(HAnimHierarchy *), ID_SKIN, createSkinAtm, destroySkinAtm, copySkinAtm);
    Atomic::s_plglist.registerStream(ID_SKIN, readSkinLegacy, nullptr, nullptr);
    Atomic::s_plglist.setStreamRightsCallback(ID_SKIN, skinRights);
    Atomic::s_plglist.setStreamAlwaysCallback(ID_SKIN, skinAlways);
}

} // namespace rw
