/*
 * Turns the game's plain function calls into operations of the classes in namespace rw. Many are
 * single forwards that use the comma operator to run an engine method and then answer the object
 * or true. More happens in memory, streams, render states and start-up. RwEngineInit puts the
 * game's allocator into the engine's function table, from which RwMalloc, RwCalloc, RwFree and the
 * stream objects then take and return memory, so it has to run before any of them. Setting and
 * reading a render state share one table, indexed by the game's state number.
 */
#include "fakerw/Rw.h"

#include "rwplatforms.h"
#include "skel/CrossPlatform.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <new>

using namespace rw;

// ---------------------------------------------------------------- memory

void *RwMalloc(size_t size) { return Engine::memfuncs.allocate(size, 0); }
// A block goes back through the same table it came from. Do not mix it with plain malloc and free,
// because the game may have installed an allocator of its own.
void RwFree(void *block) { Engine::memfuncs.release(block); }

// Null when the product overflows or the allocation fails. With the game's allocator installed, a
// total of 0 also gives null.
void *RwCalloc(size_t count, size_t size) {
    size_t total;
    // With a 32-bit size_t, 65536 times 65536 wraps to 0. Unchecked, the caller would get a far
    // smaller block than it asked for and write past its end.
    if(__builtin_mul_overflow(count, size, &total))
        return nullptr;
    void *block = RwMalloc(total);
    // memset answers its first argument, so the cleared block is the result. The test keeps it
    // from writing to null.
    return block ? memset(block, 0, total) : nullptr;
}

// ---------------------------------------------------------------- vectors and matrices

float RwV3dLength(const RwV3d *v) { return length(*v); }
// The sum is finished before it is stored, so out may be the same vector as a or b. The same holds
// for the subtraction, scaling and negation below.
RwV3d *RwV3dAdd(RwV3d *out, const RwV3d *a, const RwV3d *b) { return *out = add(*a, *b), out; }
RwV3d *RwV3dSub(RwV3d *out, const RwV3d *a, const RwV3d *b) { return *out = sub(*a, *b), out; }
RwV3d *RwV3dScale(RwV3d *out, const RwV3d *a, float factor) { return *out = scale(*a, factor), out; }
// Here out is read as well as written: it is a running sum. With out (1, 2, 3), a (1, 0, 0) and
// factor 2 it becomes (3, 2, 3), so it needs a value beforehand.
RwV3d *RwV3dIncrementScaled(RwV3d *out, const RwV3d *a, float factor) {
    return *out = add(*out, scale(*a, factor)), out;
}
RwV3d *RwV3dNegate(RwV3d *out, const RwV3d *a) { return *out = neg(*a), out; }
float RwV3dDotProduct(const RwV3d *a, const RwV3d *b) { return dot(*a, *b); }
RwV3d *RwV3dTransformPoints(RwV3d *out, const RwV3d *in, int32_t count, const RwMatrix *matrix) {
    V3d::transformPoints(out, in, count, matrix);
    return out;
}

RwMatrix *RwMatrixCreate() { return Matrix::create(); }
RwBool RwMatrixDestroy(RwMatrix *matrix) { return matrix->destroy(), true; }
// Assigns the whole structure, so the flags that describe the rows travel with them and
// RwMatrixUpdate is not needed afterwards.
RwMatrix *RwMatrixCopy(RwMatrix *dst, const RwMatrix *src) { return *dst = *src, dst; }
RwMatrix *RwMatrixSetIdentity(RwMatrix *matrix) { return matrix->setIdentity(), matrix; }
// op says whether the transform replaces the matrix or is combined before or after what it holds.
// The functions below pass it on in the same way.
RwMatrix *RwMatrixTransform(RwMatrix *matrix, const RwMatrix *transform, RwOpCombineType op) {
    return matrix->transform(transform, op);
}
RwMatrix *RwMatrixScale(RwMatrix *matrix, const RwV3d *factors, RwOpCombineType op) {
    return matrix->scale(factors, op);
}
RwMatrix *RwMatrixTranslate(RwMatrix *matrix, const RwV3d *translation, RwOpCombineType op) {
    return matrix->translate(translation, op);
}
RwMatrix *RwMatrixRotate(RwMatrix *matrix, const RwV3d *axis, float degrees, RwOpCombineType op) {
    return matrix->rotate(axis, degrees, op);
}
RwMatrix *RwMatrixInvert(RwMatrix *dst, const RwMatrix *src) { return Matrix::invert(dst, src); }
// The engine may take shortcuts for a matrix flagged as identity or orthonormal. If a position
// were written into an identity matrix and the flag stayed, the engine could still treat it as
// identity and lose the move.
RwMatrix *RwMatrixUpdate(RwMatrix *matrix) {
    matrix->flags &= ~(Matrix::IDENTITY | Matrix::ORTHONORMAL);
    return matrix;
}

// The quaternion wants radians, while matrices and frames take degrees as they are. So 90 degrees
// becomes 90 / 180 * 3.14159 = 1.570795.
RtQuat *RtQuatRotate(RtQuat *q, const RwV3d *axis, float degrees, RwOpCombineType op) {
    return q->rotate(axis, degrees / 180.0f * 3.14159f, op);
}
// COMBINE_REPLACE discards what the matrix held, so it needs no identity set first.
void RtQuatConvertToMatrix(const RtQuat *q, RwMatrix *matrix) { matrix->rotate(*q, COMBINE_REPLACE); }

// ---------------------------------------------------------------- frames

RwFrame *RwFrameCreate() { return Frame::create(); }
RwBool RwFrameDestroy(RwFrame *frame) { return frame->destroy(), true; }
RwFrame *RwFrameTranslate(RwFrame *frame, const RwV3d *translation, RwOpCombineType op) {
    return frame->translate(translation, op), frame;
}
RwFrame *RwFrameRotate(RwFrame *frame, const RwV3d *axis, float degrees, RwOpCombineType op) {
    return frame->rotate(axis, degrees, op), frame;
}
RwFrame *RwFrameScale(RwFrame *frame, const RwV3d *factors, RwOpCombineType op) {
    return frame->scale(factors, op), frame;
}
RwFrame *RwFrameTransform(RwFrame *frame, const RwMatrix *matrix, RwOpCombineType op) {
    return frame->transform(matrix, op), frame;
}
RwFrame *RwFrameOrthoNormalize(RwFrame *frame) { return frame; }
// Resetting the matrix by itself does not tell the engine that the frame moved. The update marks
// it, so that world matrices and attached objects follow.
RwFrame *RwFrameSetIdentity(RwFrame *frame) {
    frame->matrix.setIdentity();
    return RwFrameUpdateObjects(frame);
}
RwFrame *RwFrameForAllChildren(RwFrame *frame, RwFrameCallBack callback, void *data) {
    return frame->forAllChildren(callback, data);
}
RwFrame *RwFrameForAllObjects(RwFrame *frame, RwObjectCallBack callback, void *data) {
    // A null answer from the callback ends the walk early. The caller gets the frame in either
    // case and cannot tell the two apart.
    for(ObjectWithFrame *object : each(frame->objects, &ObjectWithFrame::inFrame))
        if(!callback(object, data))
            break;
    return frame;
}
RwFrame *RwFrameAddChild(RwFrame *parent, RwFrame *child) { return parent->addChild(child); }
RwFrame *RwFrameRemoveChild(RwFrame *child) { return child->removeChild(); }
RwMatrix *RwFrameGetLTM(RwFrame *frame) { return frame->getLTM(); }
// Needed after writing to the matrix that RwFrameGetMatrix hands out, since such a write goes past
// the engine.
RwFrame *RwFrameUpdateObjects(RwFrame *frame) { return frame->updateObjects(), frame; }
int32_t RwFrameRegisterPlugin(int32_t size, uint32_t id, PluginConstructor constructor, PluginDestructor destructor,
                              PluginCopy copy) {
    return Frame::s_plglist.registerPlugin(size, id, constructor, destructor, copy);
}
int32_t RwFrameRegisterPluginStream(uint32_t id, PluginStreamRead read, PluginStreamWrite write,
                                    PluginStreamGetSize getSize) {
    return Frame::s_plglist.registerStream(id, read, write, getSize);
}
rwFrameList *rwFrameListStreamRead(RwStream *stream, rwFrameList *list) { return list->streamRead(stream); }
// Frees only the array of pointers. The frames themselves live on and belong to their hierarchy.
rwFrameList *rwFrameListDeinitialize(rwFrameList *list) {
    RwFree(list->frames);
    // Clearing the list leaves no pointer to the freed array behind.
    return *list = {}, list;
}

// ---------------------------------------------------------------- cameras

RwCamera *RwCameraCreate() { return Camera::create(); }
RwBool RwCameraDestroy(RwCamera *camera) { return camera->destroy(), true; }
RwCamera *RwCameraClone(RwCamera *camera) { return camera->clone(); }
// The one camera function here that accepts null, and it answers null then, so a caller can use
// the result to decide whether to draw. RwCameraEndUpdate has no such test and is called only
// after a begin with a real camera.
RwCamera *RwCameraBeginUpdate(RwCamera *camera) {
    if(camera)
        camera->beginUpdate();
    return camera;
}
RwCamera *RwCameraEndUpdate(RwCamera *camera) { return camera->endUpdate(), camera; }
RwCamera *RwCameraClear(RwCamera *camera, RwRGBA *color, int32_t clearMode) {
    return camera->clear(color, clearMode), camera;
}
RwCamera *RwCameraShowRaster(RwCamera *camera, void *, uint32_t flags) { return camera->showRaster(flags), camera; }
RwCamera *RwCameraSetViewOffset(RwCamera *camera, const RwV2d *offset) { return camera->setViewOffset(offset), camera; }
RwCamera *RwCameraSetViewWindow(RwCamera *camera, const RwV2d *window) { return camera->setViewWindow(window), camera; }
RwCamera *RwCameraSetNearClipPlane(RwCamera *camera, float distance) { return camera->setNearPlane(distance), camera; }
RwCamera *RwCameraSetFarClipPlane(RwCamera *camera, float distance) { return camera->setFarPlane(distance), camera; }
// Only writes a field, as do the two raster setters and the fog distance below. The view window,
// the view offset and the clip planes go through the engine's own setters instead.
RwCamera *RwCameraSetProjection(RwCamera *camera, RwCameraProjection projection) {
    return camera->projection = projection, camera;
}
// The raster that was set before is neither destroyed nor answered. Whoever replaces it must still
// hold it to destroy it.
RwCamera *RwCameraSetRaster(RwCamera *camera, RwRaster *raster) { return camera->frameBuffer = raster, camera; }
RwCamera *RwCameraSetZRaster(RwCamera *camera, RwRaster *raster) { return camera->zBuffer = raster, camera; }
RwCamera *RwCameraSetFogDistance(RwCamera *camera, float distance) { return camera->fogPlane = distance, camera; }
int32_t RwCameraFrustumTestSphere(const RwCamera *camera, const RwSphere *sphere) {
    return camera->frustumTestSphere(sphere);
}
RwCamera *RwCameraGetCurrentCamera() { return engine->currentCamera; }
RwCamera *RwCameraSetFrame(RwCamera *camera, RwFrame *frame) { return camera->setFrame(frame), camera; }

// ---------------------------------------------------------------- streams

// The stream takes its memory from the engine, so it has a constructor but no `delete`.
template <class T>
static T *allocateStream() {
    return new(RW_MUST_ALLOC(sizeof(T), 0)) T;
}
// The counterpart of allocateStream. The destructor has to run before the memory goes back, and
// both steps are needed because placement new has no matching delete.
static void freeStream(RwStream *stream) {
    stream->~RwStream();
    RwFree(stream);
}

// Looks the path up without regard to letter case. Where no match is found, as with a file about
// to be created, the path is used as it was given.
static RwStream *openFile(const char *path, const char *mode) {
    StreamFile *stream = allocateStream<StreamFile>();
    char *found = casepath(path, true);
    RwStream *opened = stream->open(found ? found : path, mode);
    // Only now, since the open above still reads this string. It did not come from the engine's
    // memory, hence free and not RwFree; for null this does nothing.
    free(found);
    if(!opened)
        freeStream(stream);
    return opened;
}

// modes is indexed by the access type. Entry 0 only fills the place before the first valid one,
// and the range check keeps the index away from it.
RwStream *RwStreamOpen(RwStreamType type, RwStreamAccessType access, const void *data) {
    static const char *const modes[] = { nullptr, "rb", "wb", "ab" };
    if(access < rwSTREAMREAD || access > rwSTREAMAPPEND)
        return nullptr;
    if(type == rwSTREAMFILENAME)
        return openFile(static_cast<const char *>(data), modes[access]);
    // The access type plays no further part for memory. The RwMemoryBlock itself is read only
    // during this call, so it can be a temporary, unlike the bytes it points to.
    if(type == rwSTREAMMEMORY) {
        const RwMemoryBlock *memory = static_cast<const RwMemoryBlock *>(data);
        return allocateStream<StreamMemory>()->open(memory->start, memory->length);
    }
    return nullptr;
}

// Closes first, as the stream object must still exist for that. The pointer is dead afterwards.
// The second argument is ignored.
RwBool RwStreamClose(RwStream *stream, void *) {
    stream->close();
    freeStream(stream);
    return true;
}

uint32_t RwStreamRead(RwStream *stream, void *buffer, uint32_t length) { return stream->read8(buffer, length); }
RwStream *RwStreamWrite(RwStream *stream, const void *buffer, uint32_t length) {
    return stream->write8(buffer, length), stream;
}
// With 100 bytes left, a length of 0xFFFFFFF0 moves 100 bytes, to the end. Cast without the limit
// it would be -16.
RwStream *RwStreamSkip(RwStream *stream, uint32_t length) {
    // Seeks take a signed distance: a damaged length may not turn into a step back.
    stream->seek(int32_t(std::min(length, stream->bytesLeft())));
    return stream;
}
RwBool RwStreamFindChunk(RwStream *stream, uint32_t type, uint32_t *length, uint32_t *chunkVersion) {
    return findChunk(stream, type, length, chunkVersion);
}

// ---------------------------------------------------------------- immediate mode

float RwIm2DGetNearScreenZ() { return im2d::GetNearZ(); }
float RwIm2DGetFarScreenZ() { return im2d::GetFarZ(); }
RwBool RwIm2DRenderLine(RwIm2DVertex *vertices, int32_t numVertices, int32_t i0, int32_t i1) {
    return im2d::RenderLine(vertices, numVertices, i0, i1), true;
}
RwBool RwIm2DRenderTriangle(RwIm2DVertex *vertices, int32_t numVertices, int32_t i0, int32_t i1, int32_t i2) {
    return im2d::RenderTriangle(vertices, numVertices, i0, i1, i2), true;
}
RwBool RwIm2DRenderPrimitive(RwPrimitiveType type, RwIm2DVertex *vertices, int32_t numVertices) {
    return im2d::RenderPrimitive(type, vertices, numVertices), true;
}
RwBool RwIm2DRenderIndexedPrimitive(RwPrimitiveType type, RwIm2DVertex *vertices, int32_t numVertices,
                                    uint16_t *indices, int32_t numIndices) {
    return im2d::RenderIndexedPrimitive(type, vertices, numVertices, indices, numIndices), true;
}

// The engine's transform yields no result to pass on, so the vertices serve as the answer that is
// not null.
void *RwIm3DTransform(RwIm3DVertex *vertices, uint32_t numVertices, RwMatrix *world, uint32_t flags) {
    return im3d::Transform(vertices, numVertices, world, flags), vertices;
}
RwBool RwIm3DRenderIndexedPrimitive(RwPrimitiveType type, uint16_t *indices, int32_t numIndices) {
    return im3d::RenderIndexedPrimitive(type, indices, numIndices), true;
}
RwBool RwIm3DRenderLine(int32_t i0, int32_t i1) { return im3d::RenderLine(i0, i1), true; }
RwBool RwIm3DEnd() { return im3d::End(), true; }

// ---------------------------------------------------------------- render states

enum : int32_t { NO_STATE = -1, NOT_READABLE = -2 };

// The engine's number of each of the game's states; for those without one, what a question is answered.
static const struct {
    // Zero or more is an engine state. The two negative marks are both ignored when set, and
    // differ only when read. A row's position is the game's number, so rows may not be moved or
    // left out.
    int32_t engineState;
    // Read only in NO_STATE rows; the 0 in the others is filler.
    uint32_t answer;
} renderStates[] = {
    { NOT_READABLE, 0 },      // 0 is no state
    { TEXTURERASTER, 0 },     // 1
    { TEXTUREADDRESS, 0 },    // 2
    { TEXTUREADDRESSU, 0 },   // 3
    { TEXTUREADDRESSV, 0 },   // 4
    { NO_STATE, 1 },          // 5: textures are always in perspective
    { ZTESTENABLE, 0 },       // 6
    { NO_STATE, 2 },          // 7: colours are always blended between vertices
    { ZWRITEENABLE, 0 },      // 8
    { TEXTUREFILTER, 0 },     // 9
    { SRCBLEND, 0 },          // 10
    { DESTBLEND, 0 },         // 11
    { VERTEXALPHA, 0 },       // 12
    { NO_STATE, 0 },          // 13
    { FOGENABLE, 0 },         // 14
    { FOGCOLOR, 0 },          // 15
    { NO_STATE, 1 },          // 16: fog is always linear
    { NO_STATE, 0x3F800000 }, // 17: a density of 1.0
    { NOT_READABLE, 0 },      // 18
    { NOT_READABLE, 0 },      // 19
    { CULLMODE, 0 },          // 20
};

// The game writes colours as 0xAARRGGBB, the engine keeps red in the lowest byte.
static uint32_t swapRedAndBlue(uint32_t color) {
    // 0xFF102030 keeps alpha and green as 0xFF002000, moves blue 0x30 up and red 0x10 down, and
    // gives 0xFF302010. Applied twice it restores the input, so setting and reading share it.
    return (color & 0xFF00FF00) | (color & 0xFF) << 16 | (color >> 16 & 0xFF);
}

// Answers true even for a state that is unknown or has no engine counterpart; such a call changes
// nothing.
RwBool RwRenderStateSet(RwRenderState state, void *value) {
    if(state < 0 || state >= int32_t(std::size(renderStates)))
        return true;
    const int32_t engineState = renderStates[state].engineState;
    // Numbers arrive packed in the pointer argument, and their low 32 bits are the value.
    const uint32_t number = uint32_t(reinterpret_cast<uintptr_t>(value));
    // The raster is a real pointer and is passed whole, as the 32-bit number would lose half of it
    // on a 64-bit platform.
    if(engineState == TEXTURERASTER)
        SetRenderStatePtr(TEXTURERASTER, value);
    else if(engineState == FOGCOLOR)
        SetRenderState(FOGCOLOR, swapRedAndBlue(number));
    else if(engineState >= 0)
        SetRenderState(engineState, number);
    return true;
}

// On false, *value is left untouched. State 16 answers 1 from the table, while state 18 answers
// false.
RwBool RwRenderStateGet(RwRenderState state, void *value) {
    // The range is tested first, so the table is never read outside its rows.
    if(state < 0 || state >= int32_t(std::size(renderStates)) || renderStates[state].engineState == NOT_READABLE)
        return false;
    const int32_t engineState = renderStates[state].engineState;
    // For the raster, value must point to room for a whole pointer; for the other states 32 bits
    // are enough.
    if(engineState == TEXTURERASTER) {
        *static_cast<void **>(value) = GetRenderStatePtr(TEXTURERASTER);
        return true;
    }
    uint32_t number = engineState == NO_STATE ? renderStates[state].answer : GetRenderState(engineState);
    if(engineState == FOGCOLOR)
        number = swapRedAndBlue(number);
    *static_cast<uint32_t *>(value) = number;
    return true;
}

// ---------------------------------------------------------------- life cycle

// What the game allocates with. The engine also tells what for; the game does not ask.
static void *(*gameAllocate)(size_t size);
static void *(*gameReallocate)(void *block, size_t size);

// Without functions from the game the engine uses its own. The last two arguments are ignored.
RwBool RwEngineInit(const RwMemoryFunctions *memoryFunctions, uint32_t, uint32_t) {
    if(!memoryFunctions)
        return Engine::init();
    // Kept in statics because the engine takes plain function pointers: a lambda that captures
    // nothing converts to one, but can reach the game's functions only this way. They are set
    // before Engine::init, which may already allocate.
    gameAllocate = memoryFunctions->allocate;
    gameReallocate = memoryFunctions->reallocate;
    const MemoryFunctions functions = {
        [](size_t size, uint32_t) -> void * { return size ? gameAllocate(size) : nullptr; },
        [](void *block, size_t size, uint32_t) { return gameReallocate(block, size); },
        memoryFunctions->release,
        nullptr,
        nullptr,
    };
    return Engine::init(&functions);
}

RwBool RwEngineOpen(RwEngineOpenParams *params) {
    static RwEngineOpenParams kept; // the device goes on using it
    // A copy, so the caller's structure may be a local that is gone after the call. A second open
    // overwrites it.
    kept = *params;
    return Engine::open(&kept);
}

RwBool RwEngineStart() {
    d3d::isP8supported = false; // palettes become true colour when they are read
    return Engine::start();
}
// Stop, close and term undo start, open and init in reverse order. None of the three can report a
// failure.
RwBool RwEngineStop() { return Engine::stop(), true; }
RwBool RwEngineClose() { return Engine::close(), true; }
RwBool RwEngineTerm() { return Engine::term(), true; }
int32_t RwEngineGetNumSubSystems() { return Engine::getNumSubSystems(); }
RwSubSystemInfo *RwEngineGetSubSystemInfo(RwSubSystemInfo *info, int32_t index) {
    return Engine::getSubSystemInfo(info, index);
}
int32_t RwEngineGetCurrentSubSystem() { return Engine::getCurrentSubSystem(); }
RwBool RwEngineSetSubSystem(int32_t index) { return Engine::setSubSystem(index); }
int32_t RwEngineGetNumVideoModes() { return Engine::getNumVideoModes(); }
RwVideoMode *RwEngineGetVideoModeInfo(RwVideoMode *info, int32_t index) {
    return Engine::getVideoModeInfo(info, index);
}
int32_t RwEngineGetCurrentVideoMode() { return Engine::getCurrentVideoMode(); }
RwBool RwEngineSetVideoMode(int32_t index) { return Engine::setVideoMode(index); }
void RwD3D8EngineSetMultiSamplingLevels(uint32_t levels) { Engine::setMultiSamplingLevels(levels); }
uint32_t RwD3D8EngineGetMaxMultiSamplingLevels() { return Engine::getMaxMultiSamplingLevels(); }
void RwD3D8EngineSetRefreshRate(uint32_t) {}
// A fixed answer; the device is not asked.
RwBool RwD3D8DeviceSupportsDXTTexture() { return true; }
