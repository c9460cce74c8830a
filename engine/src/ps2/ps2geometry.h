#pragma once

// Geometry of the PlayStation 2: for each mesh one block of packets that its DMA unit sends as they are. Batches of
// vertices, each small enough for the vector unit, with their attributes one after another. Here they are only memory:
// they are read, written, made from arrays and taken apart again.

#include "rwanim.h"
#include "rwplatforms.h"
#include "rwstream.h"

namespace rw {
namespace ps2 {

const int32 QUADWORD = 16; // bytes; everything in a packet begins at one
const int32 MAX_ATTRIBS = 10;

struct AttributeSpec {
    const char *name;
    uint32 unpack; // how the vector unit unpacks it, as the packets say it
    // Writes `count` vertices of the mesh's indices from `first` on, up to a whole quadword. Null when the attribute
    // lies in an area of its own, which the pipeline's callback fills.
    uint8 *(*pack)(uint8 *out, Geometry *geometry, const Mesh *mesh, uint32 first, uint32 count);

    int32 getSize() const; // bytes a vertex
    uint32 getCode() const { return unpack & 0xFF004000; }
    bool isBrokenOut() const { return unpack & 0x6; } // lies behind the batches, which refer to it
};
extern const AttributeSpec attribXYZ, attribXYZW, attribUV, attribUV2, attribRGBA, attribNormal, attribWeights;

// The packets of one mesh.
struct InstanceData {
    uint32 dataSize; // bytes
    void *block;
    uint8 *data; // in the block, aligned to 128 bytes
    Material *material;
};

struct InstanceDataHeader : rw::InstanceDataHeader {
    uint32 numMeshes;
    InstanceData *instanceMeshes;
};
InstanceDataHeader *createInstanceData(Geometry *geometry); // one record for each mesh, still without packets
void allocatePackets(InstanceData *instance, uint32 dataSize);
// For a tool that knows no other platform; in place of rw::registerNativeDataPlugin(), which asks the platform first.
void registerNativeDataPlugin();

// Where the data of each attribute lies; null for the ones that a mesh does not have.
using AttributeData = uint8 *[MAX_ATTRIBS];

// What the packets of a material's meshes hold. The slot of an attribute is its place in the vector unit.
struct MatPipeline : Pipeline {
    uint32 vifOffset; // quadwords of an input buffer
    uint32 stride;    // quadwords of a vertex there
    uint32 triSCount; // vertices of a batch in strips
    uint32 triLCount; // and in lists
    const AttributeSpec *attribs[MAX_ATTRIBS];
    void (*instanceCB)(MatPipeline *pipeline, Geometry *geometry, Mesh *mesh, AttributeData &data);
    // Makes vertices of the data; flags says what each of them has. False when the data cannot be used.
    bool (*uninstanceCB)(MatPipeline *pipeline, Geometry *geometry, uint32 *flags, Mesh *mesh, AttributeData &data);
    void (*preCB)(MatPipeline *pipeline, Geometry *geometry); // around the uninstancing of all meshes
    void (*postCB)(MatPipeline *pipeline, Geometry *geometry);

    static MatPipeline *create();
    void init();
    void destroy();
    void setTriBufferSizes(uint32 newStride, uint32 numVertices);
    bool has(const AttributeSpec &attrib) const;
    void instance(Geometry *geometry, InstanceData *instance, Mesh *mesh);
    // The attributes without the packets around them, in a block that the caller frees.
    uint8 *collectData(const Geometry *geometry, const InstanceData *instance, const Mesh *mesh, AttributeData &data);
    void dump() const;
};
extern MatPipeline *defaultMatPipe;

struct ObjPipeline : rw::ObjPipeline {
    MatPipeline *groupPipeline; // for every mesh; null: what its material says

    static ObjPipeline *create();
    void init();
    MatPipeline *choose(const Mesh &mesh) const;
};
extern ObjPipeline *defaultObjPipe;
void objInstance(rw::ObjPipeline *pipeline, Atomic *atomic);
void objUninstance(rw::ObjPipeline *pipeline, Atomic *atomic);
ObjPipeline *makeDefaultPipeline();
ObjPipeline *makeMatFXPipeline();
ObjPipeline *makeSkinPipeline();

// How a mesh is cut into batches. Sizes are quadwords.
struct InstMeshInfo {
    int32 numAttribs, numBrokenAttribs;
    uint32 batchVertCount, lastBatchVertCount;
    uint32 numBatches;
    uint32 batchSize, lastBatchSize;
    uint32 size;   // of the packets
    uint32 size2;  // of the attributes behind them
    uint32 stride; // bytes of a vertex in the packets
    uint32 attribPos[MAX_ATTRIBS];
};
InstMeshInfo getInstMeshInfo(const MatPipeline *pipeline, const Geometry *geometry, const Mesh *mesh);
uint32 getBatchSize(const MatPipeline *pipeline, uint32 numVertices);

// A vertex on its way back into the arrays.
struct Vertex {
    V3d position;
    TexCoords texCoords[2];
    RGBA color;
    V3d normal;
    float32 weights[4];
    uint8 bones[4];
};
enum VertexParts : uint32 {
    HAS_POSITION = 0x1,
    HAS_NORMAL = 0x10,
    HAS_COLOR = 0x100,
    HAS_TEXCOORDS0 = 0x1000,
    HAS_TEXCOORDS1 = 0x2000,
    HAS_SKIN = 0x10000,
};
bool genericUninstanceCB(MatPipeline *pipeline, Geometry *geometry, uint32 *flags, Mesh *mesh, AttributeData &data);

// ---------------------------------------------------------------- triangles that are not drawn

// One mark for each index of a strip: the triangle that it ends is left out. Only with registerADCPlugin().
struct ADCData {
    int32 hasAdc;
    int8 *adcBits; // a byte each, mesh after mesh
    int32 numBits;
};
extern int32 adcOffset; // 0 without the plugin
void registerADCPlugin();
void allocateADC(Geometry *geometry);
int8 *getADCbits(Geometry *geometry); // null: it has none
int8 *getADCbitsForMesh(Geometry *geometry, const Mesh *mesh);
void convertADC(Geometry *geometry);   // does nothing: marks are only read, never made from plain strips
void unconvertADC(Geometry *geometry); // makes plain strips, which reach over what is not drawn
void genericPreCB(MatPipeline *pipeline, Geometry *geometry);

// ---------------------------------------------------------------- what the packets hold, as text

int32 unfixDmaOffsets(const InstanceData *instance); // 1: the packets refer to nothing outside of them
void printDMA(const InstanceData *instance);
void printDMAVIF(const InstanceData *instance);

} // namespace ps2
} // namespace rw
