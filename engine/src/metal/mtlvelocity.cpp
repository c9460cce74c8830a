#include "metal/mtlglobals.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

// Things that move by themselves: drawn once more, each pixel with the way that it came.

namespace rw {
namespace mtl {

static MtlGlobals &g = mtlGlobals;

bool velocityCapturing;

namespace {

const int32 MAX_RECORDS = 16384;
const uint32 ID_FRAME_MOTION = 0xBEEF01, ID_ATOMIC_MOTION = 0xBEEF02, ID_GEOMETRY_MOTION = 0xBEEF03;

struct FrameMotion {
    RawMatrix before; // its place in the world at the end of a capture
    uint32 stamp;     // of that capture
};
struct AtomicMotion {
    uint32 stamp;
    RawMatrix *bones; // as they were then; null until needed
};
static_assert(sizeof(FrameMotion) == 68 && sizeof(AtomicMotion) == 16);

struct Record {
    Atomic *atomic;
    Geometry *geometry; // that was drawn: the atomic may have another one by the end of the scene
    RawMatrix world;
    Frame *key; // whose motion it shares
};

struct Block {
    RawMatrix worldBefore;
    float32 viewProj[16], viewProjBefore[16];
    uint32 width, height, pad;
    float32 tolerance;
    RawMatrix bonesBefore[MAX_BONES];
};
static_assert(offsetof(Block, bonesBefore) == 208);

Record velRecorded[MAX_RECORDS];
int32 numRecords;
uint32 serial; // of the capture
bool isPaused, isDisabled, hasFailed;
int32 frameOffset = -1, atomicOffset = -1;
float32 bias;
Shader *rigidShader, *skinShader;
gpu::Ref<gpu::Texture> velocity, velocityDepth;

FrameMotion &motionOf(Frame *frame) { return *pluginData<FrameMotion>(frame, frameOffset); }
AtomicMotion &motionOf(Atomic *atomic) { return *pluginData<AtomicMotion>(atomic, atomicOffset); }

// Whoever goes in the middle of a frame takes his records with him.
template <class IsGone>
void dropRecords(const char *what, IsGone isGone) {
    Record *end = std::remove_if(velRecorded, velRecorded + numRecords, isGone);
    static bool wasSaid;
    if(end != velRecorded + numRecords && !wasSaid) {
        fprintf(stderr, "velocity: %s destroyed mid-capture, record dropped\n", what);
        wasSaid = true;
    }
    numRecords = int32(end - velRecorded);
}

} // namespace

void registerVelocityPlugins() {
    const auto clearFrame = [](void *object, int32 offset, int32) -> void * {
        *pluginData<FrameMotion>(object, offset) = {};
        return object;
    };
    const auto clearAtomic = [](void *object, int32 offset, int32) -> void * {
        *pluginData<AtomicMotion>(object, offset) = {};
        return object;
    };
    frameOffset = Frame::s_plglist.registerPlugin(
        sizeof(FrameMotion), ID_FRAME_MOTION, clearFrame,
        [](void *object, int32, int32) -> void * {
            if(numRecords > 0)
                dropRecords("frame", [object](const Record &record) { return record.key == object; });
            return object;
        },
        [](void *dst, void *, int32 offset, int32) -> void * {
            *pluginData<FrameMotion>(dst, offset) = {};
            return dst;
        });
    atomicOffset = Atomic::s_plglist.registerPlugin(
        sizeof(AtomicMotion), ID_ATOMIC_MOTION, clearAtomic,
        [](void *object, int32 offset, int32) -> void * {
            if(numRecords > 0)
                dropRecords("atomic", [object](const Record &record) { return record.atomic == object; });
            AtomicMotion &motion = *pluginData<AtomicMotion>(object, offset);
            if(motion.bones)
                RW_FREE(motion.bones);
            motion = {};
            return object;
        },
        [](void *dst, void *, int32 offset, int32) -> void * {
            *pluginData<AtomicMotion>(dst, offset) = {};
            return dst;
        });
    Geometry::s_plglist.registerPlugin(
        0, ID_GEOMETRY_MOTION, nullptr,
        [](void *object, int32, int32) -> void * {
            if(numRecords > 0)
                dropRecords("geometry", [object](const Record &record) { return record.geometry == object; });
            return object;
        },
        nullptr);
}

// ---------------------------------------------------------------- capture

void velocitySetEnabled(int32 on) { isDisabled = !on; }
void velocityCapturePause(int32 paused) { isPaused = paused; }
void velocityCaptureEnd() { velocityCapturing = false; }

static bool open() {
    if(rigidShader)
        return true;
    const char *wanted = getenv("RW_MFX_OBJMOTION_BIAS");
    bias = wanted ? float32(atof(wanted)) : 0.0005f;
    rigidShader = Shader::create("velocity_vs", "velocity_fs", 0);
    skinShader = Shader::create("velocity_skin_vs", "velocity_fs", 0);
    hasFailed = !rigidShader || !skinShader;
    fprintf(stderr, hasFailed ? "velocity: shader creation failed\n" : "velocity: per-object motion vectors active\n");
    return !hasFailed;
}

void velocityCaptureBegin() {
    velocityCapturing = false;
    if(hasFailed || isDisabled || frameOffset < 0 || atomicOffset < 0 || !mfxFrameTracking())
        return;
    const char *wanted = getenv("RW_MFX_OBJMOTION");
    if((wanted && *wanted == '0') || !open())
        return;
    serial++;
    numRecords = 0;
    isPaused = false;
    velocityCapturing = true;
}

static bool isSkinned(const Geometry *geometry) { return skinGlobals.geometryOffset && Skin::get(geometry); }

void velocityRecordAtomic(Atomic *atomic) {
    if(isPaused)
        return;
    if(numRecords == MAX_RECORDS) {
        static bool wasSaid;
        if(!wasSaid)
            fprintf(stderr, "velocity: more than %d draws in one frame, some dropped\n", MAX_RECORDS);
        wasSaid = true;
        return;
    }
    Frame *key = isSkinned(atomic->geometry) || !atomic->clump ? atomic->getFrame() : atomic->clump->getFrame();
    velRecorded[numRecords++] = { atomic, atomic->geometry, toRaw(*atomic->getFrame()->getLTM()), key };
}

// ---------------------------------------------------------------- drawing what moved

static bool ensureTextures() {
    const gpu::Texture &colour = *g.sceneColor, &depth = *g.sceneDepth;
    if(velocity && velocity->width() == colour.width() && velocity->height() == colour.height() &&
       velocityDepth->format() == depth.format())
        return true;
    velocity = newPrivateTexture(gpu::PixelFormat::RGBA16_FLOAT, colour.width(), colour.height(),
                                 gpu::USAGE_READ | gpu::USAGE_TARGET, "velocity");
    velocityDepth =
        newPrivateTexture(depth.format(), depth.width(), depth.height(), gpu::USAGE_TARGET, "velocity depth");
    if(velocity && velocityDepth)
        return true;
    velocity = velocityDepth = nullptr;
    return false;
}

static const int32 changedStates[] = { ZTESTENABLE, ZWRITEENABLE, VERTEXALPHA, CULLMODE, FOGENABLE };

struct StatesBefore {
    PassState pass;
    uint32 states[std::size(changedStates)];
};

// The depth of the scene hides what stood behind something.
static void beginPass(StatesBefore &before) {
    before.pass = savePass();
    std::transform(std::begin(changedStates), std::end(changedStates), before.states,
                   [](int32 state) { return GetRenderState(state); });
    performPendingClear();
    const uint32 width = g.sceneDepth->width(), height = g.sceneDepth->height();
    endEncoder();
    endBlitEncoder();
    const gpu::Ref<gpu::BlitEncoder> blit = getCommandBuffer()->blitEncoder("velocity depth seed");
    blit->copy(g.sceneDepth.get(), 0, { 0, 0, width, height }, velocityDepth.get(), 0, 0, 0);
    blit->end();
    setPass(
        { velocity, velocityDepth, { 0.0, 0.0, double(width), double(height), 0.0, 1.0 }, { 0, 0, width, height } });
    g.clearColorFlag = true;
    std::fill(std::begin(g.clearColor), std::end(g.clearColor), 0.0);
    getEncoder();
    pushDebugGroup("velocity pass");
    SetRenderState(ZTESTENABLE, 1);
    SetRenderState(ZWRITEENABLE, 1);
    SetRenderState(VERTEXALPHA, 0);
    SetRenderState(CULLMODE, CULL_NONE);
    SetRenderState(FOGENABLE, 0);
}

static void endPass(const StatesBefore &before) {
    for(size_t i = 0; i < std::size(changedStates); i++)
        SetRenderState(changedStates[i], before.states[i]);
    endEncoder();
    setPass(before.pass);
    mtlMfx.objMotion = velocity;
    mtlMfx.objMotionValid = 1;
}

// Panes too: only their depth is known, and what is seen behind them mostly moves along, like a driver.
static bool isDrawn(const InstanceData &mesh) {
    return mesh.numIndices > 0 && (!mesh.material || mesh.material->color.alpha > 0);
}

// As the skin is now.
struct Pose {
    RawMatrix bones[MAX_BONES];
    int32 numBones; // 0: not skinned
    bool isInWorld;
};

// False when it did not move, or nothing is known of it.
static bool fillBlock(const Record &record, Block &block, Pose &pose) {
    const FrameMotion &key = motionOf(record.key);
    if(key.stamp != serial - 1)
        return false;
    const RawMatrix keyNow = toRaw(*record.key->getLTM());
    pose.numBones = 0;
    pose.isInWorld = false;
    const bool skinned = isSkinned(record.geometry);
    if(!skinned && memcmp(&keyNow, &key.before, sizeof(keyNow)) == 0)
        return false;
    Matrix inverse, now = *record.key->getLTM();
    Matrix::invert(&inverse, &now);
    RawMatrix rawInverse = toRaw(inverse), relative;
    RawMatrix::mult(&relative, &record.world, &rawInverse);
    RawMatrix::mult(&block.worldBefore, &relative, &key.before);
    if(!skinned)
        return true;

    pose.numBones = computeSkinMatrices(record.atomic, record.geometry, pose.bones, &pose.isInWorld);
    AtomicMotion &motion = motionOf(record.atomic);
    if(!motion.bones)
        motion.bones = static_cast<RawMatrix *>(RW_MUST_ALLOC(MAX_BONES * sizeof(RawMatrix), LIFE_OBJECT));
    const size_t size = pose.numBones * sizeof(RawMatrix);
    memcpy(block.bonesBefore, motion.stamp == serial - 1 ? motion.bones : pose.bones, size);
    memcpy(motion.bones, pose.bones, size);
    motion.stamp = serial;
    if(pose.isInWorld)
        RawMatrix::setIdentity(&block.worldBefore);
    return true;
}

static void drawRecord(const Record &record, const InstanceDataHeader *header, const Block &block, const Pose &pose) {
    setAuxData(7, &block, uint32(offsetof(Block, bonesBefore) + pose.numBones * sizeof(RawMatrix)));
    if(pose.numBones > 0)
        setAuxData(6, pose.bones, pose.numBones * sizeof(RawMatrix));
    Matrix world = identMat;
    if(!pose.isInWorld) {
        world.right = record.world.right;
        world.up = record.world.up;
        world.at = record.world.at;
        world.pos = record.world.pos;
    }
    setWorldMatrix(&world);
    (pose.numBones > 0 ? skinShader : rigidShader)->use();
    if(!setupVertexInput(header))
        return;
    for(int32 i = 0; i < header->numMeshes; i++)
        if(isDrawn(header->meshes[i])) {
            const Material *material = header->meshes[i].material;
            setTexture(0, material ? material->texture : nullptr);
            drawInst_simple(header, header->meshes[i]);
        }
}

static void drawMoved() {
    static Block block;
    static Pose pose;
    std::copy(std::begin(mtlMfx.frame.curViewProjF), std::end(mtlMfx.frame.curViewProjF), block.viewProj);
    std::copy(std::begin(mtlMfx.frame.prevViewProjF), std::end(mtlMfx.frame.prevViewProjF), block.viewProjBefore);
    block.width = g.sceneColor->width();
    block.height = g.sceneColor->height();
    // The same distance in metres for every near plane.
    const float32 USUAL_NEAR_PLANE = 0.9f;
    block.tolerance = bias * 0.5f * mtlMfx.frame.nearPlane / USUAL_NEAR_PLANE;
    StatesBefore before;
    bool hasBegun = false;
    for(int32 i = 0; i < numRecords; i++) {
        const Record &record = velRecorded[i];
        const rw::InstanceDataHeader *data = record.geometry->instanceData;
        if(!data || data->platform != PLATFORM_MTL || !fillBlock(record, block, pose))
            continue;
        const InstanceDataHeader *header = static_cast<const InstanceDataHeader *>(data);
        if(std::none_of(header->meshes, header->meshes + header->numMeshes, isDrawn))
            continue;
        if(!hasBegun)
            beginPass(before);
        hasBegun = true;
        drawRecord(record, header, block, pose);
    }
    if(hasBegun)
        endPass(before);
}

void velocityFlush() {
    velocityCapturing = false;
    mtlMfx.objMotionValid = 0;
    if(!rigidShader || hasFailed || numRecords == 0)
        return;
    const bool isKnown = mtlMfx.frame.captured && mtlMfx.frame.hasHistory;
    if(isKnown && g.sceneColor && g.sceneDepth && g.sceneDepth->samples() == 1 && ensureTextures())
        drawMoved();
    for(int32 i = 0; i < numRecords; i++) {
        FrameMotion &motion = motionOf(velRecorded[i].key);
        if(motion.stamp != serial)
            motion = { toRaw(*velRecorded[i].key->getLTM()), serial };
    }
    numRecords = 0;
}

void velocityTerm() {
    velocity = velocityDepth = mtlMfx.objMotion = nullptr;
    mtlMfx.objMotionValid = 0;
    for(Shader **shader : { &rigidShader, &skinShader }) {
        if(*shader)
            (*shader)->destroy();
        *shader = nullptr;
    }
    numRecords = 0;
    velocityCapturing = false;
}

} // namespace mtl
} // namespace rw
