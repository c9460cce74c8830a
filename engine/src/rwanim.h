#pragma once

// Keyframe animation, bone hierarchies, skins and material effects.

#include "rwgeometry.h"
#include "rwscene.h"

namespace rw {

// ---------------------------------------------------------------- keyframes

// Every keyframe type begins like this.
struct KeyFrameHeader {
    KeyFrameHeader *prev; // the one before it of the same node
    float32 time;         // seconds
};

// Every interpolated value begins like this.
struct InterpFrameHeader {
    KeyFrameHeader *keyFrame1;
    KeyFrameHeader *keyFrame2;
};

// A keyframe type: sizes and what can be done with it. Callbacks may be null.
struct AnimInterpolatorInfo {
    using Apply = void (*)(void *result, void *interpFrame); // result: a Matrix
    using Blend = void (*)(void *out, void *frame1, void *frame2, float32 alpha);
    using Interpolate = void (*)(void *out, void *keyFrame1, void *keyFrame2, float32 time, void *customData);
    using Add = void (*)(void *out, void *frame1, void *frame2);
    using MulRecip = void (*)(void *frame, void *start);

    int32 id;
    int32 interpFrameSize;
    int32 keyFrameSize;
    int32 customDataSize;
    Apply applyCB;
    Blend blendCB;
    Interpolate interpCB;
    Add addCB;
    MulRecip mulRecipCB;
    bool (*streamRead)(Stream *stream, Animation *animation); // false: the keyframes cannot be used
    bool (*streamWrite)(Stream *stream, Animation *animation);
    uint32 (*streamGetSize)(Animation *animation);

    static void registerInterp(AnimInterpolatorInfo *info);   // the eleventh is ignored
    static void unregisterInterp(AnimInterpolatorInfo *info); // and frees it
    static AnimInterpolatorInfo *find(int32 id);
};
const int32 MAX_INTERPOLATOR_INFOS = 10;
extern AnimInterpolatorInfo *interpInfoList[MAX_INTERPOLATOR_INFOS];

// The keyframes of all nodes in the order in which playback needs them: the first of each node, the second of each
// node, then by the time of the one before.
struct Animation {
    AnimInterpolatorInfo *interpInfo;
    int32 numFrames;
    int32 flags;
    float32 duration; // seconds
    void *keyframes;
    void *customData;

    static Animation *create(AnimInterpolatorInfo *info, int32 numFrames, int32 flags, float32 duration);
    void destroy();
    int32 getNumNodes() const;
    KeyFrameHeader *getAnimFrame(int32 i) const {
        return reinterpret_cast<KeyFrameHeader *>(static_cast<uint8 *>(keyframes) + i * interpInfo->keyFrameSize);
    }

    static Animation *streamRead(Stream *stream);
    bool streamWrite(Stream *stream);
    uint32 streamGetSize();
    static Animation *streamReadLegacy(Stream *stream);
    bool streamWriteLegacy(Stream *stream);
};

// Plays one animation over a number of nodes; their interpolated values follow the record.
struct AnimInterpolator {
    Animation *currentAnim; // not owned
    float32 currentTime;
    void *nextFrame;
    int32 maxInterpFrameSize;
    int32 interpFrameSize; // 0 until an animation is set, or bones gave them a pose
    int32 keyFrameSize;    // -1 until an animation is set
    int32 numNodes;
    AnimInterpolatorInfo::Apply applyCB;
    AnimInterpolatorInfo::Blend blendCB;
    AnimInterpolatorInfo::Interpolate interpCB;
    AnimInterpolatorInfo::Add addCB;

    static AnimInterpolator *create(int32 numNodes, int32 maxFrameSize);
    void destroy();
    bool setCurrentAnim(Animation *animation); // from time 0
    void addTime(float32 seconds);             // forward only; behind the end it starts again at 0
    InterpFrameHeader *getInterpFrame(int32 i) {
        return reinterpret_cast<InterpFrameHeader *>(reinterpret_cast<uint8 *>(this + 1) + i * interpFrameSize);
    }
};

// ---------------------------------------------------------------- bone hierarchies

struct HAnimKeyFrame {
    HAnimKeyFrame *prev;
    float32 time;
    Quat q;
    V3d t;
};

struct HAnimInterpFrame {
    HAnimKeyFrame *keyFrame1;
    HAnimKeyFrame *keyFrame2;
    Quat q;
    V3d t;
};

struct HAnimNodeInfo {
    int32 id;
    int32 index;
    int32 flags;  // HAnimHierarchy::NodeFlags
    Frame *frame; // null until attached
};

// The bones of a model as a flat list, depth first, with one matrix each.
struct HAnimHierarchy {
    enum Flags { SUBHIERARCHY = 0x1, NOMATRICES = 0x2, LOCALSPACEMATRICES = 0x4000 };
    enum NodeFlags { POP = 1, PUSH = 2 };

    int32 flags;
    int32 numNodes;
    Matrix *matrices; // aligned to 16 bytes; null with NOMATRICES
    void *matrixBlock;
    HAnimNodeInfo *nodeInfo;
    Frame *parentFrame;
    HAnimHierarchy *parentHierarchy; // itself
    AnimInterpolator *interpolator;

    static HAnimHierarchy *create(int32 numNodes, const int32 *nodeFlags, const int32 *nodeIDs, int32 flags,
                                  int32 maxKeySize);
    void destroy();
    void attach(); // finds the frame of every node below the parent frame
    Frame *attachByIndex(int32 index);
    int32 getIndex(int32 id) const; // -1 when there is none
    int32 getIndex(const Frame *frame) const;
    void updateMatrices(); // from the interpolated values

    static HAnimHierarchy *get(Frame *frame);
    static HAnimHierarchy *find(Frame *frame);
};

struct HAnimData {
    int32 id; // -1: none
    HAnimHierarchy *hierarchy;

    static HAnimData *get(Frame *frame);
};
extern int32 hAnimOffset;
extern bool hAnimDoStream;
void registerHAnimPlugin();

// ---------------------------------------------------------------- skins

struct Skin {
    int32 numBones;
    int32 numUsedBones;
    int32 numWeights; // that matter of each vertex: 1 to 4
    uint8 *usedBones; // ascending
    Matrix *inverseMatrices;
    uint8 *indices;   // 4 a vertex
    float32 *weights; // 4 a vertex

    // How native data splits the meshes; carried along.
    int32 boneLimit;
    int32 numMeshes;
    int32 rleSize;
    uint8 *remapIndices;
    uint8 *rleCount;
    uint8 *rle;

    void *data; // the block of the arrays above
    void *platformData;
    int32 legacy; // from the old chunk at the atomic

    void init(int32 numBones, int32 numUsedBones, int32 numVertices);
    void findNumWeights(int32 numVertices);
    void findUsedBones(int32 numVertices);
    static Skin *get(const Geometry *geometry); // null: not skinned
    static void setPipeline(Atomic *atomic, int32 type);
};

struct SkinGlobals {
    int32 geometryOffset;
    int32 atomicOffset; // the hierarchy of the atomic: a HAnimHierarchy pointer
    ObjPipeline *pipelines[NUM_PLATFORMS];
    ObjPipeline *defaultPipeline;
};
extern SkinGlobals skinGlobals;
void registerSkinPlugin();

// Shared by every platform's skin chunk. What cannot be used fails the reader.
const uint32 USEDBONES_VERSION = 0x34000;         // files before it have no used bones and no split data
Skin *allocateSkin(void *geometry, int32 offset); // in place of the one that it has
void readUsedBones(ChunkReader &chunk, Skin *skin);
void readInverseMatrix(ChunkReader &chunk, Matrix *matrix);
void readSkinSplitData(ChunkReader &chunk, Skin *skin);
Stream *writeSkinSplitData(Stream *stream, Skin *skin);
int32 skinSplitDataSize(Skin *skin);

// ---------------------------------------------------------------- material effects

struct MatFX {
    enum Type : uint32 { NOTHING, BUMPMAP, ENVMAP, BUMPENVMAP, DUAL, UVTRANSFORM, DUALUVTRANSFORM, NUM_TYPES };
    struct Bump {
        Frame *frame;
        Texture *bumpedTex;
        Texture *tex;
        float32 coefficient;
    };
    struct Env {
        Frame *frame;
        Texture *tex;
        float32 coefficient;
        int32 fbAlpha;
    };
    struct Dual {
        Texture *tex;
        int32 srcBlend;
        int32 dstBlend;
    };
    struct UVTransform {
        Matrix *baseTransform; // not owned
        Matrix *dualTransform;
    };
    struct Effect {
        uint32 type; // BUMPMAP, ENVMAP, DUAL, UVTRANSFORM or NOTHING
        union {
            Bump bump;
            Env env;
            Dual dual;
            UVTransform uvtransform;
        };
    };

    Effect slots[2];
    uint32 type;

    static void setEffects(Material *material, uint32 type);
    static uint32 getEffects(const Material *material);
    static MatFX *get(const Material *material);
    static void enableEffects(Atomic *atomic);
    static void disableEffects(Atomic *atomic);
    static bool getEffects(const Atomic *atomic);

    int32 getEffectIndex(uint32 effectType) const; // -1: it has none of these
    // Setters do nothing, getters answer null or 0 when the record has no such effect. Textures are counted.
    void setBumpTexture(Texture *texture);
    void setBumpCoefficient(float32 coefficient);
    Texture *getBumpTexture() const;
    float32 getBumpCoefficient() const;
    void setEnvTexture(Texture *texture);
    void setEnvFrame(Frame *frame);
    void setEnvCoefficient(float32 coefficient);
    void setEnvFBAlpha(int32 useFBAlpha);
    Texture *getEnvTexture() const;
    Frame *getEnvFrame() const;
    float32 getEnvCoefficient() const;
    int32 getEnvFBAlpha() const;
    void setDualTexture(Texture *texture);
    void setDualSrcBlend(int32 blend);
    void setDualDestBlend(int32 blend);
    Texture *getDualTexture() const;
    int32 getDualSrcBlend() const;
    int32 getDualDestBlend() const;
    void setUVTransformMatrices(Matrix *base, Matrix *dual);
    void getUVTransformMatrices(Matrix **base, Matrix **dual) const;

    // How the platforms draw environment maps.
    static RGBA envMapColor;
    static bool envMapFlipU;
    static bool envMapApplyLight;
    static bool envMapUseMatColor;
};

struct MatFXGlobals {
    int32 atomicOffset;
    int32 materialOffset;
    ObjPipeline *pipelines[NUM_PLATFORMS];
    ObjPipeline *defaultPipeline;
};
extern MatFXGlobals matFXGlobals;
void registerMatFXPlugin();

} // namespace rw
