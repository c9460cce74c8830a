/*
 * Creates, streams and destroys lights, creates and destroys worlds, links objects into a world
 * and picks the lights for a draw. A world keeps local lights, global lights and clumps in three
 * lists, while atomics and cameras just point back to it. Adding a clump also adds its atomics,
 * lights and cameras. enumerateLights() later fills a WorldLights from the two light lists, within
 * limits that the caller has put there.
 */
#include "rwgeometry.h"
#include "rwscene.h"
#include "rwstream.h"

namespace rw {

PluginList Light::s_plglist(sizeof(Light));
int32 Light::numAllocated;
PluginList World::s_plglist(sizeof(World));
int32 World::numAllocated;

static void markDirty(ObjectWithFrame *object) {
    if(object->getFrame())
        object->getFrame()->updateObjects();
}

// ---------------------------------------------------------------- lights

void lightSync(ObjectWithFrame *) {}
// savedSync starts as lightSync(), which does nothing; a function put in its place is called
// through here.
void worldLightSync(ObjectWithFrame *light) { static_cast<Light *>(light)->savedSync(light); }

Light *Light::create(int32 type) {
    Light *light = static_cast<Light *>(RW_ALLOC(s_plglist.size, LIFE_OBJECT | ID_LIGHT));
    if(!light)
        return RW_ERROR(MODULE_LIGHT, ERR_ALLOC, s_plglist.size), nullptr;
    numAllocated++;
    *light = {};
    light->init(OBJECT_LIGHT, type);
    light->flags = LIGHTATOMICS | LIGHTWORLD;
    light->privateFlags = 1; // grey
    light->syncCB = worldLightSync;
    light->savedSync = lightSync;
    light->color = { 1.0f, 1.0f, 1.0f, 1.0f };
    light->minusCosAngle = 1.0f;
    // The assignment above clears the light itself; plugin data lies behind it and is set up here,
    // after the light's own fields.
    s_plglist.construct(light);
    return light;
}

void Light::destroy() {
    s_plglist.destruct(this);
    setFrame(nullptr);
    RW_FREE(this);
    numAllocated--;
}

// Minus the cosine grows with the angle: 0 gives -1, 60 degrees -0.5 and 180 degrees 1. getAngle()
// returns 0 to pi, so a negative angle comes back positive.
void Light::setAngle(float32 radians) { minusCosAngle = -std::cos(radians); }
float32 Light::getAngle() const { return std::acos(-minusCosAngle); }

void Light::setColor(float32 red, float32 green, float32 blue) {
    color = { red, green, blue, color.alpha };
    privateFlags = red == green && green == blue;
}

struct StoredLight {
    float32 radius;
    float32 red, green, blue;
    float32 cone; // minus cosine of the angle; its tangent up to TANGENT_VERSION
    uint16 flags;
    uint16 type;
};
// The struct is read and written as it lies in memory, so the size and order of its fields are the
// stored format.
static_assert(sizeof(StoredLight) == 24);
static const uint32 TANGENT_VERSION = 0x302FF;

Light *Light::streamRead(Stream *stream) {
    ChunkReader chunk(stream, MODULE_LIGHT);
    ChunkReader data = chunk.open(ID_STRUCT);
    StoredLight stored;
    if(!data || !data.read(&stored, sizeof(stored)))
        return nullptr;
    Light *light = create(stored.type);
    if(!light)
        return nullptr;
    light->radius = stored.radius;
    light->setColor(stored.red, stored.green, stored.blue);
    // A tangent t becomes a cosine by 1 / sqrt(t * t + 1): t = 1, or 45 degrees, gives about
    // -0.707 here.
    light->minusCosAngle =
        data.version() > TANGENT_VERSION ? stored.cone : -1.0f / std::sqrt(stored.cone * stored.cone + 1.0f);
    light->flags = uint8(stored.flags);
    // If the plugin data fails, the light is destroyed, so the caller gets a complete one or null.
    if(!s_plglist.streamRead(chunk, light))
        return light->destroy(), nullptr;
    return light;
}

bool Light::streamWrite(Stream *stream) {
    const float32 cone = version > TANGENT_VERSION ? minusCosAngle : std::tan(std::acos(-minusCosAngle));
    const StoredLight stored = { radius, color.red, color.green, color.blue, cone, flags, subType };
    writeChunkHeader(stream, ID_LIGHT, streamGetSize());
    writeChunkHeader(stream, ID_STRUCT, sizeof(stored));
    stream->write32(&stored, sizeof(stored));
    s_plglist.streamWrite(stream, this);
    return true;
}

uint32 Light::streamGetSize() { return 2 * CHUNK_HEADER_SIZE + sizeof(StoredLight) + s_plglist.streamGetSize(this); }

// ---------------------------------------------------------------- the world

World *World::create(const BBox *) {
    // Unlike Light::create(), nothing here clears the memory, so a new field needs a start value
    // of its own.
    World *world = static_cast<World *>(RW_ALLOC(s_plglist.size, LIFE_OBJECT | ID_WORLD));
    if(!world)
        return RW_ERROR(MODULE_WORLD, ERR_ALLOC, s_plglist.size), nullptr;
    numAllocated++;
    world->init(OBJECT_WORLD);
    world->localLights.init();
    world->globalLights.init();
    world->clumps.init();
    s_plglist.construct(world);
    return world;
}

void World::destroy() {
    s_plglist.destruct(this);
    if(engine->currentWorld == this)
        engine->currentWorld = nullptr;
    RW_FREE(this);
    numAllocated--;
}

void World::addLight(Light *light) {
    // Unlinking first means that a light added twice, or moved from another world, is in one list
    // once.
    light->inWorld.remove();
    light->world = this;
    if(light->isLocal()) {
        localLights.append(&light->inWorld);
        // The place of a local light decides what it reaches, so its frame has to be brought up to
        // date.
        markDirty(light);
    } else {
        globalLights.append(&light->inWorld);
    }
}

void World::removeLight(Light *light) {
    light->inWorld.remove();
    light->world = nullptr;
}

void World::addCamera(Camera *camera) {
    camera->world = this;
    markDirty(camera);
}

void World::removeCamera(Camera *camera) { camera->world = nullptr; }

void World::addAtomic(Atomic *atomic) {
    atomic->world = this;
    markDirty(atomic);
}

void World::removeAtomic(Atomic *atomic) { atomic->world = nullptr; }

void World::addClump(Clump *clump) {
    // New clumps go to the front, so render() draws the latest one first.
    clumps.addFront(&clump->inWorld);
    clump->world = this;
    for(Atomic *atomic : each(clump->atomics, &Atomic::inClump))
        addAtomic(atomic);
    for(Light *light : each(clump->lights, &Light::inClump))
        addLight(light);
    for(Camera *camera : each(clump->cameras, &Camera::inClump))
        addCamera(camera);
    if(Frame *root = clump->getFrame()) {
        root->matrix.optimize();
        root->updateObjects();
    }
}

void World::removeClump(Clump *clump) {
    clump->inWorld.remove();
    for(Atomic *atomic : each(clump->atomics, &Atomic::inClump))
        removeAtomic(atomic);
    // The loop follows inClump while removeLight() unlinks inWorld, so the walk is not disturbed.
    for(Light *light : each(clump->lights, &Light::inClump))
        removeLight(light);
    for(Camera *camera : each(clump->cameras, &Camera::inClump))
        removeCamera(camera);
    clump->world = nullptr;
}

void World::render() {
    for(Clump *clump : each(clumps, &Clump::inWorld))
        clump->render();
}

// ---------------------------------------------------------------- which lights a draw gets

static void addAmbient(WorldLights *lights, const Light *light) {
    lights->ambient.red += light->color.red;
    lights->ambient.green += light->color.green;
    lights->ambient.blue += light->color.blue;
    lights->numAmbients++;
}

// On entry numDirectionals and numLocals are the room in the arrays, on return the lights found.
// Set them again before each call: enter with room for 4 locals, find 1, and the next call would
// take at most 1. Lights that don't fit are dropped by list order, not by distance.
void World::enumerateLights(Atomic *atomic, WorldLights *lights) {
    const int32 maxDirectionals = lights->numDirectionals, maxLocals = lights->numLocals;
    const bool hasNormals = atomic->geometry->flags & Geometry::NORMALS;
    lights->numAmbients = lights->numDirectionals = lights->numLocals = 0;
    lights->ambient = { 0, 0, 0, 1 };

    // Full directionals don't end the loop, because ambient lights may still follow. Those are
    // summed without a limit: two of 0.6 give 1.2.
    for(Light *light : each(globalLights, &Light::inWorld)) {
        if(!(light->flags & Light::LIGHTATOMICS))
            continue;
        if(light->getType() == Light::AMBIENT)
            addAmbient(lights, light);
        else if(hasNormals && light->getType() == Light::DIRECTIONAL && lights->numDirectionals < maxDirectionals)
            lights->directionals[lights->numDirectionals++] = light;
    }
    // Ambient light needs no normals, the rest does. An atomic that is not in this world keeps the
    // directional lights but gets no local ones.
    if(!hasNormals || atomic->world != this)
        return;

    const Sphere *bounds = atomic->getWorldBoundingSphere();
    for(Light *light : each(localLights, &Light::inWorld)) {
        if(lights->numLocals >= maxLocals)
            break;
        if(!(light->flags & Light::LIGHTATOMICS) || !light->getFrame())
            continue;
        const float32 distance = length(sub(light->getFrame()->getLTM()->pos, bounds->center));
        // The two spheres must overlap: with radii 2 and 10, a light 11.9 away counts and one 12
        // away doesn't.
        if(distance < bounds->radius + light->radius)
            lights->locals[lights->numLocals++] = light;
    }
}

// With no atomic there is nothing to measure against: lights are taken without a look at
// LIGHTATOMICS, reach or frame, so a local one may have no frame. The counts are limits on entry
// here, too.
void World::enumerateLights(WorldLights *lights) {
    const int32 maxDirectionals = lights->numDirectionals, maxLocals = lights->numLocals;
    lights->numAmbients = lights->numDirectionals = lights->numLocals = 0;
    lights->ambient = { 0, 0, 0, 1 };

    for(Light *light : each(globalLights, &Light::inWorld)) {
        if(light->getType() == Light::AMBIENT)
            addAmbient(lights, light);
        else if(light->getType() == Light::DIRECTIONAL && lights->numDirectionals < maxDirectionals)
            lights->directionals[lights->numDirectionals++] = light;
    }
    for(Light *light : each(localLights, &Light::inWorld)) {
        if(lights->numLocals >= maxLocals)
            break;
        lights->locals[lights->numLocals++] = light;
    }
}

} // namespace rw
