// The platform: its pipelines, and its geometry in files.

#include "ps2/ps2geometry.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace rw {
namespace ps2 {

// ---------------------------------------------------------------- pipelines

MatPipeline *MatPipeline::create() {
    // The allocation runs no constructor, so init() has to give every field its value. destroy()
    // is the counterpart.
    MatPipeline *pipeline = static_cast<MatPipeline *>(RW_MUST_ALLOC(sizeof(MatPipeline), LIFE_ENGINE));
    pipeline->init();
    return pipeline;
}

// Clears the attributes and callbacks as well, so anything set before is lost; setUp() therefore
// comes afterwards.
void MatPipeline::init() {
    *this = {};
    platform = PLATFORM_PS2;
}

void MatPipeline::destroy() { RW_FREE(this); }

// Compares addresses, not contents: a copy of an AttributeSpec would not be found.
bool MatPipeline::has(const AttributeSpec &attrib) const {
    return std::find(std::begin(attribs), std::end(attribs), &attrib) != std::end(attribs);
}

ObjPipeline *ObjPipeline::create() {
    ObjPipeline *pipeline = static_cast<ObjPipeline *>(RW_MUST_ALLOC(sizeof(ObjPipeline), LIFE_ENGINE));
    pipeline->init();
    return pipeline;
}

void ObjPipeline::init() {
    // The base goes first, so that the functions set below are the ones that stay. groupPipeline
    // is not part of the base and would otherwise hold whatever was in the memory.
    rw::ObjPipeline::init(PLATFORM_PS2);
    instance = objInstance;
    uninstance = objUninstance;
    groupPipeline = nullptr;
}

// The group's pipeline wins over the material's, and that over the default. A material may carry a
// pipeline of another platform, which must not be cast, so the platform is compared first. The
// default is null until makeDefaultPipeline() has run.
MatPipeline *ObjPipeline::choose(const Mesh &mesh) const {
    if(groupPipeline)
        return groupPipeline;
    Pipeline *own = mesh.material ? mesh.material->pipeline : nullptr;
    return own && own->platform == PLATFORM_PS2 ? static_cast<MatPipeline *>(own) : defaultMatPipe;
}

// Expects a pipeline fresh from init(), as only the first four slots are written. Their order is
// the order in the vector unit's memory: position in 0, texture coordinates in 1, color in 2,
// normal in 3.
static void setUp(MatPipeline *pipeline, uint32 numVertices) {
    const AttributeSpec *const attribs[] = { &attribXYZ, &attribUV, &attribRGBA, &attribNormal };
    std::copy(std::begin(attribs), std::end(attribs), pipeline->attribs);
    // Comes after the attributes, because the size of a strip's batch depends on whether one of
    // them is broken out. The stride is 4, a quadword for each slot. Out of 69 vertices come
    // batches of 68 in strips and 60 in lists, out of 56 come 56 and 48.
    pipeline->setTriBufferSizes(4, numVertices);
    // The input buffer takes 4 * 69 = 276 quadwords for the default pipeline and 4 * 56 = 224 for
    // the one of makeMatFXPipeline().
    pipeline->vifOffset = pipeline->stride * numVertices;
    pipeline->uninstanceCB = genericUninstanceCB;
}

MatPipeline *defaultMatPipe;
ObjPipeline *defaultObjPipe;

// Later calls return the same object, and a default that is already set is kept. Both are static,
// so neither may be given to destroy(), which frees its memory.
ObjPipeline *makeDefaultPipeline() {
    static MatPipeline material; // they outlive every start and stop of the engine
    static ObjPipeline object;
    if(!defaultMatPipe) {
        material.init();
        setUp(&material, 69);
        defaultMatPipe = &material;
    }
    if(!defaultObjPipe) {
        object.init();
        defaultObjPipe = &object;
    }
    return defaultObjPipe;
}

// The caller owns two allocations, the pipeline and its group; destroyWithGroup() gives back both.
ObjPipeline *makeMatFXPipeline() {
    ObjPipeline *pipeline = ObjPipeline::create();
    pipeline->pluginID = ID_MATFX;
    pipeline->groupPipeline = MatPipeline::create();
    pipeline->groupPipeline->pluginID = ID_MATFX;
    setUp(pipeline->groupPipeline, 56);
    return pipeline;
}

// The group goes first, as only the pipeline points to it. Takes the pointer by reference to clear
// the global one. The pipeline must have a group of its own, not the shared default.
static void destroyWithGroup(rw::ObjPipeline *&pipeline) {
    static_cast<ObjPipeline *>(pipeline)->groupPipeline->destroy();
    pipeline->destroy();
    pipeline = nullptr;
}

static void *matfxOpen(void *driver, int32, int32) {
    matFXGlobals.pipelines[PLATFORM_PS2] = makeMatFXPipeline();
    return driver;
}

static void *matfxClose(void *driver, int32, int32) {
    destroyWithGroup(matFXGlobals.pipelines[PLATFORM_PS2]);
    return driver;
}

// Asks for no bytes in the driver: the constructor and destructor of the plugin serve as start and
// stop.
void initMatFX() { Driver::s_plglist[PLATFORM_PS2].registerPlugin(0, ID_MATFX, matfxOpen, matfxClose, nullptr); }

static void *skinOpen(void *driver, int32, int32) {
    // skinClose() frees the group along with the pipeline, so makeSkinPipeline() has to deliver
    // one that came from create().
    skinGlobals.pipelines[PLATFORM_PS2] = makeSkinPipeline();
    return driver;
}

static void *skinClose(void *driver, int32, int32) {
    destroyWithGroup(skinGlobals.pipelines[PLATFORM_PS2]);
    return driver;
}

void initSkin() { Driver::s_plglist[PLATFORM_PS2].registerPlugin(0, ID_SKIN, skinOpen, skinClose, nullptr); }

// Of its rasters nothing is known: the functions that do nothing stay.
static void *driverOpen(void *driver, int32, int32) {
    static_cast<Driver *>(driver)->defaultPipeline = makeDefaultPipeline();
    return driver;
}

void registerPlatformPlugins() {
    // Has no destructor, because the default pipelines are static and stay.
    Driver::s_plglist[PLATFORM_PS2].registerPlugin(0, PLATFORM_PS2, driverOpen, nullptr, nullptr);
}

// ---------------------------------------------------------------- instance data

void allocatePackets(InstanceData *instance, uint32 dataSize) {
    const uintptr_t ALIGNMENT = 128;
    // 127 spare bytes are enough to move the start to the next multiple of 128. A block at 0x1010
    // gets its data at 0x1080, which uses up 112 of them.
    const size_t blockSize = size_t(dataSize) + ALIGNMENT - 1;
    instance->dataSize = dataSize;
    // This is the pointer to free; `data` may lie inside the block.
    instance->block = RW_MUST_ALLOC(blockSize, LIFE_OBJECT | ID_GEOMETRY);
    // Cleared, so that areas that no callback fills are zeros rather than leftovers.
    memset(instance->block, 0, blockSize);
    const uintptr_t start = reinterpret_cast<uintptr_t>(instance->block);
    instance->data = reinterpret_cast<uint8 *>((start + ALIGNMENT - 1) & ~(ALIGNMENT - 1));
}

// Header and records share one allocation, the records directly behind the header, so freeing the
// header frees both. Needs a mesh header and a geometry without instance data, whose pointer would
// be overwritten.
InstanceDataHeader *createInstanceData(Geometry *geometry) {
    const uint32 numMeshes = geometry->meshHeader->numMeshes;
    const size_t recordsSize = numMeshes * sizeof(InstanceData);
    InstanceDataHeader *header = static_cast<InstanceDataHeader *>(
        RW_MUST_ALLOC(sizeof(InstanceDataHeader) + recordsSize, LIFE_OBJECT | ID_GEOMETRY));
    header->platform = PLATFORM_PS2;
    header->numMeshes = numMeshes;
    header->instanceMeshes = reinterpret_cast<InstanceData *>(header + 1);
    for(uint32 i = 0; i < numMeshes; i++) {
        // Starts without a block, so the geometry can be destroyed at any point while its meshes
        // are still being filled.
        header->instanceMeshes[i] = {};
        header->instanceMeshes[i].material = geometry->meshHeader->getMeshes()[i].material;
    }
    geometry->instanceData = header;
    return header;
}

// Gives null both for a geometry without instance data and for one with data of another platform,
// whose records look different.
static InstanceDataHeader *headerOf(void *object) {
    const Geometry *geometry = static_cast<Geometry *>(object);
    const bool isOurs = geometry->instanceData && geometry->instanceData->platform == PLATFORM_PS2;
    return isOurs ? static_cast<InstanceDataHeader *>(geometry->instanceData) : nullptr;
}

void *destroyNativeData(void *object, int32, int32) {
    if(InstanceDataHeader *header = headerOf(object)) {
        // The blocks come before the header, because the pointers to them lie in its allocation.
        for(uint32 i = 0; i < header->numMeshes; i++)
            RW_FREE(header->instanceMeshes[i].block);
        RW_FREE(header);
        // A second call then finds nothing to free.
        static_cast<Geometry *>(object)->instanceData = nullptr;
    }
    return object;
}

// ---------------------------------------------------------------- files

// {u32 4}, then for each mesh {u32 size, u32 whether the packets refer to nothing outside of them, packets}
Stream *readNativeData(Stream *stream, int32, void *object, int32, int32) {
    ChunkReader data = ChunkReader::rest(stream, MODULE_NATIVE).open(ID_STRUCT);
    const uint32 platform = data.readU32();
    // Tested before the platform, as a number from a failed read would give a misleading error.
    if(!data)
        return nullptr;
    if(platform != PLATFORM_PS2)
        return RW_ERROR(MODULE_NATIVE, ERR_PLATFORM, platform), nullptr;
    Geometry *geometry = static_cast<Geometry *>(object);
    // Each condition guards something below: the mesh header gives the number of records, and
    // existing instance data would be overwritten and lost.
    if(!(geometry->flags & Geometry::NATIVE) || !geometry->meshHeader || geometry->instanceData)
        return RW_BAD_DATA(data, "packets that the geometry does not ask for"), nullptr;

    InstanceDataHeader *header = createInstanceData(geometry); // goes with the geometry, also after a failure
    for(uint32 i = 0; i < header->numMeshes; i++) {
        const uint32 size = data.readU32();
        // The flag is passed over: walkChain() finds out from the packets themselves whether they
        // refer to others.
        data.readU32();
        // The size comes out of the file, so it is compared with what the chunk still holds before
        // memory is asked for.
        if(!data.fits(size, 1, "bytes of packets"))
            return nullptr;
        allocatePackets(&header->instanceMeshes[i], size);
        data.read(header->instanceMeshes[i].data, size);
    }
    data.leave();
    return data ? stream : nullptr;
}

Stream *writeNativeData(Stream *stream, int32 length, void *object, int32, int32) {
    // `length` is the result of getSizeNativeData(), which counts this header too.
    writeChunkHeader(stream, ID_STRUCT, length - CHUNK_HEADER_SIZE);
    const InstanceDataHeader *header = headerOf(object);
    if(!header)
        return stream;
    stream->writeU32(PLATFORM_PS2);
    for(uint32 i = 0; i < header->numMeshes; i++) {
        const InstanceData &instance = header->instanceMeshes[i];
        stream->writeU32(instance.dataSize);
        stream->writeU32(unfixDmaOffsets(&instance));
        stream->write8(instance.data, instance.dataSize);
    }
    return stream;
}

int32 getSizeNativeData(void *object, int32, int32) {
    const InstanceDataHeader *header = headerOf(object);
    if(!header)
        return 0;
    // The header and the platform, then 8 bytes and the packets for each mesh. Blocks of 160 and
    // 320 bytes give 4 + 168 + 328 = 500 behind the header. Must change together with
    // writeNativeData().
    int32 size = CHUNK_HEADER_SIZE + 4;
    for(uint32 i = 0; i < header->numMeshes; i++)
        size += 8 + header->instanceMeshes[i].dataSize;
    return size;
}

void registerNativeDataPlugin() {
    // Takes no bytes of its own, as the packets hang on geometry->instanceData, and so needs no
    // constructor either.
    Geometry::s_plglist.registerPlugin(0, ID_NATIVEDATA, nullptr, destroyNativeData, nullptr);
    Geometry::s_plglist.registerStream(ID_NATIVEDATA, readNativeData, writeNativeData, getSizeNativeData);
}

} // namespace ps2
} // namespace rw
