/*
 * Declares the base that both the game and the model functions in Rp.h build on, from memory and
 * matrices to textures, streams and drawing. The engine is initialised, opened and started before
 * anything is drawn, and stopped, closed and terminated in the opposite order. Drawing lies
 * between RwCameraBeginUpdate and RwCameraEndUpdate, after which RwCameraShowRaster presents the
 * picture. Small accessors are inline and touch the engine's fields directly; a pointer they give
 * into an object is good only as long as that object lives.
 */
#pragma once

// The engine as the game calls it: the core. Each function is one engine operation. One that acts on an object answers
// that object, or null where the operation can fail.

#include "fakerw/RwTypes.h"

// ---------------------------------------------------------------- memory and objects

inline int32_t RwObjectGetType(const void *object) { return static_cast<const RwObject *>(object)->type; }
// Takes any engine object that starts with an RwObject header, since the cast reads the field at
// that place. A pointer to anything else compiles just as well and reads garbage.
inline void *rwObjectGetParent(const void *object) { return static_cast<const RwObject *>(object)->parent; }
void *RwMalloc(size_t size);
// The block is zeroed. Null if count times size does not fit in size_t.
void *RwCalloc(size_t count, size_t size);
// For blocks from RwMalloc and RwCalloc only.
void RwFree(void *block);

// ---------------------------------------------------------------- vectors and matrices

float RwV3dLength(const RwV3d *v);
RwV3d *RwV3dAdd(RwV3d *out, const RwV3d *a, const RwV3d *b);
RwV3d *RwV3dSub(RwV3d *out, const RwV3d *a, const RwV3d *b);
RwV3d *RwV3dScale(RwV3d *out, const RwV3d *a, float scale);
// Adds a times scale to what out already holds, so out must be set beforehand.
RwV3d *RwV3dIncrementScaled(RwV3d *out, const RwV3d *a, float scale);
RwV3d *RwV3dNegate(RwV3d *out, const RwV3d *a);
float RwV3dDotProduct(const RwV3d *a, const RwV3d *b);
// Both arrays hold count entries. These are points, so the matrix's position is added too, which
// would be wrong for directions such as normals.
RwV3d *RwV3dTransformPoints(RwV3d *out, const RwV3d *in, int32_t count, const RwMatrix *matrix);

RwMatrix *RwMatrixCreate();
RwBool RwMatrixDestroy(RwMatrix *matrix);
RwMatrix *RwMatrixCopy(RwMatrix *dst, const RwMatrix *src);
RwMatrix *RwMatrixSetIdentity(RwMatrix *matrix);
// op chooses between replacing the matrix and combining before or after it. The order matters:
// rotating and then moving is not the same as moving and then rotating.
RwMatrix *RwMatrixTransform(RwMatrix *matrix, const RwMatrix *transform, RwOpCombineType op);
RwMatrix *RwMatrixScale(RwMatrix *matrix, const RwV3d *scale, RwOpCombineType op);
RwMatrix *RwMatrixTranslate(RwMatrix *matrix, const RwV3d *translation, RwOpCombineType op);
RwMatrix *RwMatrixRotate(RwMatrix *matrix, const RwV3d *axis, float degrees, RwOpCombineType op);
RwMatrix *RwMatrixInvert(RwMatrix *dst, const RwMatrix *src);
// Gives the row itself for reading and writing, as do the three below. After writing through any
// of them call RwMatrixUpdate, or the flags still describe the old rows.
inline RwV3d *RwMatrixGetRight(RwMatrix *matrix) { return &matrix->right; }
inline RwV3d *RwMatrixGetUp(RwMatrix *matrix) { return &matrix->up; }
inline RwV3d *RwMatrixGetAt(RwMatrix *matrix) { return &matrix->at; }
inline RwV3d *RwMatrixGetPos(RwMatrix *matrix) { return &matrix->pos; }
RwMatrix *RwMatrixUpdate(RwMatrix *matrix); // after its rows were written: the engine forgets what it knew of them
// The angle is in degrees here too, although the quaternion works in radians inside.
RtQuat *RtQuatRotate(RtQuat *q, const RwV3d *axis, float degrees, RwOpCombineType op);
// Overwrites the matrix; nothing of its old contents is combined.
void RtQuatConvertToMatrix(const RtQuat *q, RwMatrix *matrix);

// ---------------------------------------------------------------- frames

RwFrame *RwFrameCreate();
RwBool RwFrameDestroy(RwFrame *frame);
RwFrame *RwFrameTranslate(RwFrame *frame, const RwV3d *translation, RwOpCombineType op);
RwFrame *RwFrameRotate(RwFrame *frame, const RwV3d *axis, float degrees, RwOpCombineType op);
RwFrame *RwFrameScale(RwFrame *frame, const RwV3d *scale, RwOpCombineType op);
RwFrame *RwFrameTransform(RwFrame *frame, const RwMatrix *matrix, RwOpCombineType op);
RwFrame *RwFrameOrthoNormalize(RwFrame *frame); // does nothing
// Also marks the frame as changed, so no RwFrameUpdateObjects is needed after it.
RwFrame *RwFrameSetIdentity(RwFrame *frame);
RwFrame *RwFrameForAllChildren(RwFrame *frame, RwFrameCallBack callback, void *data);
// Visits the objects attached to this frame until the callback answers null.
RwFrame *RwFrameForAllObjects(RwFrame *frame, RwObjectCallBack callback, void *data);
RwFrame *RwFrameAddChild(RwFrame *parent, RwFrame *child);
RwFrame *RwFrameRemoveChild(RwFrame *child);
inline RwFrame *RwFrameGetParent(const RwFrame *frame) { return frame->getParent(); }
// The frame's own matrix, relative to its parent. A write through this pointer goes unnoticed
// until RwFrameUpdateObjects is called.
inline RwMatrix *RwFrameGetMatrix(RwFrame *frame) { return &frame->matrix; }
// The matrix from the frame to the world, combined over all its parents. For a frame without a
// parent it equals the frame's own matrix.
RwMatrix *RwFrameGetLTM(RwFrame *frame);
RwFrame *RwFrameUpdateObjects(RwFrame *frame);
// The plugin's bytes become part of every frame, so register before the first frame is created.
// The answer is what the engine's plugin list returns for the registration.
int32_t RwFrameRegisterPlugin(int32_t size, uint32_t id, rw::PluginConstructor constructor,
                              rw::PluginDestructor destructor, rw::PluginCopy copy);
int32_t RwFrameRegisterPluginStream(uint32_t id, rw::PluginStreamRead read, rw::PluginStreamWrite write,
                                    rw::PluginStreamGetSize getSize);
rwFrameList *rwFrameListStreamRead(RwStream *stream, rwFrameList *list);
// Frees the list's array and empties the list, but destroys no frame.
rwFrameList *rwFrameListDeinitialize(rwFrameList *list);

// ---------------------------------------------------------------- cameras

RwCamera *RwCameraCreate();
RwBool RwCameraDestroy(RwCamera *camera);
RwCamera *RwCameraClone(RwCamera *camera);
RwCamera *RwCameraBeginUpdate(RwCamera *camera); // null only for a null camera
// Closes what RwCameraBeginUpdate opened. Unlike that function it does not accept null.
RwCamera *RwCameraEndUpdate(RwCamera *camera);
RwCamera *RwCameraClear(RwCamera *camera, RwRGBA *color, int32_t clearMode);
RwCamera *RwCameraShowRaster(RwCamera *camera, void *device, uint32_t flags);
RwCamera *RwCameraSetViewOffset(RwCamera *camera, const RwV2d *offset);
// Half the width and height of the view at distance 1. In perspective, a horizontal field of view
// of 90 degrees gives tan(45°) = 1 for x.
RwCamera *RwCameraSetViewWindow(RwCamera *camera, const RwV2d *window);
RwCamera *RwCameraSetNearClipPlane(RwCamera *camera, float distance);
RwCamera *RwCameraSetFarClipPlane(RwCamera *camera, float distance);
RwCamera *RwCameraSetProjection(RwCamera *camera, RwCameraProjection projection);
// The camera does not take the raster over, and the one it had is not destroyed. This holds for
// the depth raster below as well.
RwCamera *RwCameraSetRaster(RwCamera *camera, RwRaster *raster);
RwCamera *RwCameraSetZRaster(RwCamera *camera, RwRaster *raster);
RwCamera *RwCameraSetFogDistance(RwCamera *camera, float distance);
// Read only; change it through RwCameraSetViewOffset, so that the engine learns of it.
inline const RwV2d *RwCameraGetViewOffset(const RwCamera *camera) { return &camera->viewOffset; }
inline const RwV2d *RwCameraGetViewWindow(const RwCamera *camera) { return &camera->viewWindow; }
inline RwMatrix *RwCameraGetViewMatrix(RwCamera *camera) { return &camera->viewMatrix; }
inline RwRaster *RwCameraGetRaster(const RwCamera *camera) { return camera->frameBuffer; }
inline RwRaster *RwCameraGetZRaster(const RwCamera *camera) { return camera->zBuffer; }
inline float RwCameraGetNearClipPlane(const RwCamera *camera) { return camera->nearPlane; }
inline float RwCameraGetFarClipPlane(const RwCamera *camera) { return camera->farPlane; }
inline float RwCameraGetFogDistance(const RwCamera *camera) { return camera->fogPlane; }
inline RwFrame *RwCameraGetFrame(const RwCamera *camera) { return camera->getFrame(); }
int32_t RwCameraFrustumTestSphere(const RwCamera *camera, const RwSphere *sphere); // 0 outside, 1 partly, 2 inside
// The camera the engine is updating, as set by RwCameraBeginUpdate.
RwCamera *RwCameraGetCurrentCamera();
RwCamera *RwCameraSetFrame(RwCamera *camera, RwFrame *frame);

// ---------------------------------------------------------------- images and rasters

RwImage *RwImageCreate(int32_t width, int32_t height, int32_t depth);
RwBool RwImageDestroy(RwImage *image);
// RwImageCreate only sets up the description; the pixels come from here or from RwImageSetPixels.
RwImage *RwImageAllocatePixels(RwImage *image);
RwImage *RwImageFreePixels(RwImage *image);
const char *RwImageSetPath(const char *path); // directories that end in their separator, parted by ";"
// Bytes from the start of one row to the start of the next, which may be more than the pixels
// fill. With a stride of 32, row 3 starts at byte 96.
RwImage *RwImageSetStride(RwImage *image, int32_t stride);
RwImage *RwImageSetPixels(RwImage *image, uint8_t *pixels);
RwImage *RwImageSetPalette(RwImage *image, RwRGBA *palette);
inline int32_t RwImageGetWidth(const RwImage *image) { return image->width; }
inline int32_t RwImageGetHeight(const RwImage *image) { return image->height; }
inline int32_t RwImageGetDepth(const RwImage *image) { return image->depth; }
inline int32_t RwImageGetStride(const RwImage *image) { return image->stride; }
inline uint8_t *RwImageGetPixels(const RwImage *image) { return image->pixels; }
// The engine keeps the palette as bytes, four for each entry, so entry 5 here covers bytes 20 to
// 23.
inline RwRGBA *RwImageGetPalette(const RwImage *image) { return reinterpret_cast<RwRGBA *>(image->palette); }
// Writes the size, depth and format a raster needs for this image through the four pointers. Pass
// them to RwRasterCreate, then fill the raster with RwRasterSetFromImage.
RwImage *RwImageFindRasterFormat(RwImage *image, int32_t rasterType, int32_t *width, int32_t *height, int32_t *depth,
                                 int32_t *format);

RwRaster *RwRasterCreate(int32_t width, int32_t height, int32_t depth, int32_t format);
RwBool RwRasterDestroy(RwRaster *raster);
int32_t RwRasterGetNumLevels(RwRaster *raster);
// Makes the raster the target of RwRasterRenderFast. Each push needs its RwRasterPopContext, or
// later copies land in the wrong raster.
RwRaster *RwRasterPushContext(RwRaster *raster);
RwRaster *RwRasterPopContext();
RwRaster *RwRasterGetCurrentContext();
inline int32_t RwRasterGetWidth(const RwRaster *raster) { return raster->width; }
inline int32_t RwRasterGetHeight(const RwRaster *raster) { return raster->height; }
inline int32_t RwRasterGetDepth(const RwRaster *raster) { return raster->depth; }
inline int32_t RwRasterGetFormat(const RwRaster *raster) { return raster->format; }
inline RwRaster *RwRasterGetParent(const RwRaster *raster) { return raster->parent; }
RwRaster *RwRasterRenderFast(RwRaster *raster, int32_t x, int32_t y);
// The pointer is valid only until RwRasterUnlock, which has to come before the raster is drawn
// with or locked again.
uint8_t *RwRasterLock(RwRaster *raster, uint8_t level, int32_t lockMode);
RwRaster *RwRasterUnlock(RwRaster *raster);
RwRaster *RwRasterSetFromImage(RwRaster *raster, RwImage *image);

// ---------------------------------------------------------------- textures

RwTexture *RwTextureCreate(RwRaster *raster);
RwBool RwTextureDestroy(RwTexture *texture); // gives one reference back
RwTexture *RwTextureRead(const char *name, const char *mask);
// Each reference added needs one RwTextureDestroy of its own.
RwTexture *RwTextureAddRef(RwTexture *texture);
RwTexture *RwTextureSetName(RwTexture *texture, const char *name); // at most 31 characters
// Points into the texture, so a later RwTextureSetName changes the text it shows.
inline const char *RwTextureGetName(const RwTexture *texture) { return texture->name; }
RwTexture *RwTextureSetRaster(RwTexture *texture, RwRaster *raster);
// The raster still belongs to the texture; no claim to it passes to the caller.
inline RwRaster *RwTextureGetRaster(const RwTexture *texture) { return texture->raster; }
RwTexture *RwTextureSetFilterMode(RwTexture *texture, RwTextureFilterMode mode);
// Sets both directions at once; the next two set one each.
RwTexture *RwTextureSetAddressing(RwTexture *texture, RwTextureAddressMode mode);
RwTexture *RwTextureSetAddressingU(RwTexture *texture, RwTextureAddressMode mode);
RwTexture *RwTextureSetAddressingV(RwTexture *texture, RwTextureAddressMode mode);
RwBool RwTextureSetMipmapping(RwBool on);
RwBool RwTextureSetAutoMipmapping(RwBool on);
void RpAnisotPluginAttach();
int8_t RpAnisotGetMaxSupportedMaxAnisotropy();
RwTexture *RpAnisotTextureSetMaxAnisotropy(RwTexture *texture, int8_t value);
int8_t RpAnisotTextureGetMaxAnisotropy(RwTexture *texture);

RwTexDictionary *RwTexDictionaryCreate();
RwBool RwTexDictionaryDestroy(RwTexDictionary *dictionary);
RwTexture *RwTexDictionaryAddTexture(RwTexDictionary *dictionary, RwTexture *texture);
RwTexture *RwTexDictionaryFindNamedTexture(RwTexDictionary *dictionary, const char *name);
RwTexDictionary *RwTexDictionaryGetCurrent();
RwTexDictionary *RwTexDictionarySetCurrent(RwTexDictionary *dictionary);
const RwTexDictionary *RwTexDictionaryForAllTextures(RwTexDictionary *dictionary, RwTextureCallBack callback,
                                                     void *data);
RwTexDictionary *RwTexDictionaryStreamWrite(RwTexDictionary *dictionary, RwStream *stream);

// Unpacks the textures of all dictionaries that begin at a multiple of `alignment` in these bytes, for whoever reads
// them there next. On any thread.
void RwTexDictionaryUnpackAhead(const void *bytes, size_t size, size_t alignment);
RwBool rwNativeTextureHackRead(RwStream *stream, RwTexture **texture, int32_t size); // converted for the device
void _rwD3D8TexDictionaryEnableRasterFormatConversion(bool on);                      // does nothing

// ---------------------------------------------------------------- streams

// data: the path, or an RwMemoryBlock whose bytes outlive the stream. Null when it cannot be opened.
RwStream *RwStreamOpen(RwStreamType type, RwStreamAccessType access, const void *data);
// Also frees the stream object, so the pointer may not be used again. data is ignored.
RwBool RwStreamClose(RwStream *stream, void *data);
// Answers the number of bytes read. Fewer than length means that the data ended early.
uint32_t RwStreamRead(RwStream *stream, void *buffer, uint32_t length);
RwStream *RwStreamWrite(RwStream *stream, const void *buffer, uint32_t length);
// Goes no further than the end of the stream, however large length is.
RwStream *RwStreamSkip(RwStream *stream, uint32_t length);
// Passes over chunks of other types until it meets this one, and leaves the stream at the start of
// its contents. The chunk's length and version go out through the pointers.
RwBool RwStreamFindChunk(RwStream *stream, uint32_t type, uint32_t *length, uint32_t *version);

// ---------------------------------------------------------------- immediate mode

inline void RwIm2DVertexSetScreenX(RwIm2DVertex *vertex, float x) { vertex->x = x; }
inline void RwIm2DVertexSetScreenY(RwIm2DVertex *vertex, float y) { vertex->y = y; }
inline void RwIm2DVertexSetScreenZ(RwIm2DVertex *vertex, float z) { vertex->z = z; }
inline void RwIm2DVertexSetCameraZ(RwIm2DVertex *vertex, float z) { vertex->cameraZ = z; }
// The vertex stores the depth itself, so 0.25 is kept as 4. This shares its field with
// RwIm2DVertexSetCameraZ: whichever is called last counts. A recipZ of 0 gives infinity.
inline void RwIm2DVertexSetRecipCameraZ(RwIm2DVertex *vertex, float recipZ) { vertex->cameraZ = 1.0f / recipZ; }
// The vertex has no place for a camera x or y, so both values are dropped.
inline void RwIm2DVertexSetCameraX(RwIm2DVertex *, float) {}
inline void RwIm2DVertexSetCameraY(RwIm2DVertex *, float) {}
// u is stored as given, without multiplying by the reciprocal depth, so the caller must not do so
// either.
inline void RwIm2DVertexSetU(RwIm2DVertex *vertex, float u, float /*recipZ*/) { vertex->u = u; }
inline void RwIm2DVertexSetV(RwIm2DVertex *vertex, float v, float /*recipZ*/) { vertex->v = v; }
inline void RwIm2DVertexSetIntRGBA(RwIm2DVertex *vertex, uint8_t r, uint8_t g, uint8_t b, uint8_t a) {
    vertex->r = r, vertex->g = g, vertex->b = b, vertex->a = a;
}
float RwIm2DGetNearScreenZ();
float RwIm2DGetFarScreenZ();
// i0 and i1 are positions in vertices, and numVertices is the length of that array.
RwBool RwIm2DRenderLine(RwIm2DVertex *vertices, int32_t numVertices, int32_t i0, int32_t i1);
RwBool RwIm2DRenderTriangle(RwIm2DVertex *vertices, int32_t numVertices, int32_t i0, int32_t i1, int32_t i2);
RwBool RwIm2DRenderPrimitive(RwPrimitiveType type, RwIm2DVertex *vertices, int32_t numVertices);
// Indices have 16 bits, so one call can reach at most 65536 vertices.
RwBool RwIm2DRenderIndexedPrimitive(RwPrimitiveType type, RwIm2DVertex *vertices, int32_t numVertices,
                                    uint16_t *indices, int32_t numIndices);

inline void RwIm3DVertexSetPos(RwIm3DVertex *vertex, float x, float y, float z) { vertex->position = { x, y, z }; }
inline void RwIm3DVertexSetU(RwIm3DVertex *vertex, float u) { vertex->u = u; }
inline void RwIm3DVertexSetV(RwIm3DVertex *vertex, float v) { vertex->v = v; }
inline void RwIm3DVertexSetRGBA(RwIm3DVertex *vertex, uint8_t r, uint8_t g, uint8_t b, uint8_t a) {
    vertex->r = r, vertex->g = g, vertex->b = b, vertex->a = a;
}
// Not null on success; then draw, then RwIm3DEnd(). Flag 1: the vertices carry texture coordinates.
void *RwIm3DTransform(RwIm3DVertex *vertices, uint32_t numVertices, RwMatrix *world, uint32_t flags);
// The indices refer to the vertices of the RwIm3DTransform before it, so several draws can share
// one transform.
RwBool RwIm3DRenderIndexedPrimitive(RwPrimitiveType type, uint16_t *indices, int32_t numIndices);
RwBool RwIm3DRenderLine(int32_t i0, int32_t i1);
RwBool RwIm3DEnd();

// value is not an address for most states but the number itself, cast to a pointer; only the
// texture raster is a real pointer. A fog colour is given as 0xAARRGGBB. The answer is true even
// when the state is ignored.
RwBool RwRenderStateSet(RwRenderState state, void *value);
// Here value is the address to write to: 32 bits, or a whole pointer for the texture raster. False
// means nothing was written.
RwBool RwRenderStateGet(RwRenderState state, void *value);

// ---------------------------------------------------------------- life cycle

RwBool RwEngineInit(const RwMemoryFunctions *memoryFunctions, uint32_t flags, uint32_t arenaSize);
RwBool RwEngineOpen(RwEngineOpenParams *params); // 0 on failure, as start
RwBool RwEngineStart();
RwBool RwEngineStop();
RwBool RwEngineClose();
RwBool RwEngineTerm();
int32_t RwEngineGetNumSubSystems();
// Fills in the caller's structure. index runs from 0 to one less than RwEngineGetNumSubSystems
// answers; video modes work the same way with their own count.
RwSubSystemInfo *RwEngineGetSubSystemInfo(RwSubSystemInfo *info, int32_t index);
int32_t RwEngineGetCurrentSubSystem();
// Choose the subsystem, and then the video mode, after RwEngineOpen and before RwEngineStart,
// which brings up the device with them.
RwBool RwEngineSetSubSystem(int32_t index);
int32_t RwEngineGetNumVideoModes();
RwVideoMode *RwEngineGetVideoModeInfo(RwVideoMode *info, int32_t index);
int32_t RwEngineGetCurrentVideoMode();
RwBool RwEngineSetVideoMode(int32_t index);
void RwD3D8EngineSetMultiSamplingLevels(uint32_t levels);
uint32_t RwD3D8EngineGetMaxMultiSamplingLevels();
void RwD3D8EngineSetRefreshRate(uint32_t rate); // does nothing
// Answers true on every device.
RwBool RwD3D8DeviceSupportsDXTTexture();
