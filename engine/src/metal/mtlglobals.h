#pragma once

// What the files of the back end share. Nobody outside of this folder includes it.

#include "gpu/Device.h"
#include "metal/mtl.h"
#include "mfxframe.h"
#include <vector>

namespace rw {
namespace mtl {

const int32 FRAMES_IN_FLIGHT = 3;

struct MtlGlobals {
    gpu::Ref<gpu::Device> device;
    gpu::Ref<gpu::Queue> queue;
    gpu::Ref<gpu::Library> library;
    gpu::Ref<gpu::Layer> layer;
    void *window;
    int32 drawableWidth, drawableHeight;
    int32 initialWidth, initialHeight; // of the window when it is not full screen

    // What the main camera draws into.
    gpu::Ref<gpu::Drawable> drawable;      // of this frame, where the scene is drawn straight into the window
    gpu::Ref<gpu::Texture> sceneColor;     // one sample a pixel
    gpu::Ref<gpu::Texture> sceneColorMSAA; // averaged into the above; null without multisampling
    gpu::Ref<gpu::Texture> sceneDepth;
    bool isSceneInWindow; // sceneColor is the window's own picture, good for one frame
    gpu::PixelFormat colorFormat, depthFormat;
    gpu::PixelFormat byteFormat; // of pictures that are drawn into and not brighter than white
    uint32 numSamples;
    int32 renderWidth, renderHeight;

    // Opened when something needs them.
    gpu::Ref<gpu::CommandBuffer> commandBuffer;
    gpu::Ref<gpu::RenderEncoder> renderEncoder;
    gpu::Ref<gpu::BlitEncoder> blitEncoder;
    // Between two frames textures travel by themselves: waiting for a free frame would stop the game.
    gpu::Ref<gpu::CommandBuffer> uploads;
    gpu::Ref<gpu::BlitEncoder> uploadEncoder;

    // The next render pass.
    gpu::Ref<gpu::Texture> passColor, passDepth;
    bool clearColorFlag, clearDepthFlag, clearStencilFlag;
    double clearColor[4];
    gpu::Viewport viewport;
    gpu::Rect scissor;
    int32 openDebugGroups; // of the render encoder

    // Three frames are prepared, under way or drawn; each has its ring for data that lives one frame.
    int32 frameIndex;
    bool frameSlotHeld;
    gpu::Ref<gpu::Buffer> rings[FRAMES_IN_FLIGHT];
    uint32 ringOffset;

    gpu::Ref<gpu::Texture> defaultTexture;   // white, where there is no raster
    gpu::Ref<gpu::Buffer> defaultAttributes; // what a vertex reads where its buffer has nothing
};
extern MtlGlobals mtlGlobals;

// ---------------------------------------------------------------- command flow (mtlencoder.cpp)

gpu::CommandBuffer *getCommandBuffer();
gpu::RenderEncoder *getEncoder(); // null when there is nothing to draw into: skip the draw
gpu::BlitEncoder *getBlitEncoder();
void endEncoder();
void endBlitEncoder();
void resetClearFlags();
void performPendingClear(); // before something else than a draw looks at the target
void setPassTarget(gpu::Texture *color, gpu::Texture *depth);

struct PassState {
    gpu::Ref<gpu::Texture> colour, depth;
    gpu::Viewport viewport;
    gpu::Rect scissor;
};
PassState savePass();
void setPass(const PassState &pass);

void submitAndWait();
void commitFrame(bool waits); // the next command begins another
bool openFrames();            // false: no memory
void closeFrames();           // everything that was begun is drawn by then

struct RingSlice {
    gpu::Ref<gpu::Buffer> buffer; // the frame's ring, or one of its own for what did not fit there
    uint32 offset;
    void *data; // null when the device has no memory left
};
RingSlice ringAlloc(uint32 length); // good until this frame was drawn

// For pixels on their way into a texture: part of the frame when one has begun, else of what runs before the next one.
gpu::BlitEncoder *getUploadEncoder();
RingSlice uploadAlloc(uint32 length);
void submitUploads();

// ---------------------------------------------------------------- cameras (mtlcamera.cpp)

void updateDrawableSize();
void beginUpdate(Camera *camera);
void endUpdate(Camera *camera);
void clearCamera(Camera *camera, RGBA *color, uint32 mode);
int32 rasterRenderFast(Raster *raster, int32 x, int32 y);
void showRaster(Raster *raster, uint32 flags);
void closeCameras();

// ---------------------------------------------------------------- the size of the scene (mtlmfx.cpp)

struct MtlMfx {
    int32 requestedScale, requestUpscale, requestInterp, configured;
    int32 scale; // percent; 0: everything has the size of the window
    int32 threeTimes;
    int32 upscaleActive, interpActive;
    int32 vsyncPacing;
    int32 interpMode;
    int32 showMotion;
    MfxFrame frame;
    int32 uiSplitActive;
    int32 uiDrawn;
    int32 isStretched; // the scene was stretched already, and the 2D layer drawn over it
    gpu::Ref<gpu::Texture> uiColour, uiDepth;
    gpu::Ref<gpu::Texture> uiTarget; // while the layer is drawn: uiColour, or the stretched scene
    gpu::Ref<gpu::Texture> objMotion;
    int32 objMotionValid;
};
extern MtlMfx mtlMfx;
void mfxDeviceInit();
void mfxDeviceTerm();
bool mfxFrameTracking();
bool isScene(const gpu::Texture *texture); // what the main camera draws into
void mfxRedirectToUI(PassState &pass);     // where the 2D layer has a place of its own

// ---------------------------------------------------------------- how things moved (mtlvelocity.cpp)

extern bool velocityCapturing;
void velocityRecordAtomic(Atomic *atomic);
void velocityTerm();

// ---------------------------------------------------------------- what lasts for one frame (mtlfleeting.cpp)

gpu::Texture *takeFleeting(); // red where the scene shows some; null: nowhere. Once a frame
void fleetingTerm();

// ---------------------------------------------------------------- present (mtlpresent.cpp, mtldump.cpp)

void presentFrame(uint32 flags);
void presentTerm();
gpu::Texture *pictureInWindow(); // of this frame, where the scene can be drawn straight into it; else null
gpu::Texture *stretchScene();    // into a picture as large as the window; null: no memory

// A pass over a whole target, and what draws in it: mfx_fullscreen_vs and a function of the engine, three vertices.
gpu::Ref<gpu::RenderEncoder> fullscreenPass(gpu::Texture *target, gpu::Load load, const char *label);
gpu::Ref<gpu::RenderPipeline>
makePipe(const char *fragmentName, gpu::PixelFormat format, gpu::PixelFormat second, bool blends,
         const char *vertexName = "mfx_fullscreen_vs"); // the source as it is over what its alpha leaves

// The picture in the end, with the 2D layer over it when there is one.
void encodeFinal(gpu::Texture *target, gpu::Texture *source, gpu::Texture *ui);
void copyByDrawing(gpu::Texture *target, gpu::Texture *source, const gpu::Rect &part); // into the same place

struct MtlFrameOutputs {
    gpu::Ref<gpu::Texture> depthCopy, motion, objectMotion; // null without a motion pass
    gpu::Ref<gpu::Texture> interpolated, real, ui;
    const char *whyNotInterpolated;
    MfxFrameParams params;
    double curViewProj[16], prevViewProj[16];
};
bool isCaptureWanted();
void captureOutput(const MtlFrameOutputs &outputs);
uint32 takeDumpRequest();
void queueDump(const MtlFrameOutputs &outputs, uint32 bits);  // the copies begin
void finishDump(const MtlFrameOutputs &outputs, uint32 bits); // when the frame is complete
void closeCapture();

// ---------------------------------------------------------------- shaders (mtlshader.cpp)

struct Shader {
    gpu::Ref<gpu::Function> vertex;
    gpu::Ref<gpu::Function> fragment;
    gpu::Ref<gpu::Function> plainFragment; // for draws without a texture: looking into a white one costs as much as any
    uint32 id;
    const char *vertexName, *fragmentName; // constants of the program
    uint32 constants;
    const void *uniforms; // sent with every draw when not null
    uint32 uniformsLength;

    // Bit n of the constants is the Boolean constant n of both functions. Null after a message. A fragment function
    // that the library lacks is taken from the engine's.
    static Shader *create(const char *vertexName, const char *fragmentName, uint32 constants,
                          gpu::Library *library = nullptr);
    static Shader *find(const char *vertexName, const char *fragmentName, uint32 constants); // null: nobody made it
    void use();
    void destroy();
};
extern Shader *currentShader;
extern Shader *defaultShader_noAT, *defaultShader_fullLight, *defaultShader_fullLight_noAT;
extern Shader *defaultShader_oneLight, *defaultShader_oneLight_noAT; // directional
extern Shader *im2dShader, *im2dShader_noAT, *im3dShader, *im3dShader_noAT;
extern Shader *clearShader, *blitShader;

// Inputs of vertex functions, and which of them stand in a buffer.
enum Attribute {
    ATTRIB_POSITION = 0,
    ATTRIB_NORMAL = 1,
    ATTRIB_COLOR = 2,
    ATTRIB_WEIGHTS = 3,
    ATTRIB_BONES = 4,
    ATTRIB_TEXCOORDS0 = 5,
    ATTRIB_TEXCOORDS1 = 6,
    NUM_ATTRIBS = 13
};
struct AttribDesc {
    enum Type { FLOAT, UNORM8, UBYTE };
    uint32 index;
    uint32 type;
    uint32 components;
    uint32 stride;
    uint32 offset;
};
const uint32 LAYOUT_NONE = 0, LAYOUT_IM2D = 1, LAYOUT_IM3D = 2;
uint32 registerVertexLayout(const AttribDesc *attribs, int32 count); // the same list has the same number
struct ModelLayout {
    uint32 number;
    uint32 stride;
    uint32 offsets[NUM_ATTRIBS];
};
ModelLayout registerModelLayout(uint32 attributes); // what the vertices of a model bring: a bit for each Attribute
uint32 layoutAttributes(uint32 layout);
const gpu::VertexLayout *vertexLayout(uint32 layout); // null: the function makes its vertices itself

bool openShaders(); // false when one is missing
void closeShaders();

// ---------------------------------------------------------------- parts of models (mtlparts.cpp)

struct ModelPart {
    BBox box;
    V3d facing;     // the middle of its normals
    float32 spread; // sine of the widest angle between them; above 1: it may be seen from everywhere
};
// Sorts the corners of a solid mesh's triangles, three each. Empty: it is better drawn as a whole.
std::vector<ModelPart> cutIntoParts(const V3d *vertices, uint16 *corners, int32 count);
// The corners of what can be seen of them, while isBoxHidden is set. Without data: nothing (numSeen is 0), or
// everything.
RingSlice gatherSeenParts(const std::vector<ModelPart> &parts, const uint16 *corners, int32 count, const Matrix &world,
                          int32 *numSeen);

// ---------------------------------------------------------------- blocks (mtlblocks.cpp)

enum LightFeatures : uint32 {
    FEATURE_DIRECTIONAL = 1,
    FEATURE_POINT = 2,
    FEATURE_SPOT = 4,
    FEATURE_AMBIENT = 8,
    FEATURE_ANY_DIRECTED = 7,
    FEATURE_SEVERAL = 16 // more than one of them
};
const Matrix &getWorldMatrix();
uint32 setLights(const WorldLights *lights); // LightFeatures; null: none
uint32 getMaterialAlpha();                   // 255: opaque
void setProjectionMatrix(const float32 *matrix);
void setViewMatrix(const float32 *matrix);
void setFogPlanes(float32 start, float32 end);
RGBA tinted(const RGBA &color);        // as it comes to the target of now: see setSceneTint()
void flushCache(const uint32 *states); // into what shaders read of them
void flushBlocks(gpu::RenderEncoder *encoder);
void resetBoundBlocks();
void openBlocks();
void closeBlocks();

// ---------------------------------------------------------------- draw state (mtlstate.cpp)

Raster *getStageRaster(int32 stage);
void setAlphaBlend(bool on);
bool getAlphaBlend();
bool getAlphaTest();

void setRenderState(int32 state, void *value);
void *getRenderState(int32 state);
gpu::RenderPipeline *findPipeline(uint32 layout, bool isTextured); // for the states as they are; null after a message
gpu::DepthStencilState *findDepthStencil();
gpu::Primitive primTypeMap(PrimitiveType type);
void flushDrawState(gpu::RenderEncoder *encoder, uint32 layout); // right before each draw
void drawVertices(gpu::RenderEncoder *encoder, PrimitiveType type, uint32 firstVertex, uint32 numVertices);
void drawIndices(gpu::RenderEncoder *encoder, PrimitiveType type, uint32 numIndices, gpu::Buffer *indices,
                 uint32 offset);
void resetBound(); // a new encoder knows nothing
void evictRaster(Raster *raster);
bool openDrawState(); // with its shaders; false when one is missing
void closeDrawState();

// ---------------------------------------------------------------- rehearsal (mtlrehearsal.cpp)

extern bool isRecordingDraws;
void recordDraw(PrimitiveType type, uint32 layout);

// ---------------------------------------------------------------- rasters (mtlraster.cpp)

struct MtlRaster {
    gpu::Ref<gpu::Texture> texture;
    gpu::PixelFormat pixelFormat;
    int32 bytesPerPixel;
    bool isCompressed;
    bool hasAlpha;
    bool autoMipmap; // the device makes the smaller levels after level 0 was written
    uint8 numLevels;
    uint8 filter, addressU, addressV; // of the texture that used it last
    int32 maxAnisotropy;
    int32 lockedLevel;
};
extern int32 nativeRasterOffset;
inline MtlRaster *nativeRaster(Raster *raster) { return pluginData<MtlRaster>(raster, nativeRasterOffset); }
void registerNativeRaster();
gpu::Ref<gpu::Texture> newPrivateTexture(gpu::PixelFormat format, uint32 width, uint32 height, uint32 usage,
                                         const char *label = nullptr, uint32 levels = 1, uint32 samples = 1);
void installRasterFunctions(Driver *driver);
void adoptUnpacked(Raster *raster, int32 dxtType, const gpu::Ref<gpu::Texture> &texture, bool hasAlpha);
gpu::Texture *rasterTexture(Raster *raster); // to draw from or into
void ensureSceneTargets(int32 width, int32 height);
void reformatCameraTextures();
float32 fromHalf(const uint8 *bytes);
void readTexture(gpu::Texture *texture, int32 level, int32 width, int32 height, uint32 bytesPerRow, void *out);

// ---------------------------------------------------------------- textures unpacked ahead (mtlahead.cpp)

void openAhead(gpu::Device *device);
void closeAhead();

// ---------------------------------------------------------------- samplers (mtlsampler.cpp)

gpu::Sampler *makeSampler(uint32 filter, uint32 addressU, uint32 addressV, int32 anisotropy, bool mipmapped);
gpu::Sampler *rasterSampler(Raster *raster); // null: linear, clamped
void setMipBias(float32 bias);               // of all samplers
void closeSamplers();

// ---------------------------------------------------------------- immediate mode (mtlimmediate.cpp)

void im2DRenderLine(void *vertices, int32 numVertices, int32 i0, int32 i1);
void im2DRenderTriangle(void *vertices, int32 numVertices, int32 i0, int32 i1, int32 i2);
void im2DRenderPrimitive(PrimitiveType type, void *vertices, int32 numVertices);
void im2DRenderIndexedPrimitive(PrimitiveType type, void *vertices, int32 numVertices, void *indices, int32 numIndices);
void im3DTransform(void *vertices, int32 numVertices, Matrix *world, uint32 flags);
void im3DRenderPrimitive(PrimitiveType type);
void im3DRenderIndexedPrimitive(PrimitiveType type, void *indices, int32 numIndices);
void im3DEnd();

// ---------------------------------------------------------------- object pipelines (mtlpipeline.cpp)

const int32 MAX_BONES = 64; // that the device is given
ObjPipeline *makeDefaultPipeline();
// What moves each vertex of the geometry from the pose of the model to that of the atomic's bones; isInWorld: straight
// into the world. Answers the number of bones.
int32 computeSkinMatrices(Atomic *atomic, const Geometry *geometry, RawMatrix *out, bool *isInWorld);
void drawInst_simple(const InstanceDataHeader *header, const InstanceData &mesh);
void closePipelines(); // their shaders

} // namespace mtl
} // namespace rw
