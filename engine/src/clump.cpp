/*
 * Handles atomics, which pair a geometry with a frame, and clumps, which own atomics, lights and
 * cameras over one frame hierarchy. Geometries are shared by reference count, while destroying a
 * clump destroys its members and its frames. In files, members name their frame by its index in
 * the frame list, and the version decides whether geometries stand in a list of their own or
 * inside each atomic. The size functions repeat the layout of the write functions step by step, so
 * both have to change together.
 */
#include "rights.h"
#include "rwgeometry.h"
#include "rwscene.h"
#include "rwstream.h"

namespace rw {

PluginList Atomic::s_plglist(sizeof(Atomic));
int32 Atomic::numAllocated;
PluginList Clump::s_plglist(sizeof(Clump));
int32 Clump::numAllocated;

// Up to here each atomic brings its geometry along; later files list the geometries first.
static const uint32 GEOMETRYLIST_VERSION = 0x30400;
static const uint32 ATOMICS_ONLY_VERSION = 0x33000; // up to it without lights and cameras

// ---------------------------------------------------------------- atomics

void atomicSync(ObjectWithFrame *atomic) { atomic->privateFlags |= Atomic::WORLD_SPHERE_STALE; }
void worldAtomicSync(ObjectWithFrame *atomic) { static_cast<Atomic *>(atomic)->savedSync(atomic); }

Atomic *Atomic::create() {
    Atomic *atomic = static_cast<Atomic *>(RW_ALLOC(s_plglist.size, LIFE_OBJECT | ID_ATOMIC));
    if(!atomic)
        return RW_ERROR(MODULE_CLUMP, ERR_ALLOC, s_plglist.size), nullptr;
    numAllocated++;
    *atomic = {};
    atomic->type = OBJECT_ATOMIC;
    atomic->flags = COLLISIONTEST | RENDER;
    // No world sphere has been computed yet, so the first request must do it.
    atomic->privateFlags = WORLD_SPHERE_STALE;
    atomic->renderCB = defaultRenderCB;
    atomic->syncCB = worldAtomicSync;
    atomic->savedSync = atomicSync;
    s_plglist.construct(atomic);
    return atomic;
}

// The copy takes its own reference to the same geometry and keeps the original's bounding sphere,
// which may differ from that of the geometry. It starts without frame and clump; Clump::clone
// supplies both.
Atomic *Atomic::clone() {
    Atomic *copy = create();
    if(!copy)
        return nullptr;
    copy->flags = flags;
    // The world sphere is not copied, so it counts as stale even if the original's is current.
    copy->privateFlags = privateFlags | WORLD_SPHERE_STALE;
    if(geometry) {
        geometry->addRef();
        copy->geometry = geometry;
    }
    copy->boundingSphere = boundingSphere;
    copy->pipeline = pipeline;
    copy->renderCB = renderCB;
    s_plglist.copy(copy, this);
    return copy;
}

// Gives up one reference to the geometry, which lives on while others hold it. The atomic leaves
// its clump's list by itself, so Clump::destroy need not unlink it. The frame is only detached.
void Atomic::destroy() {
    s_plglist.destruct(this);
    if(geometry)
        geometry->destroy();
    inClump.remove();
    setFrame(nullptr);
    RW_FREE(this);
    numAllocated--;
}

// Takes a reference of its own, so the caller keeps the one it has. With KEEP_SPHERE, or when the
// geometry is removed, the old bounding sphere stays.
void Atomic::setGeometry(Geometry *newGeometry, uint32 setFlags) {
    if(newGeometry)
        newGeometry->addRef(); // first: it may be the same
    if(geometry)
        geometry->destroy();
    geometry = newGeometry;
    if((setFlags & KEEP_SPHERE) || !newGeometry)
        return;
    boundingSphere = newGeometry->morphTargets[0].boundingSphere;
    // Marks the frame's objects for a sync, which makes the world sphere stale.
    if(getFrame())
        getFrame()->updateObjects();
}

// Needs a frame. The flag alone is not enough: it is set by the sync, and a dirty frame may not
// have been through that yet.
Sphere *Atomic::getWorldBoundingSphere() {
    if(getFrame()->isDirty() || (privateFlags & WORLD_SPHERE_STALE)) {
        V3d::transformPoints(&worldBoundingSphere.center, &boundingSphere.center, 1, getFrame()->getLTM());
        worldBoundingSphere.radius = boundingSphere.radius;
        privateFlags &= ~WORLD_SPHERE_STALE;
    }
    return &worldBoundingSphere;
}

// An atomic without a pipeline of its own uses the default one of the current platform.
ObjPipeline *Atomic::getPipeline() { return pipeline ? pipeline : engine->driver[platform]->defaultPipeline; }

void Atomic::defaultRenderCB(Atomic *atomic) {
    ObjPipeline *pipeline = atomic->getPipeline();
    pipeline->render(pipeline, atomic);
}

// The NATIVE flag belongs to the geometry, not the atomic: of several atomics that share one, the
// first call does the conversion and later ones return at once. uninstance undoes it for all of
// them in the same way.
void Atomic::instance() {
    if(geometry->flags & Geometry::NATIVE)
        return;
    ObjPipeline *current = getPipeline();
    current->instance(current, this);
    geometry->flags |= Geometry::NATIVE;
}

void Atomic::uninstance() {
    if(!(geometry->flags & Geometry::NATIVE))
        return;
    ObjPipeline *current = getPipeline();
    current->uninstance(current, this);
    geometry->flags &= ~Geometry::NATIVE;
}

void registerAtomicRightsPlugin() { PipelineRights<Atomic>::registerPlugin(); }

// ---------------------------------------------------------------- atomics in files

struct StoredAtomic {
    int32 frame;
    int32 geometry;
    uint32 flags;
    uint32 unused; // not in files without a geometry list
};
static_assert(sizeof(StoredAtomic) == 16);

// Reads one atomic whose chunk header has already been consumed. The frame must come from frames,
// and the geometry from the list or, in older files, from the atomic's own chunk. Any failure
// returns null; the frames stay with the caller.
Atomic *Atomic::streamReadClump(Stream *stream, FrameList_ *frames, Geometry **geometries, int32 numGeometries) {
    ChunkReader chunk(stream, MODULE_CLUMP);
    ChunkReader data = chunk.open(ID_STRUCT);
    const bool bringsGeometry = data.version() < GEOMETRYLIST_VERSION;
    StoredAtomic stored = {};
    if(!data || !data.read(&stored, bringsGeometry ? 12 : 16))
        return nullptr;
    // The casts turn negative indices into huge numbers, so one comparison rejects both ends: -1
    // becomes 4294967295.
    if(uint32(stored.frame) >= uint32(frames->numFrames))
        return RW_BAD_DATA(data, "frame %d of %d", stored.frame, frames->numFrames), nullptr;
    if(!bringsGeometry && uint32(stored.geometry) >= uint32(numGeometries))
        return RW_BAD_DATA(data, "geometry %d of %d", stored.geometry, numGeometries), nullptr;

    Atomic *atomic = create();
    if(!atomic)
        return nullptr;
    atomic->setFrame(frames->frames[stored.frame]);
    if(bringsGeometry) {
        Geometry *geometry = chunk.open(ID_GEOMETRY) ? Geometry::streamRead(stream) : nullptr;
        if(!geometry)
            return atomic->destroy(), nullptr;
        atomic->setGeometry(geometry, 0);
        // The count goes from 1 after reading to 2 in setGeometry and back to 1 here.
        geometry->destroy(); // the atomic has its own reference
    } else {
        atomic->setGeometry(geometries[stored.geometry], 0);
    }
    // Keeps the lowest eight bits only.
    atomic->flags = uint8(stored.flags);

    PipelineRights<Atomic>::forget();
    if(!s_plglist.streamRead(chunk, atomic))
        return atomic->destroy(), nullptr;
    // Reached only when the plugin data has been read completely; on failure the atomic is
    // destroyed without it.
    PipelineRights<Atomic>::grant(atomic);
    return atomic;
}

// Fails before writing anything if the atomic's frame is not among frames. The atomic must belong
// to a clump, because the index of its geometry is found in that clump's list.
bool Atomic::streamWriteClump(Stream *stream, Frame **frames, int32 numFrames) {
    StoredAtomic stored = {};
    stored.frame = findPointer(getFrame(), reinterpret_cast<void **>(frames), numFrames);
    if(stored.frame < 0)
        return false;
    stored.flags = flags;
    const bool bringsGeometry = version < GEOMETRYLIST_VERSION;
    // Each atomic has its own place in the list of geometries; a shared geometry is named by the first one.
    for(Atomic *other : each(clump->atomics, &Atomic::inClump)) {
        // Stops at the first atomic with the same geometry. If three atomics use A, B and A, they
        // write 0, 1 and 0. The search ends at the atomic itself at the latest. Older files have
        // no list, so the index stays 0.
        if(bringsGeometry || other->geometry == geometry)
            break;
        stored.geometry++;
    }
    writeChunkHeader(stream, ID_ATOMIC, streamGetSize());
    writeChunkHeader(stream, ID_STRUCT, bringsGeometry ? 12 : 16);
    stream->write32(&stored, bringsGeometry ? 12 : 16);
    if(bringsGeometry)
        geometry->streamWrite(stream);
    s_plglist.streamWrite(stream, this);
    return true;
}

// Counts what follows the atomic's own header; callers add that header themselves.
uint32 Atomic::streamGetSize() {
    const uint32 extension = CHUNK_HEADER_SIZE + s_plglist.streamGetSize(this);
    if(version < GEOMETRYLIST_VERSION)
        return CHUNK_HEADER_SIZE + 12 + CHUNK_HEADER_SIZE + geometry->streamGetSize() + extension;
    return CHUNK_HEADER_SIZE + 16 + extension;
}

// ---------------------------------------------------------------- clumps

Clump *Clump::create() {
    Clump *clump = static_cast<Clump *>(RW_ALLOC(s_plglist.size, LIFE_OBJECT | ID_CLUMP));
    if(!clump)
        return RW_ERROR(MODULE_CLUMP, ERR_ALLOC, s_plglist.size), nullptr;
    numAllocated++;
    // Unlike an atomic or a camera, a clump is not cleared as a whole, so each member needs its
    // own start value here. The lists must be initialised before anything is appended.
    clump->init(OBJECT_CLUMP);
    clump->atomics.init();
    clump->lights.init();
    clump->cameras.init();
    clump->world = nullptr;
    clump->inWorld.clear();
    s_plglist.construct(clump);
    return clump;
}

// Copies the frame hierarchy and the atomics, which go on sharing their geometries; lights and
// cameras are not copied. The clump must have a frame. On failure the half-built copy is destroyed
// together with the atomics and frames it already has.
Clump *Clump::clone() {
    Clump *copy = create();
    if(!copy)
        return nullptr;
    Frame *root = getFrame()->cloneAndLink();
    bool ok = root != nullptr;
    copy->setFrame(root);
    for(Atomic *atomic : each(atomics, &Atomic::inClump)) {
        Atomic *atomicCopy = ok ? atomic->clone() : nullptr;
        if(!atomicCopy) {
            ok = false;
            break;
        }
        // An atomic without a frame gets a copy without one.
        if(atomic->getFrame())
            atomicCopy->setFrame(atomic->getFrame()->root); // for now its copy
        copy->addAtomic(atomicCopy);
    }
    // Ends the state in which root leads from each original frame to its copy. It runs on failure
    // too, before the copied frames are destroyed.
    if(root)
        getFrame()->purgeClone();
    if(!ok)
        return copy->destroy(), nullptr;
    if(world)
        world->addClump(copy);
    s_plglist.copy(copy, this);
    return copy;
}

// Plugins and the world let go first, while the clump is still whole. The frames go last, because
// the atomics and cameras detach from them in their own destroy.
void Clump::destroy() {
    s_plglist.destruct(this);
    if(world)
        world->removeClump(this);
    for(Atomic *atomic : each(atomics, &Atomic::inClump))
        atomic->destroy();
    for(Light *light : each(lights, &Light::inClump)) {
        // Camera::destroy does not touch the clump's list, so the link has to be removed here
        // first.
        light->inClump.remove();
        light->destroy();
    }
    for(Camera *camera : each(cameras, &Camera::inClump)) {
        camera->inClump.remove();
        camera->destroy();
    }
    if(getFrame())
        getFrame()->destroyHierarchy();
    RW_FREE(this);
    numAllocated--;
}

// From now on the clump destroys the atomic along with itself. The atomic must not be in another
// clump's list at this point.
void Clump::addAtomic(Atomic *atomic) {
    atomics.append(&atomic->inClump);
    atomic->clump = this;
}

// Hands the atomic back to the caller, who then has to destroy it. Its frame stays set and still
// belongs to the clump's hierarchy.
void Clump::removeAtomic(Atomic *atomic) {
    atomic->inClump.remove();
    atomic->clump = nullptr;
}

void Clump::addLight(Light *light) {
    lights.append(&light->inClump);
    light->clump = this;
}

void Clump::removeLight(Light *light) {
    light->inClump.remove();
    light->clump = nullptr;
}

void Clump::addCamera(Camera *camera) {
    cameras.append(&camera->inClump);
    camera->clump = this;
}

void Clump::removeCamera(Camera *camera) {
    camera->inClump.remove();
    camera->clump = nullptr;
}

void Clump::render() {
    for(Atomic *atomic : each(atomics, &Atomic::inClump))
        if(atomic->flags & Atomic::RENDER)
            atomic->render();
}

// ---------------------------------------------------------------- model files

struct StoredClump {
    int32 numAtomics;
    int32 numLights; // oldest files end before this
    int32 numCameras;
};

// The geometries of a clump while it is read: the list holds one reference to each.
struct GeometryList {
    Geometry **geometries = nullptr;
    int32 count = 0;

    bool streamRead(ChunkReader &clump);
    ~GeometryList() {
        for(int32 i = 0; i < count; i++)
            geometries[i]->destroy();
        RW_FREE(geometries);
    }
};

bool GeometryList::streamRead(ChunkReader &clump) {
    ChunkReader chunk = clump.open(ID_GEOMETRYLIST);
    ChunkReader data = chunk.open(ID_STRUCT);
    const uint32 total = data.readU32();
    const uint32 SMALLEST_GEOMETRY = 12;
    // Checks the count against the bytes in the chunk before memory is requested: 1000 geometries
    // need at least 12000 bytes.
    if(!data || !chunk.fits(total, SMALLEST_GEOMETRY, "geometries"))
        return false;
    if(total == 0)
        return true;
    geometries = static_cast<Geometry **>(RW_ALLOC(total * sizeof(Geometry *), LIFE_CALL | ID_CLUMP));
    if(!geometries)
        return RW_ERROR(MODULE_CLUMP, ERR_ALLOC, uint32(total * sizeof(Geometry *))), false;
    while(count < int32(total)) {
        if(!chunk.open(ID_GEOMETRY))
            return false;
        Geometry *geometry = Geometry::streamRead(chunk.stream());
        if(!geometry)
            return false;
        // count grows only after a successful read, so the destructor never meets an empty slot.
        geometries[count++] = geometry;
    }
    return true;
}

// Lights and cameras stand behind the number of their frame.
static Frame *readFrameIndex(ChunkReader &chunk, const FrameList_ &frames) {
    ChunkReader data = chunk.open(ID_STRUCT);
    const uint32 index = data.readU32();
    if(data && index >= uint32(frames.numFrames))
        RW_BAD_DATA(data, "frame %u of %d", index, frames.numFrames);
    // Relies on RW_BAD_DATA having turned data false; otherwise the bad index would be used here.
    return data ? frames.frames[index] : nullptr;
}

// Follows the order of the file: geometries, atomics, lights, cameras. Each member joins the clump
// as soon as it is complete, so on failure the caller only has to destroy the clump.
static bool readMembers(Clump *clump, ChunkReader &chunk, const StoredClump &stored, bool hasGeometryList,
                        FrameList_ *frames) {
    Stream *stream = chunk.stream();
    GeometryList list;
    if(hasGeometryList && !list.streamRead(chunk))
        return false;
    for(int32 i = 0; i < stored.numAtomics; i++) {
        if(!chunk.open(ID_ATOMIC))
            return false;
        Atomic *atomic = Atomic::streamReadClump(stream, frames, list.geometries, list.count);
        if(!atomic)
            return false;
        clump->addAtomic(atomic);
    }
    for(int32 i = 0; i < stored.numLights; i++) {
        Frame *frame = readFrameIndex(chunk, *frames);
        Light *light = frame && chunk.open(ID_LIGHT) ? Light::streamRead(stream) : nullptr;
        if(!light)
            return false;
        light->setFrame(frame);
        clump->addLight(light);
    }
    for(int32 i = 0; i < stored.numCameras; i++) {
        Frame *frame = readFrameIndex(chunk, *frames);
        Camera *camera = frame && chunk.open(ID_CAMERA) ? Camera::streamRead(stream) : nullptr;
        if(!camera)
            return false;
        // The camera comes out of the stream without a frame, so it is attached here.
        camera->setFrame(frame);
        clump->addCamera(camera);
    }
    return true;
}

// Ownership of the frames changes on the way: until setFrame they must be destroyed by hand,
// afterwards clump->destroy does it. The array that lists them serves only to look up indices and
// is freed in either case.
Clump *Clump::streamRead(Stream *stream) {
    ChunkReader chunk(stream, MODULE_CLUMP);
    ChunkReader data = chunk.open(ID_STRUCT);
    StoredClump stored = {};
    // A short struct holds just the number of atomics; the numbers of lights and cameras then stay
    // 0.
    if(!data || !data.read(&stored, data.length() < sizeof(stored) ? sizeof(stored.numAtomics) : sizeof(stored)))
        return nullptr;

    FrameList_ frames;
    if(!chunk.open(ID_FRAMELIST) || !frames.streamRead(stream))
        return nullptr;
    Clump *clump = create();
    if(!clump) {
        frames.frames[0]->destroyHierarchy();
        RW_FREE(frames.frames);
        return nullptr;
    }
    // The first frame of the list is taken as the root of the hierarchy.
    clump->setFrame(frames.frames[0]);
    const bool ok = readMembers(clump, chunk, stored, data.version() >= GEOMETRYLIST_VERSION, &frames);
    RW_FREE(frames.frames);
    if(!ok || !s_plglist.streamRead(chunk, clump))
        return clump->destroy(), nullptr;
    return clump;
}

// One geometry for each atomic: a shared one stands there as often as it is used.
static uint32 geometryListSize(Clump *clump) {
    uint32 size = CHUNK_HEADER_SIZE + 4;
    for(Atomic *atomic : each(clump->atomics, &Atomic::inClump))
        size += CHUNK_HEADER_SIZE + atomic->geometry->streamGetSize();
    return size;
}

// Atomics without geometry are refused before the first byte is written. A frame outside the
// hierarchy is noticed only later, so a false result can leave an incomplete chunk in the stream.
bool Clump::streamWrite(Stream *stream) {
    for(Atomic *atomic : each(atomics, &Atomic::inClump))
        if(!atomic->geometry)
            return RW_ERROR(MODULE_CLUMP, ERR_GENERAL, "an atomic without geometry cannot be written"), false;

    const StoredClump stored = { atomics.count(), lights.count(), cameras.count() };
    // The two version limits differ: a version from 0x30400 to 0x33000 writes a geometry list but
    // neither lights nor cameras.
    const uint32 structSize = version > ATOMICS_ONLY_VERSION ? 12 : 4;
    writeChunkHeader(stream, ID_CLUMP, streamGetSize());
    writeChunkHeader(stream, ID_STRUCT, structSize);
    stream->write32(&stored, structSize);

    FrameList_::streamWrite(stream, getFrame());
    if(version >= GEOMETRYLIST_VERSION) {
        writeChunkHeader(stream, ID_GEOMETRYLIST, geometryListSize(this));
        writeChunkHeader(stream, ID_STRUCT, 4);
        stream->writeI32(stored.numAtomics);
        for(Atomic *atomic : each(atomics, &Atomic::inClump))
            atomic->geometry->streamWrite(stream);
    }

    const int32 numFrames = getFrame()->count();
    const Scratch<Frame *> frames(numFrames, ID_CLUMP);
    // The order here must be the one in which FrameList_::streamWrite put the frames into the
    // file, since members are written with indices into this array.
    makeFrameList(getFrame(), frames);
    bool ok = true;
    // After the first failure ok skips the remaining writes, though the loop runs on.
    for(Atomic *atomic : each(atomics, &Atomic::inClump))
        ok = ok && atomic->streamWriteClump(stream, frames, numFrames);
    if(version > ATOMICS_ONLY_VERSION) {
        // Writes the small chunk that readFrameIndex expects in front of each light and camera.
        const auto writeIndex = [&](ObjectWithFrame *object) {
            const int32 index = findPointer(object->getFrame(), reinterpret_cast<void **>(frames.data()), numFrames);
            writeChunkHeader(stream, ID_STRUCT, 4);
            stream->writeI32(index);
            return index >= 0;
        };
        for(Light *light : each(lights, &Light::inClump))
            ok = ok && writeIndex(light) && light->streamWrite(stream);
        for(Camera *camera : each(cameras, &Camera::inClump))
            ok = ok && writeIndex(camera) && camera->streamWrite(stream);
    }
    if(ok)
        s_plglist.streamWrite(stream, this);
    return ok;
}

// Counts everything after the clump's own header, under the same version conditions as
// streamWrite.
uint32 Clump::streamGetSize() {
    uint32 size = CHUNK_HEADER_SIZE + (version > ATOMICS_ONLY_VERSION ? 12 : 4) + FrameList_::streamGetSize(getFrame());
    if(version >= GEOMETRYLIST_VERSION)
        size += CHUNK_HEADER_SIZE + geometryListSize(this);
    for(Atomic *atomic : each(atomics, &Atomic::inClump))
        size += CHUNK_HEADER_SIZE + atomic->streamGetSize();
    if(version > ATOMICS_ONLY_VERSION) {
        for(Light *light : each(lights, &Light::inClump))
            size += 16 + CHUNK_HEADER_SIZE + light->streamGetSize();
        for(Camera *camera : each(cameras, &Camera::inClump))
            size += 16 + CHUNK_HEADER_SIZE + camera->streamGetSize();
    }
    return size + CHUNK_HEADER_SIZE + s_plglist.streamGetSize(this);
}

} // namespace rw
